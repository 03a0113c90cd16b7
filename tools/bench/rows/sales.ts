/*
 * Turns part of the sales already in the database into voided, returned, delivered and
 * point-earning ones, in one SQL script that also writes the matching journal, delivery and
 * loyalty rows. Two temporary tables carry the choice of sales from step to step and are dropped
 * at the end. The order of the steps counts: voids come before `returned` is built, because that
 * takes only sales still completed, and returns come before the loyalty rows, which read them. The
 * customers' balances come last, as sums of those loyalty rows.
 */
import type { Shop } from '../../../main/testing/shop.ts';
import { TIER_STEPS } from '../../../shared/customers/loyalty.ts';
import { accountId, setNextNumber, UUID } from './sql.ts';

/**
 * What happens to sales afterwards: some 800 voids, 3,000 returns and 8,000 deliveries, and a note on every tenth.
 * Only card payments go back and nothing is restocked, so the shifts and the stock of `base.ts` still add up. Every
 * fourth customer collects points.
 */
export default function addSalesRows({ db }: Shop): void {
  // A CASE stops at its first true WHEN, so the steps are reversed to test the highest first,
  // which needs the shared list to run from the lowest up. With steps at 100 and 500, a customer
  // with 700 points would otherwise stop at 100. `reverse` works on the new array from `map`, so
  // the shared list keeps its order.
  const tier = TIER_STEPS.map(({ tier, from }) => `WHEN points >= ${from} THEN '${tier}'`).reverse();
  // The number `n` of a returned line is at once the return's id, its RET number and the reference
  // by which its journal entry finds it again. A line of 300 in a sale of 1,000 that earned 10
  // points takes back 3. A void gets the lines of the entry whose id equals the sale's id, with
  // debit and credit swapped, so sales and their entries must share ids. A refund of 1,150 with
  // 150 tax debits 1,000 and 150 and credits 1,150. Zero points leave no loyalty row.
  db.exec(`
    CREATE TEMP TABLE by_card AS SELECT id FROM sales WHERE id % 5 < 2 AND balance_due = 0;

    UPDATE sales SET note = iif(id % 20, 'Takeaway', 'Eat in') WHERE id % 10 = 0;
    UPDATE sales SET points_earned = total / 100 WHERE customer_id % 4 = 0;

    UPDATE sales SET status = 'voided', voided_at = created_at, voided_by = 2, void_reason = 'Rung up by mistake'
    WHERE id IN by_card AND NOT EXISTS
      (SELECT 1 FROM sale_items i JOIN products p ON p.id = i.product_id WHERE i.sale_id = sales.id AND p.track_stock);

    CREATE TEMP TABLE returned AS
    SELECT ROW_NUMBER() OVER (ORDER BY s.id) AS n, i.*, s.user_id, s.shift_id, s.branch_id, s.created_at AS at,
      ROUND(1.0 * s.points_earned * i.line_total / s.total) AS points_taken
    FROM sales s JOIN sale_items i ON i.id = (SELECT MIN(id) FROM sale_items WHERE sale_id = s.id)
    WHERE s.id IN by_card AND s.id % 53 = 0 AND s.status = 'completed';

    INSERT INTO sale_returns (id, return_no, sale_id, user_id, shift_id, reason, refund_total, payout, points_taken,
      refund_method_id, restock, uuid, created_at, updated_at, sync_status, branch_id)
    SELECT n, printf('RET-%06d', n), sale_id, user_id, shift_id, 'Damaged', line_total, line_total,
      points_taken, (SELECT id FROM payment_methods WHERE code = 'card'), 0, ${UUID}, at, at, 'synced', branch_id
    FROM returned;
    INSERT INTO sale_return_items (return_id, sale_item_id, product_id, quantity, amount)
    SELECT n, id, product_id, quantity, line_total FROM returned;
    UPDATE sale_items SET returned_quantity = quantity WHERE id IN (SELECT id FROM returned);
    UPDATE sales SET status = iif(id % 4, 'partially_refunded', 'refunded') WHERE id IN (SELECT sale_id FROM returned);
    ${setNextNumber('return', 'RET', '(SELECT MAX(n) + 1 FROM returned)')};

    INSERT INTO journal_entries (entry_no, entry_date, memo, reference_type, reference_id, user_id, uuid, created_at,
      updated_at)
    SELECT 'JE-VOID-' || id, sale_date, 'Void ' || receipt_no, 'sale_reversal', id, 2, ${UUID}, created_at, created_at
    FROM sales WHERE status = 'voided'
    UNION ALL
    SELECT 'JE-RET-' || n, date(at), printf('Refund RET-%06d', n), 'sale_return', n, user_id, ${UUID}, at, at FROM returned;

    INSERT INTO journal_lines (entry_id, account_id, debit, credit)
    SELECT e.id, l.account_id, l.credit, l.debit
    FROM journal_entries e JOIN journal_lines l ON l.entry_id = e.reference_id WHERE e.reference_type = 'sale_reversal';

    WITH refunds AS (
      SELECT e.id AS entry, r.* FROM journal_entries e JOIN returned r ON r.n = e.reference_id
      WHERE e.reference_type = 'sale_return')
    INSERT INTO journal_lines (entry_id, account_id, debit, credit)
    SELECT entry, ${accountId('4000')}, line_total - tax_amount, 0 FROM refunds
    UNION ALL SELECT entry, ${accountId('2100')}, tax_amount, 0 FROM refunds WHERE tax_amount > 0
    UNION ALL SELECT entry, ${accountId('1010')}, 0, line_total FROM refunds;

    INSERT INTO deliveries (delivery_no, sale_id, contact_name, address, rider, status, user_id, uuid, created_at,
      updated_at, sync_status)
    SELECT printf('DEL-%06d', id / 50), id, 'Contact ' || id, id || ' High Street', 'Kofi',
      iif(sale_date < date('now', '-2 days'), 'delivered', 'out'), user_id, ${UUID}, created_at, created_at, 'synced'
    FROM sales WHERE id % 50 = 0;
    ${setNextNumber('delivery', 'DEL', '(SELECT COUNT(*) + 1 FROM deliveries)')};

    INSERT INTO loyalty_transactions (customer_id, kind, points, reference_type, reference_id, note, uuid, created_at,
      updated_at)
    SELECT customer_id, 'earn', points, type, sale_id, note, ${UUID}, at, at FROM (
      SELECT customer_id, points_earned AS points, 'sale' AS type, id AS sale_id, receipt_no AS note, created_at AS at
      FROM sales
      UNION ALL SELECT customer_id, -points_earned, 'sale_void', id, receipt_no, voided_at FROM sales
      WHERE status = 'voided'
      UNION ALL SELECT s.customer_id, -r.points_taken, 'sale', s.id, r.return_no, r.created_at
      FROM sale_returns r JOIN sales s ON s.id = r.sale_id
    ) WHERE points <> 0 ORDER BY at;

    UPDATE customers SET loyalty_points = points, lifetime_points = points,
      tier = CASE ${tier.join(' ')} ELSE 'standard' END
    FROM (SELECT customer_id, SUM(points) AS points FROM loyalty_transactions GROUP BY 1) earned
    WHERE earned.customer_id = customers.id;

    DROP TABLE by_card; DROP TABLE returned;
  `);
}

/*
 * Produces suppliers, orders and everything that follows from an order, then posts the receipts
 * and payments to the journal. Order totals are summed from the lines before anything copies them,
 * so receipts, payments, supplier balances and postings agree. A receipt and a payment both reuse
 * the id of their order, which lets later statements join without a lookup.
 */
import type { Shop } from '../../../main/testing/shop.ts';
import { accountId, numbers, OPENED, PRODUCTS, setNextNumber, timestampOf, UUID } from './sql.ts';

const SUPPLIERS = 500;
/**
 * The newest 200 are those from 19801 on. Of the 19,800 received, the ones whose id ends in 3 stay
 * unpaid, 1980 in all.
 */
const ORDERS = 20_000;
const LINES = 10;

/**
 * Orders of ten lines, of which supplier 1 gets every twentieth. All but the newest 200 have arrived, and of those all
 * but every tenth are paid. What arrived is part of the opening stock of `base.ts`, so it has no movements of its own.
 */
export default function addPurchasingRows({ db, branchId, warehouseId }: Shop): void {
  const at = timestampOf('n', ORDERS);
  db.exec(`
    INSERT INTO suppliers (id, code, name, phone, credit_days, uuid, created_at, updated_at, sync_status)
    ${numbers(SUPPLIERS)}
    SELECT n, printf('SUP-%05d', n), 'Supplier ' || (n * 37 % ${SUPPLIERS}), '+234700' || (1000000 + n), n % 3 * 15,
      ${UUID}, ${OPENED}, ${OPENED}, 'synced'
    FROM numbers;

    INSERT INTO purchase_orders (id, po_number, supplier_id, warehouse_id, order_date, status, user_id, uuid, created_at,
      updated_at, sync_status, branch_id)
    ${numbers(ORDERS)}
    SELECT n, printf('PO-%06d', n), iif(n % 20, 1 + n * 7 % ${SUPPLIERS}, 1), ${warehouseId}, date(${at}),
      iif(n > ${ORDERS - 200}, 'ordered', 'received'), 1 + n % 2, ${UUID}, ${at}, ${at}, 'synced', ${branchId}
    FROM numbers;

    INSERT INTO purchase_order_items (purchase_order_id, product_id, name, quantity, received_quantity, unit_cost,
      line_total)
    ${numbers(ORDERS * LINES)}
    SELECT o.id, p.id, p.name, 12, iif(o.status = 'received', 12, 0), p.cost_price, 12 * p.cost_price
    FROM numbers CROSS JOIN purchase_orders o ON o.id = 1 + (n - 1) / ${LINES}
    CROSS JOIN products p ON p.id = 1 + n * 7919 % ${PRODUCTS};

    UPDATE purchase_orders SET subtotal = lines.total, total = lines.total,
      paid_total = iif(status = 'received' AND id % 10 <> 3, lines.total, 0)
    FROM (SELECT purchase_order_id, SUM(line_total) AS total FROM purchase_order_items GROUP BY 1) lines
    WHERE lines.purchase_order_id = id;

    INSERT INTO goods_receipts (id, grn_number, purchase_order_id, user_id, received_on, total, uuid, created_at, updated_at)
    SELECT id, printf('GRN-%06d', id), id, user_id, order_date, total, ${UUID}, created_at, created_at
    FROM purchase_orders WHERE status = 'received';

    INSERT INTO goods_receipt_items (goods_receipt_id, purchase_order_item_id, product_id, quantity, unit_cost, line_total)
    SELECT purchase_order_id, id, product_id, quantity, unit_cost, line_total FROM purchase_order_items WHERE received_quantity > 0;

    INSERT INTO supplier_payments (id, supplier_id, purchase_order_id, amount, user_id, uuid, created_at, updated_at)
    SELECT id, supplier_id, id, total, user_id, ${UUID}, created_at, created_at FROM purchase_orders WHERE paid_total > 0;

    UPDATE suppliers SET balance = (
      SELECT COALESCE(SUM(total - paid_total), 0) FROM purchase_orders WHERE supplier_id = suppliers.id AND status = 'received');

    ${setNextNumber('supplier', 'SUP', SUPPLIERS + 1)};
    ${setNextNumber('purchase_order', 'PO', ORDERS + 1)};
    ${setNextNumber('goods_receipt', 'GRN', ORDERS + 1)};
  `);

  // Entry type, the condition on the order, the account to debit and the account to credit. A
  // receipt credits 2000 and its payment debits it again, so what these entries leave on 2000 is
  // the sum of the supplier balances.
  const postings = [
    ['goods_receipt', `status = 'received'`, '1200', '2000'],
    ['supplier_payment', 'paid_total > 0', '2000', '1010'],
  ] as const;
  for (const [type, condition, debit, credit] of postings) {
    // Joins on the order id, which is right for both types because receipts and payments share it.
    // Without the type filter, the payment round would also pick up the receipt entries of the
    // same orders.
    const amounts = `FROM journal_entries e JOIN purchase_orders o ON o.id = e.reference_id WHERE e.reference_type = '${type}'`;
    // The entries must exist before the lines that look them up. Order 5 gets an entry in both
    // rounds, kept apart by the type in `entry_no`; order 3 gets one for the receipt only. ORDER
    // BY 1 keeps the two lines of an entry together.
    db.exec(`
      INSERT INTO journal_entries (entry_no, entry_date, memo, reference_type, reference_id, user_id, created_at,
        updated_at, uuid, branch_id)
      SELECT 'JE-${type}-' || id, order_date, po_number, '${type}', id, user_id, created_at, created_at, ${UUID}, branch_id
      FROM purchase_orders WHERE ${condition};

      INSERT INTO journal_lines (entry_id, account_id, debit, credit)
      SELECT e.id, ${accountId(debit)}, o.total, 0 ${amounts}
      UNION ALL SELECT e.id, ${accountId(credit)}, 0, o.total ${amounts} ORDER BY 1;
    `);
  }
}

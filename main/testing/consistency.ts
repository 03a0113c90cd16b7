/*
 * Looks for contradictions in a shop's database by running queries that return the rows breaking a
 * rule, so no rows means that the rule holds. The pairs of problem and SQL come from four places:
 * the handwritten CHECKS, two lists derived from SYNCED_COLUMNS when the module loads, and one
 * list built from the schema at each call. findInconsistencies runs them all and turns the rows
 * into messages, and assertConsistent throws those as one error. looseBatches stands apart: it
 * hands back plain rows and is not among the checks.
 */
import { COUNTS_DEPOSIT, CREDIT_USED } from '../db/documentSums.ts';
import type { NodeSqliteDriver, SqlRow } from '../db/driver.ts';
import { STANDING } from '../db/heldSales.ts';
import { endedBySale, SYNCED_COLUMNS, saleOfWork, stillPays } from '../db/syncedColumns.ts';
import { STOCK_COST } from '../services/inventory/goods.ts';
import { INVENTORY_AT_COST } from '../services/inventory/stockValue.ts';
import { tableNames } from './addRow.ts';

/** One check of the whole database, for tests, the crash script and the benches. */

/** A stored quantity beside what its movements add up to; either side may be missing. */
function stockDiffers(keys: string, stored: string, movements: string): string {
  // Each side fills its own column and puts 0 in the other, and UNION ALL matches columns by
  // position, so both must list the keys, then stored, then moved, in one order. A plain UNION
  // would merge two equal movements into one. A key that only one side has still forms a group,
  // and the other side adds up to 0. NULL and 0 are different keys, so both sides must write a
  // missing variant alike. The margin forgives binary fractions: 0.1 + 0.2 against 0.3 passes,
  // while 0.300001 against 0.3 is off by 0.000001 and is reported.
  return `SELECT ${keys}, TOTAL(stored) AS stored, TOTAL(moved) AS moved FROM (${stored} UNION ALL ${movements})
    GROUP BY ${keys} HAVING ABS(TOTAL(stored) - TOTAL(moved)) > 5e-7`;
}

/** Computers that worked apart may leave less than the smallest coin for each piece that was ever in stock. */
const LEFT_APART = `iif((SELECT COUNT(DISTINCT device_id) FROM stock_movements) > 1, MAX(0, MAX(on_hand)), 0)`;
/**
 * The stock of a product after each of its movements, over all warehouses and variants together.
 * Movements of +10, -4 and +2 give 10, 6 and 8, so COUNT(*) + LEFT_APART allows a difference of 3
 * while one device made them all, and of 3 + 10 = 13 once the table knows two devices. The uuid
 * settles the order within one moment: without it, +10 and -10 with the same created_at would be
 * added in one step, both rows would show 0, and the peak of 10 would be lost.
 */
const MOVEMENTS = `(SELECT product_id, SUM(quantity) OVER (PARTITION BY product_id ORDER BY created_at, uuid) AS on_hand
  FROM stock_movements)`;

/** What is wrong, and the query that finds the rows for which it is so. A domain adds its own sum as one entry. */
const CHECKS: Record<string, string> = {
  'A foreign key names no row': 'SELECT * FROM pragma_foreign_key_check',

  'A journal entry has no lines or does not balance': `
    SELECT e.entry_no, SUM(l.debit) AS debits, SUM(l.credit) AS credits
    FROM journal_entries e LEFT JOIN journal_lines l ON l.entry_id = e.id
    GROUP BY e.id HAVING debits IS NULL OR debits <> credits`,

  'A cash movement is not above 0': 'SELECT id, kind, amount FROM cash_movements WHERE amount <= 0',
  'A shift and its cash movements disagree': `
    SELECT h.id, h.cash_in, h.cash_out, h.cash_refunded FROM cash_movements m JOIN cash_shifts h ON h.id = m.shift_id
    GROUP BY h.id HAVING h.cash_in <> TOTAL(m.amount) FILTER (WHERE m.kind = 'cash_in')
      OR h.cash_refunded <> TOTAL(m.amount) FILTER (WHERE m.kind = 'refund')
      OR h.cash_out <> TOTAL(m.amount) FILTER (WHERE m.kind IN ('cash_out', 'expense', 'petty_cash'))`,
  'The difference of a closed shift is not its count less its expected cash': `
    SELECT id, expected_cash, actual_cash, difference FROM cash_shifts
    WHERE status = 'closed' AND difference IS NOT actual_cash - expected_cash`,

  'The totals of a sale are not the sums of its lines': `
    SELECT s.receipt_no, s.total, s.tax_total FROM sales s JOIN sale_items i ON i.sale_id = s.id
    GROUP BY s.id HAVING s.total <> SUM(i.line_total) OR s.tax_total <> SUM(i.tax_amount)`,
  // Computers that worked apart may each have taken the whole rest, or counted one deposit. An online store asks for the whole order, also where
  // a part came back before.
  'A sale was paid or had cancelled more than its total, on one computer': `
    SELECT receipt_no, total, paid_total FROM sales s WHERE status <> 'voided' AND total < paid_total
      + iif(source = 'woocommerce', 0, (SELECT TOTAL(refund_total - payout) FROM sale_returns WHERE sale_id = s.id))
      AND (SELECT COUNT(DISTINCT device_id) FROM (SELECT device_id FROM sale_returns WHERE sale_id = s.id
        UNION ALL SELECT p.device_id FROM customer_payments p JOIN customer_payment_allocations a
          ON a.customer_payment_id = p.id WHERE a.sale_id = s.id
        UNION ALL SELECT other.device_id FROM sale_payments p JOIN sale_payments o ON o.source_uuid = p.source_uuid
          JOIN sales other ON other.id = o.sale_id WHERE p.sale_id = s.id)) < 2`,
  // A data reset may have cleared the sale's own entries.
  'Money or a debt of a voided sale is still in the ledger': `
    SELECT s.receipt_no, l.posted_as, SUM(l.debit - l.credit) AS posted FROM sales s
    JOIN journal_entries e ON e.reference_type IN ('sale', 'sale_reversal') AND e.reference_id = s.id
    JOIN journal_lines l ON l.entry_id = e.id AND l.posted_as IN ('1000', '1010', '1100')
    WHERE s.status = 'voided' AND NOT EXISTS (SELECT 1 FROM audit_logs WHERE action LIKE 'data.reset%')
    GROUP BY s.id, l.posted_as HAVING posted <> 0`,
  'The discounts of a sale are not those of its lines': `
    SELECT s.receipt_no, s.discount_total, s.points_discount FROM sales s JOIN sale_items i ON i.sale_id = s.id
    GROUP BY s.id HAVING s.discount_total <> SUM(i.discount_amount) OR s.points_discount <> SUM(i.points_discount)`,
  'A return is not the sum of its lines': `
    SELECT r.return_no FROM sale_returns r JOIN sale_return_items i ON i.return_id = r.id
    GROUP BY r.id HAVING r.refund_total <> SUM(i.amount)`,
  // Two computers that worked apart may both have taken the same pieces back. An online store may keep a part of the money.
  'More came back of a sale line than was sold, or for another amount': `
    SELECT i.id, i.quantity, i.returned_quantity FROM sale_return_items l JOIN sale_returns r ON r.id = l.return_id
    JOIN sale_items i ON i.id = l.sale_item_id JOIN sales s ON s.id = i.sale_id
    GROUP BY i.id HAVING COUNT(DISTINCT r.device_id) < 2
      AND (i.returned_quantity > i.quantity OR (i.returned_quantity = i.quantity
        AND SUM(l.amount) <> i.line_total AND NOT (s.source = 'woocommerce' AND SUM(l.amount) < i.line_total)))`,
  'A deposit is not the sum of its lines and of its payments': `
    SELECT receipt_no, total FROM deposit_receipts d WHERE legacy = 0
      AND (total <> (SELECT TOTAL(amount) FROM deposit_receipt_lines WHERE receipt_id = d.id)
        OR total <> (SELECT TOTAL(amount) FROM deposit_receipt_payments WHERE receipt_id = d.id))`,
  'What a sale counts as paid earlier is not what it took out of the customer deposits': `
    SELECT sale_id, SUM(paid) AS paid, SUM(posted) AS posted FROM (
      SELECT p.sale_id, p.amount AS paid, 0 AS posted FROM sale_payments p JOIN payment_methods m
        ON m.id = p.payment_method_id AND m.code IN ('layby', 'work_deposit')
      UNION ALL SELECT COALESCE(r.sale_id, e.reference_id), 0, l.debit - l.credit
        FROM journal_entries e JOIN journal_lines l ON l.entry_id = e.id AND l.posted_as = '2200'
        LEFT JOIN sale_returns r ON e.reference_type = 'sale_return' AND r.id = e.reference_id
        WHERE e.reference_type IN ('sale', 'sale_return')
    ) GROUP BY sale_id HAVING SUM(paid) <> SUM(posted)
      -- A data reset may have cleared the accounts alone.
      AND (sale_id IN (SELECT reference_id FROM journal_entries WHERE reference_type = 'sale')
        OR NOT EXISTS (SELECT 1 FROM audit_logs WHERE action LIKE 'data.reset%'))`,
  // Returns of parts may have used up some of a deposit. The rest stands on the work, or its sale has counted all of it,
  // but for what another computer took meanwhile.
  'Sales have counted another deposit than was taken on their work': `
    SELECT source_uuid, held, counted FROM (
      SELECT d.source_uuid, held, COALESCE(counted, 0) - paid_back AS counted,
        MIN(d.first, COALESCE(c.first, d.first)) = MAX(d.last, COALESCE(c.last, d.last)) AS together
      FROM (
        SELECT l.source_uuid, SUM(iif(r.status = 'voided', 0, l.amount - l.paid_back - l.released)) AS held,
          SUM(l.paid_back) AS paid_back, MIN(r.device_id) AS first, MAX(r.device_id) AS last
        FROM deposit_receipt_lines l JOIN deposit_receipts r ON r.id = l.receipt_id
        WHERE l.source_uuid IS NOT NULL GROUP BY l.source_uuid
      ) d LEFT JOIN (
        SELECT p.source_uuid, SUM(p.amount) AS counted, MIN(s.device_id) AS first, MAX(s.device_id) AS last
        FROM sale_payments p JOIN sales s ON s.id = p.sale_id
        WHERE p.source_uuid IS NOT NULL AND ${COUNTS_DEPOSIT} GROUP BY p.source_uuid
      ) c ON c.source_uuid = d.source_uuid
    ) WHERE counted NOT BETWEEN 0 AND held OR (together AND counted NOT IN (0, held))`,
  'Open work holds another deposit than was taken on it': `
    SELECT w.uuid, w.held, TOTAL(iif(r.status = 'voided', 0, l.amount - l.paid_back - l.released)) AS taken FROM (
      SELECT uuid, deposit AS held FROM laundry_tickets WHERE status NOT IN ('collected', 'delivered', 'cancelled')
      UNION ALL SELECT uuid, deposit FROM repair_jobs WHERE status NOT IN ('collected', 'cancelled') AND sale_id IS NULL
      UNION ALL SELECT uuid, paid FROM preorders WHERE status IN ('waiting', 'ready')
    ) w LEFT JOIN deposit_receipt_lines l ON l.source_uuid = w.uuid LEFT JOIN deposit_receipts r ON r.id = l.receipt_id
    GROUP BY w.uuid HAVING w.held <> taken`,
  'The ledger says that other value is left on gift cards than their balances': `
    SELECT balance, owed FROM (SELECT (SELECT TOTAL(balance) FROM gift_cards) AS balance,
      (SELECT TOTAL(l.credit - l.debit) FROM journal_lines l JOIN journal_entries e ON e.id = l.entry_id
        WHERE l.posted_as = '2350' AND e.reference_type IS NOT 'manual') AS owed) WHERE balance <> owed`,
  'Money stands on a lay-by that is gone': `
    SELECT id, amount FROM layby_payments WHERE ${STANDING}
      AND held_sale_id NOT IN (SELECT id FROM held_sales)`,

  'The credit on an account is not what its sales have used': `
    SELECT s.receipt_no, s.credit_used, c.used FROM (${CREDIT_USED.replace('ids', '(SELECT id FROM customers)')}) c
    JOIN sales s ON s.id = c.id WHERE s.credit_used <> c.used`,
  'The open sales of a customer owe more than the account does': `
    SELECT c.id, c.account_balance, TOTAL(s.balance_due) AS owed FROM customers c JOIN sales s ON s.customer_id = c.id
    WHERE c.is_walk_in = 0 GROUP BY c.id HAVING owed > MAX(c.account_balance, 0)`,
  'A customer or supplier was deleted with a debt': `
    SELECT code, account_balance AS balance FROM customers WHERE deleted_at IS NOT NULL AND account_balance > 0
    UNION ALL SELECT code, balance FROM suppliers WHERE deleted_at IS NOT NULL AND balance > 0`,

  'A deleted product is in stock': `
    SELECT p.sku, l.quantity FROM products p JOIN inventory_levels l ON l.product_id = p.id
    WHERE p.deleted_at IS NOT NULL AND l.quantity > 0`,

  'A purchase order is not the sum of its lines': `
    SELECT po_number, total FROM purchase_orders o
    WHERE total <> (SELECT TOTAL(line_total) FROM purchase_order_items WHERE purchase_order_id = o.id)`,

  'What left for a transfer or arrived of it is not what its lines say': stockDiffers(
    'transfer_id, product_id, side',
    `SELECT t.id AS transfer_id, i.product_id, 'transfer_out' AS side, -i.quantity AS stored, 0 AS moved
       FROM stock_transfers t JOIN stock_transfer_items i ON i.transfer_id = t.id WHERE t.status <> 'draft'
     UNION ALL SELECT transfer_id, product_id, 'transfer_in', received_quantity, 0 FROM stock_transfer_items`,
    `SELECT reference_id, product_id, movement_type, 0, quantity FROM stock_movements
     WHERE reference_type = 'stock_transfer'`,
  ),
  'What left for a stock issue or arrived of it is not what its lines say': stockDiffers(
    'issue_id, product_id, side',
    `SELECT issue_id, product_id, 'out' AS side, -quantity_issued AS stored, 0 AS moved FROM stock_issue_items
     UNION ALL SELECT i.id, l.product_id, 'in', l.quantity_received, 0
       FROM stock_issues i JOIN stock_issue_items l ON l.issue_id = i.id WHERE i.status = 'received'`,
    `SELECT reference_id, product_id, iif(movement_type = 'issue_in', 'in', 'out'), 0, quantity FROM stock_movements
     WHERE reference_type = 'stock_issue' AND movement_type <> 'issue_return'`,
  ),
  'What a count booked is not what its applied lines say': stockDiffers(
    'count_id, product_id',
    'SELECT count_id, product_id, applied_difference AS stored, 0 AS moved FROM stock_count_items',
    `SELECT reference_id, product_id, 0, quantity FROM stock_movements WHERE reference_type = 'stock_count'`,
  ),

  'The figures of a laundry ticket do not add up': `
    SELECT ticket_no, subtotal, total, deposit, balance_due FROM laundry_tickets t
    WHERE subtotal <> (SELECT TOTAL(line_total) FROM laundry_ticket_items WHERE ticket_id = t.id)
      OR piece_count <> (SELECT ROUND(TOTAL(quantity), 6) FROM laundry_ticket_items WHERE ticket_id = t.id)
      OR total <> subtotal + express_fee + pickup_fee + delivery_fee - discount
      OR balance_due <> iif(status IN ('collected', 'delivered', 'cancelled'), 0, total - deposit)`,
  'The figures of an atelier order do not add up': `
    SELECT order_no, subtotal, total, paid, balance_due FROM atelier_orders o
    WHERE subtotal <> (SELECT TOTAL(line_total) FROM atelier_order_lines WHERE order_id = o.id)
      OR total <> subtotal + surcharge - discount
      OR (status = 'open' AND balance_due <> total - paid)`,
  'The figures of a repair job do not add up': `
    SELECT job_no, parts_total, total, deposit, balance_due FROM repair_jobs j
    WHERE parts_total <> (SELECT TOTAL(line_total) FROM repair_job_parts WHERE job_id = j.id)
      OR total <> labour_charge + parts_total
      OR balance_due <> iif(status IN ('collected', 'cancelled'), 0, total - deposit)`,

  // Goods without a cost of their own in the movement went at the product's.
  'The stock of a product is worth something else than it came and went at': `
    WITH revalued AS MATERIALIZED (SELECT goods.key AS uuid, SUM(change.value * iif(change.key = 'sold', -1, 1)) AS value
      FROM journal_entries e JOIN json_each(e.revalued) goods JOIN json_each(goods.value) change
      WHERE e.revalued IS NOT NULL GROUP BY 1)
    SELECT id, name, ROUND(held) AS held, ROUND(moved + revalued) AS posted FROM (SELECT p.id, p.name,
      (SELECT TOTAL(l.quantity * ${STOCK_COST}) FROM inventory_levels l LEFT JOIN product_variants v ON v.id = l.variant_id
        WHERE l.product_id = p.id) AS held,
      (SELECT TOTAL(quantity * unit_cost) FROM stock_movements WHERE product_id = p.id) AS moved,
      COALESCE((SELECT value FROM revalued WHERE uuid = p.uuid), 0) AS revalued,
      (SELECT COUNT(*) + ${LEFT_APART} FROM ${MOVEMENTS} WHERE product_id = p.id) AS rounding
      FROM products p WHERE p.track_stock = 1
    ) WHERE ABS(moved + revalued - held) > rounding
      AND NOT EXISTS (SELECT 1 FROM audit_logs WHERE action LIKE 'data.reset%')`,

  // A data reset may clear entries without their goods.
  'Inventory in the ledger is not the stock at cost': `
    SELECT ROUND(held) AS held, ROUND(posted) AS posted FROM (SELECT
      ${INVENTORY_AT_COST} AS held,
      (SELECT TOTAL(l.debit - l.credit) FROM journal_lines l JOIN journal_entries e ON e.id = l.entry_id
        WHERE l.posted_as = '1200' AND e.reference_type <> 'manual') AS posted,
      -- An amount is rounded for each movement.
      (SELECT TOTAL(rounding) FROM (
        SELECT COUNT(*) + ${LEFT_APART} AS rounding FROM ${MOVEMENTS} GROUP BY product_id
      )) AS rounding
    ) WHERE ABS(posted - held) > rounding
      -- An older shop's account began without its stock.
      AND EXISTS (SELECT 1 FROM journal_entries WHERE reference_type = 'stock_value')
      AND NOT EXISTS (SELECT 1 FROM audit_logs WHERE action LIKE 'data.reset%')`,

  'The gross of a payslip less its deductions is not its net': `
    SELECT id, gross, net FROM payroll_lines WHERE gross <> 0 AND net <> gross - tax - pension_employee - housing_fund
      - health_employee - voluntary_pension - other_deductions - deductions - advances`,
  'A payroll run is not the sum of its payslips': `
    SELECT run_no, total FROM payroll_runs r WHERE total <> (SELECT TOTAL(net) FROM payroll_lines WHERE run_id = r.id)`,
  'A payroll run that was paid is deleted': `
    SELECT run_no, deleted_at FROM payroll_runs WHERE status = 'posted' AND deleted_at IS NOT NULL`,
  'Piece work that a payroll run has paid would be paid again': `
    SELECT r.run_no, t.id FROM payroll_runs r JOIN payroll_lines l ON l.run_id = r.id
    CROSS JOIN json_each(l.detail_json, '$.counted.tasks') task JOIN worker_tasks t ON t.uuid = task.value ->> 'uuid'
    WHERE r.status = 'posted' AND t.payroll_run_id IS NULL`,

  'A month of an asset was charged twice, or is only in the ledger': `
    SELECT a.name, e.entry_date, COUNT(*) AS entries, d.amount FROM fixed_assets a
    JOIN journal_entries e ON e.reference_type = 'depreciation' AND e.reference_id = a.id
    LEFT JOIN asset_depreciation d ON d.asset_id = a.id AND d.month || '-28' = e.entry_date
    GROUP BY a.id, e.entry_date HAVING entries > 1 OR d.id IS NULL`,

  'An expense has cost another amount than it says, or was deleted and still costs something': `
    SELECT x.reference_no, x.amount, x.deleted_at, TOTAL(l.debit - l.credit) AS posted FROM expenses x
    JOIN journal_entries e ON e.reference_type IN ('expense', 'expense_reversal') AND e.reference_id = x.id
    JOIN journal_lines l ON l.entry_id = e.id AND l.posted_as NOT IN ('1000', '1010', '6100')
    WHERE NOT EXISTS (SELECT 1 FROM audit_logs WHERE action LIKE 'data.reset%')
    GROUP BY x.id HAVING posted <> iif(x.deleted_at IS NULL, x.amount, 0)`,

  'A disposed asset is still on its accounts': `
    SELECT a.name, l.posted_as, SUM(l.debit - l.credit) AS balance FROM fixed_assets a
    JOIN journal_entries e ON e.reference_type IN ('fixed_asset', 'depreciation') AND e.reference_id = a.id
    JOIN journal_lines l ON l.entry_id = e.id AND l.posted_as IN ('1500', '1510')
    WHERE a.status = 'disposed' AND NOT EXISTS (SELECT 1 FROM audit_logs WHERE action LIKE 'data.reset%')
    GROUP BY a.id, l.posted_as HAVING balance <> 0`,

  'A stock level is not the sum of its movements': stockDiffers(
    'product_id, variant_id, warehouse_id',
    'SELECT product_id, variant_id, warehouse_id, quantity AS stored, 0 AS moved FROM inventory_levels',
    'SELECT product_id, COALESCE(variant_id, 0), warehouse_id, 0, quantity FROM stock_movements',
  ),
};

/** What computers work out from the documents that arrive must be what the services have kept all along. */
const SUMS = Object.entries(SYNCED_COLUMNS).flatMap(([table, { sums, totals, only = 'TRUE' }]) =>
  Object.entries({ ...sums, ...totals }).map(([column, sql]) => [
    `The ${column} of ${table} does not follow from its documents`,
    `SELECT id, ${column} AS stored, ${sql} AS expected FROM ${table} AS own WHERE ${only} AND ${column} IS NOT (${sql})`,
  ]),
);

/** Work is paid as long as a sale of it stands, wherever it was charged. */
const PAID_WORK = Object.entries(SYNCED_COLUMNS).flatMap(([table, { sold }]) => {
  // Tables without a sold entry, or whose entry has no states, have no status that a sale could
  // contradict, so they add no checks.
  if (!sold?.states) return [];
  // Work counts as open here while no sale has ended it. Where work can also be ended by hand,
  // cancelled rows are left out, as they are closed without being paid. The text of endedBySale
  // follows a NOT, so it has to read as one condition; a bare AND or OR in it would escape the
  // negation. The alias 'own' must be the one that both queries below give to the table.
  const open = `NOT ${endedBySale(sold, 'own')} ${sold.endedByHand ? `AND own.status <> 'cancelled'` : ''}`;
  // The two queries look at the same rule from opposite ends. The first finds work that is still
  // open although saleOfWork names a sale for it. The second finds work that a sale has ended
  // although stillPays no longer holds, and shows the status of the sale beside that of the work.
  // It joins through sale_id, so it speaks only of work that names an existing sale.
  return [
    [
      `A sale stands for work in ${table} that is not paid`,
      `SELECT id, status FROM ${table} AS own WHERE ${open} AND ${saleOfWork(sold, 'own.uuid')} IS NOT NULL`,
    ],
    [
      `Nothing pays for work in ${table} that is`,
      `SELECT own.id, own.status, s.status AS sale FROM ${table} AS own JOIN sales s ON s.id = own.sale_id
       WHERE ${endedBySale(sold, 'own')} AND NOT ${stillPays(sold, 'own.uuid')}`,
    ],
  ];
});

/**
 * Keeps a message readable when one mistake touches thousands of rows, and lets SQLite stop early
 * where it can. It must stay above 0: with a limit of 0 no query would return a row, and every
 * database would pass.
 */
const ROWS_SHOWN = 5;

/** Everything that is wrong, each with its first rows; empty for a sound database. */
export function findInconsistencies(db: NodeSqliteDriver): string[] {
  // The tables are read from the schema at each call, so a new one gets its check for whole
  // numbers without an entry here. The keys of CHECKS are the messages themselves, and the tests
  // look for parts of them, so rewording one may need a change there. A query must return rows
  // only for what is wrong. In SQL a comparison by <> with NULL finds nothing, so a check where a
  // missing value is wrong has to say so, as the one for journal entries does with debits IS NULL,
  // or compare by IS NOT as SUMS does.
  return [...Object.entries(CHECKS), ...SUMS, ...PAID_WORK, ...wholeNumberChecks(db)].flatMap(
    ([problem, sql]) => {
      // Each query becomes a subquery, so it must be a single SELECT, or a WITH that ends in one,
      // without a semicolon. A comment in the SQL needs a line after it, or it would swallow the
      // closing bracket. The outer LIMIT cuts only what is shown; whether a problem is reported
      // does not depend on it.
      const rows = db.prepare(`SELECT * FROM (${sql}) LIMIT ${ROWS_SHOWN}`).all();
      // flatMap keeps a string as one entry and drops an empty array, so checks that found nothing
      // leave no trace. With a level of 0.300001 over a movement of 0.3, the message ends in a row
      // whose stored is 0.300001 and whose moved is 0.3, after the keys that tell which level it
      // is.
      return rows.length > 0 ? `${problem}: ${JSON.stringify(rows)}` : [];
    },
  );
}

/**
 * Returns quietly when nothing is wrong. Otherwise the one error lists every problem on a line of
 * its own, since several broken rules together often tell more about the cause than the first
 * alone.
 */
export function assertConsistent(db: NodeSqliteDriver): void {
  const problems = findInconsistencies(db);
  if (problems.length > 0) throw new Error(`The database is inconsistent.\n${problems.join('\n')}`);
}

/** Every money column is declared INTEGER, but SQLite would store 12.5 in one without complaint. */
function wholeNumberChecks(db: NodeSqliteDriver): [problem: string, sql: string][] {
  const integers = db.prepare<{ name: string }>(
    `SELECT name FROM pragma_table_info(?) WHERE type = 'INTEGER'`,
  );
  return tableNames(db).flatMap((table) => {
    const columns = integers.all(table).map(({ name }) => `"${name}"`);
    // Without this, a table that has no such column would yield a SELECT with neither columns nor
    // a condition, which is a syntax error.
    if (columns.length === 0) return [];
    // SQLite turns 12.0 into the integer 12 when it is stored in such a column, but keeps 12.5 as
    // a real and a word as text, so the type of the stored value tells them apart. A price of
    // 199.5 has the type 'real' and is found. NULL passes, because whether a column may be empty
    // is another question.
    const notWhole = columns.map((column) => `typeof(${column}) NOT IN ('integer', 'null')`).join(' OR ');
    // One check for each table rather than for each column keeps the number of queries down. A row
    // is shown with all its INTEGER columns, so the wrong value appears beside the others that
    // help to find the row.
    return [
      [`A number in ${table} is not whole`, `SELECT ${columns.join(', ')} FROM ${table} WHERE ${notWhole}`],
    ];
  });
}

/**
 * Stock of products in batches that no batch holds, or the other way round. Goods that were oversold and come back may
 * lie in their batch until somebody counts or receives some, or another computer hears of them.
 */
export function looseBatches(db: NodeSqliteDriver): SqlRow[] {
  // Each level is compared with the sum of its batches. A level of 5 with batches of 3 and 1 is
  // reported, and so are batches of 6 and -1, whose sum fits but whose least is below 0. An
  // oversold level of -3 counts as 0, so it agrees with having no batches. The conditions on
  // batches belong to the LEFT JOIN: in the WHERE, deleted_at would remove a level whose batches
  // are all deleted, though its stock is then loose.
  return db
    .prepare(
      `SELECT p.name, l.warehouse_id, l.quantity AS level, TOTAL(b.quantity) AS batches, MIN(b.quantity) AS least
       FROM products p JOIN inventory_levels l ON l.product_id = p.id
       LEFT JOIN product_batches b ON b.product_id = l.product_id AND b.warehouse_id = l.warehouse_id
         AND b.deleted_at IS NULL AND COALESCE(b.variant_id, 0) = COALESCE(l.variant_id, 0)
       WHERE p.track_batches = 1 GROUP BY l.rowid HAVING ABS(MAX(l.quantity, 0) - batches) > 5e-7 OR least < 0`,
    )
    .all();
}

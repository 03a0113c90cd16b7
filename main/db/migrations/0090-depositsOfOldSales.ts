import type { NodeSqliteDriver } from '../driver.ts';
import type { Migration } from '../migrate.ts';

/** Deposits used to come off a sale like a discount. They become payments of the sales that counted them. */
export const depositsOfOldSales: Migration = {
  id: 90,
  name: 'deposits_of_old_sales',
  up(db) {
    const bySale = Map.groupBy(db.prepare<Deposit>(COUNTED).all(), ({ sale_id }) => sale_id);
    for (const [saleId, deposits] of bySale) countAsPayments(db, saleId, deposits);
    db.exec(SETTLE_ENDED_WORK);
  },
};

type Deposit = { sale_id: number; created_at: string; source_uuid: string; ref: string; amount: number };

/** A sale with returns stays as it is: what was paid back went by its old figures. */
const COUNTED = `
  SELECT s.id AS sale_id, s.created_at, d.source_uuid, d.ref, d.amount FROM sales s JOIN (
    SELECT DISTINCT sale_id, source_uuid FROM sale_items WHERE source_uuid IS NOT NULL
  ) w ON w.sale_id = s.id JOIN (
    SELECT l.source_uuid, MAX(l.ref) AS ref, SUM(l.amount) AS amount
    FROM deposit_receipt_lines l JOIN deposit_receipts r ON r.id = l.receipt_id
    WHERE r.status <> 'voided' GROUP BY l.source_uuid
  ) d ON d.source_uuid = w.source_uuid
  WHERE s.status = 'completed'
    AND NOT EXISTS (SELECT 1 FROM sale_payments WHERE sale_id = s.id AND source_uuid IS NOT NULL)
  ORDER BY s.id, d.ref`;

/** Whoever cancelled work, or took it back, settled its deposits. Otherwise the shop would be asked to pay them back again. */
const SETTLE_ENDED_WORK = `
  UPDATE deposit_receipt_lines SET released = amount WHERE source_uuid IN (
    ${['repair_jobs', 'laundry_tickets', 'atelier_orders', 'preorders']
      .map((table) => `SELECT uuid FROM ${table} WHERE status = 'cancelled' OR sale_id IS NOT NULL`)
      .join(' UNION ALL ')}
    EXCEPT SELECT source_uuid FROM sale_payments)`;

/** The deposits had been shared out over all lines. The tax stays as it was booked. */
function countAsPayments(db: NodeSqliteDriver, saleId: number, deposits: readonly Deposit[]): void {
  const lines = db
    .prepare<{ id: number; off: number }>(
      'SELECT id, discount_amount - own_discount AS off FROM sale_items WHERE sale_id = ? ORDER BY id',
    )
    .all(saleId);
  const off = lines.reduce((sum, line) => sum + line.off, 0);
  const counted = Math.min(
    off,
    deposits.reduce((sum, { amount }) => sum + amount, 0),
  );
  if (counted <= 0) return;

  const restore = db.prepare(
    'UPDATE sale_items SET discount_amount = discount_amount - ?1, line_total = line_total + ?1 WHERE id = ?2',
  );
  let [offSoFar, restored] = [0, 0];
  for (const line of lines) {
    offSoFar += line.off;
    const upToHere = Math.round((counted * offSoFar) / off);
    restore.run(upToHere - restored, line.id);
    restored = upToHere;
  }
  db.prepare(
    `UPDATE sales SET total = total + ?1, discount_total = discount_total - ?1, paid_total = paid_total + ?1
     WHERE id = ?2`,
  ).run(counted, saleId);

  const pay = db.prepare(
    `INSERT INTO sale_payments (sale_id, payment_method_id, amount, reference, source_uuid, created_at)
     SELECT ?, id, ?, ?, ?, ? FROM payment_methods WHERE code = 'work_deposit'`,
  );
  let left = counted;
  for (const { amount, ref, source_uuid, created_at } of deposits) {
    const paid = Math.min(left, amount);
    if (paid > 0) pay.run(saleId, paid, ref, source_uuid, created_at);
    left -= paid;
  }
}

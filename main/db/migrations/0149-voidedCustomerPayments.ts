import type { NodeSqliteDriver } from '../driver.ts';
import type { Migration } from '../migrate.ts';

/** What was taken back was known by its receipt number, which another computer's may have changed. */
const LINK_VOIDED = `UPDATE customer_payments AS v SET voids_uuid = COALESCE(
  (SELECT uuid FROM customer_payments p
   WHERE p.customer_id = v.customer_id AND p.amount = -v.amount AND p.receipt_no = v.reference),
  (SELECT s.uuid FROM customer_payment_allocations a JOIN sales s ON s.id = a.sale_id
   WHERE a.customer_payment_id = v.id AND a.amount < 0 AND s.receipt_no = v.reference))
WHERE amount < 0 AND voids_uuid IS NULL`;

/** Says which payment was taken back, and keeps apart what customers owed before the shop had this program. */
export const voidedCustomerPayments: Migration = {
  id: 149,
  name: 'voided_customer_payments',
  up: (db) =>
    db.exec(`
ALTER TABLE customer_payments ADD COLUMN voids_uuid TEXT; -- of the payment that this one takes back, or of the sale that it came with
ALTER TABLE customer_payments ADD COLUMN is_opening INTEGER NOT NULL DEFAULT 0; -- below 0, what was owed before
${LINK_VOIDED};
`),
};

/** The same for payments that have arrived: a computer with an older version may have taken one back. */
export function linkVoided(db: NodeSqliteDriver, paymentIds: ReadonlySet<number>): void {
  db.prepare(`${LINK_VOIDED} AND id IN (SELECT value FROM json_each(?))`).run(
    JSON.stringify([...paymentIds]),
  );
}

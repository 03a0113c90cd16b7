import type { Migration } from '../migrate.ts';

/** Nothing said whether what an online order had sold was still in the warehouse when somebody counted it. */
export const sentOrders: Migration = {
  id: 140,
  name: 'sent_orders',
  up: (db) =>
    db.exec(`ALTER TABLE sales
ADD COLUMN sent_at TEXT; -- When the goods of an online order left the warehouse
ALTER TABLE sales
ADD COLUMN paid_on_delivery INTEGER; -- 1 where whoever brings an online order collects its money
UPDATE sales SET sent_at = created_at WHERE source = 'woocommerce';`),
};

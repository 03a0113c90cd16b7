import type { Migration } from '../migrate.ts';

/** An order whose rest never comes would count as on order for good. */
export const closedOrders: Migration = {
  id: 127,
  name: 'closed_orders',
  up: (db) =>
    db.exec(`ALTER TABLE purchase_orders
ADD COLUMN closed INTEGER NOT NULL DEFAULT 0; -- 1 once nobody waits for what has not arrived`),
};

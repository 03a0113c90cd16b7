import type { Migration } from '../migrate.ts';

/** An order that has ended names the lines that it ended with. Others were added where nobody had heard of its end. */
export const settledOrderLines: Migration = {
  id: 93,
  name: 'settled_order_lines',
  up: (db) =>
    db.exec(`ALTER TABLE restaurant_orders ADD COLUMN settled_lines TEXT; -- JSON: a list of uuids, now with how much of each
ALTER TABLE restaurant_orders ADD COLUMN moved_at TEXT; -- when it was last moved to another table
ALTER TABLE restaurant_orders ADD COLUMN left_tables TEXT; -- JSON: the uuids of the tables from which it was moved
UPDATE restaurant_orders SET settled_lines =
  (SELECT json_group_array(uuid) FROM restaurant_order_items WHERE order_id = restaurant_orders.id)
WHERE status IN ('closed', 'cancelled', 'merged');`),
};

import type { Migration } from '../migrate.ts';

/**
 * Dishes go from bill to bill, on several computers at once. Each is where it was moved last, and its parts add up to what
 * was ordered. Before, only the bill that it had left knew of the move.
 */
export const dishesOnBills: Migration = {
  id: 108,
  name: 'dishes_on_bills',
  up: (db) =>
    db.exec(`ALTER TABLE restaurant_order_items ADD COLUMN moved_at TEXT; -- when it last went to another order
ALTER TABLE restaurant_order_items ADD COLUMN ordered_quantity REAL; -- of the whole dish, however it is divided
ALTER TABLE restaurant_order_items ADD COLUMN counted_at TEXT; -- when somebody last changed that
ALTER TABLE restaurant_order_items ADD COLUMN ticket_uuid TEXT; -- the kitchen ticket, which only one computer has
ALTER TABLE sales ADD COLUMN settled_lines TEXT; -- JSON: how much of which lines it paid, by restaurant order
ALTER TABLE kitchen_tickets ADD COLUMN uuid TEXT;
UPDATE kitchen_tickets SET uuid = lower(hex(randomblob(16))) WHERE status <> 'completed';
UPDATE restaurant_order_items SET ticket_uuid = (SELECT uuid FROM kitchen_tickets WHERE id = kitchen_ticket_id)
WHERE kitchen_ticket_id IN (SELECT id FROM kitchen_tickets WHERE uuid IS NOT NULL);
DROP TRIGGER restaurant_order_items_moved;
DELETE FROM removed_lines WHERE line_uuid IN (SELECT uuid FROM restaurant_order_items);`),
};

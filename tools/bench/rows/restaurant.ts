/*
 * Lays down tables, closed orders, their kitchen tickets and their lines, in that order. A ticket
 * takes the id of its order, so a line computes one number and uses it for both. Subtotals are
 * filled in at the end, because they are summed from the lines.
 */
import type { Shop } from '../../../main/testing/shop.ts';
import { numbers, OPENED, setNextNumber, timestampOf, UUID } from './sql.ts';

export const TABLES = 100;
export const PAST_ORDERS = 100_000;
const LINES = 4;

/** Free tables, and paid orders of four lines on one ticket each. The orders name no sales: those of `base.ts` stay plain. */
export default function addRestaurantRows({ db, branchId }: Shop): void {
  const at = timestampOf('n', PAST_ORDERS + 1);
  // Reads the bare column `opened_at`, so it only works in a query over `restaurant_orders`. An
  // order opened at 12:00 is accepted at 12:01, ready at 12:09 and completed at 12:11.
  const later = (minutes: number) => `strftime('%Y-%m-%dT%H:%M:%fZ', opened_at, '+${minutes} minutes')`;
  db.exec(`
    INSERT INTO restaurant_tables (id, name, uuid, created_at, updated_at, sync_status)
    ${numbers(TABLES)} SELECT n, printf('T%03d', n), ${UUID}, ${OPENED}, ${OPENED}, 'synced' FROM numbers;

    INSERT INTO restaurant_orders (id, order_no, table_id, status, waiter_id, guest_count, opened_at, sent_at, closed_at,
      uuid, created_at, updated_at, sync_status, branch_id)
    ${numbers(PAST_ORDERS)}
    SELECT n, printf('ORD-%06d', n), 1 + n * 7 % ${TABLES}, 'closed', 1 + n % 3, 1 + n % 5, ${at}, ${at}, ${at},
      ${UUID}, ${at}, ${at}, 'synced', ${branchId}
    FROM numbers;

    INSERT INTO kitchen_tickets (id, ticket_no, order_id, station, station_id, status, created_at, accepted_at, accepted_by,
      ready_at, completed_at, target_minutes)
    SELECT o.id, printf('KT-%05d', o.id), o.id, s.name, s.id, 'completed', opened_at, ${later(1)}, waiter_id, ${later(9)},
      ${later(11)}, 10
    FROM restaurant_orders o CROSS JOIN stations s ON s.id = 1 + o.id % 2;

    INSERT INTO restaurant_order_items (order_id, product_id, name, quantity, unit_price, status, kitchen_ticket_id)
    ${numbers(PAST_ORDERS * LINES)}
    SELECT 1 + (n - 1) / ${LINES}, p.id, p.name, 1 + n % 2, p.selling_price, 'served', 1 + (n - 1) / ${LINES}
    FROM numbers CROSS JOIN products p ON p.id = 1 + n * 31 % 200;

    UPDATE restaurant_orders
    SET subtotal = (SELECT SUM(quantity * unit_price) FROM restaurant_order_items WHERE order_id = restaurant_orders.id);

    ${setNextNumber('restaurant_order', 'ORD', PAST_ORDERS + 1)};
    ${setNextNumber('kitchen_ticket', 'KT', PAST_ORDERS + 1)};
  `);
}

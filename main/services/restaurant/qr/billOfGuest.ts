import type { ServiceContext } from '../../../context.ts';
import { pick } from '../../../pick.ts';
import { liveBill } from '../carriedOn.ts';
import { liveOrderAt } from '../floor.ts';
import { LIVE } from '../orderRules.ts';
import { getOrder } from '../orders.ts';
import type { MovedBill, QrOrder } from '../records.ts';
import { RECENT_ORDERS } from './acceptedTwice.ts';
import type { ScannedTable } from './tokens.ts';

/**
 * Guests may have moved since they scanned the code on their table, or joined another one, and new guests may sit there. So
 * whoever gives the same phone number again goes on with their bill, and everybody else with the table's.
 */
export function billOfGuest(
  ctx: ServiceContext,
  table: ScannedTable,
  phone: string | null,
): number | undefined {
  const before = ctx.db
    .prepare<{ bill: number }>(
      `SELECT restaurant_order_id AS bill FROM ${RECENT_ORDERS}
       WHERE table_id = ? AND phone = ? AND restaurant_order_id > 0 ORDER BY id DESC LIMIT 1`,
    )
    .get(table.id, phone);
  return liveBill(ctx, before?.bill) ?? liveOrderAt(ctx, table);
}

/**
 * Where nobody sits at the table any more, its last guests may still order with its code: they moved on, or their table was
 * pushed to another one and their bills were merged. Or new guests do. Whoever accepts the order can see that, and says it.
 */
export function movedBill(
  ctx: ServiceContext,
  { table_id, restaurant_order_id }: Pick<QrOrder, 'table_id' | 'restaurant_order_id'>,
): MovedBill | null {
  if (!table_id || liveBill(ctx, restaurant_order_id)) return null;
  if (liveOrderAt(ctx, { id: table_id, current_order_id: null })) return null;
  const bills = ctx.db
    .prepare<{ id: number }>(
      `SELECT o.id FROM restaurant_tables t, (SELECT * FROM restaurant_orders ORDER BY id DESC LIMIT 500) o
       WHERE t.id = ? AND (${LIVE} OR o.status = 'merged') AND (o.table_id = t.id OR instr(o.left_tables, t.uuid))
       ORDER BY o.id DESC`,
    )
    .all(table_id);
  for (const { id } of bills) {
    const bill = liveBill(ctx, id);
    if (bill) return pick(getOrder(ctx, bill), ['id', 'order_no', 'order_type', 'table_name']);
  }
  return null;
}

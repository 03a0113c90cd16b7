import type { ServiceContext } from '../../../context.ts';
import { pick } from '../../../pick.ts';
import { liveBill } from '../carriedOn.ts';
import { liveOrderAt } from '../floor.ts';
import { LIVE } from '../orderRules.ts';
import { getOrder } from '../orders.ts';
import type { MovedBill, OrderDetail, QrOrder } from '../records.ts';
import { RECENT_ORDERS } from './acceptedTwice.ts';
import type { ScannedTable } from './tokens.ts';

type Times = Pick<QrOrder, 'placed_at' | 'created_at'>;

/**
 * Guests may have moved since they scanned the code on their table, or joined another one, and new guests may sit there. So
 * whoever gives the same phone number again goes on with their bill. Everybody else goes on with the table's, unless it may
 * be one of those who left it: then whoever accepts the order says whose it is.
 */
export function billOfGuest(
  ctx: ServiceContext,
  table: ScannedTable,
  phone: string | null,
  times: Times,
): number | undefined {
  const before = ctx.db
    .prepare<{ bill: number }>(
      `SELECT restaurant_order_id AS bill FROM ${RECENT_ORDERS}
       WHERE table_id = ? AND phone = ? AND restaurant_order_id > 0 ORDER BY id DESC LIMIT 1`,
    )
    .get(table.id, phone);
  const known = liveBill(ctx, before?.bill);
  if (known) return known;
  const isUnclear = billThatLeft(ctx, table.id) || havePaidSince(ctx, { table_id: table.id, ...times });
  return isUnclear ? undefined : liveOrderAt(ctx, table);
}

/**
 * The bill that has left the table, if a guest's order may be for it: its guests may still order with the table's code, as
 * may those who sit there now.
 */
export function movedBill(
  ctx: ServiceContext,
  { table_id, restaurant_order_id }: Pick<QrOrder, 'table_id' | 'restaurant_order_id'>,
): MovedBill | null {
  if (!table_id || liveBill(ctx, restaurant_order_id)) return null;
  const bill = billThatLeft(ctx, table_id);
  return bill ? pick(bill, ['id', 'order_no', 'order_type', 'table_name']) : null;
}

/**
 * Whether a bill of the table has ended since the order came, and none is left from before. Then nobody can tell whether
 * it is from those who have paid or from who sits there now.
 */
export function havePaidSince(
  ctx: ServiceContext,
  {
    table_id,
    restaurant_order_id,
    ...times
  }: Times & Pick<QrOrder, 'table_id'> & Partial<Pick<QrOrder, 'restaurant_order_id'>>,
): boolean {
  if (!table_id || liveBill(ctx, restaurant_order_id)) return false;
  const ended = ctx.db.prepare(
    `SELECT 1 FROM restaurant_tables t, (SELECT * FROM restaurant_orders ORDER BY id DESC LIMIT 500) ended
     WHERE t.id = ? AND ended.status IN ('closed', 'merged') AND ended.closed_at > ?
       AND (ended.table_id = t.id OR instr(ended.left_tables, t.uuid))
       AND NOT EXISTS (SELECT 1 FROM restaurant_orders o WHERE o.table_id = ended.table_id AND ${LIVE}
         AND COALESCE(o.moved_at, o.opened_at) < ended.closed_at)`,
  );
  return ended.get(table_id, orderedAt(times)) !== undefined;
}

/** An order comes late where the shop was offline. A time without its zone may be off by hours. */
function orderedAt({ placed_at, created_at }: Times): string {
  return placed_at.endsWith('Z') && placed_at < created_at ? placed_at : created_at;
}

/** The newest unpaid bill of guests who moved on, or whose bill was merged with that of another table. */
function billThatLeft(ctx: ServiceContext, tableId: number): OrderDetail | undefined {
  const bills = ctx.db
    .prepare<{ id: number }>(
      `SELECT o.id FROM restaurant_tables t, (SELECT * FROM restaurant_orders ORDER BY id DESC LIMIT 500) o
       WHERE t.id = ? AND (${LIVE} OR o.status = 'merged') AND (o.table_id = t.id OR instr(o.left_tables, t.uuid))
       ORDER BY o.id DESC`,
    )
    .all(tableId);
  for (const { id } of bills) {
    const live = liveBill(ctx, id);
    const bill = live && getOrder(ctx, live);
    if (bill && bill.table_id !== tableId) return bill;
  }
  return undefined;
}

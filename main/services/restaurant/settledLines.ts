import { QUANTITY_EPSILON } from '../../../shared/quantity.ts';
import { SHARE_DECIMALS } from '../../../shared/restaurant/tableOrder.ts';
import { roundTo } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import { forgetRemoval } from '../../db/removedLines.ts';
import { findRow, insertRow, updateRow } from '../../db/rows.ts';
import { parseJson } from '../../json.ts';
import { LIVE } from './orderRules.ts';
import { changeLine, recalc } from './orders.ts';
import type { RestaurantOrder, RestaurantOrderItem } from './records.ts';

/**
 * What an order ended with, as JSON: how much of which lines. What another computer adds to it later was never settled,
 * and what it takes off was.
 */
export function settledLines(ctx: ServiceContext, orderId: number): string {
  return ctx.db
    .prepare<{ lines: string }>(
      `SELECT json_group_object(uuid, iif(status = 'cancelled', 0, quantity)) AS lines
       FROM restaurant_order_items WHERE order_id = ?`,
    )
    .get(orderId)!.lines;
}

/** SQL for the uuids in `settled_lines`, which was a plain list of them before. */
export const SETTLED_UUIDS = `SELECT iif(type = 'text', value, key) FROM json_each(?)`;

/**
 * A bill was paid where nobody had heard that somebody was changing it. Its lines are as they were paid: what was
 * cancelled, moved or divided meanwhile comes back, so that no guest pays for it again. Returns the lines of which there is
 * more now, with how much of them is still to be paid.
 */
export function keepPaidLines(
  ctx: ServiceContext,
  order: RestaurantOrder,
): { line: RestaurantOrderItem; unpaid: number }[] {
  const settled = parseJson(order.settled_lines);
  if (order.status !== 'closed' || !settled || Array.isArray(settled)) return [];
  const find = ctx.db.prepare<RestaurantOrderItem>('SELECT * FROM restaurant_order_items WHERE uuid = ?');
  const changed = new Set<number>();
  const more: { line: RestaurantOrderItem; unpaid: number }[] = [];
  for (const [uuid, paid] of Object.entries(settled as Record<string, number>)) {
    const line = paid > 0 ? find.get(uuid) : undefined;
    if (!line) continue;
    if (line.order_id !== order.id) {
      // Paid there as well.
      if (findRow(ctx, 'restaurant_orders', line.order_id)?.status === 'closed') continue;
      changed.add(line.order_id).add(order.id);
      forgetRemoval(ctx.db, order.uuid, uuid);
      updateRow(ctx, 'restaurant_order_items', line.id, { order_id: order.id }, false);
    }
    const unpaid = line.quantity - paid;
    if (line.status === 'cancelled') {
      updateRow(ctx, 'restaurant_order_items', line.id, { status: 'served' }, false);
      changed.add(order.id);
    } else if (unpaid < -QUANTITY_EPSILON) {
      // Bills with the rest may arrive later.
      const { back, bills } = takeOffParts(ctx, line, -unpaid);
      if (back > 0) changeLine(ctx, line.id, { quantity: roundTo(line.quantity + back, SHARE_DECIMALS) });
      for (const id of bills) changed.add(id).add(order.id);
    } else if (unpaid > QUANTITY_EPSILON) {
      more.push({ line, unpaid });
      changeLine(ctx, line.id, { quantity: paid });
    }
  }
  for (const id of changed) recalc(ctx, id);
  return more;
}

/** The bills that were paid and of which the order has parts: their lines may have been divided where nobody knew. */
export function paidBillsOfParts(ctx: ServiceContext, orderId: number): number[] {
  return ctx.db
    .prepare<{ id: number }>(
      `SELECT DISTINCT o.id FROM restaurant_order_items part JOIN restaurant_order_items i ON i.uuid = part.share_of
       JOIN restaurant_orders o ON o.id = i.order_id WHERE part.order_id = ? AND o.id <> part.order_id AND o.status = 'closed'`,
    )
    .all(orderId)
    .map(({ id }) => id);
}

/** Takes up to so much of a line off the open bills that it was divided onto, the last part first. */
function takeOffParts(
  ctx: ServiceContext,
  line: RestaurantOrderItem,
  quantity: number,
): { back: number; bills: number[] } {
  const parts = ctx.db
    .prepare<RestaurantOrderItem>(
      `SELECT i.* FROM restaurant_orders o JOIN restaurant_order_items i ON i.order_id = o.id
       WHERE ${LIVE} AND i.share_of = ? AND i.id <> ? AND i.status <> 'cancelled' ORDER BY i.uuid DESC`,
    )
    .all(line.share_of ?? line.uuid, line.id);
  const bills: number[] = [];
  let left = quantity;
  for (const part of parts) {
    if (left <= QUANTITY_EPSILON) break;
    const rest = part.quantity - left;
    if (rest > QUANTITY_EPSILON) changeLine(ctx, part.id, { quantity: rest });
    else updateRow(ctx, 'restaurant_order_items', part.id, { status: 'cancelled' }, false);
    left -= Math.min(part.quantity, left);
    bills.push(part.order_id);
  }
  return { back: quantity - left, bills };
}

/** The rest of a line that was paid in part, on the bill that goes on. Every computer makes the same one. */
export function addUnpaidRest(
  ctx: ServiceContext,
  { line, unpaid }: { line: RestaurantOrderItem; unpaid: number },
  order_id: number,
): void {
  const uuid = `${line.uuid}:rest`;
  if (ctx.db.prepare('SELECT 1 FROM restaurant_order_items WHERE uuid = ?').get(uuid)) return;
  const { id: _id, ...copy } = line;
  insertRow(ctx, 'restaurant_order_items', { ...copy, uuid, order_id, quantity: unpaid }, false);
}

import { isLiveStatus } from '../../../shared/restaurant/statuses.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow, insertRow } from '../../db/rows.ts';
import { pick } from '../../pick.ts';
import { audit } from '../audit/audit.ts';
import { moveLine, recalc } from './orders.ts';
import type { RestaurantOrder } from './records.ts';
import { keepSettledLines, linesAtEnd } from './settledLines.ts';

/**
 * Lines that were added where nobody had heard that the order was paid or cancelled are still to be paid. They go on in
 * an order of their own, which every computer makes alike. Returns its id, if there are any.
 */
export function carryOn(
  ctx: ServiceContext,
  order: RestaurantOrder,
  undoneSale: number | null = null,
): number | null {
  if (order.settled_lines === null) return null;
  const settled = linesAtEnd(ctx, order, undoneSale);
  keepSettledLines(ctx, order, settled);
  const lines = ctx.db
    .prepare<{ id: number; status: string }>(
      `SELECT id, status FROM restaurant_order_items WHERE order_id = ? AND status <> 'cancelled'
         AND uuid NOT IN (SELECT value FROM json_each(?))`,
    )
    .all(order.id, JSON.stringify([...settled.keys()]));
  if (lines.length === 0) return null;
  const target = nextOrder(
    ctx,
    order,
    lines.some(({ status }) => status !== 'new'),
  );
  for (const { id } of lines) moveLine(ctx, id, target);
  for (const id of [order.id, target]) recalc(ctx, id);
  audit(ctx, 'restaurant.order_carried_on', 'restaurant_order', order.id, null, { lines: lines.length });
  return target;
}

/** The order that took this one over, or else its own continuation. */
export function nextOrder(ctx: ServiceContext, order: RestaurantOrder, isSent: boolean): number {
  const seen = new Set<number>();
  for (let at: RestaurantOrder | undefined = order; at?.merged_into_order_id && !seen.has(at.id); ) {
    seen.add(at.id);
    at = findRow(ctx, 'restaurant_orders', at.merged_into_order_id);
    if (at && isLiveStatus(at.status)) return at.id;
  }
  const stored = ctx.db.prepare<RestaurantOrder>('SELECT * FROM restaurant_orders WHERE uuid = ?');
  for (let part = 2; ; part++) {
    const uuid = `${order.uuid}:${part}`;
    const next = stored.get(uuid);
    if (next && isLiveStatus(next.status)) return next.id;
    if (next) continue;
    const same = pick(order, ['table_id', 'order_type', 'waiter_id', 'customer_id', 'opened_at']);
    return insertRow(ctx, 'restaurant_orders', {
      ...same,
      // Guests who paid, or joined another order, are counted there.
      guest_count: order.status === 'cancelled' ? order.guest_count : 0,
      uuid,
      order_no: `${order.order_no}-${part}`,
      status: isSent ? 'sent' : 'open',
      sent_at: isSent ? (order.sent_at ?? order.closed_at) : null,
      subtotal: 0,
      tip: 0,
      created_at: order.closed_at ?? order.created_at,
    });
  }
}

import { isLiveStatus } from '../../../shared/restaurant/statuses.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow } from '../../db/rows.ts';
import { pick } from '../../pick.ts';
import { audit } from '../audit/audit.ts';
import { LIVE } from './orderRules.ts';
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

/** The id of this order while it is live, or else of the live one that it was merged into. */
export function liveBill({ db }: ServiceContext, orderId: number | null | undefined): number | undefined {
  return db
    .prepare<{ id: number }>(
      `WITH RECURSIVE bill AS (
         SELECT ? AS id UNION SELECT o.merged_into_order_id FROM bill CROSS JOIN restaurant_orders o ON o.id = bill.id
       )
       SELECT o.id FROM bill CROSS JOIN restaurant_orders o ON o.id = bill.id AND ${LIVE} LIMIT 1`,
    )
    .get(orderId)?.id;
}

/** The order that took this one over, or else its own continuation. */
export function nextOrder(ctx: ServiceContext, order: RestaurantOrder, isSent: boolean): number {
  const takenOver = liveBill(ctx, order.merged_into_order_id);
  if (takenOver) return takenOver;
  const stored = ctx.db.prepare<RestaurantOrder>('SELECT * FROM restaurant_orders WHERE uuid = ?');
  for (let part = 2; ; part++) {
    const uuid = `${order.uuid}:${part}`;
    const next = stored.get(uuid);
    if (next && isLiveStatus(next.status)) return next.id;
    if (next) continue;
    const same = pick(order, [
      'table_id',
      'order_type',
      'waiter_id',
      'customer_id',
      'opened_at',
      'left_tables',
    ]);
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

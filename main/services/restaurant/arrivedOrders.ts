import { isLiveStatus, type ServiceStatus } from '../../../shared/restaurant/statuses.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow, insertRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { pick } from '../../pick.ts';
import { audit } from '../audit/audit.ts';
import { releaseTable, setTableStatus, TABLE_STATUS } from './floor.ts';
import { completeTickets, handOverSharedTickets } from './kitchen/tickets.ts';
import { recalc } from './orders.ts';
import { settleAcceptedTwice } from './qr/acceptedTwice.ts';
import type { RestaurantOrder } from './records.ts';

/** After orders have arrived from another computer: tables and kitchen tickets are this computer's own, and follow. */
export function followArrivedOrders(ctx: ServiceContext, ids: ReadonlySet<number>): void {
  for (const id of ids) {
    const order = findRow(ctx, 'restaurant_orders', id);
    if (!order) continue;
    leaveFormerTables(ctx, order);
    settleAcceptedTwice(ctx, order);
    if (isLiveStatus(order.status)) {
      const table = order.table_id ? findRow(ctx, 'restaurant_tables', order.table_id) : undefined;
      const current = table?.current_order_id && findRow(ctx, 'restaurant_orders', table.current_order_id);
      if (table && (!current || current.id === id || !isLiveStatus(current.status)))
        setTableStatus(ctx, table.id, TABLE_STATUS[order.status as ServiceStatus] ?? 'occupied', id);
    } else {
      carryOn(ctx, order);
      if (order.status === 'closed') completeTickets(ctx, id, order.closed_at ?? now());
      else handOverSharedTickets(ctx, id);
      releaseTable(ctx, order.table_id, id);
    }
  }
}

/** The order was moved on another computer. Other guests at the table that it left may have bills there. */
function leaveFormerTables(ctx: ServiceContext, { id, table_id }: RestaurantOrder): void {
  const left = ctx.db
    .prepare<{ id: number }>('SELECT id FROM restaurant_tables WHERE current_order_id = ? AND id IS NOT ?')
    .all(id, table_id);
  for (const table of left) releaseTable(ctx, table.id, id);
}

/**
 * Lines that were added where nobody had heard that the order was paid or cancelled are still to be paid. They go on in
 * an order of their own, which every computer makes alike.
 */
function carryOn(ctx: ServiceContext, order: RestaurantOrder): void {
  const unsettled = ctx.db
    .prepare<{ id: number; status: string }>(
      `SELECT id, status FROM restaurant_order_items WHERE order_id = ? AND status <> 'cancelled'
         AND uuid NOT IN (SELECT value FROM json_each(?))`,
    )
    .all(order.id, order.settled_lines ?? '[]');
  if (order.settled_lines === null || unsettled.length === 0) return;
  const target = nextOrder(
    ctx,
    order,
    unsettled.some(({ status }) => status !== 'new'),
  );
  for (const { id } of unsettled) updateRow(ctx, 'restaurant_order_items', id, { order_id: target }, false);
  for (const id of [order.id, target]) recalc(ctx, id);
  audit(ctx, 'restaurant.order_carried_on', 'restaurant_order', order.id, null, { lines: unsettled.length });
}

/** The order that took this one over, or else its own continuation. */
function nextOrder(ctx: ServiceContext, order: RestaurantOrder, isSent: boolean): number {
  const target = order.merged_into_order_id
    ? findRow(ctx, 'restaurant_orders', order.merged_into_order_id)
    : undefined;
  if (target && isLiveStatus(target.status)) return target.id;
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

import { isLiveStatus, type ServiceStatus, type TicketStatus } from '../../../shared/restaurant/statuses.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow, insertRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { pick } from '../../pick.ts';
import { audit } from '../audit/audit.ts';
import { releaseTable, setTableStatus, TABLE_STATUS } from './floor.ts';
import { completeTickets, handOverSharedTickets, LINE_STATUS } from './kitchen/tickets.ts';
import { recalc } from './orders.ts';
import { settleAcceptedTwice } from './qr/acceptedTwice.ts';
import type { RestaurantOrder } from './records.ts';
import { addUnpaidRest, keepPaidLines, paidBillsOfParts, SETTLED_UUIDS } from './settledLines.ts';

/** After orders have arrived from another computer: tables and kitchen tickets are this computer's own, and follow. */
export function followArrivedOrders(ctx: ServiceContext, arrived: ReadonlySet<number>): void {
  const ids = new Set(arrived);
  for (const id of arrived) {
    putPartsOnTickets(ctx, id);
    for (const paid of paidBillsOfParts(ctx, id)) ids.add(paid);
  }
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

/** The kitchen here has a dish whole that was divided between bills on another computer, and must not lose a part of it. */
function putPartsOnTickets(ctx: ServiceContext, orderId: number): void {
  const parts = ctx.db
    .prepare<{ id: number; ticket: number; cooked: TicketStatus }>(
      `SELECT i.id, k.id AS ticket, k.status AS cooked FROM restaurant_order_items i
       JOIN restaurant_order_items whole ON whole.uuid = i.share_of JOIN kitchen_tickets k ON k.id = whole.kitchen_ticket_id
       WHERE i.order_id = ? AND i.kitchen_ticket_id IS NULL AND i.status IN ('sent', 'preparing', 'ready')`,
    )
    .all(orderId);
  for (const { id, ticket, cooked } of parts) {
    const row = { kitchen_ticket_id: ticket, status: LINE_STATUS[cooked] };
    updateRow(ctx, 'restaurant_order_items', id, row, false);
  }
  if (parts.length > 0) updateRow(ctx, 'restaurant_orders', orderId, {});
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
  if (order.settled_lines === null) return;
  const rests = keepPaidLines(ctx, order);
  const unsettled = ctx.db
    .prepare<{ id: number; status: string }>(
      `SELECT id, status FROM restaurant_order_items WHERE order_id = ? AND status <> 'cancelled'
         AND uuid NOT IN (${SETTLED_UUIDS})`,
    )
    .all(order.id, order.settled_lines);
  const lines = [...unsettled, ...rests.map(({ line }) => line)];
  if (lines.length === 0) return;
  const target = nextOrder(
    ctx,
    order,
    lines.some(({ status }) => status !== 'new'),
  );
  for (const { id } of unsettled) updateRow(ctx, 'restaurant_order_items', id, { order_id: target }, false);
  for (const rest of rests) addUnpaidRest(ctx, rest, target);
  for (const id of [order.id, target]) recalc(ctx, id);
  audit(ctx, 'restaurant.order_carried_on', 'restaurant_order', order.id, null, { lines: lines.length });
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

import { QUANTITY_EPSILON } from '../../../shared/quantity.ts';
import { isLiveStatus, type ServiceStatus, type TicketStatus } from '../../../shared/restaurant/statuses.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow, updateRow } from '../../db/rows.ts';
import { carryOn } from './carriedOn.ts';
import { DISHES_ON, OF_DISH, settleDividedDishes } from './dividedDishes.ts';
import { releaseTable, setTableStatus, TABLE_STATUS } from './floor.ts';
import { endPaidTickets, LINE_STATUS, reopenTickets } from './kitchen/tickets.ts';
import { LIVE, requireOrder } from './orderRules.ts';
import { orderItems, recalc } from './orders.ts';
import { settleAcceptedTwice } from './qr/acceptedTwice.ts';
import type { RestaurantOrder } from './records.ts';
import { takeBackWaste } from './waste.ts';

/**
 * Brings together what several computers did to the same bills, once all that they sent is here. Tables and kitchen tickets
 * are this computer's own, and follow. Returns whether there were any.
 */
export function settleArrivedOrders(ctx: ServiceContext, uuids: string): boolean {
  const ids = ctx.db
    .prepare<{ id: number }>(
      'SELECT id FROM restaurant_orders WHERE uuid IN (SELECT value FROM json_each(?)) ORDER BY uuid',
    )
    .all(uuids);
  const arrived = () => ids.flatMap(({ id }) => findRow(ctx, 'restaurant_orders', id) ?? []);
  if (ids.length === 0) return false;
  for (const order of arrived()) {
    putOnTickets(ctx, order.id);
    leaveFormerTables(ctx, order);
    settleAcceptedTwice(ctx, order);
    if (!isLiveStatus(order.status)) carryOn(ctx, order);
  }
  settleDividedDishes(ctx, uuids);
  markPartsSent(ctx, uuids);
  // Only now is it known on which bills the dishes are.
  for (const order of arrived()) {
    if (isLiveStatus(order.status)) takeTable(ctx, order);
    else releaseTable(ctx, order.table_id, order.id);
    if (order.status === 'closed')
      for (const dish of orderItems(ctx, order.id)) takeBackWaste(ctx, order, dish);
  }
  reopenTickets(ctx, uuids);
  endPaidTickets(ctx);
  return true;
}

function takeTable(ctx: ServiceContext, { id, table_id, status }: RestaurantOrder): void {
  const table = table_id ? findRow(ctx, 'restaurant_tables', table_id) : undefined;
  const current = table?.current_order_id && findRow(ctx, 'restaurant_orders', table.current_order_id);
  if (table && (!current || current.id === id || !isLiveStatus(current.status)))
    setTableStatus(ctx, table.id, TABLE_STATUS[status as ServiceStatus] ?? 'occupied', id);
}

/**
 * The kitchen here has a dish that was divided on another computer, and must not lose a part of it. Where somebody took
 * money for a share without having heard of its ticket, it names that again.
 */
function putOnTickets(ctx: ServiceContext, orderId: number): void {
  const named = ctx.db
    .prepare(
      `UPDATE restaurant_order_items SET ticket_uuid = (SELECT uuid FROM kitchen_tickets WHERE id = kitchen_ticket_id)
       WHERE order_id = ? AND ticket_uuid IS NULL AND kitchen_ticket_id IN (SELECT id FROM kitchen_tickets WHERE uuid IS NOT NULL)`,
    )
    .run(orderId);
  const parts = ctx.db
    .prepare<{ id: number; ticket: number; cooked: TicketStatus }>(
      `SELECT i.id, k.id AS ticket, k.status AS cooked FROM restaurant_order_items i
       JOIN kitchen_tickets k ON k.uuid = i.ticket_uuid
       WHERE i.order_id = ? AND i.kitchen_ticket_id IS NULL AND i.status IN ('sent', 'preparing', 'ready')`,
    )
    .all(orderId);
  for (const { id, ticket, cooked } of parts) {
    const row = { kitchen_ticket_id: ticket, status: LINE_STATUS[cooked] };
    updateRow(ctx, 'restaurant_order_items', id, row, false);
  }
  if (named.changes + parts.length > 0) updateRow(ctx, 'restaurant_orders', orderId, {});
}

const NOT_SENT = `(status = 'new' OR status = 'cancelled' AND ticket_uuid IS NULL)`;

/**
 * Where nobody had heard that a dish was divided, the kitchen was told of the whole, and has these parts of it too, also if
 * somebody cancelled one who hadn't heard of the kitchen.
 */
function markPartsSent(ctx: ServiceContext, uuids: string): void {
  const atKitchen = ctx.db.prepare<{ id: number; order_id: number; ticket_uuid: string; sent_at: string }>(
    `SELECT part.id, part.order_id, sent.ticket_uuid, bill.sent_at
     FROM ${DISHES_ON} JOIN restaurant_order_items part ON part.share_of = dish
     JOIN restaurant_orders o ON o.id = part.order_id AND ${LIVE}
     JOIN restaurant_order_items sent ON sent.share_of = dish AND sent.sent_quantity > 0
     JOIN restaurant_orders bill ON bill.id = sent.order_id
     WHERE part.id IN (SELECT id FROM restaurant_order_items WHERE share_of = dish AND quantity > 0 AND ${NOT_SENT})
       AND part.quantity < ${QUANTITY_EPSILON} + (SELECT TOTAL(ABS(sent_quantity)) - TOTAL(quantity) FILTER (WHERE NOT ${NOT_SENT})
         FROM restaurant_order_items i WHERE ${OF_DISH})
     ORDER BY part.uuid, sent.uuid LIMIT 1`,
  );
  for (let part = atKitchen.get(uuids); part; part = atKitchen.get(uuids)) {
    const { id, order_id, ticket_uuid, sent_at } = part;
    updateRow(ctx, 'restaurant_order_items', id, { status: 'sent', ticket_uuid }, false);
    const { status } = requireOrder(ctx, order_id);
    updateRow(ctx, 'restaurant_orders', order_id, status === 'open' ? { status: 'sent', sent_at } : {});
    putOnTickets(ctx, order_id);
    recalc(ctx, order_id);
  }
}

/** The order was moved on another computer. Other guests at the table that it left may have bills there. */
function leaveFormerTables(ctx: ServiceContext, { id, table_id }: RestaurantOrder): void {
  const left = ctx.db
    .prepare<{ id: number }>('SELECT id FROM restaurant_tables WHERE current_order_id = ? AND id IS NOT ?')
    .all(id, table_id);
  for (const table of left) releaseTable(ctx, table.id, id);
}

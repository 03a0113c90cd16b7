import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow } from '../../db/rows.ts';
import { alertTable } from './alerts.ts';
import { waitersOn } from './settings.ts';
import { tableName, waitersOf } from './tables.ts';
import { findTicket, ticketLabel } from './tickets.ts';

/** What table service tells the waiters, inside its own transaction. Each does nothing with the module off. */

/** For a newly opened order only. */
export function orderOpened(ctx: ServiceContext, orderId: number): void {
  const order = waitersOn(ctx) ? findRow(ctx, 'restaurant_orders', orderId) : undefined;
  if (!order?.table_id) return;
  alertTable(ctx, order.table_id, {
    kind: 'new_order',
    title: english('notifications.notice.new_order_at', { table: tableName(ctx, order.table_id) }),
    body: `${order.order_no} · ${english('notifications.notice.guests', { count: order.guest_count })}`,
    order_id: orderId,
    dedupe_key: `opened:${orderId}`,
    exclude_user_id: ctx.user?.id,
  });
}

/** `count` is the number of lines added. */
export function itemsAdded(ctx: ServiceContext, orderId: number, count: number): void {
  const order = waitersOn(ctx) && count > 0 ? findRow(ctx, 'restaurant_orders', orderId) : undefined;
  if (!order?.table_id) return;
  if (ctx.user && waitersOf(ctx, order.table_id).includes(ctx.user.id)) return;
  alertTable(ctx, order.table_id, {
    kind: 'order_added',
    title: english('notifications.notice.items_added_at', {
      count,
      table: tableName(ctx, order.table_id),
    }),
    body: order.order_no,
    order_id: orderId,
    exclude_user_id: ctx.user?.id,
  });
}

/** A new ticket was taken on, and did not go straight to "ready". */
export function ticketAccepted(ctx: ServiceContext, ticketId: number): void {
  const ticket = waitersOn(ctx) ? findTicket(ctx, ticketId) : undefined;
  if (!ticket) return;
  alertTable(ctx, ticket.table_id, {
    kind: 'order_accepted',
    title: english('notifications.notice.being_prepared', { table: tableName(ctx, ticket.table_id) }),
    body: [
      ticketLabel(ticket),
      ...(ticket.target_minutes
        ? [english('notifications.notice.about_minutes', { minutes: String(ticket.target_minutes) })]
        : []),
    ].join(' · '),
    order_id: ticket.order_id,
    station: ticket.station,
    dedupe_key: `accepted:${ticketId}`,
  });
}

/** `tableId` is null when the guest's code matched no table. */
export function qrOrderArrived(
  ctx: ServiceContext,
  remoteId: string,
  tableId: number | null,
  itemsText: string,
): void {
  alertTable(ctx, tableId, {
    kind: 'qr_order',
    priority: 'high',
    title: english('notifications.notice.qr_order_at', { table: tableName(ctx, tableId) }),
    body: itemsText,
    dedupe_key: `qr.order:${remoteId}`,
  });
}

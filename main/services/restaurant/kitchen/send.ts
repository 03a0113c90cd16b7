/*
 * Turns the new lines of an order into kitchen tickets, one for each station, within a single
 * transaction. The lines are selected and grouped by station, then each group is stored as a
 * ticket and its lines are tied to it. Only after that are the orders and their tables marked, and
 * the order is read again for the result and the notifications. Shared dishes can bring in lines
 * of other live orders, so a line on a ticket need not belong to the order that was sent.
 */
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { english } from '../../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../../context.ts';
import { findRow, insertRow, updateRow } from '../../../db/rows.ts';
import { now, uuid } from '../../../db/time.ts';
import { invalid, requireUser } from '../../../errors.ts';
import { audit } from '../../audit/audit.ts';
import { pushFor } from '../../notifications/push.ts';
import { nextDocumentNumber } from '../../settings/numbering.ts';
import { setTableStatus } from '../floor.ts';
import { joinNote, LIVE, requireLive, requireOrder } from '../orderRules.ts';
import { getOrder } from '../orders.ts';
import type { KitchenTicket, OrderDetail, RestaurantOrderItem, SentOrder } from '../records.ts';
import { stationMappings } from './stationMappings.ts';
import { findStation, stationForCategory } from './stations.ts';
import { requireTicket } from './tickets.ts';

/**
 * The preparation time is the product's current one, not one stored on the line.
 */
type UnsentLine = Pick<RestaurantOrderItem, 'id' | 'order_id' | 'prep_minutes'> & {
  category_id: number | null;
  category: string | null;
};

/** Without an active station a route has no id, and is named after its category. */
type Route = { station_id: number | null; station: string };

/** Sends every new line of an order, or `only` these, whatever their course, on one ticket per station. */
export function sendToKitchen(ctx: ServiceContext, orderId: number, only?: readonly number[]): SentOrder {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    // An id without an order skips this check, finds no lines below and ends in the refusal for
    // having nothing to send.
    if (findRow(ctx, 'restaurant_orders', orderId)) requireLive(ctx, orderId);
    // Leaving out `only` keeps every line, while an empty list keeps none and so leads to the
    // refusal. Shares of other guests must be in the list too.
    const lines = linesToSend(ctx, orderId).filter(({ id }) => only?.includes(id) ?? true);
    if (lines.length === 0) throw invalid(msg('errors.restaurant.there_no_new_items_send'));

    const tickets = groupByStation(ctx, lines).map(({ route, lines }) =>
      writeTicket(ctx, orderId, route, lines),
    );
    const otherBills = new Set(lines.map((line) => line.order_id));
    otherBills.delete(orderId);
    // The order itself comes last, and so stays its table's current one.
    for (const id of [...otherBills, orderId]) markSent(ctx, id);
    audit(ctx, 'restaurant.sent_to_kitchen', 'restaurant_order', orderId, null, { tickets: tickets.length });
    // Read after the tickets are written, because announceTickets counts the lines by the ticket
    // id they now carry.
    const order = getOrder(ctx, orderId);
    announceTickets(ctx, order, tickets);
    return { tickets, order };
  });
}

/**
 * Sending again keeps the time of the first sending, and a status other than 'open' isn't set back
 * to 'sent'.
 */
function markSent(ctx: ServiceContext, orderId: number): void {
  const { status, sent_at, table_id } = requireOrder(ctx, orderId);
  updateRow(ctx, 'restaurant_orders', orderId, {
    status: status === 'open' ? 'sent' : status,
    sent_at: sent_at ?? now(),
  });
  setTableStatus(ctx, table_id, 'ordered', orderId);
}

/** The order's new lines, and the other guests' shares of its dishes: the kitchen makes a shared dish once. */
function linesToSend(ctx: ServiceContext, orderId: number): UnsentLine[] {
  // The order's id is bound twice, for its own lines and for finding the dishes it shares. If its
  // new share has share_of 40, a new share with 40 in another live order comes along, but that
  // order's unshared soup stays unsent.
  return ctx.db
    .prepare<UnsentLine>(
      `SELECT i.id, i.order_id, p.category_id, c.name AS category, p.prep_minutes
       FROM restaurant_order_items i JOIN products p ON p.id = i.product_id
       LEFT JOIN categories c ON c.id = p.category_id
       WHERE i.order_id IN (SELECT o.id FROM restaurant_orders o WHERE ${LIVE}) AND i.status = 'new'
         AND (i.order_id = ? OR i.share_label IS NOT NULL AND i.share_of IN
           (SELECT share_of FROM restaurant_order_items WHERE order_id = ? AND status = 'new' AND share_label IS NOT NULL))
       ORDER BY i.id`,
    )
    .all(orderId, orderId);
}

/**
 * Looks the station up once per category, then joins the categories that lead to the same one: if
 * categories 1 and 2 both go to station 5, their lines share one ticket.
 */
function groupByStation(ctx: ServiceContext, lines: readonly UnsentLine[]) {
  const groups = new Map<number | string, { route: Route; lines: UnsentLine[] }>();
  for (const [categoryId, ofCategory] of Map.groupBy(lines, (line) => line.category_id)) {
    const station = stationForCategory(ctx, categoryId);
    const route = {
      station_id: station?.id ?? null,
      station: station?.name ?? ofCategory[0]?.category ?? 'Kitchen',
    };
    // Map keeps the number 5 and the text '5' apart, so a station's id can't collide with a
    // category's name. Categories without a station share a ticket when their names are equal.
    const key = route.station_id ?? route.station;
    groups.set(key, { route, lines: [...(groups.get(key)?.lines ?? []), ...ofCategory] });
  }
  return [...groups.values()];
}

/** Each line keeps today's preparation time, so that a later change of the product doesn't move its countdown. */
function writeTicket(ctx: ServiceContext, order_id: number, route: Route, lines: readonly UnsentLine[]) {
  const ticket_no = nextDocumentNumber(ctx, 'kitchen_ticket');
  const ticket_uuid = uuid();
  const id = insertRow(
    ctx,
    'kitchen_tickets',
    { ...route, ticket_no, order_id, status: 'new', created_at: now(), uuid: ticket_uuid },
    false,
  );
  // Keeps the quantity as it was on sending in sent_quantity, next to the ticket's id and uuid.
  const markLine = ctx.db.prepare(
    `UPDATE restaurant_order_items SET status = 'sent', kitchen_ticket_id = ?, ticket_uuid = ?, prep_minutes = ?, sent_quantity = quantity
     WHERE id = ?`,
  );
  for (const line of lines) markLine.run(id, ticket_uuid, line.prep_minutes, line.id);
  return requireTicket(ctx, id);
}

/** Pushes each ticket to its station's people, or to the whole kitchen when the station has none. */
function announceTickets(ctx: ServiceContext, order: OrderDetail, tickets: readonly KitchenTicket[]): void {
  for (const { id, ticket_no, station, station_id } of tickets) {
    // A station that doesn't ring, or is no longer found, gets no push. A ticket without a station
    // skips this test and is announced.
    if (station_id && !findStation(ctx, station_id)?.ring_enabled) continue;
    const people = station_id ? stationMappings(ctx, station_id).user_ids : [];
    // Counts lines, not portions: one line of 3 Soup is 1 item.
    const count = order.items.filter((line) => line.kitchen_ticket_id === id).length;
    pushFor(ctx, {
      kind: 'kitchen.ticket',
      title: english('notifications.notice.kitchen_ticket', {
        station: station || english('notifications.notice.kitchen'),
        number: ticket_no,
      }),
      body: joinNote(order.table_name, english('notifications.notice.items', { count })),
      user_ids: people.length > 0 ? people : undefined,
      priority: 'high',
      route: '/kds',
      dedupe: `kitchen-ticket-${id}`,
    });
  }
}

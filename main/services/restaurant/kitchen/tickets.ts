import { msg } from '../../../../shared/i18n/descriptor.ts';
import { isLiveStatus, type TicketStatus } from '../../../../shared/restaurant/statuses.ts';
import type { ServiceContext } from '../../../context.ts';
import type { SqlParam } from '../../../db/driver.ts';
import { filters } from '../../../db/filters.ts';
import { findRow, type RowData, requireRow, updateRow } from '../../../db/rows.ts';
import { now } from '../../../db/time.ts';
import { invalid, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { ticketDishes } from '../../documents/slips/ticketDishes.ts';
import { dayOf, momentAt } from '../../settings/clock.ts';
import { ticketReady } from '../../waiters/pickups.ts';
import { ticketAccepted } from '../../waiters/tableEvents.ts';
import { setTableStatus } from '../floor.ts';
import { takeFoundByCount } from '../goneSince.ts';
import { LIVE } from '../orderRules.ts';
import { stampOrder } from '../orders.ts';
import type { DisplayTicket, KitchenTicket } from '../records.ts';
import { mayUseStation, stationIdsForUser } from './stationMappings.ts';
import { findStation, queueModeFor } from './stations.ts';

const MOST_TICKETS_SHOWN = 200;

export const LINE_STATUS = {
  new: 'sent',
  preparing: 'preparing',
  ready: 'ready',
  completed: 'served',
} as const;

export function kdsTickets(ctx: ServiceContext, query: ChannelData<'kds.tickets'> = {}): DisplayTicket[] {
  const { conditions, params, where } = filters(`o.status <> 'cancelled'`);
  if (!query.includeCompleted) where(`k.status <> 'completed'`);
  // The "+" keeps SQLite on the small index of open tickets, and off a station's whole history.
  const own = ctx.user && stationIdsForUser(ctx, ctx.user.id);
  if (own) where('+k.station_id IN (SELECT value FROM json_each(?))', JSON.stringify(own));
  if (query.stationId) where('+k.station_id = ?', query.stationId);
  else if (query.station) where('k.station = ?', query.station);
  return displayTickets(ctx, conditions.join(' AND '), params);
}

export function findDisplayTicket(ctx: ServiceContext, id: number): DisplayTicket | undefined {
  return displayTickets(ctx, 'k.id = ?', [id])[0];
}

function displayTickets(
  ctx: ServiceContext,
  condition: string,
  params: readonly SqlParam[],
): DisplayTicket[] {
  const tickets = ctx.db
    .prepare<Omit<DisplayTicket, 'items'>>(
      `SELECT k.*, o.order_no, o.order_type, o.table_id, o.guest_count, t.name AS table_name,
         w.full_name AS waiter_name, a.full_name AS accepted_by_name
       FROM kitchen_tickets k JOIN restaurant_orders o ON o.id = k.order_id
       LEFT JOIN restaurant_tables t ON t.id = o.table_id
       LEFT JOIN users w ON w.id = o.waiter_id LEFT JOIN users a ON a.id = k.accepted_by
       WHERE ${condition} ORDER BY k.created_at, k.id LIMIT ${MOST_TICKETS_SHOWN}`,
    )
    .all(...params);
  const dishesOf = ticketDishes(
    ctx,
    tickets.map((ticket) => ticket.id),
  );
  return tickets.map((ticket) => ({ ...ticket, items: dishesOf(ticket.id) }));
}

export function requireTicket(ctx: ServiceContext, id: number): KitchenTicket {
  return requireRow(ctx, 'kitchen_tickets', id, msg('errors.missing.kitchen_ticket'));
}

/** Somebody has seen the ticket, which stops the station's ringing. Only the first time counts. */
export function acknowledgeTicket(ctx: ServiceContext, ticketId: number): KitchenTicket {
  const user = requireUser(ctx);
  const ticket = requireTicket(ctx, ticketId);
  assertOwnStation(ctx, ticket);
  if (ticket.acknowledged_at) return ticket;
  updateRow(ctx, 'kitchen_tickets', ticketId, { acknowledged_at: now(), acknowledged_by: user.id }, false);
  return requireTicket(ctx, ticketId);
}

function assertOwnStation(ctx: ServiceContext, { station_id }: KitchenTicket): void {
  if (ctx.user && station_id && !mayUseStation(ctx, ctx.user.id, station_id)) {
    throw invalid(msg('errors.restaurant.not_your_station'));
  }
}

/** The ticket that a station must take next; none where it takes them in any order. */
function nextInQueue(ctx: ServiceContext, stationId: number): KitchenTicket | undefined {
  if (queueModeFor(ctx, findStation(ctx, stationId)) === 'any') return undefined;
  return ctx.db
    .prepare<KitchenTicket>(
      `SELECT k.* FROM kitchen_tickets k JOIN restaurant_orders o ON o.id = k.order_id
       WHERE k.station_id = ? AND k.status = 'new' AND o.status <> 'cancelled' ORDER BY k.created_at, k.id LIMIT 1`,
    )
    .get(stationId);
}

/** The minutes that a ticket should take: those of its slowest dish, else its station's. */
function ticketTarget(ctx: ServiceContext, ticket: KitchenTicket): number | null {
  const ofDishes = ticketDishes(ctx, [ticket.id])(ticket.id).flatMap((dish) => dish.prep_minutes ?? []);
  const ofStation = ticket.station_id ? findStation(ctx, ticket.station_id)?.target_minutes : null;
  const target = ofDishes.length > 0 ? Math.max(...ofDishes) : ofStation;
  return target && target > 0 ? target : null;
}

/** Moves a ticket to any status, also backwards. Its lines, order and table follow. */
export function setTicketStatus(
  ctx: ServiceContext,
  ticketId: number,
  status: TicketStatus,
  via: 'button' | 'print' = 'button',
): KitchenTicket {
  return ctx.db.transaction(() => {
    const ticket = requireTicket(ctx, ticketId);
    assertOwnStation(ctx, ticket);
    assertItsTurn(ctx, ticket);

    const at = now();
    const by = ctx.user?.id ?? null;
    const accepts = ticket.status === 'new' && status !== 'new' && !ticket.accepted_at;
    const acceptance = accepts && {
      accepted_at: at,
      accepted_by: by,
      accepted_via: via,
      target_minutes: ticketTarget(ctx, ticket),
      acknowledged_at: ticket.acknowledged_at ?? at,
      acknowledged_by: ticket.acknowledged_by ?? by,
    };
    if (accepts) takeFoundByCount(ctx, ticketId);
    setDishes(ctx, [ticketId], LINE_STATUS[status]);
    updateRow(
      ctx,
      'kitchen_tickets',
      ticketId,
      { status, ...stepStamps(ticket, status, at, by), ...acceptance },
      false,
    );
    moveOrderAlong(ctx, ticket.order_id, status);
    if (status === 'ready' && ticket.status !== 'ready') ticketReady(ctx, ticketId);
    else if (accepts) ticketAccepted(ctx, ticketId);
    return requireTicket(ctx, ticketId);
  });
}

/** Dishes that guests got or gave back before the rest of their ticket stay as they are. */
function setDishes(ctx: ServiceContext, ticketIds: readonly number[], status: string): void {
  const dishes = ctx.db
    .prepare<{ order_id: number }>(
      `UPDATE restaurant_order_items SET status = ?
       WHERE kitchen_ticket_id IN (SELECT value FROM json_each(?)) AND status <> 'cancelled'
         AND (status <> 'served' OR (SELECT k.status FROM kitchen_tickets k WHERE k.id = kitchen_ticket_id) = 'completed')
       RETURNING order_id`,
    )
    .all(status, JSON.stringify(ticketIds));
  // After a split a ticket has dishes of several bills, and lines sync inside their order.
  for (const id of new Set(dishes.map(({ order_id }) => order_id)))
    updateRow(ctx, 'restaurant_orders', id, {});
}

function assertItsTurn(ctx: ServiceContext, { id, station_id, status }: KitchenTicket): void {
  const next = station_id && status === 'new' ? nextInQueue(ctx, station_id) : undefined;
  if (next && next.id !== id) throw invalid(msg('errors.restaurant.queue_is_fifo'));
}

/** Each step names the first person who took it. Only the start keeps its first time. */
function stepStamps(
  ticket: KitchenTicket,
  status: TicketStatus,
  at: string,
  by: number | null,
): RowData<'kitchen_tickets'> {
  switch (status) {
    case 'preparing':
      return { started_at: ticket.started_at ?? at, started_by: ticket.started_by ?? by };
    case 'ready':
      return { ready_at: at, ready_by: ticket.ready_by ?? by };
    case 'completed':
      return { completed_at: at, completed_by: ticket.completed_by ?? by };
    case 'new':
      return {};
  }
}

function moveOrderAlong(ctx: ServiceContext, orderId: number, ticketStatus: TicketStatus): void {
  const order = findRow(ctx, 'restaurant_orders', orderId);
  if (!order || !isLiveStatus(order.status) || order.status === 'billing') return;
  const stillCooking = ctx.db
    .prepare(`SELECT 1 FROM kitchen_tickets WHERE order_id = ? AND status IN ('new', 'preparing')`)
    .get(orderId);
  const allReady = ticketStatus === 'ready' && !stillCooking;
  const status = ticketStatus === 'completed' ? 'served' : allReady ? 'ready' : 'preparing';
  updateRow(ctx, 'restaurant_orders', orderId, { status });
  stampOrder(ctx, orderId, status);
  setTableStatus(ctx, order.table_id, status === 'served' ? 'served' : 'preparing', orderId);
}

const WAITING_DISHES = `FROM restaurant_order_items i JOIN restaurant_orders o ON o.id = i.order_id
  WHERE i.kitchen_ticket_id = kitchen_tickets.id AND i.status NOT IN ('cancelled', 'served') AND o.status <> 'cancelled'`;

/**
 * Once its last dish is cancelled or served, a ticket must neither ring, nor hold up the queue, nor call a waiter to the pass.
 * After a split, a ticket holds the dishes of several bills. Once its own order is paid or cancelled, it goes over to a bill
 * that is still open, or else to one whose food is paid, so that those guests' food stays on the kitchen's board.
 */
export function closeDoneTickets(ctx: ServiceContext): void {
  ctx.db
    .prepare(
      `UPDATE kitchen_tickets SET status = 'completed', completed_at = ?
       WHERE status <> 'completed' AND NOT EXISTS (SELECT 1 ${WAITING_DISHES})`,
    )
    .run(now());
  ctx.db
    .prepare(
      `UPDATE kitchen_tickets SET order_id = (SELECT o.id ${WAITING_DISHES} ORDER BY ${LIVE} DESC, o.id LIMIT 1)
       WHERE status <> 'completed'
         AND NOT EXISTS (SELECT 1 FROM restaurant_orders o WHERE o.id = kitchen_tickets.order_id AND ${LIVE})`,
    )
    .run();
}

const HOUR_MS = 3_600_000;
/** By then food is made, also where the kitchen never says so. */
const FOOD_TAKES_MS = HOUR_MS;
/** After midnight, the evening's guests are still served. */
const NIGHT_MS = 4 * HOUR_MS;
/** Orders for later that are paid in the morning wait for a kitchen that used its display on the days before. */
const WEEK_MS = 7 * 24 * HOUR_MS;

/**
 * Takes paid food off the board once nobody waits for it. Many guests pay first, so what wasn't ready then stays until the
 * kitchen has made it: for the rest of the day where its station says what is ready, and else for as long as food takes.
 */
export function endPaidTickets(ctx: ServiceContext): void {
  closeDoneTickets(ctx);
  const at = Date.now();
  const ended = ctx.db
    .prepare<{ id: number }>(
      `UPDATE kitchen_tickets AS k SET status = 'completed', completed_at = COALESCE(k.completed_at, ?1)
       FROM restaurant_orders o
       WHERE k.status <> 'completed' AND o.id = k.order_id AND o.status = 'closed'
         AND (k.status = 'ready' AND k.ready_at <= o.closed_at
           OR COALESCE(k.ready_at, k.created_at) < ?2 AND (k.status = 'ready' OR k.created_at < ?3
             OR NOT EXISTS (SELECT 1 FROM kitchen_tickets WHERE created_at >= ?4 AND +station_id IS k.station_id AND ready_at > '')))
       RETURNING id`,
    )
    .all(
      now(),
      new Date(at - FOOD_TAKES_MS).toISOString(),
      momentAt(ctx, dayOf(ctx, at - NIGHT_MS), '04:00'),
      new Date(at - WEEK_MS).toISOString(),
    )
    .map(({ id }) => id);
  if (ended.length > 0) setDishes(ctx, ended, LINE_STATUS.completed);
}

/**
 * A bill that was cancelled here may have gone on elsewhere, or been paid. Its tickets are on the kitchen's board again, as
 * far as they had got.
 */
export function reopenTickets(ctx: ServiceContext, arrivedUuids: string): void {
  const waiting = `FROM (
      SELECT o.id FROM restaurant_orders o WHERE ${LIVE}
      UNION SELECT id FROM restaurant_orders WHERE uuid IN (SELECT value FROM json_each(?1)) AND status = 'closed'
    ) o CROSS JOIN restaurant_order_items i ON i.order_id = o.id WHERE i.status IN ('sent', 'preparing', 'ready')`;
  ctx.db
    .prepare(
      `UPDATE kitchen_tickets SET completed_at = NULL, status = (SELECT iif(i.status = 'sent', 'new', i.status) ${waiting}
         AND i.kitchen_ticket_id = kitchen_tickets.id LIMIT 1)
       WHERE status = 'completed' AND id IN (SELECT i.kitchen_ticket_id ${waiting})`,
    )
    .run(arrivedUuids);
}

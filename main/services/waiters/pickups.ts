import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { NUDGE_MIN_GAP_SECONDS } from '../../../shared/waiters/settings.ts';
import type { ServiceContext } from '../../context.ts';
import { filters } from '../../db/filters.ts';
import { findRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import {
  acknowledgeTicket,
  alertTable,
  alertUsers,
  servingWaiters,
  type WaiterAlertRequest,
} from './alerts.ts';
import { logFailure, logWaiter } from './log.ts';
import { hasActiveWaiters } from './presence.ts';
import { pushTo } from './pushes.ts';
import type { PickedUp, PickupState } from './records.ts';
import { waiterSettings, waitersOn } from './settings.ts';
import { pushOrderUpdate, tableName, waitersOf } from './tables.ts';
import { findTicket, type TicketAtTable, ticketLabel, ticketsOfOrder } from './tickets.ts';

/** Food at the pass. The order and table are the ticket's present ones, so a moved order takes its pickups along. */
export type Pickup = {
  ticket_id: number;
  order_id: number;
  table_id: number | null;
  station: string | null;
  ticket_no: string;
  ticket_status: string;
  ready_at: string;
  nudges: number;
  last_nudge_at: string | null;
  escalated_at: string | null;
  picked_up_at: string | null;
};

// Tickets come first: few are ready at a time, while pickups that nobody confirmed pile up for years.
const PICKUP_FROM = `
  FROM kitchen_tickets k
  CROSS JOIN waiter_pickups p ON p.ticket_id = k.id
  CROSS JOIN restaurant_orders o ON o.id = k.order_id`;

// The second test lets SQLite use the partial index of open tickets.
const READY = `k.status = 'ready' AND k.status <> 'completed'`;

const PICKUP_COLUMNS = `
  p.ticket_id, k.order_id, o.table_id, k.station, p.ready_at, p.nudges, p.last_nudge_at, p.escalated_at, p.picked_up_at`;

const PICKUP_SELECT = `SELECT ${PICKUP_COLUMNS}, k.ticket_no, k.status AS ticket_status ${PICKUP_FROM}`;

function pickupRow(ctx: ServiceContext, ticketId: number): Pickup | undefined {
  return ctx.db.prepare<Pickup>(`${PICKUP_SELECT} WHERE k.id = ?`).get(ticketId);
}

/** The pickups that the automatic calls still apply to, the longest waiting first. */
export function livePickups(ctx: ServiceContext): Pickup[] {
  return ctx.db
    .prepare<Pickup>(
      `${PICKUP_SELECT}
       WHERE ${READY} AND p.picked_up_at IS NULL AND p.escalated_at IS NULL AND o.status <> 'cancelled'
       ORDER BY p.ready_at, p.ticket_id LIMIT 200`,
    )
    .all();
}

/** Starts the wait, or starts it over. Food that was picked up stays picked up. */
function startPickup(ctx: ServiceContext, ticket: TicketAtTable): void {
  ctx.db
    .prepare(
      `INSERT INTO waiter_pickups (ticket_id, order_id, table_id, station, ready_at) VALUES (?, ?, ?, ?, ?)
       ON CONFLICT (ticket_id) DO UPDATE SET
         ready_at = excluded.ready_at, nudges = 0, last_nudge_at = NULL, last_nudge_by = NULL, escalated_at = NULL
       WHERE picked_up_at IS NULL`,
    )
    .run(ticket.id, ticket.order_id, ticket.table_id, ticket.station, ticket.ready_at ?? now());
}

/** Called when a kitchen ticket has become ready, inside that transaction. */
export function ticketReady(ctx: ServiceContext, ticketId: number): void {
  const ticket = waitersOn(ctx) ? findTicket(ctx, ticketId) : undefined;
  if (!ticket) return;
  try {
    startPickup(ctx, ticket);
  } catch (failure) {
    logFailure(ctx, 'alert.failed', ticket, { ticket_id: ticketId }, failure);
  }
  if (!waiterSettings(ctx).alert_on_ready || !hasActiveWaiters(ctx)) return;
  alertTable(ctx, ticket.table_id, readyAlert(ctx, { ...ticket, ticket_id: ticketId }));
}

function readyAlert(
  ctx: ServiceContext,
  ticket: Pick<Pickup, 'ticket_id' | 'order_id' | 'table_id' | 'station' | 'ticket_no'>,
): WaiterAlertRequest {
  const { ticket_id, order_id, table_id, station } = ticket;
  return {
    kind: 'order_ready',
    priority: 'high',
    title: english('notifications.notice.ready_to_serve', { table: tableName(ctx, table_id) }),
    body: ticketLabel(ticket),
    table_id,
    order_id,
    dedupe_key: `ready:${ticket_id}`,
    ticket_id,
    station,
  };
}

/**
 * Call it when tables or orders have changed hands, or a waiter has come onto the floor: the cards of food at the pass
 * leave the waiters who no longer serve it, and reach those who do. It never throws.
 */
export function moveReadyCalls(ctx: ServiceContext): void {
  if (!waitersOn(ctx)) return;
  const waiting = ctx.db.prepare<Pickup>(
    `${PICKUP_SELECT} WHERE ${READY} AND p.picked_up_at IS NULL AND o.status <> 'cancelled' AND (p.nudges > 0 OR ?)`,
  );
  const leave = ctx.db.prepare<{ user_id: number }>(
    `DELETE FROM waiter_alerts WHERE ticket_id = ? AND acknowledged_at IS NULL
       AND user_id NOT IN (SELECT value FROM json_each(?)) RETURNING user_id`,
  );
  const called = ctx.db.prepare<{ user_id: number }>(
    'SELECT DISTINCT user_id FROM waiter_alerts WHERE ticket_id = ?',
  );
  try {
    for (const pickup of waiting.all(Number(waiterSettings(ctx).alert_on_ready))) {
      const { ticket_id, table_id, order_id } = pickup;
      const serving = servingWaiters(ctx, table_id, order_id);
      const mayServe = serving.length > 0 ? serving : absentWaiters(ctx, pickup);
      const left = leave.all(ticket_id, JSON.stringify(mayServe)).map((alert) => alert.user_id);
      pushTo(ctx, left, 'order_update', { table_id, order_id });
      const known = new Set(called.all(ticket_id).map((alert) => alert.user_id));
      const added = serving.filter((id) => !known.has(id));
      const call = { ...readyAlert(ctx, pickup), nudge_no: pickup.nudges };
      alertUsers(ctx, added, call);
      // With nobody left on the floor to serve it, this tells the managers.
      if (serving.length === 0 && left.length > 0) alertTable(ctx, table_id, call);
    }
  } catch (failure) {
    logFailure(ctx, 'alert.failed', {}, { kind: 'order_ready' }, failure);
  }
}

/** They serve this food once they are back on the floor. */
function absentWaiters(ctx: ServiceContext, { table_id, order_id }: Pickup): number[] {
  const own = findRow(ctx, 'restaurant_orders', order_id)?.waiter_id;
  return [...(table_id ? waitersOf(ctx, table_id) : []), ...(own ? [own] : [])];
}

function requireTicket(ctx: ServiceContext, ticketId: number): TicketAtTable {
  const ticket = findTicket(ctx, ticketId);
  if (!ticket) throw notFound(msg('errors.missing.kitchen_ticket'));
  return ticket;
}

/** A ticket that became ready while the module was off has no pickup yet. */
export function ensurePickup(ctx: ServiceContext, ticketId: number): Pickup {
  const known = pickupRow(ctx, ticketId);
  if (known) return known;
  const ticket = requireTicket(ctx, ticketId);
  if (ticket.status !== 'ready') throw invalid(msg('errors.waiters.nudge_not_ready'));
  startPickup(ctx, ticket);
  return pickupRow(ctx, ticketId)!;
}

/** The acting waiter has taken one ticket's food, or all that is ready of an order. The tickets keep their status. */
export function pickUp(ctx: ServiceContext, input: { ticket_id?: number; order_id?: number }): PickedUp {
  requireUser(ctx);
  const at = now();
  return ctx.db.transaction(() => {
    const ticket_ids = ticketsToPickUp(ctx, input)
      .filter((ticket) => pickUpTicket(ctx, ticket, at))
      .map((ticket) => ticket.id);
    return { picked_up: ticket_ids.length, ticket_ids };
  });
}

function ticketsToPickUp(
  ctx: ServiceContext,
  input: { ticket_id?: number; order_id?: number },
): TicketAtTable[] {
  if (input.ticket_id) return [requireTicket(ctx, input.ticket_id)];
  return input.order_id ? ticketsOfOrder(ctx, input.order_id).filter(({ status }) => status === 'ready') : [];
}

function pickUpTicket(ctx: ServiceContext, ticket: TicketAtTable, at: string): boolean {
  if (ticket.status !== 'ready' && ticket.status !== 'completed') return false;
  const pickup = ticket.status === 'ready' ? ensurePickup(ctx, ticket.id) : pickupRow(ctx, ticket.id);
  closePickup(ctx, ticket.id, at);
  if (!pickup || pickup.picked_up_at) return false;
  const { table_id, order_id } = ticket;
  const seconds = Math.round(secondsSince(pickup.ready_at, Date.parse(at)));
  const detail = { ticket: ticket.ticket_no, seconds, nudges: pickup.nudges };
  logWaiter(ctx, 'info', 'ticket.picked_up', { table_id, order_id, detail });
  pushOrderUpdate(ctx, table_id, order_id);
  return true;
}

function closePickup(ctx: ServiceContext, ticketId: number, at: string): void {
  ctx.db
    .prepare(
      'UPDATE waiter_pickups SET picked_up_at = ?, picked_up_by = ? WHERE ticket_id = ? AND picked_up_at IS NULL',
    )
    .run(at, ctx.user?.id, ticketId);
  acknowledgeTicket(ctx, ticketId, at);
}

/** The whole order is on the table, so nothing of it waits at the pass. It never throws. */
export function orderDelivered(ctx: ServiceContext, orderId: number): void {
  const at = now();
  try {
    for (const { id } of ticketsOfOrder(ctx, orderId)) closePickup(ctx, id, at);
  } catch {}
}

/** `at` is in milliseconds. */
export function secondsSince(iso: string | null, at: number): number {
  return iso ? (at - Date.parse(iso)) / 1000 : Number.POSITIVE_INFINITY;
}

/** Whole seconds until this food may be called by hand; 0 when it may be now. */
export function nudgeWait(pickup: Pick<Pickup, 'ready_at' | 'last_nudge_at' | 'picked_up_at'>): number {
  if (pickup.picked_up_at) return 0;
  const since = secondsSince(pickup.last_nudge_at ?? pickup.ready_at, Date.now());
  return Math.max(0, Math.ceil(NUDGE_MIN_GAP_SECONDS - since));
}

/** For the kitchen display: the pickups of the given tickets, or of all that are ready. */
export function pickupStates(
  ctx: ServiceContext,
  { ticket_ids, station }: { ticket_ids?: readonly number[]; station?: string | null } = {},
): PickupState[] {
  if (!waitersOn(ctx)) return [];
  const { conditions, params, where } = filters();
  if (ticket_ids) {
    where(
      `k.id IN (SELECT value FROM json_each(?)) AND +k.status IN ('ready', 'completed')`,
      JSON.stringify(ticket_ids),
    );
  } else where(READY);
  if (station) where('p.station = ?', station);
  return ctx.db
    .prepare<Omit<PickupState, 'recipients' | 'nudge_wait_seconds'> & { recipients: string }>(
      `SELECT ${PICKUP_COLUMNS},
         (SELECT full_name FROM users WHERE id = p.last_nudge_by) AS last_nudge_by_name,
         (SELECT full_name FROM users WHERE id = p.picked_up_by) AS picked_up_by_name,
         (SELECT json_group_array(json_object('user_id', a.user_id, 'full_name', u.full_name, 'seen_at', a.seen_at,
                   'acknowledged_at', a.acknowledged_at) ORDER BY u.full_name)
          FROM waiter_alerts a JOIN users u ON u.id = a.user_id
          WHERE a.ticket_id = k.id AND a.nudge_no = (SELECT MAX(nudge_no) FROM waiter_alerts WHERE ticket_id = k.id)
         ) AS recipients
       ${PICKUP_FROM} WHERE ${conditions.join(' AND ')} ORDER BY p.ready_at, p.ticket_id LIMIT 200`,
    )
    .all(...params)
    .map((row) => ({ ...row, recipients: JSON.parse(row.recipients), nudge_wait_seconds: nudgeWait(row) }));
}

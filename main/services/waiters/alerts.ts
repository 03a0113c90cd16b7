import { english } from '../../../shared/i18n/english.ts';
import { listDishes } from '../../../shared/restaurant/tableOrder.ts';
import type { AlertKind } from '../../../shared/waiters/waiters.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { ticketDishes } from '../documents/slips/ticketDishes.ts';
import { notify } from '../notifications/notifications.ts';
import { pushFor } from '../notifications/push.ts';
import { logFailure, logWaiter } from './log.ts';
import { heartbeat, onFloorIds } from './presence.ts';
import { pushTo } from './pushes.ts';
import type { WaiterAlert } from './records.ts';
import { waitersOn } from './settings.ts';
import { requireTables, tableName, waitersOf } from './tables.ts';

export type WaiterAlertRequest = {
  kind: AlertKind;
  priority?: 'normal' | 'high';
  table_id?: number | null;
  order_id?: number | null;
  /** In English. The waiter's screen words an alert by its kind. */
  title: string;
  body?: string | null;
  /** A waiter gets one alert per key. */
  dedupe_key?: string;
  ticket_id?: number;
  /** 0 for the first call of a ready ticket. */
  nudge_no?: number;
  station?: string | null;
  /** Whoever caused the event, and so knows of it. */
  exclude_user_id?: number;
};

const dedupeTag = ({ dedupe_key }: WaiterAlertRequest) => dedupe_key && `waiter:${dedupe_key}`;

/** Stores an alert for each of these people and pushes it. Answers those who did not have it already. */
export function alertUsers(
  ctx: ServiceContext,
  userIds: readonly number[],
  request: WaiterAlertRequest,
): number[] {
  const { kind, priority = 'normal', table_id, order_id, title, body } = request;
  const { dedupe_key, ticket_id, nudge_no = 0, station } = request;
  const values = [
    kind,
    priority,
    table_id,
    order_id,
    title,
    body,
    dedupe_key,
    ticket_id,
    nudge_no,
    station,
    now(),
  ];
  const insert = ctx.db.prepare(
    `INSERT INTO waiter_alerts
       (user_id, kind, priority, table_id, order_id, title, body, dedupe_key, ticket_id, nudge_no, station, created_at)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?) ON CONFLICT DO NOTHING`,
  );
  const reached = [...new Set(userIds)].filter(
    (id) => id !== request.exclude_user_id && insert.run(id, ...values).changes > 0,
  );
  if (reached.length > 0) {
    pushTo(ctx, reached, kind, { table_id, order_id });
    const dedupe = dedupeTag(request);
    pushFor(ctx, {
      kind: `waiter.${kind}`,
      title,
      body,
      user_ids: reached,
      priority,
      route: '/waiter',
      dedupe,
    });
  }
  return reached;
}

/** Alerts a table's waiters who are on the floor, and tells the managers when there is none. It never throws. */
export function alertTable(ctx: ServiceContext, tableId: number | null, alert: WaiterAlertRequest): number[] {
  if (!waitersOn(ctx)) return [];
  const request = { ...alert, table_id: tableId };
  try {
    return ctx.db.transaction(() => {
      const recipients = servingWaiters(ctx, tableId, request.order_id);
      // A waiter who caused the event gets no alert, but knows of it: that is no miss.
      if (recipients.length > 0) return alertUsers(ctx, recipients, request);
      const assigned = tableId ? waitersOf(ctx, tableId) : [];
      // They may work at the counter, and then count as off the floor.
      if (alert.exclude_user_id && assigned.includes(alert.exclude_user_id)) return [];
      reportMiss(ctx, request, assigned.length);
      return [];
    });
  } catch (failure) {
    logFailure(ctx, 'alert.failed', request, { kind: request.kind }, failure);
    return [];
  }
}

/** The table's waiters who are on the floor, or else the order's own. */
export function servingWaiters(
  ctx: ServiceContext,
  tableId: number | null,
  orderId: number | null | undefined,
): number[] {
  const onFloor = onFloorIds(ctx);
  const present = tableId ? waitersOf(ctx, tableId).filter((id) => onFloor.has(id)) : [];
  if (present.length > 0 || !orderId) return present;
  const ownWaiter = findRow(ctx, 'restaurant_orders', orderId)?.waiter_id;
  return ownWaiter && onFloor.has(ownWaiter) ? [ownWaiter] : [];
}

function reportMiss(ctx: ServiceContext, request: WaiterAlertRequest, assigned: number): void {
  const { kind, table_id, order_id, title, body } = request;
  const urgent = request.priority === 'high';
  if (assigned === 0 && !urgent && kind !== 'qr_order' && kind !== 'request') return;
  logWaiter(ctx, 'warn', 'alert.nobody_on_floor', { table_id, order_id, detail: { kind, title, assigned } });
  // Nobody has to do anything about food that is being made, and managers' phones would ring with each ticket.
  if (kind === 'order_accepted') return;
  notify(ctx, {
    kind: 'waiter.unanswered',
    title,
    body,
    level: urgent ? 'warning' : 'info',
    entity: order_id ? 'restaurant_order' : 'restaurant_table',
    entity_id: order_id ?? table_id ?? undefined,
    dedupe_key: dedupeTag(request),
  });
}

/** Calls a table's waiters. Every call is a new alert. */
export function callWaiter(
  ctx: ServiceContext,
  { table_id, priority = 'high', message }: ChannelData<'waiters.callWaiter'>,
): { delivered_to: number } {
  requireUser(ctx);
  requireTables(ctx, [table_id]);
  const title = english('notifications.notice.asks_for_you', { table: tableName(ctx, table_id) });
  const to = alertTable(ctx, table_id, { kind: 'request', priority, title, body: message?.trim() || null });
  const entry = { table_id, detail: { to, message: message ?? null } };
  if (to.length > 0) logWaiter(ctx, 'info', 'request.sent', entry);
  else logWaiter(ctx, 'warn', 'request.unanswered', entry);
  return { delivered_to: to.length };
}

/** The acting user's alerts. Reading them marks them as seen and is a sign of life. */
export function listAlerts(
  ctx: ServiceContext,
  { unread, limit = 50 }: ChannelData<'waiter.alerts'>,
): WaiterAlert[] {
  const { id } = requireUser(ctx);
  const at = now();
  return ctx.db.transaction(() => {
    heartbeat(ctx, id);
    const nothingToServe = `user_id = ? AND ticket_id > 0 AND 1 = (
      SELECT k.status = 'completed' OR o.status = 'cancelled'
      FROM kitchen_tickets k JOIN restaurant_orders o ON o.id = k.order_id WHERE k.id = ticket_id)`;
    acknowledgeWhere(ctx, at, nothingToServe, id);
    const alerts = ctx.db
      .prepare<Omit<WaiterAlert, 'items'>>(
        `SELECT a.*, o.id AS order_id, o.order_no, t.id AS table_id, t.name AS table_name, p.picked_up_at
         FROM waiter_alerts a
         LEFT JOIN kitchen_tickets k ON k.id = a.ticket_id
         LEFT JOIN restaurant_orders o ON o.id = COALESCE(k.order_id, a.order_id)
         -- Food follows guests who moved or joined another table after the call.
         LEFT JOIN restaurant_tables t ON t.id = IIF(k.id IS NULL, a.table_id, o.table_id)
         LEFT JOIN waiter_pickups p ON p.ticket_id = a.ticket_id
         WHERE a.user_id = ? ${unread ? 'AND a.acknowledged_at IS NULL' : ''}
         ORDER BY a.acknowledged_at IS NULL DESC, a.priority = 'high' DESC, a.id DESC LIMIT ?`,
      )
      .all(id, Math.min(limit, 200));
    ctx.db
      .prepare('UPDATE waiter_alerts SET seen_at = ? WHERE id IN (SELECT value FROM json_each(?))')
      .run(at, JSON.stringify(alerts.filter((alert) => !alert.seen_at).map((alert) => alert.id)));
    const dishesOf = ticketDishes(
      ctx,
      alerts.flatMap((alert) => alert.ticket_id ?? []),
    );
    return alerts.map((alert) => ({
      ...alert,
      items: alert.ticket_id ? listDishes(dishesOf(alert.ticket_id)) || null : null,
    }));
  });
}

export function acknowledgeAlerts(
  ctx: ServiceContext,
  { all, ids = [] }: ChannelData<'waiter.markAlerts'>,
): { acknowledged: number } {
  const { id } = requireUser(ctx);
  const acknowledged = all
    ? acknowledgeWhere(ctx, now(), 'user_id = ?', id)
    : acknowledgeWhere(
        ctx,
        now(),
        'user_id = ? AND id IN (SELECT value FROM json_each(?))',
        id,
        JSON.stringify(ids),
      );
  return { acknowledged };
}

/** Acknowledges every waiter's open alerts about a kitchen ticket. */
export function acknowledgeTicket(ctx: ServiceContext, ticketId: number, at: string): void {
  acknowledgeWhere(ctx, at, 'ticket_id = ?', ticketId);
}

function acknowledgeWhere(
  ctx: ServiceContext,
  at: string,
  condition: string,
  ...values: (string | number)[]
): number {
  return ctx.db
    .prepare(
      `UPDATE waiter_alerts SET acknowledged_at = ?, seen_at = COALESCE(seen_at, ?)
       WHERE acknowledged_at IS NULL AND ${condition}`,
    )
    .run(at, at, ...values).changes;
}

/*
 * Writes the events of each online store connection to woo_events and reads them back as a paged
 * list and as figures. Notices to the user go another way, through notify, with a key for each
 * connection and day. The figures count rows by event name, so renaming an event where it is
 * logged would silently empty its count here.
 */
import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { notify } from '../notifications/notifications.ts';
import { today } from '../settings/clock.ts';
import type { WooEvent, WooEventLevel, WooMetrics } from './records.ts';

/** The activity log of each connection, and the figures that are read from it. */

export type NewEvent = {
  level?: WooEventLevel;
  event: string;
  entity?: string | null;
  local_id?: number | null;
  remote_id?: number | null;
  message: string;
  duration_ms?: number;
  details?: unknown;
};

/**
 * Gives ISO text, which the queries compare with created_at as text. It counts whole spans of 24
 * hours, not calendar days.
 */
const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000).toISOString();

export function logEvent(
  ctx: ServiceContext,
  connection_id: number,
  { level = 'info', message, duration_ms, details, ...event }: NewEvent,
): void {
  // The caller's fields are spread first, so they can't replace the ones set below. A duration of
  // 0 is kept, because only undefined becomes null.
  const row = {
    ...event,
    connection_id,
    level,
    message: message.slice(0, 1000),
    duration_ms: duration_ms === undefined ? null : Math.round(duration_ms),
    details_json: details === undefined ? null : JSON.stringify(details).slice(0, 4000),
    created_at: now(),
  };
  insertRow(ctx, 'woo_events', row, false);
}

/** For what every pass meets again: once while its line is in the log. */
export function logOnce(ctx: ServiceContext, connection_id: number, event: NewEvent): boolean {
  const known = ctx.db
    .prepare('SELECT 1 FROM woo_events WHERE connection_id = ? AND event = ? AND message = ?')
    .get(connection_id, event.event, event.message);
  if (!known) logEvent(ctx, connection_id, event);
  // True when the line was written just now, so a caller can tell a first meeting from a repeat.
  return !known;
}

/** Once a day: the store's page lists them all. */
export function tellOfProduct(ctx: ServiceContext, connection_id: number, body: string): void {
  // This key and the one for missing costs begin differently, so neither notice holds the other
  // back on the same day.
  notify(ctx, {
    kind: 'online.order',
    level: 'warning',
    title: english('notifications.notice.online_store_check'),
    body,
    dedupe_key: `online.product:${connection_id}:${today(ctx)}`,
    route: '/settings/online-store',
  });
}

/** Once a day, however many products came in. */
export function tellOfMissingCost(ctx: ServiceContext, connection_id: number): void {
  notify(ctx, {
    kind: 'online.order',
    level: 'warning',
    title: english('notifications.notice.online_store_no_cost'),
    body: english('notifications.notice.online_store_enter_cost'),
    dedupe_key: `online.cost:${connection_id}:${today(ctx)}`,
    route: '/products?gap=no_cost_price',
  });
}

export function listEvents(
  ctx: ServiceContext,
  { id, level, before = Number.MAX_SAFE_INTEGER, limit = 100 }: ChannelData<'woo.events'>,
): WooEvent[] {
  // Pages go by id, not by offset: the caller passes the lowest id it has as `before`, and lines
  // logged meanwhile shift nothing. The level's placeholder and its value are added under the same
  // condition, which keeps the values in step with the question marks.
  return ctx.db
    .prepare<WooEvent>(
      `SELECT id, connection_id, level, event, entity, local_id, remote_id, message, duration_ms, created_at
       FROM woo_events WHERE connection_id = ? AND id < ? ${level ? 'AND level = ?' : ''} ORDER BY id DESC LIMIT ?`,
    )
    .all(id, before, ...(level ? [level] : []), limit);
}

/** Deletes up to `limit` old lines, so that a large log is pruned in several short steps. */
export function pruneEvents(ctx: ServiceContext, limit: number, keepDays = 30): number {
  // The limit sits in the inner SELECT, since DELETE takes none in an ordinary SQLite build. The
  // result is the number of lines deleted; fewer than `limit` means that no old ones were left.
  return ctx.db
    .prepare(
      `DELETE FROM woo_events WHERE id IN (SELECT id FROM woo_events
         WHERE connection_id IN (SELECT id FROM woo_connections) AND created_at < ? LIMIT ?)`,
    )
    .run(daysAgo(keepDays), limit).changes;
}

export function metrics(ctx: ServiceContext, id: number): WooMetrics {
  // Binds the connection's id first, so every query passed in must have it as its first
  // placeholder. The outer SELECT always gives one row, even when the inner one finds nothing and
  // the value is null; hence the `!`.
  const value = <T = number>(select: string, ...values: (string | number)[]) =>
    ctx.db.prepare<{ value: T }>(`SELECT (${select}) AS value`).get(id, ...values)!.value;
  const jobs = (status: string) =>
    value('SELECT COUNT(*) FROM woo_jobs WHERE connection_id = ? AND status = ?', status);
  const links = (entity: string) =>
    value('SELECT COUNT(*) FROM woo_links WHERE connection_id = ? AND entity = ?', entity);
  const lastDay = 'FROM woo_events WHERE connection_id = ? AND event = ? AND created_at >= ?';
  // Taken once, so that all figures of the last day cover the same span.
  const since = daysAgo(1);
  // Failed calls are logged under a name of their own, so api_calls adds both: 90 'api.call' and
  // 10 'api.error' show as 100 calls, 10 of them errors.
  const events = (event: string) => value(`SELECT COUNT(*) ${lastDay}`, event, since);
  return {
    queued: jobs('queued'),
    running: jobs('running'),
    dead: jobs('dead'),
    open_conflicts: value(`SELECT COUNT(*) FROM woo_conflicts WHERE connection_id = ? AND status = 'open'`),
    linked: {
      products: links('product'),
      variations: links('variation'),
      orders: links('order'),
      customers: links('customer'),
    },
    last_24h: {
      jobs_done: events('job.done'),
      jobs_failed: events('job.retry') + events('job.dead'),
      api_calls: events('api.call') + events('api.error'),
      api_errors: events('api.error'),
      orders_imported: events('order.imported'),
      products_pushed: events('product.pushed'),
      products_pulled: events('product.pulled'),
      avg_job_ms: value<number | null>(`SELECT ROUND(AVG(duration_ms)) ${lastDay}`, 'job.done', since),
    },
    last_success_at: value<string | null>(
      `SELECT MAX(created_at) FROM woo_events WHERE connection_id = ? AND event IN ('sync.done', 'job.done')`,
    ),
    last_error: value<string | null>(
      `SELECT message FROM woo_events WHERE connection_id = ? AND level = 'error' ORDER BY id DESC LIMIT 1`,
    ),
  };
}

/*
 * Builds the performance figures of every waiter for a period. One SQL query totals orders, alerts
 * and pickups per waiter, while the time on the floor is worked out separately by pairing sign-on
 * and sign-off entries of the waiter log. `performance` joins the two by user id and rounds the
 * results.
 */
import { roundTo } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import type { WaiterPerformance } from './records.ts';

/** ISO moments: `from` is included and `to` is not. */
type Period = { from: string; to: string };

/**
 * Takes SQL expressions, not values. If either moment is NULL the result is NULL, which AVG leaves
 * out, so unserved or unanswered work does not distort an average. Rounding to whole milliseconds
 * removes floating-point noise.
 */
const secondsBetween = (start: string, end: string) =>
  `ROUND((unixepoch(${end}, 'subsec') - unixepoch(${start}, 'subsec')) * 1000) / 1000`;

/**
 * Each part is grouped by user before the joins, so that orders, alerts and pickups cannot
 * multiply each other's rows. Sales count closed orders only, but tips and guests count all orders
 * that were not cancelled or merged. Pickups nobody confirmed fall into a group with a NULL user,
 * which joins to no waiter. An escalated ticket counts once for each waiter alerted to it: three
 * calls to the same two waiters give each of them 1.
 */
const PERFORMANCE = `
  WITH period (since, until) AS (VALUES (?, ?)),
  served AS (
    SELECT w.user_id, COUNT(*) AS orders, SUM(o.guest_count) AS guests,
      SUM(IIF(o.status = 'closed', o.subtotal, 0)) AS sales, SUM(o.tip) AS tips, COUNT(DISTINCT o.table_id) AS tables,
      AVG(${secondsBetween('o.sent_at', 'o.served_at')}) / 60 AS serve_minutes,
      SUM((SELECT SUM(quantity) FROM restaurant_order_items WHERE order_id = o.id AND status <> 'cancelled')) AS items
    FROM period CROSS JOIN waiter_profiles w CROSS JOIN restaurant_orders o
    WHERE o.waiter_id = w.user_id AND o.opened_at >= since AND o.opened_at < until
      AND o.status NOT IN ('cancelled', 'merged')
    GROUP BY w.user_id
  ),
  alerted AS (
    SELECT a.user_id, COUNT(*) AS alerts, AVG(${secondsBetween('a.created_at', 'a.acknowledged_at')}) AS response_seconds,
      SUM(a.kind = 'request' AND a.acknowledged_at IS NOT NULL) AS requests_answered
    FROM period, waiter_alerts a
    WHERE a.created_at >= since AND a.created_at < until AND a.kind NOT IN ('assignment', 'order_accepted')
    GROUP BY a.user_id
  ),
  ready AS (SELECT p.* FROM period, waiter_pickups p WHERE p.ready_at >= since AND p.ready_at < until),
  collected AS (
    SELECT picked_up_by AS user_id, COUNT(*) AS pickups, SUM(nudges) AS nudges,
      AVG(${secondsBetween('ready_at', 'picked_up_at')}) AS pickup_seconds
    FROM ready GROUP BY picked_up_by
  ),
  escalated AS (
    SELECT a.user_id, COUNT(DISTINCT ready.ticket_id) AS escalations
    FROM ready CROSS JOIN waiter_alerts a ON a.ticket_id = ready.ticket_id
    WHERE ready.escalated_at IS NOT NULL GROUP BY a.user_id
  )
  SELECT w.user_id, u.full_name, w.code,
    IFNULL(orders, 0) AS orders, IFNULL(guests, 0) AS guests, IFNULL(sales, 0) AS sales, IFNULL(tips, 0) AS tips,
    IFNULL(tables, 0) AS tables, serve_minutes AS avg_serve_minutes, IFNULL(items, 0) AS items,
    IFNULL(alerts, 0) AS alerts, response_seconds AS avg_response_seconds,
    IFNULL(requests_answered, 0) AS requests_answered, pickup_seconds AS avg_pickup_seconds,
    IFNULL(pickups, 0) AS pickups, IFNULL(nudges, 0) AS nudges, IFNULL(escalations, 0) AS escalations
  FROM waiter_profiles w
  JOIN users u ON u.id = w.user_id
  LEFT JOIN served USING (user_id)
  LEFT JOIN alerted USING (user_id)
  LEFT JOIN collected USING (user_id)
  LEFT JOIN escalated USING (user_id)
  ORDER BY orders DESC, u.full_name`;

/** One row for every waiter, whatever their status. `at` is now, in milliseconds: an open stretch runs until then. */
export function performance(ctx: ServiceContext, period: Period, at = Date.now()): WaiterPerformance[] {
  const onFloor = timeOnFloor(ctx, period, at);
  // A null average means there was nothing to measure, and must not turn into 0.
  const rounded = (average: number | null, decimals: number) =>
    average === null ? null : roundTo(average, decimals);
  return ctx.db
    .prepare<Omit<WaiterPerformance, 'hours_on_floor'>>(PERFORMANCE)
    .all(period.from, period.to)
    .map((row) => ({
      ...row,
      items: roundTo(row.items, 6),
      avg_serve_minutes: rounded(row.avg_serve_minutes, 1),
      avg_response_seconds: rounded(row.avg_response_seconds, 0),
      avg_pickup_seconds: rounded(row.avg_pickup_seconds, 0),
      hours_on_floor: roundTo((onFloor.get(row.user_id) ?? 0) / 3_600_000, 1),
    }));
}

/** Milliseconds between each waiter's signing on and off. A stretch that began before the period does not count. */
function timeOnFloor(ctx: ServiceContext, { from, to }: Period, at: number): Map<number, number> {
  // The loop below pairs entries in the order they were written, so the sort by id matters. The
  // plus sign keeps SQLite from using the id's own index for that sort.
  const entries = ctx.db
    .prepare<{ user_id: number; event: string; created_at: string }>(
      `SELECT user_id, event, created_at FROM waiter_log
       WHERE created_at >= ? AND created_at < ? AND event IN ('floor.signed_in', 'floor.signed_out') ORDER BY +id`,
    )
    .all(from, to);
  const totals = new Map<number, number>();
  const signedOnAt = new Map<number, number>();
  // A sign-off without an earlier sign-on in the period falls back to `end` and adds 0. A clock
  // that was set back cannot subtract time either.
  const close = (userId: number, end: number) => {
    totals.set(userId, (totals.get(userId) ?? 0) + Math.max(0, end - (signedOnAt.get(userId) ?? end)));
    signedOnAt.delete(userId);
  };
  for (const { user_id, event, created_at } of entries) {
    if (event === 'floor.signed_out') close(user_id, Date.parse(created_at));
    else if (!signedOnAt.has(user_id)) signedOnAt.set(user_id, Date.parse(created_at));
  }
  // Stretches still open end now or at the end of the period, whichever is earlier. `close`
  // deletes the entry being visited, which a Map's iterator allows.
  for (const userId of signedOnAt.keys()) close(userId, Math.min(at, Date.parse(to)));
  return totals;
}

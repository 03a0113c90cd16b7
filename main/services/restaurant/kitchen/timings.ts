/*
 * Measures how long kitchen tickets waited, were prepared and stood ready, and sums this up for
 * the signed-in user. The query's filters become SQL conditions, SQLite computes the minutes, and
 * the dishes are then fetched for all found tickets together. Each ticket is compared with its
 * target before the summary counts and averages them.
 */
import { listDishes } from '../../../../shared/restaurant/tableOrder.ts';
import { roundTo } from '../../../../shared/rounding.ts';
import type { ServiceContext } from '../../../context.ts';
import { filters } from '../../../db/filters.ts';
import { now } from '../../../db/time.ts';
import { requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { ticketDishes } from '../../documents/slips/ticketDishes.ts';
import { beginningOf, endOf } from '../../settings/clock.ts';
import type { KitchenWork, TicketTiming } from '../records.ts';

export type TimingQuery = ChannelData<'kds.mine'> & { userId?: number; limit?: number };

/** SQL for the minutes between two times, to one decimal. */
const MINUTES = (from: string, to: string) => `ROUND((julianday(${to}) - julianday(${from})) * 1440, 1)`;

/** How long tickets waited and took, newest first. One that is still being made counts up to now. */
function kitchenTimings(ctx: ServiceContext, query: TimingQuery = {}): TicketTiming[] {
  // The condition '1' is true for every row, so the WHERE clause stays valid when no filter is
  // given.
  const { conditions, params, where } = filters('1');
  if (query.from) where('k.created_at >= ?', beginningOf(ctx, query.from));
  if (query.to) where('k.created_at < ?', endOf(ctx, query.to));
  if (query.stationId) where('+k.station_id = ?', query.stationId);
  // One bound id is compared with all four steps, so a ticket counts for everyone who took at
  // least one of them.
  if (query.userId) where('? IN (k.accepted_by, k.started_by, k.ready_by, k.completed_by)', query.userId);
  // The "?" lands in the SELECT list, ahead of those in the WHERE clause, so now() must be the
  // first parameter passed. A completed ticket that was never marked ready gets NULL, and so no
  // preparation time.
  const madeUntil = `COALESCE(k.ready_at, iif(k.status IN ('new', 'preparing'), ?, NULL))`;
  const rows = ctx.db
    .prepare<Omit<TicketTiming, 'over_minutes' | 'late' | 'items'>>(
      `SELECT k.id, k.ticket_no, k.station, k.station_id, o.order_no, t.name AS table_name, k.status, k.created_at,
         k.accepted_at, k.ready_at, k.completed_at, k.accepted_by, k.accepted_via, k.target_minutes,
         a.full_name AS accepted_by_name, r.full_name AS ready_by_name,
         ${MINUTES('k.created_at', 'k.accepted_at')} AS wait_minutes,
         ${MINUTES('k.accepted_at', madeUntil)} AS prep_minutes,
         ${MINUTES('k.ready_at', 'k.completed_at')} AS pass_minutes
       FROM kitchen_tickets k JOIN restaurant_orders o ON o.id = k.order_id
       LEFT JOIN restaurant_tables t ON t.id = o.table_id
       LEFT JOIN users a ON a.id = k.accepted_by LEFT JOIN users r ON r.id = k.ready_by
       WHERE ${conditions.join(' AND ')} ORDER BY k.created_at DESC, k.id DESC LIMIT ?`,
    )
    .all(now(), ...params, query.limit ?? 2000);
  const dishesOf = ticketDishes(
    ctx,
    rows.map((row) => row.id),
  );
  return rows.map((row) => {
    const { prep_minutes: took, target_minutes: target } = row;
    // With a target of 10, 12.5 minutes give 2.5 and count as late, while 8 give -2 and don't.
    // Without a target or a preparation time this is null, and the ticket isn't late.
    const over_minutes = target && took !== null ? roundTo(took - target, 1) : null;
    return { ...row, over_minutes, late: (over_minutes ?? 0) > 0, items: listDishes(dishesOf(row.id)) };
  });
}

export function myKitchenWork(ctx: ServiceContext, query: ChannelData<'kds.mine'> = {}): KitchenWork {
  // The summary covers at most the newest 500 tickets, as it is computed from this list.
  const tickets = kitchenTimings(ctx, { ...query, userId: requireUser(ctx).id, limit: 500 });
  const done = tickets.filter((ticket) => ticket.ready_at);
  // Only finished tickets with a target can be on time or late. Of 10 done, 7 with a target and 2
  // of those late, 5 are on time and 3 count as neither.
  const withTarget = done.filter((ticket) => ticket.over_minutes !== null);
  const late = withTarget.filter((ticket) => ticket.late).length;
  return {
    tickets,
    summary: {
      tickets: tickets.length,
      done: done.length,
      in_progress: tickets.length - done.length,
      on_time: withTarget.length - late,
      late,
      avg_prep_minutes: average(done.flatMap((ticket) => ticket.prep_minutes ?? [])),
      avg_wait_minutes: average(tickets.flatMap((ticket) => ticket.wait_minutes ?? [])),
    },
  };
}

function average(minutes: readonly number[]): number | null {
  // The length check also protects reduce, which has no initial value and would throw on an empty
  // list.
  return minutes.length > 0 ? roundTo(minutes.reduce((sum, each) => sum + each) / minutes.length, 1) : null;
}

/*
 * Measures laundry tickets received in the period and finds work that was late or is still on the
 * shelf. The first query gives volume, value, turnaround and punctuality, and the second counts
 * ready tickets that have waited, whether or not they were received in the period. Both results
 * meet in the stats and findings at the end.
 */
import { addDays } from '../../../../shared/days.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { round1 } from '../../../../shared/insights/changes.ts';
import { roundHalfUp } from '../../../../shared/rounding.ts';
import type { ServiceContext } from '../../../context.ts';
import { selectOne } from '../../reports/query.ts';
import type { Period } from '../../reports/records.ts';
import { during, minutesBetween, Sql, sql } from '../../reports/sql.ts';
import { beginningOf, clockDays } from '../../settings/clock.ts';
import { returnedOf } from '../../tradeWork/returned.ts';
import { per, share } from '../figures/arithmetic.ts';
import type { InsightSection } from '../records.ts';
import { finding, money, section } from '../wording.ts';

export function laundry(ctx: ServiceContext, period: Period): InsightSection {
  // ready_at is the first time the ticket reached 'ready', so a later return to that status
  // doesn't move it. Materializing the rows keeps SQLite from repeating that subquery for each
  // aggregate that uses it. A ticket never made ready has NULL there and drops out of ready,
  // minutes and on_time. One without expected_at counts as on time once ready. Rounding pieces to
  // 6 places removes floating-point residue from the sum.
  const tickets = selectOne<Record<'count' | 'value' | 'pieces' | 'ready' | 'minutes' | 'on_time', number>>(
    ctx,
    sql`WITH received AS MATERIALIZED (
      SELECT status, total - ${new Sql(returnedOf('t'))} AS total, piece_count, received_at, expected_at,
        (SELECT MIN(created_at) FROM laundry_status_history WHERE ticket_id = t.id AND to_status = 'ready') AS ready_at
      FROM laundry_tickets t WHERE deleted_at IS NULL AND ${during('received_at', clockDays(ctx, period))}
    )
    SELECT TOTAL(status <> 'cancelled') AS count, TOTAL(total) FILTER (WHERE status <> 'cancelled') AS value,
      ROUND(TOTAL(piece_count), 6) AS pieces, COUNT(ready_at) AS ready,
      IFNULL(AVG(${minutesBetween('received_at', 'ready_at')}), 0) AS minutes,
      COUNT(ready_at) FILTER (WHERE expected_at IS NULL OR ready_at <= expected_at) AS on_time
    FROM received`,
  );
  // Age is counted from receipt: for a period ending on the 15th, tickets received before the
  // start of the 8th qualify.
  const waiting = selectOne<{ count: number; due: number }>(
    ctx,
    sql`SELECT COUNT(*) AS count, TOTAL(balance_due) AS due FROM laundry_tickets
    WHERE status = 'ready' AND deleted_at IS NULL AND received_at < ${beginningOf(ctx, addDays(period.to, -7))}`,
  );
  const hours = round1(tickets.minutes / 60);
  // The share is of tickets made ready, not of all received. With 5 ready, 4 on time gives 80 and
  // a 'watch', 3 on time gives 60 and an 'act'. Fewer than 5 ready raises no finding, since one
  // late ticket would swing the percentage too far.
  const onTime = share(tickets.on_time, tickets.ready);
  return section('laundry', {
    stats: {
      tickets: [tickets.count, 'number'],
      pieces: [tickets.pieces, 'number'],
      per_ticket: [roundHalfUp(per(tickets.value, tickets.count)), 'money'],
      turnaround: [hours, 'decimal'],
      on_time: [onTime, 'percent'],
      uncollected: [waiting.count, 'number'],
    },
    inferences: [
      tickets.ready >= 5 &&
        onTime < 85 &&
        finding(
          'laundry_late',
          onTime < 70 ? 'act' : 'watch',
          msg('dashboard.insight.laundry_late.title', { percent: onTime }),
          msg('dashboard.insight.laundry_late.detail', { hours }),
          '/laundry',
        ),
      waiting.count > 0 &&
        finding(
          'laundry_uncollected',
          'watch',
          msg('dashboard.insight.laundry_uncollected.title', { count: waiting.count }),
          msg('dashboard.insight.laundry_uncollected.detail', { amount: money(ctx, waiting.due) }),
          '/laundry',
        ),
    ],
  });
}

/*
 * Sums up repair jobs received in the period and the jobs still on the benches. The two queries
 * cover different sets: the first is bound to the period by receipt date, the second takes
 * unfinished jobs of any age, grouped by technician. Totals over those groups supply the open and
 * overdue stats and both findings.
 */
import { addDays } from '../../../../shared/days.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { round1 } from '../../../../shared/insights/changes.ts';
import type { ServiceContext } from '../../../context.ts';
import { now } from '../../../db/time.ts';
import { LABOUR_RETURNED } from '../../repair/jobs.ts';
import { select, selectOne, sum } from '../../reports/query.ts';
import type { Period } from '../../reports/records.ts';
import { during, minutesBetween, Sql, sql, userName } from '../../reports/sql.ts';
import { beginningOf, clockDays } from '../../settings/clock.ts';
import { share } from '../figures/arithmetic.ts';
import type { InsightSection } from '../records.ts';
import { finding, labelOr, section } from '../wording.ts';

export function repair(ctx: ServiceContext, period: Period): InsightSection {
  // Cancelled jobs count as received but add no labour or parts. Jobs not yet collected have no
  // duration, and AVG skips them, so the days figure describes collected jobs.
  const jobs = selectOne<Record<'count' | 'collected' | 'labour' | 'parts' | 'minutes', number>>(
    ctx,
    sql`SELECT COUNT(*) AS count, TOTAL(status = 'collected') AS collected,
      TOTAL(labour_charge - ${new Sql(LABOUR_RETURNED)}) FILTER (WHERE status <> 'cancelled') AS labour,
      TOTAL(parts_total) FILTER (WHERE status <> 'cancelled') AS parts, IFNULL(AVG(${minutesBetween('received_at', 'collected_at')}), 0) AS minutes
    FROM repair_jobs w WHERE deleted_at IS NULL AND ${during('received_at', clockDays(ctx, period))}`,
  );
  // A job is stuck when it still awaits approval and came in before the start of the day three
  // days ahead of the period's end: for an end on the 10th, before the 7th. A job without
  // promised_at is never overdue, and one job can be both stuck and overdue. Unassigned jobs form
  // one group with a NULL name. The unary plus stops SQLite from using an index on technician_id
  // for the grouping.
  const benches = select<{ name: string | null; open: number; stuck: number; overdue: number }>(
    ctx,
    sql`SELECT ${userName('j.technician_id')} AS name, COUNT(*) AS open, TOTAL(promised_at < ${now()}) AS overdue,
      TOTAL(status = 'awaiting_approval' AND received_at < ${beginningOf(ctx, addDays(period.to, -3))}) AS stuck
    FROM repair_jobs j WHERE deleted_at IS NULL AND status NOT IN ('ready', 'collected', 'cancelled')
    GROUP BY +technician_id ORDER BY open DESC`,
  );
  // Summed over every technician, whereas the list further down shows the first six, so the listed
  // counts may add up to less than the open stat.
  const stuck = sum(benches, 'stuck');
  const overdue = sum(benches, 'overdue');
  // Labour share is labour over labour plus parts: 300 and 100 give 75 percent. An average of 4320
  // minutes shows as 3 days.
  return section('repair', {
    stats: {
      received: [jobs.count, 'number'],
      collected: [jobs.collected, 'number'],
      days: [round1(jobs.minutes / (24 * 60)), 'decimal'],
      labour_share: [share(jobs.labour, jobs.labour + jobs.parts), 'percent'],
      open: [sum(benches, 'open'), 'number'],
      overdue: [overdue, 'number'],
    },
    lists: {
      by_technician: benches.slice(0, 6).map(({ name, open }) => ({
        ...labelOr(name, msg('dashboard.family.repair.not_assigned')),
        value: String(open),
      })),
    },
    inferences: [
      stuck > 0 &&
        finding(
          'repair_stuck',
          'act',
          msg('dashboard.insight.repair_stuck.title', { count: stuck }),
          msg('dashboard.insight.repair_stuck.detail'),
          '/repair',
        ),
      overdue > 0 &&
        finding(
          'repair_overdue',
          'watch',
          msg('dashboard.insight.repair_overdue.title', { count: overdue }),
          msg('dashboard.insight.repair_overdue.detail'),
          '/repair',
        ),
    ],
  });
}

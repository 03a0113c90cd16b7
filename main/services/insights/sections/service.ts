/*
 * Describes appointments: how many were booked, completed or missed in the period, which services
 * and staff were busiest, and what lies ahead. The period's queries share one fragment, so they
 * start from the same undeleted appointments and differ in the statuses they accept. The look
 * ahead has its own range, starting at the period's last day.
 */
import { addDays } from '../../../../shared/days.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { englishOf } from '../../../../shared/i18n/english.ts';
import { round1 } from '../../../../shared/insights/changes.ts';
import type { ServiceContext } from '../../../context.ts';
import { countRows } from '../../reports/businessFigures.ts';
import { select, selectOne } from '../../reports/query.ts';
import type { Period } from '../../reports/records.ts';
import { onDays, sql, userName } from '../../reports/sql.ts';
import { share } from '../figures/arithmetic.ts';
import type { InsightSection } from '../records.ts';
import { finding, labelOr, section } from '../wording.ts';

export function service(ctx: ServiceContext, period: Period): InsightSection {
  // Left open inside its WHERE clause so that each query can add a status test with AND. The alias
  // a is needed by the staff query.
  const bookings = sql`appointments a WHERE deleted_at IS NULL AND ${onDays('starts_at', period)}`;
  // booked counts appointments of every status, not just those still marked 'booked'. Minutes are
  // added for completed ones alone, so hours reflects work done.
  const { booked, done, no_shows, minutes } = selectOne<
    Record<'booked' | 'done' | 'no_shows' | 'minutes', number>
  >(
    ctx,
    sql`SELECT COUNT(*) AS booked, TOTAL(status = 'done') AS done, TOTAL(status = 'no_show') AS no_shows,
      TOTAL(duration_minutes) FILTER (WHERE status = 'done') AS minutes FROM ${bookings}`,
  );
  // Counts appointments still marked 'booked' from the period's last day to six days later. Zero
  // raises empty_week only if the period had bookings, so a business that takes none isn't warned.
  const ahead = countRows(
    ctx,
    sql`appointments WHERE deleted_at IS NULL AND status = 'booked'
    AND ${onDays('starts_at', { from: period.to, to: addDays(period.to, 6) })}`,
  );
  const services = select<{ service: string; count: number }>(
    ctx,
    sql`SELECT service, COUNT(*) AS count FROM ${bookings} AND status IN ('done', 'arrived', 'booked')
    GROUP BY 1 ORDER BY 2 DESC LIMIT 6`,
  );
  // Completed appointments with no staff member form one group, labelled by the fallback wording.
  // The unary plus keeps SQLite from grouping through an index on staff_user_id.
  const staff = select<{ name: string | null; count: number }>(
    ctx,
    sql`SELECT ${userName('a.staff_user_id')} AS name, COUNT(*) AS count FROM ${bookings} AND status = 'done'
    GROUP BY +staff_user_id ORDER BY 2 DESC LIMIT 6`,
  );
  // With 20 booked, 3 missed gives 15 and a 'watch', 4 missed gives 20 and an 'act'. Below 10
  // bookings no finding is raised, as a single absence would weigh too much.
  const rate = share(no_shows, booked);
  return section('service', {
    stats: {
      booked: [booked, 'number'],
      done: [done, 'number'],
      no_show: [rate, 'percent'],
      hours: [round1(minutes / 60), 'decimal'],
      ahead: [ahead, 'number'],
    },
    lists: {
      most_booked: services.map((row) => ({ label: row.service, value: String(row.count) })),
      busiest_staff: staff.map(({ name, count }) => {
        // The same descriptor fills both fields: value carries its English text, and value_msg
        // keeps the key and count.
        const served = msg('dashboard.family.service.served', { count });
        return {
          ...labelOr(name, msg('dashboard.family.service.anyone')),
          value: englishOf(served),
          value_msg: served,
        };
      }),
    },
    inferences: [
      booked >= 10 &&
        rate >= 10 &&
        finding(
          'no_shows',
          rate >= 20 ? 'act' : 'watch',
          msg('dashboard.insight.no_shows.title', { percent: rate }),
          msg('dashboard.insight.no_shows.detail'),
          '/appointments',
        ),
      ahead === 0 &&
        booked > 0 &&
        finding(
          'empty_week',
          'watch',
          msg('dashboard.insight.empty_week.title'),
          msg('dashboard.insight.empty_week.detail'),
          '/appointments',
        ),
    ],
  });
}

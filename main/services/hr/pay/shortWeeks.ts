import { addDays } from '../../../../shared/days.ts';
import type { ServiceContext } from '../../../context.ts';
import { today } from '../../settings/clock.ts';
import { holidaysBetween } from '../leave/holidays.ts';
import { daysWorked } from './attendance.ts';
import type { Period } from './records.ts';

/** In weeks. Whoever came on as many days in each of them usually does. Others come as they are needed. */
const USUAL = 6;

type OfPerson = { user_id: number };

/**
 * Weeks, counted back from the last day, in which people who are paid by the hour came on fewer days than usual and had no
 * leave. They may have forgotten both presses of a day, of which the time clock then knows nothing.
 */
export function shortWeeks(ctx: ServiceContext, { from, to }: Period): (Period & OfPerson)[] {
  const weeks: Period[] = [];
  for (let end = to; end >= from; end = addDays(end, -7))
    if (end < today(ctx)) weeks.unshift({ from: addDays(end, -6), to: end });
  const [first] = weeks;
  if (!first) return [];

  const since = addDays(first.from, -7 * USUAL);
  const worked = daysWorked(ctx, { from: since, to });
  const holidays = holidaysBetween(ctx, since, to).map(({ holiday_date }) => holiday_date);
  const leave = Map.groupBy(
    ctx.db
      .prepare<Period & OfPerson>(
        `SELECT user_id, start_date AS "from", end_date AS "to" FROM leave_requests
         WHERE status IN ('approved', 'pending') AND deleted_at IS NULL AND start_date <= ? AND end_date >= ?`,
      )
      .all(to, since),
    ({ user_id }) => user_id,
  );
  return ctx.db
    .prepare<OfPerson & { end_date: string | null }>(
      `SELECT user_id, end_date FROM worker_profiles WHERE pay_model = 'hourly' AND deleted_at IS NULL`,
    )
    .all()
    .flatMap(({ user_id, end_date }) => {
      const came = new Set(worked.get(user_id)?.map(({ date }) => date));
      const isAway = (day: string) =>
        holidays.includes(day) || leave.get(user_id)?.some((one) => one.from <= day && one.to >= day);
      const daysOf = (week: Period, isMeant: (day: string) => unknown) =>
        [0, 1, 2, 3, 4, 5, 6].filter((day) => isMeant(addDays(week.from, day))).length;
      const accounted = (week: Period) => daysOf(week, (day) => came.has(day) || isAway(day));
      const isShort = (week: Period) => {
        const before = weeksBefore(week);
        const usual = Math.max(...before.map((one) => daysOf(one, (day) => came.has(day))));
        return accounted(week) < usual && before.every((one) => accounted(one) >= usual);
      };
      return weeks
        .filter((week) => (end_date ?? week.to) >= week.to && isShort(week))
        .map((week) => ({ user_id, ...week }));
    });
}

function weeksBefore({ from, to }: Period): Period[] {
  return Array.from({ length: USUAL }, (_, index) => {
    const days = -7 * (index + 1);
    return { from: addDays(from, days), to: addDays(to, days) };
  });
}

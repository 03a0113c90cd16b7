import { addDays } from '../../../../shared/days.ts';
import type { ServiceContext } from '../../../context.ts';
import { today } from '../../settings/clock.ts';
import { holidaysBetween } from '../leave/holidays.ts';
import { daysWorked } from './attendance.ts';
import type { Period } from './records.ts';

/** The weeks to compare with. Whoever came on as many days in each of them usually does; others come when they are needed. */
export const WEEKS_BEFORE = [1, 2, 3, 4, 5, 6];

type OfPerson = { user_id: number };

/**
 * Weeks, counted back from the last day, in which people who are paid by the hour came on fewer days than usual and had no
 * leave. They may have forgotten both presses of a day, of which the time clock then knows nothing.
 */
export function shortWeeks(ctx: ServiceContext, { from, to }: Period): (Period & OfPerson)[] {
  const since = addDays(from, -7 * (WEEKS_BEFORE.length + 1));
  const worked = daysWorked(ctx, { from: since, to });
  const arrivals = Map.groupBy([...worked.values()].flat(), ({ date }) => date);
  const [firstArrival] = [...arrivals.keys()].sort();
  if (!firstArrival) return [];

  const weeks: Period[] = [];
  for (let end = to; end >= from && end >= firstArrival; end = addDays(end, -7))
    if (end < today(ctx)) weeks.push({ from: addDays(end, -6), to: end });
  const [latest] = weeks;
  if (!latest) return [];

  const closed = new Set(holidaysBetween(ctx, since, to).map(({ holiday_date }) => holiday_date));
  // Nobody came on a day on which several people do: the business was closed, and has recorded no holiday.
  for (let day = firstArrival; day <= latest.to; day = addDays(day, 1))
    if (!arrivals.has(day) && WEEKS_BEFORE.some((before) => arrivals.get(addDays(day, -7 * before))?.[1]))
      closed.add(day);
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
      const isAccounted = (day: string) =>
        came.has(day) ||
        closed.has(day) ||
        leave.get(user_id)?.some((one) => one.from <= day && one.to >= day);
      const daysOf = (week: Period, isMeant: (day: string) => unknown, before = 0) =>
        [0, 1, 2, 3, 4, 5, 6].filter((day) => isMeant(addDays(week.from, day - 7 * before))).length;
      const isShort = (week: Period) => {
        const usual = Math.max(...WEEKS_BEFORE.map((before) => daysOf(week, (day) => came.has(day), before)));
        return (
          daysOf(week, isAccounted) < usual &&
          WEEKS_BEFORE.every((before) => daysOf(week, isAccounted, before) >= usual)
        );
      };
      return weeks
        .toReversed()
        .filter((week) => (end_date ?? week.to) >= week.to && isShort(week))
        .map((week) => ({ user_id, ...week }));
    });
}

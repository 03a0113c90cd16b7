import { coveredWithin, type Employment } from '../../../../shared/hr/employment.ts';
import { type WorkingDayOptions, workingDaysBetween } from '../../../../shared/hr/leave.ts';
import type { ServiceContext } from '../../../context.ts';
import { earlierEmployments } from '../people/employments.ts';
import { hrSettings } from '../settings.ts';
import { holidaysBetween } from './holidays.ts';

/** Both days included, by the business's working week and public holidays. */
export function workingDays(
  ctx: ServiceContext,
  from: string,
  to: string,
  { workdays, half_day }: Pick<WorkingDayOptions, 'workdays' | 'half_day'> = {},
): number {
  return workingDaysBetween(from, to, { ...calendar(ctx, from, to, workdays), half_day });
}

/**
 * Each person's working days of approved unpaid leave in a period, by today's holidays. Leave that goes on after their
 * last day takes nothing off their pay, and a day that two computers booked counts once.
 */
export function unpaidDays(
  ctx: ServiceContext,
  from: string,
  to: string,
  workdays?: readonly number[],
): Map<number, number> {
  const options = calendar(ctx, from, to, workdays);
  const earlier = earlierEmployments(ctx);
  const employments = ctx.db
    .prepare<Employment & { user_id: number }>(
      'SELECT user_id, start_date, end_date FROM worker_profiles WHERE deleted_at IS NULL',
    )
    .all();
  const present = new Map(employments.map((employment) => [employment.user_id, employment]));
  const requests = ctx.db
    .prepare<{ user_id: number; start_date: string; end_date: string; half_day: number }>(
      `SELECT r.user_id, r.start_date, r.end_date, r.half_day
       FROM leave_requests r JOIN leave_types t ON t.id = r.leave_type_id
       WHERE r.status = 'approved' AND r.deleted_at IS NULL AND t.paid = 0 AND r.end_date >= ? AND r.start_date <= ?`,
    )
    .all(from, to);
  const days = new Map<number, number>();
  for (const [user_id, leave] of Map.groupBy(requests, (request) => request.user_id)) {
    const employment = present.get(user_id) ?? { start_date: null, end_date: null };
    const employed = coveredWithin([employment, ...(earlier.get(user_id) ?? [])], from, to);
    const daysOf = (some: typeof leave) =>
      employed
        .flatMap((stretch) => coveredWithin(some, stretch.from, stretch.to))
        .reduce((sum, stretch) => sum + workingDaysBetween(stretch.from, stretch.to, options), 0);
    const whole = daysOf(leave.filter(({ half_day }) => !half_day));
    days.set(user_id, whole + (daysOf(leave) - whole) / 2);
  }
  return days;
}

function calendar(
  ctx: ServiceContext,
  from: string,
  to: string,
  workdays: readonly number[] = hrSettings(ctx).workdays,
): WorkingDayOptions {
  const holidays = holidaysBetween(ctx, from, to);
  return { workdays, holidays: holidays.map((day) => day.holiday_date) };
}

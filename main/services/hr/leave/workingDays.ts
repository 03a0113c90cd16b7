import { type Employment, employedWithin } from '../../../../shared/hr/employment.ts';
import { type WorkingDayOptions, workingDaysBetween } from '../../../../shared/hr/leave.ts';
import type { ServiceContext } from '../../../context.ts';
import { earlierEmployments } from '../people/employments.ts';
import { hrSettings } from '../settings.ts';
import { holidaysBetween } from './holidays.ts';

/** Both days included, by the business's working week and public holidays. */
export function workingDays(ctx: ServiceContext, from: string, to: string, halfDay = false): number {
  return workingDaysBetween(from, to, { ...calendar(ctx, from, to), half_day: halfDay });
}

/**
 * Each person's working days of approved unpaid leave in a period, by today's working week and holidays. Leave that
 * goes on after their last day takes nothing off their pay.
 */
export function unpaidDays(ctx: ServiceContext, from: string, to: string): Map<number, number> {
  const options = calendar(ctx, from, to);
  const earlier = earlierEmployments(ctx);
  const requests = ctx.db
    .prepare<Employment & { user_id: number; first: string; last: string; half_day: number }>(
      `SELECT r.user_id, MAX(r.start_date, ?) AS first, MIN(r.end_date, ?) AS last, r.half_day,
         w.start_date, w.end_date
       FROM leave_requests r JOIN leave_types t ON t.id = r.leave_type_id
       LEFT JOIN worker_profiles w ON w.user_id = r.user_id AND w.deleted_at IS NULL
       WHERE r.status = 'approved' AND r.deleted_at IS NULL AND t.paid = 0 AND r.end_date >= ? AND r.start_date <= ?`,
    )
    .all(from, to, from, to);
  const days = new Map<number, number>();
  for (const { user_id, first, last, half_day, ...employment } of requests) {
    for (const stretch of employedWithin([employment, ...(earlier.get(user_id) ?? [])], first, last)) {
      const taken = workingDaysBetween(stretch.from, stretch.to, { ...options, half_day: Boolean(half_day) });
      days.set(user_id, (days.get(user_id) ?? 0) + taken);
    }
  }
  return days;
}

function calendar(ctx: ServiceContext, from: string, to: string): WorkingDayOptions {
  const holidays = holidaysBetween(ctx, from, to);
  return { workdays: hrSettings(ctx).workdays, holidays: holidays.map((day) => day.holiday_date) };
}

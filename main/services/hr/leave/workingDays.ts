import { type WorkingDayOptions, workingDaysBetween } from '../../../../shared/hr/leave.ts';
import type { ServiceContext } from '../../../context.ts';
import { hrSettings } from '../settings.ts';
import { holidaysBetween } from './holidays.ts';

/** Both days included, by the business's working week and public holidays. */
export function workingDays(ctx: ServiceContext, from: string, to: string, halfDay = false): number {
  return workingDaysBetween(from, to, { ...calendar(ctx, from, to), half_day: halfDay });
}

/** Each person's working days of approved unpaid leave in a period, by today's working week and holidays. */
export function unpaidDays(ctx: ServiceContext, from: string, to: string): Map<number, number> {
  const options = calendar(ctx, from, to);
  const requests = ctx.db
    .prepare<{ user_id: number; first: string; last: string; half_day: number }>(
      `SELECT r.user_id, MAX(r.start_date, ?) AS first, MIN(r.end_date, ?) AS last, r.half_day
       FROM leave_requests r JOIN leave_types t ON t.id = r.leave_type_id
       WHERE r.status = 'approved' AND r.deleted_at IS NULL AND t.paid = 0 AND r.end_date >= ? AND r.start_date <= ?`,
    )
    .all(from, to, from, to);
  const days = new Map<number, number>();
  for (const { user_id, first, last, half_day } of requests) {
    const taken = workingDaysBetween(first, last, { ...options, half_day: Boolean(half_day) });
    days.set(user_id, (days.get(user_id) ?? 0) + taken);
  }
  return days;
}

function calendar(ctx: ServiceContext, from: string, to: string): WorkingDayOptions {
  const holidays = holidaysBetween(ctx, from, to);
  return { workdays: hrSettings(ctx).workdays, holidays: holidays.map((day) => day.holiday_date) };
}

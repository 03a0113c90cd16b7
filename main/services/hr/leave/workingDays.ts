import { addDays } from '../../../../shared/days.ts';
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
  { half_day }: Pick<WorkingDayOptions, 'half_day'> = {},
): number {
  return workingDaysBetween(from, to, { ...calendar(ctx, from, to), half_day });
}

type Stretch = { from: string; to: string };
type LeaveKind = { paid: boolean; workdays?: readonly number[] | undefined };

/** Each person's working days of approved leave in a period. */
export function leaveDays(ctx: ServiceContext, period: Stretch, kind: LeaveKind): Map<number, number> {
  return new Map([...approvedLeave(ctx, period, kind)].map(([userId, daysIn]) => [userId, daysIn(period)]));
}

/**
 * Whoever has approved leave in a period, paid or unpaid, and how many working days of it lie in a part of that, by today's
 * holidays. Leave that goes on after their last day takes nothing off their pay, and a day that two computers booked counts
 * once.
 */
export function approvedLeave(
  ctx: ServiceContext,
  { from, to }: Stretch,
  { paid, workdays }: LeaveKind,
): Map<number, (part: Stretch) => number> {
  const options = calendar(ctx, from, to, workdays);
  const earlier = earlierEmployments(ctx);
  const employments = ctx.db
    .prepare<Employment & { user_id: number }>(
      'SELECT user_id, start_date, end_date FROM worker_profiles WHERE deleted_at IS NULL',
    )
    .all();
  const present = new Map(employments.map((employment) => [employment.user_id, employment]));
  const requests = ctx.db
    .prepare<Leave & { user_id: number }>(
      `SELECT r.user_id, r.start_date, r.end_date, r.half_day
       FROM leave_requests r JOIN leave_types t ON t.id = r.leave_type_id
       WHERE r.status = 'approved' AND r.deleted_at IS NULL AND t.paid = ? AND r.end_date >= ? AND r.start_date <= ?`,
    )
    .all(paid ? 1 : 0, from, to);
  return new Map(
    [...Map.groupBy(requests, (request) => request.user_id)].map(([user_id, leave]) => {
      const employment = present.get(user_id) ?? { start_date: null, end_date: null };
      const employments = [employment, ...(earlier.get(user_id) ?? [])];
      return [user_id, (part) => daysOff(leave, coveredWithin(employments, part.from, part.to), options)];
    }),
  );
}

type Leave = { start_date: string; end_date: string; half_day: number };

/** The working days of some stretches that are covered by leave, each of them once. */
function daysOff(leave: readonly Leave[], stretches: readonly Stretch[], options: WorkingDayOptions): number {
  const daysOf = (some: readonly Leave[]) =>
    stretches
      .flatMap((stretch) => coveredWithin(some, stretch.from, stretch.to))
      .reduce((sum, stretch) => sum + workingDaysBetween(stretch.from, stretch.to, options), 0);
  const whole = daysOf(leave.filter(({ half_day }) => !half_day));
  return whole + (daysOf(leave) - whole) / 2;
}

type NotTaken = { user_id: number; leave_type_id: number; status: 'approved' | 'pending'; days: number };

/**
 * The days that requests which start in a period take off nobody's balance: what they share with others of the same kind, since
 * two computers booked it while they were apart, and what was booked beyond somebody's last day.
 */
export function daysNotTaken(ctx: ServiceContext, from: string, to: string): NotTaken[] {
  const open = (row: string) => `${row}.status IN ('approved', 'pending') AND ${row}.deleted_at IS NULL`;
  const requests = ctx.db
    .prepare<NotTaken & Leave & { last_day: string | null }>(
      `SELECT r.user_id, r.leave_type_id, r.status, r.days, r.start_date, r.end_date, r.half_day, w.end_date AS last_day
       FROM leave_requests r LEFT JOIN worker_profiles w ON w.user_id = r.user_id AND w.deleted_at IS NULL
       WHERE ${open('r')} AND r.start_date BETWEEN ? AND ? AND (r.end_date > w.end_date OR EXISTS (
         SELECT 1 FROM leave_requests o WHERE o.user_id = r.user_id AND o.leave_type_id = r.leave_type_id AND o.id <> r.id
           AND ${open('o')} AND o.start_date <= r.end_date AND o.end_date >= r.start_date))
       ORDER BY r.status, r.start_date, r.uuid`,
    )
    .all(from, to);
  return requests.map((request, at) => {
    const { user_id, leave_type_id, status, days, start_date, end_date, last_day } = request;
    const others: Leave[] = requests
      .slice(0, at)
      .filter((other) => other.user_id === user_id && other.leave_type_id === leave_type_id);
    if (last_day && last_day < end_date)
      others.push({ start_date: addDays(last_day, 1), end_date, half_day: 0 });
    const shared = daysOff(others, [{ from: start_date, to: end_date }], calendar(ctx, start_date, end_date));
    return { user_id, leave_type_id, status, days: Math.min(days, shared) };
  });
}

function calendar(
  ctx: ServiceContext,
  from: string,
  to: string,
  workdays?: readonly number[],
): WorkingDayOptions {
  const { workdays: present, earlier_hours: earlier } = hrSettings(ctx);
  const holidays = holidaysBetween(ctx, from, to).map((day) => day.holiday_date);
  return workdays ? { workdays, holidays } : { workdays: present, earlier, holidays };
}

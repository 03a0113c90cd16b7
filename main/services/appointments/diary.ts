import { addDays } from '../../../shared/days.ts';
import type { ServiceContext } from '../../context.ts';
import type { SqlParam } from '../../db/driver.ts';
import { ownerClause } from '../users/visibility.ts';
import type { DiaryAppointment } from './records.ts';

export function dayDiary(ctx: ServiceContext, day: string): DiaryAppointment[] {
  const own = ownerClause(ctx, 'appointment', 'a.staff_user_id', { orUnowned: true });
  return bookingsBetween(ctx, day, addDays(day, 1), own.sql, own.params);
}

/** The booking that keeps this staff member busy at that time. One may start at the minute another ends. */
export function clash(
  ctx: ServiceContext,
  staffUserId: number,
  startsAt: string,
  minutes: number,
  ignoreId = 0,
): DiaryAppointment | undefined {
  const from = minuteOf(startsAt);
  // One may run past midnight.
  const day = startsAt.slice(0, 10);
  const [before, after] = [addDays(day, -1), addDays(day, 2)];
  const busy = `a.staff_user_id = ? AND a.id <> ? AND a.status IN ('booked', 'arrived')`;
  return bookingsBetween(ctx, before, after, busy, [staffUserId, ignoreId]).find((booking) => {
    const start = minuteOf(booking.starts_at);
    return start < from + minutes && from < start + booking.duration_minutes;
  });
}

const minuteOf = (startsAt: string) => Date.parse(`${startsAt.slice(0, 16)}Z`) / 60_000;

/** From the first day up to the other, which is left out. */
function bookingsBetween(
  ctx: ServiceContext,
  day: string,
  end: string,
  condition: string,
  params: SqlParam[],
) {
  return ctx.db
    .prepare<DiaryAppointment>(
      `SELECT a.*, u.full_name AS staff_name FROM appointments a LEFT JOIN users u ON u.id = a.staff_user_id
       WHERE a.deleted_at IS NULL AND a.starts_at >= ? AND a.starts_at < ? AND ${condition}
       ORDER BY a.starts_at, a.id`,
    )
    .all(day, end, ...params);
}

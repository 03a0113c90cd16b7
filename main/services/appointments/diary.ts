import { startOnShopClock } from '../../../shared/appointments/appointments.ts';
import { addDays } from '../../../shared/days.ts';
import type { ServiceContext } from '../../context.ts';
import type { SqlParam } from '../../db/driver.ts';
import { getSettings } from '../settings/settings.ts';
import { ownerClause } from '../users/visibility.ts';
import type { DiaryAppointment } from './records.ts';

export function dayDiary(ctx: ServiceContext, day: string): DiaryAppointment[] {
  const own = ownerClause(ctx, 'appointment', 'a.staff_user_id', { orUnowned: true });
  return bookingsOn(ctx, day, own.sql, own.params).map(({ booking }) => booking);
}

/** The booking that keeps this staff member busy at that time. One may start at the minute another ends. */
export function clash(
  ctx: ServiceContext,
  staffUserId: number,
  startsAt: string,
  minutes: number,
  ignoreId = 0,
): DiaryAppointment | undefined {
  const { date, time } = startOnShopClock(startsAt, getSettings(ctx.db).timezone);
  const from = minuteOfDay(time);
  const busy = `a.staff_user_id = ? AND a.id <> ? AND a.status IN ('booked', 'arrived')`;
  return bookingsOn(ctx, date, busy, [staffUserId, ignoreId]).find(
    ({ booking, start }) => start < from + minutes && from < start + booking.duration_minutes,
  )?.booking;
}

const minuteOfDay = (time: string) => Number(time.slice(0, 2)) * 60 + Number(time.slice(3, 5));

/** In the order of the shop's clock. A start that is stored with a zone may carry the date before or after. */
function bookingsOn(ctx: ServiceContext, day: string, condition: string, params: SqlParam[]) {
  const { timezone } = getSettings(ctx.db);
  return ctx.db
    .prepare<DiaryAppointment>(
      `SELECT a.*, u.full_name AS staff_name FROM appointments a LEFT JOIN users u ON u.id = a.staff_user_id
       WHERE a.deleted_at IS NULL AND a.starts_at >= ? AND a.starts_at < ? AND ${condition}`,
    )
    .all(addDays(day, -1), addDays(day, 2), ...params)
    .flatMap((booking) => {
      const { date, time } = startOnShopClock(booking.starts_at, timezone);
      return date === day ? { booking, start: minuteOfDay(time) } : [];
    })
    .sort((a, b) => a.start - b.start || a.booking.id - b.booking.id);
}

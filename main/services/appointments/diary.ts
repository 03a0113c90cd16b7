/*
 * Reads the diary: a day's bookings, a client's coming ones, how many somebody still has, and what
 * stands in the way of a new time. The day view and the clash check share one query and differ in
 * the condition they hand it. Starts are text with the day in front and then the time, so
 * comparing them as text puts them in order of time.
 */
import { addDays } from '../../../shared/days.ts';
import type { ServiceContext } from '../../context.ts';
import type { SqlParam } from '../../db/driver.ts';
import { contains } from '../../db/like.ts';
import { today } from '../settings/clock.ts';
import { ownerClause } from '../users/visibility.ts';
import type { DiaryAppointment } from './records.ts';

/**
 * Must stay a single condition that begins with the column, because some queries put "a." directly
 * in front of it.
 */
export const OPEN = `status IN ('booked', 'arrived')`;

export function dayDiary(ctx: ServiceContext, day: string): DiaryAppointment[] {
  const own = ownerClause(ctx, 'appointment', 'a.staff_user_id', { orUnowned: true });
  return bookingsOn(ctx, day, own.sql, own.params);
}

type ComingBooking = Pick<DiaryAppointment, 'id' | 'customer_name' | 'service' | 'starts_at'>;

/** Clients who call about their booking often don't know its day. The next one comes first. */
export function findComing(ctx: ServiceContext, text: string, limit: number): ComingBooking[] {
  const own = ownerClause(ctx, 'appointment', 'staff_user_id', { orUnowned: true });
  // The first item is the SQL and the rest are its values, which must stand between today and the
  // owner's parameters below.
  const [matches, ...values] = contains(text, {
    names: ['customer_name'],
    phones: ['phone'],
    others: ['appointment_no'],
  });
  return ctx.db
    .prepare<ComingBooking>(
      `SELECT id, customer_name, service, starts_at FROM appointments
       WHERE deleted_at IS NULL AND ${OPEN} AND starts_at >= ? AND ${matches} AND ${own.sql}
       ORDER BY starts_at, id LIMIT ?`,
    )
    .all(today(ctx), ...values, ...own.params, limit);
}

/** How many bookings somebody still has, which others must take over when they leave. */
export function comingBookings(ctx: ServiceContext, staffUserId: number): number {
  // Unassigned bookings need no exception here, as the query asks for one person's.
  const own = ownerClause(ctx, 'appointment', 'a.staff_user_id');
  return ctx.db
    .prepare<{ count: number }>(
      `SELECT COUNT(*) AS count FROM appointments a
       WHERE a.deleted_at IS NULL AND a.staff_user_id = ? AND a.${OPEN} AND a.starts_at >= ? AND ${own.sql}`,
    )
    .get(staffUserId, today(ctx), ...own.params)!.count;
}

/** The booking that keeps this staff member busy at that time. One may start at the minute another ends. */
export function clash(
  ctx: ServiceContext,
  staffUserId: number,
  startsAt: string,
  minutes: number,
  ignoreId = 0,
): DiaryAppointment | undefined {
  const from = minuteOfDay(startsAt);
  const busy = `a.staff_user_id = ? AND a.id <> ? AND a.${OPEN}`;
  // Not narrowed to what the user may see, so a colleague's hidden booking still blocks the time.
  // The earliest one that overlaps is returned.
  return bookingsOn(ctx, startsAt.slice(0, 10), busy, [staffUserId, ignoreId]).find((booking) => {
    const start = minuteOfDay(booking.starts_at);
    // For 10:00 and 30 minutes, from is 600 and the end 630. A booking at 9:45 for 30 minutes runs
    // from 585 to 615 and clashes; one at 10:30 starts at 630 and does not.
    return start < from + minutes && from < start + booking.duration_minutes;
  });
}

/**
 * A start at 09:45 gives 585.
 */
const minuteOfDay = (startsAt: string) =>
  Number(startsAt.slice(11, 13)) * 60 + Number(startsAt.slice(14, 16));

/**
 * The condition becomes part of the SQL, so its values go in params, after the two days. Its
 * columns need the "a." because other tables are joined; those joins keep bookings without a
 * person or branch.
 */
function bookingsOn(ctx: ServiceContext, day: string, condition: string, params: SqlParam[]) {
  return ctx.db
    .prepare<DiaryAppointment>(
      `SELECT a.*, u.full_name AS staff_name, b.name AS branch_name FROM appointments a
       LEFT JOIN users u ON u.id = a.staff_user_id LEFT JOIN branches b ON b.id = a.branch_id
       WHERE a.deleted_at IS NULL AND a.starts_at >= ? AND a.starts_at < ? AND ${condition}
       ORDER BY a.starts_at, a.id`,
    )
    .all(day, addDays(day, 1), ...params);
}

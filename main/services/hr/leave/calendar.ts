/*
 * Builds one list of dated entries out of leave requests, public holidays and yearly occasions.
 * Leave comes through the request list, which limits it to what the reader may see, and occasions
 * are added only for readers with the HR permission. All sources are turned into the same entry
 * shape, then merged and sorted by start date. Days are year-month-day strings, so comparing them
 * as text puts them in date order.
 */
import { anniversaryIn } from '../../../../shared/hr/dates.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { invalid } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { may } from '../../../may.ts';
import { holidaysBetween } from './holidays.ts';
import type { LeaveCalendarEntry } from './records.ts';
import { listRequests } from './requests.ts';

/** Leave that the reader may see, public holidays and, for HR, birthdays and work anniversaries; by date. */
export function calendar(
  ctx: ServiceContext,
  { from, to }: ChannelData<'leave.calendar'>,
): LeaveCalendarEntry[] {
  if (to < from) throw invalid(msg('errors.hr.date_format', { field: 'from' }));
  // Rejected and cancelled requests are dropped. Pending ones stay and carry their status, so that
  // a consumer can tell them apart.
  const leave = listRequests(ctx, { from, to })
    .filter(({ status }) => status === 'approved' || status === 'pending')
    .map(
      ({ start_date, end_date, full_name, leave_type, user_id, status, colour }): LeaveCalendarEntry => ({
        kind: 'leave',
        date: start_date,
        end_date,
        title: `${full_name} · ${leave_type}`,
        user_id,
        status,
        colour,
      }),
    );
  const holidays = holidaysBetween(ctx, from, to).map((day) =>
    oneDay('holiday', day.holiday_date, day.name, null),
  );
  const occasions = may(ctx, 'hr.view') ? birthdaysAndAnniversaries(ctx, from, to) : [];
  // The sort is stable, so on the same date leave comes before holidays, and holidays before
  // occasions.
  return [...leave, ...holidays, ...occasions].sort((a, b) => a.date.localeCompare(b.date));
}

function birthdaysAndAnniversaries(ctx: ServiceContext, from: string, to: string): LeaveCalendarEntry[] {
  const people = ctx.db
    .prepare<{ user_id: number; full_name: string; date_of_birth: string | null; start_date: string | null }>(
      `SELECT w.user_id, u.full_name, w.date_of_birth, w.start_date
       FROM worker_profiles w JOIN users u ON u.id = w.user_id
       WHERE w.deleted_at IS NULL AND u.deleted_at IS NULL AND w.status IS NOT 'left' ORDER BY u.full_name`,
    )
    .all();
  const entries: LeaveCalendarEntry[] = [];
  for (const { user_id, full_name, date_of_birth, start_date } of people) {
    // A range from December 2025 to February 2026 needs the dates of both years. The set avoids
    // double entries when the range lies within one year.
    for (const year of new Set([yearOf(from), yearOf(to)])) {
      if (date_of_birth)
        entries.push(oneDay('birthday', anniversaryIn(year, date_of_birth), full_name, user_id));
      // The first anniversary falls in the year after the start, so a title never shows 0 years. A
      // start in 2020 gives 5 in 2025.
      if (start_date && yearOf(start_date) < year) {
        const title = `${full_name} · ${year - yearOf(start_date)}`;
        entries.push(oneDay('anniversary', anniversaryIn(year, start_date), title, user_id));
      }
    }
  }
  // The dates above were made for whole years, so those outside the range are removed here.
  return entries.filter(({ date }) => date >= from && date <= to);
}

const yearOf = (day: string) => Number(day.slice(0, 4));

function oneDay(
  kind: LeaveCalendarEntry['kind'],
  date: string,
  title: string,
  user_id: number | null,
): LeaveCalendarEntry {
  return { kind, date, end_date: date, title, user_id };
}

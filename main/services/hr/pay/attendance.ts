import { addDays, localMoment } from '../../../../shared/days.ts';
import { overtimeWorth } from '../../../../shared/hr/payroll/payLine.ts';
import { asUtc, clockMinutes, minuteCounter } from '../../../../shared/hr/timeClock.ts';
import { hoursOn, type WorkingHours } from '../../../../shared/hr/workingHours.ts';
import { kept } from '../../../../shared/i18n/kept.ts';
import { roundHalfUp } from '../../../../shared/rounding.ts';
import type { ServiceContext } from '../../../context.ts';
import { beginningOf, endOf } from '../../settings/clock.ts';
import { getSettings } from '../../settings/settings.ts';
import { hrSettings } from '../settings.ts';
import type { AttendanceSummary, Period } from './records.ts';

const collator = new Intl.Collator();

export function byFullName(a: { full_name: string }, b: { full_name: string }): number {
  return collator.compare(a.full_name, b.full_name);
}

const minutesOf = (time: string) => Number(time.slice(0, 2)) * 60 + Number(time.slice(3, 5));

/** In minutes. Whoever comes back sooner has had a break, also when it is another day by then. */
const LONGEST_BREAK = 120;

/**
 * Days, lateness and overtime, which is what goes beyond the working day, by the hours of then unless others are given.
 * A shift is one working day, that on which it began. The period pays what was clocked in within it, and so what goes
 * beyond the day then. With `nights_apart`, each calendar day counts for itself, as it did for older payrolls.
 */
export function attendance(
  ctx: ServiceContext,
  period: Period,
  given: {
    day_hours?: number | undefined;
    overtime_multiplier?: number | undefined;
    nights_apart?: boolean;
  } = {},
): AttendanceSummary[] {
  const settings = hrSettings(ctx);
  const names = new Map(
    ctx.db
      .prepare<{ id: number; full_name: string }>('SELECT id, full_name FROM users')
      .all()
      .map(({ id, full_name }) => [id, full_name]),
  );
  const halfDays = halfDaysOff(ctx, period);
  const workingDays = new Map<string, { hours: WorkingHours; opens: number; length: number }>();
  const workingDay = (date: string) =>
    kept(workingDays, date, () => {
      const hours = hoursOn(settings, date);
      const opens = minutesOf(hours.day_start);
      const length = given.day_hours ? given.day_hours * 60 : minutesOf(hours.day_end) - opens;
      return { hours, opens, length };
    });
  const summaries: AttendanceSummary[] = [];
  for (const [user_id, days] of daysWorked(ctx, period, given)) {
    const full_name = names.get(user_id);
    if (full_name === undefined) continue;
    const summary = {
      user_id,
      full_name,
      days: [...days.keys()].filter((date) => date >= period.from).length,
      late_days: 0,
      late_minutes: 0,
      worked_minutes: 0,
      overtime_minutes: 0,
      overtime: { hours: 0, days: 0 },
    };
    for (const [date, { arrival, minutes, before }] of days) {
      const { hours, opens, length } = workingDay(date);
      const late = arrival - opens - (halfDays.has(`${user_id} ${date}`) ? roundHalfUp(length / 2) : 0);
      if (date >= period.from && late > hours.grace_minutes) {
        summary.late_days += 1;
        summary.late_minutes += late;
      }
      summary.worked_minutes += roundHalfUp(minutes);
      const overtime = Math.max(0, roundHalfUp(minutes - Math.max(0, length - before)));
      const worth = overtimeWorth(overtime, {
        day_hours: Math.max(1, length / 60),
        overtime_multiplier: given.overtime_multiplier ?? hours.overtime_multiplier,
      });
      summary.overtime_minutes += overtime;
      summary.overtime.hours += worth.hours;
      summary.overtime.days += worth.days;
    }
    summaries.push(summary);
  }
  return summaries.sort(byFullName);
}

/** Each as "user date". Nobody records which half, so whoever comes by the middle of the day is in time. */
function halfDaysOff({ db }: ServiceContext, { from, to }: Period): Set<string> {
  const leave = db
    .prepare<{ user_id: number; start_date: string }>(
      `SELECT user_id, start_date FROM leave_requests
       WHERE half_day = 1 AND status = 'approved' AND deleted_at IS NULL AND start_date BETWEEN ? AND ?`,
    )
    .all(from, to);
  return new Set(leave.map(({ user_id, start_date }) => `${user_id} ${start_date}`));
}

type DayWorked = { arrival: number; minutes: number; before: number };

/**
 * For each person, each day on which a shift began, with its minutes of this period and those before. An open entry has no
 * minutes yet.
 */
function daysWorked(
  ctx: ServiceContext,
  { from, to }: Period,
  { nights_apart }: { nights_apart?: boolean },
): Map<number, Map<string, DayWorked>> {
  const people = new Map<number, Map<string, DayWorked>>();
  const shifts = new Map<number, { date: string; left: string | null }>();
  const minutesAdded = minuteCounter();
  for (const entry of clockEntries(ctx, { from: nights_apart ? from : addDays(from, -1), to })) {
    const { user_id, clock_in, clock_out, time } = entry;
    const shift = nights_apart ? undefined : shifts.get(user_id);
    const isBack =
      shift?.left && clockMinutes({ clock_in: shift.left, clock_out: clock_in }) <= LONGEST_BREAK;
    const date = isBack ? shift.date : entry.date;
    // An entry may lie within an earlier one.
    const left = isBack && shift.left! > (clock_out ?? '') ? shift.left : clock_out;
    shifts.set(user_id, { date, left });
    const days = people.get(user_id) ?? new Map<string, DayWorked>();
    const day = days.get(date) ?? { arrival: minutesOf(time), minutes: 0, before: 0 };
    if (clock_out) day[entry.date < from ? 'before' : 'minutes'] += minutesAdded(user_id, entry);
    people.set(user_id, days.set(date, day));
  }
  for (const [user_id, days] of people) {
    for (const [date, { minutes }] of days) if (date < from && minutes === 0) days.delete(date);
    if (days.size === 0) people.delete(user_id);
  }
  return people;
}

/** The entries that began in the period, each with the date and time of its clock-in on the business's clock. */
export function clockEntries(ctx: ServiceContext, { from, to }: Period) {
  const { timezone } = getSettings(ctx.db);
  return ctx.db
    .prepare<{ user_id: number; clock_in: string; clock_out: string | null }>(
      `SELECT user_id, clock_in, clock_out FROM time_clock
       WHERE clock_in >= ? AND clock_in < ? AND deleted_at IS NULL ORDER BY clock_in`,
    )
    .all(beginningOf(ctx, from), endOf(ctx, to))
    .map((entry) => ({ ...entry, ...localMoment(asUtc(entry.clock_in), timezone) }));
}

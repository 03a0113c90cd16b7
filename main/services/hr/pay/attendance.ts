import { addDays, localMoment } from '../../../../shared/days.ts';
import { overtimeWorth } from '../../../../shared/hr/payroll/payLine.ts';
import { asUtc, clockMinutes, minuteCounter } from '../../../../shared/hr/timeClock.ts';
import { dayLength, hoursOn, minutesOf, type WorkingHours } from '../../../../shared/hr/workingHours.ts';
import { kept } from '../../../../shared/i18n/kept.ts';
import { roundHalfUp } from '../../../../shared/rounding.ts';
import type { ServiceContext } from '../../../context.ts';
import { beginningOf, endOf } from '../../settings/clock.ts';
import { getSettings } from '../../settings/settings.ts';
import { LONGEST_SHIFT } from '../../staff/timeClock.ts';
import { hrSettings } from '../settings.ts';
import type { AttendanceSummary, Period } from './records.ts';

const collator = new Intl.Collator();

export function byFullName(a: { full_name: string }, b: { full_name: string }): number {
  return collator.compare(a.full_name, b.full_name);
}

/** In minutes. Whoever comes back sooner has had a break, also when it is another day by then. */
const LONGEST_BREAK = 120;
/** In minutes. Whoever comes back after that begins another day, also on the same date, as nights around midnight do. */
const REST = 11 * 60;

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
      const length = given.day_hours ? given.day_hours * 60 : dayLength(hours);
      return { hours, opens, length };
    });
  const summaries: AttendanceSummary[] = [];
  for (const [user_id, days] of daysWorked(ctx, period, given)) {
    const full_name = names.get(user_id);
    if (full_name === undefined) continue;
    const summary = {
      user_id,
      full_name,
      days: 0,
      late_days: 0,
      late_minutes: 0,
      worked_minutes: 0,
      overtime_minutes: 0,
      overtime: { hours: 0, days: 0 },
    };
    for (const { date, arrival, minutes, before } of days) {
      const { hours, opens, length } = workingDay(date);
      if (date >= period.from && arrival !== null) {
        summary.days += 1;
        const late = arrival - opens - (halfDays.has(`${user_id} ${date}`) ? roundHalfUp(length / 2) : 0);
        // Whoever comes after the working day works in the evening or at night.
        if (late > hours.grace_minutes && arrival < opens + length) {
          summary.late_days += 1;
          summary.late_minutes += late;
        }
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

type DayWorked = {
  date: string;
  /** Null when it isn't the first one on that date. */
  arrival: number | null;
  /** When the person came after their last long break, and left for the last time. */
  began: string;
  left: string;
  minutes: number;
  before: number;
};

/** For each person, the working days with their minutes of this period and those before. An open entry has no minutes yet. */
export function daysWorked(
  ctx: ServiceContext,
  { from, to }: Period,
  { nights_apart }: { nights_apart?: boolean } = {},
): Map<number, DayWorked[]> {
  const people = new Map<number, DayWorked[]>();
  const minutesAdded = minuteCounter();
  // The night before the period may have begun after another one had ended on the same date.
  for (const entry of clockEntries(ctx, { from: nights_apart ? from : addDays(from, -2), to })) {
    const { user_id, clock_in, date, time } = entry;
    const clock_out = entry.clock_out ?? clock_in;
    const days = people.get(user_id) ?? [];
    people.set(user_id, days);
    const last = days.at(-1);
    const isSameDate = last?.date === date;
    const away = last ? clockMinutes({ clock_in: last.left, clock_out: clock_in }) : Infinity;
    const isBack =
      last &&
      !nights_apart &&
      away <= LONGEST_BREAK &&
      clockMinutes({ clock_in: last.began, clock_out }) <= LONGEST_SHIFT * 60;
    const goesOn = isBack || (isSameDate && (nights_apart || away < REST));
    const arrival = isSameDate ? null : minutesOf(time);
    const day = goesOn ? last! : { date, arrival, began: clock_in, left: clock_out, minutes: 0, before: 0 };
    if (!goesOn) days.push(day);
    if (!isBack) day.began = clock_in;
    // An entry may lie within an earlier one.
    if (clock_out > day.left) day.left = clock_out;
    if (entry.clock_out) day[date < from ? 'before' : 'minutes'] += minutesAdded(user_id, entry);
  }
  for (const [user_id, days] of people) {
    const paid = days.filter(({ date, minutes }) => date >= from || minutes > 0);
    if (paid.length > 0) people.set(user_id, paid);
    else people.delete(user_id);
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

import { addDays, daysBetween, weekdayOf } from '../days.ts';
import { roundHalfUp } from '../rounding.ts';
import { coveredWithin, type Employment } from './employment.ts';

export type LeaveStatus = 'pending' | 'approved' | 'rejected' | 'cancelled';

/** To the nearest half day; a quarter goes to the larger number. */
export function toHalfDays(days: number): number {
  return roundHalfUp(days * 2) / 2;
}

export type WorkingDayOptions = {
  /** 0 (Sunday) to 6; Monday to Friday when not given. */
  workdays?: readonly number[];
  /** The weeks before that, each up to its last day, oldest first. */
  earlier?: readonly { last_day: string; workdays: readonly number[] }[];
  holidays?: readonly string[];
  half_day?: boolean;
};

/** Working days from one date to another, both included; 0.5 for half of a single one. */
export function workingDaysBetween(from: string, to: string, options: WorkingDayOptions = {}): number {
  const { workdays = [1, 2, 3, 4, 5], half_day = false } = options;
  const span = daysBetween(from, to) + 1;
  if (span <= 0) return 0;
  const then = options.earlier?.find(({ last_day }) => last_day >= from);
  if (then && then.last_day < to) {
    const rest = workingDaysBetween(addDays(then.last_day, 1), to, options);
    return workingDaysBetween(from, then.last_day, options) + rest;
  }
  const week = new Set(then?.workdays ?? workdays);
  // Whole weeks are multiplied, not walked: a mistyped year must not take seconds.
  let count = Math.floor(span / 7) * week.size;
  for (let i = 0; i < span % 7; i++) {
    if (week.has((weekdayOf(from) + i) % 7)) count++;
  }
  for (const day of new Set(options.holidays)) {
    if (day >= from && day <= to && week.has(weekdayOf(day))) count--;
  }
  return half_day && count === 1 ? 0.5 : count;
}

export type LeaveYear = {
  days_per_year: number;
  /** First and last date of the leave year. */
  year_start: string;
  year_end: string;
  /** When the person started work, and their last day where they leave. */
  start_date?: string | null;
  end_date?: string | null;
  /** Those that ended before the person was hired again. */
  earlier?: readonly Employment[];
  carried_over?: number | null;
  /** None for no limit. */
  carry_over_cap?: number | null;
};

/** A person's days of leave: the share of the year worked, to the nearest half day, and what was carried over. */
export function leaveEntitlement(year: LeaveYear): number {
  const { year_start, year_end, start_date = null, end_date = null, earlier = [] } = year;
  const daysIn = (from: string, to: string) => daysBetween(from, to) + 1;
  const worked = coveredWithin([{ start_date, end_date }, ...earlier], year_start, year_end);
  const share =
    worked.reduce((days, { from, to }) => days + daysIn(from, to), 0) / daysIn(year_start, year_end);
  const carried = Math.max(
    0,
    Math.min(year.carried_over ?? 0, year.carry_over_cap ?? Number.POSITIVE_INFINITY),
  );
  return toHalfDays(year.days_per_year * share) + carried;
}

/** The leave year that holds a day. Its number is the calendar year in which it starts. */
export function leaveYearOf(day: string, startMonth: number): { year: number; start: string; end: string } {
  const year = Number(day.slice(0, 4)) - (Number(day.slice(5, 7)) < startMonth ? 1 : 0);
  const firstDayOf = (number: number) => `${number}-${String(startMonth).padStart(2, '0')}-01`;
  return { year, start: firstDayOf(year), end: addDays(firstDayOf(year + 1), -1) };
}

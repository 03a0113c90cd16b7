import { addDays, addMonths, weekdayOf } from '../../shared/days.ts';
import { todayInZone } from './formatting.ts';

/** Default dates for filters and forms, as "YYYY-MM-DD", counted from the day on the business's clock. */

export function today(): string {
  return todayInZone();
}

export function daysAgo(days: number): string {
  return addDays(today(), -days);
}

export function startOfWeek(weeksAgo = 0): string {
  return dayOfWeek(weeksAgo, 0);
}

export function endOfWeek(weeksAgo = 0): string {
  return dayOfWeek(weeksAgo, 6);
}

export function startOfMonth(): string {
  return startOfMonthsAgo(0);
}

export function startOfMonthsAgo(monthsAgo = 0): string {
  return addMonths(`${today().slice(0, 7)}-01`, -monthsAgo);
}

export function endOfMonthsAgo(monthsAgo = 0): string {
  return addDays(startOfMonthsAgo(monthsAgo - 1), -1);
}

export function startOfQuarter(): string {
  return startOfMonthsAgo((Number(today().slice(5, 7)) - 1) % 3);
}

export function startOfYear(): string {
  return `${today().slice(0, 4)}-01-01`;
}

/** Weeks begin on Monday, which is day 0. */
function dayOfWeek(weeksAgo: number, day: number): string {
  const sinceMonday = (weekdayOf(today()) + 6) % 7;
  return daysAgo(sinceMonday + weeksAgo * 7 - day);
}

/**
 * Default dates for filters, as "YYYY-MM-DD". `today` and `daysAgo` are UTC dates, like the dates of records; weeks,
 * months and years follow the computer's calendar.
 */

export function today(): string {
  return new Date().toISOString().slice(0, 10);
}

export function daysAgo(days: number): string {
  return new Date(Date.now() - days * 86_400_000).toISOString().slice(0, 10);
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
  const now = new Date();
  return calendarDate(now.getFullYear(), now.getMonth() - monthsAgo, 1);
}

export function endOfMonthsAgo(monthsAgo = 0): string {
  const now = new Date();
  return calendarDate(now.getFullYear(), now.getMonth() - monthsAgo + 1, 0);
}

export function startOfQuarter(): string {
  const now = new Date();
  return calendarDate(now.getFullYear(), now.getMonth() - (now.getMonth() % 3), 1);
}

export function startOfYear(): string {
  return calendarDate(new Date().getFullYear(), 0, 1);
}

/** Weeks begin on Monday, which is day 0. */
function dayOfWeek(weeksAgo: number, day: number): string {
  const now = new Date();
  const monday = now.getDate() - ((now.getDay() + 6) % 7);
  return calendarDate(now.getFullYear(), now.getMonth(), monday - weeksAgo * 7 + day);
}

function calendarDate(year: number, month: number, day: number): string {
  const at = new Date(year, month, day);
  const two = (value: number) => String(value).padStart(2, '0');
  return `${at.getFullYear()}-${two(at.getMonth() + 1)}-${two(at.getDate())}`;
}

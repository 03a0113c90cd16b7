/** Days are texts "YYYY-MM-DD", counted on the calendar alone: no time zone or clock change moves a count. */

const DAY = 86_400_000;

/** Midnight UTC at the start of a day; a longer ISO text is read by its first ten characters. */
function midnight(day: string): number {
  return Date.UTC(Number(day.slice(0, 4)), Number(day.slice(5, 7)) - 1, Number(day.slice(8, 10)));
}

/** Whole days from one day to another, negative when the second is earlier. */
export function daysBetween(from: string, to: string): number {
  return Math.round((midnight(to) - midnight(from)) / DAY);
}

export function addDays(day: string, days: number): string {
  return new Date(midnight(day) + days * DAY).toISOString().slice(0, 10);
}

/** 0 for Sunday to 6 for Saturday. */
export function weekdayOf(day: string): number {
  return new Date(midnight(day)).getUTCDay();
}

/** Days from a moment to the start of a day on the shop's own clock: 0 for today, 1 for tomorrow. */
export function daysUntil(day: string | null | undefined, from: Date): number | null {
  if (!day) return null;
  const start = new Date(Number(day.slice(0, 4)), Number(day.slice(5, 7)) - 1, Number(day.slice(8, 10)));
  return Math.ceil((start.getTime() - from.getTime()) / DAY) + 0;
}

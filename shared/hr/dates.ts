import { addDays, addMonths } from '../days.ts';

export function firstOfMonth(day: string): string {
  return `${day.slice(0, 7)}-01`;
}

export function lastOfMonth(day: string): string {
  return addDays(addMonths(firstOfMonth(day), 1), -1);
}

/** A birthday or work anniversary in a given year. 29 February falls on the 28th in other years. */
export function anniversaryIn(year: number, day: string): string {
  return addMonths(day, (year - Number(day.slice(0, 4))) * 12);
}

/** The next one, which may be today. */
export function nextAnniversary(day: string, today: string): string {
  const year = Number(today.slice(0, 4));
  const thisYear = anniversaryIn(year, day);
  return thisYear >= today ? thisYear : anniversaryIn(year + 1, day);
}

import { FIRST_DAY, LAST_DAY } from '../../../shared/days.ts';

/** Both included. An end without a day is open. */
export type CoveredDays = { from?: string | null; to?: string | null };

/** What a file is named with: the days that it covers, or else today. */
export function daysInName(days: CoveredDays | null, today: string): string {
  const from = days?.from || FIRST_DAY;
  const to = days?.to || LAST_DAY;
  if (from === to) return to;
  const ends = [...(from > FIRST_DAY ? [`from-${from}`] : []), ...(to < LAST_DAY ? [`to-${to}`] : [])];
  return ends.join('-') || today;
}

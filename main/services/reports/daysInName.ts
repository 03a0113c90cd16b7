import { FIRST_DAY, LAST_DAY } from '../../../shared/days.ts';
import type { Days } from './records.ts';

/** What a report's file is named with: the days that it covers, or else today. */
export function daysInName(days: Days | null, today: string): string {
  if (!days || days.from === days.to) return days?.to ?? today;
  const from = days.from > FIRST_DAY ? [`from-${days.from}`] : [];
  const to = days.to < LAST_DAY ? [`to-${days.to}`] : [];
  return [...from, ...to].join('-') || today;
}

import { addDays, daysBetween } from '../../../shared/days.ts';
import { date, relative, time, todayInZone } from '../../core/formatting.ts';
import { currentT } from '../../core/language.ts';

/** The text of a date-time field for a time of day, so many days from now. */
export function daysAhead(days: number, timeOfDay: string): string {
  return `${addDays(todayInZone(), days)}T${timeOfDay}`;
}

/** "in 3 days" or "2 hours ago"; beyond a month, the date. */
export function dueWords(moment: string): string {
  const due = new Date(moment);
  if (!(due.getTime() > Date.now())) return relative(moment);
  const { t } = currentT();
  const count = daysBetween(todayInZone(), todayInZone(due));
  if (count === 0) return t('fashion.atelier.due_today', { time: time(moment) });
  return count < 30 ? t('fashion.atelier.due_in_days', { count }) : date(moment);
}

import { addDays, addMonths, daysBetween } from '../../days.ts';
import { firstOfMonth, lastOfMonth } from '../dates.ts';

type Period = { from: string; to: string };

/**
 * As long a period as the last one, which follows on it; this month before the first payroll, or when that was long ago.
 * Halves of a month differ in length, and are no two weeks.
 */
export function nextPayPeriod(today: string, last?: Period): Period {
  const from = last ? addDays(last.to, 1) : '';
  if (!last || from < addMonths(today, -2)) return { from: firstOfMonth(today), to: lastOfMonth(today) };
  const days = daysBetween(last.from, last.to) + 1;
  const half = { '01': `${from.slice(0, 7)}-15`, '16': lastOfMonth(from) }[from.slice(8)];
  if (half && [13, 15, 16].includes(days)) return { from, to: half };
  return { from, to: days < 28 ? addDays(from, days - 1) : addDays(addMonths(from, 1), -1) };
}

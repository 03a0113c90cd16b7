import { addDays, addMonths, daysBetween } from '../../days.ts';
import { firstOfMonth, lastOfMonth } from '../dates.ts';

type Period = { from: string; to: string };

/** This month. When that has been paid, or a part of it, as long a period as the last one that follows on it. */
export function nextPayPeriod(today: string, last?: Period): Period {
  const month = { from: firstOfMonth(today), to: lastOfMonth(today) };
  if (!last || last.to < month.from) return month;
  const from = addDays(last.to, 1);
  const days = daysBetween(last.from, last.to) + 1;
  return { from, to: days < 28 ? addDays(from, days - 1) : addDays(addMonths(from, 1), -1) };
}

import { addDays, addMonths, daysBetween } from '../../days.ts';
import { firstOfMonth, lastOfMonth } from '../dates.ts';

/** Both days are included. */
type Period = { from: string; to: string };

export function daysIn({ from, to }: Period): number {
  return daysBetween(from, to) + 1;
}

const isHalfMonth = ({ from, to }: Period) =>
  from.endsWith('-01') ? to === `${from.slice(0, 7)}-15` : from.endsWith('-16') && to === lastOfMonth(from);

/** How much of a monthly salary a period pays: one from four weeks on, and a half for either half of a month. */
export function monthsIn(period: Period): number {
  return isHalfMonth(period) ? 0.5 : daysIn(period) < 28 ? daysIn(period) / 30 : 1;
}

/**
 * The same after earlier payrolls: the last part of a month pays what they have left of its salary, however many days that
 * has. Weeks and fortnights are worth the same each.
 */
export function monthsLeft(period: Period, paid: readonly Period[]): number {
  const month = { from: firstOfMonth(period.from), to: lastOfMonth(period.from) };
  const before = paid.filter(({ from, to }) => from >= month.from && to < period.from);
  const days = before.reduce((sum, part) => sum + daysIn(part), daysIn(period));
  const endsMonth = period.to === month.to && days === daysIn(month);
  if (!endsMonth || before.every((part) => daysIn(part) === daysIn(period))) return monthsIn(period);
  return before.reduce((left, part) => left - monthsIn(part), 1);
}

/** In days. Until then, a month that has ended may still have to be paid. */
const PAID_WITHIN = 7;

/** In days. Some enter a week from Monday to Friday or Saturday. */
const WEEK = [5, 6, 7];

/** So many payrolls tell how often a business pays. */
const RECENT = 3;

/**
 * The period after those that are paid, latest first; before the first payroll, or when that was long ago, this month, and
 * the last one in its first days.
 * Where one was cut short, as for somebody's last day, it is the rest of that one.
 */
export function nextPayPeriod(today: string, paid: readonly Period[]): Period {
  const [last] = paid;
  const from = last ? addDays(last.to, 1) : '';
  if (!last || from < addMonths(today, -2)) {
    const due = addDays(today, -PAID_WITHIN);
    return { from: firstOfMonth(due), to: lastOfMonth(due) };
  }
  let whole = usualPeriod(paid.slice(0, RECENT));
  do whole = periodAfter(whole);
  while (whole.to < from);
  return { from, to: whole.to };
}

/** The latest of the length that most have, or of the longest. */
function usualPeriod(paid: readonly Period[]): Period {
  const alike = [...Map.groupBy(paid, monthsIn)];
  const [usual] = alike.sort(([a, first], [b, second]) => second.length - first.length || b - a);
  const [latest, another] = usual![1];
  return another || !isRestOfMonth(latest!) ? latest! : { ...latest!, from: firstOfMonth(latest!.from) };
}

/** A business that begins within a month first pays the rest of it. */
function isRestOfMonth(period: Period): boolean {
  const isWeekly = [...WEEK, 14].includes(daysIn(period));
  return period.to === lastOfMonth(period.from) && !isHalfMonth(period) && !isWeekly;
}

function periodAfter(period: Period): Period {
  const from = addDays(period.to, 1);
  if (isHalfMonth(period))
    return { from, to: from.endsWith('-01') ? `${from.slice(0, 7)}-15` : lastOfMonth(from) };
  if (monthsIn(period) === 1) return { from, to: addDays(addMonths(from, 1), -1) };
  const days = WEEK.includes(daysIn(period)) ? 7 : daysIn(period);
  return { from, to: addDays(from, days - 1) };
}

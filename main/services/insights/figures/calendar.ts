/** How trade runs over the month, the week and the day. */

import { addDays, daysBetween, WEEKDAY_NAMES, weekdayOf } from '../../../../shared/days.ts';
import { roundHalfUp } from '../../../../shared/rounding.ts';
import type { ServiceContext } from '../../../context.ts';
import { daysEnding, daysTraded, saleHour, salesOn } from '../../reports/businessFigures.ts';
import { select, sum } from '../../reports/query.ts';
import type { Days } from '../../reports/records.ts';
import { sql } from '../../reports/sql.ts';
import { clockDays } from '../../settings/clock.ts';
import type { MonthPace, TradeRhythm } from '../records.ts';
import { pct, per, share } from './arithmetic.ts';

/**
 * A day without sales gives no row, so the number of rows is not the number of calendar days.
 */
function dailyTakings(ctx: ServiceContext, days: Days): { day: string; total: number }[] {
  return select(
    ctx,
    sql`SELECT sale_date AS day, TOTAL(total) AS total FROM sales s WHERE ${salesOn(days)} GROUP BY 1`,
  );
}

const firstOfMonth = (day: string) => `${day.slice(0, 7)}-01`;

/**
 * One query from the first of last month up to the given day feeds all the sums below. A range
 * that begins earlier would come out too low without an error; the 14 days of the run rate fit, as
 * even on the 1st they begin within last month.
 */
export function month(ctx: ServiceContext, at: string): MonthPace {
  const first = firstOfMonth(at);
  const lastMonth = { from: firstOfMonth(addDays(first, -1)), to: addDays(first, -1) };
  const takings = dailyTakings(ctx, { from: lastMonth.from, to: at });
  const taken = ({ from, to }: Days) =>
    sum(
      takings.filter(({ day }) => day >= from && day <= to),
      'total',
    );

  const to_date = taken({ from: first, to: at });
  const lately = daysEnding(at, 14);
  // The divisor is what daysTraded gives, not 14: takings of 140000 over 10 such days make 14000 a
  // day.
  const run_rate = roundHalfUp(taken(lately) / daysTraded(ctx, lately));
  // The first plus 31 days falls in the next month whatever the month's length. On 10 March that
  // leads to 1 April, 22 days away, and taking one off leaves the 21 days after today.
  const days_left = daysBetween(at, firstOfMonth(addDays(first, 31))) - 1;
  const projected = to_date + run_rate * days_left;
  // The same offset can run past a shorter month: 31 March is 30 days after the first, which from
  // 1 February leads into March. The sum then stops at the last day of February.
  const samePoint = addDays(lastMonth.from, daysBetween(first, at));
  return {
    month: at.slice(0, 7),
    to_date,
    last_month_to_date: taken({ from: lastMonth.from, to: samePoint < first ? samePoint : lastMonth.to }),
    run_rate,
    days_left,
    projected,
    last_month: taken(lastMonth),
    projected_change: pct(projected, taken(lastMonth)),
  };
}

export function rhythm(ctx: ServiceContext, at: string): TradeRhythm {
  // 56 days hold each weekday exactly eight times.
  const takings = dailyTakings(ctx, daysEnding(at, 56));
  const weekdays = WEEKDAY_NAMES.map((name, weekday) => {
    const traded = takings.filter(({ day }) => weekdayOf(day) === weekday);
    // Days without sales do not pull the average down: a weekday that sold 3000 and 5000 on two of
    // its eight dates averages 4000.
    return { day: name, average: roundHalfUp(per(sum(traded, 'total'), traded.length)) };
  });
  // A weekday without takings is left out, so a regular closing day cannot become the worst day.
  const open = weekdays.filter(({ average }) => average > 0);
  const [best] = open.toSorted((a, b) => b.average - a.average);
  // Both sorts hand back the same objects, so the comparison by identity below works: with one
  // trading weekday, or with equal averages, there is a best day and no worst one.
  const [worst] = open.toSorted((a, b) => a.average - b.average);

  const month = clockDays(ctx, daysEnding(at, 30));
  const byHour = select<{ hour: number; total: number; count: number }>(
    ctx,
    sql`SELECT ${saleHour(month)} AS hour, TOTAL(total) AS total, COUNT(*) AS count
    FROM sales s WHERE ${salesOn(month)} GROUP BY 1 ORDER BY 1`,
  );
  // Hour 0 becomes 12am, 12 becomes 12pm and 15 becomes 3pm.
  const described = ({ hour, total }: { hour: number; total: number }) => ({
    label: `${hour % 12 || 12}${hour < 12 ? 'am' : 'pm'}`,
    share: share(total, sum(byHour, 'total')),
  });
  const [peak] = byHour.toSorted((a, b) => b.total - a.total);
  // An hour with one or two sales is too thin to be called quiet. The filter makes a new array, so
  // sorting in place leaves byHour in the order of the hours.
  const [quiet] = byHour.filter(({ count }) => count >= 3).sort((a, b) => a.total - b.total);

  return {
    weekdays,
    hours: byHour.map(({ hour, total }) => ({ hour, total, ...described({ hour, total }) })),
    best_day: best?.day ?? null,
    worst_day: worst && worst !== best ? worst.day : null,
    peak_hour: peak ? described(peak) : null,
    quiet_hour: quiet && quiet !== peak ? described(quiet) : null,
  };
}

/*
 * Looks for three signs of trouble at the till: a cashier's unusual rates, drawers that come up
 * short, and sales at odd hours. Each exported check queries the shop's own rows and returns
 * findings, or an empty list when there is too little history to judge by. They share no state and
 * can run in any order. Their threshold sets how strict they are: raising it makes findings rarer.
 * A finding's fingerprint is built from its subject and its week, shift or day, so a repeated run
 * over the same situation yields the same fingerprint.
 */
import { addDays } from '../../../../shared/days.ts';
import { baseline, peerCompare, robustZ, severityOf } from '../../../../shared/insights/anomalies.ts';
import { round1 } from '../../../../shared/insights/changes.ts';
import { clamp, roundHalfUp } from '../../../../shared/rounding.ts';
import type { ServiceContext } from '../../../context.ts';
import { daysEnding } from '../../reports/businessFigures.ts';
import { select, sum } from '../../reports/query.ts';
import { during, FULL_PRICE, localDay, localHour, onDays, sql, userName } from '../../reports/sql.ts';
import { clockDays } from '../../settings/clock.ts';
import type { Finding } from '../records.ts';
import {
  CURRENT_WEEK,
  currentWeek,
  mondayOf,
  NORMAL_THRESHOLD,
  severityFrom,
  weekNumber,
  withHistory,
} from './measures.ts';

/**
 * One cashier's figures for one week. Here voids, discounted and refunds count events, while
 * discounts, full_price, refunded and takings are sums of money. A null user_id gathers the rows
 * that name no user.
 */
type CashierWeek = { user_id: number | null; name: string } & Record<
  'week' | 'sales' | 'voids' | 'full_price' | 'discounts' | 'discounted' | 'takings' | 'refunds' | 'refunded',
  number
>;

/**
 * A percentage, or null when there is nothing to divide by: 3 of 60 gives 5, while 0 of 0 gives
 * null instead of NaN. Callers drop the null, so a week without a base is not mistaken for a rate
 * of zero.
 */
const rate = (part: number, whole: number) => (whole ? (part / whole) * 100 : null);

/**
 * The events field names the count that must reach three before a rate is judged, and it can
 * differ from what the rate divides: discounts are rated by amount but counted by discounted sale.
 */
const MEASURES = [
  {
    code: 'void_rate',
    report: 'voided_sales',
    events: 'voids',
    of: (w: CashierWeek) => rate(w.voids, w.sales),
  },
  {
    code: 'discount_rate',
    report: 'discounts_given',
    events: 'discounted',
    of: (w: CashierWeek) => rate(w.discounts, w.full_price),
  },
  {
    code: 'refund_rate',
    report: 'refunds_by_user',
    events: 'refunds',
    // Refunds fall in the week they were given and takings in the week of the sale, so refunds of
    // older sales can push this above 100.
    of: (w: CashierWeek) => rate(w.refunded, w.takings),
  },
] as const;

type RateCode = (typeof MEASURES)[number]['code'];

/** SQL for what people sell at the till. Online orders only name who connected the store, and come at any hour. */
const AT_TILL = sql`source IS NOT 'woocommerce'`;

/** A cashier who voids, discounts or refunds far more than they usually do, and than the others do. */
export function staffRates(
  ctx: ServiceContext,
  today: string,
  thresholdOf: (code: RateCode) => number,
): Finding[] {
  const weeks = cashierWeeks(ctx, today);
  // A rate from a handful of sales swings wildly, so the week under judgement needs 20 sales and
  // the weeks it is compared with need 10.
  const current = weeks.filter(({ week, sales }) => week === CURRENT_WEEK && sales >= 20);
  const earlier = weeks.filter(({ week, sales }) => week !== CURRENT_WEEK && sales >= 10);
  const period = currentWeek(today);
  return MEASURES.flatMap(({ code, report, events, of }) =>
    current.flatMap((cashier): Finding | [] => {
      const value = of(cashier);
      if (value === null || cashier[events] < 3) return [];
      // Mapping null to an empty list drops weeks without a rate but keeps a rate of 0, which is a
      // real observation.
      const ratesOf = (rows: CashierWeek[]) => rows.flatMap((row) => of(row) ?? []);
      const history = ratesOf(earlier.filter(({ user_id }) => user_id === cashier.user_id));
      const peers = ratesOf(current.filter((other) => other !== cashier));
      const usual = history.length >= 4 ? baseline(history) : null;
      const amongPeers = peers.length >= 2 ? peerCompare(value, peers, 1) : null;
      // Holds the score against the cashier's own past, the score against colleagues, or both,
      // depending on which had enough data.
      const scores = [usual && robustZ(value, usual, 1), amongPeers?.z].filter((z) => typeof z === 'number');
      const needed = thresholdOf(code);
      // One score must reach the threshold and the other at least half of it. With 4 needed,
      // scores of 5 and 2 pass, but 5 and 1.5 do not. Without any score, Math.max gives -Infinity,
      // so nobody is reported without a comparison.
      if (Math.max(...scores) < needed || Math.min(...scores) < needed / 2) return [];
      return {
        code,
        severity: severityOf(Math.max(...scores), needed),
        entity: { type: 'staff', id: cashier.user_id, name: cashier.name },
        period,
        figures: {
          rate_percent: round1(value),
          usual_percent: usual && round1(usual.median),
          peers_percent: amongPeers && round1(amongPeers.peers.median),
          sales: cashier.sales,
          events: cashier[events],
        },
        evidenceReport: { key: report, filters: { ...period, userId: cashier.user_id ?? undefined } },
        fingerprint: `${code}:${cashier.user_id}:${mondayOf(today)}`,
        about_staff: true,
      };
    }),
  );
}

/**
 * Counts sales and refunds apart and then joins them by user and week, so that several returns
 * cannot multiply the sales rows. IS in the join also matches a null user with a null user. A week
 * with refunds but no sales yields no row. TOTAL gives 0 where SUM would give null.
 */
function cashierWeeks(ctx: ServiceContext, today: string): CashierWeek[] {
  const period = clockDays(ctx, withHistory(today));
  const kept = sql`FILTER (WHERE voided_at IS NULL)`;
  return select(
    ctx,
    sql`SELECT s.*, IFNULL(${userName('s.user_id')}, 'Staff') AS name, IFNULL(refunds, 0) AS refunds, IFNULL(refunded, 0) AS refunded
    FROM (
      SELECT user_id, ${weekNumber(sql`sale_date`, today)} AS week, COUNT(*) AS sales,
        TOTAL(voided_at IS NOT NULL OR status = 'voided') AS voids, TOTAL(${FULL_PRICE}) ${kept} AS full_price,
        TOTAL(discount_total) ${kept} AS discounts, TOTAL(discount_total > 0) ${kept} AS discounted, TOTAL(total) ${kept} AS takings
      FROM sales s WHERE deleted_at IS NULL AND ${AT_TILL} AND ${onDays('sale_date', period)} GROUP BY +user_id, 2
    ) s LEFT JOIN (
      SELECT user_id, ${weekNumber(localDay('created_at', period), today)} AS week, COUNT(*) AS refunds, TOTAL(refund_total) AS refunded
      FROM sale_returns WHERE ${during('created_at', period)} AND (SELECT ${AT_TILL} FROM sales WHERE id = sale_id)
      GROUP BY +user_id, 2
    ) r ON r.user_id IS s.user_id AND r.week = s.week`,
  );
}

/** A drawer that was short on several of a cashier's last five shifts. */
export function drawerShortfalls(ctx: ServiceContext, today: string, threshold: number): Finding[] {
  const month = daysEnding(today, 31);
  const period = clockDays(ctx, month);
  // Newest first, with the id settling ties, because the code below takes the first five of each
  // group as the latest. A null difference counts as a drawer that was not short.
  const shifts = select<{ id: number; user_id: number; name: string; day: string; difference: number }>(
    ctx,
    sql`SELECT id, user_id, IFNULL(${userName('c.user_id')}, 'Staff') AS name, ${localDay('closed_at', period)} AS day,
      IFNULL(difference, 0) AS difference
    FROM cash_shifts c WHERE status = 'closed' AND ${during('closed_at', period)} ORDER BY closed_at DESC, id DESC`,
  );
  // Three short shifts at the normal threshold, scaled with it: at half, 1.5 rounds up to 2, and
  // at double, 6 is cut to 5, since more than five shifts are never looked at.
  const needed = clamp(roundHalfUp((3 * threshold) / NORMAL_THRESHOLD), 2, 5);
  return [...Map.groupBy(shifts, ({ user_id }) => user_id)].flatMap(([userId, all]): Finding | [] => {
    const taken = all.slice(0, 5);
    const short = taken.filter(({ difference }) => difference < 0);
    if (short.length < needed) return [];
    // A group holds at least one shift, so this exists. Its id is in the fingerprint, which
    // therefore changes once the cashier closes another shift.
    const newest = taken[0]!;
    return {
      code: 'drawer_shortfall',
      severity: severityFrom(short.length, 4, 5),
      entity: { type: 'staff', id: userId, name: newest.name },
      period: { from: taken.at(-1)!.day, to: newest.day },
      figures: {
        short_shifts: short.length,
        of_shifts: taken.length,
        total_short: -sum(short, 'difference'),
      },
      evidenceReport: { key: 'shift_summary', filters: { ...month, userId } },
      fingerprint: `drawer_shortfall:${userId}:${newest.id}`,
      about_staff: true,
    };
  });
}

/** Sales of yesterday and today in hours in which the business hardly ever trades. */
export function outsideHours(ctx: ServiceContext, today: string, threshold: number): Finding[] {
  const days = clockDays(ctx, daysEnding(today, 61));
  // Stops two days back, so that the days under judgement cannot make their own hours look usual.
  const history = select<{ hour: string; sales: number }>(
    ctx,
    sql`SELECT ${localHour('created_at', days)} AS hour, COUNT(*) AS sales FROM sales
    WHERE deleted_at IS NULL AND ${AT_TILL} AND ${onDays('sale_date', { from: addDays(today, -60), to: addDays(today, -2) })} GROUP BY 1`,
  );
  const total = sum(history, 'sales');
  if (total < 200) return [];
  // Half a percent of sales at the normal threshold, so 5 in 1000. Doubling the threshold halves
  // the share, and more hours pass as usual. An hour without past sales has no row here and so
  // counts as unusual.
  const leastShare = 0.005 * (NORMAL_THRESHOLD / threshold);
  const usual = new Set(history.filter(({ sales }) => sales / total >= leastShare).map(({ hour }) => hour));
  const unusual = select<{ day: string; hour: string; sales: number; takings: number }>(
    ctx,
    sql`SELECT sale_date AS day, ${localHour('created_at', days)} AS hour, COUNT(*) AS sales, TOTAL(total) AS takings FROM sales
    WHERE deleted_at IS NULL AND voided_at IS NULL AND ${AT_TILL} AND ${onDays('sale_date', daysEnding(today, 2))}
    GROUP BY 1, 2 ORDER BY 1, 2`,
  ).filter(({ hour }) => !usual.has(hour));
  // The rows come sorted by day and hour, so the list of hours in a finding reads in order.
  return [...Map.groupBy(unusual, ({ day }) => day)].map(([day, hours]) => ({
    code: 'outside_hours',
    severity: 'low',
    entity: { type: 'day', id: day, name: day },
    period: { from: day, to: day },
    figures: {
      sales: sum(hours, 'sales'),
      takings: sum(hours, 'takings'),
      hours: hours.map(({ hour }) => `${hour}:00`).join(', '),
    },
    evidenceReport: { key: 'sales_hourly', filters: { from: day, to: day } },
    fingerprint: `outside_hours:${day}`,
    about_staff: false,
  }));
}

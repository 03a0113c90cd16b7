/*
 * Adds up the sales, expenses and refunds of a period and turns two such sums into metrics with
 * their change. totals reads the database for one span of days; pulse does no reading and puts
 * both results through the same METRICS formulas, so that value and previous stay comparable. The
 * totals are also used directly by the rules in rules.ts.
 */
import { englishOf } from '../../../../shared/i18n/english.ts';
import { round1 } from '../../../../shared/insights/changes.ts';
import { roundHalfUp } from '../../../../shared/rounding.ts';
import type { ServiceContext } from '../../../context.ts';
import { expensesInStock, linesOn, refundsOf, salesOn } from '../../reports/businessFigures.ts';
import { selectOne } from '../../reports/query.ts';
import type { Days } from '../../reports/records.ts';
import { during, onDays, sql } from '../../reports/sql.ts';
import { clockDays } from '../../settings/clock.ts';
import type { PulseMetric } from '../records.ts';
import { pct, per, share } from './arithmetic.ts';
import { NAMED_CUSTOMER } from './customers.ts';

/** `costs` are the expenses without those for goods that lie in the stock. */
export type Totals = Record<
  | 'transactions'
  | 'sales'
  | 'revenue'
  | 'profit'
  | 'discounts'
  | 'customers'
  | 'items'
  | 'expenses'
  | 'costs'
  | 'refunds'
  | 'refunded_profit',
  number
>;

/**
 * Items and expenses come from subqueries of their own, so a day with expenses and no sales still
 * counts. Without a GROUP BY the query gives exactly one row, with zeros for an empty period.
 * Refunds go by their own creation time, not by the day of the sale.
 */
export function totals(ctx: ServiceContext, days: Days): Totals {
  const sums = selectOne<Omit<Totals, 'costs' | 'refunds' | 'refunded_profit'>>(
    ctx,
    sql`SELECT COUNT(*) AS transactions, TOTAL(total) AS sales, TOTAL(total - tax_total) AS revenue,
      TOTAL(total - tax_total - cost_total) AS profit,
      TOTAL(discount_total) AS discounts, COUNT(DISTINCT customer_id) FILTER (WHERE ${NAMED_CUSTOMER}) AS customers,
      (SELECT ROUND(TOTAL(i.quantity), 6) FROM ${linesOn(days)}) AS items,
      (SELECT TOTAL(amount) FROM expenses WHERE ${onDays('expense_date', days)} AND deleted_at IS NULL) AS expenses
    FROM sales s WHERE ${salesOn(days)}`,
  );
  // Goods in stock reach the profit through cost_total once they are sold; leaving their expense
  // in costs would charge them twice.
  const costs = sums.expenses - expensesInStock(ctx, onDays('e.entry_date', days));
  return { ...sums, costs, ...refundsOf(ctx, during('r.created_at', clockDays(ctx, days))) };
}

/**
 * A metric that leaves out better or sensitive gets "up" and false in pulse.
 */
type Metric = Pick<PulseMetric, 'key' | 'format'> &
  Partial<Pick<PulseMetric, 'better' | 'sensitive'>> & { of(totals: Totals): number };

/**
 * The order here is the order of the result. Each key also ends a message key, and rules.ts looks
 * up sales, transactions, basket and margin by name, so a renamed key must change there too. Net
 * takes costs, not all expenses: a profit of 900 with 100 refunded profit and 500 costs leaves
 * 300.
 */
const METRICS: readonly Metric[] = [
  { key: 'sales', format: 'money', of: (t) => t.sales },
  { key: 'transactions', format: 'number', of: (t) => t.transactions },
  { key: 'basket', format: 'money', of: (t) => roundHalfUp(per(t.sales, t.transactions)) },
  { key: 'items_per_basket', format: 'decimal', of: (t) => round1(per(t.items, t.transactions)) },
  { key: 'profit', format: 'money', sensitive: true, of: (t) => t.profit },
  { key: 'margin', format: 'percent', sensitive: true, of: (t) => share(t.profit, t.revenue) },
  { key: 'expenses', format: 'money', better: 'down', sensitive: true, of: (t) => t.expenses },
  { key: 'net', format: 'money', sensitive: true, of: (t) => t.profit - t.refunded_profit - t.costs },
  { key: 'discounts', format: 'money', better: 'down', of: (t) => t.discounts },
  { key: 'refunds', format: 'money', better: 'down', of: (t) => t.refunds },
  { key: 'customers', format: 'number', of: (t) => t.customers },
];

/**
 * The change is worked out from the rounded values that are shown, and its sign is not turned for
 * metrics where down is better.
 */
export function pulse(now: Totals, before: Totals): PulseMetric[] {
  return METRICS.map(({ key, format, better = 'up', sensitive = false, of }) => ({
    key,
    label: englishOf({ key: `dashboard.metric.${key}` }),
    value: of(now),
    previous: of(before),
    change: pct(of(now), of(before)),
    format,
    better,
    sensitive,
  }));
}

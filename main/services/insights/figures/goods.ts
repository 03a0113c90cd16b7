/*
 * Works out what will soon run out, what lies unsold, and how products moved against the previous
 * period. stock does this in one statement whose steps build on each other: recent sums what left
 * the stock, held joins that to the products, and cover derives the value and the days left.
 * products reads the sale lines of both periods at once and ranks them in memory. LINE_REVENUE is
 * shared with other queries and needs the sale lines under the alias i.
 */
import { LINE_COST } from '../../reports/queries/conditions.ts';
/** How long the stock lasts, and which products rise, fall or earn too little. */

import { addDays } from '../../../../shared/days.ts';
import { round1 } from '../../../../shared/insights/changes.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import { roundHalfUp } from '../../../../shared/rounding.ts';
import type { ServiceContext } from '../../../context.ts';
import { STOCK_COST } from '../../inventory/goods.ts';
import { daysOnSale, onSaleSince, TOOK_GOODS } from '../../inventory/pace.ts';
import { expiredStock } from '../../inventory/sellable.ts';
import { daysEnding, lastUsed, linesOn, ON_HAND } from '../../reports/businessFigures.ts';
import { select, selectOne, sum } from '../../reports/query.ts';
import type { Days } from '../../reports/records.ts';
import { during, lookUp, Sql, sql } from '../../reports/sql.ts';
import { allDays, beginningOf, clockDays, endOf } from '../../settings/clock.ts';
import type { ProductMovers, StockCover } from '../records.ts';
import { pct, share } from './arithmetic.ts';

export const LINE_REVENUE = sql`i.line_total - i.tax_amount`;

type RunningOut = {
  id: number;
  name: string;
  on_hand: number;
  sold: number;
  days: number;
  days_left: number;
};

/**
 * Used for products with variants, where each stock level is valued by itself; the enclosing query
 * must supply p.
 */
const WORTH_OF_VARIANTS = sql`(SELECT TOTAL(l.quantity * ${new Sql(STOCK_COST)}) FROM inventory_levels l
  LEFT JOIN product_variants v ON v.id = l.variant_id WHERE l.product_id = p.id)`;

/**
 * The days left are usable stock times days over units sold: 40 on hand with 4 expired and 60 sold
 * in 30 days last 36 * 30 / 60 = 18 days. Rounding to six places before floor keeps a float just
 * under 7 from becoming 6. A product whose last sale was 45 days ago has no sold figure, so its
 * days left are NULL, and it counts neither as at risk nor as overstock nor as dead.
 */
export function stock(ctx: ServiceContext, at: string): StockCover {
  const last30 = clockDays(ctx, daysEnding(at, 30));
  // With the day itself this makes 60 days. Dead means that no net quantity left the stock in that
  // time, that the product was on sale before it, and that some is still on hand.
  const idleSince = addDays(at, -59);
  // One pass over the products gives the sums and both lists, which leave SQLite as JSON.
  // Less than 0.05 a day rounds to nothing, which is never at risk.
  const found = selectOne<
    Record<'dead' | 'dead_value' | 'over' | 'over_value' | 'low', number> & Record<'at_risk' | 'idle', string>
  >(
    ctx,
    sql`WITH recent AS MATERIALIZED (
      SELECT product_id, -SUM(quantity) FILTER (WHERE ${during('created_at', last30)}) AS sold
      FROM stock_movements WHERE created_at >= ${beginningOf(ctx, idleSince)} AND ${new Sql(TOOK_GOODS)}
      GROUP BY +product_id HAVING SUM(quantity) < 0
    ), held AS MATERIALIZED (
      SELECT p.id, p.name, p.reorder_level, ${ON_HAND} AS on_hand, r.sold,
        ${new Sql(daysOnSale('p.created_at'), [30, endOf(ctx, at)])} AS days,
        ${new Sql(expiredStock('product_id = p.id'), [at])} AS expired,
        iif(p.has_variants, ${WORTH_OF_VARIANTS}, ${ON_HAND} * p.cost_price) AS worth,
        r.product_id IS NULL AND ${new Sql(onSaleSince('p.created_at'))} < ${beginningOf(ctx, idleSince)} AS unsold
      FROM products p LEFT JOIN recent r ON r.product_id = p.id
      WHERE +p.deleted_at IS NULL AND p.is_active = 1 AND p.track_stock = 1 AND IFNULL(p.material_kind, '') = ''
    ), cover AS NOT MATERIALIZED (
      SELECT *, ROUND(worth) AS value, floor(ROUND((on_hand - expired) * days / sold, 6)) AS days_left,
        unsold AND on_hand > 0 AS dead
      FROM held
    )
    SELECT COUNT(*) FILTER (WHERE dead) AS dead, TOTAL(value) FILTER (WHERE dead) AS dead_value,
      COUNT(*) FILTER (WHERE days_left > 120) AS "over", TOTAL(value) FILTER (WHERE days_left > 120) AS over_value,
      COUNT(*) FILTER (WHERE reorder_level > 0 AND on_hand <= reorder_level) AS low,
      (SELECT json_group_array(json_object('id', id, 'name', name, 'on_hand', ROUND(on_hand - expired, 6), 'sold', sold, 'days', days, 'days_left', days_left))
        FROM (SELECT * FROM cover WHERE sold >= 0.05 * days AND days_left < 7 ORDER BY sold DESC, id LIMIT 8)) AS at_risk,
      (SELECT json_group_array(json_object('id', id, 'name', name, 'on_hand', on_hand, 'value', value, 'last_sold',
          ${lastUsed('idle.id', allDays(ctx))}))
        FROM (SELECT * FROM cover WHERE dead ORDER BY value DESC, id LIMIT 5) idle) AS idle
    FROM cover`,
  );
  // An empty list arrives as "[]", so parsing works without any rows. The on_hand of these
  // products is already without expired stock, unlike that of the idle ones.
  const atRisk: RunningOut[] = JSON.parse(found.at_risk);
  // The sold units and days are folded into one rate and dropped: 45 sold in 30 days give 1.5 per
  // day.
  return {
    at_risk: atRisk.map(({ sold, days, ...product }) => ({ ...product, per_day: round1(sold / days) })),
    dead: { count: found.dead, value: found.dead_value, items: JSON.parse(found.idle) },
    overstock: { count: found.over, value: found.over_value },
    low: found.low,
  };
}

/**
 * The previous period must end right before this one starts. The query runs from the start of the
 * one to the end of the other and splits at period.from, so the days of a gap would count as
 * before.
 */
export function products(ctx: ServiceContext, period: Days, previous: Days): ProductMovers {
  const inPeriod = sql`FILTER (WHERE s.sale_date >= ${period.from})`;
  const groups = select<{
    id: number;
    name: string;
    now: number;
    before: number;
    revenue: number;
    cost: number;
  }>(
    ctx,
    sql`SELECT i.product_id AS id, ${lookUp('products', 'i.product_id')} AS name, ROUND(TOTAL(i.quantity) ${inPeriod}, 6) AS now,
      ROUND(TOTAL(i.quantity) FILTER (WHERE s.sale_date < ${period.from}), 6) AS before,
      TOTAL(${LINE_REVENUE}) ${inPeriod} AS revenue, TOTAL(${LINE_COST}) ${inPeriod} AS cost
    FROM ${linesOn({ from: previous.from, to: period.to })} AND i.product_id IS NOT NULL GROUP BY +i.product_id`,
  );
  // Movement is ranked in units, not in percent, and needs at least four units over both periods.
  // The direction flips the filter and the sort alike: with 1, rises of 5 and 9 come out as 9, 5;
  // with -1, falls of 3 and 8 put the 8 first.
  const moved = (direction: 1 | -1) =>
    groups
      .filter(({ now, before }) => tidyQuantity(now + before) >= 4 && (now - before) * direction > 0)
      .sort((a, b) => (b.now - b.before - (a.now - a.before)) * direction)
      .slice(0, 5)
      .map(({ id, name, now, before }) => ({ id, name, now, before, change: pct(now, before) }));
  // A product must bring in 2 percent of the period's revenue to be called thin: of 500000 in all,
  // it needs 10000.
  const leastRevenue = 0.02 * sum(groups, 'revenue');
  // The margin is rounded to one decimal before it is tested. Revenue of 20000 with a cost of
  // 17400 gives 13 and is thin; a cost of 17000 gives exactly 15 and is not.
  const thin = groups
    .filter(({ revenue, cost }) => revenue > 0 && cost > 0 && revenue >= leastRevenue)
    .map(({ id, name, revenue, cost }) => ({
      id,
      name,
      revenue: roundHalfUp(revenue),
      margin: share(revenue - cost, revenue),
    }))
    .filter(({ margin }) => margin < 15)
    .sort((a, b) => a.margin - b.margin)
    .slice(0, 5);
  return { rising: moved(1), falling: moved(-1), thin };
}

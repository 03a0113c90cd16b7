/*
 * Looks for irregularities in goods: stock below zero, sales below cost, shrinking margins and
 * unusual write-offs. The detectors aggregate in SQL, one row per product or per product and week,
 * and turn the rows that pass their limits into findings through aboutProduct(). Sales are read
 * through costedLines(), so margins and losses rest on the same choice of lines. Where a threshold
 * is passed in, a higher one means fewer findings.
 */
import { baseline, robustZ, severityOf } from '../../../../shared/insights/anomalies.ts';
import { round1 } from '../../../../shared/insights/changes.ts';
import { roundHalfUp } from '../../../../shared/rounding.ts';
import type { ServiceContext } from '../../../context.ts';
import { STOCK_COST } from '../../inventory/goods.ts';
import { CORRECTED_AT } from '../../inventory/movements.ts';
import { correctedOn, daysEnding } from '../../reports/businessFigures.ts';
import { LINE_COST } from '../../reports/queries/conditions.ts';
import { select } from '../../reports/query.ts';
import type { Days } from '../../reports/records.ts';
import { localDay, lookUp, onDays, Sql, sql } from '../../reports/sql.ts';
import { clockDays } from '../../settings/clock.ts';
import { negativeStockCheck } from '../dataHealth.ts';
import { LINE_REVENUE } from '../figures/goods.ts';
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

type Product = { id: number; name: string };

/** What the findings about a product in a period have in common. They come again each week. */
function aboutProduct(
  code: Finding['code'],
  { id, name }: Product,
  period: Days,
  report: string,
): Omit<Finding, 'severity' | 'figures'> {
  // The fingerprint holds the Monday of the period's last day: all days from 2025-03-17 to
  // 2025-03-23 give the same one, and the next week a new one.
  return {
    code,
    entity: { type: 'product', id, name },
    period,
    evidenceReport: { key: report, filters: { ...period, productId: id } },
    fingerprint: `${code}:${id}:${mondayOf(period.to)}`,
    about_staff: false,
  };
}

/**
 * Ends inside an open WHERE, so callers add their conditions with AND, not with a second WHERE.
 * Lines without a known cost are left out, as they would look like pure profit. CROSS JOIN makes
 * SQLite read the sales of the period first and then their lines.
 */
function costedLines(days: Days): Sql {
  return sql`sales s CROSS JOIN sale_items i ON i.sale_id = s.id WHERE ${onDays('s.sale_date', days)}
    AND s.deleted_at IS NULL AND s.voided_at IS NULL AND i.product_id IS NOT NULL AND i.cost_price > 0`;
}

export function negativeStock(ctx: ServiceContext, today: string): Finding[] {
  // The order matters: the fields after the spread replace those of aboutProduct(). The finding
  // speaks of today only, while its evidence report still covers 31 days. Without a Monday in the
  // fingerprint, a product keeps the same one for as long as its stock is negative.
  return negativeStockCheck(ctx).examples.map((product) => ({
    ...aboutProduct('negative_stock', product, daysEnding(today, 31), 'stock_movement'),
    severity: 'medium',
    period: { from: today, to: today },
    figures: { on_hand: product.detail },
    fingerprint: `negative_stock:${product.id}`,
  }));
}

export function belowCost(ctx: ServiceContext, today: string): Finding[] {
  const period = currentWeek(today);
  // A single line below cost is let pass; two or more of a product make a finding. A line of 650
  // with 200 tax in it brings 450, so at a cost of 600 it loses 150. The twenty largest losses are
  // kept, and severity goes by the number of lines: medium from 5, high from 10.
  return select<Product & { lines: number; quantity: number; loss: number }>(
    ctx,
    sql`SELECT i.product_id AS id, ${lookUp('products', 'i.product_id')} AS name,
      COUNT(*) AS lines, ROUND(TOTAL(i.quantity), 6) AS quantity,
      ROUND(TOTAL(${LINE_COST} - (${LINE_REVENUE}))) AS loss
    FROM ${costedLines(period)} AND i.quantity > 0 AND ${LINE_REVENUE} < ${LINE_COST}
    GROUP BY +i.product_id HAVING lines >= 2 ORDER BY loss DESC LIMIT 20`,
  ).map(({ id, name, ...figures }) => ({
    ...aboutProduct('sale_below_cost', { id, name }, period, 'sale_lines'),
    severity: severityFrom(figures.lines, 5, 10),
    figures,
  }));
}

/** A product's margin of the last two weeks against that of the eight before. */
export function marginDrops(ctx: ServiceContext, today: string, threshold: number): Finding[] {
  const period = daysEnding(today, 14);
  const recent = sql`FILTER (WHERE s.sale_date >= ${period.from})`;
  const earlier = sql`FILTER (WHERE s.sale_date < ${period.from})`;
  // Both totals need the same filter, or the profit of one window would be divided by the revenue
  // of the other. Dividing totals weighs each line by its revenue.
  const marginOf = (window: Sql) =>
    sql`100 * TOTAL(${LINE_REVENUE} - ${LINE_COST}) ${window} / TOTAL(${LINE_REVENUE}) ${window}`;
  // Five percentage points at the normal threshold of 3.5, and in proportion otherwise: a
  // threshold of 7 asks for ten. A fall from 40% to 30% passes at normal.
  const needed = (5 * threshold) / NORMAL_THRESHOLD;
  // Without revenue a margin is NULL, and so fails the last test.
  return select<Product & { margin: number; usual: number }>(
    ctx,
    sql`SELECT i.product_id AS id, ${lookUp('products', 'i.product_id')} AS name,
      ${marginOf(recent)} AS margin, ${marginOf(earlier)} AS usual
    FROM ${costedLines(daysEnding(today, 70))} GROUP BY +i.product_id
    HAVING ROUND(TOTAL(i.quantity) ${recent}, 6) >= 10 AND ROUND(TOTAL(i.quantity) ${earlier}, 6) >= 20
      AND usual - margin >= ${needed}`,
  ).map(({ margin, usual, ...product }) => ({
    ...aboutProduct('margin_drop', product, period, 'sales_by_product'),
    severity: severityFrom(usual - margin, 2 * needed, 3 * needed),
    figures: {
      margin_percent: round1(margin),
      usual_margin_percent: round1(usual),
      drop_points: round1(usual - margin),
    },
  }));
}

/** Far more written off this week, by adjustments, damage or counts, than in a usual one. */
export function stockWithoutSale(ctx: ServiceContext, today: string, threshold: number): Finding[] {
  const period = clockDays(ctx, withHistory(today));
  // A movement is valued at its own unit cost, or at the stock cost where that is missing or zero.
  // Quantities are negative here, so the minus makes losses positive. The 3 in GROUP BY is the
  // third column, the week.
  const losses = select<Product & { week: number; quantity: number; value: number }>(
    ctx,
    sql`SELECT p.id, p.name, ${weekNumber(localDay(CORRECTED_AT, period), today)} AS week, ROUND(TOTAL(-m.quantity), 6) AS quantity,
      TOTAL(-m.quantity * COALESCE(NULLIF(m.unit_cost, 0), ${new Sql(STOCK_COST)})) AS value
    FROM stock_movements m CROSS JOIN products p ON p.id = m.product_id
    LEFT JOIN product_variants v ON v.id = m.variant_id
    WHERE ${correctedOn(period)} AND m.movement_type IN ('adjustment', 'damage', 'count') AND m.quantity < 0
    GROUP BY +p.id, 3`,
  );
  return [...Map.groupBy(losses, ({ id }) => id).values()].flatMap((weeks): Finding | [] => {
    const current = weeks.find(({ week }) => week === CURRENT_WEEK);
    if (!current || current.quantity < 3) return [];
    // Here week is a whole row, told apart from the current one by identity. Weeks without a
    // write-off have no row, so zeros fill the list: a lone earlier loss of 18.00 must not pass
    // for the usual week, whose median is then 0.
    const values = weeks.filter((week) => week !== current).map(({ value }) => value);
    while (values.length < 8) values.push(0);
    const usual = baseline(values);
    const z = robustZ(current.value, usual, 100);
    if (z < threshold) return [];
    return {
      ...aboutProduct('stock_without_sale', current, currentWeek(today), 'stock_adjustments'),
      severity: severityOf(z, threshold),
      figures: {
        quantity: current.quantity,
        value: roundHalfUp(current.value),
        usual_value: roundHalfUp(usual.median),
      },
    };
  });
}

/*
 * Answers two questions about cost: what was paid for a material over time, and how far the actual
 * cost of orders or batches strayed from the estimate. The price history merges purchase orders
 * and separately received rolls in one query, then sums them up in code. The comparison wraps a
 * query for each kind, with the same column names, in one outer query that works out difference
 * and margin. The full list and the paged list both use it, so their figures agree.
 */
import type { PageResult } from '../../../shared/paging.ts';
import { SEES_COST } from '../../../shared/permissions/seesCost.ts';
import { roundTo } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import { paginate } from '../../db/paginate.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { maySee } from '../../may.ts';
import { billedPriceOf } from '../purchasing/billedPrices.ts';
import { allDays, beginningOf, endOf, localDay } from '../settings/clock.ts';
import { earnedOn } from '../tradeWork/returned.ts';
import type { CostComparison, PriceHistory, PricePaid } from './records.ts';

/** What a material cost on each purchase order, and on each roll that came without one. Oldest first. */
export function priceHistory(ctx: ServiceContext, productId: number): PriceHistory {
  // Without the right to see costs the caller gets an empty history, not an error.
  if (!maySee(ctx, ...SEES_COST)) return { rows: [], summary: null };
  // A roll that has a purchase movement is already counted through its order, so the second half
  // leaves it out. The check for null there matters: one null in the list would make NOT IN reject
  // every roll. On the same date, orders come before rolls.
  const rows = ctx.db
    .prepare<PricePaid>(
      `SELECT date, supplier_name, unit_cost, quantity, po_number FROM (
         SELECT o.order_date AS date, s.name AS supplier_name,
           ROUND(IFNULL(${billedPriceOf({ order: 'o.id', line: 'l.id' })}, l.unit_cost)) AS unit_cost,
           l.received_quantity AS quantity, o.po_number, 0 AS is_roll, o.id
         FROM purchase_order_items l JOIN purchase_orders o ON o.id = l.purchase_order_id
         LEFT JOIN suppliers s ON s.id = o.supplier_id WHERE l.product_id = ? AND l.received_quantity > 0
         UNION ALL
         SELECT ${localDay('b.created_at', allDays(ctx))}, COALESCE(s.name, 'Not recorded'), b.cost_price, b.quantity, b.batch_no, 1, b.id
         FROM product_batches b LEFT JOIN suppliers s ON s.id = b.supplier_id
         WHERE b.product_id = ? AND b.deleted_at IS NULL AND b.id NOT IN (
           SELECT batch_id FROM stock_movements WHERE product_id = ? AND movement_type = 'purchase' AND batch_id IS NOT NULL))
       ORDER BY date, is_roll, id`,
    )
    .all(productId, productId, productId);
  const costs = rows.map(({ unit_cost }) => unit_cost);
  const [first, last] = [costs[0], costs.at(-1)];
  if (first === undefined || last === undefined) return { rows, summary: null };
  // From 18,000 to 18,900 is 5 percent. A first price of 0 has no percentage, so the change is
  // given as 0.
  const change_percent = first === 0 ? 0 : roundTo(((last - first) / first) * 100, 1);
  return { rows, summary: { lowest: Math.min(...costs), highest: Math.max(...costs), last, change_percent } };
}

type CostKind = 'orders' | 'batches';

/**
 * Both must yield the columns that the outer query names. A batch has revenue and overhead only
 * once completed, and tax counts as inside its price only for a tax-inclusive product.
 */
const COSTS: Record<CostKind, string> = {
  orders: `SELECT o.id, o.order_no AS reference, (SELECT name FROM customers WHERE id = o.customer_id) AS name,
      ${earnedOn('o')} AS revenue, IFNULL((SELECT t.rate FROM products p JOIN tax_rates t ON t.id = p.tax_rate_id
        WHERE p.sku = iif(o.order_type = 'alteration', 'ATL-ALTERATION', 'ATL-BESPOKE')), 0) AS tax_inside, o.estimated_cost AS estimated, o.actual_cost AS actual, o.status,
      o.order_date AS at
    FROM atelier_orders o WHERE o.deleted_at IS NULL`,
  batches: `SELECT b.id, b.batch_no AS reference, p.name, ROUND(iif(b.status = 'completed', b.produced_qty * p.selling_price, 0)) AS revenue,
      IFNULL(t.rate, 0) AS tax_inside, b.estimated_cost AS estimated,
      b.material_cost + b.labour_cost + iif(b.status = 'completed', b.overhead_cost, 0) AS actual, b.status,
      b.created_at AS at
    FROM production_batches b JOIN products p ON p.id = b.product_id
    LEFT JOIN tax_rates t ON t.id = p.tax_rate_id AND p.tax_inclusive WHERE b.deleted_at IS NULL`,
};

/**
 * The id settles ties between orders of one date, so that no row repeats or goes missing between
 * pages.
 */
const NEWEST_FIRST: Record<CostKind, string> = { orders: 'at DESC, id DESC', batches: 'id DESC' };

/** Both days are included, and either may be left out. */
function costQuery(ctx: ServiceContext, kind: CostKind, from?: string | null, to?: string | null) {
  // The margin compares cost with revenue before tax. With revenue 1,075, a tax of 7.5 inside it
  // and an actual cost of 500, it is 100 - 500 * 107.5 / 1,075 = 50. An estimate or revenue of 0
  // gives null instead of a percentage.
  return {
    sql: `SELECT id, reference, name, revenue, estimated, actual, status, actual - estimated AS difference,
        ROUND((actual - estimated) * 100.0 / NULLIF(estimated, 0), 1) AS difference_percent,
        ROUND(100 - actual * (100.0 + tax_inside) / NULLIF(revenue, 0), 1) AS margin_percent
      FROM (${COSTS[kind]}) WHERE status <> 'cancelled' AND at >= ? AND at < ?`,
    // "~" sorts after every moment.
    params: [from ? beginningOf(ctx, from) : '', to ? endOf(ctx, to) : '~'],
  };
}

/** The estimated against the actual cost of every order or batch of a period. */
export function estimateVsActual(
  ctx: ServiceContext,
  kind: CostKind,
  from?: string | null,
  to?: string | null,
): CostComparison[] {
  const { sql, params } = costQuery(ctx, kind, from, to);
  return ctx.db.prepare<CostComparison>(`${sql} ORDER BY ${NEWEST_FIRST[kind]}`).all(...params);
}

/** The same one page at a time, since the screen asks for all years. */
export function listCosts(
  ctx: ServiceContext,
  kind: CostKind,
  { from, to, ...page }: ChannelData<'atelier.costs'>,
): PageResult<CostComparison> {
  // The order is handed over separately, not written into the SQL.
  const { sql, params } = costQuery(ctx, kind, from, to);
  return paginate(ctx.db, sql, params, { ...page, orderBy: NEWEST_FIRST[kind] });
}

/** The stock as it stands now. A product is `p`, its level in one place `l`. */

import { daysBetween } from '../../../../shared/days.ts';
import { QUANTITY_EPSILON } from '../../../../shared/quantity.ts';
import { GOODS_NAME, GOODS_PRICE, GOODS_SKU, STOCK_COST } from '../../inventory/goods.ts';
import { allDays, today } from '../../settings/clock.ts';
import { lastUsed, productsUsed } from '../businessFigures.ts';
import { percent, type ReportQueries, type RunParams, select } from '../query.ts';
import { categoryName, lookUp, optional, Sql, sql } from '../sql.ts';

const PRODUCT = sql`p.id AS product_id, p.name, p.sku, ${categoryName('p.category_id')} AS category`;

/**
 * Callers must have products in scope as `p`. There is no AND in front of optional(), so that
 * fragment has to bring its own. Deleted products stay out whatever the filters say.
 */
function productsOf(q: RunParams): Sql {
  return sql`p.deleted_at IS NULL ${optional(
    ['p.category_id = ?', q.categoryId],
    ['p.supplier_id = ?', q.supplierId],
    ['p.id = ?', q.productId],
  )}`;
}

/**
 * The unary plus changes no result, but keeps SQLite from using an index on the warehouse for this
 * condition. The levels are then found by their product. The table must be aliased `l`.
 */
const inWarehouse = (q: RunParams) => optional(['+l.warehouse_id = ?', q.warehouseId]);

/**
 * `product` is pasted into the SQL as text, so it must be a column such as `p.id` and never a
 * value from a request. The result is a correlated subquery that runs once for each product row.
 */
export function onHand(product: string, q: RunParams): Sql {
  const levels = sql`FROM inventory_levels l WHERE l.product_id = ${new Sql(product)} ${inWarehouse(q)}`;
  // TOTAL gives 0 where SUM would give NULL, so a product without any level counts as 0 and still
  // meets the conditions of stock_low and stock_out. Rounding removes what adding fractions leaves
  // behind: 0.1 + 0.2 becomes 0.3.
  return sql`(SELECT ROUND(TOTAL(l.quantity), 6) ${levels})`;
}

/**
 * Where this or PRICE is used, VARIANT is joined and `p` is in scope. Keep both in a new query
 * that values stock.
 */
const COST = new Sql(STOCK_COST);
const PRICE = new Sql(GOODS_PRICE);
/** What each variant costs and sells for. */
const VARIANT = sql`LEFT JOIN product_variants v ON v.id = l.variant_id`;
const GOODS = sql`p.id AS product_id, ${new Sql(GOODS_NAME)} AS name, ${new Sql(GOODS_SKU)} AS sku, ${categoryName('p.category_id')} AS category`;

/** Stock that was oversold is worth nothing, as on the dashboard. */
function valueAt(price: Sql, q: RunParams): Sql {
  // The sum is rounded, not each level. Levels of 5 and -2 at a cost of 100 give a value of 500,
  // although onHand() says 3.
  return sql`(SELECT ROUND(TOTAL(l.quantity * ${price})) FROM inventory_levels l ${VARIANT}
    WHERE l.product_id = p.id AND l.quantity > 0 ${inWarehouse(q)})`;
}

/** The first stocked products that meet a condition. Further columns are then read for those alone. */
function stocked(q: RunParams, condition: Sql, order: Sql): Sql {
  // The limit is applied before the outer columns, with their subqueries, are read. The order
  // stands twice because a join need not keep the order of its subquery; it fits both places since
  // products is `p` in each. CROSS JOIN makes SQLite start from the found ids.
  return sql`(SELECT p.id FROM products p WHERE ${productsOf(q)} AND p.track_stock = 1 AND ${condition}
      ORDER BY ${order} LIMIT ${q.limit}) found CROSS JOIN products p ON p.id = found.id ORDER BY ${order}`;
}

/**
 * NOCASE puts "apple" before "Banana", but folds only the ASCII letters.
 */
const BY_NAME = sql`p.name COLLATE NOCASE`;
const SUPPLIER = sql`${lookUp('suppliers', 'p.supplier_id')} AS supplier`;

export const stockLevelQueries: ReportQueries = {
  // stocked() joins its condition with AND, so TRUE stands for no further condition.
  stock_current: (ctx, q) =>
    select(
      ctx,
      sql`SELECT ${PRODUCT}, ${onHand('p.id', q)} AS on_hand, p.reorder_level, p.cost_price,
        ${valueAt(COST, q)} AS value, ${valueAt(PRICE, q)} AS retail_value
      FROM ${stocked(q, sql`TRUE`, BY_NAME)}`,
    ),

  // A level equal to the reorder level is listed too, with 0 as `short_by`. With a reorder level
  // of 10, a stock of 4 is short by 6 and one of -2 by 12. Products whose reorder level is 0 or
  // NULL never appear.
  stock_low(ctx, q) {
    const stock = onHand('p.id', q);
    return select(
      ctx,
      sql`SELECT ${PRODUCT}, ${stock} AS on_hand, p.reorder_level,
        ROUND(p.reorder_level - ${stock}, 6) AS short_by, ${SUPPLIER}
      FROM ${stocked(q, sql`p.is_active = 1 AND p.reorder_level > 0 AND ${stock} <= p.reorder_level`, BY_NAME)}`,
    );
  },

  // Oversold products count as out of stock as well. A product with a reorder level of 5 and
  // nothing on hand is in this report and in stock_low.
  stock_out: (ctx, q) =>
    select(
      ctx,
      sql`SELECT ${PRODUCT}, ${onHand('p.id', q)} AS on_hand, p.reorder_level, ${SUPPLIER}
      FROM ${stocked(q, sql`p.is_active = 1 AND ${onHand('p.id', q)} <= 0`, BY_NAME)}`,
    ),

  // Levels are summed per product first, because the tax rate belongs to the product. The rate is
  // joined only where the price includes tax; elsewhere it counts as 0 and the price is divided by
  // 1. A price of 690 at 23% is 560.98 untaxed, so a cost of 400 leaves a margin of 28.7.
  // `untaxed` is needed for that alone and is dropped from the row.
  stock_valuation: (ctx, q) =>
    select<{ value: number; retail_value: number; untaxed: number }>(
      ctx,
      sql`SELECT p.category_id,
        ${categoryName('p.category_id')} AS category, COUNT(*) AS products, ROUND(SUM(held.quantity), 6) AS on_hand,
        ROUND(SUM(held.value)) AS value, ROUND(SUM(held.retail_value)) AS retail_value,
        SUM(held.retail_value / (1 + IFNULL(t.rate, 0) / 100.0)) AS untaxed
      FROM (
        SELECT l.product_id, SUM(l.quantity) AS quantity, SUM(l.quantity * ${COST}) AS value,
          SUM(l.quantity * ${PRICE}) AS retail_value
        FROM inventory_levels l CROSS JOIN products p ON p.id = l.product_id ${VARIANT}
        WHERE l.quantity > 0 ${inWarehouse(q)} GROUP BY l.product_id
      ) held CROSS JOIN products p ON p.id = held.product_id
      LEFT JOIN tax_rates t ON t.id = p.tax_rate_id AND p.tax_inclusive
      WHERE ${productsOf(q)} GROUP BY p.category_id ORDER BY value DESC`,
    ).map(({ untaxed, ...row }) => ({ ...row, margin: percent(untaxed - row.value, untaxed) })),

  // Each level is a row of its own, with zero and negative ones included.
  product_stock_locations: (ctx, q) =>
    select(
      ctx,
      sql`SELECT p.name, ${lookUp('product_variants', 'l.variant_id')} AS variant,
        ${lookUp('warehouses', 'l.warehouse_id')} AS warehouse_name, l.quantity AS on_hand, l.reserved
      FROM products p CROSS JOIN inventory_levels l ON l.product_id = p.id
      WHERE ${productsOf(q)} ${inWarehouse(q)} ORDER BY ${BY_NAME}, l.quantity DESC LIMIT ${q.limit}`,
    ),

  // Here `l` is a batch, which lets VARIANT and inWarehouse() be reused. A batch's own cost comes
  // first, and 0 counts as unknown. Batches past their date remain listed, since nothing compares
  // the date with today.
  stock_expiry: (ctx, q) =>
    select<{ expiry_date: string }>(
      ctx,
      sql`SELECT ${GOODS}, l.batch_no, l.expiry_date, l.quantity AS on_hand,
        ROUND(l.quantity * COALESCE(NULLIF(l.cost_price, 0), ${COST})) AS value,
        ${lookUp('warehouses', 'l.warehouse_id')} AS warehouse_name
      FROM product_batches l CROSS JOIN products p ON p.id = l.product_id ${VARIANT}
      WHERE l.quantity > 0 AND l.expiry_date > '' AND l.deleted_at IS NULL AND p.track_batches = 1 AND ${productsOf(q)} ${inWarehouse(q)}
      ORDER BY l.expiry_date, l.id LIMIT ${q.limit}`,
    ).map((row) => ({
      ...row,
      days_left: daysBetween(today(ctx), row.expiry_date),
    })),

  // Negative levels lower the quantity but not the value. The limit is applied before the last
  // sale is looked up, and that search covers all days, not just the period. NOT IN matches
  // nothing once its list holds a NULL, so productsUsed() must not return one.
  dead_stock: (ctx, q) =>
    select(
      ctx,
      sql`SELECT ${PRODUCT}, on_hand, value,
        ${lastUsed('p.id', allDays(ctx))} AS last_sale
      FROM (
        SELECT p.id, ROUND(held.quantity, 6) AS on_hand, ROUND(held.value) AS value
        FROM (
          SELECT l.product_id, SUM(l.quantity) AS quantity, SUM(MAX(l.quantity, 0) * ${COST}) AS value
          FROM inventory_levels l CROSS JOIN products p ON p.id = l.product_id ${VARIANT} WHERE TRUE ${inWarehouse(q)} GROUP BY l.product_id
        ) held CROSS JOIN products p ON p.id = held.product_id
        WHERE held.quantity > ${QUANTITY_EPSILON} AND ${productsOf(q)} AND p.track_stock = 1 AND held.product_id NOT IN (${productsUsed(q)})
        ORDER BY value DESC LIMIT ${q.limit}
      ) dead CROSS JOIN products p ON p.id = dead.id ORDER BY value DESC`,
    ),
};

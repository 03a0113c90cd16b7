/** An order is `o`, a line of it or of a recipe `l`. */

import { percent, type ReportQueries, type RunParams, select } from '../query.ts';
import { during, lookUp, minutesBetween, optional, pinned, type Sql, sql, userName } from '../sql.ts';
import { onHand } from './stockLevels.ts';

/**
 * Used for the list of orders and the waiters' figures. `restaurant_items` does without it, since
 * it reports cancelled quantities in a column of their own.
 */
const SERVED = sql`o.status NOT IN ('cancelled', 'merged')`;
/**
 * Adds up the price of each chosen option, so options at 50 and 30 give 80. The validity check
 * comes first because `json_each` raises an error on malformed text, which would fail the whole
 * report. NULL or malformed text counts as 0.
 */
const OPTIONS_PRICE = sql`iif(json_valid(l.modifiers_json), (SELECT TOTAL(value ->> 'price') FROM json_each(l.modifiers_json)), 0)`;
/**
 * Rounded for each ingredient before anything is added up: 0.25 of something that costs 330 is
 * 82.5 and counts as 83. Without a recipe line it is NULL, which is how a dish without a recipe
 * ends up with a null cost and cost share.
 */
const INGREDIENT_COST = sql`ROUND(l.quantity * c.cost_price)`;

/**
 * The user filter means the waiter here. Deleted orders, other branches and other waiters stay
 * excluded even when one order is asked for by its id.
 */
function ordersOf(q: RunParams): Sql {
  return sql`${pinned('o.id = ?', q.orderId, during('o.opened_at', q))} AND o.deleted_at IS NULL
    ${optional(['o.branch_id = ?', q.branchId], ['o.waiter_id = ?', q.userId])}`;
}

export const restaurantQueries: ReportQueries = {
  restaurant_orders: (ctx, q) =>
    select(
      ctx,
      sql`SELECT o.id AS order_id, o.opened_at, o.order_no, o.order_type,
        ${lookUp('restaurant_tables', 'o.table_id')} AS table_name, ${userName('o.waiter_id')} AS waiter,
        o.guest_count AS guests, o.status, ROUND(${minutesBetween('o.opened_at', 'o.closed_at')}) AS minutes,
        o.subtotal AS total, o.tip AS tips
      FROM restaurant_orders o WHERE ${ordersOf(q)} AND ${SERVED} ORDER BY o.id DESC LIMIT ${q.limit}`,
    ),

  // Sold and cancelled quantities come from one pass over the lines, so a dish that was only ever
  // cancelled still appears, with a quantity and total of 0.
  restaurant_items(ctx, q) {
    // True when either the line or its whole order was cancelled, so a line that is still open in
    // a cancelled order counts as cancelled.
    const cancelled = sql`'cancelled' IN (l.status, o.status)`;
    // Options are charged per piece, so their price is added before multiplying: (500 + 80) * 2 =
    // 1160. Variants of a product get rows of their own, and lines without a product are grouped
    // by name.
    return select(
      ctx,
      sql`SELECT l.name, ROUND(TOTAL(l.quantity) FILTER (WHERE NOT ${cancelled}), 6) AS quantity,
        ROUND(TOTAL(l.quantity) FILTER (WHERE ${cancelled}), 6) AS cancelled,
        TOTAL(ROUND((l.unit_price + ${OPTIONS_PRICE}) * l.quantity)) FILTER (WHERE NOT ${cancelled}) AS total
      FROM restaurant_orders o JOIN restaurant_order_items l ON l.order_id = o.id
      WHERE ${ordersOf(q)} ${optional(['(SELECT category_id FROM products WHERE id = l.product_id) = ?', q.categoryId])}
      GROUP BY COALESCE(l.product_id, l.name), l.variant_id ORDER BY total DESC LIMIT ${q.limit}`,
    );
  },

  /** A dish is whatever has a recipe, or is sold without a stock of its own. Those without a recipe come first. */
  recipe_coverage: (ctx, q) =>
    select<{ cost: number | null; untaxed: number }>(
      ctx,
      sql`SELECT p.id AS product_id, p.name, COUNT(l.id) AS ingredients,
        MAX(0, MIN(iif(c.track_stock, CAST(ROUND(${onHand('c.id', q)} / l.quantity, 6) AS INTEGER), NULL))) AS can_make,
        SUM(${INGREDIENT_COST}) AS cost, p.selling_price AS price,
        p.selling_price / (1 + IFNULL(t.rate, 0) / 100.0) AS untaxed
      FROM products p LEFT JOIN tax_rates t ON t.id = p.tax_rate_id AND p.tax_inclusive
      LEFT JOIN product_bundle_items l ON l.bundle_product_id = p.id
      LEFT JOIN products c ON c.id = l.component_product_id
      WHERE p.deleted_at IS NULL AND p.is_active = 1
        AND (p.product_type IN ('bundle', 'composite') OR (p.track_stock = 0 AND p.product_type <> 'service'))
        ${optional(['p.category_id = ?', q.categoryId])}
      GROUP BY p.id ORDER BY ingredients > 0, can_make NULLS LAST, p.name COLLATE NOCASE LIMIT ${q.limit}`,
    ).map(({ untaxed, ...row }) => ({
      ...row,
      cost_share: row.cost === null ? null : percent(row.cost, untaxed),
    })),

  // One row for each ingredient of a dish, with the cost of the quantity that a single dish takes.
  // An ingredient whose stock is not tracked has a stock of NULL, so that it is not mistaken for
  // one that has run out at 0.
  recipe_components: (ctx, q) =>
    select(
      ctx,
      sql`SELECT p.name, c.name AS ingredient, l.quantity, ${lookUp('units', 'c.unit_id', 'abbreviation')} AS unit,
        iif(c.track_stock, ${onHand('c.id', q)}, NULL) AS on_hand, ${INGREDIENT_COST} AS cost
      FROM product_bundle_items l JOIN products p ON p.id = l.bundle_product_id
      JOIN products c ON c.id = l.component_product_id
      WHERE p.deleted_at IS NULL ${optional(['p.id = ?', q.productId])}
      ORDER BY p.name COLLATE NOCASE, l.id LIMIT ${q.limit}`,
    ),

  /** Only paid orders count as sales. */
  waiter_performance: (ctx, q) =>
    select(
      ctx,
      sql`SELECT o.waiter_id AS user_id, COALESCE(${userName('o.waiter_id')}, 'Not recorded') AS waiter,
        COUNT(*) AS orders, TOTAL(o.guest_count) AS guests, TOTAL(o.subtotal) FILTER (WHERE o.status = 'closed') AS total,
        TOTAL(o.tip) AS tips, ROUND(AVG(${minutesBetween('o.sent_at', 'o.served_at')}), 1) AS serve_minutes
      FROM restaurant_orders o WHERE ${ordersOf(q)} AND ${SERVED} GROUP BY +o.waiter_id ORDER BY orders DESC, waiter`,
    ),

  // Tickets are chosen by their own creation time, not by when the order was opened, so `ordersOf`
  // does not fit here.
  kitchen_performance(ctx, q) {
    const preparing = minutesBetween('k.accepted_at', 'k.ready_at');
    // Minutes over the target, rounded as they are displayed: with a target of 15, 15.04 minutes
    // is on time and 17.2 is 2.2 over. A target of 0 means none and turns the result into NULL, so
    // such a ticket is neither on time nor late and the two counts may add up to less than all
    // tickets.
    const over = sql`ROUND(${preparing}, 1) - NULLIF(k.target_minutes, 0)`;
    // Grouping by the first column means by the station name as shown, so tickets that carry only
    // the text are put together with those whose station has that same name.
    return select(
      ctx,
      sql`SELECT COALESCE(${lookUp('stations', 'k.station_id')}, k.station) AS station, COUNT(*) AS tickets,
        ROUND(AVG(${minutesBetween('k.created_at', 'k.accepted_at')}), 1) AS wait_minutes,
        ROUND(AVG(${preparing}), 1) AS prep_minutes,
        COUNT(*) FILTER (WHERE ${over} <= 0) AS on_time, COUNT(*) FILTER (WHERE ${over} > 0) AS late
      FROM kitchen_tickets k JOIN restaurant_orders o ON o.id = k.order_id
      WHERE ${during('k.created_at', q)} AND o.status <> 'cancelled' ${optional(['o.branch_id = ?', q.branchId])} GROUP BY 1 ORDER BY tickets DESC`,
    );
  },
};

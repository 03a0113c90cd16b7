/** A purchase order is `o`, a line of it `l`. */

import { spentOn } from '../../purchasing/billedPrices.ts';
import { ordersWithPayments } from '../../purchasing/owedByOrder.ts';
import { percent, type ReportQueries, type RunParams, select, visibleTo } from '../query.ts';
import {
  categoryName,
  during,
  localDay,
  lookUp,
  onDays,
  optional,
  pinned,
  Sql,
  sql,
  userName,
} from '../sql.ts';
import { productFilters, soldLines } from './conditions.ts';

/**
 * Works for whatever is called `o` and has a `supplier_id`; orders, returns and payments are all
 * read under that alias.
 */
const SUPPLIER = sql`${lookUp('suppliers', 'o.supplier_id')} AS supplier_name`;
const ORDER = sql`o.id AS purchase_order_id, o.order_date, o.po_number, ${SUPPLIER}`;
const LINE = sql`l.name, l.quantity, l.received_quantity, l.unit_cost, l.line_total`;
/**
 * The id settles the order within one day, so that the limit cuts at a definite place.
 */
const NEWEST_FIRST = sql`o.order_date DESC, o.id DESC`;

/**
 * Stands directly after FROM, and has to supply its rows as `o`, with a `paid` column beside those
 * of the order.
 */
const ORDERS = new Sql(ordersWithPayments());
/**
 * Bound to the aliases `l` for a receipt's line and `g` for the receipt, so a query using it has
 * to name them so.
 */
const SPENT = new Sql(spentOn('l', 'g'));

/**
 * Whatever is read as `o` needs all four of these columns. That is why the discounts in
 * `taxedPurchases` are given a `warehouse_id` of NULL, which also means that a warehouse filter
 * leaves them out.
 */
function documentFilters(q: RunParams): Sql {
  return optional(
    ['o.branch_id = ?', q.branchId],
    ['o.user_id = ?', q.userId],
    ['o.supplier_id = ?', q.supplierId],
    ['o.warehouse_id = ?', q.warehouseId],
  );
}

/**
 * Deleted and cancelled orders do not count, and the day is that of the order, not of its receipt.
 */
function ordersOf(q: RunParams): Sql {
  return sql`${onDays('o.order_date', q)} AND o.deleted_at IS NULL AND o.status <> 'cancelled' ${documentFilters(q)}`;
}

/**
 * Contains both the tables and the WHERE, so a caller puts it right after FROM and can add only
 * what may follow a condition. Cancelled orders and the product filters are part of the period
 * condition, while the user filter also holds for an order picked by its id.
 */
function orderedLines(q: RunParams): Sql {
  const ofPeriod = sql`${ordersOf(q)} ${productFilters('l.product_id', q)}`;
  return sql`purchase_orders o CROSS JOIN purchase_order_items l ON l.purchase_order_id = o.id
    WHERE ${pinned('o.id = ?', q.purchaseOrderId, ofPeriod)} ${optional(['o.user_id = ?', q.userId])}`;
}

/** What was received and, below 0, what went back or was waived, on the days on which the ledger has their tax. */
function taxedPurchases(q: RunParams): Sql {
  // Takes the tax out of an amount that includes it: 1150 at 15 percent is 1000 without tax, which
  // leaves 150.
  const tax = sql`i.line_total - ROUND(i.line_total * 100 / (100 + i.tax_rate))`;
  // Here `i` is an entry of a JSON object whose key is the rate and whose value is the amount
  // waived, tax included. The key arrives as text, and the cast makes the sum run in floating
  // point: 1150 under the key 15 gives 1150 * 15 / 115 = 150.
  const taxWaived = sql`ROUND(i.value * CAST(i.key AS REAL) / (100 + i.key))`;
  // UNION ALL matches columns by position and takes their names from the first part, so all three
  // parts must list them alike. Receipts count as positive. For a return of 1150 with 150 tax, the
  // taxable amount is 150 - 1150 = -1000 and the tax -150, and waived discounts work the same way.
  // A discount takes its day from the payment's journal entry, and counts only if that entry has a
  // line posted as 2100.
  return sql`(
    SELECT o.id AS purchase_order_id, ${localDay('g.created_at', q)} AS order_date, o.po_number, ${SUPPLIER}, l.name,
      COALESCE(i.tax_rate, l.tax_rate) AS tax_rate, i.line_total - i.tax_amount AS taxable, i.tax_amount AS tax
    FROM goods_receipts g CROSS JOIN purchase_orders o ON o.id = g.purchase_order_id
    CROSS JOIN goods_receipt_items i ON i.goods_receipt_id = g.id
    CROSS JOIN purchase_order_items l ON l.id = i.purchase_order_item_id
    WHERE ${during('g.created_at', q)} AND g.deleted_at IS NULL ${documentFilters(q)}
    UNION ALL
    SELECT o.purchase_order_id, ${localDay('o.created_at', q)},
      ${lookUp('purchase_orders', 'o.purchase_order_id', 'po_number')}, ${SUPPLIER}, i.name,
      i.tax_rate, ${tax} - i.line_total, -(${tax})
    FROM supplier_returns o CROSS JOIN supplier_return_items i ON i.return_id = o.id
    WHERE ${during('o.created_at', q)} AND o.deleted_at IS NULL ${documentFilters(q)}
    UNION ALL
    SELECT o.purchase_order_id, o.entry_date,
      ${lookUp('purchase_orders', 'o.purchase_order_id', 'po_number')}, ${SUPPLIER}, 'Discount',
      CAST(i.key AS REAL), ${taxWaived} - i.value, -${taxWaived}
    FROM (SELECT p.*, NULL AS warehouse_id, e.entry_date FROM supplier_payments p CROSS JOIN journal_entries e
      ON e.reference_type = 'supplier_payment' AND e.reference_id = p.id
      WHERE p.discount <> 0 AND EXISTS (SELECT 1 FROM journal_lines WHERE entry_id = e.id AND posted_as = '2100')
    ) o CROSS JOIN json_each(o.discount_by_rate) i
    WHERE ${onDays('o.entry_date', q)} ${documentFilters(q)}
  )`;
}

/** A cheque was a payment when it was written, and on the day on which it bounces or is cancelled it is one no more. */
const PAYMENTS = sql`(
  SELECT id, supplier_id, purchase_order_id, created_at, payment_method_id, amount, withholding, discount,
    reference, note, user_id
  FROM supplier_payments
  UNION ALL
  SELECT p.id, p.supplier_id, p.purchase_order_id, COALESCE(c.bounced_at, c.cancelled_at), p.payment_method_id, -c.amount,
    0, 0, p.reference, COALESCE(c.bounce_reason, c.cancel_reason), p.user_id
  FROM cheques c JOIN supplier_payments p ON p.id = c.payment_id
  WHERE c.direction = 'issued' AND c.purpose = 'account' AND c.status IN ('bounced', 'cancelled')
)`;

export const purchasingQueries: ReportQueries = {
  purchases: (ctx, q) =>
    select(
      ctx,
      sql`SELECT ${ORDER}, o.status, o.tax_total AS tax, o.total, o.paid,
        ${userName('o.user_id')} AS raised_by
      FROM ${ORDERS} WHERE ${ordersOf(q)} ORDER BY ${NEWEST_FIRST} LIMIT ${q.limit}`,
    ),

  // The unary plus keeps SQLite from choosing an index on the supplier for the grouping, which
  // leaves the conditions on the order to decide how it is read. No limit applies, so every
  // supplier with an order in the period is listed.
  purchases_by_supplier: (ctx, q) =>
    select(
      ctx,
      sql`SELECT o.supplier_id, ${SUPPLIER}, COUNT(*) AS orders, SUM(o.total) AS total,
        SUM(o.paid) AS paid, MAX(o.order_date) AS last_order
      FROM ${ORDERS} WHERE ${ordersOf(q)} GROUP BY +o.supplier_id ORDER BY total DESC`,
    ),

  // A variant's own SKU is preferred, and the product's is used when that one is empty or missing.
  // Outstanding is what was ordered less what came, 10 - 7.5 = 2.5, but an order marked as
  // received has nothing outstanding even if less arrived.
  product_purchases: (ctx, q) =>
    select(
      ctx,
      sql`SELECT ${ORDER}, ${LINE}, l.product_id, ${lookUp('products', 'l.product_id', 'uuid')} AS product_uuid,
        COALESCE(NULLIF(${lookUp('product_variants', 'l.variant_id', 'sku')}, ''), ${lookUp('products', 'l.product_id', 'sku')}) AS sku,
        ${categoryName(lookUp('products', 'l.product_id', 'category_id').text)} AS category, l.tax_rate,
        iif(o.status = 'received', 0, ROUND(l.quantity - l.received_quantity, 6)) AS outstanding, o.status,
        ${lookUp('warehouses', 'o.warehouse_id')} AS warehouse_name, ${userName('o.user_id')} AS raised_by
      FROM ${orderedLines(q)} ORDER BY ${NEWEST_FIRST}, l.id LIMIT ${q.limit}`,
    ),

  // The previous cost comes from the latest earlier order with the same supplier, product and
  // variant, which may lie before the period. `IS` is needed for the variant because NULL = NULL
  // is not true in SQL, and products without variants would find nothing. Comparing date and
  // creation time as a pair also orders two purchases of the same day. Lines that cost 0 are
  // passed over, and without an earlier cost the change is null.
  purchase_lines: (ctx, q) =>
    select<{ unit_cost: number; previous_cost: number | null }>(
      ctx,
      sql`SELECT ${ORDER}, ${LINE},
        (SELECT e.unit_cost FROM purchase_order_items e CROSS JOIN purchase_orders b ON b.id = e.purchase_order_id
         WHERE e.product_id = l.product_id AND e.variant_id IS l.variant_id AND b.supplier_id = o.supplier_id
           AND e.unit_cost > 0 AND (b.order_date, b.created_at) < (o.order_date, o.created_at)
           AND b.deleted_at IS NULL AND b.status <> 'cancelled'
           AND ${visibleTo(ctx, 'purchase', 'b.user_id')}
         ORDER BY b.order_date DESC, b.created_at DESC LIMIT 1) AS previous_cost
      FROM ${orderedLines(q)} ORDER BY ${NEWEST_FIRST}, l.id LIMIT ${q.limit}`,
    ).map((row) => ({
      ...row,
      change_percent: row.previous_cost
        ? percent(row.unit_cost - row.previous_cost, row.previous_cost)
        : null,
    })),

  // Receipts, supplier returns and sales are stacked with 0 in the columns that are not theirs,
  // then added up by product: 10 received, 2 sent back and 5 sold leave a net quantity of 3.
  // Returns marked `corrects_prices` are left out here, although the purchase tax counts them. The
  // limit is applied before the names are looked up, and the outer query sorts again because a
  // subquery's order is not guaranteed to last.
  purchase_sale: (ctx, q) =>
    select(
      ctx,
      sql`SELECT ${lookUp('products', 'moved.product_id')} AS name, bought, spent, sold, revenue,
        ROUND(bought - sold, 6) AS net_quantity
      FROM (
        SELECT product_id, ROUND(SUM(bought), 6) AS bought, SUM(spent) AS spent, ROUND(SUM(sold), 6) AS sold,
          SUM(revenue) AS revenue
        FROM (
          SELECT l.product_id, l.quantity AS bought, ROUND(${SPENT}) AS spent, 0 AS sold, 0 AS revenue
          FROM goods_receipts g CROSS JOIN purchase_orders o ON o.id = g.purchase_order_id
          CROSS JOIN goods_receipt_items l ON l.goods_receipt_id = g.id
          WHERE ${onDays(`COALESCE(g.received_on, ${localDay('g.created_at', q).text})`, q)} AND g.deleted_at IS NULL
            AND ${visibleTo(ctx, 'purchase', 'o.user_id')} ${documentFilters(q)} ${productFilters('l.product_id', q)}
          UNION ALL SELECT l.product_id, -l.quantity, -ROUND(l.line_total * 100 / (100 + l.tax_rate)), 0, 0
          FROM supplier_returns o CROSS JOIN supplier_return_items l ON l.return_id = o.id
          WHERE ${during('o.created_at', q)} AND o.deleted_at IS NULL AND NOT o.corrects_prices
            AND ${visibleTo(ctx, 'purchase', 'o.user_id')} ${documentFilters(q)} ${productFilters('l.product_id', q)}
          UNION ALL SELECT i.product_id, 0, 0, i.quantity, i.line_total
          FROM ${soldLines(q)} AND i.product_id IS NOT NULL AND ${visibleTo(ctx, 'sale', '+s.user_id')}
        ) GROUP BY product_id ORDER BY SUM(spent) + SUM(revenue) DESC LIMIT ${q.limit}
      ) moved ORDER BY spent + revenue DESC`,
    ),

  // An amount of 1000 with 50 withheld and 20 discount means 930 paid out. The row for a bounced
  // or cancelled cheque has a negative amount and neither of the other two, so it lowers the sum
  // by the cheque alone. `documentFilters` cannot be used, as these rows have no branch or
  // warehouse.
  supplier_payments: (ctx, q) =>
    select(
      ctx,
      sql`SELECT o.supplier_id, o.purchase_order_id, o.created_at, ${SUPPLIER},
        ${lookUp('purchase_orders', 'o.purchase_order_id', 'po_number')} AS po_number,
        COALESCE(${lookUp('payment_methods', 'o.payment_method_id')}, 'Not recorded') AS method, o.amount,
        o.withholding, o.discount, o.amount - o.withholding - o.discount AS paid_out, o.reference, o.note, ${userName('o.user_id')} AS user_name
      FROM ${PAYMENTS} o WHERE ${during('o.created_at', q)} ${optional(
        ['o.user_id = ?', q.userId],
        ['o.supplier_id = ?', q.supplierId],
        ['o.payment_method_id = ?', q.paymentMethodId],
      )} ORDER BY o.created_at DESC, o.id DESC LIMIT ${q.limit}`,
    ),

  supplier_returns: (ctx, q) =>
    select(
      ctx,
      sql`SELECT o.created_at, o.return_no, ${SUPPLIER},
        ${lookUp('purchase_orders', 'o.purchase_order_id', 'po_number')} AS po_number, o.reason, o.tax_total AS tax,
        o.total, ${userName('o.user_id')} AS user_name
      FROM supplier_returns o
      WHERE ${during('o.created_at', q)} AND o.deleted_at IS NULL AND NOT o.corrects_prices ${documentFilters(q)}
      ORDER BY o.id DESC LIMIT ${q.limit}`,
    ),

  // Returns and waived discounts are negative in the source, so each rate shows the net, which
  // falls below 0 when more went back than came in.
  purchase_tax: (ctx, q) =>
    select(
      ctx,
      sql`SELECT tax_rate, SUM(taxable) AS taxable, SUM(tax) AS tax
      FROM ${taxedPurchases(q)} GROUP BY tax_rate ORDER BY tax_rate DESC`,
    ),

  // `WHERE TRUE` is there because the optional filter begins with AND and needs a condition before
  // it.
  purchase_tax_lines: (ctx, q) =>
    select(
      ctx,
      sql`SELECT * FROM ${taxedPurchases(q)} WHERE TRUE ${optional(['tax_rate = ?', q.taxRate])}
      ORDER BY order_date DESC, purchase_order_id DESC LIMIT ${q.limit}`,
    ),
};

/** What was given back or given away: returns, voids and discounts. */

import { percent, type ReportQueries, select } from '../query.ts';
import {
  CASHIER,
  CASHIER_NAME,
  customerName,
  during,
  FULL_PRICE,
  lookUp,
  REFUNDER,
  REFUNDER_NAME,
  Sql,
  sql,
  userName,
} from '../sql.ts';
import {
  countedReturns,
  countedSales,
  NEWEST_SALE_FIRST,
  saleFilters,
  soldLines,
  VOIDED_AT,
} from './conditions.ts';

export const reversalQueries: ReportQueries = {
  // A refund of 500 shows 200 if only 200 was paid out, 0 and no method if the payout was 0, and
  // the full 500 if no payout was recorded. The left join keeps returns that have no sale.
  sales_returns: (ctx, q) =>
    select(
      ctx,
      sql`SELECT r.id AS return_id, r.created_at, r.return_no, s.receipt_no,
        ${customerName('s.customer_id')} AS customer, r.reason, ${REFUNDER_NAME} AS user_name,
        -- What only lowers a debt is paid by no method.
        iif(r.payout = 0, NULL, ${lookUp('payment_methods', 'r.refund_method_id')}) AS method, r.refund_total,
        COALESCE(r.payout, r.refund_total) AS payout
      FROM sale_returns r LEFT JOIN sales s ON s.id = r.sale_id
      WHERE ${countedReturns(q)} ORDER BY r.created_at DESC, r.id DESC LIMIT ${q.limit}`,
    ),

  // The name on the sale's line comes first, so the return reads as the receipt did; the product's
  // name stands in where there is no such line.
  return_lines: (ctx, q) =>
    select(
      ctx,
      sql`SELECT r.created_at, r.return_no,
        COALESCE(${lookUp('sale_items', 'l.sale_item_id')}, ${lookUp('products', 'l.product_id')}) AS name,
        l.quantity, l.amount, iif(r.restock, 'Yes', 'No') AS restocked
      FROM sale_returns r CROSS JOIN sale_return_items l ON l.return_id = r.id
      WHERE ${countedReturns(q)} ORDER BY r.created_at DESC, l.id LIMIT ${q.limit}`,
    ),

  // Returns without a known user have a NULL id, which SQL groups together, so they share one row.
  refunds_by_user: (ctx, q) =>
    select(
      ctx,
      sql`SELECT ${REFUNDER} AS user_id, COALESCE(${REFUNDER_NAME}, 'Not recorded') AS user_name,
        COUNT(*) AS refunds, SUM(r.refund_total) AS refund_total, MAX(r.refund_total) AS largest
      FROM sale_returns r WHERE ${countedReturns(q)} GROUP BY 1 ORDER BY refund_total DESC`,
    ),

  /** A void counts on the day it was made, not on the day of its sale. */
  voided_sales: (ctx, q) =>
    select(
      ctx,
      sql`SELECT s.id AS sale_id, ${new Sql(VOIDED_AT)} AS voided_at, s.receipt_no,
        ${CASHIER_NAME} AS cashier, ${userName('s.voided_by')} AS voided_by, s.void_reason AS reason,
        s.total, s.created_at
      FROM sales s WHERE s.status = 'voided' AND ${during(VOIDED_AT, q)} ${saleFilters(q)}
      ORDER BY 2 DESC LIMIT ${q.limit}`,
    ),

  // A comparison yields 1 or 0 in SQLite, so summing it counts the discounted sales. The rate is
  // measured against all the cashier's counted sales, discounted or not: 150 off one of three
  // sales of 1000 is 150 out of 3000. Cashiers who gave no discount are dropped by the HAVING.
  discounts_given: (ctx, q) =>
    select<{ discount: number; subtotal: number }>(
      ctx,
      sql`SELECT ${CASHIER} AS user_id,
        COALESCE(${CASHIER_NAME}, 'Not recorded') AS cashier, SUM(s.discount_total > 0) AS discounted,
        TOTAL(${FULL_PRICE}) AS subtotal, SUM(s.discount_total) AS discount
      FROM sales s WHERE ${countedSales(q)} GROUP BY 1 HAVING discount > 0 ORDER BY discount DESC`,
    ).map((row) => ({ ...row, discount_rate: percent(row.discount, row.subtotal) })),

  // Lines marked `is_comp` are listed even with a discount of 0. The reason is the line's own if
  // it is not empty, then the promotion's name, then the sale's reason, and the approver likewise
  // is the line's before the sale's. The extra condition can follow directly, because `soldLines`
  // already ends inside a WHERE.
  discount_lines: (ctx, q) =>
    select(
      ctx,
      sql`SELECT s.id AS sale_id, s.created_at, s.receipt_no, i.name, i.quantity,
        i.discount_amount AS discount, i.line_total,
        COALESCE(NULLIF(i.discount_reason, ''), ${lookUp('promotions', 'i.promotion_id')}, s.discount_reason) AS reason,
        ${userName('COALESCE(i.approved_by, s.discount_approved_by)')} AS approved_by
      FROM ${soldLines(q)} AND (i.discount_amount > 0 OR i.is_comp = 1)
      ORDER BY ${NEWEST_SALE_FIRST}, i.id LIMIT ${q.limit}`,
    ),
};

/*
 * Sums up sales by day, hour, cashier, payment method, customer and customer group, or lists them
 * one by one. Each query picks its sales through `countedSales`, so reports run with the same
 * filters rest on the same sales and can be compared. The work is done in SQL, except for the
 * payment shares, which need the total of the finished rows.
 */
import { percent, type ReportQueries, select, sum } from '../query.ts';
import { CASHIER, CASHIER_NAME, customerName, lookUp, optional, PAYMENTS_MADE, sql } from '../sql.ts';
import { countedSales, NEWEST_SALE_FIRST, saleHour } from './conditions.ts';

/**
 * The total includes tax, so tax comes off along with the cost: 1150 - 150 - 600 = 400.
 */
const PROFIT = sql`s.total - s.tax_total - s.cost_total`;
const SUMS = sql`COUNT(*) AS transactions, ROUND(AVG(s.total)) AS average`;

export const salesQueries: ReportQueries = {
  // A day without sales has no row, so whoever draws a series has to fill the gaps.
  sales_daily: (ctx, q) =>
    select(
      ctx,
      sql`SELECT s.sale_date AS date, ${SUMS}, SUM(s.total) AS gross, SUM(s.discount_total) AS discount,
        SUM(s.tax_total) AS tax, SUM(s.cost_total) AS cost, SUM(${PROFIT}) AS profit
      FROM sales s WHERE ${countedSales(q)} GROUP BY s.sale_date ORDER BY s.sale_date`,
    ),

  sales_hourly: (ctx, q) =>
    select(
      ctx,
      sql`SELECT ${saleHour(q)} AS hour, ${SUMS}, SUM(s.total) AS net
      FROM sales s WHERE ${countedSales(q)} GROUP BY 1 ORDER BY 1`,
    ),

  // A sale paid in two ways names both methods, separated by a comma, and payments of 0 or below
  // are not named.
  sales_list: (ctx, q) =>
    select(
      ctx,
      sql`SELECT s.id AS sale_id, s.created_at, s.receipt_no, ${customerName('s.customer_id')} AS customer,
        ${CASHIER_NAME} AS cashier, s.status, s.discount_total AS discount, s.tax_total AS tax, s.total,
        s.balance_due, ${PROFIT} AS profit,
        (SELECT group_concat(m.name, ', ') FROM sale_payments p JOIN payment_methods m ON m.id = p.payment_method_id
         WHERE p.sale_id = s.id AND p.amount > 0) AS methods
      FROM sales s WHERE ${countedSales(q)} ORDER BY ${NEWEST_SALE_FIRST} LIMIT ${q.limit}`,
    ),

  sales_by_cashier: (ctx, q) =>
    select(
      ctx,
      sql`SELECT ${CASHIER} AS user_id, COALESCE(${CASHIER_NAME}, 'Not recorded') AS cashier, ${SUMS},
        SUM(s.total) AS net, SUM(s.discount_total) AS discount, SUM(${PROFIT}) AS profit
      FROM sales s WHERE ${countedSales(q)} GROUP BY 1 ORDER BY net DESC`,
    ),

  // A sale paid by two methods adds to both rows, each with its own part of the money.
  sales_by_payment(ctx, q) {
    const rows = select<{ amount: number }>(
      ctx,
      sql`SELECT p.payment_method_id,
        ${lookUp('payment_methods', 'p.payment_method_id')} AS method, ${PAYMENTS_MADE} AS count,
        SUM(p.amount) AS amount
      FROM sales s CROSS JOIN sale_payments p ON p.sale_id = s.id
      WHERE ${countedSales(q)} ${optional(['+p.payment_method_id = ?', q.paymentMethodId])}
      GROUP BY p.payment_method_id ORDER BY amount DESC`,
    );
    // The total covers only the rows found, so with a filter on one method that method has the
    // whole share.
    const total = sum(rows, 'amount');
    return rows.map((row) => ({ ...row, share: percent(row.amount, total) }));
  },

  // The limit is applied before names are looked up, so that this is done only for the customers
  // kept. Sales without a customer form one group of their own.
  sales_by_customer: (ctx, q) =>
    select(
      ctx,
      sql`SELECT best.*, ${customerName('best.customer_id')} AS customer FROM (
        SELECT s.customer_id, ${SUMS}, SUM(s.total) AS net, SUM(s.balance_due) AS balance_due,
          SUM(${PROFIT}) AS profit, MAX(s.sale_date) AS last_sale
        FROM sales s WHERE ${countedSales(q)} GROUP BY +s.customer_id ORDER BY net DESC LIMIT ${q.limit}
      ) best ORDER BY net DESC`,
    ),

  // The left join keeps sales without a customer, and they fall under 'No group' together with
  // customers who belong to none.
  sales_by_customer_group: (ctx, q) =>
    select(
      ctx,
      sql`SELECT c.customer_group_id,
        COALESCE(${lookUp('customer_groups', 'c.customer_group_id')}, 'No group') AS customer_group, ${SUMS},
        SUM(s.total) AS net, SUM(${PROFIT}) AS profit
      FROM sales s LEFT JOIN customers c ON c.id = s.customer_id
      WHERE ${countedSales(q)} GROUP BY c.customer_group_id ORDER BY net DESC`,
    ),
};

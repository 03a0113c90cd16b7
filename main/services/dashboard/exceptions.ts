/*
 * Gathers what each person sold, voided, refunded, discounted and approved in a period, with one
 * query. Four subqueries count per user and are joined to the users, to which id 0 is added for
 * the online store. Afterwards the discount rate is worked out from the full price, which serves
 * that alone and isn't returned.
 */
import { ONLINE_STORE } from '../../../shared/reports/seller.ts';
import type { ServiceContext } from '../../context.ts';
import { periodOf } from '../reports/businessFigures.ts';
import { percent, select, visibleTo } from '../reports/query.ts';
import type { Days } from '../reports/records.ts';
import { CASHIER, during, FULL_PRICE, REFUNDER, sql } from '../reports/sql.ts';
import { clockDays } from '../settings/clock.ts';
import type { ExceptionRow } from './records.ts';

/** Voids, refunds, discounts and approvals for each person, worst first. Who sees only their own sales gets their own row. */
export function exceptionsByEmployee(ctx: ServiceContext, range?: Partial<Days>): ExceptionRow[] {
  const period = clockDays(ctx, periodOf(ctx, range));
  // A void counts by the time it was voided, or by the sale's own time where that is missing, and
  // is kept out of sold. The left joins keep a person found in just one of the four groups, and
  // the COALESCE drops whoever is in none. The combined value of voids and refunds sets the order,
  // then discounts, and the user id breaks ties.
  const rows = select<Omit<ExceptionRow, 'discount_rate'> & { full_price: number }>(
    ctx,
    sql`WITH sold AS (
      SELECT ${CASHIER} AS user_id, COUNT(*) AS count, TOTAL(total) AS value, TOTAL(${FULL_PRICE}) AS full_price,
        COUNT(*) FILTER (WHERE discount_total > 0) AS discounts, TOTAL(discount_total) AS discount_value
      FROM sales s WHERE ${during('created_at', period)} AND status <> 'voided' GROUP BY 1
    ), voided AS (
      SELECT ${CASHIER} AS user_id, COUNT(*) AS count, TOTAL(total) AS value FROM sales s
      WHERE status = 'voided' AND ${during('COALESCE(voided_at, created_at)', period)} GROUP BY 1
    ), refunded AS (
      SELECT ${REFUNDER} AS user_id, COUNT(*) AS count, TOTAL(refund_total) AS value FROM sale_returns r
      WHERE ${during('created_at', period)} GROUP BY 1
    ), approved AS (
      SELECT after_json ->> 'by' AS user_id, COUNT(*) AS count FROM audit_logs
      WHERE action = 'auth.authorized' AND ${during('created_at', period)} GROUP BY 1
    )
    SELECT u.id AS user_id, u.full_name AS name, IFNULL(s.count, 0) AS sales, IFNULL(s.value, 0) AS takings,
      IFNULL(v.count, 0) AS voids, IFNULL(v.value, 0) AS void_value,
      IFNULL(r.count, 0) AS refunds, IFNULL(r.value, 0) AS refund_value,
      IFNULL(s.discounts, 0) AS discounts, IFNULL(s.discount_value, 0) AS discount_value,
      IFNULL(s.full_price, 0) AS full_price, IFNULL(a.count, 0) AS approvals_given
    FROM (SELECT id, full_name FROM users UNION ALL SELECT 0, ${ONLINE_STORE}) u LEFT JOIN sold s ON s.user_id = u.id LEFT JOIN voided v ON v.user_id = u.id
      LEFT JOIN refunded r ON r.user_id = u.id LEFT JOIN approved a ON a.user_id = u.id
    WHERE COALESCE(s.count, v.count, r.count, a.count) > 0 AND ${visibleTo(ctx, 'sale', 'u.id')}
    ORDER BY IFNULL(v.value, 0) + IFNULL(r.value, 0) DESC, IFNULL(s.discount_value, 0) DESC, u.id`,
  );
  // A discount of 200 on a full price of 3000 gives 6.7.
  return rows.map(({ full_price, ...row }) => ({
    ...row,
    discount_rate: percent(row.discount_value, full_price),
  }));
}

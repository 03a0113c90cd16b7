import { msg } from '../../../shared/i18n/descriptor.ts';
import { percentOf } from '../../../shared/money.ts';
import type { ServiceContext } from '../../context.ts';
import { updateRow } from '../../db/rows.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import { audit } from '../audit/audit.ts';
import { beginningOf, endOf } from '../settings/clock.ts';
import type { CommissionRow, StaffPeriod } from './records.ts';

/** `rate` is a percentage; 0 means no commission. */
export function setCommissionRate(ctx: ServiceContext, userId: number, rate: number): void {
  requireUser(ctx);
  if (!(rate >= 0 && rate <= 100)) throw invalid(msg('errors.staff.commission_percentage_between_0_100'));
  ctx.db.transaction(() => {
    const found = updateRow(ctx, 'users', userId, { commission_rate: rate }) > 0;
    if (!found) throw notFound(msg('errors.missing.user'));
    audit(ctx, 'staff.commission_set', 'user', userId, undefined, { rate });
  });
}

/** Of sales `s` that a person made. Those of the online store only name whoever connected it. */
export const SOLD_IN_PERSON = `s.source IS NOT 'woocommerce'`;

/** Everybody with a commission. A refund counts against the seller in the period of the refund, not of the sale. */
export function commissionReport(ctx: ServiceContext, { from, to }: StaffPeriod): CommissionRow[] {
  return ctx.db
    .prepare<Omit<CommissionRow, 'base' | 'commission'>>(
      `WITH sold AS (
         SELECT user_id, SUM(total - tax_total) AS amount FROM sales s
         WHERE sale_date BETWEEN ? AND ? AND status <> 'voided' AND ${SOLD_IN_PERSON}
         GROUP BY +user_id -- the plus keeps SQLite on the date index, instead of reading all sales by seller
       ), refunded AS (
         SELECT s.user_id, SUM(r.refund_total) AS amount
         FROM sale_returns r CROSS JOIN sales s ON s.id = r.sale_id
         WHERE r.created_at >= ? AND r.created_at < ? AND ${SOLD_IN_PERSON}
         GROUP BY s.user_id
       )
       SELECT u.id AS user_id, u.full_name, u.commission_rate,
         COALESCE(sold.amount, 0) AS sold, COALESCE(refunded.amount, 0) AS refunded
       FROM users u
       LEFT JOIN sold ON sold.user_id = u.id
       LEFT JOIN refunded ON refunded.user_id = u.id
       WHERE u.deleted_at IS NULL AND u.commission_rate > 0
       ORDER BY u.full_name COLLATE NOCASE, u.id`,
    )
    .all(from, to, beginningOf(ctx, from), endOf(ctx, to))
    .map((row) => {
      const base = Math.max(0, row.sold - row.refunded);
      return { ...row, base, commission: percentOf(base, row.commission_rate) };
    });
}

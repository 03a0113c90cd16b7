import { msg } from '../../../shared/i18n/descriptor.ts';
import { percentOf } from '../../../shared/money.ts';
import type { ServiceContext } from '../../context.ts';
import { backOnce } from '../../db/documentSums.ts';
import { updateRow } from '../../db/rows.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import { audit } from '../audit/audit.ts';
import { beginningOf, endOf } from '../settings/clock.ts';
import { notePayChange } from './payChanges.ts';
import type { CommissionRow, SoldByPerson, StaffPeriod } from './records.ts';

/** `rate` is a percentage; 0 means no commission. */
export function setCommissionRate(ctx: ServiceContext, userId: number, rate: number): void {
  requireUser(ctx);
  if (!(rate >= 0 && rate <= 100)) throw invalid(msg('errors.staff.commission_percentage_between_0_100'));
  ctx.db.transaction(() => {
    const set = () => updateRow(ctx, 'users', userId, { commission_rate: rate });
    const found = notePayChange(ctx, userId, set) > 0;
    if (!found) throw notFound(msg('errors.missing.user'));
    audit(ctx, 'staff.commission_set', 'user', userId, undefined, { rate });
  });
}

/** Whoever the line `i` of the sale `s` is credited to, such as the stylist of a booking. Otherwise it's who took the money. */
const SELLER = `iif(i.source_kind = 'atelier_order',
  (SELECT sales_rep_id FROM atelier_orders WHERE uuid = i.source_uuid), COALESCE(i.staff_user_id, s.user_id))`;

/**
 * What each person sold in the period, and what of that came back in it, both without tax. A bespoke order counts for its
 * sales representative, without the fees for storage and delivery. Online sales only name who connected the store.
 */
export function soldByPerson(ctx: ServiceContext, { from, to }: StaffPeriod): SoldByPerson[] {
  const counted = `s.source IS NOT 'woocommerce' AND COALESCE(i.sku, '') NOT IN ('ATL-STORAGE', 'ATL-DELIVERY')`;
  return ctx.db
    .prepare<SoldByPerson>(
      `SELECT user_id, SUM(sold) AS sold, ROUND(TOTAL(refunded)) AS refunded FROM (
         SELECT ${SELLER} AS user_id, i.line_total - i.tax_amount AS sold, 0 AS refunded
         FROM sales s CROSS JOIN sale_items i ON i.sale_id = s.id
         WHERE s.sale_date BETWEEN ? AND ? AND s.status <> 'voided' AND ${counted}
         UNION ALL SELECT ${SELLER}, 0, (${backOnce('amount', 'line_total')}) * (1 - 1.0 * i.tax_amount / NULLIF(i.line_total, 0))
         FROM sale_returns r CROSS JOIN sale_return_items l ON l.return_id = r.id
         CROSS JOIN sale_items i ON i.id = l.sale_item_id CROSS JOIN sales s ON s.id = i.sale_id
         WHERE r.created_at >= ? AND r.created_at < ? AND ${counted}
       ) GROUP BY user_id`,
    )
    .all(from, to, beginningOf(ctx, from), endOf(ctx, to));
}

/** Everybody with a commission. A refund counts against the seller in the period of the refund, not of the sale. */
export function commissionReport(ctx: ServiceContext, period: StaffPeriod): CommissionRow[] {
  const sales = new Map(soldByPerson(ctx, period).map((row) => [row.user_id, row]));
  return ctx.db
    .prepare<Pick<CommissionRow, 'user_id' | 'full_name' | 'commission_rate'>>(
      `SELECT id AS user_id, full_name, commission_rate FROM users
       WHERE deleted_at IS NULL AND commission_rate > 0 ORDER BY full_name COLLATE NOCASE, id`,
    )
    .all()
    .map((person) => {
      const { sold = 0, refunded = 0 } = sales.get(person.user_id) ?? {};
      const base = Math.max(0, sold - refunded);
      return { ...person, sold, refunded, base, commission: percentOf(base, person.commission_rate) };
    });
}

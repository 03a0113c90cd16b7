/*
 * Gathers the pharmacy's warnings with two queries: batches in stock up to the horizon, later
 * split into expired and expiring, and restricted medicines at or below their reorder level.
 */
import { addDays, daysBetween } from '../../../shared/days.ts';
import { horizonDays } from '../../../shared/pharmacy/horizon.ts';
import type { ServiceContext } from '../../context.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { IN_USE } from '../inventory/batches.ts';
import { GOODS_NAME } from '../inventory/goods.ts';
import { today } from '../settings/clock.ts';
import type { DatedBatch, LowMedicine, PharmacyAlerts } from './records.ts';

/** Over every warehouse: what has expired, what soon will, and the restricted medicines that are running low. */
export function alerts(
  ctx: ServiceContext,
  { withinDays }: ChannelData<'pharmacy.alerts'> = {},
): PharmacyAlerts {
  const horizon_days = horizonDays(withinDays);
  const day = today(ctx);
  // One query serves both lists, as it has an upper date but no lower one. Comparing with the
  // empty text leaves out batches without an expiry date, null ones included.
  const batches = ctx.db
    .prepare<Omit<DatedBatch, 'days_left'>>(
      `SELECT b.id, b.batch_no, b.quantity, b.expiry_date, b.created_at, b.product_id, ${GOODS_NAME} AS product_name
       FROM product_batches b CROSS JOIN products p ON p.id = b.product_id
       LEFT JOIN product_variants v ON v.id = b.variant_id
       WHERE b.quantity > 0 AND ${IN_USE} AND b.expiry_date > '' AND b.expiry_date <= ?
       ORDER BY b.expiry_date, b.id`,
    )
    .all(addDays(day, horizon_days))
    .map((batch) => ({
      ...batch,
      days_left: batch.expiry_date < day ? null : daysBetween(day, batch.expiry_date),
    }));
  // TOTAL gives 0 where a medicine has no stock rows, while SUM would give null and drop it from
  // the list. At a reorder level of 10, a quantity of 10 is listed and 11 is not.
  const restricted_low = ctx.db
    .prepare<LowMedicine>(
      `SELECT id, name, reorder_level,
         (SELECT ROUND(TOTAL(l.quantity), 6) FROM inventory_levels l WHERE l.product_id = p.id) AS quantity
       FROM products p INDEXED BY idx_products_restricted
       WHERE is_restricted = 1 AND deleted_at IS NULL AND is_active = 1 AND track_stock = 1
         AND reorder_level > 0 AND quantity <= reorder_level
       ORDER BY quantity, name`,
    )
    .all();
  // A batch that expires today has 0 days left and counts as expiring, so the split must test for
  // null and not for a falsy value.
  return {
    horizon_days,
    today: day,
    expired: batches.filter(({ days_left }) => days_left === null),
    expiring: batches.filter(({ days_left }) => days_left !== null),
    restricted_low,
  };
}

import { lastDayServed, makesForTheDay } from '../../../shared/fashion/preorders.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { EXPIRED_IN_LEVEL } from '../inventory/sellable.ts';
import { today } from '../settings/clock.ts';
import { getSettings } from '../settings/settings.ts';
import { OPEN_BATCH } from './batches.ts';
import type { OrderedAhead } from './records.ts';

/** Goods in stock, or in a batch that is due on that day. */
type Supply = { product_id: number; variant_id: number; day: string; quantity: number };

/**
 * What open pre-orders need on each day, the soonest first. They get what is in stock or being made before later ones do,
 * and before the shop. A set has no stock of its own, so its parts stand for it. A baker doesn't bake again for somebody
 * who never came.
 */
export function orderedAhead(ctx: ServiceContext): OrderedAhead[] {
  const day = today(ctx);
  const settings = getSettings(ctx.db);
  const rows = ctx.db
    .prepare<Omit<OrderedAhead, 'id' | 'missing'> & { variant_id: number }>(
      `SELECT o.due_date, p.id AS product_id, COALESCE(o.variant_id, 0) AS variant_id, p.name, v.name AS variant_name,
         p.track_stock, ROUND(SUM(o.quantity * COALESCE(i.quantity, 1)), 6) AS ordered
       FROM preorders o JOIN products s ON s.id = o.product_id
       LEFT JOIN product_bundle_items i ON i.bundle_product_id = s.id AND s.product_type = 'bundle'
       JOIN products p ON p.id = COALESCE(i.component_product_id, s.id)
       LEFT JOIN product_variants v ON v.id = o.variant_id
       WHERE o.status IN ('waiting', 'ready') AND o.deleted_at IS NULL
         AND COALESCE(o.due_date, '9999') >= ?
       GROUP BY o.due_date, p.id, o.variant_id
       ORDER BY o.due_date NULLS LAST, p.name COLLATE NOCASE, v.name COLLATE NOCASE`,
    )
    .all(makesForTheDay(settings) ? day : '');
  if (rows.length === 0) return [];
  const products = JSON.stringify(rows.map(({ product_id }) => product_id));
  const supplies = ctx.db
    .prepare<Supply>(
      `SELECT l.product_id, l.variant_id, ? AS day, MAX(0, l.quantity - ${EXPIRED_IN_LEVEL}) AS quantity
       FROM inventory_levels l JOIN products p ON p.id = l.product_id
       WHERE l.quantity > 0 AND l.product_id IN (SELECT value FROM json_each(?))
       UNION ALL SELECT b.product_id, COALESCE(o.variant_id, 0), MAX(?, COALESCE(b.due_date, '')),
         MAX(0, o.planned - o.produced - o.rejected)
       FROM production_batches b JOIN batch_outputs o ON o.batch_id = b.id
       WHERE ${OPEN_BATCH} AND b.deleted_at IS NULL AND b.product_id IN (SELECT value FROM json_each(?))`,
    )
    .all(day, day, products, day, products);
  const suppliesOf = Map.groupBy(supplies, ({ product_id, variant_id }) => `${product_id}:${variant_id}`);
  return rows.map(({ variant_id, ...row }, id) => {
    let missing = row.ordered;
    for (const supply of suppliesOf.get(`${row.product_id}:${variant_id}`) ?? []) {
      const due = row.due_date ?? supply.day;
      const isInTime =
        (supply.day === day || supply.day <= due) && due <= lastDayServed(settings, supply.day);
      const taken = isInTime ? Math.min(missing, supply.quantity) : 0;
      supply.quantity -= taken;
      missing -= taken;
    }
    return { ...row, id, missing: tidyQuantity(missing) };
  });
}

import type { DatabaseSync } from 'node:sqlite';

import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { now } from '../../db/time.ts';
import { parseJson } from '../../json.ts';
import { getSetting } from '../settings/options.ts';
import { listConnections } from './connections.ts';

/**
 * A shop that goes back to a backup counts what it has sold since as still there. Whoever looks at the shelf sees that it
 * is gone, but a website would sell it again. So it is not offered there until somebody has counted it.
 */

const OPTION = 'sold_since_backup';

/** `last` is when the newest of them was sold, `at` when the backup was restored. */
type SoldSince = { product_id: number; variant_id: number; quantity: number; last: string; at: string };

/**
 * For a copy that is about to replace the database `live`: notes what that has sold since. Sales that the sync server knows
 * come back from there, and online orders from their store. An earlier restore may have lost others, which this copy
 * lacks too.
 */
export function noteSoldSince(copy: DatabaseSync): void {
  const sold = copy
    .prepare(
      `SELECT p.id AS product_id, IFNULL(v.id, 0) AS variant_id, ROUND(-SUM(m.quantity), 6) AS quantity, MAX(m.created_at) AS last
       FROM live.stock_movements m JOIN live.products lp ON lp.id = m.product_id JOIN main.products p ON p.uuid = lp.uuid
       LEFT JOIN live.product_variants lv ON lv.id = m.variant_id LEFT JOIN main.product_variants v ON v.uuid = lv.uuid
       WHERE m.server_version = 0 AND m.uuid NOT IN (SELECT uuid FROM main.stock_movements)
         AND m.movement_type IN ('sale', 'return', 'void') AND NOT (m.reference_type = 'sale'
           AND m.reference_id IN (SELECT id FROM live.sales WHERE source = 'woocommerce'))
       GROUP BY 1, 2 HAVING SUM(m.quantity) < 0`,
    )
    .all();
  const notedIn = (database: 'main' | 'live') => {
    const stored = copy.prepare(`SELECT value FROM ${database}.settings WHERE key = ?`).get(OPTION)?.value;
    return (parseJson(stored as string) ?? []) as SoldSince[];
  };
  const noted = notedIn('main');
  const known = new Set(noted.map((goods) => JSON.stringify(goods)));
  const { last: until } = copy.prepare('SELECT MAX(created_at) AS last FROM main.stock_movements').get()!;
  const earlier = notedIn('live').filter(
    (goods) => goods.last > String(until) && !known.has(JSON.stringify(goods)),
  );
  const at = now();
  const all = [...noted, ...earlier, ...sold.map((goods) => ({ ...goods, at }))];
  if (all.length === noted.length) return;
  copy
    .prepare('INSERT OR REPLACE INTO main.settings (key, value, updated_at) VALUES (?, ?, ?)')
    .run(OPTION, JSON.stringify(all), at);
}

/** Whether a website is offered less since a backup was restored at this time. */
export const offersLessSince = (ctx: ServiceContext, restoredAt: string): boolean =>
  getSetting<SoldSince[]>(ctx.db, OPTION, []).some(({ at }) => at >= restoredAt) &&
  listConnections(ctx).some(({ is_active, options }) => is_active && options.stock === 'push');

/** How much of a product, or of one variant, is missing since a backup was restored, as far as nobody has counted it. */
export const soldSinceBackup = ({ db }: ServiceContext, productId: number, variantId = 0): number =>
  getSetting<SoldSince[]>(db, OPTION, [])
    .filter(({ product_id, variant_id }) => product_id === productId && variant_id === variantId)
    .filter((goods) => !isCounted(db, goods))
    .reduce((sum, { quantity }) => sum + quantity, 0);

const isCounted = (db: NodeSqliteDriver, { product_id, variant_id, at }: SoldSince) =>
  db
    .prepare(
      `SELECT 1 FROM stock_movements WHERE product_id = ?1 AND IFNULL(variant_id, 0) = ?2 AND created_at > ?3
         AND movement_type IN ('count', 'adjustment', 'opening_stock')
       UNION ALL SELECT 1 FROM stock_count_items
         WHERE product_id = ?1 AND IFNULL(variant_id, 0) = ?2 AND applied_at > ?3`,
    )
    .get(product_id, variant_id, at) !== undefined;

import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { restoredAt } from '../../db/restoredAt.ts';
import { isInTouch } from '../messages/automaticSender.ts';
import { getSetting, setSetting } from '../settings/options.ts';
import type { StoreProduct, StoreVariation } from './api/types.ts';
import type { WooLink } from './links.ts';
import type { LocalProduct, LocalVariant } from './products/local.ts';
import { stockBody } from './products/mapping.ts';
import type { StoreRun } from './run.ts';

/**
 * A shop that goes on from a backup counts what it has sold since as still there. Whoever looks at the shelf sees that it is
 * gone, but its website would sell it again. The website was told of those sales, whatever became of the computer that made
 * them. So where it counts less than the till, the rest is not offered there until somebody has counted it.
 */

const OPTION = 'sold_since_backup';

/** `at` is when the backup was restored. */
type SoldSince = { product_id: number; variant_id: number; quantity: number; at: string };

/** Whether a backup was restored since the last pass. The next one then has to look at everything that the store has. */
export const isBehindStore = ({ ctx, connection: { last_incremental_at } }: StoreRun): boolean =>
  last_incremental_at !== null && last_incremental_at < (restoredAt(ctx.db) ?? '');

/**
 * How much of the till's `stock` the store no longer had when a backup was restored, and notes it. `link` is as it was before
 * this look at the store: one that was settled since the restore has told it already.
 */
export function missingSinceBackup(
  run: StoreRun,
  { id: product_id, is_set }: LocalProduct,
  variant: LocalVariant | null,
  stock: number,
  stored: StoreProduct | StoreVariation,
  link: WooLink | undefined,
): number {
  const { ctx } = run;
  const { db } = ctx;
  const at = restoredAt(db);
  // Sales that the sync server knows come back from there.
  if (!at || !isBehindStore(run) || isInTouch(ctx)) return 0;
  if (!link || link.synced_at > at || stored.manage_stock !== true) return 0;
  const goods = { product_id, variant_id: variant?.id ?? 0, at };
  if (isCounted(db, goods)) return 0;
  const { stock_quantity: then } = stockBody(stock - movedSince(db, goods));
  const quantity = then - Number(stored.stock_quantity);
  if (!(quantity > 0)) return 0;
  // A set's parts are noted by themselves.
  if (!is_set) setSetting(db, OPTION, [...getSetting<SoldSince[]>(db, OPTION, []), { ...goods, quantity }]);
  return quantity;
}

/** What the till has sold and received since, of which the store hasn't heard. It has taken its own orders off its count. */
const movedSince = (db: NodeSqliteDriver, { product_id, variant_id, at }: Omit<SoldSince, 'quantity'>) =>
  db
    .prepare<{ moved: number }>(
      `SELECT TOTAL(quantity) AS moved FROM stock_movements
       WHERE product_id = ?1 AND ?2 IN (0, variant_id) AND created_at > ?3 AND NOT (reference_type = 'sale'
         AND reference_id IN (SELECT id FROM sales WHERE source = 'woocommerce'))`,
    )
    .get(product_id, variant_id, at)!.moved;

/** How much of a product, or of one variant, is missing since a backup was restored, as far as nobody has counted it. */
export const soldSinceBackup = ({ db }: ServiceContext, productId: number, variantId = 0): number =>
  getSetting<SoldSince[]>(db, OPTION, [])
    .filter(({ product_id, variant_id }) => product_id === productId && variant_id === variantId)
    .filter((goods) => !isCounted(db, goods))
    .reduce((sum, { quantity }) => sum + quantity, 0);

/** SQL: the products of which a count has found what the till knew, so that no stock has moved, since the moment `?`. */
export const FOUND_SINCE_BACKUP = `SELECT i.product_id FROM settings s, json_each(s.value) n
  CROSS JOIN stock_count_items i ON i.product_id = n.value ->> 'product_id' WHERE s.key = '${OPTION}' AND i.applied_at >= ?`;

const isCounted = (db: NodeSqliteDriver, { product_id, variant_id, at }: Omit<SoldSince, 'quantity'>) =>
  db
    .prepare(
      `SELECT 1 FROM stock_movements WHERE product_id = ?1 AND IFNULL(variant_id, 0) = ?2 AND created_at > ?3
         AND movement_type IN ('count', 'adjustment', 'opening_stock')
       UNION ALL SELECT 1 FROM stock_count_items
         WHERE product_id = ?1 AND IFNULL(variant_id, 0) = ?2 AND applied_at > ?3`,
    )
    .get(product_id, variant_id, at) !== undefined;

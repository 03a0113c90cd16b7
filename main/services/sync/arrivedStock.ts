import type { NodeSqliteDriver } from '../../db/driver.ts';
import { settleBatches } from '../inventory/portions.ts';
import type { Pass } from './pass.ts';
import { settleNoted } from './settleNoted.ts';
import { ARRIVED_STOCK } from './state.ts';

const NOTE_STOCK = `INSERT OR IGNORE INTO sync_state (key)
  SELECT '${ARRIVED_STOCK}' || json_array(product_id, COALESCE(variant_id, 0), warehouse_id) FROM (
    SELECT product_id, variant_id, warehouse_id FROM stock_movements WHERE id IN (SELECT value FROM json_each(?))
    UNION SELECT product_id, variant_id, warehouse_id FROM product_batches WHERE id IN (SELECT value FROM json_each(?))
  ) WHERE (SELECT p.track_batches FROM products p WHERE p.id = product_id) = 1`;

/** Notes the goods kept in batches of which movements or batches arrived. */
export function noteStock(db: NodeSqliteDriver, arrived: ReadonlyMap<string, ReadonlySet<number>>): void {
  const ids = ['stock_movements', 'product_batches'].map((table) => [...(arrived.get(table) ?? [])]);
  if (ids.some(({ length }) => length > 0))
    db.prepare(NOTE_STOCK).run(...ids.map((each) => JSON.stringify(each)));
}

/**
 * Lets the batches hold what is in stock, once nothing more is on its way: computers that worked apart may have put into
 * them, or taken out, what was right only without the other's work.
 */
export function settleArrivedStock(pass: Pass): Promise<void> {
  return settleNoted(pass, ARRIVED_STOCK, (goods, changed) => {
    for (const ids of goods) {
      const [product_id, variant_id, warehouse_id] = JSON.parse(ids);
      settleBatches(pass.ctx, { product_id, variant_id, warehouse_id });
    }
    changed.add('stock_movements');
  });
}

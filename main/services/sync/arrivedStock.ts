import { setImmediate as nextTurn } from 'node:timers/promises';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { settleBatches } from '../inventory/portions.ts';
import type { Pass } from './pass.ts';
import { ARRIVED_STOCK, deleteState, stateEntries } from './state.ts';

const SLICE = 40;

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
export async function settleArrivedStock({ ctx, write }: Pass): Promise<void> {
  for (;;) {
    const noted = stateEntries(ctx.db, ARRIVED_STOCK, SLICE);
    if (noted.length === 0) return;
    await nextTurn();
    write((changed) => {
      for (const { key } of noted) {
        const [product_id, variant_id, warehouse_id] = JSON.parse(key.slice(ARRIVED_STOCK.length));
        settleBatches(ctx, { product_id, variant_id, warehouse_id });
        deleteState(ctx.db, key);
      }
      changed.add('stock_movements');
    });
  }
}

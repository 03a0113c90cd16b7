import type { StoreRecord } from './api/types.ts';
import type { StoreRun } from './run.ts';

/**
 * Several computers of the business may be connected to one store. What one of them makes and sends there, another would
 * take in as something new unless sync has brought it first. So they exchange what they have before either creates anything.
 */

/**
 * Hears what the other computers have made, before a store record becomes a new one here. False while they can't be
 * reached: what doesn't have to be here at once is left to the next pass.
 */
export async function hearFromOthers(run: StoreRun, { answered_at = '' }: StoreRecord): Promise<boolean> {
  // What the store answered at one time needs one exchange, such as a page of new products. One that fails is not repeated.
  if (!run.heard || (run.heard.all && run.heard.until < answered_at))
    run.heard = { until: answered_at, all: await run.exchange() };
  return run.heard.all;
}

/** Lets the other computers hear of a record before the store shows it to them. */
export async function tellOthers(
  run: StoreRun,
  table: 'products' | 'product_variants' | 'customers',
  ids: readonly number[],
): Promise<void> {
  const { db } = run.ctx;
  const unsent = `SELECT 1 FROM ${table} WHERE id IN (SELECT value FROM json_each(?)) AND server_version = 0`;
  if (run.heard?.all !== false && db.prepare(unsent).get(JSON.stringify(ids)))
    run.heard = { until: run.heard?.until ?? '', all: await run.exchange() };
}

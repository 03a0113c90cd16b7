import type { StoreRecord } from './api/types.ts';
import type { StoreRun } from './run.ts';

/**
 * Several computers of the business may be connected to one store. What one of them makes and sends there, another would
 * take in as something new unless sync has brought it first. So they exchange what they have before either creates anything.
 * While that fails, what is new waits: the next pass meets it again.
 */

/** When goods were changed that another computer has made, and of which this one has only heard from the store. */
export const FROM_STORE_ONLY = '2000-01-01T00:00:00.000Z';

/** Hears what the other computers have made, before a store record becomes a new one here. False where it has to wait. */
export async function hearFromOthers(run: StoreRun, { answered_at = '' }: StoreRecord): Promise<boolean> {
  // What the store answered at one time needs one exchange, such as a page of new products. One that fails is not repeated.
  if (!run.heard || (run.heard.all && run.heard.until < answered_at))
    run.heard = { until: answered_at, all: await run.exchange() };
  return run.heard.all;
}

/** Tells the other computers of new records before the store shows them. Returns those that don't have to wait. */
export async function tellOthers(
  run: StoreRun,
  table: 'products' | 'product_variants' | 'customers',
  ids: readonly number[],
): Promise<number[]> {
  const unsent = () =>
    run.ctx.db
      .prepare<{ id: number }>(
        `SELECT id FROM ${table} WHERE id IN (SELECT value FROM json_each(?)) AND server_version = 0`,
      )
      .all(JSON.stringify(ids))
      .map(({ id }) => id);
  if (run.heard?.all !== false && unsent().length > 0)
    run.heard = { until: run.heard?.until ?? '', all: await run.exchange() };
  if (run.heard?.all !== false) return [...ids];
  const waiting = unsent();
  return ids.filter((id) => !waiting.includes(id));
}

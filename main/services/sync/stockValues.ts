import { setImmediate as nextTurn } from 'node:timers/promises';
import { forgetUnposted, hasReadValues, postUnposted, TO_POST } from '../inventory/valueApart.ts';
import type { Pass } from './pass.ts';
import { deleteState, stateEntries } from './state.ts';

const SLICE = 40;

/** Posts what the work of several computers has made the stock worth more or less, once nothing more is on its way. */
export async function settleStockValues({ ctx, write }: Pass): Promise<void> {
  if (!hasReadValues(ctx.db)) write(() => forgetUnposted(ctx.db));
  let noted = stateEntries(ctx.db, TO_POST, SLICE);
  while (noted.length > 0) {
    await nextTurn();
    write((changed) => {
      for (const { key } of noted) if (postUnposted(ctx, key.slice(TO_POST.length))) deleteState(ctx.db, key);
      changed.add('journal_entries');
    });
    noted = stateEntries(ctx.db, TO_POST, SLICE, noted.at(-1)!.key);
  }
}

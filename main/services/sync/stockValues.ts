import { yieldToTill } from '../../platform/checkpoints.ts';
import { settleCosts } from '../inventory/averageCost.ts';
import { OPENED_TWICE, takeBackOpenedTwice } from '../inventory/openingStock.ts';
import { forgetUnposted, hasReadValues, postUnposted, TO_POST } from '../inventory/valueApart.ts';
import type { Pass } from './pass.ts';
import { dealWithFirst, SLICE } from './slices.ts';
import { deleteState, readState, stateEntries } from './state.ts';

/**
 * Works the costs out again of which something has arrived, once nothing more is on its way, and posts what the work of
 * several computers has made the stock worth more or less. One that has just joined leaves that to the others.
 */
export async function settleStockValues({ ctx, write }: Pass): Promise<void> {
  const { db } = ctx;
  const hasJoined = hasReadValues(db);
  if (readState(db, OPENED_TWICE) !== null)
    write((changed) => {
      takeBackOpenedTwice(ctx);
      changed.add('journal_entries');
    });
  let noted = stateEntries(db, TO_POST, SLICE);
  while (noted.length > 0) {
    await yieldToTill(ctx);
    const settled = write((changed) =>
      dealWithFirst(noted, ({ key }) => {
        const uuid = key.slice(TO_POST.length);
        settleCosts(db, uuid);
        if (!hasJoined || !postUnposted(ctx, uuid)) return;
        deleteState(db, key);
        changed.add('products').add('journal_entries');
      }),
    );
    noted = stateEntries(db, TO_POST, SLICE, noted[settled - 1]!.key);
  }
  if (!hasJoined) write(() => forgetUnposted(db, { isJoining: true }));
}

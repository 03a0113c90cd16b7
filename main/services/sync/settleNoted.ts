import { yieldToTill } from '../../platform/checkpoints.ts';
import type { Pass } from './pass.ts';
import { deleteState, stateEntries } from './state.ts';

const SLICE = 20;

/** Settles what was noted under a prefix while changes arrived, some at a time, so that the till gets its turn. */
export async function settleNoted(
  { ctx, write }: Pass,
  prefix: string,
  settle: (names: string[], changed: Set<string>) => void,
): Promise<void> {
  for (;;) {
    const noted = stateEntries(ctx.db, prefix, SLICE);
    if (noted.length === 0) return;
    await yieldToTill(ctx);
    write((changed) => {
      settle(
        noted.map(({ key }) => key.slice(prefix.length)),
        changed,
      );
      for (const { key } of noted) deleteState(ctx.db, key);
    });
  }
}

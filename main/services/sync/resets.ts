import { hasStatus } from '../cloud/apiError.ts';
import type { PendingDataReset } from '../cloud/wire.ts';
import { applyRemoteReset, backUpBeforeRemoteReset } from '../dataReset/remote.ts';
import { type Pass, unreadableReply } from './pass.ts';

export type AppliedReset = PendingDataReset & { rows: number };

/** Applies the data resets ordered on other devices. A failure ends the pass before it sends what should be gone. */
export async function applyResets(pass: Pass, onApplied: (reset: AppliedReset) => void): Promise<void> {
  const { ctx, client } = pass;
  for (const reset of await pendingResets(pass)) {
    const { reset_id, groups, by } = reset;
    await backUpBeforeRemoteReset(ctx, reset);
    // Not in `pass.write`: a reset queues nothing, and is only quick in a transaction of its own.
    const plan = applyRemoteReset(ctx, reset, client.clockAheadMs);
    // Before the acknowledgement, which may get lost: the windows must not go on showing what is gone.
    if (plan) onApplied({ reset_id, groups, by, rows: plan.total });
    await client.acknowledgeDataReset(reset_id, {
      status: 'applied',
      rows_cleared: plan?.total ?? 0,
      remaining: plan?.remaining ?? 0,
    });
  }
}

async function pendingResets({ client }: Pass): Promise<PendingDataReset[]> {
  try {
    const resets = (await client.pendingDataResets())?.resets ?? [];
    const isReset = (reset: PendingDataReset) =>
      typeof reset?.reset_id === 'string' && Array.isArray(reset.groups);
    if (!Array.isArray(resets) || !resets.every(isReset)) throw unreadableReply();
    return resets;
  } catch (error) {
    if (hasStatus(error, 404)) return [];
    throw error;
  }
}

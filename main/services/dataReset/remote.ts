import type { ServiceContext } from '../../context.ts';
import { platform } from '../../platform/platform.ts';
import { audit } from '../audit/audit.ts';
import type { PendingDataReset as RemoteReset } from '../cloud/wire.ts';
import { backUpBeforeReset } from './backup.ts';
import { resetTransaction, run } from './engine.ts';
import { isResetGroup } from './groups.ts';
import { appliedResets, markApplied } from './history.ts';
import type { ResetPlan } from './records.ts';
import { timeOfReset } from './resetTime.ts';

/** Resets that an owner confirmed on another device. The sync engine calls both functions, in this order. */

/** Sales that this till made offline exist nowhere else. A failed backup is logged and does not stop the reset. */
export async function backUpBeforeRemoteReset(ctx: ServiceContext, reset: RemoteReset): Promise<void> {
  if (appliedResets(ctx).includes(reset.reset_id) || !reset.groups.some(isResetGroup)) return;
  try {
    await backUpBeforeReset(ctx);
  } catch (error) {
    platform().log.warn('No backup could be made before a data reset from another device', error);
  }
}

/**
 * Applies a reset once, and keeps what was made here since. Returns null when it was applied before, or names no group that this
 * version knows. This computer's clock is ahead of the server's by `clockAheadMs`.
 */
export function applyRemoteReset(
  ctx: ServiceContext,
  { reset_id, groups, by }: RemoteReset,
  clockAheadMs: number | null = null,
): ResetPlan | null {
  return resetTransaction(ctx.db, () => {
    if (appliedResets(ctx).includes(reset_id)) return null;
    markApplied(ctx, reset_id);
    const known = groups.filter(isResetGroup);
    if (known.length === 0) return null;
    const made_at = timeOfReset(reset_id, clockAheadMs);
    const plan = run(ctx, known, false, reset_id, made_at);
    audit(ctx, 'data.reset_received', 'system', reset_id, null, {
      groups: plan.groups,
      rows: plan.total,
      tables: plan.tables,
      by: by ?? null,
      made_at,
    });
    return plan;
  });
}

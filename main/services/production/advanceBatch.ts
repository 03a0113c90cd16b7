/*
 * Moves a production batch to a later status within one transaction. The target is checked first;
 * then planned materials are issued, the listeners run, and the status and its audit entry are
 * written. An error from the store or a listener therefore stops the move before the status
 * changes.
 */
import { BATCH_STATUSES, type BatchStatus, nextStatus } from '../../../shared/fashion/production.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { assertLink, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import { audit } from '../audit/audit.ts';
import type { BeforeCount } from '../inventory/counts/questions.ts';
import { getBatch, openBatch } from './batches.ts';
import { issuePlanned } from './batchMaterials.ts';
import type { BatchDetail } from './records.ts';

/**
 * `status` is the one being left, and `pieces` is the planned quantity of the batch, not a count
 * of what was made.
 */
export type BatchMove = {
  batch_id: number;
  status: BatchStatus;
  to: BatchStatus;
  worker_id: number;
  pieces: number;
};

/** Called in order for each move, inside its transaction and before the new status is written. */
export const batchListeners: ((move: BatchMove) => void)[] = [];

/** A batch only moves forward, and may skip statuses. Leaving "planned" takes its materials from the store. */
export function advanceBatch(
  ctx: ServiceContext,
  id: number,
  move: BeforeCount & { to?: BatchStatus | null; worker_id?: number | null } = {},
): BatchDetail {
  const user = requireUser(ctx);
  return ctx.db.transaction(() => {
    const batch = openBatch(ctx, id);
    const { status } = batch;
    // Null and a missing `to` both mean the next status.
    const to = move.to ?? nextStatus(status);
    if (!to || to === 'cancelled') throw invalid(msg('errors.production.there_no_stage_after'));
    if (to === 'completed') throw invalid(msg('errors.production.count_what_made_complete_batch'));
    const order: readonly BatchStatus[] = BATCH_STATUSES;
    // An equal position is refused too, so repeating a call with the same `to` fails.
    if (order.indexOf(to) <= order.indexOf(status)) {
      throw invalid(msg('errors.production.batch_moves_forward_rework_logged_instead'));
    }
    assertLink(ctx, 'users', move.worker_id, null, msg('errors.missing.worker'));
    const worker_id = move.worker_id ?? user.id;

    // This saves the material cost itself. The `batch` read above is outdated afterwards, so the
    // update below must not write its cost back.
    if (status === 'planned') issuePlanned(ctx, batch, worker_id, move.before_count);
    for (const listener of batchListeners)
      listener({ batch_id: id, status, to, worker_id, pieces: batch.planned_qty });
    // `cut_at` is set on leaving "planned", whichever status comes next, and later moves leave it
    // alone.
    updateRow(ctx, 'production_batches', id, { status: to, ...(status === 'planned' && { cut_at: now() }) });
    audit(ctx, 'production.batch_moved', 'production_batch', id, { status }, { status: to });
    return getBatch(ctx, id);
  });
}

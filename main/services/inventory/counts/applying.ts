import { msg } from '../../../../shared/i18n/descriptor.ts';
import { english } from '../../../../shared/i18n/english.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import type { ServiceContext } from '../../../context.ts';
import { updateRow } from '../../../db/rows.ts';
import type { Tables } from '../../../db/tables.ts';
import { changeTimeSql, now } from '../../../db/time.ts';
import { invalid, requireUser } from '../../../errors.ts';
import { yieldToTill } from '../../../platform/checkpoints.ts';
import { audit } from '../../audit/audit.ts';
import { dayOf } from '../../settings/clock.ts';
import { leaveArrivedCounts } from '../bins/soldPicks.ts';
import { isFirstFound, opensStock } from '../foundFirst.ts';
import { stockCost } from '../goods.ts';
import { stockLevel } from '../movements.ts';
import { moveStock } from '../portions.ts';
import { addedKind, postingStockValue, postingStockValueOnce } from '../stockValue.ts';
import { assertNotAwaitingApproval, requireSupervisor } from './approval.ts';
import { assertRunnable, COUNT_LINES, countProgress, movedSince, requireCount } from './counts.ts';
import { undoesFirstCount } from './mistyped.ts';
import type { CountProgress } from './records.ts';

/** The lines that one transaction applies. */
export const BATCH = 100;

export function beginCountRun(
  ctx: ServiceContext,
  id: number,
  authorizedBy: number | null,
  approvedByWorkflow = false,
): { counted: number } {
  const user = requireUser(ctx);
  return ctx.db.transaction(() => {
    countAwayWithoutVariant(ctx, id);
    const counted = assertRunnable(ctx, id);
    const authorized_by = approvedByWorkflow ? authorizedBy : requireSupervisor(ctx, id, authorizedBy);
    // Not queued for sync: another device would take "running" for an interrupted run, and book the lines again.
    const run = { status: 'running', run_started_at: now(), run_error: null, user_id: user.id };
    const stamps = { updated_at: now(), updated_by_user_id: user.id, sync_status: 'pending' };
    updateRow(ctx, 'stock_counts', id, { ...run, ...stamps }, false);
    audit(ctx, 'count.run.started', 'stock_count', id, null, { counted, authorized_by });
    return { counted };
  });
}

/**
 * Whoever counts the variants of a product finds its pieces in them. What was there before it had any is the same goods, and would
 * be in stock twice. As long as some variants are still to be counted, the rest of it may be those.
 */
function countAwayWithoutVariant({ db }: ServiceContext, id: number): void {
  db.prepare(
    `WITH counted AS (
       SELECT product_id, MAX(counted_at) AS counted_at, COUNT(*) = COUNT(counted_quantity) AS is_whole,
         TOTAL(counted_quantity - expected_quantity) AS found
       FROM stock_count_items WHERE count_id = ?1 AND variant_id IS NOT NULL GROUP BY product_id
     ), rest AS (
       SELECT i.id, counted.counted_at, iif(is_whole, 0, MAX(0, expected_quantity - found)) AS quantity
       FROM stock_count_items i JOIN counted ON counted.product_id = i.product_id
       WHERE count_id = ?1 AND variant_id IS NULL AND counted_quantity IS NULL AND expected_quantity <> 0
         AND (is_whole OR found > 0)
     )
     UPDATE stock_count_items SET counted_quantity = ROUND(rest.quantity, 6),
       difference = ROUND(rest.quantity - expected_quantity, 6), changed_at = ${changeTimeSql('changed_at')},
       counted_at = rest.counted_at
     FROM rest WHERE stock_count_items.id = rest.id`,
  ).run(id, now());
}

type PendingLine = Pick<Tables['stock_count_items'], 'id' | 'product_id' | 'variant_id' | 'counted_at'> & {
  counted_quantity: number;
  moved: number;
};

export type CountBatch = { applied: number; adjusted: number; remaining: number; progress: CountProgress };

/**
 * Sets the next lines' levels to what was counted, whatever has moved since the count began, and what has moved since
 * they were counted comes on top. Pass on the progress of the batch before: reading it takes every line of the count.
 */
export function applyCountBatch(
  ctx: ServiceContext,
  id: number,
  limit = BATCH,
  before: CountProgress = countProgress(ctx, id),
): CountBatch {
  return ctx.db.transaction(() => {
    const { status, warehouse_id, count_no, user_id, branch_id } = requireCount(ctx, id);
    if (status !== 'running') throw invalid(msg('errors.inventory.count_not_running'));
    // A resumed run has nobody signed in, and so no branch of its own.
    const atBranch = ctx.branchId === null ? { ...ctx, branchId: branch_id } : ctx;
    const lines = ctx.db
      .prepare<PendingLine>(
        `SELECT i.id, i.product_id, i.variant_id, i.counted_quantity, i.counted_at, ${movedSince()} AS moved FROM ${COUNT_LINES}
         WHERE i.count_id = ?2 AND i.applied_at IS NULL AND i.counted_quantity IS NOT NULL ORDER BY i.id LIMIT ?3`,
      )
      .all(warehouse_id, id, limit);
    // The difference that was found stays as it is.
    const markApplied = ctx.db.prepare(
      `UPDATE stock_count_items SET applied_at = ?, applied_difference = ?, changed_at = ${changeTimeSql('changed_at')},
         counted_quantity = ROUND(counted_quantity + ?4, 6), expected_quantity = ROUND(expected_quantity + ?4, 6)
       WHERE id = ?5`,
    );
    const memo = english('finance.memo.stock_counted', { number: count_no });
    let adjusted = 0;
    const applyLine = ({ id: lineId, moved, ...line }: PendingLine) => {
      const { product_id, variant_id, counted_quantity, counted_at } = line;
      const level = stockLevel(ctx, product_id, warehouse_id, variant_id);
      const quantity = tidyQuantity(counted_quantity + moved - level);
      const opening =
        opensStock(ctx, id, { ...line, quantity }) ||
        isFirstFound(ctx, { product_id, variant_id, quantity }) ||
        undoesFirstCount(ctx, { product_id, variant_id, warehouse_id }, quantity);
      postingStockValue(atBranch, product_id, { memo, kind: addedKind({ opening }) }, () =>
        moveStock(atBranch, {
          product_id,
          variant_id,
          warehouse_id,
          movement_type: 'count',
          quantity,
          counted_at,
          unit_cost: stockCost(ctx, { product_id, variant_id }),
          reference_type: 'stock_count',
          reference_id: id,
          note: count_no,
          user_id,
          allow_negative: true,
        }),
      );
      if (quantity !== 0) adjusted += 1;
      markApplied.run(now(), quantity, now(), moved, lineId);
    };
    // A list of the last day of a year may be typed in the next one, and its losses belong to the year that it closes.
    const byDay = Map.groupBy(lines, ({ counted_at }) => counted_at && dayOf(ctx, counted_at));
    for (const [day, counted] of byDay)
      postingStockValueOnce(atBranch, memo, () => counted.forEach(applyLine), day);
    const applied = lines.length;
    const remaining = before.remaining - applied;
    if (remaining === 0) leaveArrivedCounts(atBranch, [id]);
    const progress = {
      ...before,
      applied: before.applied + applied,
      adjusted: before.adjusted + adjusted,
      remaining,
    };
    return { applied, adjusted, remaining, progress };
  });
}

export function finishCountRun(ctx: ServiceContext, id: number): { adjusted: number } {
  return ctx.db.transaction(() => {
    const { adjusted } = countProgress(ctx, id);
    updateRow(ctx, 'stock_counts', id, { status: 'completed', completed_at: now(), run_error: null });
    audit(ctx, 'count.completed', 'stock_count', id, null, { adjusted });
    return { adjusted };
  });
}

/** Opens the count again. The lines that were applied stay applied. */
export function failCountRun(ctx: ServiceContext, id: number, reason: string): void {
  const message = reason.slice(0, 500);
  ctx.db.transaction(() => {
    updateRow(ctx, 'stock_counts', id, { status: 'open', run_error: message });
    audit(ctx, 'count.run.failed', 'stock_count', id, null, { message });
  });
}

export function runningCounts(ctx: ServiceContext): number[] {
  return ctx.db
    .prepare<{ id: number }>(
      `SELECT id FROM stock_counts WHERE status = 'running' AND deleted_at IS NULL ORDER BY id`,
    )
    .all()
    .map(({ id }) => id);
}

/** Applies the whole count before it answers. Other requests are served between its batches. */
export async function completeCount(ctx: ServiceContext, id: number): Promise<{ adjusted: number }> {
  assertRunnable(ctx, id);
  assertNotAwaitingApproval(ctx, id);
  beginCountRun(ctx, id, null);
  try {
    let batch = applyCountBatch(ctx, id);
    while (hasMore(batch)) {
      await yieldToTill(ctx);
      batch = applyCountBatch(ctx, id, BATCH, batch.progress);
    }
    return finishCountRun(ctx, id);
  } catch (failure) {
    failCountRun(ctx, id, failureText(failure));
    throw failure;
  }
}

export const hasMore = ({ applied, remaining }: CountBatch) => applied > 0 && remaining > 0;

export const failureText = (failure: unknown) =>
  failure instanceof Error ? failure.message : String(failure);

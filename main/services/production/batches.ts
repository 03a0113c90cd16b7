/*
 * Reads production batches for lists and detail views, and makes two changes to them: editing
 * details and cancelling. The reads share BATCH_SELECT, and describeBatch then adds the status
 * label, the lateness and the pieces left, none of which are stored. getBatch gathers one batch
 * with its outputs, materials, rework, checks and unfinished tasks. Both changes run in a
 * transaction that checks the status is still open, writes, records an audit entry and returns a
 * fresh getBatch, so the caller sees the state after the change.
 */
import {
  BATCH_LABELS,
  type BatchStatus,
  isOpenBatch,
  nextStatus,
  piecesLeft,
  variancePercent,
} from '../../../shared/fashion/production.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { filters } from '../../db/filters.ts';
import { requireRow, updateRow } from '../../db/rows.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import { parseJson } from '../../json.ts';
import { audit } from '../audit/audit.ts';
import { saveValuesForId } from '../customFields/saveValues.ts';
import { loseMaterial } from '../materials/lostMaterial.ts';
import { today } from '../settings/clock.ts';
import type {
  BatchDetail,
  BatchMaterial,
  BatchOutput,
  ProductionBatch,
  QcRun,
  ReworkEntry,
} from './records.ts';

/**
 * Stops before WHERE so that each caller adds its own conditions. The alias b is part of the
 * contract, as OPEN_BATCH and the filters in listBatches refer to it.
 */
const BATCH_SELECT =
  'SELECT b.*, p.name AS product_name, p.track_expiry FROM production_batches b JOIN products p ON p.id = b.product_id';

/** A condition on `production_batches b`. */
export const OPEN_BATCH = `b.status IN ('planned', 'cutting', 'sewing', 'finishing', 'qc')`;

/**
 * What the query gives before describeBatch fills in the three derived fields.
 */
type BatchRow = Omit<ProductionBatch, 'status_label' | 'late' | 'left'>;

/**
 * Fills in and returns the row it was given, not a copy. The day is passed in so that a whole list
 * is judged against the same date.
 */
function describeBatch(row: BatchRow, day: string): ProductionBatch {
  // A batch due on the day itself is not late yet: with a day of 2024-05-10, a due date of
  // 2024-05-09 is late and 2024-05-10 is not. A batch that is no longer open is never late,
  // however old its due date.
  const late = row.due_date !== null && row.due_date < day && isOpenBatch(row.status);
  const left = piecesLeft({
    planned: row.planned_qty,
    produced: row.produced_qty,
    rejected: row.rejected_qty,
  });
  return Object.assign(row, { status_label: BATCH_LABELS[row.status], late, left });
}

/** The earliest due first, then those without a due date, newest first. */
export function listBatches(
  ctx: ServiceContext,
  status: BatchStatus | 'open' | 'all' = 'open',
): ProductionBatch[] {
  // Deleted batches are left out for every status, including 'all', which adds no condition of its
  // own.
  const { conditions, params, where } = filters('b.deleted_at IS NULL');
  if (status === 'open') where(OPEN_BATCH);
  else if (status !== 'all') where('b.status = ?', status);
  const day = today(ctx);
  return ctx.db
    .prepare<BatchRow>(
      `${BATCH_SELECT} WHERE ${conditions.join(' AND ')} ORDER BY b.due_date NULLS LAST, b.id DESC`,
    )
    .all(...params)
    .map((row) => describeBatch(row, day));
}

function readBatch(ctx: ServiceContext, id: number): ProductionBatch {
  // Deleted batches are found here too, so getBatch can still show one; openBatch does its own
  // check on deleted_at.
  const row = ctx.db.prepare<BatchRow>(`${BATCH_SELECT} WHERE b.id = ?`).get(id);
  if (!row) throw notFound(msg('errors.missing.batch'));
  return describeBatch(row, today(ctx));
}

/** Every change to a batch starts here: a completed one has to be opened again first, and a cancelled one is final. */
export function openBatch(ctx: ServiceContext, id: number): ProductionBatch {
  const batch = readBatch(ctx, id);
  if (batch.deleted_at) throw notFound(msg('errors.missing.batch'));
  // The deleted check comes first, so a deleted batch is reported as missing whatever its status.
  if (!isOpenBatch(batch.status)) {
    throw invalid(
      msg('errors.production.batch_no_b_status', { batch_no: batch.batch_no, b_status: batch.status }),
    );
  }
  return batch;
}

/**
 * Works for a batch in any status, so completed and cancelled ones can still be looked at.
 */
export function getBatch(ctx: ServiceContext, id: number): BatchDetail {
  const batch = readBatch(ctx, id);
  const rework = ctx.db
    .prepare<ReworkEntry>(
      `SELECT r.*, u.full_name AS responsible_name FROM rework_log r LEFT JOIN users u ON u.id = r.responsible_user_id
       WHERE r.batch_id = ? AND r.deleted_at IS NULL ORDER BY r.id`,
    )
    .all(id);
  return {
    batch,
    outputs: outputsOf(ctx, id),
    materials: materialsOf(ctx, id),
    rework,
    qc: checksOf(ctx, id),
    open_tasks: ctx.db
      .prepare<BatchDetail['open_tasks'][number]>(
        `SELECT t.id, t.stage, u.full_name FROM worker_tasks t JOIN users u ON u.id = t.user_id
         WHERE t.batch_id = ? AND t.status IN ('assigned', 'started') AND t.deleted_at IS NULL ORDER BY t.id`,
      )
      .all(id),
    next: nextStatus(batch.status),
  };
}

export function outputsOf(ctx: ServiceContext, batchId: number): BatchOutput[] {
  return ctx.db
    .prepare<BatchOutput>(
      `SELECT o.*, v.name AS variant_name FROM batch_outputs o LEFT JOIN product_variants v ON v.id = o.variant_id
       WHERE o.batch_id = ? ORDER BY o.id`,
    )
    .all(batchId);
}

export function materialsOf(ctx: ServiceContext, batchId: number): BatchMaterial[] {
  return ctx.db
    .prepare<Omit<BatchMaterial, 'used' | 'variance_percent'>>(
      `SELECT m.*, p.name AS product_name, p.material_kind, v.name AS variant_name, u.full_name AS worker_name
       FROM batch_materials m JOIN products p ON p.id = m.product_id
       LEFT JOIN product_variants v ON v.id = m.variant_id LEFT JOIN users u ON u.id = m.worker_id
       WHERE m.batch_id = ? ORDER BY m.id`,
    )
    .all(batchId)
    .map((material) => {
      // Waste is not taken off, because wasted material was used up as well: 12 issued and 2
      // returned is 10 used, whatever wasted_qty says.
      const used = tidyQuantity(material.issued_qty - material.returned_qty);
      return { ...material, used, variance_percent: variancePercent(material.planned_qty, used) };
    });
}

function checksOf(ctx: ServiceContext, batchId: number): QcRun[] {
  return ctx.db
    .prepare<Omit<QcRun, 'items'>>(
      `SELECT r.id, r.items_json, r.passed, r.created_at, u.full_name AS user_name
       FROM checklist_runs r LEFT JOIN users u ON u.id = r.user_id
       WHERE r.reference_type = 'production_batch' AND r.reference_id = ? ORDER BY r.id`,
    )
    .all(batchId)
    .map((run) => {
      // Stored items that are not a list become an empty one, so readers can loop over them
      // without checking.
      const items = parseJson(run.items_json);
      return { ...run, items: Array.isArray(items) ? items : [] };
    });
}

export function saveBatchDetails(
  ctx: ServiceContext,
  id: number,
  values: Record<string, unknown>,
): BatchDetail {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    // Only the status is needed here, so the row is read directly and not through openBatch.
    const { status } = requireRow(ctx, 'production_batches', id, msg('errors.missing.batch'));
    if (!isOpenBatch(status)) throw invalid(msg('errors.production.batch_b_status', { b_status: status }));
    saveValuesForId(ctx, 'production_batches', id, values, { creating: false });
    updateRow(ctx, 'production_batches', id, {});
    audit(ctx, 'production.batch_details', 'production_batch', id, null, { fields: Object.keys(values) });
    return getBatch(ctx, id);
  });
}

/** Moves no stock: material that was issued stays issued. */
export function cancelBatch(ctx: ServiceContext, id: number, why: string): BatchDetail {
  requireUser(ctx);
  // Trimmed before the check, so a reason of nothing but spaces is refused.
  const reason = why.trim();
  if (!reason) throw invalid(msg('errors.rtw.say_why'));
  return ctx.db.transaction(() => {
    // Status and notes are taken before the update: the notes are extended below and the audit
    // entry needs the old status.
    const { status, notes } = openBatch(ctx, id);
    // The reason goes on a new line under existing notes: 'Blue lining' becomes 'Blue lining'
    // followed by 'Cancelled: client withdrew'. Without notes it stands alone, with no blank line
    // before it.
    updateRow(ctx, 'production_batches', id, {
      status: 'cancelled',
      notes: `${notes ? `${notes}\n` : ''}Cancelled: ${reason}`,
    });
    loseMaterial(ctx, 'production_batch', id);
    audit(
      ctx,
      'production.batch_cancelled',
      'production_batch',
      id,
      { status },
      { status: 'cancelled', reason },
    );
    return getBatch(ctx, id);
  });
}

/*
 * Records quality checks on production batches, and rework on batches and atelier orders. Each
 * operation asks for a user first and then does its lookups, writes and audit entry in one
 * transaction, so that they stand or fall together. A rework entry starts as open and its cost is
 * added at that moment. Closing it later only sets the outcome and the time.
 */
import { QC_CHECKLIST } from '../../../shared/fashion/production.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { assertLink, findRow, insertRow, requireRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { remindStaff } from '../atelier/reminders/send.ts';
import { audit } from '../audit/audit.ts';
import { addBatchLabour } from '../workforce/tasks.ts';
import { getBatch, openBatch } from './batches.ts';
import type { BatchDetail } from './records.ts';

/** A failed check changes nothing else: sending pieces back is a rework entry. Runs stay on this device. */
export function qualityCheck(ctx: ServiceContext, input: ChannelData<'production.qc'>): BatchDetail {
  const user = requireUser(ctx);
  // An empty list counts as a full pass: each label of QC_CHECKLIST is stored with ok set to true.
  // A caller that wants to record a failure must therefore send the items.
  const items = input.items.length > 0 ? input.items : QC_CHECKLIST.map((label) => ({ label, ok: true }));
  const failed = items.filter(({ ok }) => !ok).map(({ label }) => label);
  const passed = failed.length === 0;
  return ctx.db.transaction(() => {
    const { id } = openBatch(ctx, input.batch_id);
    // The items are kept as JSON text, as they stood at the check, so a later change to the
    // checklist leaves older runs as they were.
    const run = {
      kind: 'production_qc',
      items_json: JSON.stringify(items),
      user_id: user.id,
      created_at: now(),
      reference_type: 'production_batch',
      reference_id: id,
      passed,
    };
    insertRow(ctx, 'checklist_runs', run, false);
    audit(ctx, 'production.qc', 'production_batch', id, null, { passed, failed });
    return getBatch(ctx, id);
  });
}

/** Sends pieces of a batch or an atelier order back, and adds the cost of fixing them to it. */
export function logRework(ctx: ServiceContext, input: ChannelData<'production.rework'>): number {
  const user = requireUser(ctx);
  // The defaults keep the sums below valid: without a cost, 0 is added to the order, not
  // undefined, which would give NaN.
  const { batch_id, order_id, line_id, responsible_user_id, cost = 0, quantity = 1 } = input;
  const reason = input.reason.trim();
  if (!reason) throw invalid(msg('errors.production.say_what_wrong'));
  return ctx.db.transaction(() => {
    const batch = batch_id ? openBatch(ctx, batch_id) : null;
    const order = order_id ? requireRow(ctx, 'atelier_orders', order_id, msg('errors.missing.order')) : null;
    // Where both ids are given, the batch is the one that the reminder and the audit entry name.
    const owner = batch
      ? { entity: 'production_batch', entity_id: batch.id, reference: batch.batch_no }
      : order && { entity: 'atelier_order', entity_id: order.id, reference: order.order_no };
    if (!owner) throw invalid(msg('errors.production.rework_belongs_batch_order'));
    // A garment line counts only together with its own order. A line sent with just a batch, a
    // line of another order and a line that doesn't exist are all refused in the same way.
    if (line_id && !(order && findRow(ctx, 'atelier_order_lines', line_id)?.order_id === order.id)) {
      throw notFound(msg('errors.missing.garment'));
    }
    assertLink(ctx, 'users', responsible_user_id, null, msg('errors.missing.worker'));

    const id = insertRow(ctx, 'rework_log', {
      batch_id,
      order_id,
      line_id,
      stage: input.stage || null,
      reason,
      cost,
      quantity,
      user_id: user.id,
      responsible_user_id,
      status: 'open',
    });
    if (batch) addBatchLabour(ctx, batch.id, cost);
    // The order was read in this same transaction, so the cost is added to its current amount.
    if (order) updateRow(ctx, 'atelier_orders', order.id, { actual_cost: order.actual_cost + cost });

    const { reference, ...link } = owner;
    // The key holds the id of the new entry, so two reworks of one batch for the same reason have
    // different keys.
    remindStaff(ctx, 'rework_returned', [responsible_user_id], { reference, reason }, `rework:${id}`, link);
    audit(ctx, 'production.rework', link.entity, link.entity_id, null, { reason, cost });
    return id;
  });
}

/** Moves no money and no stock, so it also works after the batch was completed. */
export function resolveRework(ctx: ServiceContext, id: number, outcome: 'fixed' | 'scrapped'): void {
  requireUser(ctx);
  ctx.db.transaction(() => {
    const { status } = requireRow(ctx, 'rework_log', id, msg('errors.missing.rework'));
    // An entry is closed once. A second call throws, so the first outcome and its time stay.
    if (status !== 'open') throw invalid(msg('errors.production.already_closed'));
    updateRow(ctx, 'rework_log', id, { status: outcome, resolved_at: now() });
    audit(ctx, 'production.rework_closed', 'rework', id, { status }, { status: outcome });
  });
}

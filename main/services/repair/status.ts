/*
 * Moves a repair job to another status and does what the new status brings with it. The steps
 * share one transaction: the job is read, final statuses are refused, a cancellation is settled,
 * and then the row, the job's history and the audit entry are written. The history and the audit
 * take the old status from the job as first read, so that read has to come before the update.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { notify } from '../notifications/notifications.ts';
import { requireRightToCancel } from '../sales/approvals.ts';
import { releaseWholeDeposit } from '../sales/deposits.ts';
import { getJob, jobHistory, recalcJob } from './jobs.ts';
import { returnPart } from './parts.ts';
import type { JobDetail } from './records.ts';

type StatusInput = ChannelData<'repair.setStatus'>;

export function setJobStatus(ctx: ServiceContext, input: StatusInput): JobDetail {
  const user = requireUser(ctx);
  const { id, status, note } = input;
  return ctx.db.transaction(() => {
    const job = getJob(ctx, id);
    if (job.status === 'collected') throw invalid(msg('errors.repair.collected_jobs_cannot_change_status'));
    if (job.status === 'cancelled') throw invalid(msg('errors.repair.job_cancelled'));
    if (status === 'collected') throw invalid(msg('errors.laundry.use_collect_action_complete_payment'));

    // Cancelling comes before the update, so the `balance_due` of 0 is written after the
    // recalculation and stands.
    if (status === 'cancelled') cancelJob(ctx, job, input);
    // Whoever starts the repair becomes its technician if none is set; a job that returns to
    // repairing keeps the one it has.
    updateRow(ctx, 'repair_jobs', id, {
      status,
      ...(status === 'cancelled' && { balance_due: 0 }),
      ...(status === 'approved' && { approved_at: now() }),
      ...(status === 'repairing' && { technician_id: job.technician_id ?? user.id }),
    });
    jobHistory.add(ctx, id, job.status, status, note);
    if (status === 'ready') announceReady(ctx, job);
    audit(ctx, 'repair.status_changed', 'repair_job', id, { status: job.status }, { status, note });
    return getJob(ctx, id);
  });
}

/** Stock parts go back on the shelf, and the deposit is refunded or kept. Other parts stay on the job. */
function cancelJob(ctx: ServiceContext, { id, job_no, parts, deposit }: JobDetail, input: StatusInput): void {
  for (const part of parts) {
    if (part.stock_movement_id)
      returnPart(ctx, part, job_no, english('finance.memo.job_cancelled', { number: job_no }));
  }
  recalcJob(ctx, id);
  // Without a deposit no right to refund is asked for. With one, a refusal throws out of the
  // transaction, which undoes the return of the parts too.
  if (deposit <= 0) return;
  const approved_by = requireRightToCancel(ctx, 'sale.refund', input.authorized_by);
  const refunded = releaseWholeDeposit(
    ctx,
    { kind: 'repair_job', id, trade: 'Repair', ref: job_no, deposit },
    input,
  );
  audit(ctx, 'repair.deposit_settled_on_cancel', 'repair_job', id, null, {
    deposit,
    refunded,
    approved_by,
  });
}

function announceReady(ctx: ServiceContext, job: JobDetail): void {
  // The key is made from the job alone, so a job that becomes ready a second time carries the same
  // one.
  notify(ctx, {
    kind: 'repair_ready',
    level: 'success',
    title: english('notifications.notice.job_ready', { number: job.job_no }),
    body: [job.customer_name || english('notifications.notice.customer'), job.customer_phone]
      .filter(Boolean)
      .join(' · '),
    entity: 'repair_job',
    entity_id: job.id,
    dedupe_key: `repair_ready:${job.id}`,
  });
}

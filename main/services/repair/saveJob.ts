/*
 * Books repair jobs in and edits them while they are open. Both operations clean the input first,
 * then do their checks, row write, custom fields and audit entry in one database transaction, and
 * return the job as getJob reads it afterwards. Opening the job to a person is queued until after
 * the commit, so a booking or edit that throws opens nothing.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { roundMoney } from '../../../shared/money.ts';
import { isBeforeApproval } from '../../../shared/repair/jobs.ts';
import type { ServiceContext } from '../../context.ts';
import { assertLink, insertRow, type RowData, requireRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { saveValuesForId } from '../customFields/saveValues.ts';
import { takeBookingDeposit } from '../sales/deposits.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { openToPerson } from '../users/visibility.ts';
import { getJob, JOB_TO_OPEN, jobHistory, recalcJob, requireOpenJob } from './jobs.ts';
import type { JobDetail } from './records.ts';

const NO_TECHNICIAN = msg('errors.missing.user');

/**
 * A missing amount becomes 0 and a negative one is raised to 0, so -5 is stored as 0.
 */
const amountOf = (sent: number | null | undefined) => Math.max(0, roundMoney(sent ?? 0));

export function createJob(ctx: ServiceContext, input: ChannelData<'repair.create'>): JobDetail {
  const user = requireUser(ctx);
  const { customer_id, brand, model, serial_no, imei, accessories, technician_id } = input;
  // Trimming comes before the checks, so text made only of spaces is rejected as empty.
  const device_type = input.device_type.trim();
  const complaint = input.complaint.trim();
  if (!device_type) throw invalid(msg('errors.repair.device_item_type_required'));
  if (!complaint) throw invalid(msg('errors.repair.customer_complaint_required'));
  return ctx.db.transaction(() => {
    const customer = requireRow(ctx, 'customers', customer_id, msg('errors.missing.customer'));
    if (customer.is_walk_in) throw invalid(msg('errors.repair.repair_jobs_need_named_customer'));
    assertLink(ctx, 'users', technician_id, null, NO_TECHNICIAN);
    // The number is drawn after the customer and technician checks, so a booking they reject never
    // reaches the numbering.
    const job_no = nextDocumentNumber(ctx, 'repair_job');
    const deposit = amountOf(input.deposit);
    const id = insertRow(ctx, 'repair_jobs', {
      job_no,
      customer_id,
      device_type,
      brand,
      model,
      serial_no,
      imei,
      accessories,
      complaint,
      technician_id,
      status: 'received',
      estimate: amountOf(input.estimate),
      deposit_requested: deposit,
      received_at: now(),
      promised_at: input.promised_at || null,
      user_id: user.id,
    });
    jobHistory.add(ctx, id, null, 'received');
    saveValuesForId(ctx, 'repair_jobs', id, input.custom_fields, { creating: true });
    // Needs the new row's id, so it follows the insert. Without a payment method the amount stays
    // on the job as deposit_requested and no deposit is taken here.
    if (deposit > 0 && input.deposit_method_id)
      takeBookingDeposit(ctx, { kind: 'repair_job', id }, deposit, input.deposit_method_id);
    audit(ctx, 'repair.job_created', 'repair_job', id, null, { job_no, device_type, customer_id, deposit });
    // Whoever books a device in for a colleague still prints its card for the customer.
    ctx.db.afterCommit(() => openToPerson(ctx, JOB_TO_OPEN, id));
    return getJob(ctx, id);
  });
}

export function updateJob(ctx: ServiceContext, input: ChannelData<'repair.update'>): JobDetail {
  const { id, custom_fields, labour_charge, estimate, deposit, ...details } = input;
  // Fields left undefined are dropped and keep their stored value, while an empty string clears
  // the column to null. The three amounts are split off above because this rule would turn a 0
  // into null.
  const changes: RowData<'repair_jobs'> = Object.fromEntries(
    Object.entries(details).flatMap(([column, value]) =>
      value === undefined ? [] : [[column, value || null]],
    ),
  );
  if (typeof labour_charge === 'number') changes.labour_charge = amountOf(labour_charge);
  if (typeof estimate === 'number') changes.estimate = amountOf(estimate);
  if (typeof deposit === 'number') changes.deposit_requested = amountOf(deposit);
  return ctx.db.transaction(() => {
    // Read before the update, so the estimate and technician comparisons below see the old values.
    const job = requireOpenJob(ctx, id);
    assertLink(ctx, 'users', details.technician_id, job.technician_id, NO_TECHNICIAN);
    // Nobody has approved a new estimate where only the old one is known.
    const asksAgain = isBeforeApproval(job) && (changes.estimate ?? job.estimate) !== job.estimate;
    // With 120 stored, sending 150 before approval clears state_since; sending 120 again leaves it
    // alone.
    updateRow(ctx, 'repair_jobs', id, { ...changes, ...(asksAgain && { state_since: null }) });
    // Runs after the update so that it works from the charges just written.
    recalcJob(ctx, id);
    saveValuesForId(ctx, 'repair_jobs', id, custom_fields, { creating: false });
    audit(ctx, 'repair.job_updated', 'repair_job', id, null, changes);
    // Whoever hands a job over sees that it went.
    if (details.technician_id && details.technician_id !== job.technician_id)
      ctx.db.afterCommit(() => openToPerson(ctx, JOB_TO_OPEN, id));
    return getJob(ctx, id);
  });
}

import { msg } from '../../../shared/i18n/descriptor.ts';
import { LARGEST_AMOUNT } from '../../../shared/money.ts';
import { isOpenJob, type RepairStatus } from '../../../shared/repair/jobs.ts';
import type { ServiceContext } from '../../context.ts';
import { updateRow } from '../../db/rows.ts';
import { invalid, notFound } from '../../errors.ts';
import { depositPayments, depositsGivenBack } from '../sales/deposits.ts';
import { chargedFor, returnedOf } from '../tradeWork/returned.ts';
import { statusHistory } from '../tradeWork/statusHistory.ts';
import type { JobDetail, RepairJob, RepairPart } from './records.ts';

/**
 * SQL for what was paid back of the labour of the job `w`, which is the first line of a bill that has any. Parts that come back
 * leave the job.
 */
export const LABOUR_RETURNED = returnedOf(
  'w',
  'w.labour_charge > 0 AND i.id = (SELECT MIN(id) FROM sale_items WHERE sale_id = w.sale_id AND source_uuid = w.uuid)',
);

export const JOBS_WITH_NAMES = `
  SELECT w.*, c.name AS customer_name, c.phone AS customer_phone, c.customer_group_id, u.full_name AS technician_name,
    ${LABOUR_RETURNED} AS returned, ${chargedFor('w')} AS charged
  FROM repair_jobs w CROSS JOIN customers c ON c.id = w.customer_id LEFT JOIN users u ON u.id = w.technician_id`;

/** For the alias `w`. Worded as in the index of open jobs, which SQLite uses only then. */
export const OPEN_JOB = `w.deleted_at IS NULL AND w.status NOT IN ('collected', 'cancelled')`;

/** Whose a job is, for people who see only their own. One without a technician is open to everybody. */
export const JOB_TO_OPEN = {
  entity: 'repair',
  orUnowned: true,
  owners: 'SELECT technician_id AS o FROM repair_jobs WHERE id = ?',
} as const;

export const jobHistory = statusHistory<RepairStatus>('repair_status_history', 'job_id');

export function getJob(ctx: ServiceContext, id: number): JobDetail {
  const job = ctx.db.prepare<RepairJob>(`${JOBS_WITH_NAMES} WHERE w.id = ? AND w.deleted_at IS NULL`).get(id);
  if (!job) throw notFound(msg('errors.missing.repair_job'));
  const parts = ctx.db
    .prepare<RepairPart>('SELECT * FROM repair_job_parts WHERE job_id = ? ORDER BY id')
    .all(id);
  const work = { kind: 'repair_job', id } as const;
  return {
    ...job,
    parts,
    deposit_payments: job.deposit > 0 ? depositPayments(ctx, work) : [],
    given_back: job.status === 'cancelled' ? depositsGivenBack(ctx, work) : 0,
    history: jobHistory.of(ctx, id),
  };
}

export function requireOpenJob(ctx: ServiceContext, id: number): JobDetail {
  const job = getJob(ctx, id);
  if (!isOpenJob(job)) throw invalid(msg('errors.repair.job_closed'));
  return job;
}

/** Adds the job up again after a change of labour or parts. This also queues it for sync, with its parts. */
export function recalcJob(ctx: ServiceContext, id: number): void {
  const job = getJob(ctx, id);
  const { parts, labour_charge, deposit } = job;
  const parts_total = parts.reduce((sum, part) => sum + part.line_total, 0);
  const total = labour_charge + parts_total;
  if (total > LARGEST_AMOUNT) throw invalid(msg('errors.sales.amount_too_large'));
  updateRow(ctx, 'repair_jobs', id, {
    parts_total,
    total,
    balance_due: isOpenJob(job) ? total - deposit : 0,
  });
}

/*
 * Opens the repair module to the rest of the program: it registers repairWork as a provider for
 * the till, connects the repair channels to their functions, and then limits those that name a job
 * or a part to its owner's records. Two levels of access are used, one for looking and taking in
 * jobs and one for working on them.
 */
import type { ServiceContext } from '../../context.ts';
import { serve } from '../../ipc/registry.ts';
import { longRead } from '../../platform/longReads/longRead.ts';
import { letterhead } from '../documents/letterhead.ts';
import { renderJobCard } from '../documents/slips/jobCard.ts';
import { documentPaper } from '../printing/documentPaper.ts';
import { registerTradeProvider } from '../tradeWork/providers.ts';
import { isQuickWorkList } from '../tradeWork/workList.ts';
import { ownRecordsOnly } from '../users/visibility.ts';
import { repairWork } from './billing.ts';
import { listJobs, listTechnicians } from './jobList.ts';
import { getJob, JOB_TO_OPEN } from './jobs.ts';
import { addPart, removePart } from './parts.ts';
import { createJob, updateJob } from './saveJob.ts';
import { setJobStatus } from './status.ts';

const use = { module: 'repair', permission: 'repair.use' } as const;
const workshop = { module: 'repair', permission: 'repair.technician' } as const;

export function registerRepairHandlers(): void {
  registerTradeProvider(repairWork);

  // Quick lists are answered right here; other queries go to a long read under the same channel
  // name.
  serve('repair.jobs', use, (ctx, query) =>
    isQuickWorkList(query) ? listJobs(ctx, query) : longRead(ctx, 'repair.jobs', query),
  );
  serve('repair.get', use, (ctx, { id }) => getJob(ctx, id));
  // Marked once, like adding a part, since repeating either would create a second row.
  serve('repair.create', { ...use, once: true }, createJob);
  serve('repair.update', workshop, updateJob);
  serve('repair.setStatus', { ...workshop, booked: (ctx, { id }) => getJob(ctx, id).deposit }, setJobStatus);
  serve('repair.addPart', { ...workshop, once: true }, addPart);
  serve('repair.removePart', workshop, (ctx, { part_id }) => removePart(ctx, part_id));
  serve('repair.technicians', use, listTechnicians);
  serve('repair.jobCardHtml', use, (ctx, { id }) => ({ html: jobCardHtml(ctx, id) }));

  // These requests name the job in id, the key that JOB_TO_OPEN is used with here.
  for (const verb of ['get', 'update', 'setStatus', 'jobCardHtml'] as const)
    ownRecordsOnly(`repair.${verb}`, JOB_TO_OPEN);
  ownRecordsOnly('repair.addPart', { ...JOB_TO_OPEN, key: 'job_id' });
  // The request knows only the part, so the query goes from the part to its job to find the
  // technician who owns it.
  ownRecordsOnly('repair.removePart', {
    ...JOB_TO_OPEN,
    key: 'part_id',
    owners:
      'SELECT j.technician_id AS o FROM repair_job_parts p JOIN repair_jobs j ON j.id = p.job_id WHERE p.id = ?',
  });
}

function jobCardHtml(ctx: ServiceContext, id: number): string {
  const job = getJob(ctx, id);
  // The letterhead is given the job as well, and its currency and translations are used for the
  // whole card.
  const { organization, currency, t } = letterhead(ctx, job);
  const paper = documentPaper(ctx, 'service', { job_type: 'job_card' });
  return renderJobCard(job, job.parts, organization, currency, paper, t);
}

/** The print log: every printout with its outcome on each printer. It stays in this database and never syncs. */

import { msg } from '../../../shared/i18n/descriptor.ts';
import type { PageResult } from '../../../shared/paging.ts';
import { clampCopies, cleanStation, type PrintJobType } from '../../../shared/printing/jobTypes.ts';
import type { ServiceContext } from '../../context.ts';
import { paginate } from '../../db/paginate.ts';
import { now } from '../../db/time.ts';
import { invalid } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import type { ListedPrintJob, PrintJob, PrintJobRecord, PrintJobStatus, PrintJobTarget } from './records.ts';

export type JobDescription = {
  job_type: PrintJobType;
  title: string;
  station?: string | null;
  reference?: string | null;
  source?: string | null;
  source_id?: number | null;
};

export type NewTarget = {
  printer_profile_id: number | null;
  printer_name: string;
  copies?: number;
  /** Only for a printer that gets other content than the job's document. */
  document_html?: string | null;
};

export type TargetError = { code: string; message: string };

const KEPT_JOBS = 2000;
const PRUNE_EVERY = 500;
const KEEP_DOCUMENTS_MS = 86_400_000;
/** Emptying a large document takes milliseconds, so one pass takes only a few. */
const DOCUMENTS_PER_PASS = 10;

const JOBS = `SELECT id, job_type, station, reference, title, source, source_id, status, user_id, user_name,
  created_at, finished_at, closed_at FROM print_jobs`;

/** The status of a kitchen slip that its sender's window has yet to print. The log doesn't list it. */
const RECORDED = 'recorded';

/**
 * Whether the document of a job that missed a printer has been printed since: on any printer if nobody had it, else on
 * one that had not, such as another that somebody chose. Another try would print it twice, and a kitchen would cook it
 * twice. Two slips of cancelled dishes can have one reference: without a record of its own, a document is known by what
 * it says.
 */
const PRINTED_SINCE = `j.status <> 'sent' AND EXISTS (
  SELECT 1 FROM print_jobs later JOIN print_job_targets t ON t.print_job_id = later.id
  WHERE later.id > j.id AND t.status = 'sent' AND later.job_type = j.job_type AND later.reference = j.reference
    AND later.source IS j.source AND (later.source_id = j.source_id OR later.document_html = j.document_html)
    AND (j.status <> 'partial' OR IFNULL(t.printer_profile_id, t.printer_name) NOT IN (
      SELECT IFNULL(printer_profile_id, printer_name) FROM print_job_targets WHERE print_job_id = j.id AND status = 'sent')))`;

type KitchenSlip = Pick<PrintJob, 'id' | 'station' | 'source_id'> & {
  reference: string;
  document_html: string | null;
};

/**
 * The kitchen slips that this person sent since then and no printer has had, once each, unless somebody saw to them.
 * Printers with categories share a station, so each of them has to have had it.
 */
export function unprintedSlips({ db, user }: ServiceContext, since: string): KitchenSlip[] {
  return db
    .prepare<KitchenSlip>(
      `SELECT MIN(j.id) AS id, j.station, j.source_id, j.reference, j.document_html FROM print_jobs j
       WHERE j.created_at > ? AND j.user_id = ? AND j.source = 'kitchen_ticket' AND j.closed_at IS NULL
         AND NOT EXISTS (
           SELECT 1 FROM print_jobs printed JOIN print_job_targets t ON t.print_job_id = printed.id
             LEFT JOIN printer_profiles p ON p.id = t.printer_profile_id
           WHERE t.status = 'sent' AND (IFNULL(p.category_ids, '[]') = '[]' OR printed.status = 'sent')
             AND printed.source = j.source AND (printed.source_id = j.source_id
             OR (printed.reference = j.reference AND printed.document_html = j.document_html)))
       GROUP BY IFNULL(j.source_id, j.document_html) ORDER BY 1`,
    )
    .all(since, user?.id ?? null);
}

/** Notes a kitchen slip that the sender's window is to print next. It is lost otherwise if that window closes first. */
export function recordSlip(ctx: ServiceContext, slip: JobDescription & { document_html: string }): void {
  const { job } = createJob(ctx, { ...slip, targets: [] });
  ctx.db.prepare('UPDATE print_jobs SET status = ? WHERE id = ?').run(RECORDED, job.id);
}

/** Nobody needs to be asked about this slip any more. One without a ticket of its own is known by what it says. */
export function closeSlip({ db }: ServiceContext, slip: { ticket_id: number; html: string }): void {
  db.prepare(
    `UPDATE print_jobs SET closed_at = ? WHERE source = 'kitchen_ticket' AND closed_at IS NULL
       AND iif(source_id IS NULL, document_html = ?, source_id = ?)`,
  ).run(now(), slip.html, slip.ticket_id);
}

/** Whether a ticket's slip needs no printing any more: every printer has had it, or somebody saw to it. */
export function isSlipSettled({ db }: ServiceContext, ticketId: number): boolean {
  const settled = `SELECT 1 FROM print_jobs j WHERE source = 'kitchen_ticket' AND source_id = ? AND (closed_at IS NOT NULL
    OR (status = 'sent' AND EXISTS (SELECT 1 FROM print_job_targets WHERE print_job_id = j.id AND status = 'sent')))`;
  return db.prepare(settled).get(ticketId) !== undefined;
}

/** The printers that have had this record's paper, or may have. Those with categories had only their own items. */
export function printersWithPaper(
  { db }: ServiceContext,
  source: string,
  sourceId: number,
): { printer: number | string; category_ids: string | null; is_sure: number }[] {
  return db
    .prepare<{ printer: number | string; category_ids: string | null; is_sure: number }>(
      `SELECT IFNULL(t.printer_profile_id, t.printer_name) AS printer, p.category_ids, t.status = 'sent' AS is_sure
       FROM print_jobs j JOIN print_job_targets t ON t.print_job_id = j.id
       LEFT JOIN printer_profiles p ON p.id = t.printer_profile_id
       WHERE j.source = ? AND j.source_id = ? AND p.connection IS NOT 'preview'
         AND (t.status = 'sent' OR t.error_code = 'unconfirmed' OR (t.status = 'pending' AND t.attempts = 0))`,
    )
    .all(source, sourceId);
}

/**
 * Whether this printer may have had the record's paper: then the next one has to say that it is a copy. A printer from the
 * system's list is known by its name.
 */
export function mayBeOnPaper(
  ctx: ServiceContext,
  source: string,
  sourceId: number,
  printer: number | string,
): boolean {
  return printersWithPaper(ctx, source, sourceId).some((had) => had.printer === printer);
}

export function createJob(
  ctx: ServiceContext,
  input: JobDescription & { document_html: string; targets: readonly NewTarget[] },
): PrintJobRecord {
  const { db, user } = ctx;
  return db.transaction(() => {
    if (input.source === 'kitchen_ticket') deleteRecordedSlip(ctx, input);
    const { id } = db
      .prepare<{ id: number }>(
        `INSERT INTO print_jobs
           (job_type, station, reference, title, source, source_id, document_html, user_id, user_name, created_at)
         VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?) RETURNING id`,
      )
      .get(
        input.job_type,
        cleanStation(input.station),
        input.reference ?? null,
        input.title,
        input.source ?? null,
        input.source_id ?? null,
        input.document_html,
        user?.id ?? null,
        user?.full_name ?? null,
        now(),
      )!;
    for (const { printer_profile_id, printer_name, copies, document_html = null } of input.targets) {
      db.prepare(
        `INSERT INTO print_job_targets (print_job_id, printer_profile_id, printer_name, copies, document_html)
         VALUES (?, ?, ?, ?, ?)`,
      ).run(id, printer_profile_id, printer_name, clampCopies(copies), document_html);
    }
    if (id % PRUNE_EVERY === 0) pruneJobs(ctx);
    return getJob(ctx, id);
  });
}

/** The job that prints a slip takes the place of its record. */
function deleteRecordedSlip(
  { db }: ServiceContext,
  { source_id, reference, document_html }: JobDescription & { document_html: string },
): void {
  db.prepare(
    `DELETE FROM print_jobs WHERE source = 'kitchen_ticket' AND status = '${RECORDED}' AND closed_at IS NULL
       AND iif(source_id IS NULL, reference = ? AND document_html = ?, source_id = ?)`,
  ).run(reference ?? null, document_html, source_id ?? null);
}

/**
 * Copies that came out before one failed are not printed again. What a printer without paper may still print stays known,
 * also if it is switched off at the next try.
 */
export function markTarget(
  ctx: ServiceContext,
  targetId: number,
  status: Exclude<PrintJobTarget['status'], 'pending'>,
  error?: TargetError,
  printed = 0,
): void {
  ctx.db
    .prepare(
      `UPDATE print_job_targets SET status = ?1, attempts = attempts + 1, sent_at = ?2,
         error_code = iif(error_code = 'unconfirmed' AND ?3 <> 'no_items', error_code, ?3), error_message = ?4,
         copies = copies - ?5 WHERE id = ?6`,
    )
    .run(
      status,
      status === 'sent' ? now() : null,
      error?.code ?? null,
      error?.message ?? null,
      printed,
      targetId,
    );
}

export function finishJob(ctx: ServiceContext, id: number): PrintJobRecord {
  ctx.db
    .prepare('UPDATE print_jobs SET status = ?, finished_at = ? WHERE id = ?')
    .run(statusOf(targetsOf(ctx, [id])), now(), id);
  return getJob(ctx, id);
}

function statusOf(targets: readonly PrintJobTarget[]): PrintJobStatus {
  if (targets.length === 0) return 'failed';
  if (!targets.some(isMissed)) return 'sent';
  return targets.some(({ status }) => status === 'sent') ? 'partial' : 'failed';
}

/** Whether a printer should have printed and didn't. One that had no items in the printout missed nothing. */
export function isMissed({ status, error_code }: PrintJobTarget): boolean {
  return status !== 'sent' && !(status === 'skipped' && error_code === 'no_items');
}

export function reopenFailedTargets(ctx: ServiceContext, id: number): void {
  const missed = targetsOf(ctx, [id]).filter(isMissed);
  ctx.db.transaction(() => {
    ctx.db
      .prepare(`UPDATE print_job_targets SET status = 'pending' WHERE id IN (SELECT value FROM json_each(?))`)
      .run(JSON.stringify(missed.map((target) => target.id)));
    ctx.db.prepare(`UPDATE print_jobs SET status = 'pending', finished_at = NULL WHERE id = ?`).run(id);
  });
}

export function getJob(ctx: ServiceContext, id: number): PrintJobRecord {
  const job = ctx.db.prepare<PrintJob>(`${JOBS} WHERE id = ?`).get(id);
  if (!job) throw invalid(msg('errors.printing.print_job_no_longer_log'));
  return { job, targets: targetsOf(ctx, [id]) };
}

export function jobDocument(ctx: ServiceContext, id: number): string | null {
  const select = ctx.db.prepare<{ html: string | null }>(
    'SELECT document_html AS html FROM print_jobs WHERE id = ?',
  );
  return select.get(id)?.html ?? null;
}

export function targetDocument(ctx: ServiceContext, targetId: number): string | null {
  const select = ctx.db.prepare<{ html: string | null }>(
    'SELECT document_html AS html FROM print_job_targets WHERE id = ?',
  );
  return select.get(targetId)?.html ?? null;
}

export function setTargetDocument({ db }: ServiceContext, targetId: number, html: string | null): void {
  db.prepare('UPDATE print_job_targets SET document_html = ? WHERE id = ?').run(html, targetId);
}

export function listJobs(
  ctx: ServiceContext,
  query: ChannelData<'printing.jobs'> = {},
): PageResult<ListedPrintJob> {
  const filters = Object.entries({ status: query.status, job_type: query.job_type }).filter(
    (filter): filter is [string, NonNullable<(typeof filter)[1]>] => !!filter[1] && filter[1] !== 'all',
  );
  const where = [`status <> '${RECORDED}'`, ...filters.map(([column]) => `${column} = ?`)].join(' AND ');
  const page = paginate<PrintJob>(
    ctx.db,
    `${JOBS} WHERE ${where}`,
    filters.map(([, value]) => value),
    { ...query, orderBy: 'created_at DESC, id DESC' },
  );
  const ids = page.rows.map(({ id }) => id);
  const targets = Map.groupBy(targetsOf(ctx, ids), (target) => target.print_job_id);
  const printedSince = new Set(
    ctx.db
      .prepare<{ id: number }>(
        `SELECT id FROM print_jobs j WHERE id IN (SELECT value FROM json_each(?)) AND ${PRINTED_SINCE}`,
      )
      .all(JSON.stringify(ids))
      .map(({ id }) => id),
  );
  const rows = page.rows.map((job) => ({
    job,
    targets: targets.get(job.id) ?? [],
    printed_since: printedSince.has(job.id),
  }));
  return { ...page, rows };
}

function targetsOf(ctx: ServiceContext, jobIds: readonly number[]): PrintJobTarget[] {
  return ctx.db
    .prepare<PrintJobTarget>(
      `SELECT id, print_job_id, printer_profile_id, printer_name, copies, status, attempts, sent_at, error_code,
         error_message
       FROM print_job_targets WHERE print_job_id IN (SELECT value FROM json_each(?)) ORDER BY id`,
    )
    .all(JSON.stringify(jobIds));
}

function pruneJobs(ctx: ServiceContext): void {
  ctx.db
    .prepare(
      'DELETE FROM print_jobs WHERE id <= (SELECT id FROM print_jobs ORDER BY id DESC LIMIT 1 OFFSET ?)',
    )
    .run(KEPT_JOBS);
}

/** Each document holds the logo, and would sit in every backup. Unsent jobs keep theirs for a retry. */
export function emptySentDocuments({ db }: ServiceContext): void {
  const jobs = db
    .prepare<{ id: number }>(
      `SELECT id FROM print_jobs WHERE status = 'sent' AND created_at < ? AND document_html IS NOT NULL LIMIT ?`,
    )
    .all(new Date(Date.now() - KEEP_DOCUMENTS_MS).toISOString(), DOCUMENTS_PER_PASS);
  if (jobs.length === 0) return;
  db.transaction(() => {
    for (const { id } of jobs) {
      db.prepare('UPDATE print_jobs SET document_html = NULL WHERE id = ?').run(id);
      db.prepare('UPDATE print_job_targets SET document_html = NULL WHERE print_job_id = ?').run(id);
    }
  });
}

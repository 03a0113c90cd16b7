/** Every printout goes through here. Printer trouble is never thrown: it is recorded on the job's target. */

import { english } from '../../../shared/i18n/english.ts';
import { BROWSER_PRINTER } from '../../../shared/printing/documentPaper.ts';
import type { ReceiptSettings } from '../../../shared/settings/receipt.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { findRow } from '../../db/rows.ts';
import { maySee } from '../../may.ts';
import { platform } from '../../platform/platform.ts';
import { markedAsCopy } from '../documents/page.ts';
import { documentTranslator } from '../i18n/translatorFor.ts';
import { getSettings } from '../settings/settings.ts';
import type { ItemFilter } from './itemFilters.ts';
import {
  createJob,
  finishJob,
  getJob,
  isMissed,
  type JobDescription,
  jobDocument,
  markTarget,
  mayBeOnPaper,
  type NewTarget,
  reopenFailedTargets,
  setTargetDocument,
  type TargetError,
  targetDocument,
} from './jobs.ts';
import type { PrintJobRecord, PrintJobTarget, PrintResult } from './records.ts';
import { type Printout, sendToOne, type TargetPrinter } from './sendToOne.ts';
import { printerCategoryIds, printerCategoryNames, resolveTargets } from './targets.ts';

export type ChosenPrinter = ({ printer_profile_id: number } | { system_printer: string }) & {
  copies?: number;
};

export type PrintRequest = JobDescription & {
  html: string;
  station_id?: number | null;
  /** Taken as they are. Without them the routes choose. */
  targets?: readonly ChosenPrinter[];
  itemFilter?: ItemFilter;
  /** For receipts only: it decides the resolution, the feed, the cut and the drawer. */
  receipt?: ReceiptSettings;
};

type Paper = Pick<PrintRequest, 'html' | 'source' | 'source_id' | 'itemFilter'>;

/** `error` is set where it is known before printing that the target gets nothing. */
type PreparedTarget = NewTarget & { error?: TargetError };

/** A target picked from the system's list has no profile. A retry recognises it by this start of its name. */
const SYSTEM_PREFIX = english('errors.print_problem.system_printer', { printer: '' });

/** Kept in memory only: after a crash no job is in progress, and a retry prints. */
const jobsInProgress = new WeakMap<NodeSqliteDriver, Map<number, Promise<unknown>>>();

/** Records a job and prints it. Call it outside any transaction. */
export async function dispatchPrintJob(ctx: ServiceContext, request: PrintRequest): Promise<PrintJobRecord> {
  const { html } = request;
  const receipt = request.receipt && {
    ...request.receipt,
    // Paper may be for everybody, the money is not.
    open_drawer_after_print: request.receipt.open_drawer_after_print && maySee(ctx, 'pos.use'),
  };
  const targets = prepareTargets(ctx, request);
  // One transaction: a retry after a crash must not print the whole document on a printer that had no items.
  const record = ctx.db.transaction(() => {
    const created = createJob(ctx, { ...request, document_html: html, targets });
    created.targets.forEach(({ id }, index) => {
      const { error } = targets[index]!;
      if (error) markTarget(ctx, id, error.code === 'no_items' ? 'skipped' : 'failed', error);
    });
    return getJob(ctx, created.job.id);
  });
  const printed = await printPendingTargets(ctx, record, { html, receipt });
  const onPaper = printed.targets.filter(({ status }) => status === 'sent');
  const unprinted = itemsOfNoPrinter(ctx, onPaper.length > 0 ? onPaper : targets, request.itemFilter);
  return unprinted.length > 0 ? { ...printed, unprinted } : printed;
}

/**
 * Prints a job again on the printers that missed it, as it was then or as `current` has it. One that is printing right
 * now is answered as it stands.
 */
export async function retryPrintJob(
  ctx: ServiceContext,
  id: number,
  current?: Partial<Pick<PrintRequest, 'html' | 'itemFilter'>>,
): Promise<PrintJobRecord> {
  const record = getJob(ctx, id);
  if (jobsInProgress.get(ctx.db)?.has(id)) return record;
  const html = current?.html ?? jobDocument(ctx, id);
  if (html === null) return finishJob(ctx, id);
  reopenFailedTargets(ctx, id);
  if (current) renewOwnCopies(ctx, getJob(ctx, id), { html, itemFilter: current.itemFilter });
  // Without a receipt's settings, so that a retry never opens the drawer.
  return printPendingTargets(ctx, getJob(ctx, id), { html });
}

/** Resolves when the jobs that are printing now have their outcome in the log. */
export async function waitForPrintJobs(db: NodeSqliteDriver): Promise<void> {
  await Promise.allSettled(jobsInProgress.get(db)?.values() ?? []);
}

/** The answer of a channel that prints one thing: `sentMessage`, or what the first printer that missed it said. */
export function printResult({ html, ...job }: PrintJobRecord, sentMessage: string): PrintResult {
  const isOnPaper = job.targets.some(({ status }) => status === 'sent');
  const missed = job.targets.find(isMissed) ?? (isOnPaper ? undefined : job.targets[0]);
  return {
    ok: !missed,
    message: missed?.error_message ?? sentMessage,
    job,
    ...(html !== undefined && { html }),
  };
}

function prepareTargets(ctx: ServiceContext, request: PrintRequest): PreparedTarget[] {
  const targets = chosenTargets(ctx, request);
  if (targets.length > 0) return targets.map((target) => withOwnCopy(ctx, target, request));
  if (!platform().supports('print')) return [systemTarget(BROWSER_PRINTER)];
  const message = english('errors.print_problem.no_route', { job: request.job_type.replace('_', ' ') });
  return [
    {
      printer_profile_id: null,
      printer_name: english('errors.print_problem.none_assigned'),
      error: { code: 'no_route', message },
    },
  ];
}

function chosenTargets(ctx: ServiceContext, request: PrintRequest): NewTarget[] {
  const routed = resolveTargets(ctx, request.job_type, request.station, request.station_id);
  if (!request.targets?.length) return routed;
  return request.targets.flatMap((chosen) => {
    if ('system_printer' in chosen) {
      const name = chosen.system_printer.trim();
      return name ? systemTarget(name, chosen.copies) : [];
    }
    const printer = findRow(ctx, 'printer_profiles', chosen.printer_profile_id);
    if (!printer) return [];
    const copies = chosen.copies ?? routed.find((target) => target.printer_profile_id === printer.id)?.copies;
    return { printer_profile_id: printer.id, printer_name: printer.name, copies };
  });
}

/** A printer with categories gets its own items, and one that may have had a receipt gets it marked as a copy. */
function withOwnCopy(
  ctx: ServiceContext,
  target: NewTarget,
  { html, source, source_id, itemFilter }: Paper,
): PreparedTarget {
  const printer = target.printer_profile_id && findRow(ctx, 'printer_profiles', target.printer_profile_id);
  const categoryIds = printer && itemFilter ? printerCategoryIds(ctx, printer.category_ids) : [];
  if (!printer || !itemFilter || categoryIds.length === 0) {
    const isCopy =
      source && source_id && mayBeOnPaper(ctx, source, source_id, printer ? printer.id : target.printer_name);
    if (!isCopy) return target;
    const document_html = markedAsCopy(html, documentTranslator(ctx.db).t('printing.receipt.reprint'));
    return document_html === html ? target : { ...target, document_html };
  }
  const document_html = itemFilter.copyFor(categoryIds, printer);
  if (document_html !== null) return { ...target, document_html };
  const categories = printerCategoryNames(ctx, printer.category_ids).join(', ');
  const message = english('errors.print_problem.no_items', { printer: printer.name, categories });
  return { ...target, error: { code: 'no_items', message } };
}

function renewOwnCopies(
  ctx: ServiceContext,
  { job, targets }: PrintJobRecord,
  paper: Omit<Paper, 'source' | 'source_id'>,
): void {
  for (const target of targets.filter(({ status }) => status === 'pending')) {
    const { document_html, error } = withOwnCopy(ctx, target, { ...job, ...paper });
    setTargetDocument(ctx, target.id, document_html ?? null);
    if (error) markTarget(ctx, target.id, 'skipped', error);
  }
}

/** Each printer with categories leaves the other items to the rest, which may all do the same, or be switched off. */
function itemsOfNoPrinter(
  ctx: ServiceContext,
  targets: readonly NewTarget[],
  itemFilter?: ItemFilter,
): string[] {
  if (!itemFilter) return [];
  const limits = targets.map(({ printer_profile_id: id }) => {
    const printer = id && findRow(ctx, 'printer_profiles', id);
    return printer ? printerCategoryIds(ctx, printer.category_ids) : [];
  });
  return limits.every((limit) => limit.length > 0) ? itemFilter.namesOutside(limits.flat()) : [];
}

function printPendingTargets(
  ctx: ServiceContext,
  { job, targets }: PrintJobRecord,
  printout: Pick<Printout, 'html' | 'receipt'>,
): Promise<PrintJobRecord> {
  const cutting = printout.receipt ?? getSettings(ctx.db).receipt;
  async function print(): Promise<PrintJobRecord> {
    const pending = targets.filter(({ status }) => status === 'pending');
    // All at once: each printer has a queue of its own, and none waits for another that doesn't answer.
    const outcomes = await Promise.all(
      pending.map(async (target) => {
        const outcome = await sendToOne(printerOf(ctx, target), {
          ...printout,
          cutting,
          html: targetDocument(ctx, target.id) ?? printout.html,
          title: job.title,
          copies: target.copies,
        });
        markTarget(ctx, target.id, outcome.status, outcome.error, outcome.printed);
        return outcome;
      }),
    );
    const handedBack = outcomes.find(({ html }) => html !== undefined)?.html;
    const record = finishJob(ctx, job.id);
    if (record.job.status !== 'sent') {
      platform().log.warn(`Print job ${job.id} (${job.job_type}) did not reach every printer`, {
        printers: record.targets.filter(isMissed).map((target) => target.printer_name),
      });
    }
    return handedBack === undefined ? record : { ...record, html: handedBack };
  }

  const inProgress = jobsInProgress.get(ctx.db) ?? new Map<number, Promise<unknown>>();
  jobsInProgress.set(ctx.db, inProgress);
  const printing = print().finally(() => inProgress.delete(job.id));
  inProgress.set(job.id, printing);
  return printing;
}

function printerOf(ctx: ServiceContext, target: PrintJobTarget): TargetPrinter | undefined {
  const { printer_profile_id, printer_name } = target;
  if (printer_profile_id) return findRow(ctx, 'printer_profiles', printer_profile_id);
  if (printer_name.startsWith(SYSTEM_PREFIX)) {
    return systemPrinterProfile(printer_name.slice(SYSTEM_PREFIX.length));
  }
  return platform().supports('print') ? undefined : systemPrinterProfile(BROWSER_PRINTER);
}

function systemTarget(name: string, copies?: number): NewTarget {
  return { printer_profile_id: null, printer_name: SYSTEM_PREFIX + name, copies };
}

function systemPrinterProfile(name: string): TargetPrinter {
  return { name, kind: 'receipt', connection: 'system', address: name, is_active: 1 };
}

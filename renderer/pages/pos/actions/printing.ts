/*
 * Prints receipts in the background and turns what goes wrong into notices at the till. A new
 * receipt is fetched as HTML, sent to the printers that the plan names and submitted as one job,
 * while a reprint leaves all of that to a single call. Both hand a job with misses to the same
 * notice, whose retry goes only to the printers that failed. Receipts for one checkout result wait
 * for each other through a shared map.
 */
import type { ChannelInput } from '../../../../main/ipc/schemas/index.ts';
import type { PrintJobRecord } from '../../../../main/services/printing/records.ts';
import type { TillCheckoutResult } from '../../../../main/services/sales/records.ts';
import { english } from '../../../../shared/i18n/english.ts';
import { sayAgain } from '../../../../shared/i18n/sayAgain.ts';
import { currentT } from '../../../core/language.ts';
import { printFailure, printOutcome } from '../../../features/printPreview/index.ts';
import type { Till } from './till.ts';

/** The till prints without a preview and without holding up the next sale. Only trouble is reported. */

type Document = Omit<ChannelInput<'printing.submit'>, 'targets' | 'job_type'>;
type Targets = { printer_profile_id: number; copies?: number }[];

/**
 * A failure ends here as a notice, so the returned promise still resolves and a receipt queued
 * behind it gets its turn.
 */
async function reportingFailure(till: Till, print: () => Promise<void>): Promise<void> {
  const translator = currentT();
  await print().catch((failure) =>
    till.host.notify(printFailure(translator, translator.t('pos.till.print.failed'), failure)),
  );
}

async function printOnReceiptPrinters(till: Till, document: Document): Promise<void> {
  const { host } = till;
  const translator = currentT();
  const { t } = translator;
  const plan = await host.call('printing.plan', { job_type: 'receipt' });
  // With two printers planned and one unavailable, the receipt goes to the other. Only when none
  // is left does the plan's first problem become the error that the cashier reads.
  const targets = plan.targets
    .filter((target) => target.available)
    .map(({ printer_profile_id, copies }) => ({ printer_profile_id, copies }));
  if (targets.length === 0) {
    const problem = plan.problems[0]?.message;
    throw new Error(problem ? sayAgain(translator, problem) : t('pos.till.print.no_printer'));
  }
  await printOn(till, document, targets);
}

async function printOn(till: Till, document: Document, targets: Targets): Promise<void> {
  const printed = await till.host.call('printing.submit', { ...document, job_type: 'receipt', targets });
  if (printed.job.status === 'sent' && !printed.unprinted) return;
  // A retry comes back through here with fewer targets, so a second miss offers another retry.
  reportMissed(till, printed, (missed) => printOn(till, document, missed));
}

/**
 * The printers that missed it can be tried again by themselves: a bar pours nothing without its slip. It names the document,
 * since a printer without paper misses one receipt after the other.
 */
function reportMissed(till: Till, printed: PrintJobRecord, print: (on: Targets) => Promise<void>): void {
  const translator = currentT();
  // If one of three targets failed, with profile 7 and 2 copies, only that pair is kept. A failed
  // target without a profile id can't be addressed again, and if nothing remains the notice has no
  // button.
  const missed = printed.targets.flatMap(({ status, printer_profile_id, copies }) =>
    status === 'failed' && printer_profile_id ? { printer_profile_id, copies } : [],
  );
  const tryAgain = {
    label: translator.t('common.actions.try_again'),
    // The click comes after the first print has ended, so it needs its own failure handling.
    onClick: () => void reportingFailure(till, () => print(missed)),
  };
  const outcome = printOutcome(translator, printed);
  till.host.notify({
    ...outcome,
    body: [sayAgain(translator, printed.job.title), outcome.body].filter(Boolean).join('\n'),
    actions: missed.length > 0 ? [tryAgain] : [],
  });
}

/**
 * Keyed by the result object itself: an equal copy of it would not wait.
 */
const printing = new WeakMap<TillCheckoutResult, Promise<void>>();

/** A printer that has had one prints the next as a copy. So it waits for the outcome of the one before. */
export function printReceipt(till: Till, result: TillCheckoutResult): Promise<void> {
  const printed = (printing.get(result) ?? Promise.resolve()).then(() => printCopy(till, result));
  // Stored before anything is awaited, so three quick calls run one after the other.
  printing.set(result, printed);
  return printed;
}

function printCopy(till: Till, result: TillCheckoutResult): Promise<void> {
  const { call } = till.host;
  return reportingFailure(till, async () => {
    const { id } = result.kind === 'sale' ? result.sale : result.deposit;
    const { html } =
      result.kind === 'sale'
        ? await call('sales.receiptHtml', { id })
        : await call('deposits.receiptHtml', { id });
    const reference = result.receipt_no;
    const title = english('settings.printing.title.receipt', { number: reference });
    await printOnReceiptPrinters(till, { html, title, reference, source: result.kind, source_id: id });
  });
}

export function reprintSale(till: Till, id: number): Promise<void> {
  // Without a target only the id is sent. Each missed printer then gets its own call, and its own
  // notice if it misses again.
  async function print(target?: Targets[number]): Promise<void> {
    const { ok, job } = await till.host.call('sales.print', { id, ...target });
    if (!ok) reportMissed(till, job, async (missed) => void (await Promise.all(missed.map(print))));
  }
  return reportingFailure(till, print);
}

/** What the settings screens offer to try a printer out. */

import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { alignmentRulerHtml } from '../../../shared/printing/rollPlacement.ts';
import type { ServiceContext } from '../../context.ts';
import { requireRow } from '../../db/rows.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { platform } from '../../platform/platform.ts';
import type { PrinterReachability } from '../../platform/records.ts';
import { audit } from '../audit/audit.ts';
import { mergedReceipt, sampleReceipt } from '../documents/receipt/preview.ts';
import { renderReceiptHtml } from '../documents/receipt/renderReceiptHtml.ts';
import type { PrinterProfile } from '../settings/records.ts';
import { dispatchPrintJob, printResult } from './dispatcher.ts';
import { forRoll } from './documentPaper.ts';
import type { PrintingAnswers, PrintResult } from './records.ts';
import { receiptPrinter } from './targets.ts';

/**
 * Returned as a message instead of thrown, because having no receipt printer is an ordinary answer
 * to these tests.
 */
const NO_RECEIPT_PRINTER = english('errors.print_problem.no_receipt_printer');

/**
 * A profile that no longer exists is passed on as null, so the platform gives the answer;
 * `alignmentTest` throws in that case.
 */
export function testConnection(
  ctx: ServiceContext,
  { printer_profile_id }: ChannelData<'printing.testConnection'>,
): Promise<PrinterReachability> {
  const printer = ctx.db
    .prepare<PrinterProfile>('SELECT * FROM printer_profiles WHERE id = ?')
    .get(printer_profile_id);
  return platform().probePrinter(printer ?? null);
}

export async function alignmentTest(
  ctx: ServiceContext,
  { printer_profile_id }: ChannelData<'printing.alignmentTest'>,
): Promise<PrintResult> {
  const missing = msg('errors.printing.choose_printer_still_exists');
  const { name, paper_width } = requireRow(ctx, 'printer_profiles', printer_profile_id, missing);
  // The ruler comes in two widths: a profile set to 58 gets the narrow one and any other value the
  // one for 80. The job names its target, so it goes to the chosen printer and not to the one set
  // for receipts.
  const record = await dispatchPrintJob(ctx, {
    job_type: 'receipt',
    title: `${english('settings.printing.title.alignment_test')} · ${name}`,
    source: 'settings',
    html: alignmentRulerHtml(paper_width === 58 ? 58 : 80, name),
    targets: [{ printer_profile_id, copies: 1 }],
  });
  return printResult(record, english('settings.printers.placement.test_sent'));
}

/** Prints the sample receipt with settings that need not be saved yet. */
export async function testPrint(
  ctx: ServiceContext,
  input: ChannelData<'settings.testPrint'>,
): Promise<PrintingAnswers['settings.testPrint']> {
  // Lays the unsaved settings over the saved ones. A printer named in the request goes first, then
  // the one in these merged settings, so a newly picked printer can be tried before saving.
  const receipt = mergedReceipt(ctx, input?.receipt);
  const printer = receiptPrinter(ctx, input?.printer_profile_id ?? receipt.printer_profile_id);
  // Ends here without a job and without an audit entry.
  if (!printer) return { ok: false, message: NO_RECEIPT_PRINTER, job: null };
  // Built from the same unsaved input, so the paper shows what the screen shows. The settings are
  // then fitted to the roll of the printer found above, which may differ from the one they were
  // made for.
  const sample = sampleReceipt(ctx, input?.receipt);
  const record = await dispatchPrintJob(ctx, {
    job_type: 'receipt',
    title: english('settings.printing.title.test_receipt'),
    source: 'settings',
    html: renderReceiptHtml({ ...sample, settings: forRoll(sample.settings, printer) }),
    targets: [{ printer_profile_id: printer.id, copies: 1 }],
    receipt,
  });
  // Written after the dispatch because it records the status that the job ended up with, failures
  // included.
  audit(ctx, 'settings.receipt_test_printed', 'printer_profile', printer.id, undefined, {
    printer: printer.name,
    status: record.job.status,
    layout: receipt.layout ?? null,
  });
  return printResult(record, english('settings.receipt.toast.test_sent'));
}

export async function testDrawer(
  ctx: ServiceContext,
  input: ChannelData<'settings.testDrawer'>,
): Promise<PrintingAnswers['settings.testDrawer']> {
  // Unlike the test receipt, this passes on only the printer in the request and adds no choice
  // from unsaved receipt settings.
  const printer = receiptPrinter(ctx, input?.printer_profile_id);
  // Both branches have the same shape, so the audit entry below records a missing printer just
  // like a drawer that did not open.
  const result = printer
    ? await platform().openCashDrawer(printer)
    : { ok: false, message: NO_RECEIPT_PRINTER };
  audit(ctx, 'settings.drawer_tested', 'printer_profile', null, undefined, result);
  return result;
}

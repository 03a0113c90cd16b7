import { msg } from '../../../../shared/i18n/descriptor.ts';
import { english } from '../../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../../context.ts';
import { AppError } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { may } from '../../../may.ts';
import { audit } from '../../audit/audit.ts';
import { openDrawer } from '../../cash/openDrawer.ts';
import { renderReceiptHtml } from '../../documents/receipt/renderReceiptHtml.ts';
import { dispatchPrintJob, printResult } from '../../printing/dispatcher.ts';
import { itemFilterFor } from '../../printing/itemFilters.ts';
import type { PrintResult } from '../../printing/records.ts';
import { receiptPrinter } from '../../printing/targets.ts';
import { getSettings } from '../../settings/settings.ts';
import { receiptContext } from './context.ts';

/** Prints a sale's receipt again, on the printer asked for or else where receipts are routed. */
export async function reprintReceipt(
  ctx: ServiceContext,
  input: ChannelData<'sales.print'>,
): Promise<PrintResult> {
  if (!may(ctx, 'sale.print') && !may(ctx, 'sale.reprint')) {
    throw new AppError('forbidden', msg('errors.permission'), { permission: 'sale.print' }, 403);
  }
  const { id, printer_profile_id, copies = 1 } = input;
  const original = input.original && awaitsFirstReceipt(ctx, 'sale', id);
  const context = receiptContext(ctx, id, original ? {} : { copyLabel: 'REPRINT' });
  const { receipt_no } = context.sale;
  const { receipt } = getSettings(ctx.db);
  const printer = printer_profile_id ? receiptPrinter(ctx, printer_profile_id) : undefined;
  const record = await dispatchPrintJob(ctx, {
    job_type: 'receipt',
    reference: receipt_no,
    title: english(original ? 'settings.printing.title.receipt' : 'settings.printing.title.reprint', {
      number: receipt_no,
    }),
    html: renderReceiptHtml(context),
    source: 'sale',
    source_id: id,
    receipt,
    targets: printer && [{ printer_profile_id: printer.id, copies }],
    itemFilter: itemFilterFor(ctx, 'sale', id),
  });
  // With that setting on, the roll itself ends with the drawer's pulse.
  if (input.openDrawer && printer && !receipt.open_drawer_after_print && may(ctx, 'pos.use'))
    ctx.db.afterCommit(() => openDrawer(printer));
  if (!original) audit(ctx, 'sale.reprinted', 'sale', id);
  return printResult(record, english('errors.print_problem.sent'));
}

const RECEIPTED = {
  sale: 'sales',
  deposit: 'deposit_receipts',
  customer_payment: 'customer_payments',
} as const;

/**
 * The person's own latest sale, deposit or payment at one till, while no receipt has been printed for it. A printer that
 * could not be reached printed none; one that failed later may have. What comes in from a website under that person's name
 * has no shift.
 */
export function awaitsFirstReceipt(
  { db, user }: ServiceContext,
  source: keyof typeof RECEIPTED,
  id: number,
): boolean {
  const table = RECEIPTED[source];
  const found = db
    .prepare(
      `SELECT 1 FROM ${table} s WHERE s.id = ? AND s.user_id = ?
         AND NOT EXISTS (
           SELECT 1 FROM ${table} later WHERE later.id > s.id AND +later.user_id = s.user_id
             AND later.device_id IS s.device_id AND later.shift_id IS NOT NULL)
         AND NOT EXISTS (
           SELECT 1 FROM print_jobs j JOIN print_job_targets t ON t.print_job_id = j.id
           WHERE j.job_type = 'receipt' AND j.source = ? AND j.source_id = s.id
             AND (t.status IN ('pending', 'sent') OR t.error_code IN ('rejected', 'unconfirmed', 'print_failed')))`,
    )
    .get(id, user?.id, source);
  return Boolean(found);
}

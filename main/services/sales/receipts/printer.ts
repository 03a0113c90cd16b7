/*
 * Sends a repeat of a sale's receipt to paper and answers with how the printing went. The
 * permission check comes first, then the receipt is laid out with its copy mark, handed to the
 * print dispatcher and awaited. The audit entry is written only after the dispatcher has answered,
 * and the dispatcher's record is turned into the result for the window.
 */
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
  // Either right is enough here, while the error names only `sale.print`.
  if (!may(ctx, 'sale.print') && !may(ctx, 'sale.reprint')) {
    throw new AppError('forbidden', msg('errors.permission'), { permission: 'sale.print' }, 403);
  }
  // `copies` counts only together with a named printer, since it travels inside `targets`. Without
  // one, `targets` stays undefined and the dispatcher picks the printers.
  const { id, printer_profile_id, copies = 1 } = input;
  // The mark is fixed here and not taken from the input, so even the seller's latest sale comes
  // out as a copy on this path.
  const context = receiptContext(ctx, id, { copyLabel: 'REPRINT', printer_profile_id });
  const { receipt_no } = context.sale;
  const { receipt } = getSettings(ctx.db);
  const printer = printer_profile_id ? receiptPrinter(ctx, printer_profile_id) : undefined;
  const record = await dispatchPrintJob(ctx, {
    job_type: 'receipt',
    reference: receipt_no,
    title: english('settings.printing.title.reprint', { number: receipt_no }),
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
  // A printer that is off comes back as a result and is still audited; a dispatch that throws
  // leaves no entry.
  audit(ctx, 'sale.reprinted', 'sale', id);
  return printResult(record, english('errors.print_problem.sent'));
}

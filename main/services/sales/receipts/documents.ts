import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { AppError } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { may } from '../../../may.ts';
import { audit } from '../../audit/audit.ts';
import { storedCustomer } from '../../customers/storedCustomer.ts';
import { renderDepositReceiptHtml, renderDepositReceiptText } from '../../documents/receipt/deposit.ts';
import { renderReceiptHtml } from '../../documents/receipt/renderReceiptHtml.ts';
import { renderReceiptText } from '../../documents/receipt/text.ts';
import { businessCallingCode } from '../../settings/callingCode.ts';
import type { ReceiptContact, SalesAnswers } from '../records.ts';
import { depositContext, type ReceiptOptions, receiptContext } from './context.ts';
import { awaitsFirstReceipt, isOwnLatest } from './firstReceipt.ts';

/** Whatever the window asks for, an older receipt says what it is: it could serve the next customer as a first. */
export function receiptDocument(
  ctx: ServiceContext,
  { id, ...options }: ChannelData<'sales.receiptHtml'>,
): SalesAnswers['sales.receiptHtml'] {
  // Refused, it was never printed again.
  const context = ctx.db.transaction(() =>
    receiptContext(ctx, id, { ...options, ...copyLabelFor(ctx, 'sale', id, options) }),
  );
  return { html: renderReceiptHtml(context) };
}

export function depositDocument(
  ctx: ServiceContext,
  { id, ...options }: ChannelData<'deposits.receiptHtml'>,
): SalesAnswers['deposits.receiptHtml'] {
  const context = ctx.db.transaction(() =>
    depositContext(ctx, id, { ...options, ...copyLabelFor(ctx, 'deposit', id, options) }),
  );
  return { html: renderDepositReceiptHtml(context), text: renderDepositReceiptText(context) };
}

/**
 * Without the right to reprint, a person gets only the receipt of what they have just sold or taken. That one has no mark
 * yet: the printers that may have had it print it as a copy, and the others as their first.
 */
function copyLabelFor(
  ctx: ServiceContext,
  source: 'sale' | 'deposit',
  id: number,
  { copyLabel }: ReceiptOptions,
): ReceiptOptions {
  const isLatest = isOwnLatest(ctx, source, id);
  if (!may(ctx, 'sale.reprint') && !(may(ctx, 'sale.print') && isLatest)) {
    throw new AppError('forbidden', msg('errors.permission'), { permission: 'sale.reprint' }, 403);
  }
  if (!awaitsFirstReceipt(ctx, source, id))
    audit(ctx, `${source}.reprinted`, source === 'sale' ? 'sale' : 'deposit_receipt', id);
  return { copyLabel: isLatest ? copyLabel : 'REPRINT' };
}

/** What the print preview fills a WhatsApp message or an e-mail with. */
export function receiptContact(ctx: ServiceContext, { id }: { id: number }): ReceiptContact {
  const context = receiptContext(ctx, id);
  const { receipt_no, customer_id } = context.sale;
  const customer = customer_id ? storedCustomer(ctx, customer_id) : undefined;
  return {
    receipt_no,
    text: renderReceiptText(context),
    customer_name: customer?.name ?? null,
    phone: customer?.whatsapp || customer?.phone || null,
    email: customer?.email || null,
    calling_code: businessCallingCode(ctx.db),
  };
}

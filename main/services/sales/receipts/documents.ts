import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { AppError } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { may } from '../../../may.ts';
import { audit } from '../../audit/audit.ts';
import { storedCustomer } from '../../customers/customers.ts';
import { renderDepositReceiptHtml, renderDepositReceiptText } from '../../documents/receipt/deposit.ts';
import { renderReceiptHtml } from '../../documents/receipt/renderReceiptHtml.ts';
import { renderReceiptText } from '../../documents/receipt/text.ts';
import { businessCallingCode } from '../../settings/callingCode.ts';
import type { ReceiptContact, SalesAnswers } from '../records.ts';
import { depositContext, receiptContext } from './context.ts';
import { awaitsFirstReceipt } from './printer.ts';

/** Whatever the window asks for, a second receipt says what it is: it could serve the next customer as a first. */
export function receiptDocument(
  ctx: ServiceContext,
  { id, ...options }: ChannelData<'sales.receiptHtml'>,
): SalesAnswers['sales.receiptHtml'] {
  const isFirst = awaitsFirstReceipt(ctx, 'sale', id);
  const context = receiptContext(ctx, id, { ...options, copyLabel: isFirst ? options.copyLabel : 'REPRINT' });
  if (!isFirst) audit(ctx, 'sale.reprinted', 'sale', id);
  return { html: renderReceiptHtml(context) };
}

/** Without the right to reprint, a person gets only the first receipt of the deposit they have just taken. */
export function depositDocument(
  ctx: ServiceContext,
  { id, ...options }: ChannelData<'deposits.receiptHtml'>,
): SalesAnswers['deposits.receiptHtml'] {
  const isFirst = awaitsFirstReceipt(ctx, 'deposit', id);
  if (!may(ctx, 'sale.reprint') && !(may(ctx, 'sale.print') && isFirst)) {
    throw new AppError('forbidden', msg('errors.permission'), { permission: 'sale.reprint' }, 403);
  }
  const context = depositContext(ctx, id, { ...options, copyLabel: isFirst ? options.copyLabel : 'REPRINT' });
  if (!isFirst) audit(ctx, 'deposit.reprinted', 'deposit_receipt', id);
  return { html: renderDepositReceiptHtml(context), text: renderDepositReceiptText(context) };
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

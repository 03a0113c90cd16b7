/*
 * Turns a stored quote into a document and hands it out as a PDF or by e-mail. Both ways start
 * from documentContext, which gathers the quote, letterhead, customer, paper and payment for the
 * renderers. The e-mail is rendered first and then queued in a transaction that reads the quote
 * again, checks its status and marks it as sent. Saving a PDF changes nothing in the quote's row.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { AppError, invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { renderInvoiceEmail } from '../documents/email/quote.ts';
import { letterhead } from '../documents/letterhead.ts';
import { offerPdf } from '../documents/pdf.ts';
import { renderInvoiceHtml } from '../documents/quote/document.ts';
import type { DocumentContext } from '../documents/quoteContext.ts';
import { type OutgoingMessage, queueMessage } from '../messages/outbox.ts';
import { documentPaper } from '../printing/documentPaper.ts';
import { getInvoice, readInvoice } from './quotes.ts';
import type { QuoteAnswers, SentQuote } from './records.ts';

export function documentContext(ctx: ServiceContext, id: number): DocumentContext {
  const { invoice, items } = getInvoice(ctx, id);
  const head = letterhead(ctx, invoice);
  const customer = ctx.db
    .prepare<DocumentContext['customer']>('SELECT name, phone, email, address FROM customers WHERE id = ?')
    .get(invoice.customer_id);
  // Where the sale came to another total, with more goods or a discount, only its receipt adds up.
  const payment = ctx.db
    .prepare<NonNullable<DocumentContext['payment']>>(
      `SELECT paid_total AS paid, balance_due AS balance, total - paid_total - balance_due AS returned, due_date
       FROM sales WHERE id = ? AND total = ?`,
    )
    .get(invoice.sale_id, invoice.total);
  // The settings come after the spread letterhead so that the A4 width replaces the one set there.
  // If the customer's row is not found, the name joined to the quote stands in, or an empty one.
  return {
    ...head,
    settings: { ...head.settings, paper_width: 'a4' },
    invoice,
    items,
    customer: customer ?? { name: invoice.customer_name ?? '' },
    preparedBy: invoice.prepared_by,
    paper: documentPaper(ctx, 'invoice'),
    payment: payment ?? null,
  };
}

export async function saveInvoicePdf(
  ctx: ServiceContext,
  { id }: { id: number },
): Promise<QuoteAnswers['invoices.pdf']> {
  const context = documentContext(ctx, id);
  const { invoice_no } = context.invoice;
  return {
    ...(await offerPdf(msg('shell.files.save_quote'), invoice_no, renderInvoiceHtml(context))),
    invoice_no,
  };
}

/** E-mails the quote, with its document attached. */
export function emailInvoice(
  ctx: ServiceContext,
  { id, recipient, message }: ChannelData<'invoices.send'>,
): SentQuote {
  const context = documentContext(ctx, id);
  const { subject, html, text } = renderInvoiceEmail(context, message);
  // The attachment is the HTML document itself, named after the quote's number, and not the PDF
  // that saveInvoicePdf offers.
  const document = {
    name: `${context.invoice.invoice_no}.html`,
    mime: 'text/html',
    content: renderInvoiceHtml(context),
  };
  return sendInvoice(ctx, id, { recipient, subject, body: text, html, document });
}

type QuoteEmail = Pick<OutgoingMessage, 'subject' | 'body' | 'html'> & {
  /** The customer's own address when absent. */
  recipient?: string | null;
  document?: OutgoingMessage['attachment'];
};

/** Queues the e-mail and marks the quote as sent. An expired quote may still be sent. */
function sendInvoice(ctx: ServiceContext, id: number, email: QuoteEmail): SentQuote {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    const quote = readInvoice(ctx, id);
    if (quote.status === 'cancelled') {
      throw new AppError('invoice_cancelled', msg('errors.invoices.cancelled_quote_cannot_sent'));
    }
    if (quote.status === 'fulfilled') {
      throw new AppError('invoice_fulfilled', msg('errors.invoices.quote_already_become_sale'));
    }
    // Only a missing recipient falls back to the customer's address. One given as blank stays
    // blank after trimming and is refused below.
    const recipient = (email.recipient ?? quote.customer_email ?? '').trim();
    if (!recipient) {
      const customer_name = quote.customer_name ?? 'This customer';
      throw invalid(msg('errors.invoices.customer_name_no_email_address_send', { customer_name }));
    }
    // The key combines the quote, its last change and the recipient. Sending the same state to the
    // same address again gives the same key, while another address or a new updated_at gives a
    // different one.
    const messageId = queueMessage(ctx, {
      channel: 'email',
      recipient,
      subject: email.subject,
      body: email.body,
      html: email.html,
      attachment: email.document,
      dedupe_key: ['invoice', id, quote.updated_at, 'email', recipient].join(':'),
      source: 'invoice',
      source_id: id,
    });
    // A null id means that no message was added. That is only reported to the caller and in the
    // audit entry: the quote is marked as sent either way.
    const queued = messageId !== null;
    // The customer holds it as it is here, whatever another computer has changed in it before.
    const sent_at = now();
    updateRow(ctx, 'invoices', id, { status: 'sent', sent_at, ordered_at: sent_at });
    audit(ctx, 'invoice.sent', 'invoice', id, null, { invoice_no: quote.invoice_no, recipient, queued });
    return { queued, recipient, invoice: readInvoice(ctx, id) };
  });
}

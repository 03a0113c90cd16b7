/*
 * Connects the invoice channels to the functions that do their work and names the permission that
 * each needs. Reading and writing share one permission each, while sending, cancelling and making
 * a cart have their own. The loop at the end adds a check of the quote's owner.
 */
import { after, done, handle, serve } from '../../ipc/registry.ts';
import { longRead } from '../../platform/longReads/longRead.ts';
import { renderInvoiceHtml } from '../documents/quote/document.ts';
import { assertCanLeave } from '../messages/reminderChannels.ts';
import { ownRecordsOnly } from '../users/visibility.ts';
import { invoiceToCart } from './fulfilment.ts';
import { getInvoice, listInvoices } from './quotes.ts';
import { cancelInvoice, saveInvoice, saveInvoiceCustomFields } from './saveQuote.ts';
import { documentContext, emailInvoice, saveInvoicePdf } from './sending.ts';

export function registerInvoiceHandlers(): void {
  const see = { permission: 'invoice.view' } as const;
  const write = { permission: 'invoice.create' } as const;

  serve('invoices.list', see, (ctx, query) =>
    query?.search || query?.sort ? longRead(ctx, 'invoices.list', query) : listInvoices(ctx, query),
  );
  serve('invoices.get', see, (ctx, { id }) => getInvoice(ctx, id));
  serve('invoices.save', write, saveInvoice);
  serve('invoices.html', see, (ctx, { id }) => ({ html: renderInvoiceHtml(documentContext(ctx, id)) }));
  serve('invoices.pdf', see, saveInvoicePdf);
  handle('invoices.send', { permission: 'invoice.send' }, (app, request) => {
    // Checked before the request is handled, so a refusal leaves the quote unsent and nothing
    // queued.
    assertCanLeave(app, 'email');
    return emailInvoice(app.serviceContext(), request);
  });
  serve('invoices.toCart', { permission: 'invoice.convert' }, (ctx, { id }) => invoiceToCart(ctx, id));
  serve('invoices.saveCustomFields', write, after(saveInvoiceCustomFields, done));
  serve('invoices.cancel', { permission: 'invoice.cancel' }, cancelInvoice);

  // The list is not among these: the owner is looked up by a single id, which a list doesn't have.
  for (const verb of [
    'get',
    'save',
    'html',
    'pdf',
    'send',
    'toCart',
    'saveCustomFields',
    'cancel',
  ] as const) {
    ownRecordsOnly(`invoices.${verb}`, {
      entity: 'invoice',
      owners: 'SELECT user_id AS o FROM invoices WHERE id = ?',
    });
  }
}

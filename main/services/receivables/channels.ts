/*
 * Registers the channels through which customer payments, balances, statements and reminders are
 * reached, along with the permission each one asks for. Handlers given to `serve` work on a
 * service context and those given to `handle` on the app, which also holds the notification
 * center. Many pass straight on to a service; others check something first or read a fresh record
 * for the reply. Long lists, exports and statements are read through `longRead` under a name.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { handle, serve } from '../../ipc/registry.ts';
import { longRead } from '../../platform/longReads/longRead.ts';
import { audit } from '../audit/audit.ts';
import { getCustomer } from '../customers/customers.ts';
import { renderPaymentReceiptHtml } from '../documents/account/paymentReceipt.ts';
import { assertCanLeave, reminderChannels } from '../messages/reminderChannels.ts';
import { receiptHead } from '../printing/documentPaper.ts';
import { assertMayTakePayment } from '../sales/collecting.ts';
import { readSale } from '../sales/queries.ts';
import { awaitsFirstReceipt } from '../sales/receipts/firstReceipt.ts';
import { voidPayment } from '../sales/voidPayment.ts';
import { saveCsv } from '../settings/saveCsv.ts';
import { reminderHistory, setOptOut } from './customerMessages.ts';
import { chosenSales, getPayment, receivePaymentInShift } from './payments.ts';
import { customerReceivable, openSales } from './receivables.ts';
import { scanRemindersAt } from './reminders.ts';
import { sendByHand } from './sendByHand.ts';
import { saveStatements } from './statementPdf.ts';

export function registerReceivableHandlers(): void {
  const viewSales = { permission: 'sale.view' } as const;
  const viewCustomers = { permission: 'customer.view' } as const;

  serve('customers.receivePayment', { permission: 'customer.credit', once: true }, (ctx, payment) => {
    receivePaymentInShift(ctx, payment);
    return getCustomer(ctx, { id: payment.customer_id });
  });
  serve(
    'payments.record',
    {
      permission: ['customer.credit', 'pos.use'],
      once: true,
      // What is owed at this moment on the chosen sales, or on the whole account when none is
      // chosen. It is compared with the caller's `booked_so_far`: with 3000 and 1500 open on two
      // chosen sales this gives 4500, so a form that still says 3000 is refused as overtaken.
      booked(ctx, payment) {
        const chosen = chosenSales(payment);
        return chosen.length > 0
          ? chosen.reduce((sum, id) => sum + readSale(ctx, id).balance_due, 0)
          : customerReceivable(ctx, payment.customer_id).balance;
      },
    },
    (ctx, payment) => {
      // Comes first so that a refusal leaves no payment behind.
      assertMayTakePayment(ctx, payment);
      return getPayment(ctx, { id: receivePaymentInShift(ctx, payment) });
    },
  );
  serve('payments.void', { permission: 'customer.credit', once: true }, voidPayment);
  serve('payments.get', viewSales, getPayment);
  serve('payments.receiptHtml', viewSales, (ctx, { id, ...options }) => {
    const payment = getPayment(ctx, { id });
    // The first receipt keeps the label of the request. A later one says REPRINT whatever the
    // request holds, and leaves an audit entry.
    const isFirst = awaitsFirstReceipt(ctx, 'customer_payment', id);
    const copyLabel = isFirst ? options.copyLabel : 'REPRINT';
    if (!isFirst) audit(ctx, 'payment.reprinted', 'customer_payment', id);
    return { html: renderPaymentReceiptHtml({ ...receiptHead(ctx, payment), payment, copyLabel }) };
  });
  serve('payments.list', viewSales, (ctx, query) => longRead(ctx, 'payments.list', query));
  serve('payments.exportCsv', { permission: 'reports.export' }, async (ctx, query) =>
    saveCsv(
      ctx,
      msg('sales.payments.export_title'),
      'payments',
      await longRead(ctx, 'payments.exportCsv', query),
      query,
    ),
  );

  const viewAccount = { permission: ['customer.view', 'customer.credit'] } as const;
  serve('receivables.customer', viewAccount, (ctx, { id }) => customerReceivable(ctx, id));
  serve('receivables.openSales', viewSales, (ctx, { customer_id }) => openSales(ctx, customer_id));
  serve('receivables.statementPdf', viewCustomers, async (ctx, { ids }) =>
    saveStatements(ctx, ids, await longRead(ctx, 'receivables.statements', ids)),
  );
  handle('receivables.channels', viewCustomers, reminderChannels);
  handle('receivables.runReminders', { permission: 'settings.manage' }, (app) => {
    const scan = scanRemindersAt(app, new Date());
    // Comes after the scan, so that whatever the scan has queued is there to be flushed.
    app.notificationCenter.flushSoon();
    return scan;
  });
  handle('receivables.send', { permission: 'customer.credit' }, (app, request) => {
    // Stands outside the promise: when it throws, nothing is sent or flushed. Once sending has
    // begun, `finally` flushes after a failure too and still passes on the result or the error.
    assertCanLeave(app, request.channel);
    return sendByHand(app.serviceContext(), request).finally(() => app.notificationCenter.flushSoon());
  });
  serve('receivables.reminders', viewCustomers, reminderHistory);
  serve('receivables.setOptOut', { permission: 'customer.manage' }, (ctx, input) => {
    // `setOptOut` returns nothing, so the account is read again for the reply.
    setOptOut(ctx, input);
    return customerReceivable(ctx, input.id);
  });
}

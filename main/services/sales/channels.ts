/*
 * Ties channel names for sales, deposits, held sales, lay-bys and deliveries to the services that
 * answer them. An entry carries the permission or module it asks for, and the handler either is
 * the service itself or a small arrow that unpacks the input and adds what the service needs, such
 * as today's date or a right of the caller. Calls wrapped in ownRecordsOnly name a channel
 * registered just above them, so the two strings have to stay equal. The rules of selling,
 * refunding and voiding stay in the services.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { after, done, handle, serve } from '../../ipc/registry.ts';
import { may } from '../../may.ts';
import { longRead } from '../../platform/longReads/longRead.ts';
import { setDueDate } from '../receivables/receivables.ts';
import { today } from '../settings/clock.ts';
import { saveCsv } from '../settings/saveCsv.ts';
import { ownRecordsOnly } from '../users/visibility.ts';
import { createDelivery, listDeliveries, saveDeliveryDetails, setDeliveryStatus } from './deliveries.ts';
import { depositsForWork, getDeposit, voidDeposit } from './deposits.ts';
import { deleteHeld, holdSale, laybyPaid, listHeld, resumeHeld } from './held.ts';
import { cancelLayby, createLayby, laybyPayments, payLayby, voidLaybyPayment } from './layby.ts';
import { isQuickList, listSales } from './list.ts';
import {
  findByReceiptNo,
  getSale,
  openSale,
  readSale,
  recentSales,
  SALE_TO_OPEN,
  saveSaleCustomFields,
} from './queries.ts';
import { depositDocument, receiptContact, receiptDocument } from './receipts/documents.ts';
import { reprintReceipt } from './receipts/printer.ts';
import { sendSaleReceipt } from './receipts/sending.ts';
import { refundSale } from './refunds.ts';
import { checkoutAtTill, discardCart, setTraining, tryCheckout } from './till.ts';
import { voidSale } from './voids.ts';

const sell = { permission: 'sale.create' } as const;
const view = { permission: 'sale.view' } as const;

export function registerSalesHandlers(): void {
  handle('sales.checkout', { ...sell, once: true }, checkoutAtTill);
  serve('sales.tryCheckout', sell, tryCheckout);
  handle('session.training', { permission: 'pos.use' }, setTraining);

  // A query that isQuickList accepts is answered here by listSales; the others go through longRead
  // under the same name. Both branches get the same query and date, so a change to the filters has
  // to hold for both.
  serve('sales.list', view, (ctx, query = {}) =>
    isQuickList(ctx, query, today(ctx))
      ? listSales(ctx, query, today(ctx))
      : longRead(ctx, 'sales.list', query, today(ctx)),
  );
  // The right to see profit is worked out here, where ctx is at hand, and travels on as a plain
  // argument of the long read.
  serve('sales.summary', view, (ctx, query = {}) =>
    longRead(ctx, 'sales.summary', query, today(ctx), may(ctx, 'reports.profit')),
  );
  serve('sales.get', view, (ctx, { id }) => getSale(ctx, id));
  ownRecordsOnly('sales.get', SALE_TO_OPEN);
  serve('sales.open', view, after(openSale, done));
  serve('sales.recent', view, (ctx, query) => recentSales(ctx, query?.limit));
  serve('sales.byReceiptNo', view, (ctx, { code }) => findByReceiptNo(ctx, code));
  serve('sales.saveCustomFields', view, after(saveSaleCustomFields, done));
  // This asks for the credit right instead of the right to view sales. The sale is read after
  // setDueDate, so the answer carries the new date.
  serve('sales.setDueDate', { permission: 'customer.credit' }, (ctx, change) => {
    setDueDate(ctx, change);
    return readSale(ctx, change.id);
  });
  serve('sales.exportCsv', { permission: 'reports.export' }, async (ctx, query = {}) => {
    // The rows are awaited before saveCsv is called, so a failed read rejects the call before
    // saveCsv starts. query.lines then only picks the title and file name; the same query has
    // already gone into the read.
    const file = await longRead(ctx, 'sales.export', query, today(ctx));
    return query.lines
      ? saveCsv(ctx, msg('shell.files.sale_lines'), 'sale-lines', file, query)
      : saveCsv(ctx, msg('shell.files.sales'), 'sales', file, query);
  });

  // Anybody who sees sales may ask: the services want the approval of somebody who holds the right.
  serve('sales.void', view, voidSale);
  serve(
    'sales.refund',
    {
      ...view,
      once: true,
      // Gives the refund totals already recorded on the sale: after returns of 500 and 200 it is
      // [500, 200], and with no returns it is an empty list.
      booked: (ctx, { sale_id }) => getSale(ctx, sale_id).returns.map(({ refund_total }) => refund_total),
    },
    refundSale,
  );
  serve('deposits.void', view, voidDeposit);

  const reprint = { permission: 'sale.reprint' } as const;
  serve('sales.receiptContact', reprint, receiptContact);
  serve('sales.sendReceipt', sell, sendSaleReceipt);
  // Either the right to print or the right to reprint will do.
  serve('sales.print', {}, reprintReceipt);
  // The services look whether it is what the person has just sold or taken.
  serve('sales.receiptHtml', {}, receiptDocument);
  serve('deposits.receiptHtml', {}, depositDocument);

  serve('deposits.get', view, (ctx, { id }) => getDeposit(ctx, id));
  serve('deposits.forWork', view, depositsForWork);

  serve('sales.discardCart', sell, after(discardCart, done));
  serve('sales.hold', { ...sell, once: true }, holdSale);
  serve('sales.heldList', sell, listHeld);
  serve('sales.resumeHeld', sell, resumeHeld);
  // Unlike the entries that end in done, this one pairs the deletion with listHeld.
  serve('sales.deleteHeld', sell, after(deleteHeld, listHeld));

  serve('layby.create', { permission: 'pos.use', module: 'layby', once: true }, createLayby);
  // Paying again on one lay-by is ordinary, so laybyPaid looks up by id what it has already
  // received, as the refund entry does with its returns.
  serve(
    'layby.pay',
    { permission: 'pos.use', module: 'layby', once: true, booked: (ctx, { id }) => laybyPaid(ctx, id) },
    payLayby,
  );
  serve('layby.payments', { permission: 'pos.use', module: 'layby' }, laybyPayments);
  serve('layby.voidPayment', { permission: ['pos.use', 'sale.refund'], module: 'layby' }, voidLaybyPayment);
  serve('layby.cancel', { permission: ['pos.use', 'sale.refund'], module: 'layby' }, cancelLayby);

  const deliver = { ...sell, module: 'delivery' } as const;
  // The query finds the person on a delivery by its id, the single placeholder. Both changes to an
  // existing delivery share it; createDelivery has no row yet to look up.
  const ownDeliveries = {
    entity: 'delivery',
    owners: 'SELECT user_id AS o FROM deliveries WHERE id = ?',
  } as const;
  serve('deliveries.list', { ...view, module: 'delivery' }, listDeliveries);
  serve('deliveries.create', deliver, createDelivery);
  serve('deliveries.saveDetails', deliver, after(saveDeliveryDetails, done));
  ownRecordsOnly('deliveries.saveDetails', ownDeliveries);
  serve('deliveries.setStatus', deliver, after(setDeliveryStatus, done));
  ownRecordsOnly('deliveries.setStatus', ownDeliveries);
}

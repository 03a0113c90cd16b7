/*
 * Connects the channels for suppliers and purchase orders to the functions that do the work, each
 * with the permission and module it needs. A handler that writes mostly calls the writing function
 * first and then reads the order or supplier again, so that the answer shows what is now stored.
 * Some reads go to longRead under a name instead of being done here. Several writing channels pass
 * once, and some of them booked, a function that reads figures already stored. The last block
 * names the channels where a record's owner counts.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { AppError } from '../../errors.ts';
import { after, done, serve } from '../../ipc/registry.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { may } from '../../may.ts';
import type { CsvFile } from '../../platform/csv.ts';
import { longRead } from '../../platform/longReads/longRead.ts';
import { platform } from '../../platform/platform.ts';
import { registerArea } from '../approvals/areas.ts';
import { trail } from '../approvals/requests.ts';
import { today } from '../settings/clock.ts';
import { saveCsv } from '../settings/saveCsv.ts';
import { ownRecordsOnly } from '../users/visibility.ts';
import { ACTS_ON_ANY_ORDER } from './access.ts';
import { markRepeated } from './bookedApart.ts';
import { purchaseLineTemplateCsv, purchaseOrderCsv } from './exports.ts';
import { purchaseOrderArea, setPurchaseStatus } from './orderStatus.ts';
import { getPurchaseOrder, listPurchaseOrders, orderItems } from './orders.ts';
import { paySupplier, voidSupplierPayment } from './payments.ts';
import { addCosts, correctPrices } from './priceCorrections.ts';
import { receiveGoods, saveInvoiceNo } from './receiving.ts';
import { draftReorders, lastOrders } from './reorder.ts';
import { getSupplierReturn, listSupplierReturns, returnToSupplier } from './returns.ts';
import { assertWarehouseChosen, savePurchaseOrder } from './saveOrder.ts';
import { changeOrderSupplier } from './supplierChange.ts';
import { supplierAccount } from './supplierHistory.ts';
import {
  deleteSupplier,
  exportSuppliersCsv,
  importSuppliers,
  listSuppliers,
  saveSupplier,
  storedSupplier,
} from './suppliers.ts';

export function registerPurchasingHandlers(): void {
  registerSuppliers();
  registerOrders();
  registerArea('purchase_order', purchaseOrderArea);
}

function registerSuppliers(): void {
  const module = 'suppliers';
  const view = { permission: 'supplier.view', module } as const;
  const manage = { permission: 'supplier.manage', module } as const;

  serve('suppliers.list', view, listSuppliers);
  serve('suppliers.get', view, (ctx, query) => longRead(ctx, 'suppliers.get', query));
  // saveSupplier gives the id that supplierAccount reads, so the supplier is stored before the
  // account is put together.
  serve('suppliers.save', manage, (ctx, input) => supplierAccount(ctx, saveSupplier(ctx, input)));
  serve('suppliers.delete', manage, after(deleteSupplier, done));
  // The account in the answer is read only after paySupplier is through, while booked reads the
  // balance as it stands when called.
  serve(
    'suppliers.pay',
    { ...manage, once: true, booked: (ctx, { supplier_id }) => storedSupplier(ctx, supplier_id).balance },
    (ctx, input) => {
      paySupplier(ctx, input);
      return supplierAccount(ctx, input.supplier_id);
    },
  );
  serve('suppliers.voidPayment', { ...manage, once: true }, (ctx, input) =>
    supplierAccount(ctx, voidSupplierPayment(ctx, input)),
  );
  serve('suppliers.exportCsv', { permission: 'reports.export', module }, (ctx, query) =>
    saveCsv(ctx, msg('shell.files.suppliers'), 'suppliers', exportSuppliersCsv(ctx, query)),
  );
  serve('suppliers.import', manage, importSuppliers);
}

function registerOrders(): void {
  const module = 'purchasing';
  const view = { permission: 'purchase.view', module } as const;
  const create = { permission: 'purchase.create', module } as const;
  const receive = { permission: 'purchase.receive', module } as const;
  // What the supplier's invoice says otherwise is entered by whoever ordered, or by whoever keeps the supplier's account.
  const bill = { permission: ['purchase.approve', 'supplier.manage'], module } as const;

  serve('purchasing.list', view, listPurchaseOrders);
  serve('purchasing.get', view, getPurchaseOrder);
  // The warehouse is checked before savePurchaseOrder writes anything, so an order refused there
  // leaves nothing behind.
  serve('purchasing.save', { ...create, once: true }, (ctx, input) => {
    assertWarehouseChosen(ctx, input);
    return getPurchaseOrder(ctx, { id: savePurchaseOrder(ctx, input) });
  });
  // The order and its approval trail are both read after the status has changed, so the answer
  // fits the new status.
  serve('purchasing.setStatus', { permission: 'purchase.approve', module }, (ctx, input) => {
    setPurchaseStatus(ctx, input);
    return { ...getPurchaseOrder(ctx, input), approval: trail(ctx, 'purchase_order', input.id) };
  });
  // One figure for each order line, in the order that orderItems gives: lines with 4 and 0
  // received read as [4, 0].
  const received = {
    booked: (ctx: ServiceContext, { purchase_order_id: id }: ChannelData<'purchasing.receive'>) =>
      orderItems(ctx, id).map((line) => line.received_quantity),
  };
  // An object's properties are worked out from top to bottom: receiveGoods books first, and order
  // is then read with the receipt in it. Turned round, the answer would show the order as it was
  // before. correctPrices and addCosts below rely on the same sequence.
  serve('purchasing.receive', { ...receive, ...received, once: true }, (ctx, input) => ({
    ...receiveGoods(ctx, input),
    order: getPurchaseOrder(ctx, { id: input.purchase_order_id }),
  }));
  serve('purchasing.markRepeated', receive, (ctx, input) =>
    getPurchaseOrder(ctx, { id: markRepeated(ctx, input) }),
  );
  serve(
    'purchasing.saveInvoiceNo',
    { permission: ['purchase.receive', 'supplier.manage'], module },
    (ctx, input) => getPurchaseOrder(ctx, { id: saveInvoiceNo(ctx, input) }),
  );
  // A payment need not belong to an order. Without an order id there is nothing to read again, and
  // the answer is a plain done.
  serve('purchasing.pay', { permission: 'supplier.manage', module, once: true }, (ctx, input) => {
    paySupplier(ctx, input);
    return input.purchase_order_id ? getPurchaseOrder(ctx, { id: input.purchase_order_id }) : done();
  });

  // Goods may go back without an order, and then there are no lines to read: the list is empty.
  const returned = {
    booked: (ctx: ServiceContext, { purchase_order_id: id }: ChannelData<'purchasing.returnToSupplier'>) =>
      id ? orderItems(ctx, id).map((line) => line.returned_quantity) : [],
  };
  serve('purchasing.returnToSupplier', { ...receive, ...returned, once: true }, (ctx, input) => {
    const booked = returnToSupplier(ctx, input);
    return { ...booked, detail: getSupplierReturn(ctx, { id: booked.return_id }) };
  });
  const priced = {
    booked: (ctx: ServiceContext, { purchase_order_id: id }: ChannelData<'purchasing.correctPrices'>) =>
      orderItems(ctx, id).map((line) => line.billed_in_unit),
  };
  serve('purchasing.correctPrices', { ...bill, ...priced, once: true }, (ctx, input) => ({
    ...correctPrices(ctx, input),
    order: getPurchaseOrder(ctx, { id: input.purchase_order_id }),
  }));
  // Counts the order's returns, where the channels above read a figure of its lines.
  const billed = {
    booked: (ctx: ServiceContext, { purchase_order_id: id }: ChannelData<'purchasing.addCosts'>) =>
      getPurchaseOrder(ctx, { id }).returns.length,
  };
  serve('purchasing.addCosts', { ...bill, ...billed, once: true }, (ctx, input) => ({
    ...addCosts(ctx, input),
    order: getPurchaseOrder(ctx, { id: input.purchase_order_id }),
  }));
  serve('purchasing.changeSupplier', { permission: 'purchase.approve', module }, (ctx, input) => {
    changeOrderSupplier(ctx, input);
    return getPurchaseOrder(ctx, input);
  });
  serve('purchasing.supplierReturns', view, listSupplierReturns);
  serve('purchasing.getSupplierReturn', view, getSupplierReturn);

  // Only the name and the options are passed on, so the name has to be one that longRead knows.
  serve('purchasing.reorderSuggestions', view, (ctx, options) =>
    longRead(ctx, 'purchasing.reorderSuggestions', options),
  );
  serve('purchasing.draftReorders', create, draftReorders);
  serve('purchasing.lastOrders', create, lastOrders);
  serve('purchasing.importLines', create, (ctx, sheet) => longRead(ctx, 'purchasing.importLines', sheet));
  // Whoever orders goods sends the supplier a file of them.
  serve(
    'purchasing.exportCsv',
    { permission: ['reports.export', 'purchase.create'], module },
    exportPurchases,
  );

  const actsOnAny = ACTS_ON_ANY_ORDER;
  // The query takes the id of the record and calls the owner's column o; keep both when it
  // changes.
  const order = {
    entity: 'purchase',
    owners: 'SELECT user_id AS o FROM purchase_orders WHERE id = ?',
  } as const;
  ownRecordsOnly('purchasing.get', { ...order, actsOnAny });
  ownRecordsOnly('purchasing.exportCsv', { ...order, actsOnAny });
  // Saving has a list of its own: only purchase.approve acts on an order of somebody else.
  ownRecordsOnly('purchasing.save', { ...order, actsOnAny: ['purchase.approve'] });
  // Goes by who booked the return, who may be another person than the one who ordered.
  ownRecordsOnly('purchasing.getSupplierReturn', {
    entity: 'purchase',
    owners: 'SELECT user_id AS o FROM supplier_returns WHERE id = ?',
    actsOnAny,
  });
}

/**
 * Three files share one channel: the template comes first, then the order with the id, then the
 * list of orders. A request with both template and id gets the template.
 */
async function exportPurchases(ctx: ServiceContext, { template, id }: ChannelData<'purchasing.exportCsv'>) {
  const save = async (name: string, { csv, rows }: CsvFile) => {
    const file = {
      title: msg('shell.files.purchases'),
      suggestedName: `${name}.csv`,
      contents: csv,
      mimeType: 'text/csv',
    };
    return { ...(await platform().saveFile(file)), lines: rows };
  };
  if (template) return save('purchase-lines-template', purchaseLineTemplateCsv(ctx));
  if (id) return save(`purchase-order-${id}-${today(ctx)}`, purchaseOrderCsv(ctx, id));
  // The channel is also open to people who may only order, so the list of orders asks for its own
  // permission here. Without this check purchase.create alone would be enough to export it.
  const permission = 'reports.export';
  if (!may(ctx, permission)) throw new AppError('forbidden', msg('errors.permission'), { permission }, 403);
  return save(`purchase-orders-${today(ctx)}`, await longRead(ctx, 'purchasing.ordersCsv'));
}

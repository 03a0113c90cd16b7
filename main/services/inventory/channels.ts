/*
 * Binds the stock channels to the functions that answer them, together with what a caller must
 * hold to use each. Calling the one exported function does all the binding, partly through four
 * registrars for transfers, counts, issues and bins. Heavier reads go through longRead under a
 * channel name, the others call their function directly. Several writes answer with a freshly read
 * list, which is why the save has to come first in them.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { after, done, handle, serve } from '../../ipc/registry.ts';
import { longRead } from '../../platform/longReads/longRead.ts';
import { today } from '../settings/clock.ts';
import { saveCsv } from '../settings/saveCsv.ts';
import { adjustStock, heldNow } from './adjustments.ts';
import { batchFor, listBatches, saveBatch } from './batches.ts';
import { registerBinHandlers } from './bins/channels.ts';
import { serialsToOffer } from './bins/sentBefore.ts';
import { registerCountHandlers } from './counts/channels.ts';
import { saveStockDocumentCustomFields } from './documentFields.ts';
import { assertSeesPlaces } from './issues/access.ts';
import { registerStockIssueHandlers } from './issues/channels.ts';
import { expiringBatches, listLevels, needsEveryLevel, stockAt } from './levels.ts';
import { linesWithoutSerials, recordSentSerial } from './sentSerials.ts';
import { lookupSerial, registerSerials, writeOffSerials } from './serials.ts';
import { registerTransferHandlers } from './transfers/channels.ts';
import { listUnitsTable, saveUnits, unitsForMany } from './units.ts';
import { listBins, listWarehouses, saveBin, saveWarehouse } from './warehouses.ts';

export function registerInventoryHandlers(): void {
  // Names no module, so a channel that also depends on one has to spread this and add it, as the
  // levels channel does.
  const see = { permission: 'inventory.view' } as const;
  const warehouse = { permission: 'warehouse.use', module: 'warehouse' } as const;

  // The query itself decides the route: only one that needs every level takes the long read, and
  // both branches must answer in the same shape.
  serve('inventory.levels', { ...see, module: 'inventory' }, (ctx, query) =>
    needsEveryLevel(query) ? longRead(ctx, 'inventory.levels', query) : listLevels(ctx, query),
  );
  serve('inventory.movements', { ...see, module: 'inventory' }, (ctx, query) =>
    longRead(ctx, 'inventory.movements', query),
  );
  serve('inventory.stockAt', see, stockAt);
  serve('inventory.lowStock', see, (ctx, query) => longRead(ctx, 'inventory.lowStock', query));
  serve('inventory.expiring', see, expiringBatches);
  // The answer is read after the adjustment and without a query, so it isn't narrowed to the goods
  // just adjusted.
  serve(
    'inventory.adjust',
    { permission: 'inventory.adjust', module: 'inventory', once: true, booked: heldNow },
    after(adjustStock, (ctx) => listLevels(ctx)),
  );

  // The day is worked out here, where the context is at hand, and travels along as an extra
  // argument.
  serve('inventory.stockHistory', { ...see, module: 'inventory' }, (ctx, query) =>
    longRead(ctx, 'inventory.stockHistory', query, today(ctx)),
  );
  // The rows are awaited before saveCsv is called, so a read that fails never gets as far as
  // saving.
  serve(
    'inventory.exportStockHistory',
    { permission: 'reports.export', module: 'inventory' },
    async (ctx, query) =>
      saveCsv(
        ctx,
        msg('shell.files.stock_history'),
        'stock-history',
        await longRead(ctx, 'inventory.exportStockHistory', query),
        query,
      ),
  );

  registerTransferHandlers();
  registerCountHandlers();
  registerStockIssueHandlers();
  registerBinHandlers();
  serve(
    'inventory.saveDocumentCustomFields',
    { ...see, module: 'inventory' },
    after(saveStockDocumentCustomFields, done),
  );

  // No permission is named here, so the check inside must stay ahead of the read.
  serve('inventory.warehouses', {}, (ctx) => {
    assertSeesPlaces(ctx);
    return listWarehouses(ctx);
  });
  // Takes the app instead of a context, because the session has to be refreshed too. That must
  // follow the save, or it would read the old warehouses.
  handle('inventory.saveWarehouse', { permission: 'settings.branches' }, (app, input) => {
    const ctx = app.serviceContext();
    saveWarehouse(ctx, input);
    // A second selling warehouse makes people choose for which one they sell.
    app.refreshSessionFromDb();
    return listWarehouses(ctx);
  });
  serve('inventory.bins', warehouse, listBins);
  serve('inventory.saveBin', warehouse, (ctx, bin) => {
    saveBin(ctx, bin);
    return listBins(ctx, { warehouseId: bin.warehouse_id });
  });

  serve('products.batches', see, listBatches);
  serve(
    'products.saveBatch',
    {
      permission: 'inventory.adjust',
      once: true,
      // A new batch has no id, so the lookup is skipped and the empty id itself is returned. An
      // existing one holding 40 pieces gives 40.
      booked: (ctx, batch) => batch.id && batchFor(ctx, batch.id, batch).quantity,
    },
    (ctx, batch) => {
      saveBatch(ctx, batch);
      return listBatches(ctx, { productId: batch.product_id, includeEmpty: true });
    },
  );

  // Object keys are strings, so the units of product 7 are found under "7".
  serve('productUnits.for', {}, (ctx, { product_ids }) => Object.fromEntries(unitsForMany(ctx, product_ids)));
  serve('productUnits.table', { permission: ['product.view', 'inventory.view'] }, listUnitsTable);
  serve('productUnits.save', { permission: 'product.edit' }, saveUnits);

  // Whoever sends numbered goods away says which ones go.
  const sendsGoods = [
    'inventory.adjust',
    'inventory.transfer',
    'inventory.issue.issue',
    'purchase.receive',
  ] as const;
  serve(
    'serials.available',
    { permission: ['product.view', ...sendsGoods], module: 'serials' },
    serialsToOffer,
  );
  serve('serials.register', { permission: 'product.edit', module: 'serials' }, registerSerials);
  serve('serials.writeOff', { permission: 'product.edit', module: 'serials' }, writeOffSerials);
  serve('serials.withoutSerial', { permission: 'product.edit', module: 'serials' }, linesWithoutSerials);
  serve('serials.recordSent', { permission: 'product.edit', module: 'serials' }, (ctx, input) => {
    recordSentSerial(ctx, input);
    return done();
  });
  serve('serials.lookup', { permission: 'product.view', module: 'serials' }, lookupSerial);
}

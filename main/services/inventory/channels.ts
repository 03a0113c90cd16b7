import { after, serve } from '../../ipc/registry.ts';
import { adjustStock } from './adjustments.ts';
import { listBatches, saveBatch } from './batches.ts';
import { expiringBatches, listLevels, lowStock, stockAt } from './levels.ts';
import { listMovements } from './movementList.ts';
import { availableSerials, lookupSerial, registerSerials } from './serials.ts';
import { listUnitsTable, saveUnits, unitsForMany } from './units.ts';
import { listBins, listWarehouses, saveBin, saveWarehouse } from './warehouses.ts';

export function registerInventoryHandlers(): void {
  serve('inventory.levels', { permission: 'inventory.view', module: 'inventory' }, listLevels);
  serve('inventory.movements', { permission: 'inventory.view', module: 'inventory' }, listMovements);
  serve('inventory.stockAt', { permission: 'inventory.view' }, (ctx, { product_ids, warehouse_ids }) =>
    stockAt(ctx, product_ids, warehouse_ids),
  );
  serve('inventory.lowStock', { permission: 'inventory.view' }, (ctx, { limit }) => lowStock(ctx, limit));
  serve('inventory.expiring', { permission: 'inventory.view' }, (ctx, { withinDays, limit }) =>
    expiringBatches(ctx, withinDays, limit),
  );
  serve(
    'inventory.adjust',
    { permission: 'inventory.adjust', module: 'inventory', once: true },
    after(adjustStock, (ctx) => listLevels(ctx)),
  );

  serve('inventory.warehouses', { permission: 'inventory.view' }, listWarehouses);
  serve('inventory.saveWarehouse', { permission: 'settings.branches' }, after(saveWarehouse, listWarehouses));
  serve('inventory.bins', { permission: 'warehouse.use', module: 'warehouse' }, (ctx, { warehouseId }) =>
    listBins(ctx, warehouseId),
  );
  serve('inventory.saveBin', { permission: 'warehouse.use', module: 'warehouse' }, (ctx, bin) => {
    saveBin(ctx, bin);
    return listBins(ctx, bin.warehouse_id);
  });

  serve('products.batches', { permission: 'inventory.view' }, listBatches);
  serve('products.saveBatch', { permission: 'inventory.adjust' }, (ctx, batch) => {
    saveBatch(ctx, batch);
    return listBatches(ctx, { productId: batch.product_id, includeEmpty: true });
  });

  serve('productUnits.for', {}, (ctx, { product_ids }) => Object.fromEntries(unitsForMany(ctx, product_ids)));
  serve('productUnits.table', { permission: 'product.view' }, (ctx, { search, only_converted }) =>
    listUnitsTable(ctx, { search, onlyConverted: only_converted }),
  );
  serve('productUnits.save', { permission: 'product.edit' }, (ctx, { product_id, units, allow_decimals }) =>
    saveUnits(ctx, product_id, units, { allowDecimals: allow_decimals === true }),
  );

  serve('serials.available', { permission: 'sale.create', module: 'serials' }, (ctx, { product_id }) =>
    availableSerials(ctx, product_id),
  );
  serve('serials.register', { permission: 'product.edit', module: 'serials' }, registerSerials);
  serve('serials.lookup', { permission: 'product.view', module: 'serials' }, (ctx, { serial }) =>
    lookupSerial(ctx, serial),
  );
}

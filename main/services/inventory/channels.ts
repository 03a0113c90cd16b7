import { serve } from '../../ipc/registry.ts';
import { listUnitsTable, saveUnits, unitsForMany } from './units.ts';

export function registerInventoryHandlers(): void {
  serve('productUnits.for', {}, (ctx, { product_ids }) => Object.fromEntries(unitsForMany(ctx, product_ids)));
  serve('productUnits.table', { permission: 'product.view' }, (ctx, query) =>
    listUnitsTable(ctx, { search: query?.search, onlyConverted: query?.only_converted }),
  );
  serve('productUnits.save', { permission: 'product.edit' }, (ctx, { product_id, units, allow_decimals }) =>
    saveUnits(ctx, product_id, units, { allowDecimals: allow_decimals === true }),
  );
}

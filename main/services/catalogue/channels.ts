import { saveCsv } from '../../csv.ts';
import { after, done, serve } from '../../ipc/registry.ts';
import { exportProductsCsv, priceListCsv } from './exports.ts';
import { importProducts } from './imports/importMapped.ts';
import { importPriceRows } from './imports/importPrices.ts';
import { importProductRows } from './imports/importProducts.ts';
import {
  deleteBrand,
  deleteCategory,
  deleteUnit,
  listBrands,
  listCategories,
  listUnits,
  saveBrand,
  saveCategory,
  saveUnit,
} from './lists.ts';
import { findByBarcode, searchProducts } from './lookups.ts';
import { getProduct, listProducts } from './products.ts';
import { deleteProduct, saveProduct } from './saveProduct.ts';
import { listVariants, productOptions, saveVariant } from './variants.ts';

export function registerCatalogHandlers(): void {
  serve('products.search', { permission: 'product.view' }, (ctx, { q, for_sale, ...options }) =>
    searchProducts(ctx, q, { ...options, forSale: for_sale }),
  );
  serve('products.list', { permission: 'product.view' }, listProducts);
  serve('products.get', { permission: 'product.view' }, getProduct);
  serve('products.save', { permission: 'product.create' }, (ctx, input) =>
    getProduct(ctx, { id: saveProduct(ctx, input) }),
  );
  serve('products.delete', { permission: 'product.delete' }, after(deleteProduct, done));
  serve('products.byBarcode', { permission: 'pos.use' }, (ctx, { barcode, for_sale }) =>
    findByBarcode(ctx, barcode, { forSale: for_sale }),
  );
  serve('products.options', { permission: 'product.view' }, productOptions);
  serve('products.variants', { permission: 'product.view' }, listVariants);
  serve('products.saveVariant', { permission: 'product.edit' }, (ctx, variant) => {
    saveVariant(ctx, variant);
    return listVariants(ctx, variant);
  });

  serve('products.importBulk', { permission: 'product.import' }, importProductRows);
  serve('products.import', { permission: 'product.import' }, importProducts);
  serve('products.importPrices', { permission: 'product.edit' }, importPriceRows);
  serve('products.priceListCsv', { permission: 'product.view' }, async (ctx, filter) =>
    saveCsv('Export price list', 'price-list', await priceListCsv(ctx, filter)),
  );
  serve('products.exportCsv', { permission: 'reports.export' }, async (ctx) =>
    saveCsv('Export products', 'products', await exportProductsCsv(ctx)),
  );

  serve('categories.list', { permission: 'product.view' }, listCategories);
  serve('categories.save', { permission: 'product.edit' }, after(saveCategory, listCategories));
  serve('categories.delete', { permission: 'product.delete' }, after(deleteCategory, listCategories));

  serve('brands.list', { permission: 'product.view' }, listBrands);
  serve('brands.save', { permission: 'product.edit' }, after(saveBrand, listBrands));
  serve('brands.delete', { permission: 'product.delete' }, after(deleteBrand, listBrands));

  serve('units.list', { permission: 'product.view' }, listUnits);
  serve('units.save', { permission: 'product.edit' }, after(saveUnit, listUnits));
  serve('units.delete', { permission: 'product.delete' }, after(deleteUnit, listUnits));
}

/*
 * Connects the request names for products, categories, brands and units with the functions that
 * answer them, each under a permission. Most names go straight to one function, while the inline
 * handlers choose between two or chain them, such as a write and the read whose result is the
 * answer. Nothing is kept here between requests. These names are served only once
 * registerCatalogHandlers has run.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { after, done, serve } from '../../ipc/registry.ts';
import { longRead } from '../../platform/longReads/longRead.ts';
import { saveCsv } from '../settings/saveCsv.ts';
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
import { getProduct, listProducts, readsEveryProduct } from './products.ts';
import { assertNotDeleted, deleteProduct, saveProduct } from './saveProduct.ts';
import { countPricedOtherwise, countUntaxed, setDefaultTax, setTaxInPrices } from './taxInPrices.ts';
import { cartGoods, listVariants, productOptions, saveVariant } from './variants.ts';

export function registerCatalogHandlers(): void {
  const see = { permission: 'product.view' } as const;
  const edit = { permission: 'product.edit' } as const;
  const remove = { permission: 'product.delete' } as const;
  const bring = { permission: 'product.import' } as const;

  serve('products.search', see, searchProducts);
  // A query that would read every product goes to longRead under the same name, any other is
  // answered directly.
  serve('products.list', see, (ctx, query) =>
    readsEveryProduct(query) ? longRead(ctx, 'products.list', query) : listProducts(ctx, query),
  );
  serve('products.get', see, getProduct);
  serve('products.save', { permission: 'product.create' }, (ctx, input) => {
    // New products come without an id and have nothing to check. For the others this has to come
    // before the write.
    if (input.id) assertNotDeleted(ctx, input.id);
    // Uses the id that saveProduct gives back, so that new and existing products alike are
    // answered with the stored record, not with the input.
    return getProduct(ctx, { id: saveProduct(ctx, input) });
  });
  serve('products.delete', remove, after(deleteProduct, done));
  // Asks for the permission of the till, so that scanning doesn't depend on product.view.
  serve('products.byBarcode', { permission: 'pos.use' }, findByBarcode);
  serve('products.options', see, productOptions);
  serve('products.inCart', { permission: 'pos.use' }, cartGoods);
  serve('products.variants', see, listVariants);
  serve('products.saveVariant', edit, (ctx, variant) => {
    saveVariant(ctx, variant);
    // The saved variant is itself the query for the list that goes back.
    return listVariants(ctx, variant);
  });

  serve('products.pricedOtherwise', see, countPricedOtherwise);
  serve('products.setTaxInPrices', edit, setTaxInPrices);
  serve('products.untaxed', see, countUntaxed);
  serve('products.setDefaultTax', edit, setDefaultTax);

  serve('products.importBulk', bring, importProductRows);
  serve('products.import', bring, importProducts);
  // Needs the permission to edit, unlike the two imports above.
  serve('products.importPrices', edit, importPriceRows);
  // The text is complete before saveCsv is called, so a failure while reading products saves no
  // file.
  serve('products.priceListCsv', edit, async (ctx, filter) =>
    saveCsv(ctx, msg('shell.files.price_list'), 'price-list', await priceListCsv(ctx, filter)),
  );
  serve('products.exportCsv', { permission: 'reports.export' }, async (ctx) =>
    saveCsv(ctx, msg('shell.files.products'), 'products', await exportProductsCsv(ctx)),
  );

  serve('categories.list', see, listCategories);
  serve('categories.save', edit, after(saveCategory, listCategories));
  serve('categories.delete', remove, after(deleteCategory, listCategories));

  serve('brands.list', see, listBrands);
  serve('brands.save', edit, after(saveBrand, listBrands));
  serve('brands.delete', remove, after(deleteBrand, listBrands));

  serve('units.list', see, listUnits);
  serve('units.save', edit, after(saveUnit, listUnits));
  serve('units.delete', remove, after(deleteUnit, listUnits));
}

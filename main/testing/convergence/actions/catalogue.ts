/*
 * Adds, edits, reprices, sells out and deletes products, and corrects their stock. GOODS is the
 * shared condition by which this and other action files draw a product, so a change to it alters
 * what they all work on. New names come from unique(), while edits draw a row and save it again
 * under its id.
 */
import type { DomainActions } from '../computer.ts';

/** Products that any action may sell, buy or count. */
export const GOODS = `product_type = 'standard' AND track_stock = 1 AND is_active = 1
  AND id NOT IN (SELECT product_id FROM product_variants)`;

export const catalogueActions: DomainActions = {
  // Actions that draw by GOODS need some product to find, and 500 in stock leaves room for many
  // sales.
  prepare: ({ till, unique }) => till.product({ name: unique('Product'), opening_stock: 500 }),
  actions: {
    'add a category': ({ shop, unique }) => shop.call('categories.save', { name: unique('Category') }),
    'add a product': ({ till, unique, any }) =>
      till.product({ name: unique('Product'), opening_stock: 50, category_id: any('categories').id }),
    'edit a product that others may edit too': ({ shop, any, int }) => {
      // Name and cost go back as they were read; the selling price becomes 800 to 2000.
      const { id, name, cost_price } = any('products', GOODS);
      return shop.call('products.save', {
        id,
        name,
        cost_price,
        selling_price: int(8, 20) * 100,
        supplier_id: any('suppliers').id,
      });
    },
    'change costs, one by one or from a file': async ({ shop, any, int }) => {
      const { id, name, selling_price, track_batches } = any('products', GOODS);
      // The row holds track_batches as a number, but the call takes a boolean.
      const kept = { id, name, selling_price, track_batches: track_batches === 1 };
      await shop.call('products.save', { ...kept, cost_price: int(1, 9) * 100 });
      // Drawn anew, so the import may reprice a different product from the save above.
      const rows = [{ sku: any('products', GOODS).sku!, cost_price: String(int(1, 9)) }];
      await shop.call('products.importPrices', { rows });
    },
    'add a product with a variant': async ({ shop, till, unique }) => {
      const { id } = await till.product({ name: unique('Shirt'), opening_stock: 0 });
      await shop.call('products.saveVariant', { product_id: id, name: 'Large', opening_stock: 5 });
    },
    'add, sell out and delete a product': async ({ shop, till, unique }) => {
      // The sale has to come before the deletion, which leaves a sold line whose product is gone.
      const product = await till.product({ name: unique('Last'), opening_stock: 1 });
      await till.sell([till.line(product)], [till.pay('cash', 1000)]);
      await shop.call('products.delete', { id: product.id });
    },
    'correct the stock': ({ shop, any, int }) =>
      shop.call('inventory.adjust', {
        product_id: any('products', GOODS).id,
        quantity: int(1, 99) / 10,
        reason: 'adjustment',
      }),
  },
};

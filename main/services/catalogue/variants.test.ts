/*
 * Runs variants and product look-ups against a shop that is opened anew for each test and holds
 * one product, Rice. Most steps go through `shop.call`, so they check what a channel answers or
 * the error code with which it refuses. Rows are written straight to the database where a test
 * needs a given starting state. The later tests put one text to four lists and compare the product
 * ids that come back.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';

import { insertRow } from '../../db/rows.ts';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { addRow } from '../../testing/addRow.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { tillOf } from '../../testing/till.ts';

let shop: Shop;
let rice: number;
beforeEach(() => {
  shop = openShop();
  rice = insertRow(shop.ctx(), 'products', { name: 'Rice', sku: 'RICE' });
});
afterEach(() => shop.close());

describe('variants', () => {
  // Without an `id` this adds a variant to Rice. The answer lists all of the product's variants,
  // not just the saved one, so later steps look theirs up by name.
  const save = (variant: Partial<ChannelInput<'products.saveVariant'>>) =>
    shop.call('products.saveVariant', { product_id: rice, name: 'Large / Red', ...variant });

  test('get a code of their own and opening stock apart from the product', async () => {
    expect(await save({ opening_stock: 5 })).toMatchObject([{ sku: 'RICE-LARGERED', stock_on_hand: 5 }]);
    expect(shop.db.prepare('SELECT has_variants FROM products WHERE id = ?').get(rice)).toEqual({
      has_variants: 1,
    });
    // The defaults repeat the name "Large / Red", which the product already has.
    await expect(save({})).rejects.toMatchObject({ code: 'validation' });
    // These names have no Latin letters or digits to build a code from, so the variants are
    // numbered instead.
    await save({ name: 'كبير' });
    expect((await save({ name: 'صغير' })).map(({ sku }) => sku).sort()).toEqual([
      'RICE-1',
      'RICE-2',
      'RICE-LARGERED',
    ]);
    // Without space and point, "15 L" and "1.5 L" both give 15L, so the second one gets the suffix
    // -2.
    await save({ name: '15 L' });
    expect((await save({ name: '1.5 L' })).find(({ name }) => name === '1.5 L')!.sku).toBe('RICE-15L-2');
    // Differs from "1.5 L" only in case, which isn't enough for a second variant.
    await expect(save({ name: '1.5 l' })).rejects.toMatchObject({ code: 'validation' });
  });

  test('count towards the stock at which their product is low', async () => {
    shop.db.prepare('UPDATE products SET reorder_level = 5 WHERE id = ?').run(rice);
    const low = async () => (await shop.call('products.list', { lowStock: true })).rows.length;
    expect(await low()).toBe(1);
    // Rice itself has no stock: the variant's 6 alone lift it above the level of 5.
    await save({ opening_stock: 6 });
    expect(await low()).toBe(0);
  });

  test('of a set have no stock of their own', async () => {
    const hamper = await shop.call('products.save', {
      name: 'Hamper',
      product_type: 'bundle',
      cost_price: 0,
      selling_price: 900,
    });
    // The opening stock is ignored rather than refused.
    expect(await save({ product_id: hamper.id, opening_stock: 5 })).toMatchObject([{ stock_on_hand: 0 }]);
  });

  test('are changed only under their own product', async () => {
    const [variant] = await save({ attributes: { size: 'L' } });
    const beans = insertRow(shop.ctx(), 'products', { name: 'Beans' });
    const id = variant!.id;
    // The variant exists, but under Rice, and gets the same answer as an unknown id.
    await expect(save({ id, product_id: beans })).rejects.toMatchObject({ code: 'not_found' });
    await expect(save({ id: 999 })).rejects.toMatchObject({ code: 'not_found' });
    // A save without attributes clears the stored ones.
    expect(await save({ id, is_active: false })).toMatchObject([{ is_active: 0, attributes_json: null }]);
  });
});

test('the till is offered what is on sale of a product, and its parts, as they were entered', async () => {
  const box = insertRow(shop.ctx(), 'units', { name: 'Tray', abbreviation: 'tr' });
  const hamper = insertRow(shop.ctx(), 'products', { name: 'Hamper' });
  // The quantity is stored in pieces: 24 at 12 to a tray are offered as 2 trays.
  addRow(shop.db, 'product_bundle_items', {
    bundle_product_id: hamper,
    component_product_id: rice,
    quantity: 24,
    unit_id: box,
    unit_factor: 12,
  });
  for (const [name, is_active] of [
    ['Small', 1],
    ['Middle', 0],
    ['Big', 1],
  ] as const) {
    addRow(shop.db, 'product_variants', { product_id: hamper, name, is_active });
  }
  expect(await shop.call('products.options', { product_id: hamper })).toMatchObject({
    product: { name: 'Hamper' },
    variants: [{ name: 'Small' }, { name: 'Big' }],
    components: [{ product_id: rice, name: 'Rice', quantity: 2, unit: 'tr' }],
  });
  await expect(shop.call('products.options', { product_id: 999 })).rejects.toMatchObject({
    code: 'not_found',
  });
});

/** The products that each list finds for a text. */
async function foundOnLists(text: string): Promise<number[][]> {
  // Callers rely on this order. Ids aren't deduplicated, so a product listed twice fails the
  // comparison.
  return [
    (await shop.call('products.list', { search: text })).rows.map(({ id }) => id),
    (await shop.call('products.search', { q: text })).map(({ id }) => id),
    (await shop.call('inventory.levels', { search: text })).rows.map((row) => row.product_id),
    (await shop.call('inventory.movements', { search: text })).rows.map((row) => row.product_id),
  ];
}

test('a variant’s barcode and SKU find its product on every list', async () => {
  const till = tillOf(shop);
  const shirt = await till.product({ name: 'Shirt', opening_stock: 0 });
  await till.variant(shirt, 'Large', { barcode: '4006381', sku: 'SH-L' });
  for (const code of ['4006381', 'sh-l']) {
    expect(await foundOnLists(code)).toEqual(Array(4).fill([shirt.id]));
  }
});

test('whatever the till would ring up for a code is found on the lists of products and of stock', async () => {
  const till = tillOf(shop);
  const cartonOf6 = [{ barcode: '16001240100018', pack_quantity: 6 }];
  const salt = await till.product({ name: 'Salt', barcode: '036000291452', extra_barcodes: cartonOf6 });
  const brie = await till.product({ name: 'Brie', sku: '12345' });
  await shop.call('settings.update', { pos: { price_embedded_barcodes: true } });
  const found = async (code: string) => {
    const [products, , levels] = await foundOnLists(code);
    return [products, levels];
  };
  // The second code is the salt's own barcode with a zero in front, the 13-digit form of a
  // 12-digit one.
  for (const code of ['16001240100018', '0036000291452'])
    expect(await found(code)).toEqual([[salt.id], [salt.id]]);
  // No product has this barcode: the brie is found by its SKU, the 12345 after the leading 20.
  expect(await found('2012345003508')).toEqual([[brie.id], [brie.id]]);
});

test('a name is found on every list, whichever accents and apostrophe are typed', async () => {
  const till = tillOf(shop);
  const vest = await till.product({ name: 'Children’s café vest', opening_stock: 5 });
  // The stored name has a curly apostrophe and an accent. The last text ends within a word, so
  // beginnings of words must match too.
  for (const text of ["children's", 'CHILDREN’S CAFE', 'Café', 'café v']) {
    expect(await foundOnLists(text)).toEqual(Array(4).fill([vest.id]));
  }
});

/*
 * Runs the label services against a shop that is opened afresh for each test and closed after it,
 * so rows and default marks do not leak between tests. Templates go in and out through the shop's
 * channels, as a screen would send them, while products, variants and batches are inserted
 * straight into the tables. Where only the chosen data matters, `labelItemsFor` is called directly
 * and no markup is drawn.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';

import { DEFAULT_LABEL_TEMPLATE, FILLED_IN } from '../../../../shared/labels/template.ts';
import { insertRow } from '../../../db/rows.ts';
import { addRow } from '../../../testing/addRow.ts';
import { openShop, type Shop } from '../../../testing/shop.ts';
import { labelItemsFor } from './productLabels.ts';

let shop: Shop;
beforeEach(() => {
  shop = openShop({ modules: ['labels'] });
});
afterEach(() => shop.close());

const config = DEFAULT_LABEL_TEMPLATE;
/**
 * Answers with the whole list of templates left after the save, default first, which is why
 * callers take the first element.
 */
const save = (name: string, more = {}) => shop.call('labels.saveTemplate', { name, config, ...more });
const addProduct = (more = {}) =>
  insertRow(shop.ctx(), 'products', {
    name: 'Shirt',
    sku: 'SH',
    barcode: '4001',
    selling_price: 900,
    ...more,
  });

test('there is one default, it survives a plain save, and other tills hear of the old one', async () => {
  const [first] = await save(' Shelf ', { is_default: true });
  expect(first).toMatchObject({ name: 'Shelf', config: { name: 'Shelf' } });
  // Passing false does not take the mark away: only another template that becomes the default, or
  // deletion, does that.
  expect(await save('Shelf', { id: first!.id, is_default: false })).toMatchObject([{ is_default: 1 }]);
  // Pretends that everything was already sent, so that the last check can tell which rows the next
  // save touched.
  shop.db.exec(`UPDATE label_templates SET sync_status = 'synced'`);
  expect(await save('Tag', { is_default: true })).toMatchObject([
    { name: 'Tag', is_default: 1 },
    { name: 'Shelf', is_default: 0 },
  ]);
  // DISTINCT gives a single row only if both templates are pending. Had the old default lost its
  // mark without being queued, 'synced' would show up as a second row.
  expect(shop.db.prepare('SELECT DISTINCT sync_status FROM label_templates').all()).toEqual([
    { sync_status: 'pending' },
  ]);
});

test('a deleted template can be neither saved nor deleted, and a blank name is refused', async () => {
  const { id } = (await save('Shelf'))[0]!;
  await save('Tag', { is_default: true });
  await shop.call('labels.deleteTemplate', { id });
  // The refused save also asks to be the default. Had it got as far as moving the mark, Tag would
  // have lost it and the last check would fail.
  await expect(save('Shelf', { id, is_default: true })).rejects.toMatchObject({ code: 'not_found' });
  await expect(shop.call('labels.deleteTemplate', { id })).rejects.toMatchObject({ code: 'not_found' });
  await expect(save('  ')).rejects.toThrow('Give the layout a name');
  expect((await shop.call('labels.templates')).templates).toMatchObject([{ name: 'Tag', is_default: 1 }]);
});

test('an older template gets new settings but no placement, and a damaged one is the default', async () => {
  // Three kinds of stored text: valid but lacking settings, cut off in the middle, and valid JSON
  // that holds no object. The list is sorted by name, so the results come back as a, b, c.
  for (const [name, config_json] of [
    ['a', '{"width":50,"barcode":{"module":0.25}}'],
    ['b', '{"wid'],
    ['c', 'null'],
  ]) {
    insertRow(shop.ctx(), 'label_templates', { name, config_json });
  }
  const { templates } = await shop.call('labels.templates');
  // The stored barcode has only a module, so its other settings must come from `FILLED_IN` and not
  // vanish with the replaced object.
  const older = { ...FILLED_IN, width: 50, barcode: { ...FILLED_IN.barcode, module: 0.25 } };
  expect(templates.map((template) => template.config)).toEqual([older, config, config]);
});

test('a variant is labelled with its own code and price, where it has them', () => {
  const product_id = addProduct();
  const variant = (name: string, more: object) => ({
    product_id,
    variant_id: insertRow(shop.ctx(), 'product_variants', { product_id, name, sku: `SH-${name}`, ...more }),
  });
  // L has everything of its own. M has no barcode and gets its own SKU as one, not the product's
  // 4001, but takes the product's price of 900. The last line names no variant.
  const wanted = [
    variant('L', { barcode: '4002', selling_price: 950 }),
    variant('M', {}),
    { product_id, copies: 3 },
  ];
  expect(labelItemsFor(shop.ctx(), wanted)).toMatchObject([
    { name: 'Shirt', variant: 'L', sku: 'SH-L', barcode: '4002', selling_price: 950, copies: 1 },
    { variant: 'M', barcode: 'SH-M', selling_price: 900 },
    { variant: null, sku: 'SH', barcode: '4001', copies: 3 },
  ]);
});

test('a label carries the batch in stock that expires first, and never that of another variant', () => {
  const product_id = addProduct({ track_batches: true, track_expiry: true });
  const [small, large] = ['S', 'L'].map((name) =>
    insertRow(shop.ctx(), 'product_variants', { product_id, name }),
  );
  const batch = (batch_no: string, expiry_date: string | null, more = {}) =>
    addRow(shop.db, 'product_batches', { product_id, batch_no, expiry_date, quantity: 1, ...more });
  const batchOf = (variant_id?: number) =>
    labelItemsFor(shop.ctx(), [{ product_id, variant_id }])[0]!.batch_no;
  // An expired batch is still used while it is the only one in stock.
  batch('expired', '2020-01-01');
  expect(batchOf()).toBe('expired');
  // A batch without a date does not count as expired, so it goes ahead of the one from 2020. Two
  // undated ones tie, and the lower id wins.
  batch('undated', null);
  batch('undated, newer', null);
  batch('sold out', '2030-01-01', { quantity: 0 });
  expect(batchOf()).toBe('undated');
  batch('later', '2032-01-01');
  // Without a variant any batch qualifies, so 2031 beats 2032. L may not use the batch of S and
  // falls to 'later', which belongs to no variant.
  batch('small', '2031-01-01', { variant_id: small });
  expect([batchOf(), batchOf(small), batchOf(large)]).toEqual(['small', 'small', 'later']);
  // A named batch wins although it expires last of all.
  const batch_id = batch('fresh', '2033-01-01');
  expect(labelItemsFor(shop.ctx(), [{ product_id, batch_id }])).toMatchObject([
    { batch_no: 'fresh', expiry_date: '2033-01-01' },
  ]);
});

test('one missing product or variant refuses the whole sheet; shelf labels also take deleted products', async () => {
  const product_id = addProduct();
  const deleted = addProduct({ name: 'Old hat', sku: 'HAT', barcode: null, deleted_at: new Date() });
  const variant_id = insertRow(shop.ctx(), 'product_variants', { product_id: deleted, name: 'L' });
  const render = (item: { product_id: number; variant_id?: number }) =>
    shop.call('labels.render', { items: [{ product_id }, item], template: config });
  await expect(render({ product_id: deleted })).rejects.toThrow('product was not found');
  // This variant exists, but under the other product, so it does not count as found.
  await expect(render({ product_id, variant_id })).rejects.toThrow('variant was not found');

  const shelf = (id: number) =>
    shop.call('products.labelHtml', { items: [{ product_id: id, copies: 25 }], showPrice: false });
  // An A4 page holds 24 labels of this size, 3 across and 8 down, so 25 copies need a second
  // section.
  const { html } = await shelf(deleted);
  expect([html.match(/Old hat/g)?.length, html.match(/<section/g)?.length]).toEqual([25, 2]);
  expect(html).not.toContain('9.00<');
  await expect(shelf(999)).rejects.toMatchObject({ code: 'not_found' });
});

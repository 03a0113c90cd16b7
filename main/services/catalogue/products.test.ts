/*
 * Follows products from saving to selling through the shop's channels, with a new shop for each
 * test. Most tests save a product from a few sample fields, change the shop or the product, and
 * then compare what a read, a scan, a search or a sale gives back. The tests that sell open a
 * shift first and check totals, tax and stock on the finished sale. Others look at what is
 * refused, and at what a refused or deleted product leaves behind.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';

import { DEFAULT_LABEL_TEMPLATE } from '../../../shared/labels/template.ts';
import { insertRow } from '../../db/rows.ts';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { addRow } from '../../testing/addRow.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { tillOf } from '../../testing/till.ts';

let shop: Shop;
beforeEach(() => {
  shop = openShop();
});
afterEach(() => shop.close());

type Input = ChannelInput<'products.save'>;
/**
 * The sample fields go along with edits too: a call with only an `id` and one field also sets the
 * name to Tea, the cost to 600 and the price to 1000. Tests that care about the name therefore
 * repeat it.
 */
const save = (input: Partial<Input>) =>
  shop.call('products.save', { name: 'Tea', cost_price: 600, selling_price: 1000, ...input });
/**
 * Gives the refusal's key, or 'saved' when the product was really written, which later steps in
 * the same test may rely on.
 */
const refused = (input: Partial<Input>) =>
  save(input).then(
    () => 'saved',
    (refusal) => refusal.key,
  );

describe('a product', () => {
  it('starts with a number, the shop’s tax and its opening stock, and keeps what an edit may leave out', async () => {
    const tea = await save({ opening_stock: 12, extra_barcodes: [{ barcode: '77', pack_quantity: 6 }] });
    expect(tea).toMatchObject({ sku: 'SKU-000001', stock_on_hand: 12, track_stock: 1 });
    expect(tea.tax_rate_id).toBe(shop.app.settings().default_tax_rate_id);
    await shop.call('settings.update', { tax_inclusive_pricing: true });
    // Whether a price includes tax is fixed on the product when it is made. Tea keeps 0 after the
    // setting changes, and only Coffee, made later, gets 1.
    expect([tea.tax_inclusive, (await save({ name: 'Coffee' })).tax_inclusive]).toEqual([0, 1]);
    // The SKU and the pack barcode are left out and stay. Opening stock counts only for a new
    // product, so the 50 is ignored and 12 remain.
    const edited = await save({ id: tea.id, name: 'Green tea', opening_stock: 50 });
    expect(edited).toMatchObject({ sku: 'SKU-000001', stock_on_hand: 12, tax_rate_id: null });
    expect(edited.barcodes).toMatchObject([{ barcode: '77', pack_quantity: 6 }]);
    const found = await shop.call('products.search', { q: 'sku-000001' });
    expect(found.map((product) => product.name)).toEqual(['Green tea']);
  });

  it('sells at the marked price once a shop that was set up wrongly says that its prices include tax', async () => {
    const till = tillOf(shop);
    await till.openShifts(['owner']);
    // The rate has to be the default before the tea is saved, as a new product takes the shop's
    // tax at that moment.
    await shop.call('settings.saveTaxRate', { name: 'VAT 20', rate: 20, is_default: true });
    const tea = await save({ opening_stock: 9 });
    const priceAtTill = async () => {
      const { sale } = await till.sell([till.line(tea)], [till.pay('cash', 1200)]);
      return [sale.total, sale.tax_total];
    };
    // The tax of 20 per cent comes on top: 1000 + 200 = 1200.
    expect(await priceAtTill()).toEqual([1200, 200]);

    // Changing the setting alone leaves existing products as they were, which is why one is
    // counted as priced otherwise until `setTaxInPrices` runs.
    await shop.call('settings.update', { tax_inclusive_pricing: true });
    expect(await shop.call('products.pricedOtherwise')).toEqual({ count: 1 });
    expect(await shop.call('products.setTaxInPrices')).toEqual({ changed: 1 });
    expect(await shop.call('products.pricedOtherwise')).toEqual({ count: 0 });
    // The customer now pays the marked 1000, and the tax is the part inside it: 1000 × 20 / 120 =
    // 166.67, rounded to 167.
    expect(await priceAtTill()).toEqual([1000, 167]);
  });

  it('is taxed once the shop charges its new tax on what it sold without one, but not where it is exempt', async () => {
    const till = tillOf(shop);
    await till.openShifts(['owner']);
    // A rate of 0 that a product names is a decision to be kept, unlike having no rate at all.
    const exempt = insertRow(shop.ctx(), 'tax_rates', { name: 'Exempt', rate: 0 });
    const tea = await save({ opening_stock: 9, tax_rate_id: null });
    const stamp = await save({ name: 'Stamp', opening_stock: 9, tax_rate_id: exempt });
    await shop.call('products.importBulk', { rows: [{ name: 'Coffee', tax_rate: '0' }] });
    await shop.call('settings.update', { tax_inclusive_pricing: true });
    await shop.call('settings.saveTaxRate', { name: 'VAT 20', rate: 20, is_default: true });
    // Tea without a rate and the imported Coffee are counted. The stamp is not, because it points
    // to the exempt rate.
    expect(await shop.call('products.untaxed')).toEqual({ count: 2 });
    expect(await shop.call('products.setDefaultTax')).toEqual({ changed: 2 });
    // Tea's price now contains its tax, 1000 × 20 / 120 = 167, although it was made before the
    // shop's prices included tax. The stamp still has none.
    const { items } = await till.sell([till.line(tea), till.line(stamp)], [till.pay('cash', 2000)]);
    expect(items.map(({ line_total, tax_amount }) => [line_total, tax_amount])).toEqual([
      [1000, 167],
      [1000, 0],
    ]);
  });

  // All three start from a cost of 600. A margin is a share of the price, 600 / 0.75 = 800; a
  // markup is a share of the cost, 600 × 1.25 = 750; the flat rule adds 150.
  it.each<[string, Input['price_rule'], number]>([
    ['a margin in per cent', { basis: 'margin', kind: 'percent', value: 25 }, 800],
    ['a markup in per cent', { basis: 'markup', kind: 'percent', value: 25 }, 750],
    ['a flat amount', { basis: 'margin', kind: 'flat', value: 150 }, 750],
  ])('follows its cost by %s, whatever price was typed', async (_, price_rule, price) => {
    const tea = await save({ price_rule });
    expect(tea.selling_price).toBe(price);
    // The rule is not sent again and still holds, so the typed price of 1 is ignored. Twice the
    // cost gives twice the price under a percentage, but 1200 + 150 = 1350 under the flat rule.
    const again = await save({ id: tea.id, cost_price: 1200, selling_price: 1 });
    expect(again.selling_price).toBe(price_rule!.kind === 'flat' ? 1350 : price * 2);
    // Only an explicit null drops the rule, and from then on the typed price counts.
    expect((await save({ id: tea.id, price_rule: null, selling_price: 5 })).selling_price).toBe(5);
  });

  it('is refused what would confuse the till or lose money', async () => {
    const tea = await save({ sku: 'T1', barcode: '501' });
    expect(await refused({ sku: 'T1' })).toBe('errors.catalog.sku_sku_already_used_another_product');
    expect(await refused({ barcode: '501' })).toBe('errors.catalog.barcode_barcode_already_used_another');
    expect(await refused({ minimum_price: 1001 })).toBe(
      'errors.catalog.minimum_price_cannot_exceed_selling_price',
    );
    expect(await refused({ id: 999 })).toBe('errors.missing.product');
    // Each number would pass as a number, but the stock would be worth 1e14 × 10,000 = 1e18,
    // beyond the whole numbers that JavaScript holds exactly.
    expect(await refused({ cost_price: 1e14, opening_stock: 10_000 })).toBe(
      'errors.expenses.amount_too_large',
    );
    await shop.call('products.delete', { id: tea.id });
    expect(await refused({ id: tea.id })).toBe('errors.catalog.product_deleted');
    // A deleted product keeps its SKU, so the number cannot come to mean something else, while its
    // barcode is free for new goods.
    expect(await refused({ sku: 'T1' })).toBe('errors.catalog.sku_sku_already_used_another_product');
    expect(await refused({ barcode: '501' })).toBe('saved');
  });
});

it('takes no stock, sizes, orders or transfers for a product that somebody else has deleted', async () => {
  const { id: product_id } = await save({ name: 'Tea' });
  const { id: supplier_id } = await shop.call('suppliers.save', { name: 'Mill' });
  const lines = [{ product_id, quantity: 2, unit_cost: 500 }];
  await shop.call('products.delete', { id: product_id });
  const asked = {
    adjustment: shop.call('inventory.adjust', { product_id, quantity: 5, reason: 'adjustment' }),
    variant: shop.call('products.saveVariant', { product_id, name: 'Large', opening_stock: 5 }),
    order: shop.call('purchasing.save', { supplier_id, items: lines }),
  };
  // The three requests are already under way here. With `soft`, one that is wrongly accepted does
  // not hide the result of the others.
  for (const request of Object.values(asked))
    await expect.soft(request).rejects.toMatchObject({ code: 'not_found' });
});

it('keeps goods in stock from becoming a service, a set or as many boxes as they were pieces', async () => {
  // Relies on the order in which a new shop lists its units.
  const [piece, box, kilo] = (await shop.call('units.list')).map(({ id }) => id);
  const tea = await save({ name: 'Tea', unit_id: piece, opening_stock: 12 });
  await shop.call('productUnits.save', { product_id: tea.id, units: [{ unit_id: box!, factor: 12 }] });
  const edit = { id: tea.id, name: 'Tea', unit_id: piece };
  for (const fields of [{ product_type: 'service' }, { product_type: 'bundle' }] as const)
    expect(await refused({ ...edit, ...fields })).toBe('errors.catalog.still_in_stock');
  // A box is 12 pieces for this product, so the 12 in stock would silently become 12 boxes, or 144
  // pieces.
  expect(await refused({ ...edit, unit_id: box })).toBe('errors.catalog.stock_in_other_unit');
  // The unit was entered wrongly: it is as many as before.
  expect(await refused({ ...edit, unit_id: kilo })).toBe('saved');
  const depot = await shop.call('inventory.saveWarehouse', { code: 'D', name: 'Depot' });
  const { id } = await shop.call('inventory.saveTransfer', {
    from_warehouse_id: shop.warehouseId,
    to_warehouse_id: depot.find(({ code }) => code === 'D')!.id,
    items: [{ product_id: tea.id, quantity: 12 }],
  });
  // The goods have left the first warehouse and not reached the second. They must still count as
  // stock, or the product could become a service while they are on the road.
  await shop.call('inventory.dispatchTransfer', { id });
  expect(await refused({ ...edit, product_type: 'service' })).toBe('errors.catalog.still_in_stock');
  await shop.call('inventory.receiveTransfer', { id, received: [] });
  // Writes off the 12 at the depot. With nothing left in a warehouse or on the way, both the unit
  // and the type may change in the last step.
  await shop.call('inventory.adjust', {
    product_id: tea.id,
    warehouse_id: depot.find(({ code }) => code === 'D')!.id,
    quantity: -12,
    reason: 'damage',
  });
  expect(await refused({ ...edit, unit_id: box, product_type: 'service' })).toBe('saved');
});

it('keeps a recipe as it was when the new one is refused', async () => {
  const milk = await save({ name: 'Milk' });
  const latte = await save({
    name: 'Latte',
    product_type: 'composite',
    bundle_items: [
      { component_product_id: milk.id, quantity: 0.2 },
      { component_product_id: milk.id, quantity: 9 },
    ],
  });
  // Milk is named twice and the first line wins: the recipe has one entry of 0.2, not 9 and not
  // the sum.
  expect(latte.recipe).toMatchObject([{ name: 'Milk', quantity: 0.2 }]);
  await save({ id: milk.id, name: 'Milk', cost_price: 250 });
  // The latte itself was not saved again. Its cost is worked out when it is read, from today's
  // milk: 0.2 × 250 = 50.
  expect((await shop.call('products.list', { search: 'Latte' })).rows).toMatchObject([{ cost_price: 50 }]);
  const edit = { id: latte.id, name: 'Latte', product_type: 'composite' as const };
  expect(await refused({ ...edit, bundle_items: [{ component_product_id: latte.id, quantity: 1 }] })).toBe(
    'errors.catalog.something_cannot_made_out_itself',
  );
  // The latte already contains milk, so a milk made of latte would close a circle, and a cost that
  // is summed from the ingredients would have no end.
  const circle = {
    ...edit,
    id: milk.id,
    name: 'Milk',
    bundle_items: [{ component_product_id: latte.id, quantity: 1 }],
  };
  expect(await refused(circle)).toBe('errors.catalog.two_these_made_out_each_other');
  expect((await shop.call('products.get', { id: latte.id })).recipe).toHaveLength(1);
});

// The third column does to the product whatever has to happen before it is deleted. A sale is
// imitated by a bare row in `sale_items`.
it.each([
  ['was ever sold', {}, (id: number) => addRow(shop.db, 'sale_items', { product_id: id })],
  // Its value stays in the books, so the stock reports must go on naming it.
  ['is in stock', { opening_stock: 3 }, () => {}],
])('only leaves the till when it %s', async (_, fields, use) => {
  const tea = await save(fields);
  use(tea.id);
  await shop.call('products.delete', { id: tea.id });
  // The product is switched off but not marked as deleted, so that records and reports can go on
  // naming it.
  expect(await shop.call('products.get', { id: tea.id })).toMatchObject({ is_active: 0, deleted_at: null });
});

it('finds the variant whose label carries its SKU', async () => {
  const { id } = await save({ sku: 'SHIRT' });
  // No SKU is given, so the variant gets one of its own, and the label must show that one rather
  // than the product's SHIRT.
  const [red] = await shop.call('products.saveVariant', { product_id: id, name: 'Red' });
  const { html } = await shop.call('labels.render', {
    items: [{ product_id: id, variant_id: red!.id }],
    template: DEFAULT_LABEL_TEMPLATE,
  });
  expect(html).toContain(red!.sku);
  const match = await shop.call('products.byBarcode', { barcode: red!.sku!, for_sale: true });
  expect(match?.variant?.name).toBe('Red');
});

describe('a scan', () => {
  // Cuts the match down to name, pack size and price, and passes null on when nothing was found.
  // It asks as a cashier, the role that scans at the till.
  const scan = async (barcode: string) => {
    const match = await shop.call('products.byBarcode', { barcode, for_sale: true }, { as: 'cashier' });
    return match && [match.product.name, match.pack_quantity, match.product.selling_price];
  };

  it('finds a barcode that was typed with the gaps under its bars, or on an Arabic keyboard', async () => {
    // Both the saved and the scanned code are brought to the same plain digits, so it does not
    // matter which side has the gaps or the Arabic numerals.
    await save({ name: 'Cola', barcode: '5 449000 000996' });
    await save({ name: 'Book', barcode: '٩٧٨٣١٦١٤٨٤١٠٠' });
    const found = await Promise.all(['5449000000996', '5 449000 000996', '9783161484100'].map(scan));
    expect(found.map((match) => match?.[0])).toEqual(['Cola', 'Cola', 'Book']);
  });

  it('finds a code with letters that was scanned with Caps Lock on', async () => {
    await save({ name: 'Paint', barcode: 'PAINT-L1' });
    expect((await scan('paint-l1'))?.[0]).toBe('Paint');
  });

  it('finds the product, the pack or the SKU, and a live product before a dead one', async () => {
    const old = await save({
      name: 'Old tea',
      sku: 'T0',
      extra_barcodes: [{ barcode: '88', pack_quantity: 6 }],
    });
    await save({ sku: 'T1', barcode: '501', extra_barcodes: [{ barcode: '77', pack_quantity: 12 }] });
    // Spaces around a code are ignored. A pack answers with its size and the price of a single
    // piece, so 12 × 1000 is left to the caller.
    expect([await scan('501'), await scan(' 77 '), await scan('T1'), await scan('nothing')]).toEqual([
      ['Tea', 1, 1000],
      ['Tea', 12, 1000],
      ['Tea', 1, 1000],
      null,
    ]);
    await shop.call('products.delete', { id: old.id });
    // A deleted product still answers while no live one carries the code. Once New tea has the
    // same code, it wins.
    expect(await scan('88')).toEqual(['Old tea', 6, 1000]);
    await save({ name: 'New tea', extra_barcodes: [{ barcode: '88', pack_quantity: 1 }] });
    expect(await scan('88')).toEqual(['New tea', 1, 1000]);

    const cup = await save({ name: 'Old cup' });
    await shop.call('products.saveVariant', { product_id: cup.id, name: 'Red', barcode: '99' });
    expect(await scan('99')).toEqual(['Old cup', 1, 1000]);
    // The code is accepted although a variant of Old cup carries it. After that cup is deleted,
    // the scan must lead to the live product and not to the variant of the dead one.
    await save({ name: 'New cup', extra_barcodes: [{ barcode: '99' }] });
    await shop.call('products.delete', { id: cup.id });
    expect(await scan('99')).toEqual(['New cup', 1, 1000]);
  });

  it('finds goods of which a spreadsheet has cut the barcode, with any scanner', async () => {
    // Eleven digits are left of a twelve-digit code whose leading zero was lost. Scanners send it
    // with one zero or with two, and the milk shows the reverse, a saved code with more zeros than
    // the scan.
    await save({ name: 'Cola', barcode: '49000000443' });
    await save({ name: 'Milk', barcode: '0070470003023' });
    await save({ name: 'Own label', barcode: '123' });
    expect(await shop.call('products.search', { q: '049000000443' })).toMatchObject([{ name: 'Cola' }]);
    // The last code is 123 filled up with zeros. A short code of the shop's own must not match it,
    // so nothing is found and `found?.[0]` gives undefined.
    const codes = ['049000000443', '0049000000443', '070470003023', '000000000123'];
    expect((await Promise.all(codes.map(scan))).map((found) => found?.[0])).toEqual([
      'Cola',
      'Cola',
      'Milk',
      undefined,
    ]);
  });

  it('reads the price off a scale’s label where the shop uses them', async () => {
    await save({ name: 'Cheese', sku: '123456' });
    // Until the setting is on, such a code is an ordinary unknown barcode.
    expect(await scan('2123456012349')).toBeNull();
    await shop.call('settings.update', { pos: { price_embedded_barcodes: true } });
    // The label reads as 2, then 123456 for the SKU, then 01234 for the price of 1234. The final
    // digit is not part of the price.
    expect(await scan('2123456012349')).toEqual(['Cheese', 1, 1234]);
    await save({ name: 'Ham', sku: '78' });
    // The label fills the SKU up to six digits, so 000078 has to find 78, and 000079 has to find
    // 00079 below.
    expect(await scan('2000078012349')).toEqual(['Ham', 1, 1234]);
    await save({ name: 'Sausage', sku: '00079' });
    expect(await scan('2000079012349')).toEqual(['Sausage', 1, 1234]);
    await save({ name: 'Bread', barcode: '2000078012349' });
    // A product that has the whole code as its barcode comes before any reading of it as a price,
    // and sells at its own 1000.
    expect(await scan('2000078012349')).toEqual(['Bread', 1, 1000]);
  });

  it('takes what a labelled piece weighs out of stock where the price is for a kilogram', async () => {
    await shop.call('settings.update', { pos: { price_embedded_barcodes: true } });
    const till = tillOf(shop);
    await till.openShifts(['owner']);
    const unit_id = till.value(`SELECT id FROM units WHERE abbreviation = 'kg'`);
    const ham = await till.product({ sku: '654321', unit_id, selling_price: 1999, opening_stock: 10 });
    // The label says 500 at a price of 1999 per kilogram, so the piece weighs 500 / 1999 =
    // 0.250125. The product keeps its price and the weight becomes the quantity, unlike the cheese
    // above, whose price was replaced.
    const match = await shop.call('products.byBarcode', { barcode: '2654321005004' });
    expect(match).toMatchObject({ product: { selling_price: 1999 }, scale: { weight: 0.250125 } });
    const { sale } = await till.sell([till.line(ham, match!.scale!.weight)], [till.pay('card', 500)]);
    expect(sale).toMatchObject({ total: 500, cost_total: 150 });
    // 10 − 0.250125. Counting the label as one piece would have taken a whole kilogram.
    expect(till.stock(ham)).toBe(9.749875);
  });
});

it('lists by any column with nothing at the end, and finds codes before names', async () => {
  const names = async (query: ChannelInput<'products.list'>) =>
    (await shop.call('products.list', query)).rows.map((product) => product.name);
  await save({
    name: 'apple',
    selling_price: 300,
    category_name: 'Fruit',
    opening_stock: 5,
    reorder_level: 5,
  });
  const [brand] = await shop.call('brands.save', { name: 'Sun' });
  await save({ name: 'Banana', selling_price: 100, brand_id: brand?.id });
  await save({
    name: 'cherry',
    selling_price: 200,
    category_name: 'Berries',
    opening_stock: 9,
    is_active: false,
  });
  await save({ name: 'Shoe', sku: 'an' });
  // Without this status the lists leave out cherry, which is not active.
  const all = { status: 'all' as const };
  expect(await names({ ...all, sort: 'name', dir: 'desc' })).toEqual(['Shoe', 'cherry', 'Banana', 'apple']);
  expect(await names({ ...all, sort: 'price' })).toEqual(['Banana', 'cherry', 'apple', 'Shoe']);
  // Products without a category come after the named ones, and equal rows go newest first, so Shoe
  // stands before Banana.
  expect(await names({ ...all, sort: 'category_name' })).toEqual(['cherry', 'apple', 'Shoe', 'Banana']);
  expect(await names({ sort: 'stock_on_hand', dir: 'desc' })).toEqual(['apple', 'Shoe', 'Banana']);
  expect(await names({ sort: 'stock_on_hand' })).toEqual(['Shoe', 'Banana', 'apple']);
  expect(await names({ ...all, sort: 'is_active' })).toEqual(['cherry', 'Shoe', 'Banana', 'apple']);
  expect(await names({ sort: 'brand_name' })).toEqual(['Banana', 'Shoe', 'apple']);
  // A sort name that is not known falls back to newest first and never becomes part of the SQL.
  expect(await names({ sort: 'id; DROP TABLE products' })).toEqual(['Shoe', 'Banana', 'apple']);
  // Apple's stock of 5 has reached its reorder level of 5, which already counts as low. The
  // products with no stock and no level set are not listed.
  expect(await names({ lowStock: true })).toEqual(['apple']);
  // Shoe comes first because its SKU is exactly the search, while Banana only contains it in its
  // name.
  expect(await names({ search: 'AN' })).toEqual(['Shoe', 'Banana']);
  // An empty list of ids means no products, not a missing filter.
  expect(await names({ ids: [] })).toEqual([]);
  const found = await shop.call('products.search', { q: 'an' });
  expect(found.map((product) => product.name)).toEqual(['Shoe', 'Banana']);
});

it('finds goods by their words in any order, and at the till only if none has them as typed', async () => {
  for (const name of ['Brake pad front Hilux', 'Oil filter Hilux']) await save({ name });
  const found = async (q: string) => (await shop.call('products.search', { q })).map(({ name }) => name);
  // The words are found in another order only because no name contains 'hilux pad' as typed.
  expect(await found('hilux pad')).toEqual(['Brake pad front Hilux']);
  expect(await found('hilux bulb')).toEqual([]);
  // Enter would put it into the cart.
  await save({ name: 'Cola 50cl', barcode: '4006381333931' });
  // The digits 33 do occur in the barcode. Loose words are looked up in names only, as is 'fanta
  // 4' below against the SKU FAN-4.
  expect(await found('cola 33')).toEqual([]);
  expect(await found('50 cola')).toEqual(['Cola 50cl']);
  await save({ name: 'Fanta Orange (33cl)', sku: 'FAN-4' });
  expect([await found('fanta 33cl'), await found('fanta 4')]).toEqual([['Fanta Orange (33cl)'], []]);
  await save({ name: 'Hilux pad clip' });
  // Now one name has the words as typed, so the till shows that one alone. The lists below still
  // give both, with this one first.
  expect(await found('hilux pad')).toEqual(['Hilux pad clip']);
  for (const list of ['products.list', 'inventory.levels'] as const) {
    const { rows } = await shop.call(list, { search: 'hilux pad' });
    expect(rows.map(({ name }) => name)).toEqual(['Hilux pad clip', 'Brake pad front Hilux']);
  }
});

it('finds a typed sign itself where SQL would take it for any other', async () => {
  // The signs `*`, `?` and square brackets are wildcards in SQLite's GLOB, so each name here has a
  // rival or a query that a pattern would match wrongly.
  for (const name of ['Tea [loose] *new*', 'Tea loose new', 'Why? Tea']) await save({ name });
  const names = async (search: string) =>
    (await shop.call('products.list', { search })).rows.map(({ name }) => name);
  expect(await names('[loose] *')).toEqual(['Tea [loose] *new*']);
  expect(await names('y? t')).toEqual(['Why? Tea']);
  // Read as a pattern, this would be an e followed by anything and would find the Teas.
  expect(await names('e?')).toEqual([]);
});

it('cuts a search to 500 products, however many are asked for', async () => {
  // One more than the limit, so that the cut shows. A larger `limit` is lowered to 500 rather than
  // refused.
  await shop.call('products.importBulk', {
    rows: Array.from({ length: 501 }, (_, i) => ({ name: `Tea ${i}` })),
  });
  expect(await shop.call('products.search', { limit: 9999 })).toHaveLength(500);
});

describe('a link that names nothing', () => {
  it.each(['category', 'brand', 'unit', 'tax_rate', 'supplier'])(
    'is refused as a missing %s',
    async (kind) => {
      // The field and the expected key are both built from the kind, so a new link can be covered
      // by adding its name to the list.
      expect(await refused({ [`${kind}_id`]: 999 })).toBe(`errors.missing.${kind}`);
    },
  );

  it('is refused for a deleted category, unless the product already has it', async () => {
    const { id, category_id } = await save({ category_name: 'Drinks' });
    // Marks the category as deleted in the table itself, so the product goes on pointing to it.
    shop.db.prepare('UPDATE categories SET deleted_at = ?').run(new Date());
    expect(await refused({ category_id })).toBe('errors.missing.category');
    // Otherwise a product could not be edited at all after its category was deleted, as the form
    // sends the old link back.
    expect(await refused({ id, category_id })).toBe('saved');
  });

  it.each(['parent_id', 'printer_profile_id'])('is refused as a category’s %s', async (link) => {
    const saving = shop.call('categories.save', { name: 'Drinks', [link]: 999 });
    await expect(saving).rejects.toMatchObject({ code: 'not_found' });
  });
});

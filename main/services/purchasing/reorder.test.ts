/*
 * Runs the reorder channels against a shop with a real database and checks what they suggest,
 * which prices they propose and which draft orders they save. Each test builds stock, sales,
 * orders or transfers through the same channels and helpers, then reads the answer of
 * `purchasing.reorderSuggestions`, `purchasing.lastOrders` or `purchasing.draftReorders`. Unless a
 * test passes other options, figures rest on 30 days of sales and 14 days of cover. A product's
 * age counts too, so some tests set `created_at` directly in the database.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';

import { type Buyer, buyerOf } from '../../testing/buyer.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Till, tillOf } from '../../testing/till.ts';

let shop: Shop;
let buyer: Buyer;
let till: Till;
// Every test gets its own shop, so ids and order numbers start afresh. The last test relies on
// that when it expects PO-000001.
beforeEach(() => {
  shop = openShop({ modules: ['purchasing', 'suppliers', 'serials'] });
  buyer = buyerOf(shop);
  till = tillOf(shop);
});
// The consistency check needs the open database, so it has to come before the shop is closed.
afterEach(() => {
  assertConsistent(shop.db);
  shop.close();
});

/**
 * Sells at a fixed price of 200 and pays the exact sum in cash: 7 pieces make a payment of 1400.
 * The product's own price plays no part.
 */
async function sell({ product_id }: { product_id: number }, quantity: number) {
  const line = till.line({ id: product_id, name: 'Goods', selling_price: 200 }, quantity);
  return till.sell([line], [till.pay('cash', 200 * quantity)]);
}

it('suggests the variant that runs out, and orders that one from the supplier that the product was given', async () => {
  await till.openShifts(['owner']);
  const supplier_id = await buyer.supplier();
  const shirt = await till.product({ name: 'Shirt', opening_stock: 0, supplier_id });
  const small = await till.variant(shirt, 'Small', { opening_stock: 10, cost_price: 300 });
  await till.variant(shirt, 'Large', { opening_stock: 100 });
  await till.sell([till.line(shirt, 10, { variant_id: small })], [till.pay('cash', 10_000)]);
  // Small has 0 left after 10 were sold, so it runs out. Large has no sales to run out by, and
  // must not come along just because it belongs to the same shirt. Nothing was ordered yet, so the
  // supplier is the product's own and the 300 is the variant's cost.
  const [suggestion, ...others] = await shop.call('purchasing.reorderSuggestions');
  expect(others).toEqual([]);
  expect(suggestion).toMatchObject({
    ...{ name: 'Shirt · Small', variant_id: small, supplier_id, on_hand: 0, unit_cost: 300 },
  });
  const { product_id, variant_id, unit_cost } = suggestion!;
  const { orders } = await shop.call('purchasing.draftReorders', {
    lines: [{ product_id, variant_id, supplier_id, quantity: 5, unit_cost }],
  });
  expect((await shop.call('purchasing.get', { id: orders[0]!.id })).items).toMatchObject([
    { variant_id: small, name: 'Shirt · Small' },
  ]);

  // The first row has a code that finds nothing, and is matched by product and variant name
  // although "small" is written differently. The second names only the shirt, which doesn't tell
  // the size, so it must be reported as a problem.
  const rows = [
    { sku: 'nothing', name: 'Shirt · small', quantity: 2, cost: 3 },
    { name: 'Shirt', quantity: 2, cost: 3 },
  ];
  expect((await shop.call('purchasing.importLines', { rows })).lines).toMatchObject([
    { variant_id: small, problem: null },
    { variant_id: null, problem: expect.stringContaining('comes in variants') },
  ]);
});

it('orders anew what has expired and is still in stock', async () => {
  const milk = { track_batches: true, track_expiry: true, reorder_level: 5 };
  const { product_id } = await buyer.product(milk);
  const { product_id: cream } = await buyer.product(milk);
  // One date is long past and the other far off, so the outcome doesn't depend on the day the test
  // runs.
  for (const [id, expiry_date] of [
    [product_id, '2020-01-01'],
    [cream, '2999-01-01'],
  ] as const)
    await shop.call('products.saveBatch', { product_id: id, batch_no: 'B1', quantity: 36, expiry_date });
  // The 36 expired pieces don't count as stock, which leaves 0 on hand. With a level of 5 the
  // target is 10, and all 10 are suggested. The cream has 36 usable pieces, which is above its
  // level.
  expect(await shop.call('purchasing.reorderSuggestions')).toMatchObject([
    { product_id, on_hand: 0, suggested: 10 },
  ]);
});

it('suggests what runs out or is low, in its buying unit, from the supplier and at the price of its last order', async () => {
  await till.openShifts(['owner']);
  const low = await buyer.product({ reorder_level: 5, opening_stock: 5 });
  const selling = await buyer.product({ caseOf: 12, opening_stock: 70 });
  await buyer.product({ opening_stock: 0 });
  await buyer.product({ reorder_level: 5, is_active: false });
  // Goods this old count with the full 30 days. As new goods, the same sales would be spread over
  // the first week only, and the figures below would differ.
  shop.db.exec(`UPDATE products SET created_at = '2020-01-01'`);
  // The voided sale of 7 must leave no trace, and the 5 refunded pieces come off the 65. That
  // gives 60 sold and 70 - 60 = 10 on hand.
  await till.voidSale((await sell(selling, 7)).sale.id);
  await till.refund(await sell(selling, 65), [5]);
  const { supplier_id } = await buyer.draft([{ ...selling, quantity: 1, unit_cost: 1000, tax_rate: 5 }]);
  // A later order at another price, cancelled at once: neither its 7777 nor its 12 pieces may show
  // up in the suggestion.
  const cancelled = await buyer.draft([{ ...selling, quantity: 1, unit_cost: 7777 }]);
  await shop.call('purchasing.setStatus', { id: cancelled.id, status: 'cancelled' });

  // 60 in 30 days is 2 a day, so 10 last 5 days. Twice the cover of 14 days needs 56, less 10 on
  // hand is 46, which takes 4 cases of 12, or 48. The open draft shows as 12 on order without
  // lowering that. The low product has no sales and therefore no days left, which puts it last.
  expect(await shop.call('purchasing.reorderSuggestions')).toMatchObject([
    {
      ...selling,
      on_hand: 10,
      on_order: 12,
      sold: 60,
      per_day: 2,
      days_left: 5,
      suggested: 4,
      suggested_in_stock: 48,
      supplier_id,
      unit_cost: 1000,
      tax_rate: 5,
      reason: 'Runs out in 5 days',
    },
    {
      ...low,
      days_left: null,
      suggested: 5,
      supplier_id: null,
      unit_cost: 100,
      reason_params: { level: '5' },
    },
  ]);
  // The low product has no supplier, so the filter drops it.
  expect(await shop.call('purchasing.reorderSuggestions', { supplier_id })).toMatchObject([selling]);
  // Stock for exactly 5 days covers 5 days and doesn't count as running out. What is at its
  // reorder level is suggested whatever the cover.
  expect(await shop.call('purchasing.reorderSuggestions', { coverDays: 5 })).toMatchObject([low]);
});

it('counts what is on its way to another warehouse as still to come in', async () => {
  const { product_id } = await buyer.product({ reorder_level: 10, opening_stock: 40 });
  await shop.call('inventory.saveWarehouse', { code: 'BACK', name: 'Back store', purpose: 'store' });
  const to_warehouse_id = till.value(`SELECT id FROM warehouses WHERE code = 'BACK'`);
  const items = [{ product_id, quantity: 35 }];
  const places = { from_warehouse_id: shop.warehouseId, to_warehouse_id };
  const { id } = await shop.call('inventory.saveTransfer', { ...places, items });
  await shop.call('inventory.dispatchTransfer', { id });
  // The 35 have left the first warehouse and reached no other, so only 5 are on hand. Once
  // received they count again, since stock is added up over the warehouses, and 40 is above the
  // level of 10.
  expect(await shop.call('purchasing.reorderSuggestions')).toMatchObject([{ on_hand: 5, on_order: 35 }]);
  await shop.call('inventory.receiveTransfer', { id });
  expect(await shop.call('purchasing.reorderSuggestions')).toEqual([]);
});

it('orders new goods for what they sell since they are there, and the first week for a whole one', async () => {
  await till.openShifts(['owner']);
  const bread = await buyer.product({ opening_stock: 260 });
  await sell(bread, 200);
  const created = (daysAgo: number) =>
    shop.db
      .prepare('UPDATE products SET created_at = ?')
      .run(new Date(Date.now() - daysAgo * 86_400_000).toISOString());
  created(10);
  // After 10 days on sale both periods come down to the same 10 days: 200 / 10 = 20 a day, and 60
  // last 3 days. The target is 20 * 28 = 560, less 60 makes 500.
  for (const days of [30, 60])
    expect(await shop.call('purchasing.reorderSuggestions', { days })).toMatchObject([
      { on_hand: 60, per_day: 20, days_left: 3, suggested: 500 },
    ]);
  // One day on sale is counted as 7, so a good first day isn't taken for the usual pace: 200 / 7 =
  // 28.57.
  created(1);
  expect(await shop.call('purchasing.reorderSuggestions')).toMatchObject([{ per_day: 28.57 }]);
});

it('proposes what the supplier charged last, without the freight, until somebody types another cost', async () => {
  const crate = await buyer.product({ caseOf: 12, reorder_level: 500 });
  const shirt = await buyer.product({ reorder_level: 500 });
  const variant_id = await till.variant({ id: shirt.product_id }, 'Small', { opening_stock: 0 });
  const supplies = await buyer.product({ track_stock: false });
  const order = await buyer.order([
    { ...crate, quantity: 2, unit_cost: 1000, tax_rate: 20 },
    { ...shirt, variant_id, quantity: 10, unit_cost: 333 },
    { ...supplies, quantity: 10, unit_cost: 50 },
  ]);
  // The extra costs of 5000 raise what the goods cost in stock. The prices below must stay those
  // of the order all the same.
  await buyer.receive(order, [2, 10, 10], { extra_costs: 5000 });
  const product_ids = [crate.product_id, shirt.product_id, supplies.product_id];
  const charged = async () =>
    (await shop.call('purchasing.lastOrders', { product_ids })).map(({ unit_cost, tax_rate }) => [
      unit_cost,
      tax_rate,
    ]);
  // Prices are for a stock unit and unrounded: a case of 12 at 1000 gives 1000 / 12.
  expect(await charged()).toEqual([
    [1000 / 12, 20],
    [333, 0],
    [50, 0],
  ]);
  // `sort()` without a comparison orders numbers as text, which is why 1000 stands before 333. The
  // supplies are missing because their stock isn't tracked, though `lastOrders` does tell their
  // price.
  const proposed = async () =>
    (await shop.call('purchasing.reorderSuggestions')).map(({ unit_cost }) => unit_cost).sort();
  expect(await proposed()).toEqual([1000, 333]);

  await shop.call('products.saveVariant', {
    ...{ id: variant_id, product_id: shirt.product_id, name: 'Small', cost_price: 400 },
  });
  // A cost typed after the order makes its price null, and the suggestion falls back on the
  // variant's 400. The tax rate of the order stays.
  expect((await charged())[1]).toEqual([null, 0]);
  expect(await proposed()).toEqual([1000, 400]);

  // Another supplier is cheaper, and charges no tax.
  const { supplier_id } = await buyer.draft([{ ...crate, quantity: 1, unit_cost: 900 }]);
  const chargedBy = async (supplier_id: number) =>
    shop.call('purchasing.lastOrders', { product_ids: [crate.product_id], supplier_id });
  // 900 for a case of 12 is 75 a piece. The first supplier keeps their own 1000 / 12, and one who
  // never supplied the crate gets the latest order of anybody.
  expect(await chargedBy(supplier_id)).toMatchObject([{ unit_cost: 75, tax_rate: 0 }]);
  expect(await chargedBy(order.supplier_id)).toMatchObject([{ unit_cost: 1000 / 12, tax_rate: 20 }]);
  expect(await chargedBy(await buyer.supplier())).toMatchObject([{ unit_cost: 75, tax_rate: 0 }]);

  // Free goods, and a sample from somebody else.
  await buyer.draft([{ ...crate, quantity: 1, unit_cost: 0 }], { supplier_id });
  const sample = await buyer.draft([{ ...crate, quantity: 1, unit_cost: 0 }]);
  // Neither free order tells a price. Even for the supplier of the sample, an order that was paid
  // for goes before their own free one.
  expect(await chargedBy(supplier_id)).toMatchObject([{ unit_cost: 75 }]);
  expect(await chargedBy(sample.supplier_id)).toMatchObject([{ unit_cost: 75 }]);
  expect(await shop.call('purchasing.reorderSuggestions', { supplier_id })).toMatchObject([
    { unit_cost: 900 },
  ]);
});

it('proposes what the supplier charged last for sizes that were in stock at the cost of their product', async () => {
  const shirt = await till.product({ cost_price: 600, opening_stock: 0, reorder_level: 500 });
  const sizes = [await till.variant(shirt, 'Small'), await till.variant(shirt, 'Large')];
  const lines = sizes.map((variant_id) => ({
    product_id: shirt.id,
    variant_id,
    quantity: 10,
    unit_cost: 700,
  }));
  await buyer.receive(await buyer.order(lines), [10, 10]);
  // Both sizes were received together, and the cost that one delivery sets must not pass for a
  // cost typed by hand, which would turn the price of the other into null.
  expect(await shop.call('purchasing.lastOrders', { product_ids: [shirt.id] })).toMatchObject([
    { unit_cost: 700 },
    { unit_cost: 700 },
  ]);
  expect(await shop.call('purchasing.reorderSuggestions')).toMatchObject([
    { unit_cost: 700 },
    { unit_cost: 700 },
  ]);
});

it('drafts one order for each supplier, or none at all', async () => {
  const [mill, dairy] = [await buyer.supplier('Mill'), await buyer.supplier('Dairy')];
  const line = { ...(await buyer.product({ name: 'Rice' })), quantity: 1, unit_cost: 100 };
  const lines = [dairy, mill, dairy].map((supplier_id) => ({ ...line, supplier_id }));
  const before = till.dump();
  // The fourth line has no supplier, which is refused with the name of the product before anything
  // is saved.
  await expect(shop.call('purchasing.draftReorders', { lines: [...lines, line] })).rejects.toMatchObject({
    params: { p_name: 'Rice' },
  });
  // Supplier 99 doesn't exist and comes last, after Dairy and Mill. The dump taken before must
  // still match, so nothing may remain of their orders either.
  await expect(
    shop.call('purchasing.draftReorders', { lines: [...lines, { ...line, supplier_id: 99 }] }),
  ).rejects.toMatchObject({ code: 'not_found' });
  expect(till.dump()).toEqual(before);

  // Orders are numbered as their suppliers first appear in the lines. They start at 1, so the
  // failed attempts have used up no number.
  expect((await shop.call('purchasing.draftReorders', { lines })).orders).toMatchObject([
    { po_number: 'PO-000001', supplier_name: 'Dairy', lines: 2 },
    { po_number: 'PO-000002', supplier_name: 'Mill', lines: 1 },
  ]);
});

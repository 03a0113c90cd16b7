/*
 * Checks that `requireGoods` and the SQL expressions give goods the same name, SKU, price and
 * cost, and that sales, purchases, counts and reports build on that cost. Each test has a new shop
 * with accounting and purchasing, and an open shift for its owner. Goods are made through `till`,
 * other services are called on `shop` by channel. `assertConsistent` reads the database before it
 * is closed, so a test can still fail there after its own expectations held.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { assertConsistent } from '../../testing/consistency.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Goods, type Till, tillOf } from '../../testing/till.ts';
import { stockPosition } from '../reports/businessFigures.ts';
import { updateSettings } from '../settings/settings.ts';
import { GOODS_COST, GOODS_NAME, GOODS_PRICE, GOODS_SKU, requireGoods } from './goods.ts';

let shop: Shop;
let till: Till;
beforeEach(async () => {
  shop = openShop({ modules: ['accounting', 'purchasing'] });
  till = tillOf(shop);
  await till.openShifts(['owner']);
});
afterEach(() => {
  assertConsistent(shop.db);
  shop.close();
});

test('a variant follows its product in what it has none of itself, in code and in SQL', async () => {
  const shirt = await till.product({ name: 'Shirt', sku: 'S', selling_price: 1000, cost_price: 400 });
  const mug = await till.product({ name: 'Mug', cost_price: 100 });
  const pair = await till.product({
    name: 'Pair',
    product_type: 'bundle',
    cost_price: 0,
    bundle_items: [{ component_product_id: mug.id, quantity: 2 }],
  });
  // Without components their sum is NULL in SQL, so the typed 750 stands. `pair` has a typed cost
  // of 0 and gets 2 × 100 = 200 from its mugs.
  const empty = await till.product({ name: 'Hamper', product_type: 'bundle', cost_price: 750 });
  const plain = await till.variant(shirt, 'Small');
  const own = await till.variant(shirt, 'Large', { selling_price: 1500, cost_price: 600, sku: 'L' });

  // The variant's id is bound first, as its placeholder is in the join. With null the join finds
  // no variant, and the expressions fall back to the product.
  const inSql = shop.db.prepare(
    `SELECT ${GOODS_NAME} AS name, ${GOODS_SKU} AS sku, ${GOODS_PRICE} AS selling_price, ${GOODS_COST} AS cost_price
     FROM products p LEFT JOIN product_variants v ON v.id = ? WHERE p.id = ?`,
  );
  for (const [product, variant_id, expected] of [
    [shirt, null, { name: 'Shirt', sku: 'S', selling_price: 1000, cost_price: 400 }],
    [shirt, plain, { name: 'Shirt · Small', sku: 'S-SMALL', selling_price: 1000, cost_price: 400 }],
    [shirt, own, { name: 'Shirt · Large', sku: 'L', selling_price: 1500, cost_price: 600 }],
    [pair, null, { name: 'Pair', cost_price: 200 }],
    [empty, null, { name: 'Hamper', cost_price: 750 }],
  ] as const) {
    expect(requireGoods(shop.ctx(), { product_id: product.id, variant_id })).toMatchObject(expected);
    expect(inSql.get(variant_id, product.id)).toMatchObject(expected);
  }
  // The variant exists, but `storedGoods` compares its `product_id` with the one asked for, and it
  // is the shirt's.
  expect(() => requireGoods(shop.ctx(), { product_id: mug.id, variant_id: own })).toThrow();
});

test('a set is sold at the cost of what left the stock, and a void or return puts the same goods back', async () => {
  const [mug, cup] = [
    await till.product({ name: 'Mug', cost_price: 100, opening_stock: 10 }),
    await till.product({ name: 'Cup', cost_price: 300, opening_stock: 10 }),
  ];
  const recipe = (component: Goods) => [{ component_product_id: component.id, quantity: 2 }];
  const pair = await till.product({
    name: 'Pair',
    product_type: 'bundle',
    selling_price: 500,
    cost_price: 0,
    bundle_items: recipe(mug),
  });
  const sellTwo = () => till.sell([till.line(pair, 2)], [till.pay('cash', 1000)]);
  // Each sale of two pairs takes four mugs. After both, 8 × 100 = 800 has left an opening stock
  // worth 10 × 100 + 10 × 300 = 4000.
  const [first, second] = [await sellTwo(), await sellTwo()];
  expect(first.items).toMatchObject([{ cost_price: 200 }]);
  expect(till.ledger()).toMatchObject({ 5000: 800, 1200: 4000 - 800 });
  expect([till.stock(mug), till.stock(cup)]).toEqual([2, 10]);

  // From here the recipe names cups. A void or refund that followed it would raise the cups above
  // 10; instead the void returns four mugs (2 to 6) and the refund of one pair two more (6 to 8).
  await shop.call('products.save', {
    id: pair.id,
    name: 'Pair of cups',
    product_type: 'bundle',
    selling_price: 500,
    cost_price: 0,
    bundle_items: recipe(cup),
  });
  await till.voidSale(first.sale.id);
  expect([till.stock(mug), till.stock(cup)]).toEqual([6, 10]);
  await till.refund(second, [1], { refund_method_id: till.methodId('cash') });
  expect([till.stock(mug), till.stock(cup)]).toEqual([8, 10]);
});

test('a set keeps no stock, and refuses a component that the till could not take', async () => {
  const shirt = await till.product({ name: 'Shirt' });
  await till.variant(shirt, 'Small');
  const set = await till.product({ name: 'Set', product_type: 'bundle', opening_stock: 20 });
  expect((await shop.call('inventory.levels', { search: 'Set' })).rows).toEqual([]);
  for (const [component, key] of [
    [shirt, 'errors.catalog.component_has_variants'],
    [set, 'errors.catalog.component_is_set'],
  ] as const) {
    const bundle_items = [{ component_product_id: component.id, quantity: 1 }];
    await expect(till.product({ name: 'Other', product_type: 'bundle', bundle_items })).rejects.toMatchObject(
      {
        key,
      },
    );
  }
});

test('a component of a set gets no variants, since nothing would say which one to take', async () => {
  const mug = await till.product({ name: 'Mug' });
  const bundle_items = [{ component_product_id: mug.id, quantity: 2 }];
  await till.product({ name: 'Pair', product_type: 'bundle', bundle_items });
  // The reverse of the test above: here the product is a component first and would get its variant
  // later.
  await expect(till.variant(mug, 'Red')).rejects.toMatchObject({
    key: 'errors.catalog.component_of_set',
    params: { name: 'Mug', set: 'Pair' },
  });
});

test('stock is worth what its variants cost, and a delivery of one leaves the others at theirs', async () => {
  const shirt = await till.product({ name: 'Shirt', cost_price: 500, opening_stock: 0 });
  const small = await till.variant(shirt, 'Small');
  const large = await till.variant(shirt, 'Large', { cost_price: 900 });
  // Each variant has 10 pieces: 10 × 500, the cost taken from the product, + 10 × 900 = 14,000.
  const value = async () => (await shop.call('inventory.levels', { search: 'Shirt' })).rows[0]!.value;
  expect(await value()).toBe(14_000);

  // The limit lies between two results: ten large shirts counted as gone are a loss of 9000 at
  // their own cost, but 5000 at the product's. Only the first needs authorization.
  updateSettings(shop.ctx(), { inventory: { count_approval_above: 6000 } });
  const count = await shop.call('inventory.startCount', { kind: 'cycle', product_ids: [shirt.id] });
  const line = count.items.find(({ variant_id }) => variant_id === large)!;
  await shop.call('inventory.saveCountItems', {
    count_id: count.id,
    items: [{ id: line.id, counted_quantity: 0 }],
  });
  await expect(shop.call('inventory.runCount', { id: count.id }, { as: 'manager' })).rejects.toMatchObject({
    code: 'authorization_required',
  });

  const supplier = await shop.call('suppliers.save', { name: 'Mill' });
  const order = await shop.call('purchasing.save', {
    supplier_id: supplier.id,
    warehouse_id: shop.warehouseId,
    items: [{ product_id: shirt.id, variant_id: large, quantity: 10, unit_cost: 1100 }],
  });
  expect(order.items).toMatchObject([{ name: 'Shirt · Large' }]);
  await shop.call('purchasing.setStatus', { id: order.id, status: 'approved' });
  await shop.call('purchasing.receive', {
    purchase_order_id: order.id,
    items: [{ item_id: order.items[0]!.id, quantity: 10 }],
  });
  // Ten at 900 and ten at 1100 average 1000. The refused count has taken nothing away, or the
  // average would differ.
  const costs = await shop.call('products.variants', { product_id: shirt.id });
  expect(Object.fromEntries(costs.map((variant) => [variant.id, variant.cost_price]))).toEqual({
    [small]: 500,
    [large]: 1000,
  });
  expect(await value()).toBe(25_000);
  // The reports have to reach 10 × 500 + 20 × 1000 = 25,000 too. `key` is passed to `expect` to
  // name the one that fails.
  for (const key of ['stock_current', 'stock_valuation', 'dead_stock']) {
    expect((await shop.call('reports.run', { key })).rows, key).toMatchObject([{ value: 25_000 }]);
  }
  expect(stockPosition(shop.ctx())).toMatchObject({ cost: 25_000 });
});

/*
 * Tests materials through the shop's channels and through the stock functions that take and return
 * them. Each test starts with a new fashion shop that holds one lace on two rolls, 25 at 18,000
 * and 30 at 18,900, and most of the numbers below follow from these 55. The helpers work on
 * whichever product the shared `product_id` names, so a test that reassigns it turns them to
 * another material. After each test the database must pass a consistency check before the shop
 * closes.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';

import { insertRow } from '../../db/rows.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { tillOf } from '../../testing/till.ts';
import { saveBatch } from '../inventory/batches.ts';
import { stockCost } from '../inventory/goods.ts';
import { stockLevel } from '../inventory/movements.ts';
import { postingStockValue } from '../inventory/stockValue.ts';
import { updateSettings } from '../settings/settings.ts';
import { type MaterialMove, putBack, takeStock } from './stock.ts';

let shop: Shop;
let product_id: number;

const LACE = { name: 'Lace', material_kind: 'fabric', cost_price: 0 } as const;
const receive = (roll_no: string, quantity: number, cost_price = 18_000) =>
  shop.call('materials.receiveRoll', { product_id, roll_no, quantity, cost_price });
const lengths = async () =>
  Object.fromEntries(
    (await shop.call('materials.rolls', { product_id })).map((roll) => [roll.roll_no, roll.quantity]),
  );

/**
 * Takes or returns material as atelier order 1 would. Both directions carry the same reference,
 * which is how a return can be matched with what was taken. A `product_id` in `rest` replaces the
 * shared one, because it is spread last.
 */
function move(action: typeof takeStock, quantity: number, rest: Partial<MaterialMove> = {}) {
  const movement_type = action === takeStock ? 'bespoke_issue' : 'return';
  const order = { reference_type: 'atelier_order', reference_id: 1 };
  const goods = { product_id, ...rest };
  // Read before the stock changes, so the movement carries the cost that held until then.
  const unit_cost = stockCost(shop.ctx(), goods);
  const take = () => action(shop.ctx(), { ...goods, quantity, movement_type, unit_cost, ...order });
  // The movement and its value are posted in one transaction, so a refusal such as too little
  // stock leaves neither behind.
  shop.db.transaction(() =>
    postingStockValue(shop.ctx(), rest.product_id ?? product_id, { memo: 'Cut', kind: 'corrected' }, take),
  );
}

beforeEach(async () => {
  shop = openShop({ type: 'fashion_design' });
  // Its records are given in UTC.
  updateSettings(shop.ctx(), { timezone: 'UTC' });
  // The opening stock of 9 does not show up later: cloth kept by the roll has only what its rolls
  // hold, here 55.
  product_id = (await shop.call('materials.save', { ...LACE, opening_stock: 9, reorder_level: 20 })).id;
  // The order of these two matters, since the tests expect R-1 to be cut first as the older roll.
  await receive('R-1', 25);
  await receive('R-2', 30, 18_900);
});
afterEach(() => {
  // A test whose own expectations hold can still fail here.
  assertConsistent(shop.db);
  shop.close();
});

test('rolls make up the stock of a fabric and set its average cost', async () => {
  // The average is (25 * 18,000 + 30 * 18,900) / 55 = 18,490.9, rounded to 18,491. The search
  // finds the cloth by a roll number in either case of letters.
  expect(await shop.call('materials.list', { q: 'r-2' })).toMatchObject([
    { on_hand: 55, rolls: 2, cost_price: 18_491, value: 55 * 18_491, low: false },
  ]);
  expect(await shop.call('materials.findRoll', { code: 'r-1' })).toMatchObject({
    product_name: 'Lace',
    quantity: 25,
  });
  expect((await shop.call('materials.priceHistory', { product_id })).summary).toEqual({
    lowest: 18_000,
    highest: 18_900,
    last: 18_900,
    change_percent: 5,
  });
  await expect(receive('R-1', 5)).rejects.toThrow('already a roll R-1');

  // Another fabric's roll may have the same number. Then nobody knows which one was scanned.
  product_id = (await shop.call('materials.save', { ...LACE, name: 'Silk' })).id;
  await receive('R-1', 10);
  // With two matches the answer is null, not the first or the latest roll.
  expect(await shop.call('materials.findRoll', { code: 'r-1' })).toBeNull();
});

test('what used rolls had cost less than the average lowers the cost of sales with the next roll', async () => {
  const before = tillOf(shop).ledger();
  product_id = (await shop.call('materials.save', { ...LACE, name: 'Silk' })).id;
  await receive('S-1', 10, 500);
  await receive('S-2', 10, 1000);
  const customer_id = await tillOf(shop).customer();
  const { order } = await shop.call('atelier.createOrder', {
    customer_id,
    lines: [{ garment_type: 'Gown', unit_price: 90_000 }],
  });
  // The average is (10 * 500 + 10 * 1,000) / 20 = 750, so ten cost 7,500, though they are cut from
  // S-1. What stays is S-2, booked at 7,500 but bought for 10,000.
  await shop.call('atelier.issueMaterial', { order_id: order.id, product_id, quantity: 10 });
  // This receipt brings the 20 left to their rolls' cost of 20,000. With the 7,500 held by the
  // gown that makes 27,500, while only 25,000 was paid, and the 2,500 between them comes off the
  // cost of sales.
  await receive('S-3', 10, 1000);
  const after = tillOf(shop).ledger();
  const moved = (code: string) => (after[code] ?? 0) - (before[code] ?? 0);
  // The gown bears 7,500 for cloth that cost 5,000.
  expect([moved('1200'), moved('3000'), moved('5000')]).toEqual([27_500, -25_000, -2500]);
});

test('the till shows cloth without a price only when asked for it', async () => {
  const shown = async (search: { q?: string; categoryId?: number }) =>
    (await shop.call('products.search', { ...search, for_sale: true })).map(({ name }) => name);
  const { category_id } = await shop.call('products.get', { id: product_id });
  const panel = await shop.call('products.save', {
    name: 'Lace panel',
    selling_price: 0,
    cost_price: 0,
    category_id,
  });
  // Somebody entered it as any other product.
  const ribbon = await tillOf(shop).product({ name: 'Lace ribbon', selling_price: 0 });
  await shop.call('production.saveBom', {
    product_id: panel.id,
    is_composite: true,
    items: [
      { component_product_id: product_id, quantity: 1 },
      { component_product_id: ribbon.id, quantity: 1 },
    ],
  });
  // The cloth, the composite panel and the ribbon used as a component all lack a price, so none of
  // them appears unasked.
  expect((await shown({})).filter((name) => name.startsWith('Lace'))).toEqual([]);
  expect(await shown({ q: 'lace' })).toContain('Lace');
  expect(await shown({ categoryId: category_id! })).toContain('Lace');
});

test('cloth is cut from the oldest roll first, and each roll gets back no more than it gave', async () => {
  // R-1 gives all its 25 and R-2 the other 10.
  move(takeStock, 35);
  expect(await lengths()).toEqual({ 'R-1': 0, 'R-2': 20 });
  // A stock of 20 equals the reorder level and already counts as low. The empty R-1 is no longer
  // counted as a roll.
  expect(await shop.call('materials.list', { low: true })).toMatchObject([{ on_hand: 20, rolls: 1 }]);
  move(putBack, 1.5);
  expect(await lengths()).toEqual({ 'R-1': 0, 'R-2': 21.5 });
  // R-2 gave 10 and has 1.5 back, so it takes only 8.5 more. The remaining 25 go to R-1.
  move(putBack, 33.5);
  expect(await lengths()).toEqual({ 'R-1': 25, 'R-2': 30 });
});

test('rolls that are too short give nothing', async () => {
  expect(() => move(takeStock, 56)).toThrow('55 available');
  const { id: roll_id } = (await shop.call('materials.findRoll', { code: 'R-1' }))!;
  // Naming a roll limits the cut to that roll: R-1 has 25, and R-2 does not help out.
  expect(() => move(takeStock, 26, { roll_id })).toThrow(
    expect.objectContaining({ code: 'insufficient_stock' }),
  );
  expect(await lengths()).toEqual({ 'R-1': 25, 'R-2': 30 });
});

test('a roll in another warehouse is cut and refilled there, and a roll of another cloth is refused', async () => {
  const ctx = shop.ctx();
  const warehouse_id = insertRow(ctx, 'warehouses', { code: 'BACK', name: 'Back room', is_active: true });
  const roll_id = saveBatch(ctx, { product_id, batch_no: 'R-3', quantity: 10, warehouse_id });
  move(takeStock, 4, { roll_id });
  // No roll is named here, yet the piece returns to R-3, from which the order took it: 10 - 4 + 1
  // = 7.
  move(putBack, 1);
  expect([stockLevel(ctx, product_id, warehouse_id), stockLevel(ctx, product_id, shop.warehouseId)]).toEqual([
    7, 55,
  ]);

  const silk = await shop.call('materials.save', { ...LACE, name: 'Silk' });
  expect(() => move(takeStock, 1, { product_id: silk.id, roll_id })).toThrow(
    expect.objectContaining({ code: 'not_found' }),
  );
});

test('material in the shop is used there and comes back there when the default warehouse is an empty store', async () => {
  const trim = { ...LACE, name: 'Zip', material_kind: 'trim', opening_stock: 5 } as const;
  const zip = await shop.call('materials.save', trim);
  await tillOf(shop).backStore();
  // Covers both a cloth kept by the roll and a trim without rolls.
  for (const goods of [{ product_id }, { product_id: zip.id }]) {
    const inShop = () => stockLevel(shop.ctx(), goods.product_id, shop.warehouseId);
    const before = inShop();
    move(takeStock, 4, goods);
    expect(inShop()).toBe(before - 4);
    move(putBack, 1, goods);
    expect(inShop()).toBe(before - 3);
  }
});

test('work takes the material that was brought to its workshop, and brings back there what is left', async () => {
  const workshop = await tillOf(shop).workshop({ product_id, quantity: 5 });
  const there = () => stockLevel(shop.ctx(), product_id, workshop);
  move(takeStock, 4);
  expect(there()).toBe(1);
  move(putBack, 2);
  expect(there()).toBe(3);
  // More than is left there comes from the store.
  move(takeStock, 4);
  expect(there()).toBe(3);
  // The store has 46 then, and neither has enough.
  expect(() => move(takeStock, 50)).toThrow('49');
  // Neither place has 48 alone, so both are used: 3 from the workshop and 45 of the store's 46.
  move(takeStock, 48);
  expect([there(), stockLevel(shop.ctx(), product_id, shop.warehouseId)]).toEqual([0, 1]);
});

test('of a material that expires, the batch that expires next is used first', async () => {
  const flour = { track_batches: true, track_expiry: true, opening_stock: 0 };
  const { id } = await tillOf(shop).product(flour);
  for (const [batch_no, years] of [
    ['Old', -1],
    ['Late', 2],
    ['Next', 1],
  ] as const) {
    // Counted from the current year, so that Old has expired and the others have not, whenever the
    // test runs.
    const expiry_date = `${new Date().getUTCFullYear() + years}-06-30`;
    await shop.call('products.saveBatch', { product_id: id, batch_no, expiry_date, quantity: 5 });
  }
  // Next gives its 5 and Late gives 1. The expired batch is passed over, and the emptied one is
  // missing from the list.
  move(takeStock, 6, { product_id: id });
  const { rows } = await shop.call('products.batches', { productId: id });
  expect(rows.map(({ batch_no, quantity }) => [batch_no, quantity])).toEqual([
    ['Late', 4],
    ['Old', 5],
  ]);
});

test('a trim starts with its opening stock and takes no rolls', async () => {
  product_id = (
    await shop.call('materials.save', {
      name: 'Zip',
      material_kind: 'trim',
      cost_price: 50,
      opening_stock: 200,
    })
  ).id;
  move(takeStock, 3);
  expect(await shop.call('materials.list', { kind: 'trim' })).toMatchObject([{ on_hand: 197, rolls: 0 }]);
  await expect(receive('R-9', 5)).rejects.toThrow('not kept by the roll');
});

test('editing a material keeps what the shop sells it with', async () => {
  const sold = { selling_price: 25_000, description: 'French', barcode: '123', image_path: 'lace.png' };
  await shop.call('products.save', {
    id: product_id,
    name: 'Lace',
    cost_price: 1,
    track_batches: true,
    ...sold,
  });
  // Saved without price, description, barcode or picture, which must survive. The colour loses its
  // outer spaces.
  await shop.call('materials.save', { ...LACE, id: product_id, name: 'Cord lace', colour: ' Gold ' });
  expect(shop.db.prepare('SELECT * FROM products WHERE id = ?').get(product_id)).toMatchObject({
    ...sold,
    name: 'Cord lace',
    colour: 'Gold',
    track_batches: 1,
  });
});

test('a batch counts its overhead only once it is completed, and the last day of a period is included', async () => {
  const batch = {
    product_id,
    estimated_cost: 1000,
    material_cost: 900,
    labour_cost: 200,
    overhead_cost: 150,
  };
  for (const [batch_no, status] of [
    ['B-1', 'sewing'],
    ['B-2', 'completed'],
    ['B-3', 'cancelled'],
  ]) {
    // An hour before midnight in UTC, the time zone set for each test, so it still belongs to 31
    // March.
    const created_at = '2026-03-31T23:00:00.000Z';
    const id = insertRow(shop.ctx(), 'production_batches', { ...batch, batch_no, status, created_at });
    // The rework cost must not be added again to the actual cost.
    insertRow(shop.ctx(), 'rework_log', { batch_id: id, reason: 'Hem', cost: 200 });
  }
  // B-2 costs 900 + 200 + 150 = 1,250, and B-1 costs 1,100 because its overhead does not count
  // yet. The margin is null without revenue, and the cancelled B-3 is left out.
  expect((await shop.call('production.costs', { from: '2026-03-31', to: '2026-03-31' })).rows).toMatchObject([
    { reference: 'B-2', actual: 1250, difference_percent: 25, margin_percent: null },
    { reference: 'B-1', actual: 1100, difference: 100 },
  ]);
  expect((await shop.call('production.costs', { to: '2026-03-30' })).rows).toEqual([]);
});

test('who makes other things than clothes keeps no rolls of a raw material', async () => {
  const factory = openShop({ type: 'manufacturer' });
  await factory.call('materials.save', { ...LACE, name: 'Coconut oil', opening_stock: 9 });
  // Unlike the lace in the fashion shop, this material keeps its opening stock of 9, since no
  // rolls stand in for it.
  expect(await factory.call('materials.list')).toMatchObject([{ on_hand: 9, track_batches: 0 }]);
  expect(await factory.call('products.list')).toMatchObject({ rows: [{ category_name: 'Raw materials' }] });
  // The shared cleanup closes only `shop`, so this one is closed here.
  factory.close();
});

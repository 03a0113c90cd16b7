/*
 * Runs whole stock operations in a shop opened afresh for each test, and checks which batches the
 * goods left or landed in. The actions go in by name through `shop.call`, or through a till, a
 * buyer or a stock keeper, and the outcome is read straight from `product_batches`. Before each
 * test a cellar gets 10 milk in three batches, one of them expired. The expected figures rest on
 * two orders: sales and issues take what expires first and leave expired goods for last, while
 * corrections such as counts take the expired goods first.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { buyerOf } from '../../testing/buyer.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type StockKeeper, stockKeeperOf } from '../../testing/stockKeeper.ts';
import { tillOf } from '../../testing/till.ts';
import { putBack, takeStock } from '../materials/stock.ts';
import { updateSettings } from '../settings/settings.ts';

let shop: Shop;
let keeper: StockKeeper;
let milk: number;
let store: number;
beforeEach(async () => {
  shop = openShop({ type: 'warehouse' });
  keeper = stockKeeperOf(shop);
  store = keeper.addWarehouse('Cellar');
  // Starts at 0, so that the three batches below make up the whole stock of 10 and none of it lies
  // outside them.
  milk = keeper.addProduct('Milk', 0, { track_expiry: true });
  // Entered neither by date nor in the order of sale, so the order of the ids cannot pass for the
  // right one. By expiry the till takes SOON, then LATE, and OLD is past its date. The far dates
  // keep the other two fresh on whatever day the tests run.
  for (const [batch_no, expiry_date, quantity] of [
    ['LATE', '2999-01-01', 5],
    ['OLD', '2001-01-01', 2],
    ['SOON', '2998-01-01', 3],
  ] as const) {
    await shop.call('products.saveBatch', {
      product_id: milk,
      warehouse_id: store,
      batch_no,
      expiry_date,
      quantity,
    });
  }
});
afterEach(() => {
  // Needs the database open, so it comes before the close. It also covers what a test does not
  // look at itself, since a test may check the batches alone.
  assertConsistent(shop.db);
  shop.close();
});

/**
 * Empty batches are left out, but one below zero would show. Goods of all products in the
 * warehouse appear, so where the cellar holds milk beside the goods under test, the expectation
 * has to be a partial match.
 */
const batchesIn = (warehouse: number) =>
  Object.fromEntries(
    shop.db
      .prepare<{ batch_no: string; quantity: number }>(
        'SELECT batch_no, quantity FROM product_batches WHERE warehouse_id = ? AND quantity <> 0',
      )
      .all(warehouse)
      .map(({ batch_no, quantity }) => [batch_no, quantity]),
  );

/**
 * Goes through the three steps of a count in the cellar and returns the result of the last one. It
 * fills in the first item only, which is enough while milk is the only product there.
 */
async function count(counted_quantity: number) {
  const { id, items } = await shop.call('inventory.startCount', { kind: 'full', warehouse_id: store });
  await shop.call('inventory.saveCountItems', {
    count_id: id,
    items: [{ id: items[0]!.id, counted_quantity }],
  });
  return shop.call('inventory.completeCount', { id });
}

// A count of 6 lacks 4 of the 10: OLD gives its 2 first, then SOON gives 2 and keeps 1. A count of
// 13 finds 3 more, which go to SOON, the fresh batch that is sold next, and make it 6.
test.each([
  // What had expired was thrown away, and the till goes on selling the rest.
  { counted: 8, adjusted: 1, left: { LATE: 5, SOON: 3 } },
  { counted: 6, adjusted: 1, left: { LATE: 5, SOON: 1 } },
  { counted: 13, adjusted: 1, left: { LATE: 5, OLD: 2, SOON: 6 } },
  { counted: 0, adjusted: 1, left: {} },
])('a count of $counted leaves batches of as much', async ({ counted, adjusted, left }) => {
  expect(await count(counted)).toMatchObject({ adjusted });
  expect(batchesIn(store)).toEqual(left);
});

test('a count puts stock that was in no batch into one, even where the level was right', async () => {
  // Set by SQL, because saving the product would settle its batches at once. With the mark off,
  // the 4 added below land in no batch: the level is 14 and the batches hold 10.
  shop.db.exec(`UPDATE products SET track_batches = 0`);
  await shop.call('inventory.adjust', {
    product_id: milk,
    warehouse_id: store,
    quantity: 4,
    reason: 'adjustment',
  });
  shop.db.exec(`UPDATE products SET track_batches = 1`);
  // The level needs no adjustment, yet the 4 loose pieces must still move into SOON, which goes
  // from 3 to 7. Otherwise the till could not sell them.
  expect(await count(14)).toMatchObject({ adjusted: 0 });
  expect(batchesIn(store)).toEqual({ LATE: 5, OLD: 2, SOON: 7 });
  expect(keeper.level(milk, store)).toBe(14);
});

test('batches say nothing while their product is not kept in them, and lack afterwards what was sold meanwhile', async () => {
  const keepInBatches = (track_batches: boolean) =>
    shop.call('products.save', {
      ...{ id: milk, name: 'Milk', cost_price: 100, selling_price: 200 },
      ...{ track_batches, track_expiry: track_batches },
    });
  // Three separate ways to ask for expired stock, which must agree. OLD is the one batch each of
  // them finds.
  const expired = async () => [
    (await shop.call('inventory.expiring')).length,
    (await shop.call('products.batches', { expiringWithinDays: 0 })).total,
    (await shop.call('reports.run', { key: 'stock_expiry' })).rows.filter(
      ({ days_left }) => Number(days_left) < 0,
    ).length,
  ];
  expect(await expired()).toEqual([1, 1, 1]);
  await keepInBatches(false);
  // Leaves from no batch, as the product is not kept in them now: the level drops to 0 while the
  // batches still hold 10. Turning the mark on again has to take those 10 out, or the till would
  // offer goods that are gone.
  keeper.move(milk, -10, undefined, store);
  expect(await expired()).toEqual([0, 0, 0]);
  await keepInBatches(true);
  expect(batchesIn(store)).toEqual({});
});

test('opening stock and stock that becomes kept in batches can be sold', async () => {
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  // Opening stock has to land in a batch whether or not the product has expiry dates, since the
  // two cases are sold by different strategies.
  for (const track_expiry of [false, true]) {
    const product = await till.product({ track_batches: true, track_expiry, opening_stock: 7 });
    await till.sell([till.line(product, 7)], [till.pay('cash', 7 * product.selling_price)]);
    expect(keeper.level(product.id, shop.warehouseId)).toBe(0);
  }
  const later = await till.product({ opening_stock: 3 });
  const { id, name, selling_price } = later;
  const tracked = { track_stock: true, track_batches: true, track_expiry: true };
  // The 3 pieces came in before the product was kept in batches. Saving the mark must put them
  // into a first batch, or the sale that follows would be refused.
  await shop.call('products.save', { id, name, selling_price, cost_price: 50, ...tracked });
  await till.sell([till.line(later, 3)], [till.pay('cash', 3 * later.selling_price)]);
  const rope = keeper.addProduct('Rope', 3);
  // Leaves 3 pieces outside any batch, as SQL settles nothing. The next movement has to make up
  // for that: adding 1 brings the level to 4, and the new batch takes all 4 rather than just the
  // 1.
  shop.db.prepare('UPDATE products SET track_batches = 1 WHERE id = ?').run(rope);
  await shop.call('inventory.adjust', { product_id: rope, quantity: 1, reason: 'adjustment' });
  const held = shop.db.prepare('SELECT quantity FROM product_batches WHERE product_id = ?').get(rope);
  expect(held).toEqual({ quantity: 4 });
});

// The 5 already in stock must get a batch of their own before R-1 adds its 2. A sale of 6 then
// takes those 5, being the older, and 1 of R-1, which leaves 1.
test.each(['delivery', 'batch'])(
  'goods that were in no batch can still be sold after a first %s with a batch number',
  async (came) => {
    const till = tillOf(shop);
    await till.openShifts(['owner']);
    const rice = await till.product({ name: 'Rice', opening_stock: 5 });
    const first = { product_id: rice.id, quantity: 2, batch_no: 'R-1' };
    if (came === 'batch') await shop.call('products.saveBatch', first);
    else {
      const buyer = buyerOf(shop);
      const order = await buyer.order([{ product_id: rice.id, quantity: 2, unit_cost: 600 }], {
        warehouse_id: shop.warehouseId,
      });
      await buyer.receive(order, [first]);
    }
    await till.sell([till.line(rice, 6)], [till.pay('cash', 6000)]);
    expect(batchesIn(shop.warehouseId)).toEqual({ 'R-1': 1 });
  },
);

// A count of 1 takes out OLD 2, SOON 3 and LATE 4. Counting 10 finds all 9 again and returns each
// batch its own. Counting 8 finds only 7, which go to the fresh batches first, so OLD stays empty
// and expired goods don't come back as fresh.
test.each([
  { counted: 10, left: { LATE: 5, OLD: 2, SOON: 3 } },
  { counted: 8, left: { LATE: 5, SOON: 3 } },
])('who had mistyped a count of $counted gets back the batches of before', async ({ counted, left }) => {
  await count(1);
  await count(counted);
  expect(batchesIn(store)).toEqual(left);
});

test('what is written off as expired comes out of the expired batches first, and never more than there is', async () => {
  // The quantity is positive, and the reason makes it leave the stock.
  const writeOff = (quantity: number) =>
    shop.call('inventory.adjust', { product_id: milk, warehouse_id: store, quantity, reason: 'expiry' });
  await expect(writeOff(11)).rejects.toMatchObject({
    code: 'insufficient_stock',
    details: { available: 10 },
  });
  // OLD covers 2 of the 3, and the last one comes from SOON, the next to expire.
  await writeOff(3);
  expect(batchesIn(store)).toEqual({ LATE: 5, SOON: 2 });
});

test('what had expired and is written off only after a count leaves the others for sale', async () => {
  await count(8);
  const expired = { product_id: milk, warehouse_id: store, quantity: 2, reason: 'expiry' } as const;
  // The count has already emptied OLD. Without `before_count` the same 2 pieces would be taken out
  // twice, the second time from SOON.
  await shop.call('inventory.adjust', { ...expired, before_count: true });
  expect(batchesIn(store)).toEqual({ LATE: 5, SOON: 3 });
});

test('an issue from any batch arrives in batches that the till can sell, and what comes back finds its own', async () => {
  await shop.call('settings.update', { stock_issuing: { enabled: true, require_approval: false } });
  shop.db.prepare(`UPDATE warehouses SET purpose = iif(id = ?, 'store', 'selling')`).run(store);
  const { id, items } = await shop.call('stockIssues.save', {
    purpose: 'sales',
    from_warehouse_id: store,
    to_warehouse_id: shop.warehouseId,
    items: [{ product_id: milk, quantity: 6 }],
  });
  const [item_id, sold] = [items[0]!.id, shop.warehouseId];
  await shop.call('stockIssues.issue', { id });
  // SOON gives its 3 and LATE the other 3. OLD stays behind, since the till could not sell it.
  expect(batchesIn(store)).toEqual({ LATE: 2, OLD: 2 });
  await shop.call('stockIssues.receive', { id, lines: [{ item_id, quantity: 5 }] });
  // One of the 6 sent is missing. The portion sent last bears the shortfall, so LATE arrives with
  // 2 instead of 3.
  expect(batchesIn(sold)).toEqual({ SOON: 3, LATE: 2 });
  // Goods go back in the reverse order of their arrival: first LATE 2 and SOON 1, then another
  // SOON 1 with the second call. The cellar ends with LATE 4 and not 5, because of the piece that
  // never arrived.
  await shop.call('stockIssues.returnToStore', { id, lines: [{ item_id, quantity: 3 }] });
  await shop.call('stockIssues.returnToStore', { id, lines: [{ item_id, quantity: 1 }] });
  expect([batchesIn(store), batchesIn(sold)]).toEqual([{ LATE: 4, OLD: 2, SOON: 2 }, { SOON: 1 }]);
});

test('a dispatched pick list empties the batches that the till would', async () => {
  const bin = (await shop.call('inventory.saveBin', { warehouse_id: store, code: 'A' }))[0]!.id;
  const goods = { product_id: milk, quantity: 4 };
  await shop.call('warehouse.putaway', { ...goods, warehouse_id: store, to_bin_id: bin });
  const { id, items } = await shop.call('warehouse.savePick', { warehouse_id: store, items: [goods] });
  await shop.call('warehouse.pickItem', { item_id: items[0]!.id, quantity: 4 });
  for (const status of ['packed', 'dispatched'] as const)
    await shop.call('warehouse.setPickStatus', { id, status });
  // SOON gives 3 and LATE 1, while the expired OLD is passed over although it is the oldest.
  expect(batchesIn(store)).toEqual({ LATE: 4, OLD: 2 });
});

test('what is sold in a set, used by an option or fitted in a repair comes out of batches and goes back', async () => {
  updateSettings(shop.ctx(), {
    extra_business_types: ['restaurant', 'repair'],
    modules: { restaurant: true, repair: true },
  });
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const syrup = await till.product({ opening_stock: 10, track_batches: true });
  const component = { component_product_id: syrup.id, quantity: 2 };
  const set = await till.product({ product_type: 'bundle', opening_stock: 0, bundle_items: [component] });
  const cup = await till.product({ track_stock: false, opening_stock: 0 });
  const shot = { name: 'Shot', price: 0, ingredient_product_id: syrup.id, ingredient_quantity: 3 };
  const group = { name: 'Shots', options: [shot], product_ids: [cup.id] };
  await shop.call('restaurant.saveModifierGroup', group);
  // Without batch numbers, as the syrup's opening stock went into a batch that the test did not
  // name.
  const held = () => Object.values(batchesIn(shop.warehouseId));

  const lines = [till.line(set), till.line(cup, 1, { modifiers: [shot] })];
  const sold = await till.sell(lines, [till.pay('cash', 2000)]);
  // The set uses 2 and the shot 3 of the 10. The cup itself keeps no stock, so only its ingredient
  // moves.
  expect(held()).toEqual([5]);
  await till.refund(sold, [1, 1]);
  expect(held()).toEqual([10]);

  const device = { customer_id: await till.customer(), device_type: 'Phone', complaint: 'No picture' };
  const { id } = await shop.call('repair.create', device);
  const { parts } = await shop.call('repair.addPart', { job_id: id, product_id: syrup.id, quantity: 4 });
  expect(held()).toEqual([6]);
  await shop.call('repair.removePart', { part_id: parts[0]!.id });
  expect(held()).toEqual([10]);
});

test('a delivery, a transfer, an issue or a new batch holds what was not oversold before', async () => {
  updateSettings(shop.ctx(), { pos: { allow_negative_stock: true } });
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const buyer = buyerOf(shop);
  const glue = await till.product({ track_batches: true, opening_stock: 0, cost_price: 1000 });
  const oversell = () => till.sell([till.line(glue, 4)], [till.pay('cash', 4 * glue.selling_price)]);
  const early = await oversell();
  const order = await buyer.order([{ product_id: glue.id, quantity: 10, unit_cost: 1400 }], {
    warehouse_id: shop.warehouseId,
  });
  await buyer.receive(order, [{ quantity: 10, batch_no: 'G1' }]);
  // The 4 sold before the delivery count against it: the level is 10 - 4, so G1 may hold only 6.
  // The refund then brings those 4 back into G1.
  expect(batchesIn(shop.warehouseId)).toEqual({ G1: 6 });
  await till.refund(early, [4]);
  expect(batchesIn(shop.warehouseId)).toEqual({ G1: 10 });

  const move = { product_id: glue.id, quantity: 10 };
  const places = { from_warehouse_id: shop.warehouseId, to_warehouse_id: store };
  const { id } = await shop.call('inventory.saveTransfer', { ...places, items: [move] });
  await shop.call('inventory.dispatchTransfer', { id });
  const adjust = { product_id: glue.id, warehouse_id: store, quantity: -3, reason: 'adjustment' } as const;
  // Puts the cellar at -3 while the goods are on their way, so that 7 of the 10 that arrive are
  // left for the batch.
  await shop.call('inventory.adjust', adjust);
  await shop.call('inventory.receiveTransfer', { id });
  expect(batchesIn(store)).toMatchObject({ G1: 7 });

  await oversell();
  const issue = await shop.call('stockIssues.save', {
    purpose: 'sales',
    from_warehouse_id: store,
    to_warehouse_id: shop.warehouseId,
    items: [{ ...move, quantity: 7 }],
  });
  await shop.call('stockIssues.issue', { id: issue.id });
  await shop.call('stockIssues.receive', { id: issue.id });
  // The shop stood at -4 when the 7 arrived, which leaves 3.
  expect(batchesIn(shop.warehouseId)).toEqual({ G1: 3 });

  // Sells 4 where G1 has 3, so the level falls to -1 and the new batch of 5 keeps 4.
  await oversell();
  await shop.call('products.saveBatch', { product_id: glue.id, batch_no: 'G2', quantity: 5 });
  expect(batchesIn(shop.warehouseId)).toEqual({ G2: 4 });
});

test('what was away when its product became kept in batches comes back into one', async () => {
  updateSettings(shop.ctx(), {
    extra_business_types: ['fashion_design'],
    modules: { atelier: true, production: true },
    stock_issuing: { enabled: true, require_approval: false },
  });
  shop.db.exec(`UPDATE warehouses SET purpose = 'store'`);
  const till = tillOf(shop);
  const { id: product_id, name, selling_price } = await till.product();
  const goods = { product_id, quantity: 2 };
  const lent = await shop.call('rtw.sendConsignment', {
    partner_customer_id: await till.customer(),
    lines: [goods],
  });
  const issue = await shop.call('stockIssues.save', {
    purpose: 'processing',
    from_warehouse_id: shop.warehouseId,
    department: 'Kitchen',
    items: [goods],
  });
  await shop.call('stockIssues.issue', { id: issue.id });
  const order = {
    movement_type: 'return',
    unit_cost: 600,
    reference_type: 'atelier_order',
    reference_id: 1,
  } as const;
  // The later `movement_type` replaces the `return` in `order`, so taking and putting back name
  // the same document. Called directly and not by name, it needs a transaction opened here.
  shop.db.transaction(() => takeStock(shop.ctx(), { ...goods, ...order, movement_type: 'bespoke_issue' }));
  await shop.call('products.save', {
    id: product_id,
    name,
    selling_price,
    cost_price: 600,
    track_batches: true,
  });

  const held = () => Object.values(batchesIn(shop.warehouseId));
  // Three times 2 pieces are away, so of the 10 only 4 are there to go into the first batch. What
  // comes back later left from no batch, and must join this one instead of staying loose.
  expect(held()).toEqual([4]);
  await shop.call('rtw.settleConsignment', {
    id: lent.consignment.id,
    lines: [{ line_id: lent.lines[0]!.id, returned: 2 }],
  });
  expect(held()).toEqual([6]);
  await shop.call('stockIssues.returnToStore', {
    id: issue.id,
    lines: [{ item_id: issue.items[0]!.id, quantity: 2 }],
  });
  expect(held()).toEqual([8]);
  shop.db.transaction(() => putBack(shop.ctx(), { ...goods, ...order }));
  expect(held()).toEqual([10]);
});

test('pieces of another batch can go back to the store once those that came are sold', async () => {
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const glue = await till.product({ track_batches: true, opening_stock: 0 });
  const addBatch = (batch_no: string, warehouse_id: number) =>
    shop.call('products.saveBatch', { product_id: glue.id, batch_no, warehouse_id, quantity: 3 });
  await addBatch('G1', store);
  const issue = await shop.call('stockIssues.save', {
    purpose: 'sales',
    from_warehouse_id: store,
    to_warehouse_id: shop.warehouseId,
    items: [{ product_id: glue.id, quantity: 3 }],
  });
  await shop.call('stockIssues.issue', { id: issue.id });
  await shop.call('stockIssues.receive', { id: issue.id });
  // Leaves 1 piece of G1 in the shop, fewer than the 2 that go back below.
  await till.sell([till.line(glue, 2)], [till.pay('cash', 2 * glue.selling_price)]);
  await addBatch('G2', shop.warehouseId);
  await shop.call('stockIssues.returnToStore', {
    id: issue.id,
    lines: [{ item_id: issue.items[0]!.id, quantity: 2 }],
  });
  // The return takes the remaining G1 first, since that came with the issue, and fills up with 1
  // of G2. Insisting on the batch that was issued would block it.
  expect(batchesIn(shop.warehouseId)).toEqual({ G2: 2 });
  expect(batchesIn(store)).toMatchObject({ G1: 1, G2: 1 });
});

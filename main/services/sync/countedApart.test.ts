/*
 * Runs two or three synced computers of one business against each other and checks what stock,
 * count differences and ledger come to once they have exchanged their rows. Most tests let one
 * computer count, sell, receive or adjust goods that another changed without hearing of it, so the
 * order of those calls and the places where a sync is put between them are what is being tested.
 * Rows are looked up anew on each computer, because ids are local to its database. The expected
 * books follow from ten pieces at a cost of 600 each, unless a test opens with other stock.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import { addDays } from '../../../shared/days.ts';
import { updateRow } from '../../db/rows.ts';
import { atelierOf } from '../../testing/atelier.ts';
import { buyerOf } from '../../testing/buyer.ts';
import { Refusal } from '../../testing/cloud/server.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { restoreBackup } from '../../testing/restoreBackup.ts';
import type { Shop } from '../../testing/shop.ts';
import { openSyncedShops } from '../../testing/syncedShops.ts';
import { type Till, tillOf } from '../../testing/till.ts';
import { today } from '../../testing/today.ts';
import { openTwoComputers } from '../../testing/twoComputers.ts';

/**
 * One row of four figures. The first subquery has no filter, so the row fits a database with one
 * product in one warehouse. Debit minus credit makes a loss positive and a surplus negative: one
 * missing lamp gives difference -1, lost 600 and inventory 600 lower.
 */
const BOOKS = `SELECT (SELECT quantity FROM inventory_levels) AS stock,
  (SELECT SUM(applied_difference) FROM stock_count_items) AS difference,
  (SELECT SUM(debit - credit) FROM journal_lines WHERE posted_as = '5100') AS lost,
  (SELECT SUM(debit - credit) FROM journal_lines WHERE posted_as = '1200') AS inventory`;

/**
 * Starts a count of the one product and types the quantity in, but leaves the count open and
 * returns its id, so that a test can put sales or a sync between typing and completing. An age of
 * 0 ties the quantity to the moment of typing; left undefined, it names no moment, and the results
 * differ, as the test of one count applied on both computers shows.
 */
async function enter(shop: Shop, till: Till, counted_quantity: number, age?: number): Promise<number> {
  const { id: count_id } = await shop.call('inventory.startCount', {
    kind: 'cycle',
    warehouse_id: shop.warehouseId,
    product_ids: [till.value<number>('SELECT id FROM products')],
  });
  // The highest id is the line that startCount has just added, which holds because the count was
  // started for a single product.
  const items = [{ id: till.value<number>('SELECT MAX(id) FROM stock_count_items'), counted_quantity, age }];
  await shop.call('inventory.saveCountItems', { count_id, items });
  return count_id;
}

/**
 * Types and completes in one go, without an age, for tests in which nothing happens between the
 * two.
 */
const count = async (shop: Shop, till: Till, counted_quantity: number) =>
  shop.call('inventory.completeCount', { id: await enter(shop, till, counted_quantity) });

/** Both computers have ten lamps, which the office counts and the other one sells. */
async function openWithLamps() {
  const apart = await openTwoComputers();
  const [office] = apart.computers;
  const [till, shopFloor] = apart.tills;
  const lamp = await till.product();
  await apart.business.settle();
  // The lamp was created on the office computer, so the shop floor must sell it under its own id;
  // the other fields can be taken over. This lookup needs the settle before it, or there would be
  // no product to find.
  const there = { ...lamp, id: shopFloor.value<number>('SELECT id FROM products') };
  const sell = (quantity: number) =>
    shopFloor.sell([shopFloor.line(there, quantity)], [shopFloor.pay('cash', 1000 * quantity)]);
  return { apart, office, till, sell };
}

// With one lamp missing: ten less two sold leaves eight, the office counts seven, and three more
// are sold. The office had not heard of the first two and at first sees three missing; after the
// sync the difference must shrink to -1, stock is 4, lost is 600 and inventory 2400.
test.each([0, 1])('what another computer sold before a count that lacks %i is no loss', async (lost) => {
  const { apart, office, till, sell } = await openWithLamps();
  await sell(2);
  await count(office, till, 8 - lost);
  await sell(3);
  expect(await apart.afterSync(BOOKS)).toEqual({
    stock: 5 - lost,
    difference: 0 - lost,
    lost: 600 * lost,
    inventory: 600 * (5 - lost),
  });
  await apart.business.close();
});

test.each([0, 1])(
  'a computer that goes back to a backup from after a count that lacked %i corrects it once for what it hears of again',
  async (lost) => {
    const { apart, office, till, sell } = await openWithLamps();
    // Lets the cloud send a computer its own rows again, which matters once the office has gone
    // back to a database that may lack what it sent after the backup.
    apart.business.cloud.sync.options.returnsOwn = true;
    await sell(2);
    await count(office, till, 8 - lost);
    // The backup is made after the count but before the first sync, so the restored office knows
    // its count and not yet the two sales. Hearing of them a second time must give the same books:
    // with one lamp missing, stock 7 and lost 600 both times.
    const { path } = await office.call('backup.create', {});
    const books = { stock: 8 - lost, difference: 0 - lost, lost: 600 * lost, inventory: 600 * (8 - lost) };
    expect(await apart.afterSync(BOOKS)).toEqual(books);
    await restoreBackup(office, path);
    expect(await apart.afterSync(BOOKS)).toEqual(books);
    await apart.business.close();
  },
);

test('what another computer sold before pieces broke here is gone beside them', async () => {
  const { apart, office, till, sell } = await openWithLamps();
  await sell(2);
  // With set_to the quantity is the new level and not a change, so 9 means that one of the ten
  // broke. As damage it stands beside the two sales instead of swallowing them: 10 - 2 - 1 = 7,
  // with 600 lost.
  const lamps = { product_id: till.value<number>('SELECT id FROM products'), quantity: 9, set_to: true };
  await office.call('inventory.adjust', { ...lamps, reason: 'damage' });
  expect(await apart.afterSync(BOOKS)).toMatchObject({ stock: 7, lost: 600, inventory: 4200 });
  await apart.business.close();
});

test('what another computer sold before somebody set the stock by hand is no loss', async () => {
  // Setting the level as an adjustment works like a count, unlike damage. Two were sold before, so
  // eight should be there; seven were set, which leaves one lost. The three sold afterwards bring
  // stock to 4 and inventory to 2400.
  const { apart, office, till, sell } = await openWithLamps();
  // What is corrected in the first days was mistyped.
  for (const { db } of apart.computers)
    db.exec(`UPDATE stock_movements SET created_at = strftime('%Y-%m-%dT%H:%M:%fZ', created_at, '-10 days')`);
  await sell(2);
  const lamps = { product_id: till.value<number>('SELECT id FROM products'), quantity: 7, set_to: true };
  await office.call('inventory.adjust', { ...lamps, reason: 'adjustment' });
  await sell(3);
  expect(await apart.afterSync(BOOKS)).toMatchObject({ stock: 4, lost: 600, inventory: 2400 });
  await apart.business.close();
});

test.each([10, 9])(
  'what another computer sold after the shelf was counted as %i is gone, though the count was applied later',
  async (counted) => {
    const { apart, office, till, sell } = await openWithLamps();
    // Age 0 fixes the count to now, before the sale, although it is completed after it. Counted as
    // 9, the difference is -1 and the two sold later still come off, which leaves 7.
    const id = await enter(office, till, counted, 0);
    // The short waits give count, sale and completion different milliseconds, so that their order
    // can be read from their times.
    await wait(5);
    await sell(2);
    await wait(5);
    await office.call('inventory.completeCount', { id });
    expect(await apart.afterSync(BOOKS)).toMatchObject({ stock: counted - 2, difference: counted - 10 });
    await apart.business.close();
  },
);

test('a count of new goods whose delivery another computer has booked finds what is missing', async () => {
  const apart = await openTwoComputers();
  const [office, shopFloor] = apart.computers;
  await apart.tills[0].product({ opening_stock: 0 });
  await apart.business.settle();
  const buyer = buyerOf(office);
  const lines = [
    { product_id: apart.tills[0].value<number>('SELECT id FROM products'), quantity: 10, unit_cost: 600 },
  ];
  await buyer.receive(await buyer.order(lines, { warehouse_id: office.warehouseId }), [4]);
  // The order is fetched again after the first four pieces, so that the second receipt starts from
  // what is still open on it.
  const order = await office.call('purchasing.get', { id: 1 });
  await buyer.receive(order, [6]);
  // The shop floor still has a stock of 0 here and sees its nine as a surplus. Once it hears of
  // the ten delivered, the same count has to turn into one missing: difference -1, lost 600,
  // inventory 9 * 600 = 5400.
  await count(shopFloor, apart.tills[1], 9);
  expect(await apart.afterSync(BOOKS)).toEqual({ stock: 9, difference: -1, lost: 600, inventory: 5400 });
  await apart.business.close();
});

test.each([1, 2])(
  'a delivery that one computer had counted %i times is in stock once, though another books it on the next day',
  async (times) => {
    const { apart, office, till } = await openWithLamps();
    const [, shopFloor] = apart.computers;
    // Moves the opening stock back five days, so that it lies before the count below, which is
    // given an age of one day (86,400,000 ms).
    office.db.exec(
      `UPDATE stock_movements SET created_at = strftime('%Y-%m-%dT%H:%M:%fZ', created_at, '-5 days')`,
    );
    // Eighteen counted against ten known is at first a surplus of eight. When the delivery of
    // eight is booked as having come before the count, it has to explain that surplus: stock stays
    // 18 and the difference falls to 0. The second count, where there is one, must not make the
    // eight count twice.
    await office.call('inventory.completeCount', { id: await enter(office, till, 18, 86_400_000) });
    if (times > 1) await count(office, till, 18);
    await apart.business.settle();
    const buyer = buyerOf(shopFloor);
    const product_id = apart.tills[1].value<number>('SELECT id FROM products');
    const order = await buyer.order([{ product_id, quantity: 8, unit_cost: 600 }]);
    await buyer.receive(order, [8], { received_on: addDays(today(), -1), before_count: true });
    expect(await apart.afterSync(BOOKS)).toEqual({ stock: 18, difference: 0, lost: 0, inventory: 10_800 });
    await apart.business.close();
  },
);

test('a count that was made elsewhere keeps what that computer puts right, though a paper from before it is entered here', async () => {
  const { apart, office, till, sell } = await openWithLamps();
  const [, shopFloor] = apart.computers;
  await sell(2);
  // Three had broken besides.
  await count(office, till, 5);
  // One run each, the office first, instead of a full settle: the count is on its way to the shop
  // floor before the damage is entered there, and the office has not run again since.
  await office.app.sync.runOnce();
  await shopFloor.app.sync.runOnce();
  // Without set_to the quantity is a change. Two sold and three broken explain the five counted,
  // so the count keeps no difference of its own, and the loss of 3 * 600 = 1800 comes from the
  // damage alone. Stock must not drop to 2.
  const broken = { product_id: apart.tills[1].value<number>('SELECT id FROM products'), quantity: -3 };
  await shopFloor.call('inventory.adjust', { ...broken, reason: 'damage', before_count: true });
  expect(await apart.afterSync(BOOKS)).toEqual({ stock: 5, difference: 0, lost: 1800, inventory: 3000 });
  await apart.business.close();
});

test('a delivery that both book after one has counted it is in stock once', async () => {
  const { apart, office, till } = await openWithLamps();
  await count(office, till, 18);
  const product_id = till.value<number>('SELECT id FROM products');
  const order = await buyerOf(office).order([{ product_id, quantity: 8, unit_cost: 600 }]);
  await apart.business.settle();
  for (const [index, shop] of apart.computers.entries()) {
    // The order has its own id on each computer, so it is found by its number, which both share.
    const id = apart.tills[index]!.value<number>(
      'SELECT id FROM purchase_orders WHERE po_number = ?',
      order.po_number,
    );
    // Both say that the goods were there before the count. The count already holds them, 10 + 8 =
    // 18, so neither booking may add another eight.
    await buyerOf(shop).receive(await shop.call('purchasing.get', { id }), [8], { before_count: true });
  }
  expect(await apart.afterSync(BOOKS)).toMatchObject({ stock: 18, difference: 0, inventory: 10_800 });
  await apart.business.close();
});

test('a delivery that was counted on the shelf is in stock once, though another computer booked it again later and synced first', async () => {
  const business = await openSyncedShops(3);
  const [office, shopFloor, store] = business.shops.map((shop) => ({ shop, till: tillOf(shop) }));
  const product_id = (await store!.till.product()).id;
  await buyerOf(store!.shop).order([{ product_id, quantity: 8, unit_cost: 600 }]);
  await business.settle();
  // Receives the whole order on the given computer under the id it has there. The answer about an
  // earlier count is left out, so the order of the times has to decide.
  const receive = async ({ shop, till }: { shop: Shop; till: Till }) =>
    buyerOf(shop).receive(
      await shop.call('purchasing.get', { id: till.value<number>('SELECT id FROM purchase_orders') }),
      [8],
    );
  // By the clock the store books first, then the shelf is counted, then the office books the same
  // delivery again. No sync runs in between, so none of the three knows of the others, and the
  // eight must still end up in stock once and explain the count of 18.
  await receive(store!);
  await wait(2);
  await count(shopFloor!.shop, shopFloor!.till, 18);
  await wait(2);
  await receive(office!);
  await business.settle();
  for (const { db } of business.shops) {
    expect(db.prepare(BOOKS).get()).toMatchObject({ stock: 18, difference: 0, inventory: 10_800 });
    assertConsistent(db);
  }
  await business.close();
});

// Each computer finds one of its ten missing, without a sync in between. Added up that would be
// two lamps and 1200; it is the same lamp, so the summed difference must be -1.
test('goods that each computer counted lack what is missing once', async () => {
  const apart = await openTwoComputers();
  await apart.tills[0].product();
  await apart.business.settle();
  for (const index of [0, 1] as const) await count(apart.computers[index], apart.tills[index], 9);
  expect(await apart.afterSync(BOOKS)).toMatchObject({
    stock: 9,
    difference: -1,
    lost: 600,
    inventory: 5400,
  });
  await apart.business.close();
});

// Both rows count six of ten, and three are sold in all. Without an age the sales are taken as
// made before the count: seven should be there, one is missing and stock is 6. With age 0 they
// came after it: four are missing, and the three sold leave 3.
test.each([
  ['whenever that was', undefined, { stock: 6, difference: -1, lost: 600, inventory: 3600 }],
  ['since it was typed', 0, { stock: 3, difference: -4, lost: 2400, inventory: 1800 }],
])(
  'one count that both applied, each without what the other sold %s, lacks what is missing once',
  async (_when, age, books) => {
    const apart = await openTwoComputers();
    const lamp = await apart.tills[0].product();
    await wait(5);
    await enter(apart.computers[0], apart.tills[0], 6, age);
    await apart.business.settle();
    for (const [index, till] of apart.tills.entries()) {
      const here = { ...lamp, id: till.value<number>('SELECT id FROM products') };
      // The first computer sells one and the second two, so each completes the shared count
      // against a different stock, 9 and 8, and neither has heard of the other's sale.
      await till.sell([till.line(here, index + 1)], [till.pay('cash', 1000 * (index + 1))]);
    }
    for (const [index, shop] of apart.computers.entries()) {
      await wait(2);
      const id = apart.tills[index]!.value<number>('SELECT id FROM stock_counts');
      await shop.call('inventory.completeCount', { id });
    }
    expect(await apart.afterSync(BOOKS)).toEqual(books);
    await apart.business.close();
  },
);

test.each([
  ['an hour', 1],
  ['a year', 365 * 24],
])(
  'what was sold after a count is gone, though the clock was %s ahead where it was counted',
  async (_how, hours) => {
    const apart = await openTwoComputers();
    const [till, shopFloor] = apart.tills;
    const lamp = await till.product();
    // Fakes the date alone. Real timers must go on running, since the count and the sync are
    // awaited while the clock is wrong.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + hours * 3_600_000 });
    try {
      await count(apart.computers[0], till, 9);
      await apart.business.settle();
    } finally {
      // Back to the true time before the sale, which is therefore dated earlier than the count it
      // follows. The shop floor has already received the count, and that must outweigh the clocks:
      // 9 - 2 = 7.
      vi.useRealTimers();
    }
    const there = { ...lamp, id: shopFloor.value<number>('SELECT id FROM products') };
    await shopFloor.sell([shopFloor.line(there, 2)], [shopFloor.pay('cash', 2000)]);
    expect(await apart.afterSync(BOOKS)).toMatchObject({ stock: 7, difference: -1, lost: 600 });
    await apart.business.close();
  },
);

test('what was sold after a count is gone, though the clock has fallen back by years where it was sold', async () => {
  const apart = await openTwoComputers();
  const [till, shopFloor] = apart.tills;
  const lamp = await till.product();
  await count(apart.computers[0], till, 9);
  await apart.business.settle();
  const there = { ...lamp, id: shopFloor.value<number>('SELECT id FROM products') };
  // The opposite case: the count has the right time, and the sale made after hearing of it is
  // dated years before. It must still come off the nine counted.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2015-01-01T09:00:00Z') });
  try {
    await shopFloor.sell([shopFloor.line(there, 2)], [shopFloor.pay('cash', 2000)]);
  } finally {
    vi.useRealTimers();
  }
  expect(await apart.afterSync(BOOKS)).toMatchObject({ stock: 7, difference: -1, lost: 600 });
  await apart.business.close();
});

test('a count that found nothing wrong also leaves the stock at what was counted', async () => {
  const { apart, office, till, sell } = await openWithLamps();
  await sell(2);
  // Ten counted matches what the office knows, so it sees nothing to correct. Two had been sold,
  // though, and after the sync the count has to show a surplus of two: lost is -1200 and stock
  // stays 10 instead of falling to 8.
  await count(office, till, 10);
  expect(await apart.afterSync(BOOKS)).toEqual({ stock: 10, difference: 2, lost: -1200, inventory: 6000 });
  await apart.business.close();
});

test('several computers fill in one count, and none undoes what another counted', async () => {
  const apart = await openTwoComputers();
  const [office, shopFloor] = apart.computers;
  for (const name of ['Lamp', 'Rug', 'Vase']) await apart.tills[0].product({ name });
  await office.call('inventory.startCount', { kind: 'full', warehouse_id: office.warehouseId });
  // Finds the lines by product name in the given computer's own database and saves them together.
  // The count id is taken from the first line, which is enough as there is one count.
  const fillIn = (shop: Shop, counted: Record<string, number>) => {
    const line = shop.db.prepare<{ id: number; count_id: number }>(
      'SELECT id, count_id FROM stock_count_items WHERE name = ?',
    );
    const lines = Object.entries(counted).map(([name, quantity]) => ({ ...line.get(name)!, quantity }));
    const items = lines.map(({ id, quantity }) => ({ id, counted_quantity: quantity }));
    return shop.call('inventory.saveCountItems', { count_id: lines[0]!.count_id, items });
  };
  await fillIn(office, { Vase: 3 });
  await apart.business.settle();

  await fillIn(office, { Lamp: 8, Vase: 4 });
  await wait(2);
  // The shop floor still knows the vase as 3 and saves after the office has changed it to 4. Its
  // save may carry over the rug but must not bring the older vase back.
  await fillIn(shopFloor, { Rug: 9 });
  const counted = `SELECT group_concat(name || ' ' || CAST(counted_quantity AS INTEGER)) AS counted
    FROM (SELECT * FROM stock_count_items ORDER BY name)`;
  expect(await apart.afterSync(counted)).toEqual({ counted: 'Lamp 8,Rug 9,Vase 4' });
  await apart.business.close();
});

// Ten metres less two cut leave 8. Two entries of one roll add 20 once, 28 in all; a roll with the
// same number but another length is a second one, 8 + 20 + 15 = 43.
test.each([
  { entered: 'the same', length: 20, stock: 28 },
  { entered: 'another', length: 15, stock: 43 },
])(
  'a roll of cloth is in stock once when both enter it, unlike $entered roll of its number',
  async ({ length, stock }) => {
    const apart = await openTwoComputers();
    const [office, workshop] = apart.computers;
    const linen = await atelierOf(office).cloth('Linen', [10]);
    await apart.business.settle();
    const there = apart.tills[1].value<number>('SELECT id FROM products');
    // What is cut meanwhile changes the average cost on one of them.
    await workshop.call('inventory.adjust', { product_id: there, quantity: -2, reason: 'damage' });

    const roll = { roll_no: 'R7', quantity: 20, cost_price: 700 };
    await office.call('materials.receiveRoll', { ...roll, product_id: linen });
    await workshop.call('materials.receiveRoll', { ...roll, product_id: there, quantity: length });
    expect(await apart.afterSync('SELECT quantity FROM inventory_levels')).toEqual({ quantity: stock });
    await apart.business.close();
  },
);

test('lines go on waiting for their variants when somebody counts on elsewhere', async () => {
  const apart = await openTwoComputers();
  const [office, store] = apart.computers;
  const [till, there] = apart.tills;
  const shirt = await till.product({ opening_stock: 0 });
  for (const name of ['Large', 'Small']) await till.variant(shirt, name);
  await till.product({ name: 'Belt' });
  const { id: count_id } = await office.call('inventory.startCount', {
    kind: 'full',
    warehouse_id: office.warehouseId,
  });
  const { options } = apart.business.cloud.sync;
  options.keepsHistory = false;
  /** The variants are edited last, and the connection of the other computer breaks off before they arrive. */
  const sendCountFirst = async (name: string, counted_quantity: number) => {
    const id = till.value<number>(`SELECT id FROM stock_count_items WHERE name LIKE '%${name}'`);
    await office.call('inventory.saveCountItems', { count_id, items: [{ id, counted_quantity }] });
    await office.app.sync.runOnce();
    const variants = office.db.prepare<{ id: number }>('SELECT id FROM product_variants').all();
    // An update without changes is enough to send the variants again, after the count line that
    // refers to them.
    for (const { id } of variants) updateRow(office.ctx(), 'product_variants', id, {});
    await office.app.sync.runOnce();
    const { network } = options;
    // With one row to a page the store gets the line and its variants in separate requests, so the
    // connection can break between them.
    options.pageSize = 1;
    options.network = (request, handle) => {
      // Refuses requests as soon as the store holds the new quantity. It looks at the highest one,
      // so each round must count more than all before it, as 3, 4 and 5 do.
      const found = there.value('SELECT MAX(counted_quantity) FROM stock_count_items');
      if (found === counted_quantity) throw new Refusal(503, 'unavailable');
      return network(request, handle);
    };
    await store.app.sync.runOnce();
    options.network = network;
  };
  for (const [name, counted] of [
    ['Large', 3],
    ['Small', 4],
    ['Large', 5],
  ] as const) {
    await sendCountFirst(name, counted);
    // Proves that the break came in time: the store has the line, but still no variant to attach
    // it to.
    expect(there.value('SELECT COUNT(*) FROM product_variants')).toBe(0);
  }
  // The join leaves out lines that are not tied to a variant, so a line that stopped waiting would
  // be missing here. Large must show 5, its second count, and not 3.
  const lines = `SELECT group_concat(v.name || ' ' || CAST(i.counted_quantity AS INTEGER)) AS counted
    FROM product_variants v JOIN stock_count_items i ON i.variant_id = v.id ORDER BY v.name`;
  expect(await apart.afterSync(lines)).toEqual({ counted: 'Large 5,Small 4' });
  await apart.business.close();
});

// The deliveries bring 7 + 5 = 12, just what a count of 22 or an adjustment by 12 found beyond the
// ten known. That makes a double entry possible. A count of 10 found nothing extra, and a computer
// that has heard of the count has already answered, so those cases expect no notice.
test.each([
  { how: 'before anybody heard of the count', notices: ['Lamp may be in stock twice'] },
  {
    how: 'before anybody heard of the count, which is not applied yet',
    applied: false,
    notices: ['Lamp may be in stock twice'],
  },
  {
    how: 'before anybody heard that it was added by hand',
    byHand: true,
    notices: ['Lamp may be in stock twice'],
  },
  { how: 'which the count had not found', counted: 10, notices: [] },
  { how: 'after it was said that it came after the count', heard: true, notices: [] },
])(
  'a delivery that another computer books $how is named where it may be in stock twice',
  async ({ counted = 22, applied = true, heard = false, byHand = false, notices }) => {
    const apart = await openTwoComputers();
    const [office, shopFloor] = apart.computers;
    const [till, there] = apart.tills;
    await till.product({ name: 'Lamp' });
    await apart.business.settle();
    if (byHand) {
      const lamp = { product_id: till.value<number>('SELECT id FROM products'), quantity: 12 };
      await office.call('inventory.adjust', { ...lamp, reason: 'adjustment' });
    } else {
      const id = await enter(office, till, counted, 0);
      if (applied) await office.call('inventory.completeCount', { id });
    }
    // Decides whether the shop floor knows of the count when it books, and with it whether it can
    // answer for that count or just for the opening stock.
    if (heard) await apart.business.settle();
    await wait(5);
    const buyer = buyerOf(shopFloor);
    const product_id = there.value<number>('SELECT id FROM products');
    // Two orders that both were there are one question.
    for (const quantity of [7, 5]) {
      const order = await buyer.order([{ product_id, quantity, unit_cost: 600 }]);
      // They came after the first stock of the lamps was typed.
      const said = { [`count ${today()} typed`]: false };
      await buyer.receive(order, [quantity], { before_count: heard ? false : said });
    }
    await apart.business.settle();
    // The stock is not corrected by guesswork: the twelve are added to whatever was there, giving
    // 34 after a count of 22 and 22 where the count is still open.
    expect(there.value('SELECT quantity FROM inventory_levels')).toBe((applied ? counted : 10) + 12);
    const told = apart.tills.map((one) =>
      one.value<string>(
        `SELECT json_group_array(title) FROM notifications WHERE kind = 'stock_counted_apart'`,
      ),
    );
    // The notice belongs on the first computer, where the goods were counted or added, and not on
    // the one that booked the deliveries. Two orders still give one title.
    expect(told).toEqual([JSON.stringify(notices), '[]']);
    await apart.business.close();
  },
);

test.each([0, 1])(
  'a sale whose goods a count has found is voided on computer %i without bringing them again',
  async (place) => {
    const { apart, office, till, sell } = await openWithLamps();
    const { sale } = await sell(2);
    await apart.business.settle();
    // Eight should be there after the sale, so ten counted means that the two were found on the
    // shelf. Voiding the sale as from before the count removes the surplus of two and leaves stock
    // at 10, not 12.
    await count(office, till, 10);
    await apart.business.settle();
    const [computer, there] = [apart.computers[place]!, apart.tills[place]!];
    const id = there.value('SELECT id FROM sales WHERE receipt_no = ?', sale.receipt_no);
    const voided = { id, reason: 'Rung up twice', authorized_by: there.personId('owner') };
    // With 'ask' the void must be refused as long as nobody has said whether the goods were
    // counted. The same call with true then goes through, so the refusal must leave the sale as it
    // was.
    await expect(computer.call('sales.void', { ...voided, before_count: 'ask' })).rejects.toThrow();
    await computer.call('sales.void', { ...voided, before_count: true });
    expect(await apart.afterSync(BOOKS)).toEqual({ stock: 10, difference: 0, lost: 0, inventory: 6000 });
    await apart.business.close();
  },
);

test('an older list keeps what another computer has found on the same shelf since, which it had not heard of', async () => {
  const { apart, office, till } = await openWithLamps();
  const [, shopFloor] = apart.computers;
  // The office types 9 and leaves its list open while the shop floor counts 8 later and applies it
  // at once. Completing the older list last must not raise the stock to 9, nor add its missing
  // lamp to the other two: the loss is 2 * 600 = 1200.
  const id = await enter(office, till, 9, 0);
  await wait(5);
  // Another one is gone by then.
  await shopFloor.call('inventory.completeCount', { id: await enter(shopFloor, apart.tills[1], 8, 0) });
  await wait(5);
  await office.call('inventory.completeCount', { id });
  expect(await apart.afterSync(BOOKS)).toMatchObject({ stock: 8, lost: 1200, inventory: 4800 });
  await apart.business.close();
});

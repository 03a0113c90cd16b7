/*
 * Runs two computers of one restaurant against a shared test cloud and checks that a guest's order
 * gets the right dish and table and ends on one bill, whichever computer collects it. The tests
 * take `business.settle()` as the moment when the two hear of each other, so what happens before
 * it happens while they are apart. An order can only be placed once a `qr.sync` has published the
 * menu, because its dish number is looked up there. Another `qr.sync` then decides which computer
 * collects it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { addRow } from '../../../testing/addRow.ts';
import { assertConsistent } from '../../../testing/consistency.ts';
import type { Shop, ShopPerson } from '../../../testing/shop.ts';
import { openSyncedShops, type SyncedShops } from '../../../testing/syncedShops.ts';
import { type Till, tillOf } from '../../../testing/till.ts';

/** Guests order from one menu, and any computer of the business may collect what they order. */

let business: SyncedShops;
let computers: [Shop, Shop];
let tills: [Till, Till];

beforeEach(async () => {
  business = await openSyncedShops(2, { type: 'restaurant' });
  computers = business.shops as [Shop, Shop];
  tills = computers.map(tillOf) as [Till, Till];
  // With a drawer opened on each computer, `here` is above 0 for both in `isForOthers`, so neither
  // leaves the branch's orders to the other.
  for (const till of tills) await till.openShifts(['owner']);
  // While they are apart, each gives its first dish the same number.
  await tills[0].product({ name: 'Burger', selling_price: 1000 });
  // If guests ordered by row id, a Burger chosen from one computer's menu could arrive as a
  // Lobster on the other.
  await tills[1].product({ name: 'Lobster', selling_price: 9000 });
  await computers[0].call('restaurant.saveTable', { name: 'T1' });
  for (const shop of computers) {
    await shop.call('settings.update', {
      extra_business_types: ['bakery'],
      modules: { qr_catalogue: true },
      qr_ordering: { enabled: true, base_url: 'https://order.example.com' },
    });
  }
  // T1 was made on the first computer only, and this brings it to the second before a test asks
  // either of them for its code.
  await business.settle();
});
afterEach(async () => {
  // Settling first lets the consistency check see what a test has left on its way between the two.
  await business.settle();
  for (const { db } of computers) assertConsistent(db);
  await business.close();
});

const published = () => business.cloud.qr.published.at(-1)!;
const tokenAt = async (at: 0 | 1) => (await computers[at].call('qr.tables')).tables[0]!.token;
/**
 * The number is derived from the dish's uuid, so tests look it up by name in the newest
 * publication and fail here if nothing was published.
 */
const dish = (name: string) => published().items.find((item) => item.name === name)!.product_id;
const order = (token: string, name = 'Burger') =>
  business.cloud.qr.place({ token, items: [{ product_id: dish(name), quantity: 1 }] });
const newest = async (at: 0 | 1) => (await computers[at].call('qr.orders')).rows[0]!;
/**
 * The left joins keep a bill without dishes as a row with empty names. `subtotal` belongs to the
 * bill and so repeats on each of its dishes.
 */
const dishes = async () => {
  await business.settle();
  const [first, second] = computers.map(({ db }) =>
    db
      .prepare(
        `SELECT t.name AS "table", o.status, o.subtotal, i.name, i.quantity FROM restaurant_orders o
         LEFT JOIN restaurant_order_items i ON i.order_id = o.id LEFT JOIN restaurant_tables t ON t.id = o.table_id`,
      )
      .all(),
  );
  expect(second).toEqual(first);
  return first;
};

// Each computer publishes once while the other collects. Dish numbers start at 2 ** 30 and add
// seven hex digits taken from the uuid, so the collector finds its own row for a number that the
// publisher gave out.
test('a guest gets the dish and the table of their order, whichever computer collects it', async () => {
  // Both have given the table a code before they hear of each other, and both may be printed.
  const tokens = [await tokenAt(0), await tokenAt(1)];
  const ahead = [
    await computers[0].call('qrCatalogue.code'),
    await computers[1].call('qrCatalogue.code'),
  ].map(({ token }) => token);
  await business.settle();
  for (const publisher of [0, 1] as const) {
    await computers[publisher].call('qr.sync');
    // Two codes for T1 and one for ordering ahead from each computer make four, and none may drop
    // out because of who publishes. Sorting leaves their order open.
    expect(
      published()
        .tables.map(({ token }) => token)
        .sort(),
    ).toEqual([...tokens, ...ahead].sort());
    const collector = publisher === 0 ? 1 : 0;
    for (const token of tokens) {
      order(token);
      await computers[collector].call('qr.sync');
      expect(await newest(collector)).toMatchObject({ table_name: 'T1', items: [{ name: 'Burger' }] });
    }
    order(ahead[publisher]!, 'Lobster');
    await computers[collector].call('qr.sync');
    expect(await newest(collector)).toMatchObject({ channel: 'counter', items: [{ name: 'Lobster' }] });
  }
});

test('what guests order waits for the computers of its branch, and for others only where none of them asks', async () => {
  const [cafe, boutique] = computers;
  const { token: earlier } = await cafe.call('qrCatalogue.code');
  const branches = await boutique.call('branches.save', { code: 'SHOP', name: 'Boutique' });
  const branch_ids = [branches.find(({ code }) => code === 'SHOP')!.id];
  const seller = { username: 'seller', full_name: 'Bisi', password: 'a long password', branch_ids };
  await boutique.call('users.save', { ...seller, role_codes: ['cashier'] });
  // The shifts from the setup go first. One made on the boutique's computer in the café's branch
  // would let it collect the café's orders at once.
  for (const one of computers) one.db.exec('DELETE FROM cash_shifts');
  await cafe.call('cash.openShift', { opening_float: 0 });
  await boutique.call('cash.openShift', { opening_float: 0 }, { as: 'seller' as ShopPerson });
  const token = await tokenAt(0);
  await business.settle();
  await cafe.call('qr.sync');

  order(token);
  // The café has a drawer in the table's branch and this computer has none there, so the order
  // stays in the cloud.
  await boutique.call('qr.sync');
  expect((await boutique.call('qr.orders')).rows).toEqual([]);
  await cafe.call('qr.sync');
  expect(await newest(0)).toMatchObject({ table_name: 'T1', items: [{ name: 'Burger' }] });

  order(token);
  // This pass only notes since when the order has been left; without it the later pass would start
  // the wait instead of ending it.
  await boutique.call('qr.sync');
  // Three minutes exceed the two of `PATIENCE`. Only `Date` is faked, so timers that the call may
  // depend on keep running.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3 * 60_000 });
  await boutique.call('qr.sync').finally(() => vi.useRealTimers());
  expect(await newest(1)).toMatchObject({ table_name: 'T1' });

  // What is ordered ahead is collected in the branch that printed the code.
  const ahead = await boutique.call('qrCatalogue.code', undefined, { as: 'seller' as ShopPerson });
  expect(ahead.token).not.toBe((await cafe.call('qrCatalogue.code')).token);
  await business.settle();
  // The boutique's code is new, so it has to be published before a guest can order with it.
  await cafe.call('qr.sync');
  order(ahead.token, 'Lobster');
  await cafe.call('qr.sync');
  // The newest order here is still the one from the table, which shows that this pass left the
  // order ahead alone.
  expect(await newest(0)).toMatchObject({ channel: 'table' });
  await boutique.call('qr.sync');
  expect(await newest(1)).toMatchObject({ channel: 'counter', items: [{ name: 'Lobster' }] });
  // So is what a code says from before there were several, also where both have tables.
  addRow(boutique.db, 'restaurant_tables', { name: 'T2', branch_id: branch_ids[0]! });
  order(earlier);
  await boutique.call('qr.sync');
  expect(await newest(1)).toMatchObject({ items: [{ name: 'Lobster' }] });
  await cafe.call('qr.sync');
  expect(await newest(0)).toMatchObject({ channel: 'counter', items: [{ name: 'Burger' }] });
});

test('an order that both computers collected is cooked and billed once', async () => {
  await computers[0].call('qr.sync');
  const token = await tokenAt(0);
  await business.settle();
  const collectOnBoth = async () => {
    order(token);
    // A copy is needed because the first computer's acknowledgement empties the cloud's list.
    // Putting the entries back hands the same order to the second one, as if both had asked at
    // once.
    const waiting = [...business.cloud.qr.waiting];
    await computers[0].call('qr.sync');
    for (const [id, each] of waiting) business.cloud.qr.waiting.set(id, each);
    await computers[1].call('qr.sync');
  };
  // Each computer stores the order under a row id of its own, so the id is read where it is
  // accepted.
  const accept = async (at: 0 | 1) => computers[at].call('qr.accept', { id: (await newest(at)).id });
  const burger = { table: 'T1', status: 'open', name: 'Burger', quantity: 1 };

  // No bill is open yet, so both accept for an empty table while apart, and still one bill with
  // one Burger at 1000 may remain.
  await collectOnBoth();
  await accept(0);
  await accept(1);
  expect(await dishes()).toEqual([{ ...burger, subtotal: 1000 }]);

  await collectOnBoth();
  await accept(0);
  await business.settle();
  // The order is already accepted elsewhere by now, and accepting it again is answered as a
  // success and adds no third Burger.
  expect(await accept(1)).toMatchObject({ status: 'accepted' });
  expect(await dishes()).toEqual([1, 2].map(() => ({ ...burger, subtotal: 2000 })));
});

// Here each computer opens a bill before the order comes. `addingTo` includes the bill's uuid, so
// the two additions count as different acts and `settleAcceptedTwice` has to cancel one of the
// dishes.
test.each(['apart', 'after they have met', 'apart, once the later bill is with the kitchen'])(
  'an order that both computers accepted %s for bills of their own is on the bill that was opened first',
  async (when) => {
    await computers[0].call('qr.sync');
    const token = await tokenAt(0);
    await business.settle();
    for (const [place, shop] of computers.entries()) {
      const table_id = tills[place]!.value<number>('SELECT id FROM restaurant_tables');
      await shop.call('restaurant.openOrder', { table_id });
    }
    order(token);
    const waiting = [...business.cloud.qr.waiting];
    await computers[0].call('qr.sync');
    for (const [id, each] of waiting) business.cloud.qr.waiting.set(id, each);
    await computers[1].call('qr.sync');
    await computers[0].call('qr.accept', { id: (await newest(0)).id });
    if (when === 'after they have met') await business.settle();
    const { restaurant_order_id } = await computers[1].call('qr.accept', { id: (await newest(1)).id });
    const isSent = when.includes('kitchen');
    // The copy on the later bill is now `sent` while the kept one is `new`, so `keepOne` must hand
    // over status and ticket or the cook's dish would belong to no live line.
    if (isSent) await computers[1].call('restaurant.sendToKitchen', { order_id: restaurant_order_id! });
    await business.settle();
    for (const { db } of computers) {
      const bills = `SELECT subtotal, (SELECT group_concat(status) FROM restaurant_order_items WHERE order_id = o.id
        AND status <> 'cancelled') AS dishes FROM restaurant_orders o ORDER BY created_at`;
      // The first bill keeps 1000. On the second only a cancelled dish is left, so its subtotal is
      // 0 and `group_concat` over no rows gives null.
      expect(db.prepare(bills).all()).toEqual([
        { subtotal: 1000, dishes: isSent ? 'sent' : 'new' },
        { subtotal: 0, dishes: null },
      ]);
    }
    // The cook has the dish once.
    expect((await computers[1].call('kds.tickets')).flatMap(({ items }) => items)).toHaveLength(
      isSent ? 1 : 0,
    );
  },
);

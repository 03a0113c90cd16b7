/*
 * Runs restaurant orders on two computers that work apart for a while, and checks that they agree
 * on orders, tables, kitchen, money and stock once they have exchanged their changes. Both start
 * with open shifts, two dishes and the table T1 in common. A test lets each computer act without
 * hearing of the other and then calls `business.settle()`; `evening` does so itself before it
 * compares the two databases. Where a `settle` stands decides what each side knows, so moving one
 * changes what is tested. Afterwards both databases must pass `assertConsistent`.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { assertConsistent } from '../../testing/consistency.ts';
import type { Shop, ShopPerson } from '../../testing/shop.ts';
import { openSyncedShops, type SyncedShops } from '../../testing/syncedShops.ts';
import { billedLines, type Till, tillOf } from '../../testing/till.ts';
import type { OrderDetail } from './records.ts';

/** One evening on two computers that are not always connected. */

let business: SyncedShops;
/**
 * Index 0 is the same computer in `computers` and in `tills`, and the `at` of the helpers picks
 * from both.
 */
let computers: [Shop, Shop];
let tills: [Till, Till];

beforeEach(async () => {
  business = await openSyncedShops(2, { type: 'restaurant' });
  computers = business.shops as [Shop, Shop];
  tills = computers.map(tillOf) as [Till, Till];
  for (const till of tills) await till.openShifts(['owner', 'cashier']);
  await tills[0].product({ name: 'Burger', selling_price: 1000 });
  await tills[0].product({ name: 'Beer', selling_price: 500 });
  await computers[0].call('restaurant.saveTable', { name: 'T1' });
  // The products and the table were made on the first computer only; without this the second could
  // not look them up by name.
  await business.settle();
});
afterEach(() => {
  for (const { db } of computers) assertConsistent(db);
  return business.close();
});

/**
 * An id is read from the database of the computer that uses it, so no test relies on both
 * numbering a row alike.
 */
const idOf = (at: 0 | 1, table: string, name: string) =>
  tills[at].value<number>(`SELECT id FROM ${table} WHERE name = ?`, name);
/**
 * Lowest id first, which is the order that this database got first. Bills that are split off or
 * opened later are reached by the id that a call returns, or by `MAX(id)`.
 */
const orderAt = (at: 0 | 1) => tills[at].value<number>('SELECT id FROM restaurant_orders ORDER BY id');
const add = (at: 0 | 1, order_id: number, ...names: string[]) =>
  computers[at].call('restaurant.addItems', {
    order_id,
    items: names.map((name) => ({ product_id: idOf(at, 'products', name), quantity: 1 })),
  });
const send = (at: 0 | 1) => computers[at].call('restaurant.sendToKitchen', { order_id: orderAt(at) });
/**
 * Without names the order stays empty, so a test can let the other computer hear of it before it
 * has a dish.
 */
async function open(at: 0 | 1, ...names: string[]) {
  const order = await computers[at].call('restaurant.openOrder', {
    table_id: idOf(at, 'restaurant_tables', 'T1'),
  });
  return names.length > 0 ? add(at, order.id, ...names) : order;
}
/**
 * Pays in cash exactly what this computer believes is due, so `due` shows which dishes it had
 * heard of when it took the money.
 */
async function payAt(at: 0 | 1, id = orderAt(at)) {
  const bill = await computers[at].call('tradeWork.bill', {
    kind: 'restaurant_order',
    id,
    part: 'full',
  });
  const { sale } = await tills[at].sell(billedLines(bill), [tills[at].pay('cash', bill.due)]);
  return { due: bill.due, sale };
}
const cancelAt = (at: 0 | 1, as: ShopPerson = 'owner') =>
  computers[at].call('restaurant.setStatus', { order_id: orderAt(at), status: 'cancelled' }, { as });

/** The orders with their dishes, which both computers must show alike, and what the first one's kitchen has to make. */
async function evening() {
  // Settling here means that a caller sees the state after the exchange. Orders are sorted by
  // `order_no` and not by the local id, and the inner query sorts the names, so that both sides
  // read alike whatever the order of their rows. An order without lines has `dishes` null, because
  // `group_concat` over no rows gives NULL.
  await business.settle();
  const [first, second] = computers.map(({ db }) =>
    db
      .prepare(
        `SELECT o.status, o.subtotal, t.status AS "table", (SELECT group_concat(name, ', ') FROM
           (SELECT name FROM restaurant_order_items WHERE order_id = o.id ORDER BY name)) AS dishes
         FROM restaurant_orders o LEFT JOIN restaurant_tables t ON t.id = o.table_id ORDER BY o.order_no`,
      )
      .all(),
  );
  expect(second).toEqual(first);
  const board = await computers[0].call('kds.tickets');
  return { orders: first, cooking: board.flatMap(({ items }) => items.map(({ name }) => name)).sort() };
}

test('another computer has the dishes and the table of an order, and only a right cancels what was cooked', async () => {
  await open(0, 'Burger', 'Beer');
  await send(0);
  const sent = { status: 'sent', subtotal: 1500, table: 'ordered', dishes: 'Beer, Burger' };
  expect(await evening()).toEqual({ orders: [sent], cooking: ['Beer', 'Burger'] });
  // The refusal comes from the second computer, which has learned by now that the dishes were
  // sent.
  await expect(cancelAt(1, 'cashier')).rejects.toMatchObject({ code: 'authorization_required' });
});

test('an order that is cancelled where nobody heard of its dishes goes on with them', async () => {
  await open(0);
  await business.settle();
  await add(0, orderAt(0), 'Burger');
  await send(0);
  // The second computer cancels what it sees as an empty order. The Burger is already with the
  // kitchen, so it goes on in a new order at the same table.
  await cancelAt(1);
  expect(await evening()).toEqual({
    orders: [
      { status: 'cancelled', subtotal: 0, table: 'ordered', dishes: null },
      { status: 'sent', subtotal: 1000, table: 'ordered', dishes: 'Burger' },
    ],
    cooking: ['Burger'],
  });
});

test('dishes that the payer had not heard of are still to be paid', async () => {
  await open(0);
  await business.settle();
  await add(1, orderAt(1), 'Beer');
  await add(0, orderAt(0), 'Burger', 'Burger');
  await send(0);
  // The second computer knows only its own Beer and takes 500. The two Burgers that it had not
  // heard of end up in another order of 2000.
  expect((await payAt(1)).due).toBe(500);
  expect(await evening()).toMatchObject({
    orders: [
      { status: 'closed', subtotal: 500, dishes: 'Beer' },
      { status: 'sent', subtotal: 2000, dishes: 'Burger, Burger' },
    ],
    cooking: ['Burger', 'Burger'],
  });
});

test('a dish that was added after the bill was paid elsewhere keeps the table on both floors', async () => {
  await open(0, 'Burger');
  await business.settle();
  await payAt(0);
  // The second computer has not heard of the payment and still sees the order open. Its Beer must
  // keep T1 taken once the two meet.
  await add(1, orderAt(1), 'Beer');
  await send(1);
  await business.settle();
  for (const computer of computers)
    expect((await computer.call('restaurant.floor')).tables).toMatchObject([{ status: 'ordered' }]);
});

test('a table that was removed while another computer seated guests at it is on both floors', async () => {
  const table = { id: idOf(0, 'restaurant_tables', 'T1'), name: 'T1' };
  await open(1, 'Burger');
  // The first computer has not heard of the guests, so to it the table is free to be removed. The
  // exchange has to bring it back for them.
  await computers[0].call('restaurant.saveTable', { ...table, delete: true });
  await business.settle();
  for (const computer of computers)
    expect((await computer.call('restaurant.floor')).tables).toMatchObject([
      { name: 'T1', status: 'occupied', order_total: 1000 },
    ]);
  // With the bill paid nobody sits there any more, and the same removal now holds on both floors.
  await payAt(0);
  await computers[0].call('restaurant.saveTable', { ...table, delete: true });
  await business.settle();
  expect((await computers[1].call('restaurant.floor')).tables).toEqual([]);
});

test('an order goes to its new table although a dish was added elsewhere afterwards', async () => {
  await computers[1].call('restaurant.saveTable', { name: 'T2' });
  await open(0, 'Burger');
  await business.settle();
  await computers[1].call('restaurant.transferTable', {
    order_id: orderAt(1),
    to_table_id: idOf(1, 'restaurant_tables', 'T2'),
  });
  // The Beer is the later change, made where the order still stands at T1. It must add its 500
  // without pulling the order back from T2.
  await add(0, orderAt(0), 'Beer');
  await send(0);
  await business.settle();
  for (const computer of computers) {
    const { tables } = await computer.call('restaurant.floor');
    expect(tables.map(({ name, status, order_total }) => [name, status, order_total])).toEqual([
      ['T1', 'available', null],
      ['T2', 'ordered', 1500],
    ]);
  }
});

test('the others at a table keep their bill on the floor when one of its bills moves elsewhere', async () => {
  await computers[1].call('restaurant.saveTable', { name: 'T2' });
  await open(0, 'Burger');
  const table_id = idOf(0, 'restaurant_tables', 'T1');
  // `separate` gives the table a second order beside the one that is already open there.
  const others = await computers[0].call('restaurant.openOrder', { table_id, separate: true });
  await add(0, others.id, 'Beer');
  await business.settle();
  await computers[1].call('restaurant.transferTable', {
    order_id: orderAt(1),
    to_table_id: idOf(1, 'restaurant_tables', 'T2'),
  });
  await business.settle();
  const { tables } = await computers[0].call('restaurant.floor');
  // T1 has to point to the order that stays, with its 500, while the Burger's 1000 goes along to
  // T2.
  expect(tables).toMatchObject([
    { name: 'T1', status: 'occupied', current_order_id: others.id, order_total: 500 },
    { name: 'T2', status: 'occupied', current_order_id: orderAt(0), order_total: 1000 },
  ]);
});

test('a dish that is added elsewhere undoes neither a split nor a changed quantity', async () => {
  await open(0, 'Burger', 'Beer');
  await business.settle();
  const { items } = await computers[0].call('restaurant.getOrder', { id: orderAt(0) });
  await computers[0].call('restaurant.updateItem', { item_id: items[1]!.id, quantity: 3 });
  // Half of the Burger moves to a bill of its own, which leaves 500 of it beside three Beers. With
  // the Burger that is added elsewhere, the first bill comes to 500 + 1500 + 1000 = 3000.
  await computers[0].call('restaurant.splitOrder', {
    order_id: orderAt(0),
    bills: [{ items: [{ item_id: items[0]!.id, quantity: 0.5, share_label: '½ share' }] }],
  });
  await add(1, orderAt(1), 'Burger');
  expect((await evening()).orders).toMatchObject([
    { subtotal: 500 + 3 * 500 + 1000, dishes: 'Beer, Burger, Burger' },
    { subtotal: 500, dishes: 'Burger' },
  ]);
});

test('a dish that is added elsewhere follows its order into the one that it was merged into', async () => {
  await open(0, 'Burger');
  await business.settle();
  await add(0, orderAt(0), 'Beer');
  const target = await computers[0].call('restaurant.openOrder', { table_id: null });
  await computers[0].call('restaurant.mergeTables', {
    target_order_id: target.id,
    source_order_id: orderAt(0),
  });
  // The second computer still has the old order open and adds to it. After the exchange the dish
  // belongs to the merged order: 1000 + 500 + 1000 = 2500.
  await add(1, orderAt(1), 'Burger');
  expect((await evening()).orders).toMatchObject([
    { status: 'merged', subtotal: 0, dishes: null },
    { status: 'open', subtotal: 2500, dishes: 'Beer, Burger, Burger' },
  ]);
});

/**
 * Completes the ticket whose first dish has this name, on the first computer, whose board
 * `evening` reads.
 */
const serve = async (name: string) => {
  const ticket = (await computers[0].call('kds.tickets')).find(({ items }) => items[0]!.name === name);
  await computers[0].call('kds.setStatus', { ticket_id: ticket!.id, status: 'completed' });
};

test('an order that is paid elsewhere leaves its table, and the kitchen’s board once it is made', async () => {
  await open(0, 'Burger');
  await send(0);
  await business.settle();
  await payAt(1);
  const orders = [{ status: 'closed', subtotal: 1000, table: 'available', dishes: 'Burger' }];
  // Paying frees the table but not the board, as the Burger still has to be made. Serving it
  // clears the board, and reaches the second computer as the status of the line.
  expect(await evening()).toEqual({ orders, cooking: ['Burger'] });
  await serve('Burger');
  expect(await evening()).toEqual({ orders, cooking: [] });
  expect(await linesOnSecond()).toMatchObject([{ status: 'served' }]);
});

test('what guests have eaten stays served when their sale is voided after a dish was added elsewhere', async () => {
  await open(0, 'Burger');
  await send(0);
  await business.settle();
  const { sale } = await payAt(1);
  await serve('Burger');
  // The first computer has served the Burger and now adds the Beer, both before it hears of the
  // payment. The void that follows must not turn the Burger back into a dish still to be made.
  await add(0, orderAt(0), 'Beer');
  await business.settle();
  await tills[1].voidSale(sale.id);
  await business.settle();
  for (const { db } of computers)
    expect(db.prepare('SELECT name, status FROM restaurant_order_items ORDER BY name').all()).toEqual([
      { name: 'Beer', status: 'new' },
      { name: 'Burger', status: 'served' },
    ]);
});

/**
 * Read afresh at each call, since a split or an exchange can change the lines. A test further up
 * can use it because tests run only once the module has loaded.
 */
const linesOnSecond = async () => (await computers[1].call('restaurant.getOrder', { id: orderAt(1) })).items;
const changeFirstLine = async (change: { cancel: true } | { quantity: number }) =>
  computers[1].call('restaurant.updateItem', { item_id: (await linesOnSecond())[0]!.id, ...change });

// The bill is two Burgers and two Beers, 3000. Each change is made on the second computer before
// the first takes the money. `stillDue` is what may stay open afterwards: only the third Burger,
// 1000, was not in that payment.
test.each<[change: string, make: () => Promise<unknown>, stillDue: number]>([
  [
    'divides its dishes',
    async () => {
      const items = (await linesOnSecond()).map(({ id }) => ({
        item_id: id,
        quantity: 1,
        share_label: '½ share',
      }));
      await computers[1].call('restaurant.splitOrder', { order_id: orderAt(1), bills: [{ items }] });
    },
    0,
  ],
  [
    'merges it into another',
    async () => {
      const target = await computers[1].call('restaurant.openOrder', { table_id: null });
      const orders = { target_order_id: target.id, source_order_id: orderAt(1) };
      await computers[1].call('restaurant.mergeTables', orders);
    },
    0,
  ],
  ['cancels a dish', () => changeFirstLine({ cancel: true }), 0],
  ['orders one more of a dish', () => changeFirstLine({ quantity: 3 }), 1000],
])('a bill is paid once while another computer %s', async (_change, make, stillDue) => {
  await open(0);
  const items = ['Burger', 'Beer'].map((name) => ({ product_id: idOf(0, 'products', name), quantity: 2 }));
  await computers[0].call('restaurant.addItems', { order_id: orderAt(0), items });
  await business.settle();
  await make();
  expect((await payAt(0)).due).toBe(3000);
  await business.settle();
  for (const till of tills) {
    // `TOTAL` gives 0 and not NULL where no order matches. Cancelled orders fall into the second
    // sum, so what they still carry would count as due.
    const subtotals = `SELECT TOTAL(subtotal) FROM restaurant_orders WHERE status`;
    expect(till.value(`${subtotals} = 'closed'`)).toBe(3000);
    expect(till.value(`${subtotals} NOT IN ('closed', 'merged')`)).toBe(stillDue);
  }
});

/**
 * Moves `quantity` of the order's first line to a new bill and returns that bill. With a label it
 * is a share of a dish, such as half a Burger; without one, whole dishes move.
 */
const splitOff = async (at: 0 | 1, order_id: number, quantity: number, share_label?: string) => {
  const [line] = (await computers[at].call('restaurant.getOrder', { id: order_id })).items;
  const bills = [{ items: [{ item_id: line!.id, quantity, share_label }] }];
  return (await computers[at].call('restaurant.splitOrder', { order_id, bills })).split;
};

test('a bill that both computers took money for is named to the owner, and paid once after a void', async () => {
  await open(0, 'Burger');
  await business.settle();
  const stock = () => tills.map((till, at) => till.stock({ id: idOf(at as 0 | 1, 'products', 'Burger') }));
  await payAt(0);
  const { sale } = await payAt(1);
  await business.settle();
  // Each till keeps the 1000 that it took. The exchange drops neither sale, and a notice tells of
  // the double charge instead.
  expect(await Promise.all(tills.map((till) => till.expectedCash()))).toEqual([1000, 1000]);
  for (const computer of computers) {
    const { rows } = await computer.call('notifications.list', {});
    expect(rows.filter(({ kind }) => kind === 'sale_charged_twice')).toHaveLength(1);
  }
  await tills[1].voidSale(sale.id);
  await business.settle();
  // The void takes back the 1000 of the second till only. The other sale still covers the bill, so
  // it stays closed and one Burger has left the stock.
  expect(await Promise.all(tills.map((till) => till.expectedCash()))).toEqual([1000, 0]);
  expect(stock()).toEqual([9, 9]);
  expect((await evening()).orders).toMatchObject([{ status: 'closed', dishes: 'Burger' }]);
});

// Two Burgers are paid together on the first computer, 2000, while the second splits one off. It
// then takes money either for that part alone, 1000, or for an order that both bills were merged
// into, 2000.
test.each<[change: string, make: (part: OrderDetail) => Promise<OrderDetail>]>([
  ['a part of it was paid on a bill of its own', async (part) => part],
  [
    'its dishes were paid on another bill',
    async ({ id }) => {
      const target = await computers[1].call('restaurant.openOrder', { table_id: null });
      const orders = { target_order_id: target.id, source_order_ids: [orderAt(1), id] };
      return computers[1].call('restaurant.mergeTables', orders);
    },
  ],
])(
  'a bill that was paid here while %s is named to the owner, and asked for no more after a void',
  async (_change, make) => {
    await open(0);
    const items = [{ product_id: idOf(0, 'products', 'Burger'), quantity: 2 }];
    await computers[0].call('restaurant.addItems', { order_id: orderAt(0), items });
    await business.settle();
    await payAt(0);
    const part = await make(await splitOff(1, orderAt(1), 1));
    const { sale } = await payAt(1, part.id);
    await business.settle();
    const notices = await Promise.all(computers.map((computer) => computer.call('notifications.list', {})));
    // The notices of both computers are pooled, so this asks for at least one and not for an exact
    // count.
    const named = notices.flatMap(({ rows }) => rows.filter(({ kind }) => kind === 'sale_charged_twice'));
    expect(named).not.toHaveLength(0);
    await tills[1].voidSale(sale.id);
    await business.settle();
    for (const computer of computers)
      expect((await computer.call('restaurant.orders', { open: true })).rows).toEqual([]);
  },
);

test.each(['together', 'first', 'second'])(
  'shares that were paid apart here and together elsewhere are asked for no more when the sale of the %s is voided',
  async (undone) => {
    await open(0, 'Burger');
    const share = await splitOff(0, orderAt(0), 0.5, '½ share');
    await business.settle();
    // The share is the newest order that the second computer has, so `MAX(id)` finds it there.
    const target_order_id = tills[1].value<number>('SELECT MAX(id) FROM restaurant_orders');
    await computers[1].call('restaurant.mergeTables', { target_order_id, source_order_id: orderAt(1) });
    await payAt(1, target_order_id);
    // The first computer takes 500 for the share and 500 for the rest, while the second took 1000
    // for both together. Whichever of the three sales is voided, the Burger stays covered: by the
    // 1000, or by the two halves.
    const [first, second] = [await payAt(0, share.id), await payAt(0)];
    await business.settle();
    // The total of 1000 singles out the joint sale, as the other two are 500 each. It was made on
    // the second computer, so it can be found here only after the exchange.
    const together = tills[0].value<number>('SELECT id FROM sales WHERE total = 1000');
    await tills[0].voidSale({ together, first: first.sale.id, second: second.sale.id }[undone]!);
    await business.settle();
    for (const computer of computers)
      expect((await computer.call('restaurant.orders', { open: true })).rows).toEqual([]);
  },
);

test('only what the other sale had not charged is asked for when one of two sales of a bill is voided', async () => {
  await open(0, 'Burger');
  await business.settle();
  await payAt(0);
  await add(1, orderAt(1), 'Beer');
  const { sale } = await payAt(1);
  expect((await evening()).orders).toMatchObject([{ status: 'closed', dishes: 'Beer, Burger' }]);
  // The first sale charged the Burger, this one the Burger and the Beer, 1500. Without it the
  // Burger is still paid, so only the Beer's 500 is asked for, in an order of its own.
  await tills[1].voidSale(sale.id);
  expect((await evening()).orders).toMatchObject([
    { status: 'closed', dishes: 'Burger' },
    { status: 'open', subtotal: 500, dishes: 'Beer' },
  ]);
});

test('the bills add up to what was ordered when both computers divide it', async () => {
  await open(0, 'Burger');
  await business.settle();
  await splitOff(0, orderAt(0), 0.5, '½ share');
  await splitOff(1, orderAt(1), 0.25, '¼ share');
  // The half and the quarter are not both taken off. Only the quarter stands, the other new bill
  // is cancelled, and 750 + 250 is again the price of one Burger.
  const { orders } = await evening();
  expect(orders).toMatchObject([
    { status: 'open', subtotal: 750 },
    { status: 'cancelled', subtotal: 0 },
    { status: 'open', subtotal: 250 },
  ]);
});

test('a share that was paid elsewhere is on its bill at a third computer too, which hears of all at once', async () => {
  await open(0, 'Burger');
  await business.settle();
  const share = await splitOff(1, orderAt(1), 0.5, '½ share');
  // Only the second computer syncs here, so the first has not heard of this split when it divides
  // the same Burger.
  await computers[1].app.sync.runOnce();
  await splitOff(0, orderAt(0), 0.5, '½ share');
  await payAt(1, share.id);
  await business.settle();
  await business.join();
  await business.settle();
  const bills = business.shops.map(({ db }) =>
    db
      .prepare('SELECT status, subtotal FROM restaurant_orders WHERE subtotal > 0 ORDER BY status, subtotal')
      .all(),
  );
  expect(bills[0]).toContainEqual({ status: 'closed', subtotal: 500 });
  // After `join` there are three shops. The newcomer, which gets the whole history at once, must
  // arrive at the same bills as the two that heard of it in steps.
  expect(bills).toEqual([bills[0], bills[0], bills[0]]);
});

/**
 * `updateItem` takes the new quantity and not the difference, so the sum is made from what this
 * computer has at the moment.
 */
const changeCount = async (at: 0 | 1, by: number) => {
  const [line] = (await computers[at].call('restaurant.getOrder', { id: orderAt(at) })).items;
  return computers[at].call('restaurant.updateItem', { item_id: line!.id, quantity: line!.quantity + by });
};

test.each([
  ['orders one more', 1, 4],
  ['takes one off', -1, 2],
  ['sends them to the kitchen', 0, 3],
])('one more of a dish is on the bill although another computer %s', async (_change, by, quantity) => {
  await open(0, 'Beer');
  await changeCount(0, 1);
  await business.settle();
  // Both computers start from 2. In the first case each of them writes 3, yet the bill must have 2
  // + 1 + 1 = 4: the changes add up, and neither replaces the other. Taking one off gives 2 + 1 -
  // 1 = 2.
  await changeCount(1, 1);
  await (by === 0 ? send(0) : changeCount(0, by));
  expect((await evening()).orders).toMatchObject([{ subtotal: quantity * 500 }]);
  // The kitchen has heard of two.
  const { items } = await computers[0].call('restaurant.getOrder', { id: orderAt(0) });
  // A line that was sent can't simply grow to 3, since its ticket says two. The third Beer stays a
  // line of its own that is still to be sent.
  const lines = items.map((line) => [line.status, line.quantity]);
  expect(lines).toEqual(
    by === 0
      ? [
          ['sent', 2],
          ['new', 1],
        ]
      : [['new', quantity]],
  );
});

test('a share that another computer cancelled before it heard of the ticket stays on the board once it was paid', async () => {
  await open(0, 'Burger');
  const share = await splitOff(0, orderAt(0), 0.5, '½ share');
  await business.settle();
  // Sent after the last exchange, so the second computer cancels the share as a dish that no
  // kitchen has heard of.
  await send(0);
  const shareThere = tills[1].value<number>('SELECT MAX(id) FROM restaurant_orders');
  const [line] = (await computers[1].call('restaurant.getOrder', { id: shareThere })).items;
  await computers[1].call('restaurant.updateItem', { item_id: line!.id, cancel: true });
  const { sale } = await payAt(0, share.id);
  await business.settle();
  await tills[0].voidSale(sale.id);
  const [ticket] = await computers[0].call('kds.tickets');
  await computers[0].call('kds.setStatus', { ticket_id: ticket!.id, status: 'ready' });
  await business.settle();
  await splitOff(1, shareThere, 0.25, '¼ share');
  await business.settle();
  // The Burger is now in three pieces, a half and two quarters, and the board must still show one
  // whole dish.
  expect(await computers[0].call('kds.tickets')).toMatchObject([{ items: [{ quantity: 1 }] }]);
});

test('a dish that both computers move is on the bill that it went to last', async () => {
  await open(0, 'Burger', 'Beer');
  await business.settle();
  // The whole Burger moves to a new bill here, while the second computer merges Burger and Beer
  // into another order. The merge is the later move, so it decides, and the new bill is left empty
  // and cancelled.
  await splitOff(0, orderAt(0), 1);
  const target = await computers[1].call('restaurant.openOrder', { table_id: null });
  const orders = { target_order_id: target.id, source_order_id: orderAt(1) };
  await computers[1].call('restaurant.mergeTables', orders);
  expect((await evening()).orders).toMatchObject([
    { status: 'merged', dishes: null },
    { status: 'cancelled', dishes: null },
    { status: 'open', dishes: 'Beer, Burger' },
  ]);
});

test('the kitchen keeps every part of a dish that another computer divides between bills', async () => {
  await open(0);
  const items = [{ product_id: idOf(0, 'products', 'Burger'), quantity: 3 }];
  await computers[0].call('restaurant.addItems', { order_id: orderAt(0), items });
  await send(0);
  await business.settle();
  // Two divisions turn the three Burgers into one on each of three bills. The board has to follow
  // both, and paying one bill must not take its part off.
  const part = await splitOff(1, orderAt(1), 2);
  await business.settle();
  await splitOff(1, part.id, 1);
  expect((await evening()).cooking).toEqual(['Burger', 'Burger', 'Burger']);
  await payAt(0);
  await business.settle();
  expect((await computers[0].call('kds.tickets')).flatMap((ticket) => ticket.items)).toHaveLength(3);
});

test('food that was served where another computer has no ticket for it is off the kitchen’s board', async () => {
  await open(0, 'Burger', 'Beer');
  await send(0);
  await business.settle();
  // The delivery is noted on the second computer while the ticket is on the first, where the
  // exchange must clear it. The Beer added afterwards was not sent, so it counts in the 2000 but
  // is not on the board.
  await computers[1].call('waiter.setStep', { order_id: orderAt(1), step: 'delivered' });
  await add(1, orderAt(1), 'Beer');
  expect(await evening()).toMatchObject({ orders: [{ status: 'served', subtotal: 2000 }], cooking: [] });
});

test.each<[change: string, quantity: number, share_label?: string]>([
  ['divides between two guests', 0.5, '½ share'],
  ['puts on two bills', 1],
])(
  'the kitchen makes a dish once that another computer %s before it hears of the ticket',
  async (_change, quantity, label) => {
    await open(0, 'Burger');
    await changeCount(0, 1);
    await business.settle();
    await send(0);
    const { id } = await splitOff(1, orderAt(1), quantity, label);
    await business.settle();
    // The bill was split off from dishes that looked unsent, but the ticket has caught up with
    // them. Sending it must find nothing, or the kitchen would make more than the two Burgers.
    await expect(computers[1].call('restaurant.sendToKitchen', { order_id: id })).rejects.toThrow(
      'no new items',
    );
    // A share joins its rest again as one item of 2, while whole dishes on two bills stay two
    // items.
    expect(await computers[0].call('kds.tickets')).toMatchObject([
      { items: label ? [{ quantity: 2 }] : [{}, {}] },
    ]);
  },
);

test('the kitchen keeps a dish whose bill was cancelled here and merged into a paid one elsewhere', async () => {
  await open(0, 'Burger', 'Beer');
  await send(0);
  const part = await splitOff(0, orderAt(0), 1);
  await business.settle();
  const orders = {
    target_order_id: orderAt(1),
    source_order_id: tills[1].value<number>('SELECT MAX(id) FROM restaurant_orders'),
  };
  await computers[1].call('restaurant.mergeTables', orders);
  await computers[0].call('restaurant.setStatus', { order_id: part.id, status: 'cancelled' });
  // For the first computer only the Beer is left on this bill, as it cancelled the part with the
  // Burger. On the second that part was merged back into it. The Burger was sent before, so it
  // stays with the kitchen either way.
  await payAt(0);
  expect((await evening()).cooking).toContain('Burger');
});

// Each change is made on the second computer, which still takes the three Burgers for unsent.
// `paid` is what it collects meanwhile: the Beer's 500 in one case, nothing in the others.
test.each<[change: string, make: () => Promise<unknown>, paid?: number]>([
  ['cancels it', () => changeFirstLine({ cancel: true })],
  ['orders less of it', () => changeFirstLine({ quantity: 1 })],
  ['cancels the bill', () => cancelAt(1)],
  [
    'cancels it and takes the money for the rest',
    async () => {
      await changeFirstLine({ cancel: true });
      await payAt(1);
    },
    500,
  ],
  [
    'cancels it and merges the bill into another',
    async () => {
      await changeFirstLine({ cancel: true });
      const target = await computers[1].call('restaurant.openOrder', { table_id: null });
      const orders = { target_order_id: target.id, source_order_id: orderAt(1) };
      await computers[1].call('restaurant.mergeTables', orders);
    },
  ],
])(
  'food is cooked and still to be paid though another computer %s before it hears of the ticket',
  async (_change, make, paid = 0) => {
    await open(0, 'Burger', 'Beer');
    await changeCount(0, 2);
    await business.settle();
    await send(0);
    await make();
    const { cooking } = await evening();
    expect(cooking).toContain('Burger');
    const open_bills = `SELECT TOTAL(subtotal) FROM restaurant_orders WHERE status NOT IN ('closed', 'merged', 'cancelled')`;
    // Three Burgers and a Beer are 3500. A change made without knowledge of the ticket takes
    // nothing off that; only money received does.
    expect(tills.map((till) => till.value(open_bills))).toEqual([3500 - paid, 3500 - paid]);
    const burger = tills[1].value<number>(
      `SELECT id FROM restaurant_order_items WHERE name = 'Burger' AND status = 'sent' AND quantity = 3`,
    );
    // The second computer knows of the ticket by now, so this time the cancelling counts and
    // reaches the kitchen.
    await computers[1].call('restaurant.updateItem', { item_id: burger, cancel: true });
    expect((await evening()).cooking).not.toContain('Burger');
  },
);

test('food that was sent and cancelled by who may stays off the bill though another computer sends it too', async () => {
  await open(0, 'Burger', 'Beer');
  await business.settle();
  await send(0);
  const [line] = (await computers[0].call('restaurant.getOrder', { id: orderAt(0) })).items;
  await computers[0].call('restaurant.updateItem', { item_id: line!.id, cancel: true });
  // The second computer sends both dishes without having heard of the cancelling. The Burger was
  // cancelled where it was known to be sent, so this must not bring it back.
  await send(1);
  expect(await evening()).toMatchObject({ orders: [{ subtotal: 500 }], cooking: ['Beer'] });
});

// The pairs give the order of cancelling: the computer that sent the dishes goes first in one case
// and second in the other.
test.each([
  [0, 1],
  [1, 0],
] as const)(
  'a bill that both computers cancel stays so though only one had sent it',
  async (first, second) => {
    await open(0, 'Burger', 'Beer');
    await business.settle();
    await send(0);
    await cancelAt(first);
    await cancelAt(second);
    expect(await evening()).toMatchObject({ orders: [{ status: 'cancelled' }], cooking: [] });
  },
);

test('a cooked dish that is cancelled on both computers is wasted once', async () => {
  await open(0, 'Burger');
  await send(0);
  const [ticket] = await computers[0].call('kds.tickets');
  await computers[0].call('kds.setStatus', { ticket_id: ticket!.id, status: 'ready' });
  await business.settle();
  await cancelAt(0);
  // The second computer also knows the dish as cooked and has not heard of the first cancelling.
  // Both together may count one loss: 600 in the ledger and not 1200, and a single Burger out of
  // stock.
  await cancelAt(1);
  await business.settle();
  expect(tills.map((till) => till.stock({ id: till.value('SELECT id FROM products') }))).toEqual([9, 9]);
  expect(tills.map((till) => till.posted())).toEqual([
    { 1200: -600, 5100: 600 },
    { 1200: -600, 5100: 600 },
  ]);
});

test.each([
  { first: 'is cancelled', cancelsFirst: true },
  { first: 'is paid', cancelsFirst: false },
])(
  'a cooked dish that one computer cancels and the other takes money for has left the stock once, though it $first first',
  async ({ cancelsFirst }) => {
    await open(0, 'Burger', 'Beer');
    await send(0);
    for (const { id } of await computers[0].call('kds.tickets'))
      await computers[0].call('kds.setStatus', { ticket_id: id, status: 'ready' });
    await business.settle();
    // Nothing is exchanged between the two steps, so each computer acts on the cooked order as if
    // the other had done nothing.
    if (cancelsFirst) await cancelAt(0);
    await payAt(1);
    if (!cancelsFirst) await cancelAt(0);
    expect(await evening()).toMatchObject({ orders: [{ status: 'closed' }] });
    expect(tills.map((till) => till.stock({ id: till.value('SELECT id FROM products') }))).toEqual([9, 9]);
    // The two dishes cost 600 each, so 1200 goes out once. `toEqual` allows no further account, so
    // nothing may be left under 5100, where a wasted dish is posted.
    const ledger = { 1000: 1500, 1200: -1200, 4000: -1500, 5000: 1200 };
    expect(tills.map((till) => till.posted())).toEqual([ledger, ledger]);
  },
);

test('one of two cooked dishes that is cancelled where the other computer takes money for both is no waste', async () => {
  const { id } = await open(0);
  const product_id = idOf(0, 'products', 'Burger');
  await computers[0].call('restaurant.addItems', { order_id: id, items: [{ product_id, quantity: 2 }] });
  await send(0);
  const [ticket] = await computers[0].call('kds.tickets');
  await computers[0].call('kds.setStatus', { ticket_id: ticket!.id, status: 'ready' });
  await business.settle();
  const [item] = (await computers[0].call('restaurant.getOrder', { id })).items;
  // With a `quantity` only one of the two Burgers is cancelled, and the other stays on the order.
  await computers[0].call('restaurant.updateItem', { item_id: item!.id, cancel: true, quantity: 1 });
  // The second computer has not heard of that and takes 2000 for both. The cancelled Burger was
  // thus sold and not wasted: two leave the stock, 1200 is posted for them, and 5100 stays out of
  // the ledger.
  await payAt(1);
  expect(await evening()).toMatchObject({ orders: [{ status: 'closed', subtotal: 2000 }] });
  expect(tills.map((till) => till.stock({ id: till.value('SELECT id FROM products') }))).toEqual([8, 8]);
  const ledger = { 1000: 2000, 1200: -1200, 4000: -2000, 5000: 1200 };
  expect(tills.map((till) => till.posted())).toEqual([ledger, ledger]);
});

/*
 * Tries out which tables and orders a waiter can reach, and how tables pass between waiters by
 * claiming, assigning and handing over. Each test starts from a new restaurant in which Ann holds
 * T1, Bob holds T2 and nobody holds T3, with one open order each for Ann and Bob. Calls through a
 * waiter act as that waiter, while plain shop calls act as a user who isn't held to tables, and so
 * serve to arrange things and to check the outcome.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { type Restaurant, restaurantOf } from '../../testing/restaurant.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { addWaiter, type TestWaiter } from '../../testing/waiters.ts';
import type { OrderDetail } from '../restaurant/records.ts';

let shop: Shop;
let place: Restaurant;
let t1: number, t2: number, free: number;
let ann: TestWaiter, bob: TestWaiter;
let anns: OrderDetail, bobs: OrderDetail;

beforeEach(async () => {
  shop = openShop({ type: 'restaurant' });
  place = await restaurantOf(shop);
  [t1, t2, free] = [await place.table('T1'), await place.table('T2'), await place.table('T3')];
  ann = await addWaiter(shop, 'Ann', [t1]);
  bob = await addWaiter(shop, 'Bob', [t2]);
  anns = (await ann.order(t1, place.burger)).order;
  // Read back in the same way as in the later comparison, so that toEqual sets like against like.
  bobs = await place.reread((await bob.order(t2, place.burger, place.beer)).order);
});
afterEach(() => shop.close());

const notYours = { code: 'forbidden', key: 'errors.waiters.not_your_table' };

describe('a waiter and the tables of others', () => {
  it('is refused on every channel that reaches another table, and each refusal is logged', async () => {
    const order_id = bobs.id;
    const item_id = bobs.items[0]!.id;
    const ticket_id = bobs.tickets[0]!.id;
    const items = [{ product_id: place.beer.id, quantity: 1 }];
    // Kept as functions so that none starts before its turn. Some name Ann's own order next to
    // something of Bob's: a transfer to his table, a merge in either direction, and a pick-up of
    // his ticket under her order's id. Owning one side must not open the other.
    const attempts = [
      () => ann.call('restaurant.getOrder', { id: order_id }),
      () => ann.call('restaurant.openOrder', { table_id: t2 }),
      () => ann.call('restaurant.addItems', { order_id, items }),
      () => ann.call('restaurant.updateItem', { item_id, quantity: 2 }),
      () => ann.call('restaurant.sendToKitchen', { order_id }),
      () => ann.call('restaurant.saveOrderDetails', { order_id }),
      () => ann.call('restaurant.setStatus', { order_id, status: 'served' }),
      () => ann.call('restaurant.splitOrder', { order_id, item_ids: [item_id] }),
      () => ann.call('restaurant.priceSplit', { order_id, bills: [] }),
      () => ann.call('restaurant.transferTable', { order_id, to_table_id: free }),
      () => ann.call('restaurant.transferTable', { order_id: anns.id, to_table_id: t2 }),
      () => ann.call('restaurant.mergeTables', { target_order_id: anns.id, source_order_id: order_id }),
      () => ann.call('restaurant.mergeTables', { target_order_id: anns.id, source_order_ids: [order_id] }),
      () => ann.call('restaurant.mergeTables', { target_order_id: order_id, source_order_id: anns.id }),
      () => ann.call('tradeWork.bill', { kind: 'restaurant_order', id: order_id, part: 'full' }),
      () => ann.call('waiter.order', { id: order_id }),
      () => ann.call('waiter.createOrder', { table_id: t2, items }),
      () => ann.call('waiter.addToOrder', { order_id, items }),
      () => ann.call('waiter.sendOrder', { order_id }),
      () => ann.call('waiter.setStep', { order_id, step: 'delivered' }),
      () => ann.call('waiter.pickUp', { order_id }),
      () => ann.call('waiter.pickUp', { ticket_id }),
      () => ann.call('waiter.pickUp', { ticket_id, order_id: anns.id }),
    ];
    // One at a time, so that each refusal is written before the next attempt. The source text of
    // the attempt is the message, which tells the failing channel.
    for (const attempt of attempts) await expect(attempt(), String(attempt)).rejects.toMatchObject(notYours);

    // A refusal has to come before any write, so Bob's order must read exactly as it did.
    expect(await place.reread(bobs)).toEqual(bobs);
    const { rows } = await shop.call('waiters.log', { level: 'warn' });
    expect(rows.map((row) => `${row.full_name} ${row.event}`)).toEqual(
      attempts.map(() => 'Ann access.refused'),
    );
  });

  it('lists only their tables and their own takeaway orders, whatever they ask for', async () => {
    const takeaway = (await ann.order(null, place.beer)).order;
    await expect(bob.call('waiter.order', { id: takeaway.id })).rejects.toMatchObject(notYours);
    // Gives the lists a takeaway order that Ann must not see. It also makes the fourth open order
    // counted at the end.
    await bob.order(null, place.beer);
    const ids = (rows: { id: number }[]) => rows.map((row) => row.id);

    // The filters ask for Bob's table and Bob's own orders, and must not widen what Ann gets.
    const listed = await ann.call('restaurant.orders', {
      open: true,
      only_tables: [t2],
      own_waiter_id: bob.id,
    });
    expect(ids(listed.rows)).toEqual([takeaway.id, anns.id]);
    expect(ids(await ann.call('waiter.orders'))).toEqual([takeaway.id, anns.id]);
    expect(await shop.call('waiter.orders')).toHaveLength(4);
  });

  it('can seat new guests at a table whose order was paid on another till', async () => {
    // Writes to the order's row alone, so the floor can't count on a payment step having freed the
    // table as well.
    shop.db.prepare(`UPDATE restaurant_orders SET status = 'closed' WHERE id = ?`).run(anns.id);
    const [table] = (await ann.call('waiter.floor')).tables;
    expect(table).toMatchObject({ name: 'T1', status: 'available', order_id: null });
  });

  it('is still held on their own screen when the restriction is off', async () => {
    await shop.call('waiters.saveSettings', { restrict_to_assigned: false });
    // Opens because `waiterHeld` is false once the setting is off. The waiter's own channel still
    // refuses, as `canServeOrder` does not read that setting.
    expect((await ann.call('restaurant.getOrder', { id: bobs.id })).id).toBe(bobs.id);
    await expect(ann.call('waiter.order', { id: bobs.id })).rejects.toMatchObject(notYours);
  });

  it('takes a free table by ordering at it, also when the order fails, unless claiming is off', async () => {
    await shop.call('waiters.saveSettings', { allow_claim: false });
    await expect(ann.order(free, place.beer)).rejects.toMatchObject(notYours);
    await shop.call('waiters.saveSettings', { allow_claim: true });
    // Nobody holds table 999, so the claim goes as far as `requireTables`, which reports it
    // missing before an assignment is started.
    await expect(ann.order(999, place.beer)).rejects.toMatchObject({ key: 'errors.missing.table' });

    // The second product doesn't exist, so the order fails after the table was claimed. The claim
    // stays while no order is left behind: Ann holds T3, yet it shows as available.
    await expect(ann.order(free, place.beer, { id: 999 })).rejects.toMatchObject({ code: 'validation' });
    expect(await ann.tables()).toEqual(['T1', 'T3']);
    expect(await place.onFloor(free)).toMatchObject({ status: 'available', open_orders: 0 });
    // One entry only: the refused claim and the missing table above are not logged as failed
    // orders.
    expect((await shop.call('waiters.log', { level: 'error' })).rows).toMatchObject([
      { event: 'order.submit_failed' },
    ]);
    await expect(bob.call('waiter.claimTable', { table_id: free })).rejects.toMatchObject({
      key: 'errors.waiters.table_taken',
    });
  });
});

// The request key marks a repeat. Both rounds of the loop must give the same answer: two beers at
// 500 make 1000 on the new order, and Ann's burger at 1000 plus two beers makes 2000, not 3000, on
// the other.
it('an order that is sent again after a lost answer is cooked and charged once', async () => {
  const items = [{ product_id: place.beer.id, quantity: 2 }];
  const first = { table_id: free, items, request_key: 'first-round' };
  const more = { order_id: anns.id, items, request_key: 'second-round' };
  for (let sent = 0; sent < 2; sent++) {
    const { order, tickets } = await ann.call('waiter.createOrder', first);
    expect([order.subtotal, tickets.length]).toEqual([1000, 1]);
    expect((await ann.call('waiter.addToOrder', more)).order.subtotal).toBe(2000);
  }
  expect(await place.reread(anns)).toMatchObject({ subtotal: 2000 });

  // The spread keeps Ann's request key, so this also shows that Bob doesn't get her order back by
  // sending the same key.
  const unknown = { ...first, items: [{ product_id: 999, quantity: 1 }] };
  await expect(bob.call('waiter.createOrder', { ...unknown, table_id: t2 })).rejects.toThrow();
  expect((await shop.call('waiters.log', { level: 'error' })).rows).toMatchObject([
    { event: 'order.submit_failed', full_name: 'Bob' },
  ]);
});

it('what a waiter still picks while the order is merged goes to the bill that took it over', async () => {
  // The bill that takes over stands at T3, which Ann doesn't hold. Her next round still names her
  // old order and must land here as the third line, after the beer and the burger.
  const target = await place.open(free, place.beer);
  await shop.call('restaurant.mergeTables', { target_order_id: target.id, source_order_id: anns.id });
  const items = [{ product_id: place.beer.id, quantity: 1 }];
  const { order } = await ann.call('waiter.addToOrder', { order_id: anns.id, items });
  expect(order).toMatchObject({ id: target.id, items: [{}, {}, { status: 'sent' }] });
});

describe('assigning and handing over', () => {
  const holders = async () =>
    (await shop.call('waiters.assignments')).map(
      (hold) => `${hold.table_name} ${hold.full_name} ${hold.role}`,
    );

  it('keeps one primary waiter to a table, and covers beside them', async () => {
    // The list replaces the tables Bob had, which is why T2 is gone from the holders. As a cover
    // he joins Ann at T1 without ending her assignment.
    await shop.call('waiters.assign', { user_id: bob.id, table_ids: [t1, free], role: 'cover' });
    expect(await holders()).toEqual(['T1 Bob cover', 'T1 Ann primary', 'T3 Bob cover']);
    // Without a role he becomes the primary, which ends Ann's hold on T1, and T3 goes as it isn't
    // in the list.
    await shop.call('waiters.assign', { user_id: bob.id, table_ids: [t1] });
    expect(await holders()).toEqual(['T1 Bob primary']);
    // Only the first call gave him new tables, T1 and T3. The second changed his role at a table
    // he already had, and adds no notice.
    expect(await bob.unread()).toEqual(['You now look after 2 more tables']);
  });

  it('moves the tables with the live orders of the giving waiter only', async () => {
    // A second order at Ann's table, opened by the owner. It keeps its waiter when the table
    // moves, so one order is counted and not two.
    const separate = await shop.call('restaurant.openOrder', { table_id: t1, separate: true });
    const handOver = { from_user_id: ann.id, to_user_id: bob.id };
    expect(await shop.call('waiters.transferTables', { ...handOver, mode: 'move' })).toEqual({
      tables: 1,
      orders: 1,
    });
    expect(await holders()).toEqual(['T1 Bob primary', 'T2 Bob primary']);
    expect((await place.reread(anns)).waiter_name).toBe('Bob');
    expect((await place.reread(separate)).waiter_name).toBe('Ada Owner');
  });

  it('changes nothing when the giving waiter still holds a removed table', async () => {
    await ann.call('waiter.claimTable', { table_id: free });
    // The removed table drops out of the list of holders, but Ann's assignment to it still counts
    // in a handover.
    await shop.call('restaurant.saveTable', { id: free, delete: true });
    const handOver = { from_user_id: ann.id, to_user_id: bob.id, mode: 'cover' } as const;
    await expect(shop.call('waiters.transferTables', handOver)).rejects.toMatchObject({
      key: 'errors.missing.table',
    });
    // Bob would show as a cover at T1 if the handover had stopped halfway.
    expect(await holders()).toEqual(['T1 Ann primary', 'T2 Bob primary']);
  });

  it('lets two waiters of one table add to one order', async () => {
    await shop.call('waiters.transferTables', { from_user_id: ann.id, to_user_id: bob.id, mode: 'cover' });
    // Bob's order at T1 joins Ann's open one: 1000 for the burger and 500 for the beer. The order
    // stays in her name.
    const { order } = await bob.order(t1, place.beer);
    expect(order).toMatchObject({ id: anns.id, waiter_name: 'Ann', subtotal: 1500 });
    expect((await ann.call('waiter.floor')).tables).toMatchObject([
      { shared_with: ['Bob'], items_waiting: 2 },
    ]);
  });
});

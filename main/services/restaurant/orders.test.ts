/*
 * Runs restaurant orders from the first dish to payment, cancellation or void against a shop that
 * is opened anew for each test. Steps go through the shop's channels, as a client's would; the
 * services are called directly where a test needs a price or a set of permissions that the channel
 * calls here do not give. Two tables, Window and Corner, are ready each time, and the sums rest on
 * a burger at 1000 and a beer at 500. Tests that expect nothing to be written compare a dump of
 * the data before and after. Every test ends with a consistency check of the database.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { splitBySeat, splitEvenly } from '../../../shared/restaurant/splitPlans.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { type Restaurant, restaurantOf } from '../../testing/restaurant.ts';
import { openShop, type Shop, type ShopPerson } from '../../testing/shop.ts';
import { addItems, updateItem } from './orderItems.ts';
import { setOrderStatus } from './orderStatus.ts';
import type { OrderDetail } from './records.ts';

let shop: Shop;
let house: Restaurant;
let window: number;
let corner: number;

beforeEach(async () => {
  shop = openShop({ type: 'restaurant' });
  house = await restaurantOf(shop);
  await house.till.openShifts(['owner']);
  window = await house.table('Window');
  corner = await house.table('Corner');
});
afterEach(() => {
  // This has to run before the shop is closed, since it reads the same database. It also catches
  // damage that a test's own expectations do not look at.
  assertConsistent(shop.db);
  shop.close();
});

/**
 * Tests match on the message key rather than the English text, so a changed wording does not break
 * them.
 */
const refusal = (key: string) => ({ key: `errors.restaurant.${key}` });
/**
 * A tip that is left out reaches the service as undefined, which keeps the tip already recorded.
 */
const setStatus = (order: OrderDetail, status: 'served' | 'billing' | 'cancelled', tip?: number) =>
  shop.call('restaurant.setStatus', { order_id: order.id, status, tip });
/**
 * Moves whole lines to one new bill. Tests that divide quantities pass `bills` instead.
 */
const splitOff = (order: OrderDetail, ...item_ids: number[]) =>
  shop.call('restaurant.splitOrder', { order_id: order.id, item_ids });
/**
 * The super admin flag must be switched off, as it would pass the check for cancelling sent food
 * whatever the list of permissions says.
 */
const ownerWith = (...permissions: string[]) => {
  const ctx = shop.ctx();
  return { ...ctx, user: { ...ctx.user!, is_super_admin: false, permissions } };
};

describe('tables', () => {
  test('are listed as people count them', async () => {
    for (const name of ['T10', '12', 'T2', 'T1', '3']) await house.table(name);
    const names = (await shop.call('restaurant.floor')).tables.map(({ name }) => name);
    // The filter drops Window and Corner, which have no digit. Sorted as plain text, '12' would
    // come before '3' and 'T10' before 'T2'.
    expect(names.filter((name) => /\d/.test(name))).toEqual(['3', '12', 'T1', 'T2', 'T10']);
  });

  test('a second waiter at a taken table gets its order, and nothing is written', async () => {
    const { id } = await house.open(window, house.burger);
    const first = await shop.call('restaurant.getOrder', { id });
    const before = house.till.dump();
    // The manager asks for 6 guests, yet gets the order as the first waiter left it. The equal
    // dumps show that the 6 was not stored either.
    const second = await shop.call(
      'restaurant.openOrder',
      { table_id: window, guest_count: 6 },
      { as: 'manager' },
    );
    expect(second).toEqual(first);
    expect(house.till.dump()).toEqual(before);
  });

  test('the tables of another branch stand under its name, also those that were set up in the wrong one', async () => {
    await shop.call('settings.update', { modules: { multi_branch: true } });
    const branches = await shop.call('branches.save', { code: 'APT', name: 'Airport' });
    const branch_ids = [branches.find(({ code }) => code === 'APT')!.id];
    const waiter = { username: 'waiter', full_name: 'Wale', password: 'a long password', branch_ids };
    await shop.call('users.save', { ...waiter, role_codes: ['manager'] });
    const there = { as: 'waiter' as ShopPerson };
    // The new waiter belongs to the Airport branch alone, so this second Window is set up there,
    // beside the one of the main branch.
    await shop.call('restaurant.saveTable', { name: 'Window' }, there);
    // Gives each table as a pair of name and section, as seen by the person in `asked`, or by the
    // default user without one.
    const floorOf = async (asked = {}) =>
      (await shop.call('restaurant.floor', undefined, asked)).tables.map((one) => [
        one.name,
        one.section_name,
      ]);
    expect(await floorOf()).toEqual([
      ['Corner', null],
      ['Window', null],
      ['Window', 'Airport'],
    ]);
    // Corner was set up in the main branch, but the Airport waiter now uses it. From then on the
    // waiter sees it without a branch name, while the unused Window still stands under 'Main
    // Branch'.
    await shop.call('restaurant.openOrder', { table_id: corner }, there);
    expect(await floorOf(there)).toEqual([
      ['Corner', null],
      ['Window', null],
      ['Window', 'Main Branch'],
    ]);
  });

  test('a table with two bills is free only when both are gone', async () => {
    const first = await house.cooking(window, house.burger);
    // Without `separate`, opening a taken table would return the first order, as an earlier test
    // shows.
    const second = await shop.call('restaurant.openOrder', { table_id: window, separate: true });
    await house.add(second, house.beer);
    // The total covers both bills, 1000 for the burger and 500 for the beer, while the table keeps
    // pointing to the first order.
    expect(await house.onFloor(window)).toMatchObject({
      current_order_id: first.id,
      open_orders: 2,
      order_total: 1500,
    });
    await expect(shop.call('restaurant.saveTable', { id: window, delete: true })).rejects.toMatchObject(
      refusal('close_open_order_before_removing_table'),
    );

    await house.pay(first);
    // Paying the current order hands the table to the one that is left, instead of freeing it.
    expect(await house.onFloor(window)).toMatchObject({ status: 'ordered', current_order_id: second.id });
    await setStatus(second, 'cancelled');
    expect(await house.onFloor(window)).toMatchObject({
      status: 'available',
      current_order_id: null,
      order_total: null,
    });
    await shop.call('restaurant.saveTable', { id: window, delete: true });
    expect(await house.onFloor(window)).toBeUndefined();
  });

  test('orders that arrive from another till neither block a table nor get a twin', async () => {
    const paidElsewhere = await house.open(window);
    const openedElsewhere = await house.open(null);
    // Writing to the rows directly leaves the tables untouched: Window still names an order that
    // is closed, and Corner knows nothing of the order that now sits there.
    shop.db.prepare(`UPDATE restaurant_orders SET status = 'closed' WHERE id = ?`).run(paidElsewhere.id);
    shop.db.prepare('UPDATE restaurant_orders SET table_id = ? WHERE id = ?').run(corner, openedElsewhere.id);

    // The floor has to go by the orders that are live, not by what the table's row still says.
    expect(await house.onFloor(window)).toMatchObject({ status: 'available', current_order_id: null });
    expect((await shop.call('dashboard.summary')).restaurant).toMatchObject({ open_tables: 0 });
    const fresh = await house.open(window);
    expect(await house.onFloor(window)).toMatchObject({ status: 'occupied', current_order_id: fresh.id });
    // Opening Corner finds the order that arrived there and returns it, so the table does not get
    // a second one.
    expect((await house.open(corner)).id).toBe(openedElsewhere.id);
  });

  test('the list is narrowed to live orders, and to a waiter’s tables and own takeaways', async () => {
    const [atWindow, atCorner, takeaway] = [
      await house.open(window),
      await house.open(corner),
      await house.open(null),
    ];
    await setStatus(atCorner, 'cancelled');
    const listed = async (query: object) =>
      (await shop.call('restaurant.orders', query)).rows.map((row) => row.id);
    // Without a sort the newest order comes first, and cancelled ones are listed too.
    expect(await listed({})).toEqual([takeaway.id, atCorner.id, atWindow.id]);
    // Sorted by table, the takeaway comes after Window, since it has no table name.
    expect(await listed({ open: true, sort: 'table_name' })).toEqual([atWindow.id, takeaway.id]);
    // An empty list of tables means no table at all, not every table. What remains is the waiter's
    // own takeaway.
    expect(await listed({ open: true, only_tables: [], own_waiter_id: takeaway.waiter_id })).toEqual([
      takeaway.id,
    ]);
    expect(await listed({ open: true, only_tables: [window] })).toEqual([atWindow.id]);
  });
});

describe('lines', () => {
  test('options are priced from the menu and taxed with the dish; a missing one undoes the whole round', async () => {
    await shop.call('settings.saveTaxRate', { name: 'Meals', rate: 10 });
    const tax_rate_id = house.till.value(`SELECT id FROM tax_rates WHERE name = 'Meals'`);
    const steak = await house.dish({ selling_price: 450, tax_rate_id, tax_inclusive: false });
    const options = [{ name: 'Pepper', price: 50 }];
    // With `min_select` at 1, a steak cannot be ordered without a sauce.
    await shop.call('restaurant.saveModifierGroup', {
      name: 'Sauce',
      min_select: 1,
      max_select: 1,
      options,
      product_ids: [steak.id],
    });
    const order = await house.open(window);

    // The beer alone would be accepted, but the steak after it lacks its sauce. The single item in
    // the next answer shows that the beer was undone with it.
    await expect(house.add(order, house.beer, steak)).rejects.toMatchObject({ code: 'validation' });
    const filled = await house.add(order, {
      dish: steak,
      quantity: 2,
      modifiers: [{ name: 'Pepper', price: 0 }],
    });
    // The option was sent at 0 but is charged at the menu's 50: (450 + 50) × 2 = 1000, and 10% tax
    // on top makes 1100.
    expect(filled).toMatchObject({ subtotal: 1000, bill_total: 1100, items: [{ name: steak.name }] });
    expect((await house.pay(order)).sale.total).toBe(1100);
  });

  test('a dish with sizes is ordered, cooked and billed by its size', async () => {
    const pizza = await house.dish({ name: 'Pizza', selling_price: 1000, opening_stock: 0 });
    const variant_id = await house.till.variant(pizza, 'Large', { selling_price: 1500 });
    const order = await house.open(window);
    const items = [{ product_id: pizza.id, variant_id, quantity: 1 }];
    const filled = await shop.call('restaurant.addItems', { order_id: order.id, items });
    expect(filled).toMatchObject({ subtotal: 1500, items: [{ name: 'Pizza · Large' }] });
    expect((await house.pay(filled)).items).toMatchObject([{ variant_id, line_total: 1500 }]);
    // The pizza itself was created without stock, so the 9 left come from what its size brought
    // in, less the one sold.
    expect(house.till.stock(pizza)).toBe(9);
  });

  test('a price of 0 from inside the program stays 0', async () => {
    const { id } = await house.open(window);
    // A zero price must not be taken for a missing one, or the beer would cost 500. The service is
    // called directly because no channel carries `unit_price`.
    expect(
      addItems(shop.ctx(), id, [{ product_id: house.beer.id, quantity: 1, unit_price: 0 }]).subtotal,
    ).toBe(0);
  });

  test('the catch of the day costs what the waiter types, also one more of it, and a burger what the menu says', async () => {
    // A menu price of 0 together with a price that may be overridden marks a dish whose price the
    // waiter types.
    const open = { selling_price: 0, allow_price_override: true };
    const catchOfTheDay = await house.dish({ name: 'Catch of the day', ...open });
    const typed = { quantity: 1, typed_price: 1550 };
    const order = await house.open(
      window,
      { dish: catchOfTheDay, ...typed },
      { dish: house.burger, ...typed },
    );
    // Both dishes were sent with 1550 typed, but the burger has a menu price and ignores it.
    expect(order.items.map((line) => line.unit_price)).toEqual([1550, 1000]);
    await house.send(order);
    // The line was sent, so the second piece becomes a new line, which has to inherit the typed
    // 1550. The bill is then 1550 + 1550 + 1000 = 4100.
    await shop.call('restaurant.updateItem', { item_id: order.items[0]!.id, quantity: 2 });
    expect((await house.pay(order)).sale.total).toBe(4100);
  });

  test('members of a customer group pay their price, also for one more', async () => {
    const group_id = await shop.call('customerGroups.save', { name: 'Staff', color: '#0d9488' });
    const prices = [{ group_id, price: 500 }];
    await shop.call('customerGroups.setPrices', { product_id: house.burger.id, prices });
    const customer_id = await house.till.customer({ customer_group_id: group_id });
    const order = await shop.call('restaurant.openOrder', { customer_id });
    const { items } = await house.add(order, house.burger);
    await house.send(order);
    // The extra burger is priced afresh, and the group is found through the order's customer. Two
    // at 500 make 1000; at the menu price the second would bring it to 1500.
    await shop.call('restaurant.updateItem', { item_id: items[0]!.id, quantity: 2 });
    expect((await house.pay(order)).sale.total).toBe(1000);
  });

  test('more of a sent line is a new line for the kitchen; its note may change, its options not', async () => {
    const order = await house.cooking(window, { dish: house.burger, quantity: 2, note: 'No onion' });
    const change = (patch: object) =>
      shop.call('restaurant.updateItem', { item_id: order.items[0]!.id, ...patch });
    // Two burgers are being cooked, so the line cannot quietly become one. Taking one off has to
    // go through a cancellation.
    await expect(change({ quantity: 1 })).rejects.toMatchObject(
      refusal('reduce_quantity_cancelling_item_after'),
    );
    // The note comes along with options that are refused, so it must not be stored. The later 'No
    // onion' on the copied line shows that it was not.
    await expect(change({ note: 'Rare', modifiers: [] })).rejects.toMatchObject(
      refusal('gone_kitchen_cancel_order_again_new'),
    );
    // The sent line keeps its 2, and the third burger gets a line of its own with the same note,
    // which the kitchen has yet to receive.
    expect(await change({ quantity: 3 })).toMatchObject({
      subtotal: 3000,
      items: [
        { quantity: 2, status: 'sent' },
        { quantity: 1, status: 'new', note: 'No onion' },
      ],
    });
    // The two lines are independent from here on: clearing the note of the first leaves that of
    // the second.
    expect(await change({ note: '' })).toMatchObject({ items: [{ note: null }, { note: 'No onion' }] });
  });

  test('guests who send back one of two burgers pay for the other, and the kitchen makes no third', async () => {
    const stock = house.till.stock(house.burger);
    const order = await house.cooking(window, { dish: house.burger, quantity: 2 });
    const [line] = order.items;
    const sentBack = { item_id: line!.id, cancel: true, quantity: 1, made: true };
    // The line that stays keeps its id and its sent status with 1 burger, and the kitchen gets a
    // slip for the one cancelled.
    expect(await shop.call('restaurant.updateItem', sentBack)).toMatchObject({
      subtotal: 1000,
      items: [{ id: line!.id, quantity: 1, status: 'sent' }],
      documents: [{ ticket_no: expect.stringContaining('CANCEL-') }],
    });
    // The part that was split off is cancelled and the rest already sent, so the kitchen has
    // nothing new to make.
    await expect(house.send(order)).rejects.toMatchObject(refusal('there_no_new_items_send'));
    await house.pay(order);
    // Both burgers leave the stock: one is written off when it is sent back, the other is sold.
    expect(house.till.stock(house.burger)).toBe(stock - 2);
  });

  test('what is taken off an unsent line leaves a trace, with whether the bill had been asked for', async () => {
    const order = await house.open(window, { dish: house.beer, quantity: 6 });
    const item_id = order.items[0]!.id;
    // Reads the log as pairs of before and after, oldest first.
    const reduced = () =>
      shop.db
        .prepare<{ before_json: string; after_json: string }>(
          `SELECT before_json, after_json FROM audit_logs WHERE action = 'restaurant.item_reduced' ORDER BY id`,
        )
        .all()
        .map((entry) => [JSON.parse(entry.before_json), JSON.parse(entry.after_json)]);
    // Adding a beer takes nothing off the bill, so it leaves no entry.
    await shop.call('restaurant.updateItem', { item_id, quantity: 7 });
    expect(reduced()).toEqual([]);
    await shop.call('restaurant.updateItem', { item_id, quantity: 6 });
    // From here the bill has been asked for, which is what turns `bill_requested` to true in the
    // second entry.
    await setStatus(order, 'billing');
    await shop.call('restaurant.updateItem', { item_id, quantity: 1 });
    expect(reduced()).toEqual([
      [
        { name: 'Beer', quantity: 7, amount: 3500 },
        { quantity: 6, amount: 3000, bill_requested: false },
      ],
      [
        { name: 'Beer', quantity: 6, amount: 3000 },
        { quantity: 1, amount: 500, bill_requested: true },
      ],
    ]);
  });

  test('a dish that is sold whole is not ordered in parts, which the till would refuse', async () => {
    // The unit is picked by its rule of no decimals.
    const steak = await house.dish({
      unit_id: house.till.value('SELECT id FROM units WHERE allow_decimal = 0'),
    });
    const order = await house.open(window, steak);
    const refused = { code: 'validation', message: expect.stringContaining('whole units') };
    // Ordering and changing a quantity are two ways in, and both must refuse 1.5.
    await expect(house.add(order, { dish: steak, quantity: 1.5 })).rejects.toMatchObject(refused);
    await expect(
      shop.call('restaurant.updateItem', { item_id: order.items[0]!.id, quantity: 1.5 }),
    ).rejects.toMatchObject(refused);
    const wine = await house.dish({ selling_price: 400 });
    // Wine may be ordered in parts at this point, so 1.5 at 400 gives 600. The change of its unit
    // comes afterwards and must not block payment: 1000 for the steak and 600 make 1600.
    await house.add(order, { dish: wine, quantity: 1.5 });
    // Whatever its unit has become since, what stands on the table can be paid.
    shop.db.exec(
      `UPDATE products SET unit_id = (SELECT id FROM units WHERE allow_decimal = 0) WHERE id = ${wine.id}`,
    );
    expect((await house.pay(order)).sale.total).toBe(1600);
  });

  test('only "sale.void" itself cancels sent or made food, by the line or with its whole order', async () => {
    // The burger has gone to the kitchen, while the beer was added later and has not. The test
    // needs one of each.
    const order = await house.add(await house.cooking(window, house.burger), house.beer);
    const [sent, unsent] = order.items.map((line) => line.id) as [number, number];
    const needsSupervisor = { code: 'authorization_required', details: { permission: 'sale.void' } };
    // The wildcard would cover 'sale.void' in an ordinary permission check, but here the exact
    // name is asked for. The next case makes the same demand for the whole order.
    expect(() => updateItem(ownerWith('sale.*'), sent, { cancel: true })).toThrow(
      expect.objectContaining(needsSupervisor),
    );
    expect(() => setOrderStatus(ownerWith('sale.*'), order.id, 'cancelled')).toThrow(
      expect.objectContaining(needsSupervisor),
    );
    // What was made without a ticket would leave the stock, and nobody would have paid for it.
    expect(() => updateItem(ownerWith(), unsent, { cancel: true, made: true })).toThrow(
      expect.objectContaining(needsSupervisor),
    );
    const brought = await house.open(corner, house.beer);
    // Names the beer as made although it was never sent, which alone is enough to require the
    // permission.
    const made = brought.items.map(({ id }) => id);
    expect(() => setOrderStatus(ownerWith(), brought.id, 'cancelled', { made })).toThrow(
      expect.objectContaining(needsSupervisor),
    );
    // The same cancellation without `made` needs no permission, as the beer is new and nobody says
    // it was prepared.
    expect(setOrderStatus(ownerWith(), brought.id, 'cancelled').status).toBe('cancelled');
    // With the beer gone, the burger's 1000 remain. Cancelling that one too, now with 'sale.void',
    // brings the subtotal to 0.
    expect(updateItem(ownerWith(), unsent, { cancel: true }).subtotal).toBe(1000);
    expect(updateItem(ownerWith('sale.void'), sent, { cancel: true }).subtotal).toBe(0);
  });

  test.each(['paid', 'cancelled', 'merged'])(
    'a %s order takes no more changes, and never its table back',
    async (end) => {
      const order = await house.open(window, house.burger, house.beer);
      const order_id = order.id;
      // This second order is the target for the merge, and its table is the one the ended order
      // must not be moved to.
      const other = await house.open(corner);
      if (end === 'paid') await house.pay(order);
      else if (end === 'cancelled') await setStatus(order, 'cancelled');
      else
        await shop.call('restaurant.mergeTables', {
          target_order_id: other.id,
          source_order_ids: [],
          source_order_id: order_id,
        });

      const before = house.till.dump();
      // A merged order's lines now belong to the other order, which is still live, so changing one
      // would succeed. That attempt is therefore left out in that case.
      const attempts = [
        () => house.add(order, house.beer),
        () => house.send(order),
        () => setStatus(order, 'served'),
        () => house.pay(order),
        () => splitOff(order, order.items[0]!.id),
        () => shop.call('restaurant.transferTable', { order_id, to_table_id: corner }),
        () => shop.call('restaurant.mergeTables', { target_order_id: order_id, source_order_id: other.id }),
        ...(end === 'merged'
          ? []
          : [() => shop.call('restaurant.updateItem', { item_id: order.items[0]!.id, quantity: 5 })]),
      ];
      for (const attempt of attempts) await expect(attempt()).rejects.toMatchObject({ code: 'validation' });
      // The dump was taken after the order ended, so this shows that no refused attempt left a
      // trace.
      expect(house.till.dump()).toEqual(before);
    },
  );
});

describe('moving, merging and splitting', () => {
  test('a move takes the table’s status along, tells a busy kitchen, and refuses a taken table', async () => {
    const order = await house.cooking(window, house.burger);
    const moved = await shop.call('restaurant.transferTable', { order_id: order.id, to_table_id: corner });
    // The kitchen already has a ticket for this order, so it gets a slip that names the new table.
    expect(moved.documents).toMatchObject([
      { ticket_no: `MOVE-${order.order_no}`, html: expect.stringContaining('Corner') },
    ]);
    expect(await house.onFloor(window)).toMatchObject({ status: 'available' });
    // The status 'ordered' came along from Window. A table that was just seated would be
    // 'occupied'.
    expect(await house.onFloor(corner)).toMatchObject({ status: 'ordered', current_order_id: order.id });

    const { id: order_id } = await house.open(null);
    // The details name the table and the order that holds it, so a caller can tell which order is
    // in the way.
    await expect(
      shop.call('restaurant.transferTable', { order_id, to_table_id: corner }),
    ).rejects.toMatchObject({
      code: 'table_occupied',
      details: { table_id: corner, order_id: order.id },
    });
    // Window is free again after the first move. The takeaway becomes a dine-in order there, and
    // without a ticket in the kitchen there is no slip to print.
    expect(await shop.call('restaurant.transferTable', { order_id, to_table_id: window })).toMatchObject({
      order_type: 'dine_in',
      documents: [],
    });
  });

  test('a merge brings lines, tickets, guests and the one customer, once', async () => {
    const customer_id = await house.till.customer();
    const target = await house.open(window, house.beer);
    const source = await shop.call('restaurant.openOrder', {
      table_id: corner,
      guest_count: 3,
      customer_id,
      note: 'Birthday',
    });
    await house.send(await house.add(source, house.burger));
    // The source is named twice on purpose. Counted twice, its 3 guests would give 7 instead of 1
    // + 3 = 4.
    const merged = await shop.call('restaurant.mergeTables', {
      target_order_id: target.id,
      source_order_ids: [source.id, source.id],
    });
    // The beer's 500 and the burger's 1000 make 1500. The target had no customer, so it takes the
    // one the source brings.
    expect(merged).toMatchObject({
      subtotal: 1500,
      guest_count: 4,
      customer_id,
      tickets: [{ status: 'new' }],
      documents: [{ ticket_no: `MOVE-${source.order_no}`, html: expect.stringContaining('Corner → Window') }],
    });
    // The source stays as a record without money, and its own note is kept in front of the added
    // one.
    expect(await house.reread(source)).toMatchObject({
      status: 'merged',
      subtotal: 0,
      note: `Birthday · Merged into ${target.order_no}`,
    });
    expect(await house.onFloor(corner)).toMatchObject({ status: 'available' });
  });

  test.each([
    [1000, [334, 333, 333]],
    [25_000_000, [8_333_334, 8_333_333, 8_333_333]],
  ])('three guests share a dish of %i and pay it to the cent', async (selling_price, shares) => {
    // The dish is sold in whole units, so the shares of a third must pass a rule that would refuse
    // such a quantity when ordered.
    const unit_id = house.till.value('SELECT id FROM units WHERE allow_decimal = 0');
    const dish = await house.dish({ selling_price, unit_id, opening_stock: 1 });
    const order = await house.cooking(window, dish);
    const bills = splitEvenly(order.items, 3).map((bill) => ({ items: [...bill.items] }));
    const split = await shop.call('restaurant.splitOrder', { order_id: order.id, bills });
    expect(split.split.note).toBe(`Bill 2 · split from ${order.order_no}`);

    const paid = [];
    for (const bill of [split.original, ...split.bills]) paid.push((await house.pay(bill)).sale.total);
    // The odd cent falls on the first bill: 334 + 333 + 333 = 1000. The large price checks that
    // the same holds when a rounded third, multiplied by the price, could be off by more than a
    // cent.
    expect(paid).toEqual(shares);
    // Three thirds may not add up to exactly 1 in stored decimals, so the stock is compared with a
    // tolerance.
    expect(house.till.stock(dish)).toBeCloseTo(0, 5);
  });

  test('the last bottles can be sold after three guests have shared two', async () => {
    const unit_id = house.till.value('SELECT id FROM units WHERE allow_decimal = 0');
    // Four bottles in stock and two shared by three guests means 2/3 of a bottle on each bill.
    const wine = await house.dish({ name: 'Wine', selling_price: 300, opening_stock: 4, unit_id });
    const order = await house.cooking(window, { dish: wine, quantity: 2 });
    const bills = splitEvenly(order.items, 3).map(({ items }) => ({ items: [...items] }));
    const split = await shop.call('restaurant.splitOrder', { order_id: order.id, bills });
    for (const bill of [split.original, ...split.bills]) await house.pay(bill);
    // If rounding the shares had taken slightly more than two bottles, the stock would be just
    // short of 2 and this sale could be refused.
    await house.till.sell([house.till.line(wine, 2)], [house.till.pay('cash', 600)]);
    const { report } = await shop.call('cash.currentShift');
    // Shares and whole bottles add up in the report: 4 bottles at 300 make 1200.
    expect(report?.productsSold).toMatchObject([
      { name: 'Wine', quantity: expect.closeTo(4, 5), total: 1200 },
    ]);
  });

  test('a party that splits its bill is counted once, and its tip and progress survive a merge', async () => {
    const four = { table_id: window, guest_count: 4 };
    const order = await house.cooking(window, house.burger, house.beer);
    // Sets the number of guests in the row directly, as the order was opened without one.
    shop.db.prepare('UPDATE restaurant_orders SET guest_count = 4 WHERE id = ?').run(order.id);
    const { original, split } = await splitOff(order, order.items[1]!.id);
    // The four guests stay with the original bill and the new one starts at 0, so adding up the
    // bills still gives 4.
    expect([original, split]).toMatchObject([four, { table_id: window, guest_count: 0, status: 'sent' }]);

    // The split bill gets a tip and moves ahead to 'served', both of which the merge below has to
    // carry over.
    await setStatus(split, 'served', 500);
    const neighbours = await house.open(corner, house.beer);
    const merged = await shop.call('restaurant.mergeTables', {
      target_order_id: neighbours.id,
      source_order_ids: [split.id],
    });
    // The target was open and never sent, so it takes the source's status and the time the food
    // was first sent. Its 1 guest plus 0 stays 1, and the tip of 500 comes along.
    expect(merged).toMatchObject({ tip: 500, guest_count: 1, status: 'served', sent_at: order.sent_at });
    expect(await house.onFloor(corner)).toMatchObject({ status: 'served', current_order_id: merged.id });
  });

  test('a bill names what the till takes, and a split plan the offer that it would end', async () => {
    // Two beers paid give a third one free, so three beers at 500 cost 1000 instead of 1500.
    await shop.call('promotions.save', {
      name: 'Third beer free',
      kind: 'buy_x_get_y',
      value: 0,
      min_quantity: 2,
      free_quantity: 1,
      category_id: house.drinks,
    });
    const order = await house.open(window, house.burger, { dish: house.beer, quantity: 3 });
    expect(order).toMatchObject({ subtotal: 2500, bill_total: 2000 });
    // Prices a plan without carrying it out; the order is still whole when it is paid at the end.
    const priced = (bills: { items: { item_id: number; quantity: number }[] }[]) =>
      shop.call('restaurant.priceSplit', { order_id: order.id, bills });
    const [burger, beers] = order.items;
    // All three beers move together and keep their offer: 1000 for the burger that stays and 1000
    // for the beers.
    expect(await priced([{ items: [{ item_id: beers!.id, quantity: 3 }] }])).toEqual({
      bills: [1000, 1000],
      total: 2000,
      lost_offers: 0,
    });
    expect(await priced([{ items: [{ item_id: burger!.id, quantity: 1 }] }])).toMatchObject({ total: 2000 });
    // Shared by four, each bill has 0.75 of a beer and none reaches the two that the offer asks
    // for. The total rises from 2000 to 2500, and the difference is reported as lost.
    const evenly = splitEvenly(order.items, 4).map(({ items }) => ({ items: [...items] }));
    expect(await priced(evenly)).toMatchObject({ total: 2500, lost_offers: 500 });

    const [work] = await shop.call('tradeWork.open', { kinds: ['restaurant_order'] });
    expect(work).toMatchObject({ amount_due: 2000 });
    expect((await house.pay(order)).sale.total).toBe(2000);
  });

  test('a happy hour holds for what was ordered in it, whenever the guests pay', async () => {
    const happyHour = {
      name: 'Happy hour',
      kind: 'percentage',
      value: 50,
      category_id: house.drinks,
    } as const;
    // The clock below is set in UTC, so the shop has to use that zone too, or the offer's hours
    // would fall at another time.
    await shop.call('settings.update', { timezone: 'UTC' });
    await shop.call('promotions.save', { ...happyHour, time_from: '17:00', time_to: '19:00' });
    const at = (time: string) => vi.setSystemTime(`2026-03-06T${time}:00Z`);
    at('16:50');
    const order = await house.open(window, house.beer, house.burger);
    at('18:50');
    // The first beer came before the happy hour and stays at 500. With 1000 for the burger and
    // half of 1000 for two beers, the bill is 2000.
    expect(await house.add(order, { dish: house.beer, quantity: 2 })).toMatchObject({ bill_total: 2000 });
    at('20:10');
    await house.add(order, house.beer);
    expect(await house.reread(order)).toMatchObject({ subtotal: 3000, bill_total: 2500 });
    const { sale, items } = await house.pay(order);
    // The discounts follow the lines in the order they were placed: beer, burger, two beers in the
    // happy hour, and the last beer after it. Paying at 20:10 does not take the 500 away.
    expect([sale.total, ...items.map((item) => item.discount_amount)]).toEqual([2500, 0, 0, 500, 0]);
  });

  test('an offer that somebody starts and ends by hand holds for what was ordered meanwhile', async () => {
    const order = await house.open(window, house.beer);
    const offer = { name: 'Cheers', kind: 'percentage', value: 50, product_id: house.beer.id } as const;
    const [saved] = await shop.call('promotions.save', offer);
    // The first beer stays at 500, and the two ordered under the offer cost 500 together.
    expect(await house.add(order, { dish: house.beer, quantity: 2 })).toMatchObject({ bill_total: 1000 });
    await shop.call('promotions.save', { ...offer, id: saved!.id, is_active: false });
    // The offer is switched off now, so the fourth beer costs its full 500, while the two from
    // before keep their discount.
    expect(await house.add(order, house.beer)).toMatchObject({ subtotal: 2000, bill_total: 1500 });
    const { items } = await house.pay(order);
    expect(items.map((item) => item.discount_amount)).toEqual([0, 500, 0]);
  });

  test('a plan that would lose a cent, or leave nothing behind, changes nothing', async () => {
    const order = await house.open(window, house.burger);
    const item_id = order.items[0]!.id;
    const before = house.till.dump();
    // Two thirds go to new bills and one stays. Each is worth 333, which adds up to 999 and loses
    // a cent of the 1000, so the plan is refused.
    const third = { items: [{ item_id, quantity: 1 / 3 }] };
    await expect(
      shop.call('restaurant.splitOrder', { order_id: order.id, bills: [third, third] }),
    ).rejects.toMatchObject({
      code: 'split_mismatch',
      details: { before: 1000, after: 999 },
    });
    // The burger is the order's sole line, so splitting it off would leave an empty bill behind.
    await expect(splitOff(order, item_id)).rejects.toThrow('Leave at least one item on this bill');
    expect(house.till.dump()).toEqual(before);
  });

  // Each pair holds the seats of the lines and the seats that get a new bill. Lines without a seat
  // stay on the original; when there are none, the lowest seat stays there, so [2, 1] bills seat 2
  // alone.
  test.each([
    [
      [1, 2, null],
      [1, 2],
    ],
    [[2, 1], [2]],
    [[3, 3], []],
    [[null], []],
  ])('lines at the seats %j give bills for the seats %j', (seats, billed) => {
    const lines = seats.map((seat, id) => ({ id, seat, quantity: 1, unit_price: 100 }));
    expect(splitBySeat(lines).map((bill) => bill.seat)).toEqual(billed);
  });

  test.each(['paid', 'cancelled'])(
    'when the first bill is %s, the other guests’ food stays on the board',
    async (end) => {
      const fries = await house.dish({ name: 'Fries' });
      const order = await house.cooking(window, house.burger, house.beer, fries);
      // The fries share the kitchen's ticket with the burger but go to the second bill, so one
      // ticket serves two orders.
      const { split } = await splitOff(order, order.items[2]!.id);
      await (end === 'paid' ? house.pay(order) : setStatus(order, 'cancelled'));

      const [shared, ...others] = await shop.call('kds.tickets');
      // The ticket now belongs to the bill that is still open, whichever way the first one ended.
      expect(shared).toMatchObject({ station: 'Kitchen', status: 'new', order_id: split.id });
      const isPaid = end === 'paid';
      // Paid food still has to be cooked, so the burger stays on the ticket. Cancelled food
      // disappears from it, and the fries remain.
      expect(shared!.items.map((line) => line.name)).toEqual(isPaid ? ['Burger', 'Fries'] : ['Fries']);
      expect(others.map(({ station }) => station)).toEqual(isPaid ? ['Bar'] : []);
      await setStatus(split, 'cancelled');
      const left = (await shop.call('kds.tickets')).map(({ items }) => items.map((line) => line.name));
      // Cancelling the second bill removes the fries as well. What was paid for stays on the
      // board, and with both bills cancelled nothing is left.
      expect(left).toEqual(isPaid ? [['Burger'], ['Beer']] : []);
    },
  );
});

describe('at the till', () => {
  test('guests who asked for the bill come first, and their tip is kept but not charged', async () => {
    const earlier = await house.open(window, house.burger);
    const asking = await house.open(corner, house.beer);
    // A takeaway without any dishes; the list below must not offer it, as there is nothing to pay.
    await house.open(null);
    await setStatus(asking, 'served', 200);
    // The tip is not passed this time, and the 200 from the step before must survive.
    expect(await setStatus(asking, 'billing')).toMatchObject({ tip: 200 });
    // The order at Corner was opened later, but its guests have asked for the bill, which puts it
    // first.
    expect(await shop.call('tradeWork.open', {})).toMatchObject([
      { id: asking.id, title: `Corner · Order ${asking.order_no}`, amount_due: 500 },
      { id: earlier.id },
    ]);
    // The beer's 500 are charged, without the recorded tip of 200.
    expect((await house.pay(asking)).sale).toMatchObject({
      total: 500,
      source: 'restaurant',
      source_ref_id: asking.id,
    });
  });

  test('the report of what was ordered tells the sizes of a drink apart', async () => {
    const [small, large] = [
      await house.till.variant(house.beer, 'Small'),
      await house.till.variant(house.beer, 'Large'),
    ];
    // Each glass is a line of its own, so the report has to add up the two large ones itself.
    const glasses = [small, large, large].map((variant_id) => ({
      dish: house.beer,
      quantity: 1,
      variant_id,
    }));
    await house.open(window, ...glasses);
    const params = { from: '2000-01-01', to: '2999-12-31' };
    const report = await shop.call('reports.run', { key: 'restaurant_items', params });
    // The sizes are counted under their own names, 2 large and 1 small, with no row that lumps
    // them together as Beer.
    expect(report.rows).toMatchObject([
      { name: 'Beer · Large', quantity: 2 },
      { name: 'Beer · Small', quantity: 1 },
    ]);
  });

  test('a table is no longer paying once the guest who asked for a bill has paid it', async () => {
    const order = await house.cooking(window, house.burger, house.beer);
    const { split } = await splitOff(order, order.items[0]!.id);
    await setStatus(split, 'billing');
    // Both bills are at Window, so the note is added to the title to tell the split one apart. It
    // comes first because its guest is about to pay.
    expect(await shop.call('tradeWork.open', {})).toMatchObject([
      { id: split.id, title: `Window · Order ${split.order_no} · ${split.note}` },
      { id: order.id },
    ]);
    await house.pay(split);
    // The table followed the bill that asked to pay. With that one gone, it goes back to the
    // status of the order still cooking.
    expect(await house.onFloor(window)).toMatchObject({ status: 'ordered', current_order_id: order.id });
  });

  test.each([
    ['sold out', 'UPDATE modifier_options SET is_active = 0'],
    ['dearer', 'UPDATE modifier_options SET price = 900'],
    [
      'known by the ids of another till',
      `UPDATE restaurant_order_items
       SET modifiers_json = json_set(modifiers_json, '$[0].option_id', 77, '$[0].ingredient_product_id', 1)`,
    ],
  ])('an option that is %s by now is paid as ordered, and uses up its ingredient', async (_, change) => {
    const cheese = await house.dish({ opening_stock: 10 });
    const extra = { name: 'Cheese', price: 150 };
    // One portion of extra cheese takes 2 from the stock of the product behind it.
    const options = [{ ...extra, ingredient_product_id: cheese.id, ingredient_quantity: 2 }];
    await shop.call('restaurant.saveModifierGroup', {
      name: 'Extras',
      options,
      product_ids: [house.burger.id],
    });
    const order = await house.cooking(window, { dish: house.burger, quantity: 1, modifiers: [extra] });
    // The menu, or the stored line in the third case, changes after the dish was ordered and
    // before it is paid.
    shop.db.exec(change);
    // The price noted on the line counts: 1000 + 150 = 1150, even when the menu now asks 900.
    expect((await house.pay(order)).sale.total).toBe(1150);
    // The cheese drops from 10 to 8 in each case, also when the ids on the line no longer match
    // this shop's.
    expect(house.till.stock(cheese)).toBe(8);
  });

  test('one more drink after a happy hour has begun is a line of its own, with its offer', async () => {
    const { items } = await house.open(window, house.beer);
    const offer = { name: 'Half price', kind: 'percentage', value: 50, product_id: house.beer.id } as const;
    await shop.call('promotions.save', offer);
    // The first beer has not been sent, so its line could simply have grown to 2. The offer that
    // began in between makes the second beer a line of its own.
    const more = await shop.call('restaurant.updateItem', { item_id: items[0]!.id, quantity: 2 });
    // The first beer stays at 500 and the second costs 250, which makes 750.
    expect(more).toMatchObject({ bill_total: 750, items: [{ quantity: 1 }, { quantity: 1 }] });
  });

  test('a takeaway is noted as one, whatever the cashier sold before', async () => {
    const typeOf = async (table_id: number | null) => {
      const { id } = await house.open(table_id, house.burger);
      return (await shop.call('tradeWork.bill', { kind: 'restaurant_order', id, part: 'full' })).order_type;
    };
    // The takeaway is asked for first and the table right after, so a type carried over from the
    // bill before would show.
    expect([await typeOf(null), await typeOf(window)]).toEqual(['Takeaway', 'Dine-in']);
  });

  test('dishes that the kitchen never got can still be sent once a payment taken by mistake is voided', async () => {
    const order = await house.cooking(window, house.beer);
    // The burger is added after the beer was sent and is paid without ever reaching the kitchen.
    await house.add(order, house.burger);
    const { sale } = await house.pay(order);
    await house.till.voidSale(sale.id);
    // The void has to give each dish its own status back. If both came back as sent, the burger
    // could not be sent any more.
    expect((await house.reread(order)).items.map(({ name, status }) => [name, status])).toEqual([
      ['Beer', 'sent'],
      ['Burger', 'new'],
    ]);
    // Sends the burger alone, and the board then shows the beer's old ticket at the bar beside a
    // new one in the kitchen.
    await house.send(order);
    expect((await shop.call('kds.tickets')).map(({ station }) => station)).toEqual(['Bar', 'Kitchen']);
  });

  test('a void opens the order again, beside new guests or at its free table', async () => {
    const [sent, unsent] = [await house.cooking(window, house.burger), await house.open(corner, house.beer)];
    const sales = [await house.pay(sent), await house.pay(unsent)];
    // New guests take Window between the payment and the void, so the first order comes back to a
    // table that is in use.
    const newGuests = await house.open(window);
    for (const { sale } of sales) await house.till.voidSale(sale.id);

    expect(await house.reread(sent)).toMatchObject({ status: 'sent', sale_id: null, closed_at: null });
    // The new guests stay the table's current order, and the reopened one is counted beside them.
    expect(await house.onFloor(window)).toMatchObject({ current_order_id: newGuests.id, open_orders: 2 });
    // Corner was still free, so its order takes it back. Nothing of it had been sent, hence
    // 'occupied' and not 'ordered'.
    expect(await house.onFloor(corner)).toMatchObject({ status: 'occupied', current_order_id: unsent.id });
  });
});

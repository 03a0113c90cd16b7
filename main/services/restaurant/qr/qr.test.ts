/*
 * Takes guests' orders through a single restaurant from the cloud to a bill or a held sale. A test
 * places an order under a token with `cloud.qr.place`, fetches it with `collect()`, reads it back
 * with `stored()`, and then accepts or rejects it as staff would. Shop, cloud, house, table and
 * token are rebuilt before each test, so nothing carries over. Many tests hinge on timing: which
 * bill an order belongs to depends on whether guests moved, merged or paid before it was placed,
 * collected or accepted.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { QrOrderingSettings } from '../../../../shared/settings/settings.ts';
import { startCloud, type TestCloud } from '../../../testing/cloud/index.ts';
import { Refusal } from '../../../testing/cloud/server.ts';
import { type Restaurant, restaurantOf } from '../../../testing/restaurant.ts';
import { openShop, type Shop } from '../../../testing/shop.ts';
import type { Line } from '../../../testing/till.ts';
import { addWaiter } from '../../../testing/waiters.ts';
import { QrOrderPoller } from './poller.ts';

let shop: Shop;
let cloud: TestCloud;
let house: Restaurant;
let table: number;
let token: string;

/**
 * Only the settings that are passed change, so a test can switch on `auto_accept` and keep the
 * address from the setup.
 */
const configure = (qr_ordering: Partial<QrOrderingSettings>) => shop.call('settings.update', { qr_ordering });
/**
 * One pass publishes the menu if it has changed and then fetches the orders, so it also serves
 * tests that only look at the menu.
 */
const collect = () => shop.call('qr.sync');
/**
 * The list comes newest first. Reversed, it follows the order of placing, and `at(-1)` is the
 * latest.
 */
const stored = async () => (await shop.call('qr.orders')).rows.reverse();
/**
 * Tests send row ids, which lie below 2 ** 30 and which `orderedProductId` returns unchanged.
 * `quantity` is `unknown` so that a test can send amounts of the wrong type.
 */
const one = (dish: { id: number }, quantity: unknown = 1) => ({ product_id: dish.id, quantity });

beforeEach(async () => {
  shop = openShop({ type: 'restaurant' });
  await shop.call('settings.update', { extra_business_types: ['bakery'], modules: { qr_catalogue: true } });
  cloud = await startCloud();
  await cloud.connect(shop);
  house = await restaurantOf(shop);
  table = await house.table('Window');
  await configure({ enabled: true, base_url: 'https://order.example.com//' });
  token = (await shop.call('qr.tables')).tables[0]!.token;
});
afterEach(async () => {
  await cloud.close();
  shop.close();
});

test('the menu is published when it changes, and a new address keeps the tokens', async () => {
  // The second pass builds the same JSON as the first, so its fingerprint matches and nothing is
  // sent.
  expect([(await collect()).published, (await collect()).published]).toEqual([true, false]);
  await house.dish({ name: 'Soup' });
  await collect();
  // Three passes leave two publications: Beer and Burger, then the same with Soup.
  expect(cloud.qr.published.map((menu) => menu.items.length)).toEqual([2, 3]);
  expect(cloud.qr.published[0]!.tables).toMatchObject([{ token, name: 'Window' }, { name: 'Order ahead' }]);

  // What the till doesn't offer is not on the menu, and what its sizes cost is.
  const pizza = await house.dish({ name: 'Pizza', selling_price: 0 });
  // The pizza itself costs 0, so the price shown has to come from its size, 1400.
  await house.till.variant(pizza, 'Large', { selling_price: 1400 });
  const cloth = await house.dish({ name: 'Cloth', selling_price: 0 });
  shop.db.prepare(`UPDATE products SET material_kind = 'fabric' WHERE id = ?`).run(cloth.id);
  await house.dish({ name: 'Repair', sku: 'REPAIR-LABOUR', selling_price: 0 });
  // A price of 0 that staff may override, with no sizes to take one from, fails `IS_PRICED`, so
  // this dish stays off the menu.
  await house.dish({ name: 'Catch of the day', selling_price: 0, allow_price_override: true });
  const cheese = await house.dish({ name: 'Cheese', selling_price: 0 });
  const bundle_items = [{ component_product_id: cheese.id, quantity: 0.03 }];
  await house.dish({ name: 'Toast', product_type: 'composite', opening_stock: 0, bundle_items });
  await collect();
  const prices = cloud.qr.published.at(-1)!.items.map(({ name, price }) => [name, price]);
  // Nine dishes exist by now and five are published. Cloth, Repair, Catch of the day and Cheese
  // are left out, while Toast, which contains the cheese, is offered.
  expect(prices).toEqual([
    ['Beer', 500],
    ['Burger', 1000],
    ['Pizza', 1400],
    ['Soup', 1000],
    ['Toast', 1000],
  ]);

  // `tableUrl` adds the scheme where it is missing and cuts both trailing slashes before it
  // appends `/t/`, so the two spellings print the same link.
  for (const base_url of ['https://order.example.com//', 'order.example.com']) {
    await configure({ base_url });
    expect((await shop.call('qr.tableCards')).html).toContain(`https://order.example.com/t/${token}`);
  }
  // Without an address the table keeps its token but has no link. A card without a link is
  // dropped, which leaves none to print, and the poller counts as switched off.
  await configure({ base_url: null });
  expect((await shop.call('qr.tables')).tables).toMatchObject([{ token, url: null }]);
  await expect(shop.call('qrCatalogue.card')).rejects.toMatchObject({ code: 'qr_not_configured' });
  expect(await collect()).toEqual({ added: 0, published: false });
});

test('a guest’s order joins the table’s bill at the price of the moment, once', async () => {
  const running = await house.open(table, house.beer);
  cloud.qr.place({ token, items: [{ ...one(house.burger, 2), note: 'Rare' }] });
  await collect();
  const [order] = await stored();
  expect(order).toMatchObject({ status: 'new', table_name: 'Window', total: 2000 });

  // The guest saw 1000 a Burger, and the price rises between collecting and accepting.
  shop.db.prepare('UPDATE products SET selling_price = 1100 WHERE id = ?').run(house.burger.id);
  expect(await shop.call('qr.accept', { id: order!.id })).toMatchObject({ restaurant_order_id: running.id });
  await expect(shop.call('qr.reject', { id: order!.id, reason: 'Too late' })).rejects.toThrow(
    'already been accepted',
  );
  // The bill holds a Beer at 500 and two Burgers at the new 1100, so 2700; at the old price it
  // would be 2500.
  expect(await house.reread(running)).toMatchObject({
    subtotal: 2700,
    items: [{}, { note: 'Rare', status: 'new' }],
  });
});

test.each(['moved', 'merged'])(
  'what a guest orders is on their own bill, also once it was %s and others sit at their table',
  async (how) => {
    // The phone number is what later links a guest to the bill of an earlier order.
    const order = async (phone: string) => {
      cloud.qr.place({ token, phone, items: [one(house.burger)] });
      await collect();
    };
    const garden = await house.table('Garden');
    const party = await house.open(table, house.beer);
    await order('555 0101');
    // This is where the party's dishes end up: the garden's bill after a merge, their own after a
    // move.
    const bill = how === 'merged' ? await house.open(garden, house.beer) : party;
    await (how === 'merged'
      ? shop.call('restaurant.mergeTables', { target_order_id: bill.id, source_order_id: party.id })
      : shop.call('restaurant.transferTable', { order_id: party.id, to_table_id: garden }));
    await order('555 0101');
    const next = await house.open(table, house.beer);
    // The table has a new bill by now, but the phone is looked up before the table, so this order
    // still follows the party.
    await order('555 0101');
    await order('555 0202');

    const orders = await stored();
    // Nobody can tell from a new phone who of them has ordered.
    expect(orders.map(({ moved_bill }) => moved_bill?.id)).toEqual([
      undefined,
      undefined,
      undefined,
      bill.id,
    ]);
    const bills: (number | null)[] = [];
    // Saying `null` settles the matter only where a bill is in question. The first three orders
    // already have one through the phone and keep it; the fourth goes to the bill now open at the
    // table.
    for (const { id } of orders)
      bills.push((await shop.call('qr.accept', { id, bill_id: null })).restaurant_order_id);
    expect(bills).toEqual([bill.id, bill.id, bill.id, next.id]);
    await order('555 0202');
    // Accepting tied the second phone to the new bill, so the party's unpaid bill no longer raises
    // a question.
    expect((await stored()).at(-1)).toMatchObject({ restaurant_order_id: next.id, moved_bill: null });
  },
);

test.each(['moved', 'merged'])(
  'whoever orders with the code of a table whose bill was %s is asked for, and a new guest gets a bill of their own',
  async (how) => {
    await configure({ auto_accept: true });
    // Orders are accepted in the name of whoever is signed in, so without a session `auto_accept`
    // would leave them waiting.
    shop.app.setSession(shop.ctx().user);
    const order = async () => {
      cloud.qr.place({ token, items: [one(house.burger)] });
      await collect();
      return (await stored()).at(-1)!;
    };
    const garden = await house.table('Garden');
    const party = await house.open(table, house.beer);
    expect(await order()).toMatchObject({ status: 'accepted', restaurant_order_id: party.id });
    const bill = how === 'merged' ? await house.open(garden, house.beer) : party;
    await (how === 'merged'
      ? shop.call('restaurant.mergeTables', { target_order_id: bill.id, source_order_id: party.id })
      : shop.call('restaurant.transferTable', { order_id: party.id, to_table_id: garden }));

    // The table is empty now, but the party may still order with its code. The order therefore
    // waits although `auto_accept` is on.
    const { id, status, moved_bill } = await order();
    expect({ status, moved_bill }).toMatchObject({
      status: 'new',
      moved_bill: { id: bill.id, table_name: 'Garden' },
    });
    await expect(shop.call('qr.accept', { id })).rejects.toThrow('whether they ordered this');
    const theirs = await shop.call('qr.accept', { id, bill_id: bill.id });
    // `null` says that the order is not the party's, and since nobody has a bill at the table, a
    // new one is opened with one Burger, 1000.
    const { restaurant_order_id } = await shop.call('qr.accept', { id: (await order()).id, bill_id: null });
    expect(theirs.restaurant_order_id).toBe(bill.id);
    expect(await house.onFloor(table)).toMatchObject({
      current_order_id: restaurant_order_id,
      order_total: 1000,
    });
    // A bill at the table is not enough to decide: while the party's is unpaid, the order could be
    // for either.
    expect(await order()).toMatchObject({ status: 'new', moved_bill: { id: bill.id } });
    await house.till.openShifts(['owner']);
    await house.pay(bill);
    // Once the party has paid, only the table's bill is left. The order came after the payment, so
    // `havePaidSince` doesn't hold it back either.
    expect(await order()).toMatchObject({ status: 'accepted', restaurant_order_id });
  },
);

test('an order that was overlooked joins the bill of the next guests only if somebody says that it is theirs', async () => {
  await house.till.openShifts(['owner']);
  const order = async (sent = {}) => {
    cloud.qr.place({ token, items: [one(house.burger)], ...sent });
    await collect();
    return (await stored()).at(-1)!;
  };
  // Nobody has a bill at the table yet, so this order is stored without one.
  const beforeTheirBill = await order();
  const party = await house.open(table, house.beer);
  const withTheirBill = await order();
  // One of the party pays and leaves.
  const friend = await shop.call('restaurant.openOrder', { table_id: table, separate: true });
  await house.add(friend, house.beer);
  await house.pay(party);
  // The friend's bill was open before the party's closed, so somebody from that time is still
  // there and the orders can be theirs.
  expect((await stored()).map(({ guests_paid }) => guests_paid)).toEqual([false, false]);
  await house.pay(friend);
  const next = await house.open(table, house.beer);
  // The order was placed before the payments and arrives after them. `orderedAt` goes by the
  // earlier time, or it would pass for one of the new guests'.
  const heldUpOffline = await order({ placed_at: withTheirBill.placed_at });

  for (const { id } of [beforeTheirBill, withTheirBill, heldUpOffline]) {
    await expect(shop.call('qr.accept', { id })).rejects.toMatchObject({
      key: 'errors.qr_orders.guests_paid',
    });
  }
  // The refused attempts have added nothing: only the next guests' Beer at 500 is on their bill.
  expect(await house.reread(next)).toMatchObject({ subtotal: 500 });
  // With an explicit `null` the same order is taken and goes to the bill that is open at the table
  // now.
  const { restaurant_order_id } = await shop.call('qr.accept', { id: withTheirBill.id, bill_id: null });
  expect(restaurant_order_id).toBe(next.id);
  expect(await order()).toMatchObject({ guests_paid: false, restaurant_order_id: next.id });

  // They finish in the garden, while others sit at their table.
  const to_table_id = await house.table('Garden');
  await shop.call('restaurant.transferTable', { order_id: next.id, to_table_id });
  await house.open(table, house.beer);
  await house.pay(next);
  // The bill was paid in the garden, and its `left_tables` still leads back to this table. The
  // others' bill here doesn't count, because `havePaidSince` looks for remaining bills where the
  // ended one last stood.
  expect((await stored()).at(-1)).toMatchObject({ guests_paid: true });
});

test('guests who moved twice before they ordered by phone are asked for, whichever code they scanned', async () => {
  const [garden, bar] = [await house.table('Garden'), await house.table('Bar')];
  // Each transfer adds to the tables that the bill has left, so the codes of Window and Garden
  // both lead to it, and the question names the Bar, where it is now.
  const party = await house.open(table, house.beer);
  for (const to_table_id of [garden, bar])
    await shop.call('restaurant.transferTable', { order_id: party.id, to_table_id });
  const { tables } = await shop.call('qr.tables');
  for (const name of ['Window', 'Garden'])
    cloud.qr.place({ token: tables.find((one) => one.name === name)!.token, items: [one(house.burger)] });
  await collect();
  const moved_bill = { id: party.id, table_name: 'Bar' };
  expect(await stored()).toMatchObject([{ moved_bill }, { moved_bill }]);
});

test('what guests send is cut to size, and what can’t be sold is dropped and counted', async () => {
  const pie = await house.dish({ unit_id: house.till.value('SELECT id FROM units WHERE allow_decimal = 0') });
  const essay = 'x'.repeat(1_000_000);
  // Six entries that can't be sold: a fraction and a thousand of something sold whole, a text, a
  // negative amount, an unknown dish and no entry at all.
  const unsellable = [one(pie, 0.01), one(pie, 1000), one(pie, '2'), one(pie, -1), one({ id: 9999 }), null];
  cloud.qr.place({
    token,
    customer_name: essay,
    phone: 7,
    note: essay,
    placed_at: 'soon',
    items: [...unsellable, { ...one(pie), note: essay }],
  });
  // Nothing in this order can be sold, so `added` stays at 1 for the two. It is acknowledged all
  // the same, or it would come again on each pass.
  cloud.qr.place({ token, items: unsellable });
  expect(await collect()).toMatchObject({ added: 1 });
  expect(cloud.qr.waiting.size).toBe(0);
  // The guests who get nothing at all would wait for ever.
  expect((await shop.call('notifications.list')).rows).toContainEqual(
    expect.objectContaining({ title: 'New order from Window', body: 'Items no longer on the menu: 6' }),
  );

  const [order] = await stored();
  // The note is cut to 300 characters before the count is appended, so a long note can't push the
  // count out. A phone number that isn't text is stored as null.
  expect(order).toMatchObject({
    customer_name: 'x'.repeat(100),
    phone: null,
    note: `${'x'.repeat(300)} · Items no longer on the menu: 6`,
    items: [{ quantity: 1, note: 'x'.repeat(300) }],
  });
  // `soon` is no time, so a readable one takes its place; `orderedAt` compares these times later.
  expect(Date.parse(order!.placed_at)).not.toBeNaN();
});

test('what a guest writes about the whole order reaches the cook, beside what they write about a dish', async () => {
  const note = 'Severe nut allergy!';
  const soldOut = { id: 999_999 };
  const items = [{ ...one(house.burger), note: 'Rare' }, one(house.beer), one(soldOut)];
  const counter = await shop.call('qrCatalogue.code');
  // The same order goes to a table and to the counter, because the first becomes lines of a bill
  // and the second lines of a held sale, and the note must survive both ways.
  for (const each of [token, counter.token]) cloud.qr.place({ token: each, note, items });
  await collect();
  // The cook makes the rest, and the staff tell the guests.
  expect((await shop.call('notifications.list')).rows).toContainEqual(
    expect.objectContaining({ body: '1 × Burger, 1 × Beer · Items no longer on the menu: 1' }),
  );
  const [atTable, ahead] = await stored();
  const { restaurant_order_id } = await shop.call('qr.accept', { id: atTable!.id });
  const { held_sale_id } = await shop.call('qrCatalogue.accept', { id: ahead!.id });
  // The dish's own note comes first and the order's follows. The Beer has none of its own and
  // carries the order's alone, without a separator.
  const noted = [{ note: `Rare · ${note}` }, { note }];
  expect((await house.reread({ id: restaurant_order_id! })).items).toMatchObject(noted);
  expect((await shop.call('sales.resumeHeld', { id: held_sale_id! })).lines).toMatchObject(noted);
});

test('whoever accepts an order says which size a guest gets', async () => {
  const pizza = await house.dish({ name: 'Pizza', opening_stock: 0 });
  const variant_id = await house.till.variant(pizza, 'Large', { selling_price: 1500 });
  const counter = await shop.call('qrCatalogue.code');
  await configure({ auto_accept: true });
  for (const each of [token, counter.token])
    cloud.qr.place({ token: each, items: [one(house.beer), one(pizza)] });
  await collect();
  const [atTable, ahead] = await stored();
  expect(atTable).toMatchObject({
    status: 'new',
    items: [{ variants: [] }, { variants: [{ name: 'Large' }] }],
  });
  // Accepting without `choices` is refused, since the till can't know which size was meant.
  await expect(shop.call('qr.accept', { id: atTable!.id })).rejects.toMatchObject({
    key: 'errors.qr_orders.choose_variant',
  });

  // Choices match the order's items by position, so the Beer needs an empty one to keep the size
  // on the pizza.
  const choices = [{}, { variant_id }];
  const { restaurant_order_id } = await shop.call('qr.accept', { id: atTable!.id, choices });
  const { held_sale_id } = await shop.call('qrCatalogue.accept', { id: ahead!.id, choices });
  const large = { name: 'Pizza · Large', variant_id, unit_price: 1500 };
  expect((await house.reread({ id: restaurant_order_id! })).items).toMatchObject([{}, large]);
  expect((await shop.call('sales.resumeHeld', { id: held_sale_id! })).lines).toMatchObject([{}, large]);
});

test('whoever accepts an order says how much a guest’s fish weighs', async () => {
  // A unit that allows decimals is what makes the quantity open: the guest's 1 means one fish, not
  // one kilo.
  const unit_id = house.till.value('SELECT id FROM units WHERE allow_decimal = 1');
  const bass = await house.dish({ name: 'Sea bass', selling_price: 4000, unit_id });
  await configure({ auto_accept: true });
  cloud.qr.place({ token, items: [one(bass)] });
  await collect();
  const [order] = await stored();
  expect(order!.status).toBe('new');
  const { restaurant_order_id } = await shop.call('qr.accept', {
    id: order!.id,
    choices: [{ quantity: 0.35 }],
  });
  // The weight replaces the guest's quantity: 0.35 at 4000 makes 1400.
  expect(await house.reread({ id: restaurant_order_id! })).toMatchObject({ subtotal: 1400 });
});

test('automatic acceptance leaves an order that it can’t take, goes on with the others, and knows the table’s waiter', async () => {
  const options = [{ name: 'Rare', price: 0 }];
  // A Burger now needs exactly one option, and guests' orders carry none, so an order with a
  // Burger can't be accepted automatically.
  await shop.call('restaurant.saveModifierGroup', {
    name: 'Cooked',
    min_select: 1,
    max_select: 1,
    options,
    product_ids: [house.burger.id],
  });
  await configure({ auto_accept: true });
  cloud.qr.place({ token, items: [one(house.beer)] });
  // Nobody is signed in yet, so this order stays new. Signing in later doesn't make the next pass
  // accept it.
  await collect();

  shop.app.setSession(shop.ctx('cashier').user);
  cloud.qr.place({ token, items: [one(house.beer), one(house.burger)] });
  cloud.qr.place({ token, items: [one(house.beer, 3)] });
  await collect();
  // The Burger holds back its whole order, with the Beer in it, but not the order that comes after
  // it.
  expect((await stored()).map((order) => order.status)).toEqual(['new', 'new', 'accepted']);
  // Those that wait stay on the list, however many come after them.
  const { rows } = await shop.call('qr.orders', { limit: 2 });
  expect(rows.map((order) => order.status)).toEqual(['new', 'new']);
  // Only the accepted order counts, three Beers at 500, and the bill is in the name of the cashier
  // who is signed in.
  expect(await house.onFloor(table)).toMatchObject({ order_total: 1500, waiter_name: 'Chi Cashier' });

  const garden = await house.table('Garden');
  await addWaiter(shop, 'Ann', [garden]);
  const { tables } = await shop.call('qr.tables');
  cloud.qr.place({ token: tables.find(({ id }) => id === garden)!.token, items: [one(house.beer)] });
  await collect();
  // The cashier is still signed in, but the garden has a waiter of its own, whose name goes on the
  // bill.
  expect(await house.onFloor(garden)).toMatchObject({ order_total: 500, waiter_name: 'Ann' });
});

test('an order whose acknowledgement was lost is shown at once and stored once', async () => {
  cloud.qr.place({ token, items: [one(house.beer)] });
  cloud.on('POST /api/qr/orders/ack', () => {
    throw new Refusal(500, 'down');
  });
  // `runOnce` turns the refusal into an `error` and reports nothing added, although the order has
  // been stored by then.
  expect(await collect()).toMatchObject({ error: expect.any(String) });
  await collect();
  expect(await stored()).toHaveLength(1);
  // The event goes out before the acknowledgement, so the failed pass has already sent it. The
  // next pass knows the order, adds nothing and stays silent.
  expect(shop.platform.sent.filter(({ channel }) => channel === 'event.qrOrders')).toHaveLength(1);
});

test('an order ahead becomes a held sale, and the counter can’t decide on tables’ orders', async () => {
  const counter = await shop.call('qrCatalogue.code');
  cloud.qr.place({ token: counter.token, customer_name: 'Zoe', phone: '555', items: [one(house.burger, 2)] });
  cloud.qr.place({ token, items: [one(house.beer)] });
  await collect();
  const [ahead, atTable] = await stored();
  const as = 'cashier';
  // The counter's list and its number of waiting orders leave out the table's order, which is
  // still undecided too.
  expect(await shop.call('qrCatalogue.orders', {}, { as })).toMatchObject({
    waiting: 1,
    rows: [{ id: ahead!.id }],
  });
  // To the counter a table's order doesn't exist, so it gets the error for a missing one.
  const missing = { key: 'errors.missing.order' };
  await expect(shop.call('qrCatalogue.accept', { id: atTable!.id }, { as })).rejects.toMatchObject(missing);
  await expect(
    shop.call('qrCatalogue.reject', { id: atTable!.id, reason: 'Closed' }, { as }),
  ).rejects.toMatchObject(missing);

  // A cashier who sees only their own sales rings up what the manager has accepted.
  const { held_sale_id } = await shop.call('qrCatalogue.accept', { id: ahead!.id }, { as: 'manager' });
  expect(await shop.call('sales.heldList', undefined, { as })).toMatchObject([{ id: held_sale_id }]);
  const held = await shop.call('sales.resumeHeld', { id: held_sale_id! }, { as });
  // The reference joins the guest's name and phone so that the cashier can find the sale when they
  // come to collect it. Two Burgers make 2000.
  expect(held).toMatchObject({
    reference: 'QR Zoe · 555',
    total: 2000,
    lines: [{ name: 'Burger', quantity: 2 }],
  });
  const { openShifts, pay, sell } = house.till;
  await openShifts([as]);
  // Passing `held_sale_id` ties the payment to the held sale it came from.
  const paid = await sell(held.lines as Line[], [pay('cash', 2000)], { held_sale_id: held_sale_id!, as });
  expect(paid.sale.total).toBe(2000);
});

test('the poller asks at once and then at the chosen interval, and not at all while it is switched off', async () => {
  const timers: { fire: () => void; ms: number }[] = [];
  // This poller has a clock of its own that only records timers, so the test fires them by hand
  // instead of waiting. `push` returns the new length, which serves as the timer's handle.
  const poller = new QrOrderPoller(shop.app, {
    setTimer: (fire, ms) => timers.push({ fire, ms }),
    clearTimer() {},
  });
  await configure({ enabled: false });
  poller.start();
  expect(timers).toEqual([]);

  await configure({ enabled: true, poll_seconds: 15 });
  cloud.qr.place({ token, items: [one(house.beer)] });
  poller.start();
  timers[0]!.fire();
  // Firing starts a pass without waiting for it, so the test polls until the acknowledgement has
  // emptied the cloud's list.
  await expect.poll(() => cloud.qr.waiting.size).toBe(0);
  // The first timer is due at once and the next after 15 × 1000 ms. Fifteen seconds are above the
  // minimum of ten, so the setting is used as it is.
  expect(timers.map((timer) => timer.ms)).toEqual([0, 15_000]);
});

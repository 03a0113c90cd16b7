/*
 * Follows pre-orders through a real shop: taking them, waiting for stock, telling the client,
 * changing, cancelling and collecting at the till. The tests go through the same channels as the
 * program and turn to SQL where they need a state that no call gives at once, such as bread that
 * expired yesterday. Each starts from a new shop with one client and one style. Reading the list
 * of pre-orders also runs the readiness check, so many tests read it just to bring the statuses up
 * to date before they bill.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { addDays } from '../../../shared/days.ts';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { addRow } from '../../testing/addRow.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import type { Line } from '../../testing/till.ts';
import { type Till, tillOf } from '../../testing/till.ts';
import { today } from '../../testing/today.ts';
import { workshopOf } from '../../testing/workshop.ts';
import { scan } from '../atelier/reminders/scan.ts';
import { depositsPosition, revenueByStream } from '../reports/fashionFigures.ts';
import { momentAt } from '../settings/clock.ts';

type Order = Partial<ChannelInput<'rtw.createPreorder'>>;

let shop: Shop;
let till: Till;
let customer_id: number;
let product_id: number;

// The numbers below rest on this start: a Kaftan at 10,000 with 3 in stock. No shift is open yet,
// so a test that takes money opens one first.
beforeEach(async () => {
  shop = openShop({ type: 'fashion_design' });
  till = tillOf(shop);
  customer_id = await till.customer({ name: 'Amina Bello', phone: '08031112222' });
  product_id = (await till.product({ name: 'Kaftan', selling_price: 10_000, opening_stock: 3 })).id;
});
afterEach(() => {
  // Runs after each test while the database is still open, so a test can also fail here on books
  // or stock that do not agree.
  assertConsistent(shop.db);
  shop.close();
});

const order = (fields: Order = {}) => shop.call('rtw.createPreorder', { customer_id, product_id, ...fields });
/**
 * Besides reading, this call moves pre-orders between waiting and ready. The result follows the
 * order of the list, which goes by due date where there is one, not by when the pre-orders were
 * made.
 */
const statuses = async () =>
  (await shop.call('rtw.preorders', { status: 'all' })).map(({ status }) => status);

test('costs what its size costs, or its style, and asks for no more than that', async () => {
  const { variant } = workshopOf(shop);
  // XL has a price of its own; the 0 of S means that it has none, so the style's 10,000 counts for
  // it.
  const [large, small] = [
    await variant(product_id, 'XL', { selling_price: 12_000 }),
    await variant(product_id, 'S', { selling_price: 0 }),
  ];
  // Two at 12,000 make 24,000, and the 99,000 asked for is cut down to that. A deposit named in
  // this way is only a request, so paid stays 0.
  expect(await order({ variant_id: large, quantity: 2, deposit: 99_000 })).toMatchObject({
    preorder_no: 'PRE-00001',
    total: 24_000,
    deposit_requested: 24_000,
    paid: 0,
  });
  expect(await order({ variant_id: small })).toMatchObject({ total: 10_000, deposit_requested: 0 });
});

test('costs what its client pays at the till, with the tax, and stays at that when the style gets dearer', async () => {
  await till.openShifts();
  const tax_rate_id = till.value('SELECT id FROM tax_rates WHERE rate = 7.5');
  const save = (selling_price: number) =>
    shop.call('products.save', {
      id: product_id,
      name: 'Kaftan',
      cost_price: 600,
      selling_price,
      tax_rate_id,
    });
  await save(10_000);
  await shop.call('customerGroups.save', { name: 'VIP' });
  const customer_group_id = till.value(`SELECT id FROM customer_groups WHERE name = 'VIP'`);
  await shop.call('customerGroups.setPrices', {
    product_id,
    prices: [{ group_id: customer_group_id, price: 8000 }],
  });
  const vip = await till.customer({ customer_group_id });
  // The tax of 7.5 percent is on top of the selling price: 10,000 + 750 for anybody, and 8,000 +
  // 600 at the price of the client's group.
  expect([(await order()).total, (await order({ customer_id: vip })).total]).toEqual([10_750, 8600]);
  // Marks the first pre-order as ready, without which its balance could not be billed.
  await statuses();
  await save(12_000);
  const { lines, due } = await shop.call('tradeWork.bill', { kind: 'preorder', id: 1, part: 'balance' });
  const { sale } = await till.sell(lines as Line[], [till.pay('cash', due)], { as: 'cashier' });
  // The style would now come to 12,900 with tax, yet the sale stays at the agreed 10,750, of which
  // 750 is tax.
  expect([sale.total, sale.tax_total]).toEqual([10_750, 750]);
});

test('is taken below the usual price only with the right to change prices', async () => {
  // The price asked is just 1 below the usual 10,000, so the smallest reduction already needs the
  // approval.
  const ask = (fields: Order = {}) =>
    shop.call(
      'rtw.createPreorder',
      { customer_id, product_id, unit_price: 9999, ...fields },
      { as: 'cashier' },
    );
  await expect(ask()).rejects.toMatchObject({ code: 'authorization_required' });
  expect(await ask({ authorized_by: await till.approval('sale.price_override') })).toMatchObject({
    total: 9999,
  });
});

// The fields are functions because the shop they read from exists only once beforeEach has run.
test.each<[string, () => Order | Promise<Order>, string]>([
  [
    'the walk-in customer',
    () => ({ customer_id: till.value('SELECT id FROM customers WHERE is_walk_in') }),
    'errors.rtw.pre_order_needs_named_client_call',
  ],
  [
    'a size of another style',
    async () => ({ variant_id: await workshopOf(shop).variant((await till.product()).id, 'M') }),
    'errors.missing.size_colour',
  ],
  [
    'a style in sizes without one',
    async () => {
      // Once the style has a size, a pre-order that names none is refused, so the empty fields
      // below are the mistake being tested.
      await workshopOf(shop).variant(product_id, 'M');
      return {};
    },
    'errors.stock_issues.choose_which_p_name_wanted',
  ],
  [
    'more money than it costs',
    () => ({ payments: [till.pay('cash', 10_001)] }),
    'errors.rtw.more_than_pre_order_comes',
  ],
  [
    'money without a shift',
    () => ({ payments: [till.pay('cash', 100)] }),
    'errors.sales.open_your_shift_before_making_sales',
  ],
])('leaves nothing behind when it names %s', async (_, fields, key) => {
  // Some of these functions add a product or a size themselves, so they must run before the dump
  // is taken; otherwise their own rows would show up as a difference.
  const request = await fields();
  const before = till.dump();
  await expect(order(request)).rejects.toMatchObject({ key });
  expect(till.dump()).toEqual(before);
});

test('becomes ready oldest first, as far as the stock that is not promised goes', async () => {
  for (const quantity of [2, 2, 1]) await order({ quantity });
  // Of 3 pieces the first takes 2. The second needs 2, finds 1 and waits without holding it, so
  // the third gets that one. Reading again must give the same, since those already ready are
  // counted first.
  expect(await statuses()).toEqual(['ready', 'waiting', 'ready']);
  expect(await statuses()).toEqual(['ready', 'waiting', 'ready']);
  await expect(
    shop.call('tradeWork.bill', { kind: 'preorder', id: 2, part: 'balance' }),
  ).rejects.toMatchObject({ key: 'errors.rtw.not_arrived_yet' });
  await shop.call('rtw.cancelPreorder', { id: 1, reason: 'Moved away', refund_as: 'cash' });
  // The cancelled one frees 2 pieces, which go to the second, and the third keeps its 1.
  expect(await statuses()).toEqual(['cancelled', 'ready', 'ready']);

  // One that is ready waits again once its goods are gone.
  await shop.call('inventory.adjust', { product_id, quantity: -1, reason: 'damage' });
  // With 2 pieces left, the older of the two ready ones keeps both and the newer one goes back to
  // waiting.
  expect(await statuses()).toEqual(['cancelled', 'ready', 'waiting']);
});

// There are 3 pieces, but neither pre-order may use them: one is moved to a branch with an empty
// warehouse, the other wants size M, of which none came in.
test('waits for its own size, in its own branch', async () => {
  const { id } = await order();
  await order({ variant_id: await workshopOf(shop).variant(product_id, 'M') });
  const branch_id = addRow(shop.db, 'branches');
  addRow(shop.db, 'warehouses', { branch_id });
  shop.db.prepare('UPDATE preorders SET branch_id = ? WHERE id = ?').run(branch_id, id);
  expect(await statuses()).toEqual(['waiting', 'waiting']);
});

test('the scan tells the client once, also when another computer saw the stock come', async () => {
  await order();
  await statuses();
  await order({ unit_price: 123_456 });
  // The channel is switched on only after the first pre-order became ready, so its message has to
  // come from the scan finding it ready, not from the moment of the change.
  shop.db.exec(
    `INSERT INTO notification_transports (channel, is_enabled, updated_at) VALUES ('whatsapp', 1, '')`,
  );
  scan(shop.ctx(null));
  scan(shop.ctx(null));
  // Two scans leave one message for each pre-order. Money is kept in hundredths, so 10,000 reads
  // as $100.00 and 123,456 as $1234.56.
  expect(
    shop.db
      .prepare(`SELECT body FROM notification_outbox WHERE source = 'reminder.preorder_ready' ORDER BY body`)
      .all(),
  ).toEqual([
    { body: expect.stringMatching(/Amina.*PRE-00001 \(Kaftan\).*\$100\.00/) },
    { body: expect.stringMatching(/PRE-00002.*\$1234\.56/) },
  ]);
});

test('a bakery’s bread is for whoever ordered it for today, though others ordered earlier for later days', async () => {
  await shop.call('settings.update', { business_type: 'bakery', modules: { production: true } });
  await till.openShifts(['owner']);
  const nextWeek = await order({ quantity: 3, due_date: addDays(today(), 6) });
  // The 3 in stock would be enough, but the day is too far off for today's bread, so the pre-order
  // waits and all 3 count as still to be made.
  expect(await statuses()).toEqual(['waiting']);
  expect(await shop.call('production.orderedAhead')).toMatchObject([{ ordered: 3, missing: 3 }]);
  await order({ quantity: 2, due_date: addDays(today(), 1) });
  // The later pre-order comes first in the list because its day is nearer, and it takes 2 of the
  // 3.
  expect(await statuses()).toEqual(['ready', 'waiting']);
  const notCollected = await order({ quantity: 2, due_date: addDays(today(), -1) });
  expect(await statuses()).toEqual(['ready', 'waiting', 'waiting']);
  await order({ quantity: 2, due_date: today() });
  // The list runs from yesterday's to next week's. Today's takes 2 of the 3 pieces, and the 1 left
  // is too little for yesterday's 2 or tomorrow's 2.
  expect(await statuses()).toEqual(['waiting', 'ready', 'waiting', 'waiting']);
  await shop.call('rtw.cancelPreorder', { id: notCollected.id, reason: 'Never came', refund_as: 'none' });

  // Here a pre-order can be billed while it waits, so it is the sale itself that has to stop when
  // the goods run short.
  const collect = async (id: number) => {
    const { lines, due } = await shop.call('tradeWork.bill', { kind: 'preorder', id, part: 'balance' });
    return till.sell(lines as Line[], [till.pay('cash', due)]);
  };
  // Somebody comes earlier, and gets what is there.
  await collect(2);
  await expect(collect(nextWeek.id)).rejects.toMatchObject({ code: 'insufficient_stock' });
  // Collecting 2 of the 3 leaves 1, so today's pre-order for 2, which was ready, waits again.
  expect([await statuses(), till.stock({ id: product_id })]).toEqual([
    ['cancelled', 'waiting', 'collected', 'waiting'],
    1,
  ]);
});

test('yesterday’s bread is for no pre-order, and counts as still to be made', async () => {
  await shop.call('settings.update', { business_type: 'bakery', modules: { production: true } });
  const bread = await till.product({ track_batches: true, track_expiry: true });
  const batch = { product_id: bread.id, batch_no: 'B1', quantity: 5, expiry_date: today() };
  await shop.call('products.saveBatch', batch);
  await order({ product_id: bread.id, quantity: 3, due_date: today() });
  const toMake = async () => (await shop.call('production.orderedAhead')).map(({ missing }) => missing);
  expect([await statuses(), await toMake()]).toEqual([['ready'], [0]]);
  // Changes the date alone; the quantity in stock stays 5. The next check must therefore leave
  // expired goods out by itself, which turns ready into waiting and 0 missing into 3.
  shop.db.exec(`UPDATE product_batches SET expiry_date = '${addDays(today(), -1)}'`);
  expect([await statuses(), await toMake()]).toEqual([['waiting'], [3]]);
  // Nobody came for it, and it isn't made again.
  shop.db.exec(`UPDATE preorders SET due_date = '${addDays(today(), -1)}'`);
  expect([await statuses(), await toMake()]).toEqual([['waiting'], []]);
});

test('a bakery tells the client on the day that the order is for, in its opening hours, though it has bread before', async () => {
  await shop.call('settings.update', { business_type: 'bakery', modules: { production: true } });
  shop.db.exec(
    `INSERT INTO notification_transports (channel, is_enabled, updated_at) VALUES ('whatsapp', 1, '')`,
  );
  await order({ due_date: addDays(today(), 6) });
  // Scans at a chosen day and time and returns how many messages there are so far, so the calls
  // must run in order of time.
  const told = (days: number, time: string) => {
    scan(shop.ctx(null), momentAt(shop, addDays(today(), days), time));
    return till.value(`SELECT COUNT(*) FROM notification_outbox WHERE source = 'reminder.preorder_ready'`);
  };
  // Nothing goes out the day before. At 00:01 the shop is not open yet, which still counts as the
  // day before; at 09:00 the message goes out, and the day after adds no second one.
  expect([told(5, '12:00'), told(6, '00:01'), told(6, '09:00'), told(7, '09:00')]).toEqual([0, 0, 1, 1]);
});

// Of the 10,000 paid, 7,000 goes back and 3,000 is kept. Cash back leaves 3,000 in the drawer; by
// card or as store credit the drawer keeps 10,000. The ledger changes of each row add up to 0.
test.each([
  ['cash', 'cash', 3000, { 1000: 3000, 4300: -3000 }, 0],
  ['cash', 'card', 10_000, { 1000: 10_000, 1010: -7000, 4300: -3000 }, 0],
  ['store_credit', 'cash', 10_000, { 1000: 10_000, 2350: -7000, 4300: -3000 }, 7000],
] as const)(
  'cancelled for %s by %s, it gives 70 percent back',
  async (refund_as, method, drawer, ledger, credit) => {
    await till.openShifts(['owner']);
    // The opening stock is in the ledger already, so the expected changes are laid over this
    // starting point.
    const stockValue = till.ledger();
    const { id } = await order({ payments: [till.pay('cash', 10_000)] });
    const { gift_card } = await shop.call('rtw.cancelPreorder', {
      id,
      reason: 'Too late',
      refund_as,
      payment_method_id: till.methodId(method),
    });
    expect([await till.expectedCash(), till.ledger()]).toEqual([drawer, { ...stockValue, ...ledger }]);
    // TOTAL gives 0 instead of null when no card matches, which is what the rows without store
    // credit expect.
    expect(till.value('SELECT TOTAL(balance) FROM gift_cards WHERE code = ?', gift_card)).toBe(credit);
  },
);

test('whoever takes pre-orders cancels one with a supervisor’s approval', async () => {
  await till.openShifts(['owner']);
  const { id } = await order({ payments: [till.pay('cash', 10_000)] });
  const cancel = (authorized_by?: number) =>
    shop.call(
      'rtw.cancelPreorder',
      { id, reason: 'Too late', refund_as: 'store_credit', authorized_by },
      { as: 'cashier' },
    );
  // The refusal names the right that is missing and leaves the pre-order open, so the same call
  // succeeds once it is approved.
  await expect(cancel()).rejects.toMatchObject({
    code: 'authorization_required',
    details: { permission: 'sale.refund' },
  });
  expect(await cancel(await till.approval('sale.refund'))).toMatchObject({ status: 'cancelled' });
});

// The markdown brings 10,000 down to 7,000 at the till, but never below what was paid: 4,000
// leaves 3,000 due, while 8,000 and 10,000 leave nothing due and become the revenue themselves.
test.each([
  { deposit: 5000, markdowns: [], due: 5000, revenue: 10_000 },
  { deposit: 10_000, markdowns: [{ starts_on: '2020-01-01', percent: 30 }], due: 0, revenue: 10_000 },
  { deposit: 8000, markdowns: [{ starts_on: '2020-01-01', percent: 30 }], due: 0, revenue: 8000 },
  { deposit: 4000, markdowns: [{ starts_on: '2020-01-01', percent: 30 }], due: 3000, revenue: 7000 },
])(
  'is collected after a deposit of $deposit, which counts as revenue',
  async ({ deposit, markdowns, due, revenue }) => {
    await till.openShifts(['owner']);
    const collection = await shop.call('rtw.saveCollection', { name: 'Resort', markdowns });
    await shop.call('rtw.assignStyles', { collection_id: collection.id, product_ids: [product_id] });
    const { id } = await order({ payments: [till.pay('card', deposit)] });
    await statuses();
    const { lines } = await shop.call('tradeWork.bill', { kind: 'preorder', id, part: 'balance' });
    // The row says what is paid, because the bill's own due knows nothing of the markdown: after a
    // deposit of 4,000 it would still be 6,000.
    const { sale } = await till.sell(lines as Line[], due ? [till.pay('cash', due)] : []);

    // The deposit account must be empty after the sale, so the whole deposit has turned into
    // revenue.
    expect([sale.total, till.stock({ id: product_id }), till.ledger()['2200']]).toEqual([
      revenue,
      2,
      undefined,
    ]);
    expect((await shop.call('rtw.collection', collection)).totals.revenue).toBe(revenue);
    expect(revenueByStream(shop.ctx(), sale.sale_date, sale.sale_date)).toEqual([
      { stream: 'Ready-to-wear', amount: revenue, share: 100 },
    ]);
  },
);

test('its deposit is still held once a book-keeper has moved it to the account chosen for deposits', async () => {
  await shop.call('settings.update', { modules: { accounting: true } });
  await till.openShifts(['owner']);
  await order({ payments: [till.pay('cash', 4000)] });
  await shop.call('accounting.saveAccount', { code: '2290', name: 'Deposits', type: 'liability' });
  await shop.call('accounting.saveMapping', { mapping: { 2200: '2290' } });
  const lines = [
    { account: '2200', debit: 4000 },
    { account: '2290', credit: 4000 },
  ];
  await shop.call('accounting.postManual', { memo: 'New account', lines });
  await order({ payments: [till.pay('cash', 1000)] });
  // The first 4,000 was moved by hand and the later 1,000 went straight to the new account. Both
  // are held, and the move is not counted as a second taking, which would make it 9,000.
  expect(depositsPosition(shop.ctx(), today(), today())).toEqual({ held: 5000, taken: 5000, recognised: 0 });
});

test('a ready piece is handed over although its style was deleted, which only takes it off sale', async () => {
  await till.openShifts();
  const { id } = await order();
  await statuses();
  await shop.call('products.delete', { id: product_id });
  // Deleting leaves the style's row in place and only switches it off, so the bill can still read
  // its name, tax and cost.
  expect(
    till.value('SELECT deleted_at IS NULL AND is_active = 0 FROM products WHERE id = ?', product_id),
  ).toBe(1);
  const { lines, due } = await shop.call('tradeWork.bill', { kind: 'preorder', id, part: 'balance' });
  await till.sell(lines as Line[], [till.pay('cash', due)], { as: 'cashier' });
  expect([await statuses(), till.stock({ id: product_id })]).toEqual([['collected'], 2]);
});

test('a shop that sells before goods are entered hands over a pre-order in the same way', async () => {
  await till.openShifts(['owner']);
  const { id } = await order({ quantity: 5, payments: [till.pay('cash', 10_000)] });
  const parts = async () => (await shop.call('tradeWork.open', { kinds: ['preorder'] }))[0]?.parts;
  const bill = () => shop.call('tradeWork.bill', { kind: 'preorder', id, part: 'balance' });
  // 5 are wanted and 3 are there, so the balance is not offered. The deposit still is, with 10,000
  // paid of 50,000.
  expect(await parts()).toEqual(['deposit']);
  await expect(bill()).rejects.toMatchObject({ key: 'errors.rtw.not_arrived_yet' });

  await shop.call('settings.update', { pos: { allow_negative_stock: true } });
  // The pre-order can now be collected although it waits, and the deposit stays the first choice.
  // Handing over 5 of 3 takes the stock to -2.
  expect(await parts()).toEqual(['deposit', 'balance']);
  const { lines, due } = await bill();
  await till.sell(lines as Line[], [till.pay('cash', due)]);
  expect([await statuses(), till.stock({ id: product_id })]).toEqual([['collected'], -2]);
});

test('a set, or a style whose stock is not counted, is paid for and collected without waiting for stock', async () => {
  await till.openShifts(['owner']);
  const set = await till.product({
    name: 'Kaftan and cap',
    product_type: 'bundle',
    bundle_items: [{ component_product_id: product_id, quantity: 1 }],
  });
  for (const style of [set, await till.product({ track_stock: false, opening_stock: 0 })]) {
    const { id } = await order({ product_id: style.id, payments: [till.pay('cash', 400)] });
    const { lines, due } = await shop.call('tradeWork.bill', { kind: 'preorder', id, part: 'balance' });
    await till.sell(lines as Line[], [till.pay('cash', due)]);
  }
  // Collecting the set takes its one Kaftan out of stock, 3 to 2; the style that is not counted
  // takes none.
  expect([await statuses(), till.stock({ id: product_id })]).toEqual([['collected', 'collected'], 2]);
});

test('a set is ready once the products in it are there, as far as other pre-orders leave any', async () => {
  const cap = await till.product({ name: 'Cap', opening_stock: 3 });
  const bundle_items = [
    { component_product_id: product_id, quantity: 1 },
    { component_product_id: cap.id, quantity: 2 },
  ];
  const set = await till.product({ product_type: 'bundle', bundle_items });
  await order({ product_id: set.id, quantity: 2 });
  await order({ product_id: set.id });
  await order({ quantity: 3 });
  await order({ quantity: 2 });
  // Two sets need 4 caps of 3, so the first waits and holds nothing. One set takes 1 Kaftan and 2
  // caps; of the 2 Kaftans left, 3 is too many and 2 is just enough.
  expect(await statuses()).toEqual(['waiting', 'ready', 'waiting', 'ready']);
  await shop.call('inventory.adjust', { product_id: cap.id, quantity: 3, reason: 'adjustment' });
  // There are caps enough now, but the ready ones have taken the 3 Kaftans. Two more of those,
  // below, complete the first pre-order and leave none for the third.
  expect(await statuses()).toEqual(['waiting', 'ready', 'waiting', 'ready']);
  await shop.call('inventory.adjust', { product_id, quantity: 2, reason: 'adjustment' });
  expect(await statuses()).toEqual(['ready', 'ready', 'waiting', 'ready']);
});

test('an open pre-order is changed: its price follows other goods, and its status what is in stock', async () => {
  await till.openShifts();
  const belt = (await till.product({ name: 'Belt', selling_price: 2500, opening_stock: 0 })).id;
  const { id } = await order({ quantity: 2, unit_price: 9000, payments: [till.pay('cash', 5000)] });
  const change = (fields: Partial<ChannelInput<'rtw.changePreorder'>>) =>
    shop.call('rtw.changePreorder', { id, product_id, quantity: 2, ...fields });

  const due_date = addDays(today(), 3);
  // A day that is still to come does not hold it back here, as it would in a bakery. The agreed
  // 9,000 stays for the same style: 3 make 27,000, and 4 make 36,000 but exceed the stock.
  expect(await change({ quantity: 3, due_date })).toMatchObject({ total: 27_000, status: 'ready', due_date });
  expect(await change({ quantity: 4 })).toMatchObject({ total: 36_000, status: 'waiting', paid: 5000 });
  // One belt at 2,500 is less than the 5,000 paid. Three come to 7,500 and are accepted, at the
  // belt's own price, since the 9,000 was agreed for the Kaftan.
  await expect(change({ product_id: belt, quantity: 1 })).rejects.toThrow('less than the deposit');
  expect(await change({ product_id: belt, quantity: 3 })).toMatchObject({ total: 7500, unit_price: 2500 });
  await shop.call('rtw.cancelPreorder', { id, reason: 'Ill', refund_as: 'none' });
  await expect(change({})).rejects.toThrow('is closed');
});

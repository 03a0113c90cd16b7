/*
 * Runs two computers with a database each that book purchases, returns and payments apart, then
 * lets them exchange what they did and checks the figures that come out. A test usually shares an
 * order first with settle(), acts on each computer without settling in between, and compares
 * balance, stock, inventory and notices through afterSync. The pauses between the acts decide
 * which computer counts as the later one, and many expected results hang on that. Amounts are in
 * the smallest coin, so 100 is 1.00.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { buyerOf } from '../../testing/buyer.ts';
import { openTwoComputers, type TwoComputers } from '../../testing/twoComputers.ts';
import { updateSettings } from '../settings/settings.ts';

/** Two computers that don't hear of each other book the same delivery, or pay the same bill. */

let apart: TwoComputers;
beforeEach(async () => {
  // Each test gets a fresh pair, so the queries can read a table without a WHERE and find only the
  // rows of that test.
  apart = await openTwoComputers();
});
afterEach(() => apart.business.close());

/** Ten for 1.00 each and 10% tax, as each computer knows the order. */
async function ordered(fields = {}, unit_cost = 100) {
  // Only the first computer enters the product and the order. The second gets them through
  // settle(), without which it would have no order to look up below.
  const [buyer] = apart.computers.map(buyerOf);
  const goods = await buyer!.product({ cost_price: 0, ...fields });
  await buyer!.order([{ ...goods, quantity: 10, unit_cost, tax_rate: 10 }]);
  await apart.business.settle();
  return both((shop, value) => shop.call('purchasing.get', { id: value('SELECT id FROM purchase_orders') }));
}

/**
 * Runs the same act on both computers at once. The `value` it passes reads the database of that
 * very computer, so an id is looked up where it is used. Computers and tills share their places in
 * the two arrays.
 */
const both = <T>(act: (shop: TwoComputers['computers'][0], value: (sql: string) => number) => Promise<T>) =>
  Promise.all(
    apart.computers.map((shop, place) => act(shop, (sql) => apart.tills[place]!.value(sql))),
  ) as Promise<[T, T]>;

/** What happens in one millisecond has no order that both computers know. */
const moment = () => new Promise((resolve) => setTimeout(resolve, 2));

/**
 * Reads one row per supplier, so a test that uses it has to keep to a single supplier. `told` is
 * null where there are no notices, as group_concat gives null for no rows.
 */
const FIGURES = `SELECT balance, (SELECT TOTAL(quantity) FROM inventory_levels) AS stock,
    (SELECT COUNT(*) FROM product_serials WHERE status = 'in_stock') AS numbers,
    (SELECT SUM(debit - credit) FROM journal_lines WHERE posted_as = '1200') AS inventory,
    (SELECT group_concat(kind) FROM notifications) AS told
  FROM suppliers`;

type Delivery = { quantity: number; freight?: number; unit_cost?: number; serials?: string[] };
const NUMBERS = Array.from({ length: 10 }, (_, place) => `IMEI-${place}`);

// Ten pieces at 100 make 1000, or 1100 with tax. At the later bill of 120 they make 1320, and
// freight of 140 comes on top; inventory takes the freight but not the tax, so 1200 + 140 = 1340.
// In the last case pieces 0 to 3 and 2 to 4 are five different ones: 5 × 110 = 550 owed and 500 in
// inventory.
test.each<[string, Delivery, Delivery, object]>([
  [
    'the same delivery counts once, at the bill that was entered last',
    { quantity: 10 },
    { quantity: 10, unit_cost: 120, freight: 140 },
    { balance: 1320 + 140, stock: 10, numbers: 0, inventory: 1340, told: null },
  ],
  [
    'no more arrives than was ordered',
    { quantity: 10, freight: 140 },
    { quantity: 4, freight: 56 },
    { balance: 1100 + 140, stock: 10, numbers: 0, inventory: 1140, told: 'purchase_received_twice' },
  ],
  [
    'numbered pieces are there once',
    { quantity: 10, serials: NUMBERS },
    { quantity: 9, serials: NUMBERS.slice(1) },
    { balance: 1100, stock: 10, numbers: 10, inventory: 1000, told: 'purchase_received_twice' },
  ],
  [
    'some of the numbered pieces are there once',
    { quantity: 4, serials: NUMBERS.slice(0, 4) },
    { quantity: 3, serials: NUMBERS.slice(2, 5) },
    { balance: 550, stock: 5, numbers: 5, inventory: 500, told: 'purchase_received_twice' },
  ],
])('%s', async (_what, here, there, figures) => {
  const track_serials = Boolean(here.serials);
  for (const shop of apart.computers) updateSettings(shop.ctx(), { modules: { serials: track_serials } });
  const orders = await ordered({ track_serials });
  // Freight belongs to the whole receipt and goes in as extra_costs, while the rest describes its
  // one line.
  for (const [place, { freight, ...delivery }] of [here, there].entries()) {
    await buyerOf(apart.computers[place]!).receive(orders[place]!, [delivery], { extra_costs: freight });
    await moment();
  }
  expect(await apart.afterSync(FIGURES)).toEqual(figures);
});

test.each([1000, 0])(
  'goods cost what they did before their delivery at %i was booked a second time',
  async (unit_cost) => {
    // These fields replace the cost price of 0 that ordered() starts from, so there is old stock
    // whose cost the delivery has to be averaged with.
    const orders = await ordered({ cost_price: 500, opening_stock: 10 }, unit_cost);
    await buyerOf(apart.computers[0]).receive(orders[0], [10]);
    await moment();
    await buyerOf(apart.computers[1]).receive(orders[1], [4]);
    const figures = await apart.afterSync(
      'SELECT cost_price, (SELECT TOTAL(quantity) FROM inventory_levels) AS stock FROM products',
    );
    // Ten old pieces at 500 and ten new ones at 1000 average 750, and with free goods 250. The
    // second booking of 4 must move neither the average nor the stock of 20.
    expect(figures).toEqual({ cost_price: (500 + unit_cost) / 2, stock: 20 });
  },
);

test.each(['before', 'after'])(
  'goods that were sold at the price of a wrong delivery come back without it, %s news that it went back',
  async (when) => {
    const [buyer] = apart.computers;
    const goods = await buyerOf(buyer).product({ cost_price: 100, opening_stock: 10 });
    // Ten pieces at 100 and ten at 90,000 would average 45,050, so a cost that still holds any of
    // the wrong delivery shows up plainly.
    const order = await buyerOf(buyer).order([{ ...goods, quantity: 10, unit_cost: 90_000 }]);
    await buyerOf(buyer).receive(order, [10]);
    await apart.business.settle();
    // No settle() follows, so the second computer sells while it still believes that the dear
    // goods are there.
    await buyerOf(buyer).sendBack(order, [10]);
    await moment();
    const till = apart.tills[1];
    const id = till.value<number>('SELECT id FROM products');
    const sold = await till.sell(
      [till.line({ id, name: 'Cloth', selling_price: 200 }, 4)],
      [till.pay('cash', 800)],
    );
    // In the other case the sale is voided before the news arrives, and the cost has to come right
    // during the later exchange.
    if (when === 'after') await apart.business.settle();
    await till.voidSale(sold.sale.id);
    expect(await apart.afterSync('SELECT cost_price FROM products')).toEqual({ cost_price: 100 });
  },
);

test('the rest of an order can still arrive where both received the same numbered pieces', async () => {
  for (const shop of apart.computers) updateSettings(shop.ctx(), { modules: { serials: true } });
  const orders = await ordered({ track_serials: true });
  // The second computer books pieces 2 to 5, all of which are among the first one's 0 to 5.
  // Together they are six pieces, which leaves four to come.
  for (const [place, serials] of [NUMBERS.slice(0, 6), NUMBERS.slice(2, 6)].entries()) {
    await buyerOf(apart.computers[place]!).receive(orders[place]!, [{ quantity: serials.length, serials }]);
    await moment();
  }
  await apart.business.settle();
  const orderOf = () =>
    both((shop) => shop.call('purchasing.get', { id: orders[apart.computers.indexOf(shop)]!.id }));
  // The repeated pieces must not show as returned either: that would count as goods sent back,
  // when they had only been booked twice.
  for (const { status, items } of await orderOf())
    expect([status, items[0]]).toMatchObject([
      'partially_received',
      { received_quantity: 6, returned_quantity: 0 },
    ]);
  await buyerOf(apart.computers[0]).receive(orders[0], [{ quantity: 4, serials: NUMBERS.slice(6) }]);
  expect(await apart.afterSync(FIGURES)).toMatchObject({ balance: 1100, stock: 10, numbers: 10 });
  for (const { status } of await orderOf()) expect(status).toBe('received');
});

test('a numbered piece that went back to the supplier can arrive again', async () => {
  for (const shop of apart.computers) updateSettings(shop.ctx(), { modules: { serials: true } });
  const orders = await ordered({ track_serials: true });
  const [first] = NUMBERS;
  await buyerOf(apart.computers[0]).receive(orders[0], [{ quantity: 1, serials: [first!] }]);
  // The return is shared before the piece arrives again, so the second receipt is a new delivery
  // and no repetition. One piece at 100 with 10% tax leaves 110 owed, and nobody is told.
  await buyerOf(apart.computers[0]).sendBack(orders[0], [1]);
  await apart.business.settle();
  await buyerOf(apart.computers[1]).receive(orders[1], [{ quantity: 1, serials: [first!] }]);
  expect(await apart.afterSync(FIGURES)).toEqual({
    balance: 110,
    stock: 1,
    numbers: 1,
    inventory: 100,
    told: null,
  });
});

// Six pieces at 100 came in. Where both name A1 and A2, only three pieces have left and 300 stays
// owed; with B1 and B2 five have left, and 100 stays.
test.each([
  ['the same', ['A1', 'A2', 'A3'], ['A1', 'A2'], { balance: 300, stock: 3, numbers: 3 }],
  ['other', ['A1', 'A2', 'A3'], ['B1', 'B2'], { balance: 100, stock: 1, numbers: 1 }],
])('both send back %s numbered pieces with one order', async (_what, ...rest) => {
  const [here, there, figures] = rest;
  for (const shop of apart.computers) updateSettings(shop.ctx(), { modules: { serials: true } });
  const buyer = buyerOf(apart.computers[0]);
  const goods = await buyer.product({ cost_price: 0, track_serials: true });
  // Both orders share this supplier, since FIGURES would otherwise give two rows.
  const supplier_id = await buyer.supplier();
  for (const letter of ['A', 'B']) {
    const order = await buyer.order([{ ...goods, quantity: 3, unit_cost: 100 }], { supplier_id });
    await buyer.receive(order, [{ quantity: 3, serials: [1, 2, 3].map((number) => `${letter}${number}`) }]);
  }
  await apart.business.settle();
  for (const [place, serials] of [here, there].entries()) {
    const shop = apart.computers[place]!;
    // The lower id is the order that brought the A pieces. B1 and B2 came with the other one, yet
    // go back under this one.
    const id = apart.tills[place]!.value<number>('SELECT MIN(id) FROM purchase_orders');
    const order = await shop.call('purchasing.get', { id });
    const { id: purchase_order_item_id, product_id } = order.items[0]!;
    const items = [{ product_id, purchase_order_item_id, quantity: serials.length, serials }];
    await buyerOf(shop).sendBack(order, [], { items });
    await moment();
  }
  expect(await apart.afterSync(FIGURES)).toMatchObject(figures);
});

// The same amount by the same method counts as one payment and settles the bill. Cash and card
// both stand, so 1100 - 2200 leaves a credit of 1100 and a notice.
test.each([
  ['cash', 'cash', { balance: 0, told: null }],
  ['cash', 'card', { balance: -1100, told: 'supplier_paid_twice' }],
])('a bill paid by %s here and by %s there', async (here, there, figures) => {
  const [order] = await ordered();
  await buyerOf(apart.computers[0]).receive(order, [10]);
  await apart.business.settle();
  for (const [place, method] of [here, there].entries())
    await apart.computers[place]!.call('suppliers.pay', {
      supplier_id: apart.tills[place]!.value<number>('SELECT id FROM suppliers'),
      amount: 1100,
      payment_method_id: apart.tills[place]!.methodId(method),
    });
  expect(await apart.afterSync(FIGURES)).toMatchObject(figures);
});

test('payments that were recorded twice can be taken back while other bills are open', async () => {
  const [order] = await ordered();
  await buyerOf(apart.computers[0]).receive(order, [10]);
  await apart.business.settle();
  const pay = (place: 0 | 1, method: string, fields = {}) =>
    apart.computers[place].call('suppliers.pay', {
      supplier_id: apart.tills[place].value<number>('SELECT id FROM suppliers'),
      amount: 400,
      payment_method_id: apart.tills[place].methodId(method),
      ...fields,
    });
  // Each amount is paid in cash here and by card there, without either hearing of the other. The
  // four payments come to 1000 of the 1100 owed.
  for (const amount of [400, 100]) {
    await pay(0, 'cash', { amount });
    await moment();
    await pay(1, 'card', { amount });
    await moment();
  }
  await apart.business.settle();
  const [here, there] = await both((shop, value) =>
    shop.call('suppliers.get', { id: value('SELECT id FROM suppliers') }),
  );
  // The supplier is still owed 100, so the balance alone would allow no refund. The second
  // computer, which paid later each time, may take back its 400 + 100.
  expect([here, there].map(({ balance, most_refund }) => [balance, most_refund])).toEqual([
    [100, 0],
    [100, 500],
  ]);
  const told = `SELECT COUNT(*) FROM notifications WHERE kind = 'supplier_paid_twice'`;
  expect(apart.tills.map((till) => till.value(told))).toEqual([0, 2]);
  await expect(pay(1, 'card', { refund: true, amount: 501 })).rejects.toMatchObject({
    key: 'errors.suppliers.refund_above_credit',
  });
  // Without an amount, pay() takes 400. The debt rises from 100 to 500, and 100 of the double
  // payments is left to take back.
  expect(await pay(1, 'card', { refund: true })).toMatchObject({ balance: 500, most_refund: 100 });
  expect(await pay(1, 'card', { refund: true, amount: 100 })).toMatchObject({ most_refund: 0 });
  expect(await apart.afterSync('SELECT balance FROM suppliers')).toEqual({ balance: 600 });
});

test.each([0, 1])('one of them no longer counts the goods, and %s books the delivery last', async (last) => {
  const orders = await ordered({ name: 'Tea' });
  // Only the first computer knows of this when the goods arrive, as nothing is settled before both
  // have booked.
  await apart.computers[0].call('products.importBulk', { rows: [{ name: 'Tea', track_stock: 'no' }] });
  // The one named by `last` books second. Either way the bill counts once and inventory ends at 0,
  // whichever copy of the receipt stays.
  for (const place of [1 - last, last]) {
    await buyerOf(apart.computers[place]!).receive(orders[place]!, [10]);
    await moment();
  }
  expect(await apart.afterSync(FIGURES)).toMatchObject({ balance: 1100, inventory: 0 });
});

test('a part of an order that both received is taken back by whoever is told', async () => {
  const orders = await ordered();
  for (const [place, quantity] of [4, 3].entries()) {
    await buyerOf(apart.computers[place]!).receive(orders[place]!, [quantity]);
    // Without the pause both receipts could carry the same created_at, and the strict comparison
    // in `unheard` would find neither of them later.
    await moment();
  }
  await apart.business.settle();
  const kinds = () =>
    both(async (shop) =>
      (await shop.call('notifications.list', {}, { as: 'manager' })).rows.map(({ kind }) => kind),
    );
  // Four and three fit within the ten ordered, so both receipts stand. Only the computer that
  // booked later tells its people, because reportBookedApart leaves out documents made elsewhere.
  expect(await kinds()).toEqual([[], ['purchase_received_apart']]);
  await buyerOf(apart.computers[1]).sendBack(orders[1], [3]);
  // The two lists of notices differ by now, so `told` is blanked. Of seven pieces three went back:
  // 4 × 110 = 440.
  const figures = await apart.afterSync(FIGURES.replace('group_concat(kind)', 'NULL'));
  expect(figures).toMatchObject({ balance: 440, stock: 4, inventory: 400 });

  for (const [place, shop] of apart.computers.entries()) {
    await buyerOf(shop).sendBack(orders[place]!, [1]);
    await moment();
  }
  await apart.business.settle();
  expect(await kinds()).toEqual([[], ['purchase_sent_back_apart', 'purchase_received_apart']]);
});

test('a delivery that both booked in part counts once when somebody says so, and the order waits for the rest', async () => {
  const orders = await ordered();
  for (const [place, quantity] of [4, 3].entries()) {
    await buyerOf(apart.computers[place]!).receive(orders[place]!, [quantity], {
      extra_costs: quantity * 10,
    });
    await moment();
  }
  await apart.business.settle();
  const [first, later] = await both((shop) =>
    shop.call('purchasing.get', { id: orders[apart.computers.indexOf(shop)]!.id }),
  );
  // receiptsThatMayRepeat wants the earlier receipt to have the higher id, thus to have arrived
  // after the later one was booked. That holds on the second computer only.
  const offered = later.receipts.filter(({ may_repeat }) => may_repeat);
  expect(
    [first, later].map(({ receipts }) => receipts.filter(({ may_repeat }) => may_repeat).length),
  ).toEqual([0, 1]);
  const marked = await apart.computers[1].call('purchasing.markRepeated', { id: offered[0]!.id });
  expect(marked).toMatchObject({ status: 'partially_received', items: [{ received_quantity: 4 }] });
  expect(marked.receipts.some(({ may_repeat }) => may_repeat)).toBe(false);
  const figures = FIGURES.replace('group_concat(kind)', 'NULL');
  // The receipt of 3 goes with its freight of 30. What stays is 4 × 110 + 40 = 480 owed, and 400 +
  // 40 in inventory.
  expect(await apart.afterSync(figures)).toMatchObject({ balance: 440 + 40, stock: 4, inventory: 440 });

  // Six more fill the order, which shows that the repeated three no longer take up room in it.
  await buyerOf(apart.computers[0]).receive(orders[0], [6]);
  expect(await apart.afterSync(figures)).toMatchObject({ balance: 1100 + 40, stock: 10, inventory: 1040 });
});

type Order = ChannelInput<'purchasing.save'>;

// Without tax, five of each make 1000. A changed or cancelled draft gives way to what has arrived.
// Where the other computer received 2 Cola as well, all goods count, 1000 + 200, but the order
// keeps only its new line.
test.each<[string, 'approved' | 'cancelled' | null, object]>([
  ['changes the draft', null, { tea: 5, cola: 5, balance: 1000, received: 'Tea 5,Cola 5' }],
  ['changes and cancels it', 'cancelled', { tea: 5, cola: 5, balance: 1000, received: 'Tea 5,Cola 5' }],
  ['orders and receives other goods', 'approved', { tea: 5, cola: 7, balance: 1200, received: 'Cola 2' }],
])('goods arrive on an order while another computer %s', async (_what, status, figures) => {
  const [here, there] = apart.computers;
  const buyer = buyerOf(here);
  const goods = [await buyer.product({ name: 'Tea' }), await buyer.product({ name: 'Cola' })];
  await buyer.draft(goods.map((one) => ({ ...one, quantity: 5, unit_cost: 100 })));
  await apart.business.settle();

  const [id, theirs] = apart.tills.map((till) => till.value<number>('SELECT id FROM purchase_orders'));
  const order = await here.call('purchasing.setStatus', { id: id!, status: 'approved' });
  await buyer.receive(order, [5, 5]);
  await moment();
  const { supplier_id, warehouse_id, items } = await there.call('purchasing.get', { id: theirs! });
  const { product_id } = items[1]!;
  // Saving under the existing id changes the draft: Tea goes, and Cola drops from 5 to 2. This
  // computer has not heard that the order was approved and received.
  const changed: Order = {
    id: theirs,
    supplier_id,
    warehouse_id,
    items: [{ product_id, quantity: 2, unit_cost: 100 }],
  };
  await there.call('purchasing.save', changed);
  // With a null status `moved` stays null and the order remains a draft. Only an approved one goes
  // on to receive its goods.
  const moved = status && (await there.call('purchasing.setStatus', { id: theirs!, status }));
  if (moved && status === 'approved') await buyerOf(there).receive(moved, [2]);
  const stockOf = (name: string) => `(SELECT TOTAL(quantity) FROM inventory_levels
    WHERE product_id = (SELECT id FROM products WHERE name = '${name}'))`;
  // The cast keeps a quantity stored as a real number from being written as 5.0 in the joined
  // text.
  expect(
    await apart.afterSync(`SELECT balance, ${stockOf('Tea')} AS tea, ${stockOf('Cola')} AS cola,
      (SELECT group_concat(name || ' ' || CAST(received_quantity AS INTEGER)) FROM purchase_order_items) AS received
      FROM suppliers`),
  ).toEqual(figures);
});

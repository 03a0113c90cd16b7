/*
 * Follows the money of atelier orders from deposit through handover to void, refund or
 * cancellation, and checks what orders, sales, reports and the ledger say at each step. Every test
 * gets a fresh shop with open shifts, and `till` and `atelier` are helpers bound to that shop.
 * Most steps go through `shop.call`, as a given person where permissions matter. Amounts are whole
 * minor units, so 3000 is shown as 30.00, and an order made without `lines` costs 10,000.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { type Atelier, atelierOf } from '../../testing/atelier.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { linesOf } from '../../testing/sampleDocuments.ts';
import type { ShopPerson } from '../../testing/shop.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { addRole, personWithRole } from '../../testing/staff.ts';
import { type Till, tillOf } from '../../testing/till.ts';
import { deliverOrder } from './handover.ts';
import type { AtelierOrderDetail } from './records.ts';
import { createOrder } from './takeOrder.ts';

let shop: Shop;
let till: Till;
let atelier: Atelier;

// The shop comes first because both helpers work on it. Shifts must be open before a test takes
// money: without one, a payment back to the client fails with `no_shift`.
beforeEach(async () => {
  shop = openShop({ type: 'fashion_design' });
  till = tillOf(shop);
  atelier = atelierOf(shop);
  await till.openShifts();
});
// The consistency check closes every test, so a test that looks at one figure still fails if the
// books disagree elsewhere. It needs the database open and must stay before `close`.
afterEach(() => {
  assertConsistent(shop.db);
  shop.close();
});

/**
 * Reads each order again, since the object a test holds is a snapshot from before later payments.
 * The results keep the order of the arguments.
 */
const owedOn = async (...orders: AtelierOrderDetail[]) =>
  Promise.all(orders.map(async (one) => (await atelier.read(one)).order.balance_due));
const pay = ({ order }: AtelierOrderDetail, amount: number) =>
  shop.call('atelier.pay', { order_id: order.id, payments: [till.pay('cash', amount)] });
const accountOf = (id: number) => till.value('SELECT account_balance FROM customers WHERE id = ?', id);

/** May take orders and sell on credit, but not override. */
async function clerk(): Promise<{ as: ShopPerson }> {
  // `sale.credit` is included so that a handover with money owed is refused for the missing
  // `atelier.override` and not for selling on credit.
  await addRole(shop, 'clerk', [
    'pos.use',
    'sale.create',
    'sale.credit',
    'cash.shift',
    'atelier.use',
    'atelier.view_all',
    'atelier.order',
    'atelier.payment',
  ]);
  const options = { as: 'clerk' as ShopPerson };
  await till.openShifts([options.as]);
  return options;
}

test('an order is not handed over before every garment is ready, nor paid off the till before that', async () => {
  const order = await atelier.order();
  await expect(atelier.balanceLines(order)).rejects.toMatchObject({
    key: 'errors.atelier.every_garment_ready_before_order_handed',
  });
  // The same call succeeds once an order has been handed over, as the test on orders of one sale
  // shows.
  await expect(pay(order, 100)).rejects.toMatchObject({ key: 'errors.trade.take_at_till' });
});

test('the till takes an order over as what it is, so that no receipt of an alteration says ready-to-wear', async () => {
  const typeAtTill = async (order_type: 'bridal' | 'aso_ebi' | 'alteration') => {
    const { order } = await atelier.readyOrder({ order_type });
    const bill = { kind: 'atelier_order', id: order.id, part: 'balance' } as const;
    return (await shop.call('tradeWork.bill', bill)).order_type;
  };
  expect([await typeAtTill('bridal'), await typeAtTill('aso_ebi'), await typeAtTill('alteration')]).toEqual([
    'Bespoke',
    'Group/Aso-Ebi',
    'Alteration',
  ]);
});

test('a handover charges storage and delivery, and its void takes both and the delivery back', async () => {
  await shop.call('settings.update', { fashion: { storage_fee_per_day: 200 } });
  // The description runs to 1600 characters, so the handover also has to cope with a long text.
  const long = [{ garment_type: 'Gown', unit_price: 10_000, style_description: 'Beaded. '.repeat(200) }];
  const ready = await atelier.readyOrder({ lines: long, payments: [till.pay('cash', 4000)] });
  // Moves the whole status history back, which is enough because the shop has just this one order.
  // At 200 a day the fee below is 600, so three of the 33.2 days are charged.
  shop.db.exec(
    `UPDATE order_status_history SET created_at = strftime('%Y-%m-%dT%H:%M:%fZ', 'now', '-33.2 days')`,
  );
  const order_id = ready.order.id;
  const waived = await shop.call('atelier.prepareHandover', {
    order_id,
    waive_storage_fee: true,
    delivery: { fee: 900 },
  });
  // The fee due is still reported when it is waived, but the balance is a single line: neither the
  // waived storage nor a delivery fee sent without an address adds one.
  expect([waived.storage_fee_due, (await atelier.balanceLines(ready)).length]).toEqual([600, 1]);

  // Preparing again replaces the earlier answers, so storage is charged after all. The client pays
  // 6000 for the rest of the gown, 600 for storage and 500 for delivery, 7100 in all.
  await shop.call('atelier.prepareHandover', { order_id, delivery: { address: '4 Marina', fee: 500 } });
  const { sale } = await atelier.handOver([ready], [till.pay('cash', 7100)]);
  expect((await atelier.read(ready)).order).toMatchObject({
    status: 'delivered',
    paid: 11_100,
    balance_due: 0,
    storage_fee: 600,
  });
  expect(till.value('SELECT fee FROM deliveries WHERE sale_id = ?', sale.id)).toBe(500);

  await till.voidSale(sale.id);
  // The void takes back the 7100 of the handover but leaves the deposit, so the order owes 10,000
  // - 4000 again. The delivery stays on record as cancelled.
  expect((await atelier.read(ready)).order).toMatchObject({
    stage: 'ready',
    paid: 4000,
    balance_due: 6000,
    warranty_until: null,
  });
  expect(till.value('SELECT status FROM deliveries')).toBe('cancelled');
});

test('an order counts what its sale took, after a discount at the till and without what was left on account', async () => {
  const customer_id = await till.customer({ credit_limit: 100_000 });
  const ready = await atelier.readyOrder({ customer_id, payments: [till.pay('cash', 4000)] });
  await atelier.handOver([ready], [till.pay('cash', 3000)], { customer_id, order_discount_amount: 1000 });
  // Paid is the deposit of 4000 plus 3000 at the till. Of the 10,000, the discount takes 1000 and
  // 2000 stays on account, which counts as owed and not as paid.
  expect((await atelier.read(ready)).order).toMatchObject({ paid: 7000, balance_due: 2000 });
});

test('any cashier finds gowns that left on account, and takes the rest of their money but no other', async () => {
  const customer_id = await till.customer({ name: 'Amina Yusuf', credit_limit: 100_000 });
  // Two gowns make a sale of 20,000. With 14,000 paid, 6000 remains on the account of the customer
  // who took them both.
  const gowns = [await atelier.readyOrder({ customer_id }), await atelier.readyOrder()];
  const { sale } = await atelier.handOver(gowns, [till.pay('cash', 14_000)], { customer_id });
  const cap = till.line(await till.product());
  const other = await till.sell([cap], [], { customer_id });
  // A sale that holds an order together with a product from the shelf. The cashier may not collect
  // on it, just as on the sale of the cap alone.
  const withCap = [...(await atelier.balanceLines(await atelier.readyOrder())), cap];
  const mixed = await till.sell(withCap, [], { customer_id });
  const as = 'cashier';
  const collect = (sale_id: number, amount: number) =>
    shop.call('payments.record', { customer_id, sale_id, ...till.pay('cash', amount) }, { as });
  const found = await shop.call('sales.list', { search: 'Amina' }, { as });
  // The customer has three sales with money owed, but the cashier's search returns the one that
  // consists of orders alone.
  expect(found.rows.map(({ id }) => id)).toEqual([sale.id]);
  expect(await shop.call('search.global', { q: sale.receipt_no }, { as })).toMatchObject([{ id: sale.id }]);
  for (const { sale } of [other, mixed])
    await expect(collect(sale.id, 100)).rejects.toMatchObject({ code: 'forbidden' });
  await expect(collect(sale.id, 6001)).rejects.toMatchObject({ key: 'errors.receivables.more_than_owed' });
  await collect(sale.id, 6000);
  expect((await shop.call('sales.get', { id: sale.id }, { as })).sale.balance_due).toBe(0);
  expect(await owedOn(...gowns)).toEqual([0, 0]);
  // The 14,000 of the handover was not taken by the cashier, so this shift expects just the 6000
  // collected here.
  expect((await shop.call('cash.currentShift', undefined, { as })).report?.expectedCash).toBe(6000);
});

test('the sales representative earns commission on what the client paid and kept, without its tax', async () => {
  const user_id = till.personId('manager');
  await shop.call('workforce.saveProfile', { user_id, pay_model: 'commission', commission_rate: 10 });
  const lines = [10_000, 5000].map((unit_price) => ({ garment_type: 'Gown', unit_price }));
  const ready = await atelier.readyOrder({ lines, sales_rep_id: user_id });
  await atelier.balanceLines(ready);
  shop.db.exec(
    `UPDATE products SET tax_rate_id = (SELECT id FROM tax_rates WHERE rate = 7.5) WHERE sku = 'ATL-BESPOKE'`,
  );
  const discounted = { order_discount_percent: 20 };
  const sold = await atelier.handOver([ready], [till.pay('cash', 12_000)], discounted);
  const { sale_date: day, tax_total } = sold.sale;
  const commission = async () => (await shop.call('payroll.preview', { from: day, to: day }))[0]?.commission;
  // After 20% off, 15,000 becomes 12,000 with the tax included: 12,000 - 12,000 / 1.075 is 837.
  // The commission is 10% of the remaining 11,163, rounded to 1116.
  expect([tax_total, await commission()]).toEqual([837, 1116]);
  // `refund` takes a quantity for each sale line by position. This returns the second gown, sold
  // for 4000, and leaves 8000, or 7442 without tax, hence 744.
  await till.refund(sold, [0, 1]);
  expect(await commission()).toBe(744);
  await till.refund(sold, [1]);
  expect(await commission()).toBe(0);
});

test('answers about the delivery are refused where they can be corrected, and saved at the till', async () => {
  const gate = { label: 'Gate', field_key: 'gate', field_type: 'text', config: { required: true } } as const;
  await shop.call('customFields.saveDefinition', { module: 'deliveries', ...gate });
  const ready = await atelier.readyOrder();
  const prepare = (custom_fields: Record<string, string>) =>
    shop.call('atelier.prepareHandover', {
      order_id: ready.order.id,
      delivery: { address: '4 Marina', custom_fields },
    });
  await expect(prepare({})).rejects.toMatchObject({
    details: { custom_fields: { gate: 'This is required' } },
  });
  await prepare({ gate: 'Blue' });
  // Preparing checks the answers without saving them; the row appears with the handover below.
  expect(till.value('SELECT COUNT(*) FROM custom_field_values')).toBe(0);
  await atelier.handOver([ready], [till.pay('cash', 10_000)]);
  expect(till.value('SELECT COUNT(*) FROM custom_field_values')).toBe(1);
});

test('garments leave with money owed only on a manager’s proven word, unless the settings allow it', async () => {
  const [first, second] = [await atelier.readyOrder(), await atelier.readyOrder()];
  const asClerk = await clerk();
  const authorized_by = till.personId('owner');
  const needed = { code: 'authorization_required', details: { permission: 'atelier.override' } };
  // Naming the owner in `authorized_by` proves nothing. The same handover passes after the owner's
  // PIN has been entered in the clerk's own session.
  await expect(atelier.handOver([first], [], { ...asClerk, authorized_by })).rejects.toMatchObject(needed);
  await shop.call('auth.authorize', { permission: 'atelier.override', pin: '1111' }, asClerk);
  await atelier.handOver([first], [], { ...asClerk, authorized_by });
  // The override lets the garments go but does not touch the debt: the full 10,000 stays owed, and
  // the order records who allowed it.
  expect((await atelier.read(first)).order).toMatchObject({
    balance_due: 10_000,
    override_by: authorized_by,
  });

  await shop.call('settings.update', { fashion: { pickup_requires_balance: false } });
  await atelier.handOver([second], [], asClerk);
  expect(await owedOn(second)).toEqual([10_000]);
});

test('orders of one sale owe what that sale owes, wherever it is paid and whoever it was made out to', async () => {
  const orders = [await atelier.readyOrder(), await atelier.readyOrder()] as const;
  const payer = await till.customer();
  await atelier.handOver([...orders], [till.pay('cash', 5000)], { customer_id: payer });
  // The sale owes 15,000 of 20,000, and the 5000 in cash counts towards the second order.
  expect(await owedOn(...orders)).toEqual([10_000, 5000]);

  await shop.call('customers.receivePayment', { customer_id: payer, amount: 7000 });
  // Money on the payer's account lowers the sale to 8000 but not the balance stored with the
  // orders. `ORDER_OWING` gives the first order what is left after the later one: 8000 - 5000 =
  // 3000.
  expect(await owedOn(...orders)).toEqual([3000, 5000]);
  await expect(pay(orders[0], 3001)).rejects.toMatchObject({ params: { balance_due: '30.00' } });
  await pay(orders[1], 5000);
  expect([await owedOn(...orders), accountOf(payer)]).toEqual([[3000, 0], 3000]);
  expect(await shop.call('atelier.debtors')).toMatchObject({ total: 3000, buckets: { '0-30': 3000 } });
  const { customer_id } = orders[0]!.order;
  // The debt is on the payer's account, yet the client whose order it is also shows it as owing.
  expect((await shop.call('atelier.client', { customer_id })).orders.owing).toBe(3000);

  await shop.call('customers.receivePayment', { customer_id: payer, amount: 3000 });
  // These lists must go by `ORDER_OWING`. The payment on the account settled the sale, not the
  // balance stored with the order, which would still list it.
  expect(await shop.call('atelier.orders', { status: 'all', owing: true })).toEqual([]);
  expect((await shop.call('atelier.debtors')).rows).toEqual([]);
  expect((await shop.call('reports.run', { key: 'fashion_debtors' })).rows).toEqual([]);
});

test('what was paid and what is owed add up after money on the account, a part return and a cancellation', async () => {
  const lines = [
    { garment_type: 'Gown', unit_price: 8000 },
    { garment_type: 'Cap', unit_price: 2000 },
  ];
  const ready = await atelier.readyOrder({ lines, payments: [till.pay('cash', 4000)] });
  const sold = await atelier.handOver([ready], []);
  const money = async () => {
    const { order, handover } = await atelier.read(ready);
    return [order.paid, order.balance_due, handover.returned];
  };
  expect(await money()).toEqual([4000, 6000, 0]);
  await shop.call('customers.receivePayment', { customer_id: ready.order.customer_id, amount: 2500 });
  expect(await money()).toEqual([6500, 3500, 0]);
  await till.refund(sold, [0, 1]);
  // Returning the cap lowers the debt from 3500 to 1500 and gives no money back, so paid stays at
  // 6500. The three figures still add up to 10,000.
  expect(await money()).toEqual([6500, 1500, 2000]);
  const { rows } = await shop.call('reports.run', { key: 'fashion_estimate_actual' });
  expect(rows).toMatchObject([{ reference: ready.order.order_no, revenue: 8000 }]);
  const byRep = await shop.call('reports.run', { key: 'sales_by_rep' });
  expect(byRep.rows).toMatchObject([{ total: 8000, paid: 6500, balance_due: 1500 }]);

  // Taken after both reports, which therefore hold a single order. Of the 5000 deposit 1500 is
  // kept and 3500 becomes store credit; the share kept is 30% of what was paid, not of the order's
  // price.
  const { order } = await atelier.order({ payments: [till.pay('cash', 5000)] });
  const cancelled = await shop.call('atelier.cancel', {
    order_id: order.id,
    reason: 'Called off',
    refund_as: 'store_credit',
  });
  expect(cancelled).toMatchObject({
    order: { paid: 1500, store_credit: 3500 },
    gift_card: till.value('SELECT code FROM gift_cards'),
  });
  const { html } = await shop.call('atelier.orderSlip', { order_id: order.id });
  expect(linesOf(html)).toContain('Cancelled');
});

test('what the till took off an order shows with it, and was not earned', async () => {
  const ready = await atelier.readyOrder({ discount: 1000 });
  await atelier.handOver([ready], [till.pay('cash', 8500)], { order_discount_amount: 500 });
  const { order, handover } = await atelier.read(ready);
  // The order's own discount is already in its total of 9000. The 500 given at the till stands
  // apart under `handover`, and the reports below count 8500 as earned.
  expect([order.total, handover.discount, order.paid, order.balance_due]).toEqual([9000, 500, 8500, 0]);
  const slip = linesOf((await shop.call('atelier.orderSlip', { order_id: order.id })).html).join(' ');
  expect(slip).toMatch(/Total . \$90\.00 Discount . \$-5\.00 Paid so far . \$85\.00/);
  for (const [key, earned] of [
    ['fashion_estimate_actual', 'revenue'],
    ['sales_by_rep', 'total'],
  ] as const)
    expect((await shop.call('reports.run', { key })).rows).toMatchObject([{ [earned]: 8500 }]);
});

test('the cloth of a dress is the cost of its sale, goes back to Inventory when the whole order does, and is lost when that is cancelled', async () => {
  const cloth = await atelier.cloth('Linen', [100]);
  const gown = { garment_type: 'Gown', unit_price: 50_000, fabric_product_id: cloth, fabric_qty: 4 };
  const ready = await atelier.readyOrder({ lines: [gown, { garment_type: 'Cap', unit_price: 2000 }] });
  // Taken once the order is ready, so that `cost` shows just what the handover and later steps do
  // to Inventory.
  const before = till.ledger()[1200] ?? 0;
  const cost = () => {
    const { 1200: inventory = 0, 5000: sold = 0, 5100: lost = 0 } = till.ledger();
    return [inventory - before, sold, lost];
  };
  const { sale } = await atelier.handOver([ready], [till.pay('cash', 52_000)]);
  expect([sale.cost_total, cost()]).toEqual([2000, [-2000, 2000, 0]]);
  await till.voidSale(sale.id);
  expect(cost()).toEqual([0, 0, 0]);

  const sold = await atelier.handOver([ready], [till.pay('cash', 52_000)]);
  // The gown itself comes back, but its cloth stays a cost of the sale while the cap is still out.
  // Only the return of the last garment moves it, and that holds even with `restock: false`.
  await till.refund(sold, [1, 0]);
  expect(cost()).toEqual([-2000, 2000, 0]);
  await till.refund(sold, [0, 1], { restock: false });
  expect(cost()).toEqual([0, 0, 0]);
  const { gross_profit, refunded_profit } = await shop.call('dashboard.summary');
  // The profit is 52,000 - 2000. The voided sale does not count, and the refund takes the same
  // amount away again.
  expect([gross_profit, refunded_profit]).toEqual([50_000, 50_000]);
  await shop.call('atelier.cancel', { order_id: ready.order.id, reason: 'Called off', refund_as: 'none' });
  // Cancelling writes the cloth off: 2000 leaves Inventory again, this time as a loss and not as a
  // cost of sales.
  expect(cost()).toEqual([-2000, 0, 2000]);
});

test('seven shirts cost their sale what their cloth cost, which no single one of them does', async () => {
  const cloth = await till.product({ cost_price: 333 });
  const shirts = { garment_type: 'Shirt', unit_price: 4500, quantity: 7 };
  const lines = [{ ...shirts, fabric_product_id: cloth.id, fabric_qty: 0.5 }];
  const sold = await atelier.handOver([await atelier.readyOrder({ lines })], [till.pay('cash', 31_500)]);
  // Half a unit of cloth for each of seven shirts is 3.5 × 333 = 1165.5, rounded to 1166. That
  // does not divide by seven, so a whole cost per shirt would miss the total.
  expect(sold.sale.cost_total).toBe(1166);
  // Checked between the steps too, because `afterEach` sees only the final state, where everything
  // has been returned. The refunds of two and five shirts must together take back exactly 1166.
  assertConsistent(shop.db);
  await till.refund(sold, [2]);
  assertConsistent(shop.db);
  await till.refund(sold, [5]);
  expect(till.ledger()[5000] ?? 0).toBe(0);
});

test('cloth that an order gives back after its price went up leaves nothing on the order', async () => {
  const id = await till.product({ name: 'Lining', cost_price: 500 }).then((lining) => lining.id);
  const { order } = await atelier.readyOrder();
  const move = (quantity: number, back?: boolean) =>
    shop.call('atelier.issueMaterial', { order_id: order.id, product_id: id, quantity, return: back });
  await move(4);
  await shop.call('products.save', { id, name: 'Lining', cost_price: 900, selling_price: 1000 });
  // Three of the four go back at the 500 they were issued at: 2000 - 1500 = 500. At the new price
  // of 900 the order's cost would fall below zero.
  expect((await move(3, true)).order.actual_cost).toBe(500);
  // One unit is left on the order, so two cannot be returned.
  await expect(move(2, true)).rejects.toMatchObject({ details: { field: 'quantity' } });
  const returned = await move(1, true);
  expect(returned.order.actual_cost).toBe(0);
  expect((await atelier.handOver([returned], [till.pay('cash', 10_000)])).sale.cost_total).toBe(0);
});

test('a service for an order costs its sale, and Inventory nothing', async () => {
  const lining = (await till.product({ cost_price: 500 })).id;
  const service = { product_type: 'service', track_stock: false, opening_stock: 0, cost_price: 300 } as const;
  const embroidery = (await till.product(service)).id;
  const ready = await atelier.readyOrder();
  for (const product_id of [lining, embroidery])
    await shop.call('atelier.issueMaterial', { order_id: ready.order.id, product_id, quantity: 2 });
  assertConsistent(shop.db);
  const collect = () => atelier.handOver([ready], [till.pay('cash', 10_000)]);
  const sold = await collect();
  // Two linings at 500 leave Inventory, and two embroideries at 300 are credited to 5200 instead.
  // Together they make the 1600 that the sale costs, so the three entries cancel out.
  const costs = { 1200: -1000, 5000: 1600, 5200: -600 };
  expect(till.posted()).toMatchObject(costs);
  await till.refund(sold, [1]);
  expect(till.posted()).toEqual({});
  // A second handover after the full refund must post the same costs again, neither missing nor
  // doubled.
  await collect();
  expect(till.posted()).toMatchObject(costs);
});

test('a deposit that was paid mostly by card is not called cash, and is given back as it came', async () => {
  const paid = await atelier.order({ payments: [till.pay('cash', 1000), till.pay('card', 4000)] });
  const { payments, deposit_payments } = await atelier.read(paid);
  // The deposit is one payment of 5000. No single method describes it, so its name is null, and
  // `deposit_payments` keeps the parts.
  expect(payments).toMatchObject([{ amount: 5000, method_name: null }]);
  expect(deposit_payments.map(({ method_name, amount }) => [method_name, amount])).toEqual([
    ['Cash', 1000],
    ['Card', 4000],
  ]);
});

type Cancellation = Omit<ChannelInput<'atelier.cancel'>, 'order_id' | 'reason'> & { method?: string };

/**
 * Pays an order of 10,000 in full and returns the function that cancels it, so a test can put
 * other steps between the two. `method` is a code and is turned into the id that the channel
 * expects.
 */
async function paidOrder() {
  const { order } = await atelier.order({ payments: [till.pay('cash', 10_000)] });
  return ({ method, ...how }: Cancellation, options = {}) => {
    const payment_method_id = method ? till.methodId(method) : null;
    return shop.call(
      'atelier.cancel',
      { ...how, payment_method_id, order_id: order.id, reason: 'Called off' },
      options,
    );
  };
}

// Each row gives the cancellation, the whole ledger after it with credits as negative amounts, and
// the store credit issued. Without `keep_amount` the shop keeps 3000 of the 10,000 and gives back
// 7000. A refund by card leaves the cash as it was and takes 1010 below zero. Asking to keep
// 12,000 keeps no more than the 10,000 that was paid.
test.each<[Cancellation, Record<string, number>, number]>([
  [{ refund_as: 'cash' }, { 1000: 3000, 4300: -3000 }, 0],
  [{ refund_as: 'cash', method: 'card' }, { 1000: 10_000, 1010: -7000, 4300: -3000 }, 0],
  [{ refund_as: 'cash', keep_amount: 12_000 }, { 1000: 10_000, 4300: -10_000 }, 0],
  [{ refund_as: 'store_credit' }, { 1000: 10_000, 2350: -7000, 4300: -3000 }, 7000],
])('a paid order cancelled as %j leaves the ledger at %j', async (how, ledger, credit) => {
  await (await paidOrder())(how);
  expect(till.ledger()).toEqual(ledger);
  expect([await till.expectedCash(), till.value('SELECT TOTAL(balance) FROM gift_cards')]).toEqual([
    ledger[1000],
    credit,
  ]);
});

test('a cancellation is not refunded by voucher, without a shift, or without a manager', async () => {
  const cancel = await paidOrder();
  const asClerk = await clerk();
  await shop.call('cash.closeShift', { actual_cash: 0 }, { as: 'manager' });
  // Taken after all the setup, so the comparison at the end proves that none of the refused
  // cancellations left a trace. The shift that was closed is the manager's; the clerk's is open,
  // so the clerk is refused for the missing permission.
  const before = till.dump();
  for (const kind of ['voucher', 'gift', 'credit']) {
    const method = till.value<string>('SELECT code FROM payment_methods WHERE kind = ?', kind);
    await expect(cancel({ refund_as: 'cash', method })).rejects.toMatchObject({ code: 'validation' });
  }
  await expect(cancel({ refund_as: 'cash', method: 'card' }, { as: 'manager' })).rejects.toMatchObject({
    code: 'no_shift',
  });
  await expect(cancel({ refund_as: 'none' }, asClerk)).rejects.toMatchObject({
    code: 'authorization_required',
  });
  expect(till.dump()).toEqual(before);
});

test('sample data takes a deposit and hands over without a shift', async () => {
  await shop.call('cash.closeShift', { actual_cash: 0 });
  const lines = [{ garment_type: 'Gown', unit_price: 10_000 }];
  const customer_id = await till.customer();
  // `createOrder` and `deliverOrder` are called directly here, with `without_shift` standing in
  // for the open shift that a payment otherwise needs.
  const { order } = createOrder(shop.ctx(), {
    customer_id,
    lines,
    payments: [till.pay('card', 4000)],
    without_shift: true,
  });
  await atelier.scan(order.order_no, 'ready');
  const delivered = deliverOrder(shop.ctx(), {
    order_id: order.id,
    payments: [till.pay('card', 5000)],
    without_shift: true,
  });
  expect(delivered.order.order).toMatchObject({ status: 'delivered', paid: 9000, balance_due: 1000 });
  // Both card payments, 4000 and 5000, end up in 1010 and the unpaid 1000 in 1100. Nothing of the
  // deposit remains in an account of its own after the handover.
  expect(till.ledger()).toEqual({ 1010: 9000, 1100: 1000, 4000: -10_000 });
});

test('clients pay with whoever is at the till, not only with the designer who took their order', async () => {
  const person = async (role: string) => (await personWithRole(shop, role)) as ShopPerson;
  const input = { customer_id: await till.customer(), lines: [{ garment_type: 'Gown', unit_price: 10_000 }] };
  const { order } = await shop.call('atelier.createOrder', input, { as: await person('creative_director') });
  for (const role of ['cashier', 'sales_rep']) {
    const as = await person(role);
    // Neither person took the order, and it is still the one open entry each of them sees at the
    // till.
    expect(await shop.call('tradeWork.open', {}, { as })).toMatchObject([{ ref: order.order_no }]);
  }
});

/*
 * Runs whole carts through a test shop to check how money paid ahead is counted when work is
 * collected, discounted, returned and reported. The tests share shop and till, which open sets, so
 * it has to run before any helper that reads them. The usual path is a deposit through
 * takeDeposit, the balance through linesOf, a sale, and then refunds, with the drawer, the held
 * deposits and the ledger compared in between. Amounts are in hundredths, so 6000 is a price of
 * 60.00.
 */
import { afterEach, describe, expect, test } from 'vitest';
import { atelierOf } from '../../testing/atelier.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { hire } from '../../testing/hr.ts';
import { openShop, type Shop, type ShopOptions } from '../../testing/shop.ts';
import { type Line, type Till, tillOf } from '../../testing/till.ts';
import { today } from '../../testing/today.ts';
import { TRADE_CASES } from '../../testing/trades/index.ts';
import { collectEvents } from '../cycle/collectEvents.ts';

/** Trade work that was partly paid before, in one cart with other work and with goods. */

let shop: Shop;
let till: Till;

async function open(options: ShopOptions = {}): Promise<void> {
  shop = openShop(options);
  till = tillOf(shop);
  await till.openShifts(['owner']);
}
afterEach(() => {
  // The books are checked after each test, which has to happen while the database is still open.
  assertConsistent(shop.db);
  shop.close();
});

const cash = (amount: number) => till.pay('cash', amount);
const drawer = () => till.expectedCash();
/**
 * Deposits held for customers, from ledger account 2200, which is negative while money is held.
 * Subtracting from 0 gives a plain 0 for an empty account; a unary minus would give -0, which
 * toEqual tells apart from 0.
 */
const held = () => 0 - (till.ledger()[2200] ?? 0);

type Work = { kind: (typeof TRADE_CASES)[number]['kind']; id: number };
/**
 * With an amount this bills a deposit of that size; without one, or with 0, it bills the balance.
 */
const bill = (work: Work, amount?: number) =>
  shop.call('tradeWork.bill', { ...work, part: amount ? 'deposit' : 'balance', amount });
const linesOf = async (work: Work) => (await bill(work)).lines as Line[];

/**
 * Pays part of the work in cash, so the drawer rises by the same amount. The check on kind narrows
 * the result to one that carries a deposit, whose id is needed to void it later.
 */
async function takeDeposit(work: Work, amount: number): Promise<number> {
  const { lines } = await bill(work, amount);
  const result = await shop.call('sales.checkout', { lines: lines as Line[], payments: [cash(amount)] });
  if (result.kind !== 'deposit') throw new Error('The deposit became a sale');
  return result.deposit.id;
}

describe.each(TRADE_CASES.filter(({ deposits }) => deposits))('$kind', (trade) => {
  const { kind, total } = trade;
  // Rounded down, so that an odd total still gives a whole amount.
  const deposit = Math.floor(total / 2);

  test('sold beside a lamp leaves the lamp its price, its tax and its refund', async () => {
    await open(trade.shop);
    const rate = (await shop.call('settings.saveTaxRate', { name: 'VAT', rate: 15 })).find(
      ({ name }) => name === 'VAT',
    );
    const lamp = await till.product({ selling_price: 10_000, tax_rate_id: rate!.id });
    const customer_id = await till.customer();
    const work = { kind, id: await trade.create(shop, customer_id) };
    const other = { kind, id: await trade.create(shop, customer_id) };
    await takeDeposit(work, deposit);

    const lines = [...(await linesOf(work)), ...(await linesOf(other)), till.line(lamp)];
    // Two works at full price and the lamp at 10,000 plus 15% tax, which is 11,500, less what was
    // already paid for the first work.
    const due = 2 * total + 11_500 - deposit;
    const sold = await till.sell(lines, [till.pay('card', due)]);
    expect(sold.sale).toMatchObject({ total: due + deposit, tax_total: 1500, balance_due: 0 });
    expect(sold.items.at(-1)).toMatchObject({ discount_amount: 0, line_total: 11_500 });
    // The card payment doesn't touch the drawer, so only the cash deposit lies in it, and nothing
    // is held any more once the work is collected.
    expect([held(), await drawer()]).toEqual([0, deposit]);
    const { paid_ahead } = await shop.call('sales.get', { id: sold.sale.id });
    expect(paid_ahead).toMatchObject([{ method_code: 'cash', amount: deposit }]);

    // Quantities to return, in the order of the sold items: the full quantity for lines of the
    // given work and 0 for the others. Goods have no source_id, so null picks the lamp.
    const returned = (of: Work | null) =>
      sold.items.map(({ source_id, quantity }) => (source_id === (of?.id ?? null) ? quantity : 0));
    await till.refund(sold, returned(null), { refund_method_id: till.methodId('card') });
    expect(till.value('SELECT payout FROM sale_returns ORDER BY id DESC')).toBe(11_500);
    await till.refund(sold, returned(other), { refund_method_id: till.methodId('card') });
    expect(till.value('SELECT payout FROM sale_returns ORDER BY id DESC')).toBe(total);
    // The other work had no deposit, so its return leaves nothing held and its full price is due
    // again. The first work is still collected and can't be billed.
    expect([(await bill(other)).due, held()]).toEqual([total, 0]);
    await expect(bill(work)).rejects.toThrow();
  });
});

describe('a returned part of the work', () => {
  /** A gown at 60.00 and a cape at 40.00. */
  async function collected(deposit: number) {
    await open({ type: 'fashion_design' });
    const lines = [
      { garment_type: 'Gown', unit_price: 6000 },
      { garment_type: 'Cape', unit_price: 4000 },
    ];
    const { order } = await atelierOf(shop).readyOrder({ lines });
    const work = { kind: 'atelier_order', id: order.id } as const;
    const receipt = await takeDeposit(work, deposit);
    // A deposit of the full 10,000 leaves nothing to pay, so that sale is made without any
    // payment.
    const sold = await till.sell(await linesOf(work), deposit < 10_000 ? [cash(10_000 - deposit)] : []);
    return { work, receipt, sold };
  }

  test.each([
    { deposit: 5000, payouts: [4000, 1000], left: 5000 },
    { deposit: 10_000, payouts: [4000, 0], left: 6000 },
    { deposit: 7000, payouts: [4000, 0], left: 6000 },
  ])(
    'pays what it was worth, and the rest leaves the deposit: $deposit',
    async ({ deposit, payouts, left }) => {
      // With a deposit of 7000, another 3000 is paid at collection. The cape pays out its 4000 and
      // leaves 6000 in the sale; that is less than the deposit, so the gown pays out nothing and
      // 6000 is held again. With a deposit of 5000, the same 6000 splits into 5000 held and 1000
      // paid out.
      const { work, receipt, sold } = await collected(deposit);
      await till.refund(sold, [0, 1]);
      await till.refund(sold, [1, 0]);
      expect(shop.db.prepare('SELECT payout FROM sale_returns ORDER BY id').all()).toEqual(
        payouts.map((payout) => ({ payout })),
      );
      expect([await bill(work), held(), await drawer()]).toMatchObject([
        { deposit_credit: left, due: 10_000 - left },
        left,
        left,
      ]);

      // The restored deposit counts at a second collection as it did at the first, and returning
      // everything at once pays out just the cash added here.
      const again = await till.sell(await linesOf(work), [cash(10_000 - left)]);
      await till.refund(again, [1, 1]);
      expect([held(), await drawer()]).toEqual([left, left]);

      const approval = { reason: 'Called off', authorized_by: till.personId('owner') };
      // Voiding the first receipt gives back what is still held, so the work owes its full price
      // and neither the ledger nor the drawer keeps anything.
      await shop.call('deposits.void', { id: receipt, ...approval });
      expect([(await bill(work)).due, till.ledger(), await drawer()]).toEqual([10_000, {}, 0]);
    },
  );

  test('counts as one payment in the reports, also once its deposit is held again', async () => {
    const { sold } = await collected(5000);
    await till.refund(sold, [1, 1]);
    const day = { from: today(), to: today() };
    expect((await shop.call('reports.run', { key: 'sales_list', params: day })).rows).toMatchObject([
      { methods: 'Paid as deposit, Cash' },
    ]);
    // The 5000 taken from the deposit went back to it, so that method nets to 0 but still counts
    // as one payment.
    const { rows } = await shop.call('reports.run', { key: 'sales_by_payment', params: day });
    expect(rows).toMatchObject([
      { method: 'Cash', count: 1, amount: 5000 },
      { method: 'Paid as deposit', count: 1, amount: 0 },
    ]);
  });

  test('first lowers what the sale still owes', async () => {
    await open({ type: 'fashion_design' });
    const lines = [4000, 6000].map((unit_price) => ({ garment_type: 'Gown', unit_price }));
    const { order } = await atelierOf(shop).readyOrder({ lines });
    const work = { kind: 'atelier_order', id: order.id } as const;
    await takeDeposit(work, 5000);
    const authorized_by = till.personId('owner');
    // The 5000 that the deposit doesn't cover goes on the customer's account, so no more cash
    // enters the drawer.
    const sold = await till.sell(await linesOf(work), [till.pay('credit', 5000)], { authorized_by });
    const owed = () => till.value('SELECT account_balance FROM customers WHERE id = ?', order.customer_id);
    // The gown at 4000 only brings the debt down from 5000 to 1000.
    await till.refund(sold, [1, 0]);
    expect([owed(), await drawer()]).toEqual([1000, 5000]);
    // Of these 6000, 1000 clears the rest of the debt and 5000 becomes a held deposit again; no
    // cash leaves the drawer.
    await till.refund(sold, [0, 1]);
    expect([owed(), await drawer(), held()]).toEqual([0, 5000, 5000]);
  });
});

describe('what was paid in advance can be collected', () => {
  const halfPrice = () =>
    shop.call('promotions.save', { name: 'Half price', kind: 'percentage', value: 50, is_active: true });

  test('and a promotion takes off at most what is still to pay', async () => {
    await open({ type: 'fashion_design', modules: ['promotions'] });
    const preorder = TRADE_CASES.find(({ kind }) => kind === 'preorder')!;
    const work = { kind: preorder.kind, id: await preorder.create(shop, await till.customer()) };
    await takeDeposit(work, 8000);
    await halfPrice();
    const rice = await till.product({ selling_price: 1000 });
    // Half off the rice is 500. Half off the work would be more than the 1000 still open on it, so
    // just that 1000 comes off: 1500 in all, with 500 left to pay.
    const { sale } = await till.sell([...(await linesOf(work)), till.line(rice)], [till.pay('card', 500)]);
    expect(sale).toMatchObject({ total: 8500, discount_total: 1500 });
  });

  test('also on a lay-by, by card', async () => {
    await open({ modules: ['promotions', 'layby'] });
    const customer_id = await till.customer();
    const rice = await till.product({ selling_price: 1000 });
    const cart = { lines: [till.line(rice, 2)], total: 2000, customer_id };
    const payment_method_id = till.methodId('card');
    const { id } = await shop.call('layby.create', { ...cart, deposit: 1500, payment_method_id });
    await halfPrice();
    // Half of 2000 would be 1000, less than the 1500 already paid. The discount stops at 500, so
    // the sale needs no payment and owes no change.
    const { sale } = await till.sell(cart.lines, [], { held_sale_id: id });
    expect(sale).toMatchObject({ total: 1500, discount_total: 500, paid_total: 1500, change_due: 0 });
    const { paid_ahead } = await shop.call('sales.get', { id: sale.id });
    expect(paid_ahead).toMatchObject([{ method_code: 'card', amount: 1500 }]);
  });
});

test('a collected job and redeemed points are worth their price in every figure, and are nobody’s discount', async () => {
  await open({ type: 'repair', modules: ['loyalty', 'project_management', 'crm'] });
  await shop.call('settings.update', {
    loyalty: { enabled: true, points_per_currency_unit: 1, redemption_value: 10 },
    notifications: { whatsapp: { enabled: true, numbers: ['+2348000000'] } },
  });
  const customer_id = await till.customer();
  const pointsOf = () => till.value('SELECT loyalty_points FROM customers WHERE id = ?', customer_id);
  const repair = TRADE_CASES.find(({ kind }) => kind === 'repair_job')!;
  const work = { kind: repair.kind, id: await repair.create(shop, customer_id) };
  await collectEvents(shop.app, new Date());
  await takeDeposit(work, 4000);
  const { sale } = await till.sell(await linesOf(work), [cash(1000)]);
  // One point for each 100 of the full 5000, although 4000 of it was paid earlier as a deposit.
  expect(pointsOf()).toBe(50);
  const rice = await till.product({ selling_price: 1000, cost_price: 600 });
  // 50 points at 10 each cover 500 of the price, and cash covers the other 500.
  await till.sell([till.line(rice)], [cash(500)], { customer_id, redeem_points: 50 });

  await collectEvents(shop.app, new Date());
  const warnings = `SELECT COUNT(*) FROM notification_outbox WHERE subject LIKE 'Large discount%'`;
  expect(till.value(warnings)).toBe(0);
  const { report } = await shop.call('cash.currentShift');
  expect(report).toMatchObject({ sales: { total: 5500, discounts: 0 }, givenAway: [] });
  expect(await shop.call('dashboard.summary', {})).toMatchObject({ sales: 5500, discounts: 0 });
  // The work counts at its full 5000, while the rice brings in only the 500 left after the points,
  // against its cost of 600.
  expect((await shop.call('sales.summary', {})).profit).toBe(5000 - 2 * 600 + 500 - 600);

  const project = await shop.call('projects.save', { name: 'Office phones' });
  await shop.call('projects.link', { project_id: project.id, kind: 'sale', record_id: sale.id });
  expect(await shop.call('projects.financials', { project_id: project.id })).toMatchObject({ revenue: 5000 });
  // The two sales add up to exactly 5500, so the customer belongs to this segment only if both
  // count in full.
  await shop.call('crm.saveSegment', { name: 'Big spenders', rules: { min_spend: 5500 } });
  expect((await shop.call('crm.segments'))[0]).toMatchObject({ members: 1 });
});

test('commission goes by the value of the work, and for a dress to its representative alone', async () => {
  await open({ type: 'fashion_design', modules: ['hr_payroll'] });
  const seller = { pay_model: 'commission', commission_rate: 10, start_date: '2025-01-01' } as const;
  const [owner, manager] = [till.personId('owner'), till.personId('manager')];
  for (const user_id of [owner, manager]) await hire(shop, { ...seller, user_id });
  // The manager represents this dress, while the sale below is rung up on the owner's shift.
  const dress = await atelierOf(shop).readyOrder({ sales_rep_id: manager });
  const preorder = TRADE_CASES.find(({ kind }) => kind === 'preorder')!;
  const works: Work[] = [
    { kind: 'atelier_order', id: dress.order.id },
    { kind: 'preorder', id: await preorder.create(shop, await till.customer()) },
  ];
  for (const work of works) await takeDeposit(work, 8000);
  const lines = (await Promise.all(works.map(linesOf))).flat();
  // The open 2000 of the dress, the open 1000 of the preorder and 1000 for the goods.
  await till.sell([...lines, till.line(await till.product())], [cash(2000 + 1000 + 1000)]);
  const day = today();
  const pay = await shop.call('payroll.preview', { from: day, to: day });
  // The dress is worth 10,000 and earns the manager 1000 at 10%, though just 2000 was paid at
  // collection. The owner earns 10% of the preorder and the goods, and nothing on the dress.
  expect(new Map(pay.map(({ user_id, commission }) => [user_id, commission]))).toEqual(
    new Map([
      [owner, (preorder.total + 1000) / 10],
      [manager, 1000],
    ]),
  );
});

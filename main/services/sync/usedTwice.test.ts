/*
 * Lets two synced shops do the same thing before either hears of the other, and checks that people
 * get a single notice of it. Each case gives the expected title, what is set up on the first shop
 * and shared, and what each shop then does by itself.
 */
import { expect, it } from 'vitest';
import { hire } from '../../testing/hr.ts';
import type { Shop } from '../../testing/shop.ts';
import { openSyncedShops } from '../../testing/syncedShops.ts';
import { tillOf } from '../../testing/till.ts';

const CODE = 'GC-1234-5678';
const BARCODE = '5901234123457';
const MONTH = { from: '2026-11-01', to: '2026-11-30' };

type Act = (shop: Shop) => Promise<unknown>;

const sellToCard = async (shop: Shop, price: number) => {
  const till = tillOf(shop);
  const goods = await till.product({ selling_price: price });
  return till.sell([till.line(goods)], [till.pay('gift_card', price, { reference: CODE })]);
};

/**
 * Finds the customer by name, since each shop has its own id for her. The 3000 is the $30.00 in
 * the title.
 */
const payDebt: Act = (shop) => {
  const till = tillOf(shop);
  const customer_id = till.value<number>(`SELECT id FROM customers WHERE name = 'Mrs Eze'`);
  const payment_method_id = till.methodId('transfer');
  return shop.call('customers.receivePayment', { customer_id, amount: 3000, payment_method_id });
};

const payWages: Act = async (shop) => {
  const { run } = await shop.call('payroll.create', MONTH);
  return shop.call('payroll.post', { id: run.id, paid_from: 'bank' });
};

// The card case adds up like this: 5000 is issued, 3000 and 3500 are taken, and the 1500 too much
// is the $15.00 in the title.
it.each<[what: string, title: RegExp, before: Act, here: Act, there: Act]>([
  [
    'a gift card that two tills took',
    /^Gift card …5678 was overspent by \$15.00$/,
    (shop) => shop.call('giftcards.issue', { code: CODE, amount: 5000, paid: 'bank' }),
    (shop) => sellToCard(shop, 3000),
    (shop) => sellToCard(shop, 3500),
  ],
  [
    'a transfer that two computers recorded',
    /^A payment of \$30.00 by Mrs Eze was recorded on two computers$/,
    async (shop) => {
      const till = tillOf(shop);
      const customer_id = await till.customer({ name: 'Mrs Eze', credit_limit: 10_000 });
      // Sold without a payment, so 7000 is owed and both payments of 3000 fit into the debt.
      return till.sell([till.line(await till.product({ selling_price: 7000 }))], [], { customer_id });
    },
    payDebt,
    payDebt,
  ],
  [
    'wages that two computers paid',
    /^PAY-00001 and PAY-00001-.+ pay the same days$/,
    (shop) => hire(shop, { start_date: '2026-01-01', monthly_salary: 100_000 }),
    payWages,
    payWages,
  ],
  [
    'goods that two computers added under different names',
    /^Blue pen and Pen, blue have the same barcode$/,
    async () => {},
    (shop) => tillOf(shop).product({ name: 'Blue pen', barcode: BARCODE }),
    (shop) => tillOf(shop).product({ name: 'Pen, blue', barcode: BARCODE }),
  ],
])('people are told once of %s', async (_, title, before, here, there) => {
  const business = await openSyncedShops(2, { modules: ['hr_payroll'] });
  try {
    const [first, second] = business.shops as [Shop, Shop];
    for (const shop of business.shops) await tillOf(shop).openShifts(['owner']);
    await before(first);
    await business.settle();
    await here(first);
    // No sync comes between the two acts, or the second shop would already know of the first.
    await there(second);
    await business.settle();
    // A further round, in which a notice could arrive late or be made again.
    await business.settle();
    // Where the later one was recorded, if not everywhere.
    const { rows } = await second.call('notifications.list');
    // Exactly one: none means nobody was told, two that the shops each told of it.
    expect(rows.filter((notice) => title.test(notice.title))).toHaveLength(1);
  } finally {
    await business.close();
  }
});

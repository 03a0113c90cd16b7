/*
 * Two computers that worked apart each take back the same sale, by a return or a void, and the
 * tests compare stock, credit, deposits and tax with what a single taking back would leave. A
 * fresh pair opens before each test. The helper sell rings up at the first till, lets the
 * computers settle and keeps each one's own copy of the sale in sold, so it has to run before
 * takeBack or voidIt, which act on the copy of the computer they are given. Nothing settles
 * between the two acts, so neither computer knows of the other's. The result is then read through
 * apart.afterSync.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { billedLines, type Checkout, type Line, type Till, tillOf } from '../../testing/till.ts';
import { repairCase } from '../../testing/trades/repair.ts';
import { openTwoComputers, type TwoComputers } from '../../testing/twoComputers.ts';
import { updateSettings } from '../settings/settings.ts';
import { soldByPerson } from '../staff/commissions.ts';
import type { CheckoutResult } from './records.ts';

/** What came back on each of two computers that worked apart. */

let apart: TwoComputers;
/**
 * The index is that of apart.tills and apart.computers. A refund on computer 1 needs sold[1],
 * since its sale and item ids come from that computer's database.
 */
let sold: [CheckoutResult, CheckoutResult];
beforeEach(async () => {
  apart = await openTwoComputers();
});
afterEach(() => apart.business.close());

/**
 * The default payment is worked out at the call, when apart is already set, and pays the whole sum
 * in cash: 3 units at 1000 give 3000. Pass an empty list to leave the sum on account.
 */
async function sell(
  lines: Line[],
  payments = [apart.tills[0].pay('cash', totalOf(lines))],
  more: Partial<Checkout> = {},
) {
  const { tills, computers, business } = apart;
  await tills[0].sell(lines, payments, more);
  await business.settle();
  // The newest sale is taken by its highest id on each computer, so no other sale may be rung up
  // between the checkout and this read. A deposit has to be billed and paid before.
  const [here, there] = computers.map((shop, index) =>
    shop.call('sales.get', { id: apart.tills[index]!.value<number>('SELECT MAX(id) FROM sales') }),
  );
  sold = [(await here) as unknown as CheckoutResult, (await there) as unknown as CheckoutResult];
}

/**
 * Tax on top and discounts are left out, so a test with exclusive tax has to pass its own payment.
 */
const totalOf = (lines: Line[]) =>
  lines.reduce((sum, { quantity, unit_price }) => sum + quantity * unit_price, 0);

/**
 * The first call says what comes back and the second says where, so that a table of cases can hold
 * it beside voidIt. The quantity applies to the first line of the sale.
 */
const takeBack =
  (quantity: number, { restock = true, method = 'cash' } = {}) =>
  (on: 0 | 1) =>
    apart.tills[on].refund(sold[on], [quantity], {
      restock,
      refund_method_id: apart.tills[on].methodId(method),
    });
const voidIt = (on: 0 | 1) => apart.tills[on].voidSale(sold[on].sale.id);

/** 10 of each goods, and how many units of the first line are sold. */
const GOODS: { [name: string]: (till: Till) => Promise<Line> } = {
  'bottles of two batches': async (till) => {
    // The opening stock is 0 because the ten bottles come from the batches below, 2 and 8. The id
    // is split off under the name that saveBatch takes, and put back for the line.
    const { id: product_id, ...milk } = await till.product({ track_batches: true, opening_stock: 0 });
    const [shop] = apart.computers;
    const batch = { product_id, warehouse_id: shop.warehouseId };
    await shop.call('products.saveBatch', { ...batch, batch_no: 'OLD', quantity: 2 });
    await shop.call('products.saveBatch', { ...batch, batch_no: 'NEW', quantity: 8 });
    // Three are more than OLD holds, so a sale that empties OLD first also takes one from NEW, and
    // the way back has to find both batches.
    return till.line({ id: product_id, ...milk }, 3);
  },
  'sets of a pot and two cups': async (till) => {
    // The pot is created before the cup, so its id is lower and it comes first in the stock list.
    // One lost set therefore reads [9,8]: one pot and two cups less.
    const [pot, cup] = [await till.product(), await till.product()];
    const bundle_items = [
      { component_product_id: pot.id, quantity: 1 },
      { component_product_id: cup.id, quantity: 2 },
    ];
    return till.line(await till.product({ product_type: 'bundle', bundle_items }), 3);
  },
  'coffees with a biscuit as an option': async (till) => {
    const [coffee, biscuit] = [await till.product(), await till.product()];
    // The option is free, so a coffee still costs what totalOf reckons. The line names the option
    // by name and price, while the biscuit that it uses up is stored with the group.
    const option = { name: 'Biscuit', price: 0 };
    const uses = { ingredient_product_id: biscuit.id, ingredient_quantity: 1 };
    const group = { name: 'Extras', options: [{ ...option, ...uses }], product_ids: [coffee.id] };
    await apart.computers[0].call('restaurant.saveModifierGroup', group);
    return till.line(coffee, 3, { modifiers: [option] });
  },
};

/**
 * The casts give whole numbers without a decimal point, and the order makes the text comparable.
 * Batches sort by name, so NEW stands before OLD and a full shelf reads [8,2].
 */
const STOCK = `SELECT (SELECT json_group_array(CAST(quantity AS INT) ORDER BY product_id) FROM inventory_levels) AS stock,
  (SELECT json_group_array(CAST(quantity AS INT) ORDER BY batch_no) FROM product_batches) AS batches`;

test.each([
  {
    goods: 'bottles of two batches',
    whole: { stock: '[10]', batches: '[8,2]' },
    less: { stock: '[9]', batches: '[8,1]' },
  },
  {
    goods: 'sets of a pot and two cups',
    whole: { stock: '[10,10]', batches: '[]' },
    less: { stock: '[9,8]', batches: '[]' },
  },
  {
    goods: 'coffees with a biscuit as an option',
    whole: { stock: '[10,10]', batches: '[]' },
    less: { stock: '[9,9]', batches: '[]' },
  },
])(
  '$goods are on the shelf once, though each of two computers took them back',
  async ({ goods, whole, less }) => {
    // The same goods serve all three rounds, so the rounds that leave the shelf whole come first
    // and the one that loses a unit comes last.
    const line = await GOODS[goods]!(apart.tills[0]);
    // In the first round 3 of 10 are sold, one comes back here and three there. Plain addition
    // gives 7 + 1 + 3 = 11, but only ten exist.
    const cases = [
      [takeBack(1), voidIt, whole],
      [takeBack(3), takeBack(3), whole],
      // Of a damaged one, only the loss is left.
      [takeBack(1, { restock: false }), voidIt, less],
    ] as const;
    for (const [here, there, expected] of cases) {
      await sell([line]);
      await here(0);
      await there(1);
      expect(await apart.afterSync(STOCK)).toEqual(expected);
    }
  },
);

// The first computer knows of 10 - 3 + 1 = 8 and counts 9 before it hears of the void. After the
// sync the counted 9 stands: the three of the void are not put on top of it.
test('goods that came back twice are as many as were counted since', async () => {
  const [shop] = apart.computers;
  const tea = await apart.tills[0].product();
  await sell([apart.tills[0].line(tea, 3)]);
  await voidIt(1);
  await takeBack(1)(0);
  const { id: count_id } = await shop.call('inventory.startCount', {
    ...{ kind: 'cycle', warehouse_id: shop.warehouseId, product_ids: [tea.id] },
  });
  // The count was started for the tea alone, so the table holds one row and needs no condition.
  const id = apart.tills[0].value<number>('SELECT id FROM stock_count_items');
  await shop.call('inventory.saveCountItems', { count_id, items: [{ id, counted_quantity: 9 }] });
  await shop.call('inventory.completeCount', { id: count_id });
  expect(await apart.afterSync(STOCK)).toMatchObject({ stock: '[9]' });
});

/**
 * Leaving out the walk-in customer leaves the one that the test created. TOTAL gives 0 where no
 * gift card exists, while SUM would give null.
 */
const CREDIT = `SELECT account_balance AS owed, loyalty_points AS points, (SELECT TOTAL(balance) FROM gift_cards) AS card
  FROM customers WHERE is_walk_in = 0`;

// Three ways to pay times two second acts make six cases. A negative balance is credit of the
// customer: two returns of a cash sale onto the account leave -3000, not -6000.
test.each(
  [
    { paid: 'on account', method: 'cash', card: 0, owed: { returned: 0, voided: 0 } },
    // Who paid in cash has one credit for it, or the cash of the void.
    { paid: 'cash', method: 'credit', card: 0, owed: { returned: -3000, voided: 0 } },
    { paid: 'gift_card', method: 'gift_card', card: 5000, owed: { returned: 0, voided: 0 } },
  ].flatMap((one) => (['returned', 'voided'] as const).map((second) => ({ ...one, second }))),
)('a sale paid by "$paid" is credited once when it was returned here and $second there', async (one) => {
  const [till] = apart.tills;
  // Both computers take the sale back, so points are switched on at each of them.
  for (const shop of apart.computers) updateSettings(shop.ctx(), { loyalty: { enabled: true } });
  const customer_id = await till.customer();
  const gift = { points: 1000, note: 'Birthday' };
  await apart.computers[0].call('customers.adjustPoints', { customer_id, ...gift });
  const reference = 'CARD-0001';
  if (one.card) await apart.computers[0].call('giftcards.issue', { amount: one.card, code: reference });
  // Four units cost 4000 and 1000 points pay 1000 of it, so 3000 remain for the cash or the card.
  // On account nothing is paid and the 3000 are owed.
  const payments = one.paid === 'on account' ? [] : [till.pay(one.paid, 3000, { reference })];
  await sell([till.line(await till.product(), 4)], payments, { customer_id, redeem_points: 1000 });
  // The case itself serves as the options: takeBack reads its method, ignores the other fields and
  // restocks by default.
  await takeBack(4, one)(0);
  await (one.second === 'voided' ? voidIt(1) : takeBack(4, one)(1));
  expect(await apart.afterSync(CREDIT)).toEqual({ owed: one.owed[one.second], points: 1000, card: one.card });
});

// The sale is 2 x 1000 + 500 = 2500 on account. Each return takes off 2000, and counting both
// would leave a credit of 1500 instead of the 500 still owed for the second line.
test('what is left of a sale after two returns of the same goods is owed, so returning it pays nothing out', async () => {
  const [till, there] = apart.tills;
  const lines = [till.line(await till.product(), 2), till.line(await till.product({ selling_price: 500 }))];
  await sell(lines, [], { customer_id: await till.customer() });
  await takeBack(2)(0);
  await takeBack(2)(1);
  const sale = 'SELECT balance_due, account_balance FROM sales s JOIN customers c ON c.id = s.customer_id';
  expect(await apart.afterSync(sale)).toEqual({ balance_due: 500, account_balance: 500 });
  // Cash is named as the way to pay back, yet the 500 cancel the debt first, so the drawer stays
  // at 0.
  await there.refund(sold[1], [0, 1], { refund_method_id: there.methodId('cash') });
  expect(await apart.afterSync(sale)).toEqual({ balance_due: 0, account_balance: 0 });
  expect(await there.expectedCash()).toBe(0);
});

test.each(['returned', 'voided'])(
  'work that was handed over on account is taken off it once when it was returned here and %s there',
  async (second) => {
    const [shop] = apart.computers;
    const [till] = apart.tills;
    const id = await repairCase.create(shop, await till.customer());
    const work = { kind: 'repair_job', id } as const;
    const deposit = await shop.call('tradeWork.bill', { ...work, part: 'deposit', amount: 1000 });
    // The deposit is a sale of its own and comes before the balance, because sell picks up the
    // newest sale.
    await shop.call('sales.checkout', { lines: billedLines(deposit), payments: [till.pay('cash', 1000)] });
    await sell(billedLines(await shop.call('tradeWork.bill', { ...work, part: 'balance' })), []);
    // The quantities come from that computer's copy, so every line of the bill goes back, whatever
    // the work consists of.
    const takeAll = (on: 0 | 1) =>
      apart.tills[on].refund(
        sold[on],
        sold[on].items.map(({ quantity }) => quantity),
      );
    await takeAll(0);
    await (second === 'voided' ? voidIt(1) : takeAll(1));
    expect(await apart.afterSync(CREDIT)).toMatchObject({ owed: 0 });
  },
);

test.each(['returned', 'voided'])(
  'work that opens again holds what is left of its deposit when a part was paid back here and all %s there',
  async (second) => {
    const [shop] = apart.computers;
    const [till] = apart.tills;
    const id = await repairCase.create(shop, await till.customer());
    const work = { kind: 'repair_job', id } as const;
    const deposit = await shop.call('tradeWork.bill', { ...work, part: 'deposit', amount: 4500 });
    await shop.call('sales.checkout', { lines: billedLines(deposit), payments: [till.pay('cash', 4500)] });
    await sell(billedLines(await shop.call('tradeWork.bill', { ...work, part: 'balance' })), []);
    // Labour for 3000: 500 was still owed, and 2500 came out of the deposit.
    await takeBack(1)(0);
    // The copy dates from before the return, so all lines go back in full, the labour for a second
    // time.
    const all = sold[1].items.map(({ quantity }) => quantity);
    await (second === 'voided' ? voidIt(1) : apart.tills[1].refund(sold[1], all));
    // The deposit kept on the job and the sum of the journal lines posted as 2200 are read side by
    // side, because both have to fall by the same amount.
    const held = `SELECT deposit, (SELECT SUM(credit - debit) FROM journal_lines WHERE posted_as = '2200') AS posted,
      (SELECT account_balance FROM customers WHERE is_walk_in = 0) AS owed FROM repair_jobs`;
    // Of the 4500 paid in advance, 2500 were paid out with the labour, so 2000 are left to the
    // opened job.
    expect(await apart.afterSync(held)).toEqual({ deposit: 2000, posted: 2000, owed: 0 });
  },
);

test.each(['returned', 'voided'])(
  'tax, sales and commission are taken back once when goods were returned here and %s there',
  async (second) => {
    const [till] = apart.tills;
    const tea = await till.product();
    const taxed = { tax_rate: 10, tax_inclusive: true };
    await sell([till.line(tea, 2, taxed)]);
    await takeBack(2)(0);
    await (second === 'voided' ? voidIt(1) : takeBack(2)(1));
    // This one sale stands. Its 1000 include 1000 x 10 / 110 = 91 of tax, which leaves 909 for the
    // seller, so any remainder of the doubled return would show in the sums below.
    await sell([till.line(tea, 1, taxed)]);
    const owed = `SELECT SUM(credit - debit) AS tax FROM journal_lines WHERE posted_as = '2100'`;
    expect(await apart.afterSync(owed)).toEqual({ tax: 91 });
    for (const shop of apart.computers) {
      const { totals } = await shop.call('reports.run', { key: 'tax_summary' });
      expect(totals).toMatchObject({ tax_due: 91 });
      const [seller] = soldByPerson(shop.ctx(), { from: '2000-01-01', to: '2999-12-31' });
      expect(seller!.sold - seller!.refunded).toBe(909);
    }
  },
);

// January takes 200 of tax for two units. A return gives back 100 in its month and a later void
// the other 100. Where the void comes first it gives back all 200, and the return in March adds
// nothing.
test.each([
  { returned: '2026-01-20', voided: '2026-02-03', tax: [100, -100, 0] },
  { returned: '2026-02-03', voided: '2026-03-03', tax: [200, -100, -100] },
  { returned: '2026-02-03', voided: '2026-02-10', tax: [200, -200, 0] },
  { returned: '2026-03-03', voided: '2026-02-03', tax: [200, -200, 0] },
])(
  'the tax of a month is that of the ledger, though goods came back here on $returned and the sale was voided there on $voided',
  async ({ returned, voided, tax }) => {
    // Noon in UTC keeps the calendar day the same in time zones up to nearly twelve hours away.
    const at = (day: string) => vi.setSystemTime(new Date(`${day}T12:00:00Z`));
    // Only the date is faked. Real timers go on running, so asynchronous work that waits for one
    // doesn't hang.
    vi.useFakeTimers({ toFake: ['Date'] });
    onTestFinished(() => void vi.useRealTimers());
    at('2026-01-10');
    const [till] = apart.tills;
    const line = till.line(await till.product(), 2, { tax_rate: 10, tax_inclusive: false });
    await sell([line], [till.pay('cash', 2200)]);
    const acts = [
      [returned, () => takeBack(1)(0)],
      [voided, () => voidIt(1)],
    ] as const;
    // The acts run by date, so the clock moves forward in the last case too, where the void
    // precedes the return. Dates written this way sort correctly as text.
    for (const [day, act] of acts.toSorted(([a], [b]) => a.localeCompare(b))) {
      at(day);
      await act();
    }
    await apart.business.settle();
    const year = { from: '2026-01-01', to: '2026-12-31' };
    for (const shop of apart.computers) {
      const { rows } = await shop.call('reports.run', { key: 'tax_periods', params: year });
      const months = ['2026-01', '2026-02', '2026-03'];
      // This is the ledger's side of the comparison: credits less debits of the entries dated in
      // the month. The reports below have to give the same figures.
      const posted = (month: string) =>
        tillOf(shop).value<number>(
          `SELECT TOTAL(l.credit - l.debit) FROM journal_lines l JOIN journal_entries e ON e.id = l.entry_id
           WHERE l.posted_as = '2100' AND e.entry_date LIKE ? || '%'`,
          month,
        );
      expect(months.map(posted)).toEqual(tax);
      expect(months.map((month) => rows.find((row) => row.month === month)?.tax_due ?? 0)).toEqual(tax);
      for (const [index, month] of months.entries()) {
        // Ending on the 28th is enough, since no act of the cases falls later in its month.
        const params = { from: `${month}-01`, to: `${month}-28` };
        const { totals } = await shop.call('reports.run', { key: 'tax_summary', params });
        expect(totals!.tax_due ?? 0).toEqual(tax[index]);
      }
    }
  },
);

// The customer paid 1500 as a deposit and 1500 on collecting. One returned unit paid out 1000,
// which leaves 500 of the deposit. Three paid out 3000, more than the deposit, so nothing is left.
test.each([
  { back: 3, left: 0 },
  { back: 1, left: 500 },
])('a voided lay-by is open without what $back returned units have paid out elsewhere', async (one) => {
  const [till] = apart.tills;
  const [shop] = apart.computers;
  const customer_id = await till.customer();
  const lines = [till.line(await till.product(), 3)];
  const deposit = { deposit: 1500, payment_method_id: till.methodId('cash') };
  const { id: held_sale_id } = await shop.call('layby.create', {
    lines,
    customer_id,
    total: 3000,
    ...deposit,
  });
  await sell(lines, [till.pay('cash', 1500)], { customer_id, held_sale_id });
  await takeBack(one.back)(1);
  await voidIt(0);
  // The query is there for the sync that comes with it, and its result is dropped.
  await apart.afterSync('SELECT status FROM sales');
  const open = await shop.call('sales.heldList');
  // A lay-by with nothing left is expected to be missing from the open ones, not listed with 0.
  expect(open.map(({ paid }) => paid)).toEqual(one.left ? [one.left] : []);
  // Subtracting from 0 yields a plain 0, while a minus sign would yield -0, which toBe tells apart
  // from 0. An account without a balance may be missing from the ledger, hence the fallback.
  expect(0 - (till.ledger()[2200] ?? 0)).toBe(one.left);
});

test.each([3, 1])(
  'a lay-by that was voided and collected again owes what %i returned units have paid out elsewhere',
  async (back) => {
    const [till] = apart.tills;
    const customer_id = await till.customer();
    const lines = [till.line(await till.product(), 3)];
    const { id: held_sale_id } = await apart.computers[0].call('layby.create', {
      ...{ lines, customer_id, total: 3000, deposit: 1500, payment_method_id: till.methodId('cash') },
    });
    const collect = () => sell(lines, [till.pay('cash', 1500)], { customer_id, held_sale_id });
    await collect();
    await takeBack(back)(1);
    await voidIt(0);
    // The lay-by is collected again before the first computer has heard of the return elsewhere,
    // so the debt can appear only after the sync.
    const { sale } = await till.sell(lines, [till.pay('cash', 1500)], { customer_id, held_sale_id });
    // No more than the deposit can be missing: three units paid out 3000 and are capped at 1500,
    // one unit counts with its 1000.
    const gone = Math.min(back * 1000, 1500);
    // The uuid finds the sale on either computer, whatever id it has there.
    const owed = `SELECT balance_due, account_balance FROM sales s JOIN customers c ON c.id = customer_id WHERE s.uuid = '${sale.uuid}'`;
    expect(await apart.afterSync(owed)).toEqual({ balance_due: gone, account_balance: gone });
    expect(till.ledger()).toMatchObject({ 1100: gone });
    expect(till.ledger()).not.toHaveProperty('2200');

    // Voiding this second sale clears the debt and opens the lay-by with 1500 - gone: 0 after
    // three units, 500 after one.
    await till.voidSale(sale.id);
    expect(await apart.afterSync(owed)).toEqual({ balance_due: 0, account_balance: 0 });
    expect(0 - (till.ledger()[2200] ?? 0)).toBe(1500 - gone);
  },
);

/*
 * Takes two computers of one business through charges, voids, returns and deposits made apart, and
 * checks where both end up. The tests create work on computer 0, let the computers act before they
 * hear of each other, and read the outcome through `afterSync`. `settle` brings both up to date
 * while `sendOnly` runs one computer alone, so the place of these calls decides what each side
 * knows. In the ledgers 1100 is the receivable, 2200 the deposits held and 4000 the sales, the
 * last two negative. A repair costs 5000: labour 3000 and product 2000.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { WORK_TABLES } from '../../db/references.ts';
import type { Shop } from '../../testing/shop.ts';
import type { Line } from '../../testing/till.ts';
import { atelierCase } from '../../testing/trades/atelier.ts';
import { TRADE_CASES } from '../../testing/trades/index.ts';
import { laundryCase } from '../../testing/trades/laundry.ts';
import { repairCase } from '../../testing/trades/repair.ts';
import type { TradeCase } from '../../testing/trades/tradeCase.ts';
import { openTwoComputers, type TwoComputers } from '../../testing/twoComputers.ts';

/** Work that two computers charge while they are apart, and whose sales are voided. It is paid while one of them stands. */

let apart: TwoComputers;
// Each test gets a pair of its own. The helpers below read `apart` when they are called, since it
// has no value until this hook has run.
beforeEach(async () => {
  apart = await openTwoComputers();
});
afterEach(() => apart.business.close());

/**
 * An index into both `apart.computers` and `apart.tills`.
 */
type Place = 0 | 1;

/**
 * The sale is named by its uuid, since row ids may differ between the computers. The LEFT JOIN
 * keeps work without a sale in the result, with `sale` null.
 */
const stateOf = ({ kind }: TradeCase) =>
  `SELECT w.status, s.uuid AS sale FROM ${WORK_TABLES[kind]} w LEFT JOIN sales s ON s.id = w.sale_id`;

/**
 * Takes the newest work, which is the one that `create` made as long as a test creates only one.
 */
const idOf = (on: Place, { kind }: TradeCase) =>
  apart.tills[on].value<number>(`SELECT MAX(id) FROM ${WORK_TABLES[kind]}`);

/**
 * Bills the work and pays for it in cash, in full. `due` covers the work alone, so the price of
 * the goods is added. A deposit that this computer knows of lowers it: a repair of 5000 with 700
 * paid before leaves 4300.
 */
async function charge(on: Place, trade: TradeCase, goods: Line[] = []) {
  const { kind, part } = trade;
  const till = apart.tills[on];
  const id = idOf(on, trade);
  const { lines, due } = await apart.computers[on].call('tradeWork.bill', { kind, id, part });
  const price = goods.reduce((sum, { unit_price, quantity }) => sum + unit_price * quantity, 0);
  const { sale } = await till.sell([...(lines as Line[]), ...goods], [till.pay('cash', due + price)]);
  return sale;
}

/**
 * Finds the sale by uuid, so a computer can also void what the other one sold, provided that the
 * sale has reached it.
 */
const voidSale = (on: Place, { uuid }: { uuid: string }) =>
  apart.tills[on].voidSale(apart.tills[on].value<number>('SELECT id FROM sales WHERE uuid = ?', uuid));

/**
 * One round for one computer. The other hears of it only once it runs too, which lets a test give
 * news to one side first.
 */
const sendOnly = (shop: Shop) => shop.app.sync.runOnce();

/**
 * Settles before it returns, so that computer 1 has the work and can charge it as well. Later
 * queries find the customer by the name Ann.
 */
async function create(trade: TradeCase) {
  await trade.create(apart.computers[0], await apart.tills[0].customer({ name: 'Ann' }));
  await apart.business.settle();
}

/**
 * Four variants of each trade: the first sale sent or not before the other computer charges, and
 * voided before or after that.
 */
const variants = TRADE_CASES.flatMap((trade) =>
  [false, true].flatMap((sent) => [false, true].map((voidedLast) => ({ ...trade, sent, voidedLast }))),
);

test.each(variants)(
  '$kind charged and voided here stays paid by the sale that was made there (sent before: $sent, voided last: $voidedLast)',
  async ({ sent, voidedLast, ...trade }) => {
    await create(trade);
    const first = await charge(0, trade);
    // Only computer 0 runs here. If both settled, computer 1 would know of the first sale, and its
    // charge could be refused as the ones below are.
    if (sent) await sendOnly(apart.computers[0]);
    if (!voidedLast) await voidSale(0, first);
    const second = await charge(1, trade);
    if (voidedLast) await voidSale(0, first);
    expect(await apart.afterSync(stateOf(trade))).toEqual({ status: trade.statuses.paid, sale: second.uuid });
    // Neither computer may charge the work again while the second sale stands, not even the one
    // whose own sale was voided.
    for (const on of [0, 1] as const) await expect(charge(on, trade)).rejects.toThrow();

    await voidSale(0, second);
    // `toMatchObject` checks the status only and leaves open what `sale` holds.
    expect(await apart.afterSync(stateOf(trade))).toMatchObject({ status: trade.statuses.reopened });
    if (trade.endsWithSale) return;
    const third = await charge(1, trade);
    expect(await apart.afterSync(stateOf(trade))).toEqual({ status: trade.statuses.paid, sale: third.uuid });
  },
);

test.each(TRADE_CASES)(
  '$kind that was charged twice opens again when each computer voids another of its sales',
  async (trade) => {
    await create(trade);
    const sales = [await charge(0, trade), await charge(1, trade)];
    // Both sales are known on both sides from here on. The two voids that follow are made apart
    // again, so neither computer sees at once that no sale is left.
    await apart.business.settle();
    await voidSale(0, sales[0]!);
    await voidSale(1, sales[1]!);
    expect(await apart.afterSync(stateOf(trade))).toMatchObject({ status: trade.statuses.reopened });
    if (trade.endsWithSale) return;
    const third = await charge(1, trade);
    expect(await apart.afterSync(stateOf(trade))).toEqual({ status: trade.statuses.paid, sale: third.uuid });
  },
);

test.each([0, 1] as const)(
  'an order that both computers hand over goes out once, for the sale that stands (%i voided)',
  async (voided) => {
    await create(atelierCase);
    const order_id = idOf(0, atelierCase);
    // The handover is prepared before the computers part, so both sales find the same delivery to
    // make.
    await apart.computers[0].call('atelier.prepareHandover', { order_id, delivery: { address: '4 Marina' } });
    await apart.business.settle();
    const sales = [await charge(0, atelierCase), await charge(1, atelierCase)] as const;
    // Computer 0 needs both sales before it voids one: with `voided` 1 it is the sale of the other
    // computer.
    await apart.business.settle();
    await voidSale(0, sales[voided]);
    // COUNT makes one row of all deliveries, and SQLite takes the status and sale from one of
    // them. They are certain only because the count must be 1.
    const deliveries = `SELECT COUNT(*) AS count, d.status, s.uuid AS sale FROM deliveries d JOIN sales s ON s.id = d.sale_id`;
    expect(await apart.afterSync(deliveries)).toEqual({
      ...{ count: 1, status: 'pending', sale: sales[1 - voided]!.uuid },
    });
  },
);

test('the garments of an order go with it, though another computer edited it since', async () => {
  await create(atelierCase);
  await charge(0, atelierCase);
  const id = apart.tills[1].value<number>('SELECT id FROM atelier_orders');
  await apart.computers[1].call('atelier.updateOrder', { id, notes: 'Silk lining' });
  // DISTINCT leaves one entry if all garments are in the same stage. A garment left behind would
  // add a second one and fail the comparison.
  const stages = `SELECT o.stage, o.notes, (SELECT json_group_array(DISTINCT stage) FROM atelier_order_lines) AS garments
    FROM atelier_orders o`;
  expect(await apart.afterSync(stages)).toEqual({
    stage: 'delivered',
    notes: 'Silk lining',
    garments: '["delivered"]',
  });
});

/** Takes back what is left of the lines with these names, on this computer, and returns what it came to. */
async function takeBack(on: Place, { uuid }: { uuid: string }, name = '%') {
  const { db } = apart.computers[on];
  // Lines that were returned in full drop out, and so do those returned more often than they were
  // sold, as when both computers took them back. A second call without a name therefore returns
  // just the rest.
  const items = db
    .prepare<{ sale_item_id: number; quantity: number }>(
      `SELECT i.id AS sale_item_id, i.quantity - i.returned_quantity AS quantity FROM sale_items i JOIN sales s ON s.id = i.sale_id
       WHERE s.uuid = ? AND i.name LIKE ? AND i.quantity > i.returned_quantity`,
    )
    .all(uuid, name);
  const sale_id = apart.tills[on].value<number>('SELECT id FROM sales WHERE uuid = ?', uuid);
  const authorized_by = apart.tills[on].personId('owner');
  await apart.computers[on].call('sales.refund', { sale_id, items, reason: 'Not wanted', authorized_by });
  // The newest return is the one just made. `payout` is the part of `refund_total` that is handed
  // out; the difference isn't paid, such as 700 of 5000 that had come from a deposit.
  return db.prepare('SELECT refund_total, payout FROM sale_returns ORDER BY id DESC LIMIT 1').get();
}

/**
 * A deposit is billed like the work itself, only with the part `deposit` and an amount, and is
 * then sold at the checkout.
 */
async function takeDeposit(on: Place, amount: number, trade = repairCase) {
  const deposit = { kind: trade.kind, id: idOf(on, trade), part: 'deposit', amount } as const;
  const { lines, due } = await apart.computers[on].call('tradeWork.bill', deposit);
  const payments = [apart.tills[on].pay('cash', due)];
  await apart.computers[on].call('sales.checkout', { lines: lines as Line[], payments });
}

/**
 * Leaves the deposit on computer 0 only. Tests that need it on both sides settle afterwards.
 */
async function repairWithDeposit() {
  await create(repairCase);
  await takeDeposit(0, 700);
}

/**
 * Names no particular receipt, so it suits tests that took a single deposit.
 */
const giveDepositBack = (on: Place) =>
  apart.computers[on].call('deposits.void', {
    id: apart.tills[on].value<number>('SELECT id FROM deposit_receipts'),
    reason: 'Not wanted',
    authorized_by: apart.tills[on].personId('owner'),
  });

test('a repair that was charged without its deposit here, and with it there, belongs to one of the sales', async () => {
  await repairWithDeposit();
  await apart.business.settle();
  // Computer 1 charges and voids, gives the deposit back and charges again, now for the full
  // price. Computer 0 knows nothing of this and still counts the 700.
  await voidSale(1, await charge(1, repairCase));
  await giveDepositBack(1);
  const first = await charge(1, repairCase);
  await charge(0, repairCase);
  expect(await apart.afterSync(stateOf(repairCase))).toEqual({ status: 'collected', sale: first.uuid });
});

test.each(
  TRADE_CASES.filter(({ deposits }) => deposits).flatMap((trade) =>
    ([0, 1] as const).map((on) => ({ ...trade, on })),
  ),
)(
  'the deposit of a $kind pays for its second sale once the first, which had counted it, is voided on $on',
  async ({ on, ...trade }) => {
    await trade.create(apart.computers[0], await apart.tills[0].customer({ name: 'Ann' }));
    await takeDeposit(0, 700, trade);
    await apart.business.settle();
    const first = await charge(0, trade);
    const second = await charge(1, trade);
    await apart.business.settle();
    // Both sales counted the same 700, but only one can have it. The second sale owes it until the
    // first is voided; then the deposit moves over and neither account has anything left.
    expect(apart.tills[on].ledger()).toMatchObject({ 1100: 700 });
    await voidSale(on, first);
    // It is sold, so nobody may cancel it and keep the deposit.
    if (trade.cancel)
      await expect(trade.cancel(apart.computers[on], idOf(on, trade), false)).rejects.toThrow();
    expect(await apart.afterSync(stateOf(trade))).toEqual({ status: trade.statuses.paid, sale: second.uuid });
    for (const { ledger } of apart.tills) {
      // An account without a balance is expected to be missing from the ledger, not to be there
      // with zero. Other tests read it with `?? 0` for that reason.
      expect(ledger()).not.toHaveProperty('1100');
      expect(ledger()).not.toHaveProperty('2200');
    }
  },
);

test.each([0, 1] as const)(
  'a deposit pays for the sale that stands, though %i was voided before news of the other sale came',
  async (voided) => {
    await repairWithDeposit();
    await apart.business.settle();
    const sales = [await charge(0, repairCase), await charge(1, repairCase)] as const;
    // The second computer hears of both sales, and that its own owes the deposit.
    for (const on of voided === 0 ? [0, 1] : [1, 0, 1]) await sendOnly(apart.computers[on]!);
    // Computer 0 makes the void in both cases. To void sale 1 it must have received it, hence the
    // extra first round of computer 1 above. For its own sale 0 it needs no news.
    await voidSale(0, sales[voided]);
    const sale = sales[1 - voided]!.uuid;
    expect(await apart.afterSync(stateOf(repairCase))).toEqual({ status: 'collected', sale });
    for (const { ledger } of apart.tills) expect(ledger()).not.toHaveProperty('2200');
    for (const { ledger } of apart.tills) expect(ledger()).not.toHaveProperty('1100');
  },
);

test('a sale that owed one of its two deposits counts both once the other sale was voided', async () => {
  await repairWithDeposit();
  await apart.business.settle();
  const first = await charge(0, repairCase);
  await takeDeposit(1, 300);
  const second = await charge(1, repairCase);
  await apart.business.settle();
  // The second sale counted 700 and 300. The first sale has the 700, so that is what the second
  // one owes, while the 300 stays with it.
  expect(apart.tills[1].ledger()).toMatchObject({ 1100: 700 });
  await voidSale(0, first);
  expect(await apart.afterSync(stateOf(repairCase))).toEqual({ status: 'collected', sale: second.uuid });
  for (const { ledger } of apart.tills) {
    expect(ledger()).not.toHaveProperty('1100');
    expect(ledger()).not.toHaveProperty('2200');
  }
});

// `by` is a function because this table is built before any hook has run, when `apart` is still
// unset. In the first case the other sale stands and its 5000 remains; in the second nothing is
// sold in the end.
test.each([
  { meanwhile: 'went to another sale', by: () => charge(0, repairCase), sales: -5000 },
  { meanwhile: 'was given back', by: () => giveDepositBack(0), sales: 0 },
])('a sale that was returned in full owes nothing, though its deposit $meanwhile', async ({ by, sales }) => {
  await repairWithDeposit();
  await apart.business.settle();
  await by();
  const { uuid } = await charge(1, repairCase);
  // The second computer hears that its sale has no deposit. The first one returns that sale without knowing.
  for (const on of [1, 0, 1] as const) await sendOnly(apart.computers[on]);
  expect(apart.tills[1].ledger()).toMatchObject({ 1100: 700 });
  // Computer 0 still believes that the deposit paid 700 of this sale, so it hands out the 4300
  // that came in as cash. The debt of 700 has to go with the return.
  expect(await takeBack(0, { uuid })).toEqual({ refund_total: 5000, payout: 4300 });
  const owed = `SELECT s.balance_due, c.account_balance FROM sales s JOIN customers c ON c.id = s.customer_id
    WHERE s.uuid = '${uuid}'`;
  expect(await apart.afterSync(owed)).toEqual({ balance_due: 0, account_balance: 0 });
  for (const { ledger } of apart.tills) {
    expect(ledger()[4000] ?? 0).toBe(sales);
    expect(ledger()).not.toHaveProperty('1100');
    expect(ledger()).not.toHaveProperty('2200');
  }
});

test.each(['alone', 'beside goods'])(
  'a part that was paid out of a deposit which also pays for another sale is owed once (sold %s)',
  async (sold) => {
    await create(repairCase);
    await takeDeposit(0, 2500);
    await apart.business.settle();
    const first = await charge(0, repairCase);
    // Tea adds 1000 to the sales and stays sold, so the ledger below ends at 6000 instead of 5000.
    const tea = sold === 'alone' ? [] : [apart.tills[1].line(await apart.tills[1].product({ name: 'Tea' }))];
    const second = await charge(1, repairCase, tea);
    // The second computer hears that its sale has no deposit. The first one returns that sale without knowing.
    for (const on of [0, 1, 0] as const) await sendOnly(apart.computers[on]);
    // The work brought in 2500 in cash beside the deposit of 2500. Paying out 3000 for the labour
    // takes 500 from the deposit, and the product then pays nothing. So 2000 is left for the first
    // sale, which owes 500.
    expect(await takeBack(0, second, 'Labour%')).toEqual({ refund_total: 3000, payout: 3000 });
    expect(await takeBack(0, second, 'Product%')).toEqual({ refund_total: 2000, payout: 0 });
    // The inner query sorts the sales because the result is compared as text: the first sale must
    // come first, as in the object below.
    const owed = `SELECT json_group_object(uuid, balance_due) AS owed,
        (SELECT account_balance FROM customers WHERE name = 'Ann') AS account
      FROM (SELECT * FROM sales ORDER BY created_at)`;
    expect(await apart.afterSync(owed)).toEqual({
      owed: JSON.stringify({ [first.uuid]: 500, [second.uuid]: 0 }),
      account: 500,
    });
    for (const { ledger } of apart.tills)
      expect(ledger()).toMatchObject({ 1100: 500, 4000: sold === 'alone' ? -5000 : -6000 });
  },
);

test('a deposit stays on its work when the sale that had owed it is returned here, and the other one voided there', async () => {
  await repairWithDeposit();
  await apart.business.settle();
  const first = await charge(0, repairCase);
  const second = await charge(1, repairCase);
  await apart.business.settle();
  // The payout equals the cash that this sale took in, so the deposit isn't paid out. With the
  // other sale voided too, its 700 must be on the repair again.
  expect(await takeBack(1, second)).toEqual({ refund_total: 5000, payout: 4300 });
  await voidSale(0, first);
  expect(await apart.afterSync('SELECT status, deposit FROM repair_jobs')).toEqual({
    status: 'ready',
    deposit: 700,
  });
  for (const { ledger } of apart.tills) expect(ledger()).toMatchObject({ 2200: -700 });
});

test.each([0, 1] as const)(
  'a sale owes the deposit that went with the parts of another one, whose last part came back on %i',
  async (on) => {
    await repairWithDeposit();
    await apart.business.settle();
    const first = await charge(0, repairCase);
    await charge(1, repairCase);
    await apart.business.settle();
    // The two parts are returned on different computers with no sync between them, so neither
    // knows that the whole sale came back. Together they pay out 5000, of which 700 was the
    // deposit. The second sale can't count it any more and owes it.
    expect(await takeBack(on === 0 ? 1 : 0, first, 'Labour%')).toMatchObject({ payout: 3000 });
    expect(await takeBack(on, first, 'Product%')).toMatchObject({ payout: 2000 });
    const owed = `SELECT account_balance FROM customers WHERE name = 'Ann'`;
    expect(await apart.afterSync(owed)).toEqual({ account_balance: 700 });
    for (const { ledger } of apart.tills) expect(ledger()).toMatchObject({ 1100: 700, 4000: -5000 });
  },
);

// Each sale took in 5000 less the deposit, and each return of labour pays out 3000. With 2500,
// that is 500 from the deposit twice, which leaves 1500. With 4000 it is 2000 twice, which leaves
// nothing. With 4500 it is 2500 twice, 500 more than there was, and Ann owes that.
test.each([
  { deposit: 2500, held: 1500, owed: 0 },
  { deposit: 4000, held: 0, owed: 0 },
  { deposit: 4500, held: 0, owed: 500 },
])(
  'of a deposit of $deposit that two sales counted, $held is left once each computer has returned its own in parts',
  async ({ deposit, held, owed }) => {
    await create(repairCase);
    await takeDeposit(0, deposit);
    await apart.business.settle();
    const sales = [await charge(0, repairCase), await charge(1, repairCase)] as const;
    for (const on of [0, 1] as const)
      for (const part of ['Labour%', 'Product%']) await takeBack(on, sales[on], part);
    const job = `SELECT status, deposit, (SELECT account_balance FROM customers WHERE name = 'Ann') AS owed FROM repair_jobs`;
    expect(await apart.afterSync(job)).toEqual({ status: 'ready', deposit: held, owed });
    for (const { ledger } of apart.tills) {
      const { 1100: receivable = 0, 2200: deposits = 0, 4000: sold = 0 } = ledger();
      // `0 - held` gives 0 when nothing is held, where `-held` would give -0, which `toEqual`
      // tells apart from 0.
      expect({ receivable, deposits, sold }).toEqual({ receivable: owed, deposits: 0 - held, sold: 0 });
    }
  },
);

test('a part of a deposit is paid back once, though each computer takes back the rest of the other one’s sale', async () => {
  await create(repairCase);
  await takeDeposit(0, 3500);
  await apart.business.settle();
  const sales = [await charge(0, repairCase), await charge(1, repairCase)] as const;
  // Each sale took in 1500 in cash, so each 3000 for labour takes 1500 from the deposit of 3500.
  // That leaves the 500 expected below.
  for (const on of [0, 1] as const) await takeBack(on, sales[on], 'Labour%');
  await apart.business.settle();
  // Each computer now returns the last part of the sale that the other one made, again without
  // hearing of the other's return.
  await takeBack(1, sales[0], 'Product%');
  await takeBack(0, sales[1], 'Product%');
  // It pays what Ann owes for the labour that she got back twice, so she doesn't owe what the shop holds for her.
  const job = `SELECT status, deposit, (SELECT account_balance FROM customers WHERE name = 'Ann') AS owed FROM repair_jobs`;
  expect(await apart.afterSync(job)).toEqual({ status: 'ready', deposit: 500, owed: 0 });
  for (const { ledger } of apart.tills) {
    expect(ledger()).toMatchObject({ 2200: -500 });
    expect(ledger()).not.toHaveProperty('1100');
    expect(ledger()[4000] ?? 0).toBe(0);
  }
});

test('a deposit is back on its work when a sale was voided here that had just begun to count it there', async () => {
  await repairWithDeposit();
  await apart.business.settle();
  const first = await charge(0, repairCase);
  const second = await charge(1, repairCase);
  await apart.business.settle();
  // Returning the first sale in full frees its deposit. Computer 1 learns this below and lets its
  // own sale count the 700, while computer 0 voids that sale without having heard so.
  await takeBack(0, first);
  // The second computer hears that the deposit is free, and that its own sale owes nothing.
  for (const on of [0, 1] as const) await sendOnly(apart.computers[on]);
  await voidSale(0, second);
  expect(await apart.afterSync('SELECT status, deposit FROM repair_jobs')).toEqual({
    status: 'ready',
    deposit: 700,
  });
  for (const { ledger } of apart.tills) {
    expect(ledger()).toMatchObject({ 2200: -700 });
    expect(ledger()).not.toHaveProperty('1100');
  }
});

test('the rest of a repair pays back no more than it cost, though its labour was paid back twice', async () => {
  await repairWithDeposit();
  const sale = await charge(0, repairCase);
  await apart.business.settle();
  // Both computers return the same labour, so it is paid out twice. After the settle, only the
  // product is left to return, and its 2000 must be neither raised nor cut by the double return.
  for (const on of [0, 1] as const) await takeBack(on, sale, 'Labour%');
  await apart.business.settle();
  expect(await takeBack(0, sale)).toEqual({ refund_total: 2000, payout: 2000 });
  expect(await apart.afterSync(stateOf(repairCase))).toMatchObject({ status: 'ready' });
});

test('a ticket loses a garment once, though both computers paid it back before the rest', async () => {
  await create(laundryCase);
  const sale = await charge(0, laundryCase);
  await apart.business.settle();
  // The shirt comes back on both sides before either hears of the other. The ticket must lose it
  // once, or the return of the rest would not fit what it holds.
  for (const on of [0, 1] as const) await takeBack(on, sale, 'Shirt%');
  await apart.business.settle();
  await takeBack(0, sale);
  expect(await apart.afterSync(stateOf(laundryCase))).toMatchObject({ status: 'ready' });
});

test('a ticket paid here and there holds more than the garments that are left cost', async () => {
  await create(laundryCase);
  const [, there] = apart.computers;
  const id = apart.tills[1].value<number>('SELECT id FROM laundry_tickets');
  const { lines, due } = await there.call('tradeWork.bill', {
    kind: laundryCase.kind,
    id,
    part: 'deposit',
    amount: 5100,
  });
  // Computer 1 takes 5100 as a deposit while computer 0, unaware of it, charges the whole ticket
  // below.
  await there.call('sales.checkout', { lines: lines as Line[], payments: [apart.tills[1].pay('cash', due)] });
  const sale = await charge(0, laundryCase);
  await apart.business.settle();
  await takeBack(0, sale, 'Towels%');
  await takeBack(0, sale);
  const ticket = 'SELECT status, total, discount, deposit, balance_due FROM laundry_tickets';
  // The total is what the garments left on the ticket cost. The balance is the total less the
  // deposit, 3211 - 5100 = -1889, and the discount isn't taken off again.
  expect(await apart.afterSync(ticket)).toEqual({
    status: 'ready',
    total: 3211,
    discount: 189,
    deposit: 5100,
    balance_due: -1889,
  });
});

test('points follow from the sales, though one was returned on both computers', async () => {
  await create(repairCase);
  const first = await charge(0, repairCase);
  await apart.business.settle();
  // The same sale is returned in full on both sides. The points must end at 0 and not below, also
  // after another sale is made and returned once.
  for (const on of [0, 1] as const) await takeBack(on, first);
  await apart.business.settle();
  await takeBack(0, await charge(0, repairCase));
  expect(
    await apart.afterSync("SELECT loyalty_points, lifetime_points FROM customers WHERE name = 'Ann'"),
  ).toEqual({
    loyalty_points: 0,
    lifetime_points: 0,
  });
});

/*
 * Two synced shops play out a reset that one of them hears of late: the office clears its data
 * while the counter may go on selling, and the outcome is checked once both have synced. A fresh
 * pair is opened before each test, and the shared variables point at it. What the counter does
 * between goLive and afterSync is done without knowing of the reset, so that order decides what
 * has to stay. The last test needs neither shop and works on reset ids alone.
 */
import { mock } from 'node:test';
import { afterEach, beforeEach, describe, expect, it, test } from 'vitest';

import { assertConsistent } from '../../testing/consistency.ts';
import { SHOP_PASSWORD, type Shop } from '../../testing/shop.ts';
import { openSyncedShops, type SyncedShops } from '../../testing/syncedShops.ts';
import { billedLines, type Goods, type Till, tillOf } from '../../testing/till.ts';
import { INVENTORY_AT_COST } from '../inventory/stockValue.ts';
import { RESET_GROUPS } from './groups.ts';
import { newResetId, timeOfReset } from './resetTime.ts';

let business: SyncedShops;
let office: Shop;
let counter: Shop;
let till: Till;
let goods: Goods;
beforeEach(async () => {
  business = await openSyncedShops(2, { type: 'repair', modules: ['layby'] });
  [office, counter] = business.shops as [Shop, Shop];
  till = tillOf(counter);
  const made = await tillOf(office).product();
  await business.settle();
  // The id that the office gave need not be the counter's, so the product is looked up by name,
  // after the settle that brings it here.
  goods = { ...made, id: till.value('SELECT id FROM products WHERE name = ?', made.name) };
  await till.openShifts(['owner']);
});
afterEach(() => business.close());

const goLive = (groups: string[]) =>
  office.call('dataReset.perform', {
    groups,
    phrase: 'Corner Shop',
    password: SHOP_PASSWORD,
    acknowledged: true,
  });

/** What both computers say once they have heard of each other. */
async function afterSync(): Promise<Record<string, unknown>> {
  await business.settle();
  const [first, second] = business.shops.map((shop) => {
    assertConsistent(shop.db);
    const { value, ledger, stock } = tillOf(shop);
    // An account without postings may be absent, hence the zeros. Credits count below 0, so 3000
    // of income reads as -3000.
    const { 1000: cash = 0, 1200: inventory = 0, 2200: deposits = 0, 4000: income = 0 } = ledger();
    expect(inventory).toBe(value(`SELECT ${INVENTORY_AT_COST}`));
    const id = value('SELECT id FROM products WHERE name = ?', goods.name);
    return { sold: value('SELECT TOTAL(total) FROM sales'), cash, deposits, income, stock: stock({ id }) };
  });
  expect(second).toEqual(first);
  return first!;
}

const sell = (quantity: number) =>
  till.sell([till.line(goods, quantity)], [till.pay('cash', quantity * 1000)]);

describe('a till that was offline while the practice sales were cleared', () => {
  // Of the 1, 2 and 3 pieces sold, only the last 3 come after the reset. Clearing sales and shifts
  // leaves all 6 taken off the stock, so 4 remain. Clearing every group takes the earlier stock as
  // well, and the 3 sold since bring it to -3.
  it.each([
    { cleared: ['sales', 'shifts'], stock: 4 },
    { cleared: RESET_GROUPS.map(({ key }) => key), stock: -3 },
  ])('keeps what it has sold since, and its drawer: $cleared', async ({ cleared, stock }) => {
    await sell(1);
    await business.settle();
    // These 2 are still unsent when the office clears its sales, but they were made before that
    // and must go too.
    await sell(2);
    await goLive(cleared);
    await sell(3);
    expect(await afterSync()).toEqual({ sold: 3000, cash: 3000, deposits: 0, income: -3000, stock });
    expect(await till.expectedCash()).toBe(3000);
  });

  it('keeps the deposits on what was paid off since, and a right count of the drawer', async () => {
    const customer_id = await till.customer();
    const payment_method_id = till.methodId('cash');
    const job = { customer_id, device_type: 'Phone', complaint: 'No picture', deposit: 200 };
    const { id } = await counter.call('repair.create', { ...job, deposit_method_id: payment_method_id });
    await counter.call('repair.update', { id, labour_charge: 1500 });
    const lines = [till.line(goods)];
    const laidBy = { lines, customer_id, total: 1000, deposit: 300, payment_method_id };
    const { id: held_sale_id } = await counter.call('layby.create', laidBy);
    await sell(1);
    await business.settle();
    await goLive(['sales', 'shifts', 'jobs']);
    const bill = await counter.call('tradeWork.bill', { kind: 'repair_job', id, part: 'balance' });
    await till.sell(billedLines(bill), [till.pay('cash', 1300)], { customer_id });
    await till.sell(lines, [till.pay('cash', 700)], { held_sale_id, customer_id });
    // The practice sale brought no money.
    await counter.call('cash.closeShift', { actual_cash: 2500, authorized_by: till.personId('owner') });
    expect(await afterSync()).toMatchObject({ sold: 2500, cash: 2500, deposits: 0 });
    // Deposits of 200 and 300 and the later 1300 and 700 make the 2500 counted. The shift was
    // closed before the sync, so its difference has to come out at 0 without the practice sale.
    expect(till.value('SELECT difference FROM cash_shifts')).toBe(0);
  });
});

test('practice sales of a computer whose clock is ahead do not come back from another one', async () => {
  const desk = tillOf(office);
  await desk.openShifts(['owner']);
  const made = await desk.product();
  // Dates the sale an hour after the reset that follows, so its time alone would make the counter
  // keep it.
  mock.timers.enable({ apis: ['Date'], now: Date.now() + 60 * 60_000 });
  await desk.sell([desk.line(made)], [desk.pay('cash', 1000)]).finally(() => mock.timers.reset());
  await business.settle();
  await goLive(['sales', 'shifts']);
  expect(await afterSync()).toMatchObject({ sold: 0, cash: 0 });
});

test('the time of a reset is the same moment by clocks that are minutes apart', () => {
  const [behind, ahead] = [-10 * 60_000, 7 * 60_000];
  // Each offset is how far a clock runs ahead, so the second clock should show 7 + 10 = 17 minutes
  // more than the first.
  const there = Date.parse(timeOfReset(newResetId(behind), ahead)!);
  expect(Math.abs(there - ahead + behind - Date.now())).toBeLessThan(1000);
  expect(timeOfReset('r1', 0)).toBeNull();
});

/*
 * Tests credit on a customer's account, which shows as a negative balance: how it arises from
 * returned goods, pays sales on account, and moves on when a sale or a consignment report is taken
 * back. A fresh shop is opened for each test, with one product at 1000 and one customer. The tests
 * mostly compare `owed()` between steps, where the first number is the balance and the rest are
 * the open sales.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';

import { eodConfig } from '../../../shared/reports/endOfDay.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Goods, type Till, tillOf } from '../../testing/till.ts';
import { buildEndOfDay } from '../endOfDay/summary.ts';
import type { ConsignmentDetail } from '../readyToWear/records.ts';
import { today } from '../settings/clock.ts';

let shop: Shop;
let till: Till;
let tea: Goods;
let customer_id: number;

beforeEach(async () => {
  shop = openShop({ type: 'fashion_design' });
  till = tillOf(shop);
  await till.openShifts(['owner']);
  tea = await till.product();
  customer_id = await till.customer({ name: 'Amina' });
});
// Also checks the whole database after each test, so a test can fail here although its own
// expectations held.
afterEach(() => {
  assertConsistent(shop.db);
  shop.close();
});

/**
 * Without cash the list of tenders is empty, and the sale goes onto the account.
 */
const buy = (quantity: number, cash = 0) =>
  till.sell([till.line(tea, quantity)], cash ? [till.pay('cash', cash)] : [], { customer_id });
/** Returns goods that were paid in cash, onto the account. */
const giveCredit = async (quantity: number) =>
  till.refund(await buy(quantity, quantity * 1000), [quantity], {
    refund_method_id: till.methodId('credit'),
  });
const pay = (amount: number) =>
  shop.call('payments.record', { customer_id, amount, payment_method_id: till.methodId('cash') });
/** One piece that a partner has sold. */
async function settleConsignment(): Promise<ConsignmentDetail> {
  // Sent and settled at once, so the partner owes 1000 that belongs to no sale. `owed()` has it in
  // the balance but not among the open sales.
  const { consignment, lines } = await shop.call('rtw.sendConsignment', {
    partner_customer_id: customer_id,
    lines: [{ product_id: tea.id, quantity: 1 }],
  });
  const sold = [{ line_id: lines[0]!.id, sold: 1 }];
  return shop.call('rtw.settleConsignment', { id: consignment.id, lines: sold });
}
/** The account, and what each open sale owes, the oldest first. */
async function owed(): Promise<[balance: number, ...sales: number[]]> {
  const { open } = await shop.call('receivables.customer', { id: customer_id });
  const balance = till.value('SELECT account_balance FROM customers WHERE id = ?', customer_id);
  return [balance, ...open.map((sale) => sale.balance_due)];
}

it('pays the next sale on account, and what is left can be paid off', async () => {
  await giveCredit(2);
  expect(await owed()).toEqual([-2000]);
  // Who pays at the till keeps the credit.
  await buy(1, 1000);
  expect(await owed()).toEqual([-2000]);

  // The credit covers 2000 of the 3000. It is no tender, so `paid_total` rises while `payments`
  // stays empty.
  const { sale, payments } = await buy(3);
  expect(sale).toMatchObject({ total: 3000, paid_total: 2000, balance_due: 1000 });
  expect(payments).toEqual([]);
  expect(await owed()).toEqual([1000, 1000]);
  await pay(1000);
  expect(await owed()).toEqual([0]);
  const moment = { at: new Date(), syncs: false };
  const { checks } = buildEndOfDay(shop.ctx(), eodConfig({}), today(shop.ctx()), moment);
  expect(checks.filter(({ status }) => status === 'error')).toEqual([]);
});

it('is spent by any cashier, also where nobody sells on account', async () => {
  await till.openShifts(['cashier']);
  await giveCredit(2);
  await shop.call('settings.update', { credit: { allow: false } });
  const spend = (quantity: number) =>
    till.sell([till.line(tea, quantity)], [], { customer_id, as: 'cashier' });
  // 3000 less the credit of 2000 would leave 1000 on account, which the setting forbids. The next
  // sale uses exactly 2000 and passes.
  await expect(spend(3)).rejects.toMatchObject({ key: 'errors.receivables.credit_not_allowed' });
  await spend(2);
  expect(await owed()).toEqual([0]);
  await expect(spend(1)).rejects.toMatchObject({ key: 'errors.receivables.credit_not_allowed' });
});

it('pays the oldest open sale first when it arises, and is free again when that sale is voided', async () => {
  const oldest = await buy(1);
  await buy(3);
  await giveCredit(2);
  // The credit pays the 1000 of the oldest sale and then 1000 of the 3000. Voiding the oldest sale
  // frees its 1000 for the other one, which then owes 1000.
  expect(await owed()).toEqual([2000, 2000]);
  expect(await till.voidSale(oldest.sale.id)).toMatchObject({ paid_total: 0, balance_due: 0 });
  expect(await owed()).toEqual([1000, 1000]);
  expect(till.ledger()[1100]).toBe(1000);
});

it('takes nothing from a paid sale when a consignment is settled later', async () => {
  await giveCredit(1);
  await buy(1);
  expect(await owed()).toEqual([0]);
  // The credit was already spent on the sale and stays there, so the consignment raises the
  // balance by 1000 without opening the sale again.
  await settleConsignment();
  expect(await owed()).toEqual([1000]);
});

it('pays a later sale once the report that it had paid is taken back', async () => {
  const { consignment, reports } = await settleConsignment();
  await buy(1);
  // The consignment is older and takes these 1000. Once its report is gone, the same money pays
  // the sale.
  await pay(1000);
  await shop.call('rtw.takeReportBack', { id: consignment.id, reported_at: reports[0]!.reported_at });
  expect(await owed()).toEqual([0]);
});

it('leaves a later sale to be paid when a payment was for a consignment', async () => {
  await settleConsignment();
  expect(await owed()).toEqual([1000]);
  await pay(1000);
  // The payment was used up before this sale existed, so the sale is open for its full 1000.
  await buy(1);
  expect(await owed()).toEqual([1000, 1000]);
});

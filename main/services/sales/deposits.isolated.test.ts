/*
 * Takes deposits on a repair job through checkout, voiding, the final sale, returns and release,
 * and checks the ledger, the drawer and the job after each. Every test gets a new shop with one
 * job of 5000 and an open shift for the owner alone. In `till.ledger()` money taken in is
 * positive, what is owed or earned is negative, and accounts that balance to zero are left out, so
 * `{}` means that nothing remains. Some tests edit rows by SQL to stage what the till can't do by
 * itself, and must leave them in agreement for the check that ends each test.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Checkout, type Payment, type Till, tillOf } from '../../testing/till.ts';
import { plainTradeOf } from '../../testing/tradeWork.ts';
import { performReset } from '../dataReset/reset.ts';
import { runReport } from '../reports/runReport.ts';
import { type DepositRelease, releaseDeposit } from './deposits.ts';
import { receiptContext } from './receipts/context.ts';

let shop: Shop;
let till: Till;
let trade: ReturnType<typeof plainTradeOf>;
let job: number;

beforeEach(async () => {
  shop = openShop();
  till = tillOf(shop);
  trade = plainTradeOf(shop);
  // Only the owner gets a drawer. The tests that act as manager or cashier rely on those having
  // none.
  await till.openShifts(['owner']);
  job = trade.addJob(await till.customer({ name: 'Amina' }), 5000);
});
// Runs after every test, so a test that changes rows by hand has to put them right before it ends.
// The check reads the database and must come before `close`.
afterEach(() => {
  assertConsistent(shop.db);
  shop.close();
});

const cash = (amount: number) => till.pay('cash', amount);
const refusal = (key: string) => ({ key: `errors.${key}` });

/**
 * Pays part of the job through the ordinary checkout, which answers with a deposit or a sale. The
 * throw stops a test at once if the amount was taken as a sale, and narrows the type for the
 * return.
 */
async function deposit(amount: number, payments: Payment[] = [cash(amount)], fields: Partial<Checkout> = {}) {
  const result = await shop.call('sales.checkout', {
    lines: await trade.lines(job, amount),
    payments,
    ...fields,
  });
  if (result.kind !== 'deposit') throw new Error('The deposit became a sale');
  return result.deposit;
}

/**
 * The same person asks for the void and authorizes it.
 */
const voidDeposit = (id: number, as: 'owner' | 'manager' = 'owner') =>
  shop.call('deposits.void', { id, reason: 'Wrong job', authorized_by: till.personId(as) }, { as });

describe('a deposit', () => {
  test('has a first receipt for who took it, also without the right to reprint', async () => {
    const [earlier, latest] = [await deposit(1000), await deposit(1000)];
    // From here on only having taken the deposit can open its receipt. The owner took both, so the
    // cashier is refused until the next update makes them the cashier's.
    shop.db.exec(`DELETE FROM role_permissions WHERE permission_code = 'sale.reprint'`);
    const read = (id: number) => shop.call('deposits.receiptHtml', { id }, { as: 'cashier' });
    await expect(read(latest.id)).rejects.toMatchObject({ code: 'forbidden' });
    shop.db.prepare('UPDATE deposit_receipts SET user_id = ?').run(till.personId('cashier'));
    expect((await read(latest.id)).text).toContain(latest.receipt_no);
    // Also again, where the printer had no paper.
    const receipt = { job_type: 'receipt', title: '', source: 'deposit', source_id: latest.id } as const;
    // One entry for each attempt to print. The printer fails both times, yet the second copy is
    // marked: an unconfirmed print may have come out, so it counts as the first.
    const marked: boolean[] = [];
    shop.platform.print = async ({ html }) => {
      marked.push(html.includes('REPRINT'));
      return { ok: false, unconfirmed: true, message: 'No paper' };
    };
    // The receipt is read anew for each attempt, as its text depends on whether one was made
    // before.
    for (const _ of [1, 2])
      await shop.call('printing.submit', { ...receipt, ...(await read(latest.id)) }, { as: 'cashier' });
    expect(marked).toEqual([false, true]);
    // This one is the cashier's too by now, but without the right to reprint only the latest
    // receipt can be read.
    await expect(read(earlier.id)).rejects.toMatchObject({ code: 'forbidden' });
  });

  test('has a receipt of its own, is owed to the customer, and is taken once for its key', async () => {
    // 500 by card and 2000 in cash make 2500 for a deposit of 2000. The 500 of change comes out of
    // the cash, which leaves 1500 in the drawer, and the job still owes 5000 - 2000 = 3000.
    const take = () => deposit(2000, [till.pay('card', 500), cash(2000)], { idempotency_key: 'cart-1' });
    const receipt = await take();
    expect(receipt).toMatchObject({
      receipt_no: 'DEP-000001',
      customer_name: 'Amina',
      change_due: 500,
      lines: [{ amount: 2000, owing_after: 3000 }],
      payments: [{ amount: 500 }, { amount: 1500 }],
    });
    // The same key gives back the same receipt, and the ledger below still shows one deposit, not
    // two.
    expect(await take()).toEqual(receipt);
    expect(till.ledger()).toEqual({ 1000: 1500, 1010: 500, 2200: -2000 });
    expect([trade.jobOf(job).deposit, await till.expectedCash()]).toEqual([2000, 1500]);
    expect((await shop.call('deposits.receiptHtml', { id: receipt.id })).text).toContain('DEP-000001');
  });

  // The payments are functions because this table is built before `beforeEach` has set `till`.
  // Each row pays for a deposit of 2000: 1999 is one short, and 2001 by card is one over, which
  // only cash may be, as it can give change.
  test.each<[string, () => Payment[]]>([
    ['trade.deposit_paid_in_full', () => [cash(1999)]],
    ['trade.deposit_not_with_method', () => [till.pay('credit', 2000)]],
    ['trade.deposit_in_own_currency', () => [till.pay('cash', 2000, { currency: 'EUR', foreign_amount: 1 })]],
    ['sales.selected_payment_method_not_available', () => [till.pay('layby', 2000)]],
    ['sales.overpayment_only_allowed_cash_payments', () => [till.pay('card', 2001)]],
  ])('is refused with %s', async (key, payments) => {
    await expect(deposit(2000, payments())).rejects.toMatchObject(refusal(key));
    // A refusal leaves no trace, neither in the ledger nor on the job.
    expect([till.ledger(), trade.jobOf(job).deposit]).toEqual([{}, 0]);
  });

  test('shares no cart with goods, and is not taken in practice', async () => {
    const lines = [...(await trade.lines(job, 100)), till.line(await till.product())];
    await expect(till.sell(lines, [cash(1100)])).rejects.toMatchObject(refusal('trade.deposit_on_its_own'));
    await shop.call('session.training', { on: true });
    await expect(deposit(100)).rejects.toMatchObject(refusal('trade.not_in_practice'));
  });

  test('that was never paid in cash is voided without a shift, and corrects the count that missed it', async () => {
    const { id } = await deposit(2000);
    // The drawer should hold 2000 and is counted at 0, so the shift closes 2000 short.
    const { shift } = await shop.call('cash.closeShift', { actual_cash: 0 });
    const request = { id, reason: 'Paid by card', authorized_by: till.personId('owner') };
    // No shift is open now. Naming the closed one lets the void take the 2000 out of what that
    // shift expected, and its difference goes from 2000 short to 0.
    await shop.call('deposits.void', { ...request, explains_shortage: shift.id });
    expect(till.ledger()).toEqual({});
    const corrected = await shop.call('cash.shiftReport', { id: shift.id });
    expect(corrected).toMatchObject({ expectedCash: 0, shift: { expected_cash: 0, difference: 0 } });
  });

  test('is voided once, out of an open drawer, and only until the work is handed over', async () => {
    const [first, second] = [await deposit(2000), await deposit(1000)];
    await shop.call('cash.closeShift', { actual_cash: 3000 });
    await expect(voidDeposit(first.id)).rejects.toMatchObject({ code: 'no_shift' });
    await till.openShifts(['owner']);
    await voidDeposit(first.id);
    await expect(voidDeposit(first.id)).rejects.toMatchObject(refusal('trade.deposit_already_voided'));
    // The ledger keeps the second deposit of 1000. The new drawer stands at -2000, because the
    // money came in during the closed shift and went out during this one.
    expect([till.ledger(), await till.expectedCash()]).toEqual([{ 1000: 1000, 2200: -1000 }, -2000]);

    // The voided deposit no longer counts, so the balance is 5000 - 1000 = 4000.
    const { sale } = await till.sell(await trade.lines(job), [cash(4000)]);
    await expect(voidDeposit(second.id)).rejects.toMatchObject(refusal('trade.deposit_already_used'));
    expect(receiptContext(shop.ctx(), sale.id).work).toMatchObject([
      { ref: trade.jobOf(job).job_no, deposits_paid: 1000 },
    ]);
  });

  test('from another device is found by the work’s uuid, not by that device’s id', async () => {
    await deposit(2000);
    const other = trade.addJob(trade.jobOf(job).customer_id, 100);
    // Stages a line that came from a device where this job had another id, one that here belongs
    // to a different job. Looking it up by `source_id` would give `[0, 1]`.
    shop.db.prepare('UPDATE deposit_receipt_lines SET source_id = ?').run(other);
    const count = async (id: number) =>
      (await shop.call('deposits.forWork', { kind: 'repair_job', id })).length;
    expect([await count(job), await count(other)]).toEqual([1, 0]);
  });
});

describe('the balance of the work', () => {
  test('counts the deposit as revenue, not as a discount', async () => {
    await deposit(2000);
    // Paying the remaining 3000 sells the job at its full 5000. The 2000 held for the customer
    // turns into revenue, and its account drops out of the ledger.
    const { sale } = await till.sell(await trade.lines(job), [cash(3000)]);
    expect(sale).toMatchObject({ total: 5000, discount_total: 0, source: 'repair', source_ref_id: job });
    expect(sale).toMatchObject({ paid_total: 5000, customer_name: 'Amina' });
    expect(till.ledger()).toEqual({ 1000: 5000, 4000: -5000 });
  });

  test('is refused while the deposit is more than the bill', async () => {
    await deposit(5000);
    // The bill falls to 3000 with 5000 already paid. The balance is set to -2000 to match, or the
    // row would contradict its deposit.
    shop.db.exec('UPDATE repair_jobs SET total = 3000, labour_charge = 3000, balance_due = -2000');
    await expect(till.sell(await trade.lines(job), [])).rejects.toMatchObject(
      refusal('trade.deposit_more_than_total'),
    );
  });

  test('is not sold again before the news that another computer handed the work over', async () => {
    await deposit(2000);
    const { sale } = await till.sell(await trade.lines(job), [cash(3000)]);
    // Puts the job back to how it looks on a computer that hasn't heard of the sale yet. The
    // deposit is known to be used, and that alone has to stop a second sale.
    shop.db.exec(`UPDATE repair_jobs SET status = 'ready', sale_id = NULL, balance_due = 3000`);
    await expect(till.sell(await trade.lines(job), [cash(3000)])).rejects.toMatchObject(
      refusal('trade.deposit_already_used'),
    );
    // Restores the handover, so that the job agrees with its sale again when the test ends.
    shop.db.prepare(`UPDATE repair_jobs SET status = 'collected', sale_id = ?, balance_due = 0`).run(sale.id);
  });

  test('holds its deposit again once the last unit is returned, and can be charged again', async () => {
    await deposit(2000);
    const sold = await till.sell(await trade.lines(job), [cash(3000)]);
    await till.refund(sold, [1]);
    // One unit is still sold, so the job stays with its sale and the deposit stays used.
    expect([trade.jobOf(job).sale_id, till.ledger()[2200]]).toEqual([sold.sale.id, undefined]);
    await till.refund(sold, [1]);
    // The returns pay out only the 3000 of the final payment. The 2000 of the deposit remains in
    // the drawer and is owed to the customer again, ready for the next sale of the job.
    expect([trade.jobOf(job).sale_id, till.ledger()]).toEqual([null, { 1000: 2000, 2200: -2000 }]);
    // The customer never owed anything.
    const { customer_id } = trade.jobOf(job);
    expect(runReport(shop.ctx(), 'contact_statement', { customerId: customer_id! }).rows).toMatchObject([
      { kind: 'Brought forward', balance: 0 },
    ]);
    await till.sell(await trade.lines(job), [cash(3000)]);
    expect(till.ledger()).toEqual({ 1000: 5000, 4000: -5000 });
  });

  test('pays its deposit out with the return once the work was cleared', async () => {
    await deposit(2000);
    const sold = await till.sell(await trade.lines(job), [cash(3000)]);
    performReset(shop.ctx(), ['jobs'], { reset_id: 'jobs', backup: '', cloud: 'local_only' });
    await expect(till.voidSale(sold.sale.id)).rejects.toMatchObject(refusal('sales.void_work_cleared'));
    // With the job gone there is nothing that could hold the deposit again. Returning both units
    // therefore pays out all 5000, where the test before this one kept 2000.
    await till.refund(sold, [2]);
    expect([till.ledger(), await till.expectedCash()]).toEqual([{}, 0]);
  });
});

describe('the deposit of cancelled work', () => {
  // Without a code the method is null, which pays out in cash, as the ledger of the 1400 refund
  // shows.
  const refund = (amount: number, code?: string) => ({
    amount,
    method_id: code ? till.methodId(code) : null,
    reason: 'Refund',
    noShift: msg('errors.laundry.refund_needs_shift'),
  });
  // Calls the service directly and not through a channel. `held` is what the tests deposit first,
  // and `how` says where it goes; with nothing given, all of it is kept.
  const release = (how: Partial<DepositRelease>, as: 'owner' | 'manager' = 'owner') =>
    releaseDeposit(shop.ctx(as), {
      reference_type: 'repair_job',
      reference_id: job,
      memo: 'Cancelled',
      held: 2000,
      ...how,
    });

  // What is neither refunded nor turned into credit stays with the shop under 4300. Of 2000, a
  // refund of 1400 leaves 600, and store credit of 1500 leaves 500. A refund by card leaves the
  // drawer at 2000 and takes the money from 1010.
  test.each<[string, () => Partial<DepositRelease>, Record<string, number>]>([
    ['is kept', () => ({}), { 1000: 2000, 4300: -2000 }],
    ['goes back in cash, less a fee', () => ({ refund: refund(1400) }), { 1000: 600, 4300: -600 }],
    ['goes back by card', () => ({ refund: refund(2000, 'card') }), { 1000: 2000, 1010: -2000 }],
    [
      'becomes store credit',
      () => ({
        storeCredit: {
          amount: 1500,
          customer_id: till.value(`SELECT id FROM customers WHERE name = 'Amina'`),
        },
      }),
      { 1000: 2000, 2350: -1500, 4300: -500 },
    ],
  ])('%s', async (_, how, ledger) => {
    await deposit(2000);
    release(how());
    // `releaseDeposit` is called on its own here, so the test cancels the job itself to keep it in
    // line with the released deposit.
    shop.db.prepare(`UPDATE repair_jobs SET status = 'cancelled', balance_due = 0`).run();
    expect([till.ledger(), await till.expectedCash()]).toEqual([ledger, ledger[1000]]);
  });

  // The manager has no shift, as only the owner's was opened, so the same cash refund that works
  // for the owner is refused here.
  test('goes back neither by gift card nor in cash without a shift', () => {
    expect(() => release({ refund: refund(2000, 'gift_card') })).toThrow(/not available/);
    expect(() => release({ refund: refund(2000) }, 'manager')).toThrow(/Open a shift/);
  });
});

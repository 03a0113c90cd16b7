/*
 * Tests payments on a customer's account from end to end: how they are spread over open sales,
 * listed, exported, printed on statements and voided. The tests share a fixture in which one
 * customer owes 2500 on two sales, and nearly all of them go through the same channels as the app.
 * Amounts are whole numbers of the smallest unit, so 1000 is 10.00. After a step they compare the
 * account with the drawer or the ledger, because the three have to move together.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';

import { addDays } from '../../../shared/days.ts';
import type { BesideRequest } from '../../ipc/once.ts';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { addRow } from '../../testing/addRow.ts';
import { assertConsistent, findInconsistencies } from '../../testing/consistency.ts';
import { linesOf } from '../../testing/sampleDocuments.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Goods, type Till, tillOf } from '../../testing/till.ts';
import { momentOf, today } from '../../testing/today.ts';
import { accountTotals } from '../ledger/totals.ts';
import { runReport } from '../reports/runReport.ts';
import type { CheckoutResult } from '../sales/records.ts';
import { statementContext } from './statements.ts';

let shop: Shop;
let till: Till;
let tea: Goods;
let customer_id: number;
let older: CheckoutResult;
let newer: CheckoutResult;

/** Amina owes 10.00 on the older sale, and 15.00 on the newer one after paying 5.00 in cash. */
beforeEach(async () => {
  shop = openShop({ modules: ['accounting'] });
  till = tillOf(shop);
  await till.openShifts(['owner', 'cashier']);
  tea = await till.product();
  customer_id = await till.customer({ name: 'Yusuf, Amina' });
  older = await till.sell([till.line(tea)], [], { customer_id });
  newer = await till.sell([till.line(tea, 2)], [till.pay('cash', 500)], { customer_id });
});
// The database must be consistent after each test, so a test that writes rows directly has to
// bring the stored balance into line as well.
afterEach(() => {
  assertConsistent(shop.db);
  shop.close();
});

type Payment = Partial<ChannelInput<'payments.record'>> & BesideRequest;
/**
 * The extra fields come last so that a case can replace the defaults, including the method with
 * null.
 */
const pay = (amount: number, fields: Payment = {}) =>
  shop.call('payments.record', { customer_id, amount, payment_method_id: till.methodId('cash'), ...fields });
const account = () => shop.call('receivables.customer', { id: customer_id });

it('pays the chosen sale first and then the oldest, into the drawer and the ledger, once for each key', async () => {
  const request = { sale_id: newer.sale.id, request_key: 'double-click' };
  // The chosen sale takes its 1500 first and the remaining 300 go to the older one, which leaves
  // 700. The second call has the same key and gets the first payment back instead of paying again.
  const payment = await pay(1800, request);
  expect(await pay(1800, request)).toEqual(payment);
  expect(payment).toMatchObject({
    receipt_no: 'RCV-000001',
    balance_after: 700,
    allocations: [
      { sale_id: newer.sale.id, amount: 1500, balance_after: 0 },
      { sale_id: older.sale.id, amount: 300, balance_after: 700 },
    ],
  });
  expect(await account()).toMatchObject({ balance: 700, open: [{ id: older.sale.id, status: 'part_paid' }] });
  expect(await till.expectedCash()).toBe(2300);

  // A payment without a method doesn't enter the drawer. Expected cash stays at 500 + 1800 = 2300,
  // and the 700 are booked to account 1010.
  await pay(700, { payment_method_id: null });
  expect(await account()).toMatchObject({ balance: 0, open: [], oldest_due: null });
  expect(await till.expectedCash()).toBe(2300);
  expect(till.ledger()).toMatchObject({ 1000: 2300, 1010: 700 });
  expect(till.ledger()[1100]).toBeUndefined();
});

it('pays the invoices that one transfer is for, and not the oldest', async () => {
  const latest = await till.sell([till.line(tea, 3)], [], { customer_id });
  const transfer = {
    sale_id: latest.sale.id,
    next_sale_ids: [newer.sale.id],
    payment_method_id: till.methodId('transfer'),
  };
  // The two chosen sales owe 3000 + 1500 = 4500 by now. A form that still believes in 3000 was
  // filled in before something changed, so it is refused.
  await expect(pay(4500, { ...transfer, booked_so_far: 3000 })).rejects.toMatchObject({
    key: 'common.form.overtaken',
  });
  expect(await pay(4500, { ...transfer, booked_so_far: 4500 })).toMatchObject({
    allocations: [
      { sale_id: latest.sale.id, amount: 3000 },
      { sale_id: newer.sale.id, amount: 1500 },
    ],
  });
  // The older sale still owes its 1000, although by age it would have come first.
  expect(await account()).toMatchObject({ balance: 1000, open: [{ id: older.sale.id }] });
});

it('has a transfer on the day on which it came, and cash on the day on which it enters the drawer', async () => {
  const paid_on = addDays(today(), -3);
  await pay(700, { paid_on, payment_method_id: till.methodId('card') });
  await pay(300, { paid_on });
  const { lines } = await shop.call('finance.unreconciled', { up_to: paid_on });
  // The card payment alone falls on `paid_on`. The 300 in cash, sent with the same date, are
  // booked today because the drawer receives them today.
  expect(lines).toMatchObject([{ debit: 700, entry_date: paid_on }]);
  const { rows } = runReport(shop.ctx(), 'contact_statement', { customerId: customer_id, from: paid_on });
  expect(rows.filter(({ kind }) => kind === 'Payment')).toMatchObject([
    { date: paid_on, settled: 700 },
    { date: today(), settled: 300 },
  ]);
  // 500 from the sale and 300 from this payment; the card payment adds nothing to the drawer.
  expect(await till.expectedCash()).toBe(800);
});

it('refuses what would clear a debt without money, and writes nothing', async () => {
  // Adds a method of the wanted kind, so that the refusal depends on the kind and not on whether
  // the shop has such a method.
  const method = (kind: string) => ({
    payment_method_id: addRow(shop.db, 'payment_methods', { kind, is_active: 1 }),
  });
  const paidOff = await till.sell([till.line(tea)], [till.pay('cash', 1000)], { customer_id });
  const cases: [number, Payment, string][] = [
    [0, {}, 'errors.cash.amount_must_greater_than_zero'],
    [2501, {}, 'errors.receivables.more_than_owed'],
    [1, method('credit'), 'errors.receivables.account_cannot_pay_account'],
    [1, method('gift'), 'errors.receivables.card_cannot_pay_account'],
    [1, method('voucher'), 'errors.receivables.card_cannot_pay_account'],
    [1, { sale_id: paidOff.sale.id }, 'errors.receivables.sale_not_owing'],
    [1, { customer_id: 999 }, 'errors.missing.customer'],
  ];
  // The dump is taken after the setup and compared after all the cases, so a refusal that had
  // already written something would show up.
  const before = till.dump();
  // The key is also the message of the expectation, which tells which case failed.
  for (const [amount, fields, key] of cases)
    await expect(pay(amount, fields), key).rejects.toMatchObject({ key });
  expect(till.dump()).toEqual(before);
});

it('takes a payment whole when a consignment explains more of the balance than the sales do', async () => {
  const consignment_id = addRow(shop.db, 'consignments', {
    partner_customer_id: customer_id,
    status: 'settled',
  });
  const line_id = addRow(shop.db, 'consignment_lines', {
    consignment_id,
    product_id: tea.id,
    qty_sent: 2,
    qty_sold: 2,
    qty_returned: 0,
    unit_price: 200,
  });
  addRow(shop.db, 'consignment_reports', { consignment_id, line_id, sold: 2, returned: 0 });
  // The rows were written past the services, so the balance doesn't know of the 2 × 200 = 400 yet.
  // The check has to notice that before the balance is set to 2500 + 400 = 2900.
  expect(findInconsistencies(shop.db)).toContainEqual(
    expect.stringContaining('account_balance of customers'),
  );
  shop.db.prepare('UPDATE customers SET account_balance = 2900 WHERE id = ?').run(customer_id);
  expect((await account()).ageing.b0_30).toBe(2900);
  // The sales can take 1000 + 1500 of the 2800. The other 300 belong to no sale, stay out of the
  // allocations, and appear on the receipt as 3.00.
  const payment = await pay(2800);
  expect(payment).toMatchObject({ balance_after: 100, allocations: [{ amount: 1000 }, { amount: 1500 }] });
  const { html } = await shop.call('payments.receiptHtml', { id: payment.id });
  expect(linesOf(html)).toContainEqual(expect.stringMatching(/^Owed for other reasons: .*3\.00$/));
});

it('lists tenders, payments on account and refunds together, with totals over what the person may see', async () => {
  // Sold by the cashier to nobody in particular. Later it shows what a cashier may see, and that
  // such a row has no customer name.
  const cashiers = await till.sell([till.line(tea, 3)], [till.pay('card', 3000)], { as: 'cashier' });
  const voided = await till.sell([till.line(tea)], [till.pay('cash', 1000)]);
  await till.voidSale(voided.sale.id);
  await till.refund(cashiers, [1]);
  // This return only lowers what the sale owes, so no money moves.
  await till.refund(newer, [1]);
  // The older sale takes 1000 and the newer one 200. The reference has a percent sign for the
  // search further down.
  const payment = await pay(1200, { payment_method_id: null, reference: '50% now' });
  // One moment for each row, in the order of their amounts below.
  const moments = { 500: '01', 3000: '02', 1000: '03' };
  for (const [amount, day] of Object.entries(moments)) {
    shop.db
      .prepare('UPDATE sale_payments SET created_at = ? WHERE amount = ?')
      .run(momentOf(`2025-03-${day}T23:59:59`), Number(amount));
  }
  shop.db.prepare('UPDATE sale_returns SET created_at = ?').run(momentOf('2025-03-04T00:00'));
  shop.db.prepare('UPDATE customer_payments SET created_at = ?').run(momentOf('2025-03-05T00:00'));

  // Amounts differ in size or sign, so each expected list shows both which rows were found and
  // their order. Rows without a customer come last even when sorted downwards. An unknown sort is
  // ignored, and page 2 of size 2 has the third and fourth row. The search for `%` finds the
  // reference that contains it and not everything.
  const cases: [ChannelInput<'payments.list'>, number[]][] = [
    [{}, [1200, -1000, 1000, 3000, 500]],
    [{ sort: 'amount' }, [-1000, 500, 1000, 1200, 3000]],
    [{ sort: 'customer_name', dir: 'desc' }, [1200, 500, -1000, 1000, 3000]],
    [{ sort: 'nothing', pageSize: 2, page: 2 }, [1000, 3000]],
    [{ from: '2025-03-02', to: '2025-03-03' }, [1000, 3000]],
    [{ from: addDays('2025-03-05', 1) }, []],
    [{ kind: 'refund' }, [-1000]],
    [{ status: 'voided' }, [1000]],
    [{ customerId: customer_id, userId: 0 }, [1200, 500]],
    [{ paymentMethodId: till.methodId('card'), branchId: shop.branchId }, [3000]],
    [{ search: '%' }, [1200]],
    [{ search: cashiers.sale.receipt_no }, [3000]],
  ];
  for (const [query, amounts] of cases) {
    const { rows } = await shop.call('payments.list', query);
    expect(
      rows.map(({ amount }) => amount),
      JSON.stringify(query),
    ).toEqual(amounts);
  }
  const all = await shop.call('payments.list');
  // The payment covers two sales, and the row names the one with the lowest id.
  expect(all.rows[0]).toMatchObject({ key: `account:${payment.id}`, sale_id: older.sale.id, method: null });
  // 1200 - 1000 + 1000 + 3000 + 500 = 4700. The voided sale counts here with its 1000.
  expect(all.totals).toMatchObject({ amount: 4700, count: 5 });
  expect(all.totals.by_method[0]).toEqual({ method: 'Card', amount: 3000, count: 1 });
  // The cashier sees the one tender of their own sale. The refund of that sale was made by the
  // owner and is left out, from the totals too.
  const own = await shop.call('payments.list', {}, { as: 'cashier' });
  expect(own).toMatchObject({ total: 1, totals: { amount: 3000 }, rows: [{ customer_name: null }] });
  await expect(shop.call('payments.get', payment, { as: 'cashier' })).rejects.toMatchObject({
    code: 'forbidden',
  });

  let file = '';
  shop.platform.saveFile = async ({ contents }) => {
    file = String(contents);
    return { path: 'payments.csv' };
  };
  // A page size of 1 has no effect on the file, which gets both rows from the 4th on.
  expect((await shop.call('payments.exportCsv', { from: '2025-03-04', pageSize: 1 })).rows).toBe(2);
  // The file starts with a byte order mark. The customer is quoted because the name contains a
  // comma, and the empty cells stand for the missing invoice and method.
  expect(file.split('\n')).toEqual([
    '\uFEFFdate,kind,document,invoice,customer,method,reference,cashier,branch,status,amount',
    expect.stringMatching(
      /^2025-03-05 00:00,account,RCV-000001,,"Yusuf, Amina",,50% now,Ada Owner,.+,received,12.00$/,
    ),
    expect.stringMatching(/,refund,.+,refunded,-10.00$/),
  ]);

  // What goes onto an account is no money either.
  const paid = await till.sell([till.line(tea)], [till.pay('cash', 1000)], { customer_id });
  // The list still has the one earlier refund, with its 1000.
  await till.refund(paid, [1], { refund_method_id: till.methodId('credit') });
  expect(await shop.call('payments.list', { kind: 'refund' })).toMatchObject({
    total: 1,
    totals: { amount: -1000 },
  });
});

it('a statement has what is still owed and the payments that the person may see', async () => {
  // The first payment closes the older sale, and the 400 leave 1500 - 400 = 1100 on the newer one.
  await pay(1000);
  await pay(400);
  expect(statementContext(shop.ctx(), [customer_id]).customers).toMatchObject([
    {
      balance: 1100,
      open: [{ id: newer.sale.id, balance_due: 1100 }],
      payments: [{ amount: 400 }, { amount: 1000 }],
    },
  ]);
  // The cashier gets the full balance, but not the payments, which the owner recorded.
  expect(statementContext(shop.ctx('cashier'), [customer_id]).customers).toMatchObject([
    { balance: 1100, payments: [] },
  ]);
});

it('takes over a debt from a notebook, corrects it, and takes money for it', async () => {
  const owedBefore = (owed_before: number, as: 'owner' | 'cashier' = 'owner') =>
    shop.call('customers.save', { id: customer_id, name: 'Yusuf, Amina', owed_before }, { as });
  // Account 3000 is taken out of the ledger, because it is the one expected to change against
  // 1100.
  const { 3000: opened, ...ledger } = till.ledger();
  await owedBefore(50000);
  // The second call replaces the first figure and doesn't add to it: 2500 for the sales + 5000 =
  // 7500.
  expect(await owedBefore(5000)).toMatchObject({ owed_before: 5000, account_balance: 7500 });
  await expect(owedBefore(0, 'cashier')).rejects.toMatchObject({
    key: 'errors.customers.terms_need_approval',
  });
  expect(till.ledger()).toEqual({ ...ledger, 1100: 7500, 3000: opened! - 5000 });
  // An opening debt and its correction move no money, so the payments list stays empty.
  expect(await shop.call('payments.list', { kind: 'account' })).toMatchObject({ total: 0 });
  // The correction is an entry of its own: 50000 charged and 45000 settled leave the 5000.
  const { rows } = runReport(shop.ctx(), 'contact_statement', { customerId: customer_id, from: today() });
  expect(rows.filter(({ kind }) => kind === 'Brought forward')).toMatchObject([
    { charged: 50000 },
    { settled: 45000 },
  ]);
  expect(statementContext(shop.ctx(), [customer_id]).customers).toMatchObject([
    { balance: 7500, payments: [] },
  ]);

  // What was bought here is paid first.
  await pay(7000);
  expect(await account()).toMatchObject({ balance: 500, open: [] });
  await owedBefore(4500);
  expect((await account()).balance).toBe(0);
});

const voidPayment = (id: number) =>
  shop.call('payments.void', { id, reason: 'Bounced', authorized_by: till.personId('owner') });

it('voids a payment: what it paid is owed again, its cash leaves the drawer, and the sale can be voided', async () => {
  // Ledger, drawer and account are noted together, so that the voids have to restore all three.
  const before = { ledger: till.ledger(), cash: await till.expectedCash(), account: await account() };
  // Without a chosen sale the oldest comes first: 1000 for the older sale and 800 for the newer
  // one.
  const cash = await pay(1800);
  const cheque = await pay(200, { payment_method_id: till.methodId('cheque') });
  for (const { id } of [cash, cheque]) {
    expect(await voidPayment(id)).toMatchObject({ reference: id === cash.id ? 'RCV-000001' : 'RCV-000002' });
    await expect(voidPayment(id)).rejects.toMatchObject({ key: 'errors.receivables.payment_already_voided' });
  }
  expect({ ledger: till.ledger(), cash: await till.expectedCash(), account: await account() }).toEqual(
    before,
  );

  const shift = { id: till.value('SELECT shift_id FROM customer_payments WHERE id = ?', cash.id) };
  const { accountPayments } = await shop.call('cash.shiftReport', shift);
  // A void adds a payment with the opposite sign and leaves the first one standing, so the shift
  // shows both.
  expect(accountPayments.map(({ amount }) => amount)).toEqual([1800, 200, -1800, -200]);

  expect((await shop.call('payments.receiptHtml', { id: cash.id })).html).toContain('VOIDED');

  const { rows, totals } = await shop.call('payments.list', { kind: 'account' });
  // A payment that was voided and the one that voids it both count as voided, and together they
  // come to zero.
  expect(rows.map(({ amount, status }) => [amount, status])).toEqual(
    [-200, -1800, 200, 1800].map((amount) => [amount, 'voided']),
  );
  expect(totals.amount).toBe(0);
  // No payment holds the older sale any more, so it can be voided, and the 1500 of the newer one
  // remain.
  expect(await till.voidSale(older.sale.id)).toMatchObject({ status: 'voided' });
  expect((await account()).balance).toBe(1500);
});

it('leaves the bank of a past month as its statement has it when a payment goes to another customer later', async () => {
  const paid_on = addDays(today(), -40);
  // What account 1010 holds at the end of the given day, as debit less credit.
  const bank = (to: string) =>
    accountTotals(shop.ctx(), { to, code: '1010' }).map((of) => of.debit - of.credit);
  const transfer = { paid_on, payment_method_id: till.methodId('transfer') };
  const { id } = await pay(800, transfer);
  const approved = { reason: 'Of another customer', authorized_by: till.personId('owner') };
  // It can't have gone back before it came.
  await shop.call('payments.void', { id, ...approved, voided_on: addDays(paid_on, -1) });
  // The void asks for the day before the payment, but takes effect on the day of the payment. The
  // account is therefore 0 on both days and never below.
  expect([bank(addDays(paid_on, -1)), bank(paid_on)]).toEqual([[0], [0]]);
  await pay(800, transfer);
  // Entered again with the old date, the 800 are back on the day on which the bank received them.
  expect(bank(paid_on)).toEqual([800]);
});

it('voids a payment of goods that came back since as credit on the account', async () => {
  const payment = await pay(2500);
  await till.refund(older, [1], { refund_method_id: till.methodId('credit') });
  // The payment had settled all 2500, and the return then gave 1000 of credit. After the void that
  // credit covers the older sale, so only the 1500 of the newer one are open.
  await voidPayment(payment.id);
  expect(await account()).toMatchObject({ balance: 1500, open: [{ id: newer.sale.id, balance_due: 1500 }] });
});

it('voids a cheque that came with the sale: the customer owes it, and what came back since is taken off', async () => {
  const paidAtTill = () => till.sell([till.line(tea, 3)], [till.pay('cheque', 3000)], { customer_id });
  const [kept, returned] = [await paidAtTill(), await paidAtTill()];
  await till.refund(returned, [1], { refund_method_id: till.methodId('credit') });
  // The two cheques settled their sales, so only the return shows: 2500 - 1000 = 1500.
  expect((await account()).balance).toBe(1500);
  // The id is one of a tender and not of a payment on the account, so `kind` has to say which of
  // the two is meant.
  const bounce = ({ payments }: CheckoutResult) =>
    shop.call('payments.void', {
      id: payments[0]!.id,
      kind: 'sale',
      reason: 'Bounced',
      authorized_by: till.personId('owner'),
    });
  for (const sold of [kept, returned]) {
    await bounce(sold);
    await expect(bounce(sold)).rejects.toMatchObject({ key: 'errors.receivables.payment_already_voided' });
  }
  // Both cheques of 3000 are owed again: 1500 + 6000 = 7500. The sale that was paid at the till
  // now has a due date, 30 days after its own date.
  expect(await account()).toMatchObject({
    balance: 7500,
    open: expect.arrayContaining([
      expect.objectContaining({
        id: kept.sale.id,
        balance_due: 3000,
        due_date: addDays(kept.sale.sale_date, 30),
      }),
    ]),
  });
  expect(till.ledger()).toMatchObject({ 1100: 7500, 1000: 500 });
  const { rows, totals } = await shop.call('payments.list', { paymentMethodId: till.methodId('cheque') });
  // The tenders stay listed beside the negative payments that take them back, all of them as
  // voided.
  expect(rows.map(({ amount, status }) => [amount, status])).toEqual(
    [-3000, -3000, 3000, 3000].map((amount) => [amount, 'voided']),
  );
  expect(totals.amount).toBe(0);

  // Paid after all, in cash: the void of the sale would give the cheque back instead.
  await pay(3000, { sale_id: kept.sale.id });
  await expect(till.voidSale(kept.sale.id)).rejects.toMatchObject({
    key: 'errors.receivables.void_has_payments',
  });
});

it('voids each of several equal cheques that came with a sale by itself', async () => {
  // Same sale, method and amount, so the cheques differ only in their reference and their place
  // among the tenders.
  const cheques = ['Jan', 'Feb', 'Mar'].map((reference) => till.pay('cheque', 1000, { reference }));
  const { payments } = await till.sell([till.line(tea, 3)], cheques, { customer_id });
  const before = (await account()).balance;
  const authorized_by = till.personId('owner');
  // The first cheque is left alone. The voids of the second and third carry the sale's uuid with
  // `/1` and `/2` added, so one void can't pass for another.
  for (const { id } of payments.slice(1))
    await shop.call('payments.void', { id, kind: 'sale', reason: 'Bounced', authorized_by });
  expect((await account()).balance).toBe(before + 2000);
  // Limited to tenders, because the payments that void them are listed under the kind `account`.
  const { rows } = await shop.call('payments.list', {
    paymentMethodId: till.methodId('cheque'),
    kind: 'sale',
  });
  const statuses = Object.fromEntries(rows.map(({ reference, status }) => [reference, status]));
  expect(statuses).toEqual({ Jan: 'received', Feb: 'voided', Mar: 'voided' });
});

/*
 * Tests suppliers through the shop's own calls: what is owed to them, payments, refunds, discounts
 * and voids, and how these show in the ledger, the cash drawer and the reports. Every test starts
 * with a newly opened shop, and afterwards the database is checked for consistency, so a test can
 * fail there although its own expectations held. Money is in hundredths, so 1000 stands for 10.00.
 * Ledger figures are signed and a complete ledger adds up to zero, which helps when a figure has
 * to be worked out by hand.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { addDays } from '../../../shared/days.ts';
import { type Buyer, buyerOf } from '../../testing/buyer.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { recordSavedFiles } from '../../testing/savedFiles.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Till, tillOf } from '../../testing/till.ts';
import { today } from '../../testing/today.ts';
import { runReport } from '../reports/runReport.ts';

let shop: Shop;
let buyer: Buyer;
let till: Till;
beforeEach(() => {
  shop = openShop({ modules: ['purchasing', 'suppliers', 'serials', 'accounting'] });
  buyer = buyerOf(shop);
  till = tillOf(shop);
});
afterEach(() => {
  // The check reads the database, so it has to come before the shop is closed.
  assertConsistent(shop.db);
  shop.close();
});

/** An order of 10 at 10.00, received in full. */
async function delivered(supplier_id?: number) {
  // Without a supplier id each call ends up with a different supplier. Tests that need an order of
  // somebody else rely on that.
  const order = await buyer.order([{ ...(await buyer.product()), quantity: 10, unit_cost: 1000 }], {
    supplier_id,
  });
  await buyer.receive(order, [10]);
  return order;
}

it('numbers a new supplier, and an edit never touches its number or what it is owed', async () => {
  const mill = await shop.call('suppliers.save', { name: ' Mill ', phone: '0700', contact_person: '' });
  expect(mill).toMatchObject({ name: 'Mill', code: 'SUP-00001', phone: '0700', contact_person: null });
  await delivered(mill.id);
  // A field left out of an edit is cleared, so the phone number becomes null, while the code and
  // the balance from the delivery stay.
  expect(await shop.call('suppliers.save', { id: mill.id, name: 'New Mill' })).toMatchObject({
    name: 'New Mill',
    code: 'SUP-00001',
    phone: null,
    balance: 10_000,
  });
  await expect(shop.call('suppliers.save', { id: 99, name: 'Nobody' })).rejects.toMatchObject({
    key: 'errors.missing.supplier',
  });
});

it('settles the whole amount, pays out what is not withheld, and pays once for a repeated request', async () => {
  const order = await delivered();
  const payment = {
    supplier_id: order.supplier_id,
    purchase_order_id: order.id,
    amount: 6000,
    withholding_rate: 5,
    payment_method_id: till.methodId('cash'),
    request_key: 'payment-1',
  };
  await shop.call('purchasing.pay', payment);
  // The same request key returns the first result instead of paying again; a second payment would
  // make the total 12,000.
  expect(await shop.call('purchasing.pay', payment)).toMatchObject({ paid_total: 6000 });
  const supplier = await shop.call('suppliers.pay', { supplier_id: order.supplier_id, amount: 4500 });
  expect(supplier).toMatchObject({ balance: -500, summary: { paid: 10_500 } });
  // Of the 6000, 5% or 300 is withheld, and 5700 leaves the cash. The whole 6000 counts as
  // settled, so with the later 4500 the supplier has been overpaid by 500.
  expect(till.ledger()).toEqual({ 1000: -5700, 1010: -4500, 1200: 10_000, 2000: 500, 2400: -300 });
});

it('settles what a supplier waives for early payment, which leaves no money and comes back when it is voided', async () => {
  const { supplier_id } = await delivered();
  const ledger = till.ledger();
  const cash = { payment_method_id: till.methodId('cash'), from_drawer: true };
  await shop.call('cash.openShift', { opening_float: 10_000 });
  const pay = (discount: number) =>
    shop.call('suppliers.pay', { supplier_id, amount: 10_000, discount, withholding_rate: 5, ...cash });
  // A discount may not exceed the amount it is part of.
  await expect(pay(10_001)).rejects.toMatchObject({ details: { field: 'amount' } });
  const { balance, payments } = await pay(200);
  expect(balance).toBe(0);
  // The discount comes off first: 10,000 less 200 is 9800, of which 5% or 490 is withheld, and
  // 9310 is paid out. That leaves 690 of the 10,000 in the drawer.
  expect(till.ledger()).toEqual({ 1000: -9310, 1200: 10_000, 2400: -490, 4300: -200 });
  expect(await till.expectedCash()).toBe(690);
  const { rows } = runReport(shop.ctx(), 'contact_statement', { supplierId: supplier_id });
  // The statement shows the discount as a row of its own, so 200 and 9800 together settle the
  // delivery.
  expect(rows).toMatchObject([{}, { kind: 'Discount', settled: 200 }, { settled: 9800, balance: 0 }]);
  expect(await shop.call('suppliers.voidPayment', { id: payments[0]!.id })).toMatchObject({
    balance: 10_000,
  });
  // Voiding must undo the discount and the withholding as well as the cash, so the ledger is
  // compared with the one from before the payment.
  expect([till.ledger(), await till.expectedCash()]).toEqual([ledger, 10_000]);
});

it('takes the tax in a discount off the tax that was paid on the deliveries which it is for', async () => {
  const [goods, books] = [await buyer.product(), await buyer.product()];
  const order = await buyer.order([
    { ...goods, quantity: 10, unit_cost: 1000, tax_rate: 19 },
    { ...books, quantity: 5, unit_cost: 1000, tax_rate: 7 },
  ]);
  const { supplier_id } = order;
  await buyer.receive(order, [10, 5]);
  const later = { supplier_id };
  await buyer.receive(await buyer.order([{ ...goods, quantity: 1, unit_cost: 500 }], later), [1]);
  const taxes = () => runReport(shop.ctx(), 'purchase_tax', {}).rows;
  // The first order costs 10,000 + 1900 and 5000 + 350, together 17,250, and the payment covers
  // exactly that. The later 500 stays owed, and no discount may touch it.
  const { payments } = await shop.call('suppliers.pay', { supplier_id, amount: 17_250, discount: 345 });
  // The discount of 345 is 2% of the bill and splits into 300 of goods and 45 of tax. Tax falls
  // from 2250 to 2205, and each rate loses its own 2%: 1900 becomes 1862, and 350 becomes 343.
  expect(till.ledger()).toMatchObject({ 1010: -16_905, 2000: -500, 2100: 2205, 4300: -300 });
  expect(taxes()).toMatchObject([
    { tax_rate: 19, taxable: 9800, tax: 1862 },
    { tax_rate: 7, taxable: 4900, tax: 343 },
    { tax_rate: 0, taxable: 500 },
  ]);
  await shop.call('suppliers.voidPayment', { id: payments[0]!.id });
  expect(till.ledger()).toMatchObject({ 2000: -17_750, 2100: 2250 });
  expect(taxes()).toMatchObject([{ tax: 1900 }, { tax: 350 }, { tax: 0 }]);
});

it('takes the tax in the discounts on parts of a bill and on a carrier’s off the tax that was paid', async () => {
  const order = await buyer.order([
    { ...(await buyer.product()), quantity: 10, unit_cost: 1000, tax_rate: 7 },
  ]);
  await buyer.receive(order, [10]);
  const supplier_id = await buyer.supplier('Carrier');
  // The costs refer to the order of the goods but are owed to the carrier, so one order leads to
  // bills from two suppliers with different tax rates.
  const bill = { purchase_order_id: order.id, supplier_id, reason: 'Waybill 88', tax_rate: 20 };
  await shop.call('purchasing.addCosts', { ...bill, amount: 10_000 });
  // With tax the carriage comes to 12,000, so 240 is 2%: 200 net and 40 tax. The next payment
  // settles half of the 10,700 for the goods, and its 107 splits into 100 and 7. The net parts
  // make up the 300 below.
  await shop.call('suppliers.pay', { supplier_id, amount: 12_000, discount: 240 });
  await shop.call('suppliers.pay', { supplier_id: order.supplier_id, amount: 5350, discount: 107 });
  // 2,000 less 40 for the carriage, and 700 less 7 for the goods.
  expect(till.ledger()).toMatchObject({ 1010: -11_760 - 5243, 2000: -5350, 2100: 2653, 4300: -300 });
});

it('pays a bill once when two people pay it at the same moment, and again when that is meant', async () => {
  const { supplier_id } = await delivered();
  // `request_key` recognises a repeated request, and `booked_so_far` is the balance that the payer
  // had seen. Two people have different keys, so the outdated balance is what gives the second one
  // away.
  const pay = (request_key: string, booked_so_far: number) => {
    const payment = { supplier_id, amount: 10_000, request_key, booked_so_far };
    return shop.call('suppliers.pay', payment);
  };
  expect(await pay('first dialog', 10_000)).toMatchObject({ balance: 0 });
  await expect(pay('second dialog', 10_000)).rejects.toMatchObject({ code: 'overtaken' });
  // The answer had got lost, and the dialog has read the new balance meanwhile.
  expect(await pay('first dialog', 0)).toMatchObject({ balance: 0 });
  // A new key with the current balance is a payment that is meant, even though nothing is owed any
  // more.
  expect(await pay('an advance', 0)).toMatchObject({ balance: -10_000 });
});

it('takes cash for a supplier out of the open drawer, whose count then agrees', async () => {
  const { supplier_id } = await delivered();
  const payment = {
    supplier_id,
    amount: 2000,
    withholding_rate: 5,
    payment_method_id: till.methodId('cash'),
    from_drawer: true,
  };
  // Tried before a shift is opened, because cash from the drawer needs one.
  await expect(shop.call('suppliers.pay', payment)).rejects.toMatchObject({ code: 'no_shift' });
  await shop.call('cash.openShift', { opening_float: 5000 });
  await shop.call('suppliers.pay', payment);
  // Of the 2000, 100 is withheld, so 1900 leaves the drawer and 3100 of the 5000 must be counted.
  // The supplier is still credited with the full 2000.
  expect(await shop.call('cash.closeShift', { actual_cash: 3100 })).toMatchObject({
    shift: { difference: 0 },
  });
  expect(till.ledger()).toMatchObject({ 1000: -1900, 2000: -8000, 2400: -100 });
});

it('takes back from a supplier what they owe, and not more', async () => {
  const order = await delivered();
  const { supplier_id } = order;
  await shop.call('suppliers.pay', { supplier_id, amount: 10_000 });
  await buyer.sendBack(order, [4]);
  await shop.call('cash.openShift', { opening_float: 5000 });
  const cash = { payment_method_id: till.methodId('cash'), from_drawer: true };
  const refund = (amount: number, more = {}) =>
    shop.call('suppliers.pay', { supplier_id, amount, refund: true, ...more });
  // Four pieces went back after everything had been paid, so the supplier owes 4000, and 4001 is
  // one too much.
  await expect(refund(4001)).rejects.toMatchObject({ key: 'errors.suppliers.refund_above_credit' });
  await refund(1500, { ...cash, withholding_rate: 10 });
  expect(await refund(2500)).toMatchObject({ balance: 0, summary: { paid: 6000, returned: 4000 } });
  await expect(refund(1)).rejects.toMatchObject({ key: 'errors.suppliers.refund_above_credit' });
  // The withholding rate has no effect on a refund: all 1500 reaches the drawer. The other 2500
  // goes back to where the 10,000 was paid from, which leaves 7500 paid there.
  expect(till.ledger()).toEqual({ 1000: 1500, 1010: -7500, 1200: 6000 });
  expect(await shop.call('cash.closeShift', { actual_cash: 6500 })).toMatchObject({
    shift: { difference: 0 },
  });
});

it('keeps a payment, and what was entered wrongly, in the month in which the bank has it', async () => {
  const { supplier_id } = await delivered();
  const paid_on = addDays(today(), -40);
  // The period ends before today, so the delivery, which is booked today, is outside it. The
  // statement therefore closes at -3000 after one payment, as if paid in advance.
  const lastMonth = { from: paid_on, to: addDays(today(), -35) };
  const bank = () => shop.call('finance.unreconciled', { up_to: lastMonth.to }).then(({ lines }) => lines);
  const pay = () => shop.call('suppliers.pay', { supplier_id, amount: 3000, paid_on });
  const balances = () => {
    const statement = runReport(shop.ctx(), 'contact_statement', { supplierId: supplier_id, ...lastMonth });
    const payments = runReport(shop.ctx(), 'supplier_payments', lastMonth);
    return [statement.meta?.closing, payments.totals?.amount];
  };
  await pay();
  expect(await bank()).toMatchObject([{ credit: 3000, entry_date: paid_on }]);
  expect(balances()).toEqual([-3000, 3000]);

  const { payments } = await pay();
  expect(balances()).toEqual([-6000, 6000]);
  await shop.call('suppliers.voidPayment', { id: payments[0]!.id });
  expect(balances()).toEqual([-3000, 3000]);
  // Voiding adds an opposite entry in the earlier period instead of removing the payment. The bank
  // lines show both credits and the debit, while the balances fall back to a single payment.
  expect(await bank()).toMatchObject([{ credit: 3000 }, { credit: 3000 }, { debit: 3000 }]);

  // A drawer pays today, whatever day is given.
  await shop.call('cash.openShift', { opening_float: 5000 });
  const drawer = { payment_method_id: till.methodId('cash'), from_drawer: true };
  await shop.call('suppliers.pay', { supplier_id, amount: 100, paid_on, ...drawer });
  // Unchanged, because the drawer payment was booked today in spite of the earlier date it was
  // given.
  expect(balances()).toEqual([-3000, 3000]);
});

it('leaves the tax of a declared month alone when a payment with a discount is entered or voided later', async () => {
  const order = await buyer.order([
    { ...(await buyer.product()), quantity: 1, unit_cost: 10_000, tax_rate: 20 },
  ]);
  await buyer.receive(order, [1]);
  const { supplier_id } = order;
  const paid_on = addDays(today(), -40);
  const tax = (from: string, to: string) =>
    runReport(shop.ctx(), 'purchase_tax', { from, to }).totals?.tax ?? 0;
  // The first figure is the tax on the day of the payment, the second that of today.
  const taxes = () => [tax(paid_on, paid_on), tax(today(), today())];
  const { payments } = await shop.call('suppliers.pay', {
    supplier_id,
    amount: 12_000,
    discount: 240,
    paid_on,
  });
  // The discount of 240 holds 40 of tax. Although the payment is dated 40 days back, the 40 comes
  // off today's 2000, and the earlier day stays at 0.
  expect(taxes()).toEqual([0, 1960]);
  expect(till.ledger()).toMatchObject({ 1010: -11_760, 2100: 1960, 4300: -200 });
  await shop.call('suppliers.voidPayment', { id: payments[0]!.id });
  expect(taxes()).toEqual([0, 2000]);
});

it('voids a payment that was entered wrongly, also one from a drawer that was counted since', async () => {
  const order = await delivered();
  const { supplier_id } = order;
  await shop.call('cash.openShift', { opening_float: 5000 });
  // Ledger, drawer and amount owed are recorded together, since a void has to restore all three.
  // The second round of the loop compares with the same figures, so it also depends on the first
  // having left nothing behind.
  const before = { ledger: till.ledger(), cash: await till.expectedCash(), owed: buyer.balance(order) };
  const pay = async (fields: object) => {
    const { payments } = await shop.call('suppliers.pay', { supplier_id, amount: 1000, ...fields });
    return payments[0]!.id;
  };
  const fromDrawer = { payment_method_id: till.methodId('cash'), from_drawer: true, withholding_rate: 10 };
  for (const fields of [{ purchase_order_id: order.id }, fromDrawer]) {
    const id = await pay(fields);
    const { payments } = await shop.call('suppliers.voidPayment', { id });
    // The newest entry comes first: the opposite entry, then the payment it voids. Both carry the
    // state, and a second attempt to void is refused.
    expect(payments.slice(0, 2)).toMatchObject([
      { amount: -1000, state: 'voided' },
      { id, state: 'voided' },
    ]);
    await expect(shop.call('suppliers.voidPayment', { id })).rejects.toMatchObject({
      key: 'errors.receivables.payment_already_voided',
    });
    const after = { ledger: till.ledger(), cash: await till.expectedCash(), owed: buyer.balance(order) };
    expect(after).toEqual(before);
  }
  expect(await shop.call('purchasing.get', { id: order.id })).toMatchObject({ paid_total: 0 });

  // The money never left, and the count found it too much.
  const id = await pay(fromDrawer);
  // With 10% withheld, 900 should have left the drawer, so 4100 was expected and 5000 is 900 too
  // much. Voiding the payment after the count brings the difference to 0.
  await shop.call('cash.closeShift', { actual_cash: 5000 });
  await shop.call('suppliers.voidPayment', { id });
  expect(till.ledger()).toEqual(before.ledger);
  expect((await shop.call('cash.shifts')).rows).toMatchObject([{ difference: 0 }]);
});

it('counts what a drawer had paid once, also where it was first entered for another supplier', async () => {
  const [wrong, right] = [await delivered(), await delivered()];
  await shop.call('cash.openShift', { opening_float: 5000 });
  const cash = { amount: 1000, payment_method_id: till.methodId('cash') };
  const paid = { ...cash, supplier_id: wrong.supplier_id, from_drawer: true };
  const { payments } = await shop.call('suppliers.pay', paid);
  await shop.call('cash.closeShift', { actual_cash: 4000 });
  const yesterday = `${addDays(today(), -1)}T12:00:00.000Z`;
  // This changes every shift in the table, so it must run while the first is the only one.
  shop.db.prepare('UPDATE cash_shifts SET opened_at = ?, closed_at = ?').run(yesterday, yesterday);
  const ledger = till.ledger();

  await shop.call('cash.openShift', { opening_float: 5000 });
  await shop.call('suppliers.voidPayment', { id: payments[0]!.id });
  const again = { ...cash, supplier_id: right.supplier_id, paid_on: today() };
  // Voiding the first payment leaves yesterday's drawer 1000 short, and the new payment names that
  // shift as the one it explains. The ledger ends as it was, and today's drawer keeps its 5000.
  await shop.call('suppliers.pay', { ...again, explains_shortage: 1 });
  expect([till.ledger(), await till.expectedCash()]).toEqual([ledger, 5000]);
  // Shifts are listed newest first, so the second row is yesterday's.
  expect((await shop.call('cash.shifts')).rows[1]).toMatchObject({ difference: 0 });
});

it('refuses a bad payment and leaves nothing of it', async () => {
  const { supplier_id } = await delivered();
  const foreign = await delivered();
  const before = till.dump();
  for (const [fields, key] of [
    [{ amount: 0 }, 'errors.cash.amount_must_greater_than_zero'],
    [{ withholding_rate: 100 }, 'errors.suppliers.withholding_percentage_below_100'],
    [{ supplier_id: 99 }, 'errors.missing.supplier'],
    [{ purchase_order_id: 99 }, 'errors.missing.purchase_order'],
    [{ purchase_order_id: foreign.id }, 'errors.purchasing.order_from_different_supplier'],
    [{ payment_method_id: till.methodId('credit') }, 'errors.sales.selected_payment_method_not_available'],
  ] as const) {
    // Each case replaces one field of a payment that is otherwise valid, so the expected error can
    // come from that field alone.
    await expect(shop.call('suppliers.pay', { supplier_id, amount: 100, ...fields })).rejects.toMatchObject({
      key,
    });
  }
  // Compared once after all cases, so a trace left by any of them makes the test fail.
  expect(till.dump()).toEqual(before);
});

it('deletes a supplier only when nothing is owed to it', async () => {
  const { supplier_id: id } = await delivered();
  // This leaves 0.01 owed, the smallest debt that must still prevent the deletion.
  await shop.call('suppliers.pay', { supplier_id: id, amount: 9999 });
  await expect(shop.call('suppliers.delete', { id })).rejects.toMatchObject({
    key: 'errors.suppliers.supplier_still_owed_money_cannot_deleted',
  });
  await shop.call('suppliers.pay', { supplier_id: id, amount: 501 });
  await shop.call('suppliers.delete', { id });
  expect((await shop.call('suppliers.list')).rows).toEqual([]);
  // The supplier disappears from the list but can still be opened by id. A negative balance, where
  // the supplier owes the shop, does not prevent deletion.
  expect(await shop.call('suppliers.get', { id })).toMatchObject({ is_active: 0, balance: -500 });
});

it('brings a deleted supplier back when goods arrive that must be paid', async () => {
  const id = await buyer.supplier('Mill');
  const order = await buyer.order([{ ...(await buyer.product()), quantity: 2, unit_cost: 500 }], {
    supplier_id: id,
  });
  // Deleting works although an order is open, because nothing is owed before the goods arrive.
  await shop.call('suppliers.delete', { id });
  await buyer.receive(order, [2]);
  expect((await shop.call('suppliers.list')).rows).toMatchObject([{ id, balance: 1000 }]);
  await buyer.sendBack(order, [1]);
  expect(buyer.balance(order)).toBe(500);
});

it('values what was bought by the box at the price of the box', async () => {
  const supplier_id = await buyer.supplier();
  // A nail costs 0.4, which would round to 0, so a value worked out from single pieces would lose
  // the whole amount. By the box it is 2 * 400 = 800.
  const nails = { ...(await buyer.product({ name: 'Nails', caseOf: 1000 })), quantity: 2, unit_cost: 400 };
  const biscuits = { ...(await buyer.product({ name: 'Tea', caseOf: 12 })), quantity: 4.5, unit_cost: 615 };
  const order = await buyer.order([nails, { ...biscuits, tax_rate: 7.5 }], { supplier_id });
  await buyer.receive(order, [2, 4.5]);
  const { items, summary } = await shop.call('suppliers.get', { id: supplier_id });
  // The tea comes first because more was spent on it: 4.5 * 615 = 2767.5, rounded to 2768, without
  // its 7.5% tax. The last cost is that of a box, not of a piece.
  expect(items.map(({ spent, last_unit_cost }) => [spent, last_unit_cost])).toEqual([
    [2768, 615],
    [800, 400],
  ]);
  expect(summary.received_value).toBe(3568);
});

it('adds up the placed orders, and takes the last cost from the latest order that was paid for', async () => {
  const supplier_id = await buyer.supplier();
  const goods = await buyer.product({ name: 'Rice' });
  const line = (unit_cost: number) => [{ ...goods, quantity: 10, unit_cost }];
  // The order with the later date is entered first, so picking the latest by id instead of by date
  // would give the wrong cost.
  const latest = await buyer.order(line(120), { supplier_id, order_date: '2026-03-01' });
  await buyer.receive(latest, [4]);
  await buyer.sendBack(latest, [1]);
  await buyer.receive(await buyer.order(line(100), { supplier_id, order_date: '2026-01-01' }), [10]);
  await buyer.draft(line(999), { supplier_id });
  // The free order has the latest date. It counts towards the orders, the quantity and the last
  // order date, but must not become the last cost.
  await buyer.order(line(0), { supplier_id, order_date: '2026-04-01' });

  const history = await shop.call('suppliers.get', { id: supplier_id });
  // Spent is what was delivered: 4 * 120 + 10 * 100 = 1480. The piece sent back is not taken off
  // here; it shows as 120 returned and lowers the balance to 1360.
  expect(history.items).toMatchObject([
    {
      name: 'Rice',
      orders: 3,
      ordered: 30,
      received: 14,
      spent: 1480,
      last_ordered: '2026-04-01',
      last_unit_cost: 120,
    },
  ]);
  expect(history.summary).toEqual({
    orders: 3,
    open_orders: 2,
    ordered_value: 2200,
    received_value: 1480,
    paid: 0,
    returned: 120,
    first_order: '2026-01-01',
    last_order: '2026-04-01',
  });
  // The list has four orders where the summary counts three, because it includes the draft.
  expect([history.orders.length, history.returns.length, history.balance]).toEqual([4, 1, 1360]);
});

it('imports row by row, and exports every page without letting a name run as a formula', async () => {
  const rows = [
    { name: '=HYPERLINK("x")', phone: '+234 700' },
    { name: 'Mill, Ltd' },
    { name: ' ' },
    { name: 'Long', phone: '1'.repeat(41) },
    ...Array.from({ length: 510 }, (_, index) => ({ name: `Farm ${index}` })),
  ];
  // Of 514 rows two are refused, the blank name and the phone number of 41 characters, and the
  // others are still imported. Row numbers are two higher than the array index, so the third entry
  // is reported as row 4.
  expect(await shop.call('suppliers.import', { rows })).toMatchObject({
    imported: 512,
    errors: [{ row: 4, key: 'errors.suppliers.supplier_name_required' }, { row: 5 }],
  });
  const files = recordSavedFiles(shop);
  const saved = await shop.call('suppliers.exportCsv');
  const lines = files[0]!.text.split('\n');
  // One line more than there are suppliers, for the header.
  expect([saved.rows, lines.length]).toEqual([512, 513]);
  // The name that starts with an equals sign gets an apostrophe in front, and its quotes are
  // doubled. The phone number keeps its plus sign as it is.
  expect(lines.slice(-2)).toEqual([
    'SUP-00002,"Mill, Ltd",,,,,,0,0.00',
    `SUP-00001,"'=HYPERLINK(""x"")",,+234 700,,,,0,0.00`,
  ]);
  expect((await shop.call('suppliers.list', { search: '+234' })).total).toBe(1);
  // A percent sign is searched for literally. Taken as a wildcard it would match every supplier.
  expect((await shop.call('suppliers.list', { search: '%' })).total).toBe(0);
});

it('pays from the drawer that was counted short of it, where the payment is entered later', async () => {
  const { supplier_id } = await delivered();
  await shop.call('cash.openShift', { opening_float: 10_000 });
  await shop.call('cash.closeShift', { actual_cash: 4000 });
  const paid = { supplier_id, amount: 6000, payment_method_id: till.methodId('cash') };
  // The drawer was counted 6000 short, exactly this payment. Naming the shift lowers what it
  // should have held to 4000, and the shortage disappears from the ledger.
  await shop.call('suppliers.pay', { ...paid, explains_shortage: 1 });
  expect(till.ledger()).toMatchObject({ 1000: -6000, 2000: -4000 });
  // An account without entries may be missing from the ledger, which counts as 0 here.
  expect(till.ledger()['6100'] ?? 0).toBe(0);
  expect((await shop.call('cash.shifts')).rows[0]).toMatchObject({ expected_cash: 4000, difference: 0 });

  // The 1000 that were paid too much came back into a drawer, too.
  await shop.call('suppliers.pay', { supplier_id, amount: 5000 });
  await shop.call('cash.openShift', { opening_float: 10_000 });
  await shop.call('cash.closeShift', { actual_cash: 11_000 });
  const back = { ...paid, amount: 1000, refund: true };
  // The reverse case: the second shift was counted 1000 over, and the refund explains it. The cash
  // account moves from -6000 to -5000.
  await shop.call('suppliers.pay', { ...back, explains_shortage: 2 });
  expect(till.ledger()).toMatchObject({ 1000: -5000 });
  expect(till.ledger()['6100'] ?? 0).toBe(0);
  expect((await shop.call('cash.shifts')).rows[0]).toMatchObject({ expected_cash: 11_000, difference: 0 });
});

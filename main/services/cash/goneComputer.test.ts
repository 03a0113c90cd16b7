/*
 * Runs two computers of one business against each other and checks that a cash drawer's shift
 * reads the same from both, and can be closed from the one that doesn't hold it. Row ids are local
 * to a computer, so a shift is carried over by its uuid and looked up again in the other database.
 * Nothing crosses between the two until a sync, and what happens before or after it decides whose
 * count stands. Each test opens its own pair and closes it at the end, so no state is shared.
 */
import { expect, test } from 'vitest';
import { openTwoComputers } from '../../testing/twoComputers.ts';

test('the shift of a computer that is gone is closed elsewhere, and no difference is booked', async () => {
  const apart = await openTwoComputers();
  const [gone, here] = apart.computers;
  const [till] = apart.tills;
  const lamp = await till.product();
  const sell = () => till.sell([till.line(lamp)], [till.pay('cash', 1000)]);
  // Three sales of 1000 follow, of which one stays, one is voided and one is refunded in cash, so
  // that the figure compared further down has been through each of these ways.
  await sell();
  await till.voidSale((await sell()).sale.id);
  await till.refund(await sell(), [1], { refund_method_id: till.methodId('cash') });
  const { report } = await gone.call('cash.currentShift');
  await apart.business.settle();

  // The shift has another id on the other computer, so its uuid is what finds it there.
  const uuid = report!.shift.uuid;
  const shift_id = apart.tills[1].value<number>('SELECT id FROM cash_shifts WHERE uuid = ?', uuid);
  const expected = await here.call('cash.shiftReport', { id: shift_id });
  expect(expected).toMatchObject({ opened_here: false, expectedCash: report!.expectedCash });

  // Counted before the closing, because the closing itself must add no entry for the 300 that are
  // missing.
  const entries = apart.tills[1].value<number>('SELECT COUNT(*) FROM journal_entries');
  const closed = await here.call('cash.closeShift', { shift_id, actual_cash: report!.expectedCash - 300 });
  expect(closed.shift).toMatchObject({ status: 'closed', difference: -300 });
  expect(apart.tills[1].value('SELECT COUNT(*) FROM journal_entries')).toBe(entries);

  // It came back after all.
  expect(await apart.afterSync(`SELECT status, difference FROM cash_shifts WHERE uuid = '${uuid}'`)).toEqual({
    status: 'closed',
    difference: -300,
  });
  // The closing has reached the computer that held the drawer, so it must no longer think that it
  // has a shift open.
  expect(await gone.call('cash.currentShift')).toMatchObject({ shift: null });
  apart.business.close();
});

test('a drawer that went on selling while another computer closed its shift is still to be counted', async () => {
  const apart = await openTwoComputers();
  const [counter, office] = apart.computers;
  const [till, there] = apart.tills;
  const lamp = await till.product();
  const sell = () => till.sell([till.line(lamp)], [till.pay('cash', 1000)]);
  await sell();
  await apart.business.settle();
  const { shift } = (await counter.call('cash.currentShift')).report!;
  const shift_id = there.value<number>('SELECT id FROM cash_shifts WHERE uuid = ?', shift.uuid);
  await office.call('cash.closeShift', { shift_id, actual_cash: 1000 });
  // This sale is made before the counter has heard of the closing. The office had counted 1000
  // without it, so that count can't stand.
  await sell();
  const state = `SELECT status, expected_cash, difference FROM cash_shifts WHERE uuid = '${shift.uuid}'`;
  // The sync opens the shift again and drops the office's figures, as both columns go back to
  // null.
  expect(await apart.afterSync(state)).toEqual({ status: 'open', expected_cash: null, difference: null });

  // Two sales of 1000 make 2000 expected. With 1900 counted, the difference is -100, and the
  // earlier count of 1000 leaves no trace in it.
  await counter.call('cash.closeShift', { actual_cash: 1900 });
  expect(await apart.afterSync(state)).toEqual({ status: 'closed', expected_cash: 2000, difference: -100 });
  apart.business.close();
});

test('a shift that another computer has closed shows and prints the cash that it was counted against', async () => {
  const apart = await openTwoComputers();
  const [branch, office] = apart.computers;
  const [till] = apart.tills;
  await till.sell([till.line(await till.product(), 3)], [till.pay('cash', 3000)]);
  await branch.call('cash.movement', { kind: 'cash_out', amount: 2000, reason: 'To the bank' });
  const { shift } = await branch.call('cash.closeShift', { actual_cash: 1000 });
  await apart.business.settle();

  const id = apart.tills[1].value<number>('SELECT id FROM cash_shifts WHERE uuid = ?', shift.uuid);
  // 3000 from sales less 2000 taken out leaves 1000, which is just what was counted, so the
  // printed report has to say that it balanced.
  const figures = { cashSales: 3000, cashIn: 0, cashOut: 2000, refunds: 0, expectedCash: 1000 };
  expect(await office.call('cash.shiftReport', { id })).toMatchObject(figures);
  expect((await office.call('cash.shiftReportHtml', { id })).html).toContain('balanced');
  apart.business.close();
});

test('a drawer holds the same seen from anywhere, whatever was put in, taken out or given back there', async () => {
  const apart = await openTwoComputers();
  const [branch, office] = apart.computers;
  const [till, other] = apart.tills;
  const customer_id = await till.customer({ name: 'Ada' });
  const kaftan = await till.product({ selling_price: 1000 });
  const { sale } = await till.sell([till.line(kaftan)], [till.pay('cash', 1000)]);
  const { id } = await branch.call('rtw.createPreorder', {
    customer_id,
    product_id: kaftan.id,
    payments: [till.pay('cash', 600)],
  });
  // The 600 paid for the preorder go back in cash, so the drawer has both taken and returned them.
  await branch.call('rtw.cancelPreorder', { id, reason: 'Too late', refund_as: 'cash' });
  await branch.call('cash.movement', { kind: 'cash_in', amount: 500, reason: 'Change' });
  await branch.call('cash.movement', { kind: 'cash_out', amount: 200, reason: 'To the bank' });
  await apart.business.settle();
  // The void is entered on the computer that didn't make the sale, under the id that the sale has
  // there. The second settle is needed before the reports are compared.
  await other.voidSale(other.value<number>('SELECT id FROM sales WHERE uuid = ?', sale.uuid));
  await apart.business.settle();

  // Goes both ways, since each computer has a drawer of its own. The last name in each row is the
  // till of the computer that looks on, which turns the uuid into its local id.
  for (const [there, here, till] of [
    [branch, office, other],
    [office, branch, apart.tills[0]],
  ] as const) {
    const { report } = await there.call('cash.currentShift');
    const seen = till.value<number>('SELECT id FROM cash_shifts WHERE uuid = ?', report!.shift.uuid);
    const { cashSales, cashIn, cashOut, refunds, expectedCash } = report!;
    expect(await here.call('cash.shiftReport', { id: seen })).toMatchObject({
      ...{ cashSales, cashIn, cashOut, refunds, expectedCash },
    });
  }
  apart.business.close();
});

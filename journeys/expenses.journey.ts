/*
 * Plays the office work of a shop in one window: expenses and their approval, budgets, cheques,
 * bank reconciliation, fixed assets and the cash that leaves or enters a drawer. The steps go
 * through the screens, while ask reads figures back or plays a change made elsewhere in the
 * meantime. The tests share one shop and one signed-in window and build on each other's records,
 * numbers and drawer balance, so they must run in this order, and an amount changed in one can
 * break a total in a later one. Amounts are typed in dollars but stored in cents.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { ExpenseRow } from '../main/services/expenses/records.ts';
import { today } from '../main/services/settings/clock.ts';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { addRole } from '../main/testing/staff.ts';
import { type Goods, tillOf } from '../main/testing/till.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { addDays } from '../shared/days.ts';
import { testOfferedActions } from './offeredActions.ts';

let shop: Shop;
let program: Program;
let till: TestWindow;
let soap: Goods;

beforeAll(async () => {
  shop = openShop({ modules: ['expenses', 'accounting', 'cheques'] });
  const counter = tillOf(shop);
  await shop.call('cash.openShift', { opening_float: 10_000 });
  const customer_id = await counter.customer({ name: 'Amina Yusuf' });
  soap = await counter.product();
  // Sold without a payment, so this customer owes the $10.00 that the cheque test looks for.
  await counter.sell([counter.line(soap)], [], { customer_id });
  // Requests and expenses get a field with the same key, because the first test expects the answer
  // given on a request to arrive on the expense made from it.
  for (const module of ['expense_requisitions', 'expenses'] as const) {
    await shop.call('customFields.saveDefinition', {
      module,
      label: 'Site',
      field_key: 'site',
      field_type: 'text',
    });
  }
  // This role may look but not record. The checks of offered actions at the end of the file sign
  // in with it.
  await addRole(shop, 'viewer', [
    'expense.view',
    'expense.view_all',
    'requisition.view_all',
    'cheque.view',
    'accounting.view',
  ]);

  program = await startProgram({ shop, headless: true });
  till = await program.window();
  await till.page.setViewport({ width: 1366, height: 900 });
  await till.signIn();
});
afterAll(async () => {
  await program?.close();
  shop?.close();
});

test('money is asked for, approved in the inbox, spent from the till and counted against its budget', async () => {
  await till.open('/expenses?tab=requests');
  await till.press('Request funds');
  await till.fill('What is it for *', 'Cleaning supplies');
  await till.press('Add line');
  await till.choose('Category, line 1', '8');
  await till.fill('Qty, line 1', '2');
  // A decimal comma has to be understood: 2 × 12,50 gives the $25.00 that the manager is asked to
  // approve.
  await till.fill('Unit, line 1', '12,50');
  await till.fill('Site', 'Back store');
  await till.press('Save draft');
  await till.sees('Saved as a draft');
  await till.press('Send');
  await till.sees('1 waiting for a decision');

  await till.signIn('manager');
  await till.open('/approvals');
  await till.press('Details of REQ-000001');
  await till.sees('Asked by');
  await till.press('Approve $25.00');
  await till.sees('REQ-000001 approved');

  await till.signIn();
  await till.open('/expenses?tab=requests');
  await till.press('Record the spending');
  await till.sees('Spending against REQ-000001');
  // The spending may differ from what was approved: 2 × 13 makes $26.00 against a request for
  // $25.00.
  await till.fill('Unit, line 1', '13');
  await till.sees('It leaves that drawer now');
  await till.press('Save $26.00');
  await till.sees('Total $26.00');
  // The drawer opened with 10,000 cents and the sale before brought in no cash, so 10,000 − 2,600
  // leaves 7,400.
  expect((await till.ask('cash.currentShift')).report?.expectedCash).toBe(7400);
  const record_key = (await till.ask('expenses.list')).rows[0]!.uuid;
  // Nobody typed the site on the expense itself; it was carried over from the request.
  expect((await till.ask('customFields.values', { module: 'expenses', record_key })).values).toEqual({
    site: 'Back store',
  });

  await till.press('Budgets');
  // The 20 stays unsaved while the cursor is in the field. That leaves room for a budget written
  // from elsewhere before the field is left.
  await till.fill('Budget for Cleaning', '20');
  const [{ category_id }] = (await till.ask('expenses.list')).rows as [ExpenseRow];
  const month = today(shop.ctx()).slice(0, 7);
  // With 5,200 stored, the 2,600 spent are 50%. The screen has to show this although another
  // figure is being typed.
  await till.ask('finance.setBudget', { category_id: category_id!, month, amount: 5200 });
  await till.sees('50%');
  // Leaving the field saves the typed 20, which wins over the 5,200: 2,600 of 2,000 are 130%.
  await till.page.keyboard.press('Tab');
  await till.sees('130%');
});

test('an expense under a new category survives the archiving of that category', async () => {
  await till.open('/expenses?new=1');
  await till.fill('Amount *', '40');
  await till.fill('Or create a new category', 'Guards');
  await till.press('Save $40.00');
  // The $26.00 of the first test are still there: 26 + 40 = 66.
  await till.sees('Total $66.00');

  await till.press('Categories');
  await till.press('Rename Guards');
  await till.fill('New name for Guards', 'Night watch');
  await till.press('Save name');
  await till.press('Archive Night watch');
  await till.sees('Night watch archived');
  await till.page.keyboard.press('Escape');

  // An archived category is no longer on offer for new expenses, yet correcting an old one must
  // not lose it. The total moves from 66 to 26 + 45 = 71, and the expense carries the category's
  // new name.
  await till.press('Open EXP-000002');
  await till.fill('Amount *', '45');
  await till.press('Save $45.00');
  await till.sees('Total $71.00');
  expect((await till.ask('expenses.list')).rows[0]).toMatchObject({ category_name: 'Night watch' });
});

test('a customer’s cheque is banked and clears, another is voided, and the statement reconciles', async () => {
  await till.open('/cheques?tab=banks');
  await till.press('New bank account');
  await till.fill('Account name *', 'Main account');
  await till.press('Save');
  await till.sees('Kept on 1010');

  await till.press('Received');
  // Both rounds find the same debt of $10.00: a cheque that is merely recorded does not lower what
  // the customer owes.
  for (const number of ['701', '702']) {
    await till.press('Record a received cheque');
    await till.fill('Cheque number *', number);
    await till.fill('Amount *', '10');
    await till.choose('Find a customer', 'amina');
    await till.press('Amina Yusuf · $10.00');
    await till.sees('Owes $10.00');
    await till.press('Save');
    await till.sees(number);
  }
  await till.press('Open 702');
  await till.press('Void');
  await till.fill('Reason *', 'Written twice');
  await till.press('Void');
  await till.sees('Approve voiding the cheque');
  // Voiding needs a second person's approval. The digits go to whatever has the focus, so the
  // approval dialog must be on the screen first.
  await till.page.keyboard.type('2222');
  await till.page.keyboard.press('Enter');
  await till.sees('approved by Musa Manager');
  await till.page.keyboard.press('Escape');

  await till.press('Open 701');
  await till.choose('Deposit into', '1');
  await till.press('Deposit');
  await till.press('Mark cleared');
  await till.sees('The money was posted to the bank account');

  await till.open('/accounting');
  await till.press('Bank');
  await till.fill('Amount', '50');
  // This cash comes out of no drawer, so the balance of the open shift stays as it was.
  await till.choose('Paid out of *', 'none');
  await till.press('Record banking');
  await till.sees('$50.00 banked');
  await till.press('Tick all');
  // The two lines are the cleared cheque of $10.00 and the banked $50.00; the voided cheque adds
  // none. Together they make the closing balance of 60, so 60.01 leaves one cent to find.
  await till.sees('2 selected');
  await till.fill('Closing balance', '60.01');
  await till.sees('$0.01 still to find');
  await till.fill('Closing balance', '60');
  await till.press('Finish reconciliation');
  await till.sees('2 lines reconciled');
});

test('a cheque that somebody took as a payment is pointed out to whoever enters it again', async () => {
  const counter = tillOf(shop);
  const { id: customer_id } = await till.ask('customers.save', { name: 'Chidi' });
  const payments = [counter.pay('cheque', 500)];
  // Three pieces at $10.00 less a cheque of $5.00 leave the debt of $25.00 that the screen shows
  // below.
  await till.ask('sales.checkout', { lines: [counter.line(soap, 3)], payments, customer_id });

  await till.open('/cheques');
  await till.press('Record a received cheque');
  await till.fill('Cheque number *', '801');
  await till.fill('Amount *', '5');
  await till.choose('Find a customer', 'chidi');
  await till.press('Chidi · $25.00');
  // The amount alone gives the match away, as no cheque number was noted with the payment at the
  // till. With $6.00 nothing fits any more and the notice has to go.
  await till.sees('it would count twice');
  await till.fill('Amount *', '6');
  // Waits until the text is gone. Saving earlier could pass while the notice still stands.
  await till.page.waitForFunction(`!document.body.innerText.includes('it would count twice')`);
  await till.press('Save');
  await till.sees('Cheque recorded');

  await till.open(`/customers/${customer_id}`);
  await till.press('Receive payment');
  await till.fill('Amount *', '6');
  await till.page.select('select[name=payment_method_id]', String(counter.methodId('cheque')));
  // Now the other way round: the cheque is on record and somebody enters it as a payment. A
  // different reference marks it as another cheque, which takes the notice away.
  await till.sees('recorded already: Cheque 801');
  await till.fill('Reference', '802');
  await till.page.waitForFunction(`!document.body.innerText.includes('it would count twice')`);
  await till.press('Record payment');
  // 25 − 6 = 19: the payment lowers the debt, while cheque 801, not cleared yet, takes nothing
  // off.
  await till.sees('Chidi still owes $19.00.');
  await till.press('Done');
});

test('a transfer that is recorded already is pointed out to whoever enters the bank statement later', async () => {
  const counter = tillOf(shop);
  const transfer = counter.methodId('transfer');
  // The transfer is dated thirty days back, whereas the online payment comes with a sale made
  // during the test. The two notices therefore cover the same date and a distant one.
  const paid_on = addDays(today(shop.ctx()), -30);
  const methods = await till.ask('settings.savePaymentMethod', { name: 'Website', kind: 'online' });
  // Saving a method answers with the list of methods, from which the new one is picked by its
  // kind.
  const website = { payment_method_id: methods.find(({ kind }) => kind === 'online')!.id, amount: 700 };
  const { id: customer_id } = await till.ask('customers.save', { name: 'Ngozi' });
  await till.ask('sales.checkout', { lines: [counter.line(soap, 2)], payments: [website], customer_id });
  await till.ask('payments.record', { customer_id, amount: 400, payment_method_id: transfer, paid_on });

  await till.open(`/customers/${customer_id}`);
  await till.press('Receive payment');
  await till.fill('Amount *', '4');
  await till.page.select('select[name=payment_method_id]', String(transfer));
  await till.fill('Date *', paid_on);
  await till.sees('$4.00 from them is recorded already');
  await till.fill('Amount *', '7');
  // The $7.00 were paid online, not by transfer, and on another day than the form says. They are
  // still recognised, since such money shows up on the bank statement later. The form is left
  // without saving.
  await till.sees('$7.00 from them is recorded already');
});

test('an asset is added, depreciated and sold', async () => {
  await till.open('/accounting');
  await till.press('Fixed assets');
  await till.fill('What it is *', 'Freezer');
  await till.fill('Cost *', '360');
  await till.fill('Bought *', '2025-01-15');
  await till.press('Add');
  await till.sees('Asset added');
  await till.fill('Depreciate for', '02/2025');
  await till.press('Run depreciation');
  await till.sees('$10.00 depreciated on 1 asset');
  await till.press('Dispose');
  // What is left in the books is 360 − 10 = 350. Without a price the whole of it counts as lost; a
  // sale for 300 brings the loss down to 50.
  await till.sees('$350.00 written off');
  await till.fill('Sold for', '300');
  await till.fill('Date *', '2025-03-31');
  await till.press('Dispose');
  await till.sees('$50.00 written off');
  const march = { from: '2025-03-01', to: '2025-03-31' };
  // March holds nothing but this loss. The February depreciation belongs to its own month, and the
  // other records of these tests carry other dates.
  expect(await till.ask('accounting.profitLoss', march)).toMatchObject({ netProfit: -5000 });
});

test('correcting an expense keeps the amount and the answers that changed elsewhere meanwhile', async () => {
  const [category] = await till.ask('expenses.categories');
  const expense = {
    category_id: category!.id,
    expense_date: today(shop.ctx()),
    payment_method_id: tillOf(shop).methodId('cash'),
  };
  await till.ask('expenses.save', { ...expense, amount: 1000, custom_fields: { site: 'Old' } });
  await till.open('/expenses');
  // The newest expense comes first in the list, so this is the one just saved.
  const [{ id, reference_no, uuid }] = (await till.ask('expenses.list', {})).rows as [ExpenseRow];
  await till.press(`Open ${reference_no}`);
  await till.sees('Site');
  // Saves the same expense behind the open form. The person has touched neither the amount nor the
  // site, so both must follow the stored values.
  await till.ask('expenses.save', { ...expense, id, amount: 1200, custom_fields: { site: 'New' } });
  await till.fill('Description', 'Window cleaner');
  // Saving before the form has caught up would send the old 10.00 back; the label of the button
  // changes with the amount too.
  await till.page.waitForFunction(`document.querySelector('[name=amount]').value === '12.00'`);
  await till.press('Save $12.00');
  await till.sees('Expense updated');
  const { rows } = await till.ask('expenses.list', {});
  expect(rows[0]).toMatchObject({ amount: 1200, description: 'Window cleaner' });
  const { values } = await till.ask('customFields.values', { module: 'expenses', record_key: uuid });
  expect(values).toEqual({ site: 'New' });
});

test('an amount that was corrected elsewhere while another was typed is put back only by who is told', async () => {
  // Goes on with the expense of the test before, still the newest one. The rest of its values are
  // needed below because a save sends the whole expense, not just the amount.
  const [{ id, reference_no, ...stored }] = (await till.ask('expenses.list', {})).rows as [ExpenseRow];
  const amount = async () => (await till.ask('expenses.list', {})).rows[0]!.amount;
  await till.press(`Open ${reference_no}`);
  await till.fill('Amount *', '13');
  const { expense_date, payment_method_id } = stored;
  const category_id = stored.category_id!;
  // Unlike in the test before, the field changed elsewhere is the very one being typed in, so
  // neither value can be taken silently.
  await till.ask('expenses.save', { id, category_id, expense_date, payment_method_id, amount: 1500 });
  await till.sees('$15.00');
  await till.press('Save $13.00');
  await till.sees('This was changed elsewhere while you were typing');
  // The first press saved nothing: it told the person about the $15.00 and left them stored. The
  // second press, made in knowledge of that, puts the 13.00 in place.
  expect(await amount()).toBe(1500);
  // Pressed at once, it would be the second click of a double click.
  await wait(1000);
  await till.press('Save $13.00');
  await till.sees('Expense updated');
  expect(await amount()).toBe(1300);
});

test('a receipt that turns up again, or as a cheque, is pointed out', async () => {
  const payment_method_id = tillOf(shop).methodId('cheque');
  // Stands for a receipt entered earlier. The same $900.00 is then typed into two different forms,
  // as an expense and as an issued cheque, and both have to recognise it; neither form is saved.
  await till.ask('expenses.save', {
    category_id: 1,
    amount: 90_000,
    expense_date: today(shop.ctx()),
    payment_method_id,
  });
  await till.open('/expenses');
  await till.press('Record expense');
  await till.fill('Amount *', '900');
  await till.choose('Paid by', String(payment_method_id));
  await till.sees('$900.00 is recorded already');
  await till.press('Cancel');
  await till.open('/cheques?tab=issued');
  await till.press('Record an issued cheque');
  await till.fill('Amount *', '900');
  await till.press('Pays a supplier’s account');
  await till.sees('$900.00 is recorded already');
});

test('a payout that nobody had entered corrects the count of the drawer that people choose', async () => {
  const { report } = await till.ask('cash.currentShift');
  // The count was right, since a sale had been rung up on the wrong tender.
  const { shift } = await till.ask('cash.closeShift', { actual_cash: report!.expectedCash });
  await till.open('/expenses?new=1');
  await till.fill('Amount *', '30');
  await till.choose('Category *', '1');
  // Without an open drawer, nothing is preselected.
  await till.press('Save $30.00');
  // Amount and category are filled in already, so the message can only be about the drawer.
  await till.sees('This is required.');
  await till.choose('Paid out of *', `counted ${shift.id}`);
  // The payout lowers what the drawer should have held by $30.00, while the count stays. A count
  // that was right thus becomes $30.00 over.
  await till.sees('the drawer was then $30.00 over');
  await till.press('Save $30.00');
  await till.sees('Expense recorded');
  await till.ask('cash.openShift', { opening_float: 1000 });
  // The newest shift comes first. The payout has landed in the closed shift as a difference of
  // 3,000 and has taken nothing from the one opened after it.
  expect((await till.ask('cash.shifts')).rows).toMatchObject([{ cash_out: 0 }, { difference: 3000 }]);

  // Takings are taken to the bank after their count, which is right without them.
  await till.open('/accounting');
  await till.press('Bank');
  await till.choose('Paid out of *', 'none');
  expect(await till.page.$$('option[value^="counted"]')).toEqual([]);

  // What had gone there before its count is missing in that, where somebody had also given too little change.
  const { shift: short } = await till.ask('cash.closeShift', { actual_cash: 210 });
  await till.open('/accounting');
  await till.press('Bank');
  await till.fill('Amount', '8');
  await till.choose('Paid out of *', `counted ${short.id}`);
  await till.press('Record banking');
  await till.sees('$8.00 banked');
  // Opened with 1,000 and counted at 210, the drawer was 790 short. Once the 800 taken to the bank
  // are known, 200 were expected, so 10 too many remain.
  expect((await till.ask('cash.shifts')).rows[0]).toMatchObject({ id: short.id, difference: 10 });
  await till.ask('cash.openShift', { opening_float: 1000 });
});

test('whoever pays more than their drawer holds says where the cash was', async () => {
  await till.open('/expenses?new=1');
  await till.fill('Amount *', '10');
  // The drawer holds exactly $10.00, and an amount equal to that still fits. For $300.00 the form
  // no longer assumes the drawer and asks.
  await till.sees('It leaves that drawer now');
  await till.fill('Amount *', '300');
  await till.choose('Category *', '1');
  await till.press('Save $300.00');
  await till.sees('This is required.');
  await till.choose('Paid out of *', 'none');
  await till.press('Save $300.00');
  await till.sees('Expense recorded');
  // The expense was recorded as paid from no drawer, so the 1,000 are untouched.
  expect((await till.ask('cash.currentShift')).report?.expectedCash).toBe(1000);
});

test('a card that was cash after all left a drawer, and notes that were changed for coins have paid for nothing', async () => {
  await till.open('/expenses?new=1');
  await till.fill('Amount *', '3');
  await till.choose('Category *', '1');
  await till.choose('Paid by', String(tillOf(shop).methodId('card')));
  await till.press('Save $3.00');
  await till.sees('Expense recorded');
  const [{ reference_no }] = (await till.ask('expenses.list')).rows as [ExpenseRow];
  await till.press(`Open ${reference_no}`);
  // The card payment took no cash. Changing it to cash has to take the $3.00 out of the open
  // drawer at that moment.
  await till.choose('Paid by', String(tillOf(shop).methodId('cash')));
  await till.sees('It leaves that drawer now');
  await till.press('Save $3.00');
  await till.sees('Expense updated');

  // Takes $5.00 out and puts the same back, so the drawer holds 10 − 3 = $7.00 as before.
  await till.ask('cash.movement', { kind: 'cash_out', amount: 500, reason: 'Notes for the bank' });
  await till.ask('cash.movement', { kind: 'cash_in', amount: 500, reason: 'Coins' });
  await till.open('/expenses?new=1');
  await till.fill('Amount *', '5');
  await till.choose('Category *', '1');
  await till.press('Save $5.00');
  // The $7.00 would cover this expense, so the question does not come from a lack of cash as it
  // did with the $300.00. What is new is a withdrawal of exactly the same amount, and the form
  // leaves the choice to the person. Nothing is saved.
  await till.sees('This is required.');
});

test('whoever has no drawer says which of several took a customer’s payment', async () => {
  await till.signIn('cashier');
  // From here on two drawers are open, this one and that of the person signed in before. The
  // manager has neither, so the form cannot tell where the money went.
  const { id: cashiers } = await till.ask('cash.openShift', { opening_float: 0 });
  await till.signIn('manager');
  const customer = await till.ask('customers.save', { name: 'Binta', owed_before: 900 });
  await till.open(`/customers/${customer.id}`);
  await till.press('Receive payment');
  await till.fill('Amount *', '9');
  await till.choose('Paid into *', `drawer ${cashiers}`);
  await till.press('Record payment');
  await till.sees('Binta owes nothing now');
  // Returns to the person with whom the other tests work.
  await till.signIn();
});

// The window is handed over as a function because these calls run while the file loads, before the
// setup has assigned it.
testOfferedActions(
  { address: '/expenses', window: () => till },
  { viewer: ['Categories'], owner: ['Categories', 'Record expense', 'Delete'] },
);
testOfferedActions(
  { address: '/cheques', window: () => till },
  { viewer: [], owner: ['Record a received cheque'] },
);

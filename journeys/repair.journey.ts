/*
 * Follows repair jobs and their deposits from booking to payment, return and cancellation, partly
 * through the pages and partly by direct calls that prepare a job. The tests share one shop, one
 * window and the owner's drawer, so they run in order, and those that act as someone else sign the
 * owner in again. Amounts on the pages are in whole currency units, while calls use cents: $25.00
 * is 2500. At the end, roles are compared by the actions they are offered on one job.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { addRole, personWithRole } from '../main/testing/staff.ts';
import { billedLines, tillOf } from '../main/testing/till.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { payAtTill } from './atTheTill.ts';
import { testOfferedActions } from './offeredActions.ts';

/**
 * Ids go up in the order of creation: the set-up makes job 1, which the tests leave alone for the
 * comparison of roles, and the first test makes job 2.
 */
const [FOR_ROLES, BOOKED] = [1, 2];

let shop: Shop;
let program: Program;
let window: TestWindow;

beforeAll(async () => {
  shop = openShop({ type: 'phone_repair', modules: ['serials'] });
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  await personWithRole(shop, 'technician');
  await addRole(shop, 'reception', ['repair.use']);
  const battery = await till.product({ name: 'Battery', barcode: '5000000000017', track_serials: true });
  await shop.call('serials.register', { product_id: battery.id, serials: ['LI-1', 'LI-2'] });
  const customer_id = await till.customer({ name: 'Amina' });
  // Names a deposit of $5.00 but no payment method, so it is still to be paid and the owner is
  // later offered to take it.
  await shop.call('repair.create', { customer_id, device_type: 'Laptop', complaint: 'Slow', deposit: 500 });

  program = await startProgram({ shop, headless: true });
  window = await program.window();
  await window.page.setViewport({ width: 1366, height: 900 });
  await window.signIn('owner');
});
afterAll(async () => {
  await program?.close();
  shop?.close();
});

test('a job is booked with too large a deposit, gets a part, and is paid once that deposit is put right', async () => {
  await window.open('/repair/new');
  await window.choose('Customer *', 'ami');
  await window.press('Amina');
  await window.fill('Type *', 'Phone');
  await window.fill('Reported fault *', 'Does not charge');
  // More than the job will come to, which is $10.00 for the battery and $15.00 for labour.
  await window.fill('Deposit to ask for', '40');
  await window.press('Create job');
  await payAtTill(window, '$40.00', 'deposit');

  await window.open(`/repair/${BOOKED}`);
  await window.press('Add part');
  await window.page.locator('[role=dialog] input[type=search]').fill('5000000000017');
  await window.page.keyboard.press('Enter');
  await window.page.waitForSelector('[role=dialog] strong::-p-text(Battery)');
  await window.press('LI-2');
  await window.press('Add part');
  await window.sees('1 × $10.00');
  await window.press('Edit');
  await window.fill('Diagnosis', 'Swollen battery');
  await window.fill('Labour', '15');
  await window.press('Save');
  await window.press('Change stage…');
  await window.choose('Stage', 'ready');
  await window.press('Move to Ready');
  // $40.00 paid less $25.00 owed leaves $15.00 too much.
  await window.sees('The deposit is $15.00 more than the job comes to');

  await window.press('Void deposit DEP-000001');
  await window.fill('Reason *', 'Cheaper than thought');
  await window.press('Void deposit');
  // Voiding needs a supervisor's PIN even though the owner is signed in.
  await window.fill('Supervisor’s PIN', '2222');
  await window.press('Approve');
  await window.sees('Deposit voided');

  // The right amount, through the till's own list of open work.
  await window.open('/pos');
  await window.sees('in the drawer');
  await window.page.keyboard.press('F5');
  await window.page.locator('[role=dialog] button ::-p-text(JOB-000002)').click();
  await window.press('Deposit');
  await window.press('5');
  await window.press('Add to sale');
  await payAtTill(window, '$5.00', 'deposit');

  await window.open(`/repair/${BOOKED}`);
  // The job's $25.00 less the new deposit of $5.00.
  await window.press('Charge at till · $20.00');
  await payAtTill(window, '$20.00', 'sale');
  expect(await window.ask('repair.get', { id: BOOKED })).toMatchObject({
    status: 'collected',
    total: 2500,
    deposit: 500,
  });
  expect(await window.ask('serials.lookup', { serial: 'LI-2' })).toMatchObject([{ customer_name: 'Amina' }]);
  // $40.00 came in and went out again, then $5.00 and $20.00 came in, so the drawer should hold
  // $25.00.
  expect((await window.ask('cash.currentShift')).report?.expectedCash).toBe(2500);

  // It comes back under warranty, and is looked up by its number.
  await window.open('/repair?q=JOB-000002');
  // The job is collected by now, so the filter for open jobs would hide it.
  await window.press('Turn off “Open only”');
  await window.sees('JOB-000002');
});

test('a cashier, who opens no jobs, gives back at the till a deposit that is more than the job comes to', async () => {
  const { id: customer_id } = (await window.ask('customers.search', { q: 'Amina' }))[0]!;
  const cash = (await window.ask('app.bootstrap')).payment_methods.find(({ kind }) => kind === 'cash')!;
  // A deposit of $40.00 is taken against an estimate of $90.00; the labour charge then makes the
  // job just $10.00, which is $30.00 less than was paid.
  const device = { customer_id, device_type: 'Laptop', complaint: 'Slow', estimate: 9000 };
  const paid = { deposit: 4000, deposit_method_id: cash.id };
  const { id, job_no } = await window.ask('repair.create', { ...device, ...paid });
  await window.ask('repair.update', { id, labour_charge: 1000 });
  await window.ask('repair.setStatus', { id, status: 'ready' });

  await window.signIn('cashier');
  await window.ask('cash.openShift', { opening_float: 5000 });
  await window.open('/pos');
  await window.sees('in the drawer');
  // A job's number can be scanned like a barcode, which opens the job in a dialog.
  await window.scan(job_no);
  await window.sees('The deposit is $30.00 more than the job comes to');
  await window.page.locator('[role=dialog] button ::-p-text(Void)').click();
  await window.fill('Reason *', 'Estimate refused');
  await window.press('Void deposit');
  await window.fill('Supervisor’s PIN', '2222');
  await window.press('Approve');
  await window.press('Add to sale');
  // With the deposit voided, the whole $10.00 is due.
  await payAtTill(window, '$10.00', 'sale');
  // The next test makes its calls without signing in, so the owner has to be back by then.
  await window.signIn('owner');
  expect(await window.ask('repair.get', { id })).toMatchObject({
    status: 'collected',
    total: 1000,
    deposit: 0,
  });
});

test('a return proposes to pay the balance back as that came, since the deposit stays with the job', async () => {
  const { id: customer_id } = (await window.ask('customers.search', { q: 'Amina' }))[0]!;
  const methods = (await window.ask('app.bootstrap')).payment_methods;
  const [cash, card] = ['cash', 'card'].map((kind) => methods.find((method) => method.kind === kind)!.id);
  const device = { customer_id, device_type: 'Camera', complaint: 'Blurred', estimate: 5000 };
  // The deposit is paid in cash and the balance by card, so the refund method that the page
  // proposes shows which of the two payments it followed.
  const { id } = await window.ask('repair.create', { ...device, deposit: 4000, deposit_method_id: cash });
  await window.ask('repair.update', { id, labour_charge: 5000 });
  await window.ask('repair.setStatus', { id, status: 'ready' });
  // Bills just the $10.00 that remain of $50.00 after the deposit.
  const lines = billedLines(await window.ask('tradeWork.bill', { kind: 'repair_job', id, part: 'balance' }));
  await window.ask('sales.checkout', { lines, payments: [{ payment_method_id: card!, amount: 1000 }] });

  await window.open(`/sales/${(await window.ask('repair.get', { id })).sale_id}`);
  await window.press('Return items');
  await window.fill(`Return now: ${lines[0]!.name}`, '1');
  await window.sees('Refund $10.00');
  await window.page.waitForSelector(`[role=dialog] option:checked::-p-text(Card)`);
  await window.page.keyboard.press('Escape');
});

test('a technician calls a job off, and its deposit comes out of the drawer that they name', async () => {
  const { id: customer_id } = (await window.ask('customers.search', { q: 'Amina' }))[0]!;
  const cash = (await window.ask('app.bootstrap')).payment_methods.find(({ kind }) => kind === 'cash')!;
  // Read before either deposit is taken: the $7.00 in cash must come in and go out again, and the
  // $9.00 by card must not touch the drawer.
  const before = (await window.ask('cash.currentShift')).report?.expectedCash;
  const device = { customer_id, device_type: 'Radio', complaint: 'Silent' };
  const { id } = await window.ask('repair.create', { ...device, deposit: 700, deposit_method_id: cash.id });
  const card = (await window.ask('app.bootstrap')).payment_methods.find(({ kind }) => kind === 'card')!;
  const byCard = await window.ask('repair.create', { ...device, deposit: 900, deposit_method_id: card.id });

  await window.signIn('technician');
  await window.open(`/repair/${byCard.id}`);
  await window.press('Cancel job');
  await window.page.waitForSelector('[role=dialog] option:checked::-p-text(Card)');
  await window.open(`/repair/${id}`);
  // The same label does something else at each press: it opens the dialog, asks for confirmation,
  // and then confirms. Escape leaves the confirmation only and puts the focus back on the submit
  // button, so the last two steps are done again.
  await window.press('Cancel job');
  await window.fill('Reason', 'Too dear');
  await window.press('Cancel job');
  await window.sees('The job is closed for good');
  await window.page.keyboard.press('Escape');
  await window.page.waitForSelector('[type=submit]:focus::-p-text(Cancel job)');
  await window.press('Cancel job');
  await window.sees('The job is closed for good');
  await window.press('Cancel job');
  // No shift was opened for the technician, so they name whose drawer pays the deposit back.
  await window.press('Ada Owner');
  await window.fill('Supervisor’s PIN', '2222');
  await window.press('Approve');
  await window.sees('cancelled');
  await window.signIn('owner');
  expect((await window.ask('cash.currentShift')).report?.expectedCash).toBe(before);
});

// The window is passed as a function because these tests are registered before the set-up has
// assigned it.
testOfferedActions(
  { address: `/repair/${FOR_ROLES}`, window: () => window },
  {
    owner: ['Print', 'Edit', 'Cancel job', 'Add part', 'Change stage…', 'Take $5.00 deposit'],
    technician: ['Print', 'Edit', 'Cancel job', 'Add part', 'Change stage…'],
    reception: ['Print'],
  },
);

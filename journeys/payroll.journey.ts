/*
 * Takes one employee from hiring to a printed payslip, and then checks what happens around a
 * finished payroll: loans and bonuses, hours added late, new tax rules, commission and checklists.
 * The window is used where the wording or the form matters, and till.ask where only data has to be
 * set up or read. The tests share one shop and build on each other: the late hour belongs to a run
 * that the first test paid, and the tax rates are compared with the one it saved. The last part
 * opens the same page as three roles and compares the buttons they get.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';

import { openHrShop } from '../main/testing/hr.ts';
import type { Shop } from '../main/testing/shop.ts';
import { addRole } from '../main/testing/staff.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { testOfferedActions } from './offeredActions.ts';

let shop: Shop;
let program: Program;
let till: TestWindow;

beforeAll(async () => {
  shop = openHrShop();
  await addRole(shop, 'viewer', ['payroll.view']);
  await addRole(shop, 'preparer', ['payroll.view', 'payroll.run']);
  // This run takes the number PAY-00001 before Amina is hired and is never paid, so the run for
  // April becomes PAY-00002, and the roles at the end still find a draft to open.
  await shop.call('payroll.create', { from: '2025-03-01', to: '2025-03-31' });
  program = await startProgram({ shop, headless: true });
  till = await program.window();
  await till.page.setViewport({ width: 1366, height: 900 });
});
afterAll(async () => {
  await program?.close();
  shop?.close();
});

/**
 * Pressed inside the dialog, since names such as "Pay" or "Record payment" can also be on the page
 * below.
 */
const inDialog = (name: string) =>
  till.page.locator(`[role=dialog] ::-p-aria([name="${name}"][role="button"])`).click();
const dialogClosed = () => till.page.waitForSelector('[role=dialog]', { hidden: true });

/**
 * Waits for the question first and for the answer last, so that a second punch can't begin before
 * the first one is settled.
 */
async function punch(pin: string, answer: string) {
  await till.sees('Your PIN');
  for (const digit of pin) await till.page.locator(`[data-pad-key="${digit}"]`).click();
  await till.page.keyboard.press('Enter');
  await till.sees(answer);
}

test('somebody is hired, clocks, takes leave, is paid and reads the payslip', async () => {
  await till.signIn();
  const { user_id } = await till.ask('hr.saveEmployee', {
    full_name: 'Amina Bello',
    username: 'amina',
    pin: '4321',
    role_codes: ['cashier'],
    monthly_salary: 176_000,
    start_date: '2025-01-01',
  });
  await till.open('/hr');
  await till.press('Open Amina Bello');
  await inDialog('Pay');
  const [housing] = await till.ask('payroll.components');
  await till.choose('Component', String(housing!.id));
  await till.fill('Amount', '100');
  await till.page.keyboard.press('Enter');
  await till.sees('$100.00');

  await till.ask('auth.logout');
  // Nobody is signed in here: the time clock is reached from the start page, and the PIN alone
  // says who it is.
  await till.open('/');
  await till.press('Clock in or out');
  await punch('9999', 'That PIN does not belong to anybody.');
  await punch('4321', 'Amina Bello clocked in at');
  await punch('4321', 'Amina Bello clocked out after 0h 0m. If you are starting work now, clock in again.');

  // She forgot to clock out of a day of ten hours.
  await till.signIn();
  await till.open('/staff?from=2025-04-01');
  await till.press('Correct: Amina Bello');
  await till.fill('In *', '2025-04-15');
  await till.fill('In * Time', '0900');
  // A bare 7 has to mean 7 in the evening, as she came at 9. That makes ten hours, two more than
  // the eight of a normal day. The 12 on the next day is read as noon in the same way, and its
  // three hours add no overtime.
  await till.fill('Out Time', '7');
  await till.fill('Why is it being changed? *', 'Forgot to clock out');
  await inDialog('Save');
  await till.sees('Changed by Ada Owner');

  // Nobody pressed the time clock on the next day.
  await till.press('Add hours');
  await till.choose('Person *', String(user_id));
  await till.fill('In *', '2025-04-16');
  await till.fill('In * Time', '0900');
  await till.fill('Out Time', '12');
  await inDialog('Save');
  await till.sees('Apr 16, 2025, 12:00 PM');

  const unpaid = (await till.ask('leave.types')).find(({ code }) => code === 'unpaid')!;
  // From Friday to Monday, so only two of the four days are working days. At 1,760.00 for 22 days,
  // each costs 80.00, which gives the 160.00 below.
  await till.ask('leave.request', {
    user_id,
    leave_type_id: unpaid.id,
    start_date: '2025-04-04',
    end_date: '2025-04-07',
  });

  await till.open('/payroll?tab=rules');
  // The sums that the page shows after each save fit 500,000.00 less the rate: 10 leaves
  // 450,000.00 here, and further down 20 leaves 400,000.00 and 15 leaves 425,000.00.
  await till.fill('Band 1: rate', '10');
  await till.press('Save');
  await till.sees('$450,000.00');

  await till.press('Runs');
  await till.press('New payroll run');
  await till.fill('From *', '2025-04-01');
  await till.fill('To *', '2025-04-30');
  await inDialog('Prepare');
  // 1,760 less 2 of 22 days, with 100 for housing and 2 hours at 15, less a tenth.
  await till.sees('PAY-00002 · $1,557.00');
  await till.sees('With $30.00 of overtime · $160.00 less for unpaid leave');
  await till.choose('Paid from', 'bank');
  await inDialog('Pay');
  await till.sees('No later run pays what is missing from this one.');
  await till.page.keyboard.press('Enter');
  await inDialog('Email payslips');
  await till.sees('Email is not set up yet');

  await till.open('/payroll?tab=remittances');
  await till.press('Record payment: Tax authority · PAY-00002');
  await inDialog('Record payment');
  await dialogClosed();
  await till.sees('Nothing is owed');
  // In cents: a tenth of 1,760 - 160 + 100 + 30 = 1,730.00.
  expect(await till.ask('payroll.remittances')).toMatchObject([{ kind: 'paye', amount: 17_300 }]);
  await till.press('Remove Tax authority · PAY-00002 · $173.00');
  await inDialog('Confirm');
  await dialogClosed();
  // The button is back because removing the payment made the tax owed again. Cancelling leaves it
  // owed.
  await till.press('Record payment: Tax authority · PAY-00002');
  await inDialog('Cancel');

  await till.ask('auth.loginPin', { username: 'amina', pin: '4321' });
  await till.open('/me/hr');
  await till.press('Print payslip');
  // The payslip is drawn in a frame, so its text is read from there. String.raw keeps the
  // backslashes for the pattern, and the s flag lets .* run across lines. Until the frame has a
  // body the text is undefined, which doesn't match, and the wait goes on.
  await till.page.waitForFunction(
    String.raw`/Amina Bello.*Housing allowance.*Unpaid leave.*Net pay\s*\$1,557\.00/s.test(
      document.querySelector('[role=dialog] iframe')?.contentDocument?.body?.textContent)`,
  );
});

test('part of a loan comes back into the drawer, and a mistaken bonus is taken back', async () => {
  await till.signIn();
  const owner = (await till.ask('workforce.workers')).find(({ full_name }) => full_name === 'Ada Owner')!;
  const adjustment = { user_id: owner.user_id, paid_from: 'bank' } as const;
  await till.ask('workforce.addAdjustment', {
    ...adjustment,
    kind: 'loan',
    amount: 60_000,
    installment: 10_000,
  });
  await till.ask('workforce.addAdjustment', { ...adjustment, kind: 'bonus', amount: 900 });
  await till.ask('cash.openShift', { opening_float: 0 });
  await till.open('/payroll?tab=adjustments');
  await till.press('Repayment from Ada Owner');
  await till.fill('Amount *', '150');
  await inDialog('Record');
  await till.sees('$450.00 owed');
  await till.press('Remove Bonus · Ada Owner');
  await inDialog('Confirm');
  await dialogClosed();
  expect((await till.ask('workforce.adjustments')).map(({ kind }) => kind)).toEqual(['repayment', 'loan']);
  // Only the repayment of 150.00 touched the drawer, which opened empty. The loan was paid from
  // the bank, and 600.00 less 150.00 leaves the 450.00 owed.
  expect((await till.ask('cash.currentShift')).report?.expectedCash).toBe(15_000);
});

test('an hour that was added after payday is paid once, partly by hand and the rest with one press', async () => {
  await till.signIn();
  const day = { from: '2025-04-15', to: '2025-04-15' };
  const entry = (await till.ask('staff.entries', day))[0]!;
  // One hour more, in milliseconds. The day was already past eight hours, so the hour counts as
  // overtime and is worth 15.00.
  const clock_out = new Date(Date.parse(entry.clock_out!) + 3_600_000).toISOString();
  await till.ask('staff.correct', { ...entry, clock_out, note: 'Stayed longer' });
  const paid = (await till.ask('payroll.runs')).find(({ status }) => status === 'posted')!;

  await till.open('/payroll?tab=adjustments');
  await till.sees('Amina Bello · $15.00');
  await till.choose('Who *', String(entry.user_id));
  await till.choose('Kind', 'bonus');
  await till.fill('Amount *', '10');
  // Naming the run ties the bonus to the missing pay: 10.00 by hand leaves 5.00 of the 15.00 still
  // to be recorded.
  await till.choose('Corrects payroll', String(paid.id));
  await till.choose('What was wrong in it *', 'days');
  await till.fill('Reason', 'Tuesday evening');
  await till.press('Record');
  await till.sees('Amina Bello · $5.00');
  await till.press('Record them');
  // The button goes once nothing is missing any more. Asking for the adjustments sooner could miss
  // the second one.
  await till.page.waitForFunction(`!document.body.innerText.includes('Record them')`);
  const recorded = await till.ask('workforce.adjustments', { user_id: entry.user_id });
  expect(recorded.map(({ kind, amount }) => [kind, amount])).toEqual([
    ['bonus', 500],
    ['bonus', 1000],
  ]);
});

test('new tax rules count from the day that somebody says', async () => {
  await till.signIn();
  await till.open('/payroll?tab=rules');
  await till.fill('Band 1: rate', '20');
  await till.press('Save');
  // The first test saved a rate without a date. Now that a run has been paid, the form insists on
  // one.
  await till.sees('This is required.');
  await till.fill('These rules count from', '2025-07-01');
  await till.press('Save');
  await till.sees('$400,000.00');
  const period = (month: string) => ({ from: `2025-${month}-01`, to: `2025-${month}-28` });
  const taxOf = async (month: string) =>
    (await till.ask('payroll.preview', period(month))).find(({ full_name }) => full_name === 'Amina Bello')!
      .tax;
  // June still has the old 10 and July the new 20, so the same pay is taxed twice as high.
  expect((await taxOf('07')) / (await taxOf('06'))).toBe(2);

  await till.fill('Band 1: rate', '15');
  // This date lies before the July one, so the new rate also takes the place of what was to start
  // then.
  await till.fill('These rules count from', '2025-06-15');
  await till.sees('This also replaces what counts from');
  await till.press('Save');
  await till.sees('$425,000.00');
});

test('a commission rate and the shift checklists are set on the Staff page', async () => {
  await till.signIn();
  await till.open('/staff');
  await till.press('Commission');
  // The comma is taken as a decimal sign, so the rate is 2.5 and not 25.
  await till.fill('Commission rate for Chi Cashier', '2,5');
  await till.page.keyboard.press('Enter');
  await till.sees('$0.00');
  expect(await till.ask('staff.commission', { from: '2025-01-01', to: '2025-01-31' })).toMatchObject([
    { commission_rate: 2.5 },
  ]);

  await till.press('Checklists');
  // Each line becomes one item; the spaces around it are cut off, and the empty line is dropped.
  await till.fill('When opening a shift', ' Count the float \n\nSweep');
  await till.press('Save checklists');
  await till.sees('Checklists saved');
  expect((await till.ask('app.bootstrap')).settings.checklists.opening).toEqual(['Count the float', 'Sweep']);
});

const PREPARING = ['New payroll run', 'Pay components', 'draft: Discard'];

testOfferedActions(
  {
    address: '/payroll',
    // A function, because the table is read while the tests are being registered, before beforeAll
    // has given `till` a value.
    window: () => till,
    async walk(look) {
      await look();
      await till.press('Open PAY-00001');
      // Buttons seen from here on are noted with "draft: " in front. Since the owner's row names
      // "draft: Pay", finding it as a viewer or preparer fails the test.
      await look('draft');
    },
  },
  { viewer: [], preparer: PREPARING, owner: [...PREPARING, 'draft: Pay'] },
);

/*
 * Follows money from the cash drawer into the accounts: a shift that closes short, a hand-written
 * journal entry and a bank statement ticked in part. The shop and window are shared, and the tests
 * build on each other, since the account 1001 that the second one adds only starts to collect cash
 * once the posting accounts point at it. Amounts are typed in whole currency but asked and stored
 * in hundredths. The role checks at the end open shifts of their own.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { personWithRole } from '../main/testing/staff.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { accessibilityProblems } from './accessibilityProblems.ts';
import { testOfferedActions } from './offeredActions.ts';

let shop: Shop;
let program: Program;
let till: TestWindow;

beforeAll(async () => {
  shop = openShop({ modules: ['cash', 'accounting'] });
  // These two people are needed just for the role checks at the end.
  for (const role of ['auditor', 'sales_staff']) await personWithRole(shop, role);
  program = await startProgram({ shop, headless: true });
  till = await program.window();
  await till.page.setViewport({ width: 1366, height: 900 });
});
afterAll(async () => {
  await program?.close();
  shop?.close();
});

const enter = () => till.page.keyboard.press('Enter');
const dialogsClosed = () => till.page.waitForSelector('[role=dialog]', { hidden: true });

/**
 * The option is awaited before it is selected, because selecting a value that is not in the list
 * yet raises no error and would leave the old choice standing. This matters for account 1001,
 * which is added while the test runs.
 */
async function choose(label: string, value: string): Promise<void> {
  const select = `select[aria-label="${label}"]`;
  await till.page.waitForSelector(`${select} option[value="${value}"]`);
  await till.page.select(select, value);
}

test('a cashier closes short with a supervisor, and the difference is in the ledger', async () => {
  await till.signIn('cashier');
  await till.open('/cash');
  await till.press('Open a shift');
  await till.fill('Opening float', '100');
  await enter();
  await dialogsClosed();

  await till.press('Cash out');
  await till.fill('Amount *', '30');
  await till.fill('Reason *', 'To the bank');
  await enter();
  // The float of $100.00 less the $30.00 taken to the bank.
  await till.sees('$70.00');
  await dialogsClosed();
  expect(await accessibilityProblems(till.page)).toEqual([]);

  await till.press('Close shift');
  await till.fill('Cash counted *', '55');
  // The drawer should hold $70.00 and $55.00 is counted, so $15.00 is missing.
  await till.sees('Short by $15.00');
  // An emptied float must be refused as missing and not read as zero, which would change the
  // expected cash.
  await till.fill('Opening float *', '');
  await enter();
  await till.sees('This is required.');
  await till.fill('Opening float *', '100');
  await enter();
  await till.sees('A supervisor has to approve it.');
  // The PIN is typed without clicking a field, so the test first waits until the approval field
  // has the focus. Typed earlier, the digits would go elsewhere.
  await till.page.waitForSelector('.authorize input:focus');
  await till.page.keyboard.type('2222');
  await enter();
  await till.sees('A difference of −$15.00 was recorded.');
  await till.sees('No shift is open');

  await till.signIn('manager');
  await till.open('/accounting');
  await till.press('Open 6100 Cash Over / Short');
  await till.page.locator('.ledger-table tr.is-clickable').click();
  await till.sees('Chi Cashier');
  expect(await accessibilityProblems(till.page)).toEqual([]);

  // A note had stuck to another.
  await till.open('/cash');
  await till.press('Chi Cashier');
  await till.press('Correct count');
  // $70.00 is exactly what the drawer should have held, so this correction removes the shortage.
  await till.fill('Cash counted *', '70');
  await enter();
  await till.sees('Count corrected');
  await till.page.keyboard.press('Escape');
  await dialogsClosed();

  // The owner took some of it that evening, and whoever records that has no drawer.
  const { rows: shifts } = await till.ask('cash.shifts');
  await till.press('Cash out');
  await till.fill('Amount *', '20');
  await till.fill('Reason *', 'Private');
  await till.press('To the owner');
  // The value names the counted cash of a closed shift by its id, so the money can be paid out
  // without an open drawer.
  await till.choose('Paid out of *', `counted ${shifts[0]!.id}`);
  await till.press('Record');
  await till.sees('Cash movement recorded');
});

test('the owner adds an account, points cash at it, and posts an entry onto it by hand', async () => {
  await till.signIn('owner');
  await till.open('/settings/accounting');
  await till.press('Add a sub-account under Cash on Hand');
  await till.fill('Code *', '1001');
  await till.fill('Name *', 'Front drawer');
  await enter();
  await choose('Cash', '1001');
  await till.press('Save posting accounts');
  await till.sees('Posting accounts saved');

  await till.open('/accounting');
  // The balance sheet is opened before the entry is written, so the check after posting also shows
  // that the sheet behind the form is brought up to date.
  await till.press('Balance sheet');
  await till.press('New journal entry');
  await till.fill('Memo *', 'Owner pays in');
  await choose('Account, line 1', '1001');
  await choose('Account, line 2', '3000');
  await till.fill('Debit, line 1', '500');
  await till.fill('Debit, line 2', '3');
  // Both lines hold debits at this point, 500 + 3, and there is no credit yet.
  await till.sees('Out by $503.00: the credit side is short.');
  // The credit takes the place of that line's debit.
  await till.fill('Credit, line 2', '500');
  await till.press('Post $500.00');

  // The text of a row's cells runs together without spaces. The amount is $500.00 because the
  // earlier cash movements were booked before 1001 was chosen for cash.
  await till.page.waitForSelector('.statement tr::-p-text(1001Front drawer$500.00)');
  await dialogsClosed();
  expect(await accessibilityProblems(till.page)).toEqual([]);
});

test('a bank statement that was ticked in part waits while somebody looks at another page', async () => {
  const lines = [
    { account: '1010', debit: 500 },
    { account: '3000', credit: 500 },
  ];
  await till.ask('accounting.postManual', { memo: 'Paid in at the bank', lines });
  await till.open('/accounting');
  await till.press('Bank');
  await till.fill('Closing balance', '4');
  await till.page.locator('.lines-to-tick input[type=checkbox]').click();
  // The ticked line is 500 in hundredths, so $5.00, against a closing balance of $4.00: 4 − 5 =
  // −1.
  await till.sees('−$1.00 still to find');
  await till.press('Journal');
  await till.sees('Paid in at the bank');
  await till.press('Bank');
  // Both the typed balance and the tick have to survive the visit to the journal for this figure
  // to come back.
  await till.sees('−$1.00 still to find');
});

testOfferedActions(
  {
    address: '/cash',
    window: () => till,
    // The buttons being compared belong to an open shift, so one is opened first and the page is
    // given time to show it before the look is taken.
    async walk(look) {
      await till.ask('cash.openShift', { opening_float: 0 });
      await till.sees('Close shift');
      await look();
    },
  },
  { sales_staff: ['Close shift'], cashier: ['Cash in', 'Cash out', 'Close shift'] },
);

// The empty list means that an auditor can open the page but is offered none of the compared
// actions there.
testOfferedActions(
  { address: '/accounting', window: () => till },
  { auditor: [], manager: ['New journal entry'] },
);

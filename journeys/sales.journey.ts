/*
 * Drives the program's window through the later life of a few sales made in advance: part is
 * returned, one is voided, one is paid late and delivered, and one is corrected after its drawer
 * was counted. One shop, program and window serve all the tests, and each test builds on the
 * sales, drawers, signed-in user and open page left by those before it, so their order matters.
 * Steps are mostly taken on the screen as a person takes them, while window.ask checks what was
 * stored or takes shortcuts. Amounts given to the shop are in cents: 1000 shows as $10.00.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { addRole } from '../main/testing/staff.ts';
import { tillOf } from '../main/testing/till.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { testOfferedActions } from './offeredActions.ts';

const MANAGER_PIN = '2222';
/**
 * Refused where an approval is asked for, unlike the manager's.
 */
const CASHIER_PIN = '3333';

// The sales, in the order in which they are made below.
const [MUGS, MISTAKE, ON_CREDIT, STILL_OWING] = [1, 2, 3, 4];

/**
 * Filled in by the setup, so nothing at the top level of the module can read these three yet.
 */
let shop: Shop;
let program: Program;
let window: TestWindow;

beforeAll(async () => {
  shop = openShop({ modules: ['delivery'] });
  const till = tillOf(shop);
  await till.openShifts();
  await addRole(shop, 'onlooker', ['sale.view', 'sale.view_all']);
  // Being required, this field holds back the return in the first test until it is filled in.
  await shop.call('customFields.saveDefinition', {
    module: 'sale_returns',
    label: 'Condition',
    field_type: 'text',
    config: { required: true },
  });
  const mug = await till.product({ name: 'Mug' });
  const customer_id = await till.customer({ name: 'Ann', address: '1 Quay Street' });
  const paid = [till.pay('cash', 1400), till.pay('mobile', 1600)];
  // Three mugs at 1000 make 3000, paid as 1400 in cash and 1600 by mobile. The split matters:
  // mobile has the most to pay back at first, but less than cash once 1000 has been returned.
  await till.sell([till.line(mug, 3)], paid, { as: 'cashier' });
  const mobile = {
    id: till.methodId('mobile'),
    code: 'mobile',
    name: 'Mobile Money',
    kind: 'mobile',
  } as const;
  // Switched off only after a sale has used it; the first test still expects the refund to be
  // proposed this way.
  await shop.call('settings.savePaymentMethod', { ...mobile, is_active: false });
  await till.sell([till.line(mug)], [till.pay('cash', 1000)], { as: 'cashier' });
  // Nothing is paid, so the customer owes 2000 here and 1000 on the next sale. Neither is made as
  // the cashier, who therefore has to ask a supervisor about this one later.
  await till.sell([till.line(mug, 2)], [], { customer_id });
  await till.sell([till.line(mug)], [], { customer_id });

  program = await startProgram({ shop, headless: true });
  window = await program.window();
  await window.page.setViewport({ width: 1366, height: 900 });
});
afterAll(async () => {
  // Either may be undefined if the setup failed early. The program goes first because it runs on
  // the shop.
  await program?.close();
  shop?.close();
});

/**
 * Needs the PIN prompt to be open, and does not wait for the outcome: callers look for what the
 * approval lets through.
 */
async function approve(pin: string) {
  await window.fill('Supervisor’s PIN', pin);
  await window.press('Approve');
}

/**
 * Needs the sales list to be open. Enter opens the sale that is found, so callers go straight on
 * to its buttons.
 */
async function lookUp(receipt: string) {
  // Typed over the selected text: the list's delayed search would put back a text that a script had cleared.
  await window.page.locator('#page input[type=search]').click({ count: 3 });
  await window.page.keyboard.type(receipt);
  await window.page.keyboard.press('Enter');
}

/** The receipts in the file that the list is saved as. */
async function exported(): Promise<string[] | null> {
  const path = join(shop.folder, 'sales.csv');
  // The button and the separate window that it opens go by the same name.
  await window.press('Export sales');
  const dialog = await program.window('Export sales');
  await dialog.fill('Name', path);
  // The dialog's window closes under the key.
  await dialog.page.keyboard.down('Enter').catch(() => {});
  // The file may not be complete before this message, so it is read only afterwards.
  await window.sees('Export saved');
  return readFileSync(path, 'utf8').match(/SALE-\d+/g);
}

/** What the open return proposes. */
const refundsBy = () =>
  window.page.evaluate(
    `document.querySelector('[role=dialog] select').selectedOptions[0].textContent`,
  ) as Promise<string>;

/**
 * Answers for the shift of whoever is signed in, so the same call gives the owner's drawer or the
 * cashier's.
 */
const expectedCash = async () => (await window.ask('cash.currentShift')).report?.expectedCash;

test('a cashier finds a sale by its receipt and returns part of it the way it was paid, with a manager’s PIN', async () => {
  await window.signIn('cashier');
  await window.open('/sales');
  await lookUp('sale-999');
  await window.sees('No receipt has this number');
  await lookUp('sale-000001');

  await window.press('Return items');
  // What the line cost tells it from one of the same name.
  await window.page.waitForSelector('[role=dialog] tr ::-p-text($30.00)');
  // More than the three that were sold: the refund stops at 3 x $10.00.
  await window.fill('Return now: Mug', '5');
  await window.sees('Refund $30.00');
  await window.fill('Return now: Mug', '1');
  // Mobile took 1600 against 1400 in cash, so the larger part is proposed first.
  expect(await refundsBy()).toBe('Mobile Money');
  await window.fill('Reason *', ' Chipped ');
  await window.press('Refund $10.00');
  await window.sees('This is required');
  await window.fill('Condition *', 'Rim broken');
  await window.press('Refund $10.00');
  // Without an approval nothing came back, and the form stays.
  await window.page.waitForSelector('.authorize');
  await window.page.keyboard.press('Escape');
  await window.page.waitForSelector('.authorize', { hidden: true });
  // The form kept its entries, so the same button asks for approval again, this time to be given a
  // PIN that does not suffice.
  await window.press('Refund $10.00');
  await approve(CASHIER_PIN);
  await window.page.waitForSelector('.authorize [aria-invalid=true]');
  // The next one replaces it.
  await window.page.keyboard.type(MANAGER_PIN);
  await window.press('Approve');
  await window.sees('1 returned');
  await window.sees('Rim broken');

  // Read from the program rather than the screen: the reason was stored without its outer spaces,
  // and the one mug went back into stock.
  expect(await window.ask('sales.get', { id: MUGS })).toMatchObject({
    sale: { status: 'partially_refunded' },
    returns: [{ reason: 'Chipped', refund_total: 1000, restock: 1 }],
  });
  // 1400 + 1000 from the two cash sales. The refund went out by mobile, so the drawer is
  // unchanged.
  expect(await expectedCash()).toBe(2400);

  // Less is left there to pay back than came in cash.
  await window.press('Return items');
  // The form must be there before its proposal is read. Mobile has 1600 - 1000 = 600 left to pay
  // back, against 1400 in cash.
  await window.sees('Return now');
  expect(await refundsBy()).toBe('Cash');
  await window.page.keyboard.press('Escape');
});

test('another is voided, and the list no longer counts it', async () => {
  await window.open('/sales');
  await window.press('Open SALE-000002');
  await window.press('Void');
  await window.fill('Reason *', 'Rung up twice');
  await window.press('Void sale');
  // Without an approval nothing is sent, and the reason stays.
  await window.page.waitForSelector('.authorize');
  await window.page.keyboard.press('Escape');
  await window.page.waitForSelector('.authorize', { hidden: true });
  expect((await window.ask('sales.get', { id: MISTAKE })).sale.status).toBe('completed');
  await window.press('Void sale');
  await approve(MANAGER_PIN);
  await window.sees('Voided because');
  // 2400 less the 1000 that the voided sale had brought in.
  expect(await expectedCash()).toBe(1400);

  await window.press('Back');
  // Only the first sale counts, at its full $30.00: the $10.00 returned from it is not taken off
  // here.
  await window.page.waitForFunction(`document.querySelector('tfoot')?.textContent === 'This page$30.00'`);
});

test('a customer of a colleague can bring goods back to a cashier, once a supervisor agrees', async () => {
  // Relies on the list that the previous test went back to.
  await lookUp('sale-000003');
  await window.press('Ask a supervisor');
  await approve(MANAGER_PIN);
  await window.press('Return items');
  await window.sees('Return now');
  // Left without returning anything, so the next test still finds 2000 owed on this sale.
  await window.page.keyboard.press('Escape');
});

test('a sale on credit gets a new due date and is paid, and the payment is listed', async () => {
  await window.signIn('owner');
  await window.open('/sales');
  await window.page.locator('.figure-tiles > :last-child').click();
  // The last tile narrows the list to the two unpaid sales; the export must hold just these,
  // newest first.
  await window.page.waitForFunction(`document.querySelectorAll('tbody tr').length === 2`);
  expect(await exported()).toEqual(['SALE-000004', 'SALE-000003']);
  await window.press('Open SALE-000003');
  await window.press('Change the due date');
  // Long past, so the sale is overdue on whatever day the test runs.
  await window.fill('Due date *', '2001-02-03');
  await window.press('Save');
  await window.sees('Overdue');
  await window.press('Record payment');
  // Typed in dollars. It settles this sale's 2000 exactly, which leaves Ann the $10.00 of the
  // fourth sale.
  await window.fill('Amount *', '20');
  await window.page.keyboard.press('Enter');
  await window.sees('Ann still owes $10.00.');
  expect((await window.ask('sales.get', { id: ON_CREDIT })).sale.balance_due).toBe(0);

  await window.open('/payments?kind=account');
  await window.press('Open RCV-000001');
  await window.sees('Paid later');

  await window.open('/payments?kind=account');
  await window.press('Void payment RCV-000001');
  // Typed without choosing a field, so the reason must have the focus as soon as the dialog opens.
  await window.page.keyboard.type('The cheque bounced');
  await window.press('Void payment');
  await approve(MANAGER_PIN);
  await window.sees('Payment voided');
  // Voiding the payment brings the whole debt back.
  expect((await window.ask('sales.get', { id: ON_CREDIT })).sale.balance_due).toBe(2000);
});

test('a sale of another day is delivered; that needs a rider, and a double click only sends it out', async () => {
  const delivery = async () => (await window.ask('deliveries.list')).rows[0];
  await window.open(`/sales/${ON_CREDIT}`);
  await window.press('Send out for delivery');
  // The customer's address is filled in beforehand.
  await window.page.waitForSelector('[role=dialog] input[value="1 Quay Street"]');
  await window.press('Send out');
  await window.sees('The delivery is booked.');
  await window.open('/deliveries');
  await window.press('Send out: DEL-000001');
  // Refused because no rider is named yet.
  await window.sees('Could not make the change');
  await window.fill('Rider for DEL-000001', 'Sam');
  await window.press('Send out: DEL-000001');
  await window.page.waitForSelector('[aria-label="Delivered: DEL-000001"]:enabled');
  // A browser gives the second click of a double click a detail of 2. Sent to the button that has
  // just appeared, it must not mark the delivery as done; the status below is still out.
  await window.page.evaluate(
    `document.querySelector('[aria-label^="Delivered:"]').dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 2 }))`,
  );
  expect(await delivery()).toMatchObject({ status: 'out', rider: 'Sam', address: '1 Quay Street' });
  await window.press('Delivered: DEL-000001');
  await window.sees('No deliveries to show');
  expect(await delivery()).toMatchObject({ status: 'delivered' });
});

test('an owner without a drawer says that a counted sale was never paid in cash', async () => {
  // Counted exactly as expected, so the owner's drawer closes without a difference and the owner
  // has none open for the void below.
  await window.ask('cash.closeShift', { actual_cash: (await expectedCash())! });
  await window.signIn('cashier');
  const counted = (await expectedCash())!;
  // The voided sale serves only as a source for the mug's details and for the id of the cash
  // method.
  const { items, payments } = await window.ask('sales.get', { id: MISTAKE });
  const { product_id, name, unit_price } = items[0]!;
  const { payment_method_id } = payments[0]!;
  const { customer_id } = (await window.ask('sales.get', { id: ON_CREDIT })).sale;
  const lines = [{ key: 'mug', product_id: product_id!, name, quantity: 1, unit_price }];
  const deposit = 400;
  // The mug costs 1000: 400 is put down now and the other 600 is paid at the checkout that
  // completes the lay-by.
  const onLayby = { lines, total: unit_price, deposit, payment_method_id, customer_id };
  const { id: held_sale_id } = await window.ask('layby.create', onLayby);
  const cash = unit_price - deposit;
  const paid = [{ payment_method_id, amount: cash }];
  await window.ask('sales.checkout', { lines, customer_id, held_sale_id, payments: paid });
  // The newest sale comes first, so this is the one just completed.
  const [sale] = (await window.ask('sales.list', {})).rows;
  // The count includes the whole 1000, so the drawer closes with no difference.
  const { shift } = await window.ask('cash.closeShift', { actual_cash: counted + unit_price });

  await window.signIn('owner');
  await window.open(`/sales/${sale!.id}`);
  await window.press('Void');
  await window.fill('Reason *', 'Paid by card');
  // The void cannot be sent until it is said which drawer the money came out of.
  await window.page.waitForSelector('[role=dialog] [type=submit]:disabled');
  await window.choose('Paid out of *', `never_paid ${shift.id}`);
  // The lay-by keeps its deposit.
  await window.sees('the drawer was then $6.00 over');
  await window.press('Void sale');
  await approve(MANAGER_PIN);
  await window.sees('Voided because');
  const report = await window.ask('cash.shiftReport', { id: shift.id });
  // Only the 600 from the checkout is taken back out of the expected cash. The deposit of 400
  // stays, so the count is now 600 over.
  expect([report.expectedCash, report.shift.difference]).toEqual([counted + deposit, cash]);
});

testOfferedActions(
  {
    address: '/sales',
    // Passed as a function because the window does not exist yet when this call is made.
    window: () => window,
    async walk(look) {
      await look();
      // No test above touches the fourth sale, so payment, due date and delivery are all still
      // open on it.
      await window.open(`/sales/${STILL_OWING}`);
      await window.sees('Balance due');
      await look('sale');
      await window.open('/payments');
      await window.sees('Money taken with sales');
      await look('payments');
    },
  },
  {
    onlooker: ['sale: Return items', 'sale: Void'],
    owner: [
      'Export sales',
      'Export lines',
      'sale: Reprint',
      'sale: Record payment',
      'sale: Change the due date',
      'sale: Send out for delivery',
      'sale: Return items',
      'sale: Void',
      'payments: Export',
      'payments: Record a payment',
    ],
  },
);

/*
 * Takes a fashion house through collections, pre-orders, consignment and the lookbook in one
 * shared window. The setup gives the kaftan six pieces in Medium and none in Large, so a Large has
 * to be ordered ahead and a Medium can go to a partner. The tests build on each other: the
 * markdown from the first sets the price in the second, and the dashboard total at the end depends
 * on what was collected, voided and taken back before. Most steps go through the page, while
 * service calls stand in for events elsewhere and confirm what was stored.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { personWithRole } from '../main/testing/staff.ts';
import { tillOf } from '../main/testing/till.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { workshopOf } from '../main/testing/workshop.ts';
import { payAtTill } from './atTheTill.ts';
import { testOfferedActions } from './offeredActions.ts';

let shop: Shop;
let program: Program;
let house: TestWindow;
let kaftan: number;
let large: number;

async function pickStyle(search: string, name = 'Kaftan') {
  await house.choose(search, name);
  // Typing only narrows the list; the option still has to be clicked. The text matches by
  // containment, so the name should fit just one option.
  await house.page.locator(`[role="option"]::-p-text(${name})`).click();
}

async function pickClient(name: string) {
  await house.page.locator('.client-search input').fill(name);
  await house.page.locator(`.client-list button ::-p-text(${name})`).click();
}

beforeAll(async () => {
  shop = openShop({ type: 'fashion_design' });
  const till = tillOf(shop);
  const workshop = workshopOf(shop);
  kaftan = await workshop.style('Kaftan', { cost_price: 5000 });
  await workshop.variant(kaftan, 'Medium', { opening_stock: 6 });
  // No opening stock is given, which is what keeps the pre-order waiting until a piece is added.
  large = await workshop.variant(kaftan, 'Large');
  await till.customer({ name: 'Amina' });
  await till.customer({ name: 'Marina' });
  await till.openShifts(['owner']);
  for (const role of ['sales_rep', 'store_keeper', 'accountant']) await personWithRole(shop, role);
  program = await startProgram({ shop, headless: true });
  house = await program.window();
  await house.page.setViewport({ width: 1366, height: 900 });
  await house.signIn();
});

afterAll(async () => {
  await program?.close();
  shop?.close();
});

test('a collection gets a markdown and a style', async () => {
  await house.open('/rtw');
  await house.press('New collection');
  await house.fill('Name *', 'Resort');
  await house.press('Add markdown');
  // A start long past makes the markdown count on whatever day the test runs.
  await house.fill('From', '2020-01-01');
  await house.fill('% off', '25');
  await house.press('Save');
  await house.press('Open Resort');
  await house.sees('25% off today');
  await house.fill('Style code', 'K-1');
  await pickStyle('Find a style');
  await house.sees('Kaftan K-1');
  await house.press('Print hang tags');
  await house.page.waitForSelector('h1::-p-text(Labels)');
});

test('a pre-order takes two deposits, of which one is voided, and is collected at the marked-down price when its size comes', async () => {
  await house.open('/rtw?tab=preorders');
  await house.press('New pre-order');
  await pickClient('Amina');
  await pickStyle('Which style?');
  await house.page.locator('button.popup-row ::-p-text(Large)').click();
  await house.fill('Deposit asked', '40');
  await house.press('Take pre-order');
  await payAtTill(house, '$40.00', 'deposit');

  await house.open('/rtw?tab=preorders');
  await house.sees('Waiting');
  await house.press('Edit');
  await house.fill('Expected', '2099-12-24');
  await house.press('Save');
  await house.sees('Pre-order changed');
  // While the order waits, this takes a further deposit and asks for its amount; once the order is
  // ready, the same button charges the rest.
  await house.press('Charge at till');
  await house.sees('Add to sale');
  // No field is named, so the digits go to whatever the dialog has focused. They come 120 ms
  // apart, at the pace of a person.
  await house.page.keyboard.type('10', { delay: 120 });
  await house.press('Add to sale');
  await payAtTill(house, '$10.00', 'deposit');

  await house.open('/rtw?tab=preorders');
  await house.press('Deposits taken');
  // The second deposit is the $10.00 one, so the $40.00 still counts towards the price.
  await house.press('Void deposit DEP-000002');
  await house.fill('Reason *', 'Rung up twice');
  await house.press('Void deposit');
  await house.fill('Supervisor’s PIN', '1111');
  await house.press('Approve');
  await house.sees('Deposit voided');

  // One Large comes into stock, and that turns the order from waiting to ready.
  await house.ask('inventory.adjust', {
    product_id: kaftan,
    variant_id: large,
    quantity: 1,
    reason: 'adjustment',
  });
  await house.open('/rtw?tab=preorders');
  await house.sees('Ready');
  await house.press('Charge at till');
  // 120 less a quarter, less the deposit.
  await payAtTill(house, '$50.00', 'sale');
  expect(await house.ask('rtw.preorders', { status: 'all' })).toMatchObject([{ status: 'collected' }]);
});

test('a sales representative cancels a pre-order with a supervisor’s PIN, and gives the whole deposit back', async () => {
  const payments = [tillOf(shop).pay('card', 2000)];
  await house.ask('rtw.createPreorder', { customer_id: 2, product_id: kaftan, variant_id: large, payments });
  // The order was made under the earlier sign-in; from here the sales representative needs a
  // supervisor's approval to cancel it.
  await house.signIn('sales_rep');
  await house.open('/rtw?tab=preorders');
  await house.press('Cancel');
  await house.fill('Reason *', 'Moved away');
  await house.sees('The client has paid $20.00.');
  // With nothing kept, all of the $20.00 goes back.
  await house.fill('The house keeps', '0');
  await house.choose('The rest goes back as', 'cash');
  // After cash is chosen, the selection is expected to stand on Card, the way this deposit was
  // paid.
  await house.page.waitForSelector('[role=dialog] option:checked::-p-text(Card)');
  await house.choose('The rest goes back as', 'store_credit');
  await house.press('Cancel the order');
  await house.fill('Supervisor’s PIN', '1111');
  await house.press('Approve');
  await house.sees('PRE-00002 cancelled');
  // Back to the default sign-in, which the following tests go on with.
  await house.signIn();
  // The store credit appears as a gift card holding the full 2000.
  expect(await house.ask('giftcards.list')).toMatchObject({ rows: [{ balance: 2000 }] });
});

test('what is sold by weight is ordered by it', async () => {
  // Takes the first unit that allows decimals; without one, 1.5 could not be ordered.
  const unit_id = (await house.ask('units.list')).find(({ allow_decimal }) => allow_decimal === 1)!.id;
  await house.ask('products.save', { name: 'Wool', unit_id, cost_price: 0, selling_price: 2000 });
  await house.open('/rtw?tab=preorders');
  await house.press('New pre-order');
  await pickClient('Marina');
  await pickStyle('Which style?', 'Wool');
  await house.fill('How many', '1.5');
  await house.press('Take pre-order');
  await house.sees('1.5 × Wool');
  const [wool] = await house.ask('rtw.preorders', {});
  // 1.5 × 2000 is 3000.
  expect(wool!.total).toBe(3000);
  // No deposit was taken, so there is nothing to refund.
  await house.ask('rtw.cancelPreorder', { id: wool!.id, reason: 'Moths', refund_as: 'none' });
});

test('a size goes to a partner, whose report is recorded once', async () => {
  await house.open('/rtw?tab=consignment');
  await house.press('Send stock');
  await pickClient('Marina');
  await pickStyle('Add a style');
  await house.page.locator('button.popup-row ::-p-text(Medium)').click();
  await house.fill('Quantity', '5');
  await house.press('Cancel');
  // Cancel must keep the draft: the form is sent right after reopening, with nothing entered
  // again.
  await house.press('Send stock');
  await house.press('Send');
  await house.press('Open CSG-00001');
  await house.fill('Sold of Kaftan · Medium', '2');
  await house.fill('Returned of Kaftan · Medium', '1');
  // Somebody else enters the same report.
  const { lines } = await house.ask('rtw.consignment', { id: 1 });
  // These are the numbers already typed into the page, so recording both would count the same
  // goods twice.
  const same = { id: 1, lines: [{ line_id: lines[0]!.id, sold: 2, returned: 1 }] };
  const { reports } = await house.ask('rtw.settleConsignment', same);
  // Shows that the other report has reached the page before the typed one is submitted.
  await house.sees('Take back');
  await house.press('Record sold and returned');
  await house.sees('This was changed elsewhere while you were typing');
  // With the other report withdrawn, the typed figures can be recorded after all.
  await house.ask('rtw.takeReportBack', { id: 1, reported_at: reports[0]!.reported_at });
  // A double click must not pass over the warning.
  await wait(1100);
  await house.press('Record sold and returned');
  await house.sees('Recorded');
  // Recording has emptied the fields, so another press finds nothing to record.
  await house.press('Record sold and returned');
  await house.sees('Enter how many were sold or came back');
  // Of 5 sent, 2 were sold and 1 came back, leaving 2. The sold value is 2 × 12,000, without the
  // markdown.
  expect(await house.ask('rtw.consignments')).toMatchObject([{ with_partner: 2, sold_value: 24_000 }]);
  await house.press('Take back');
  await house.sees('Take this report back?');
  // The first press asked for confirmation; this one withdraws the report, and all 5 count as with
  // the partner again.
  await house.press('Take back');
  await house.sees('Report taken back');
  expect(await house.ask('rtw.consignments')).toMatchObject([{ with_partner: 5, sold_value: 0 }]);
});

test('a look is added and removed, and the dashboard shows the day’s revenue by stream', async () => {
  await house.open('/rtw?tab=lookbook');
  await house.fill('Look', 'Evening gown');
  await house.fill('From', '450');
  await house.press('Add look');
  await house.sees('from $450.00');
  await house.press('Remove Evening gown');
  await house.sees('No looks yet');

  await house.open('/');
  // The collected kaftan is the day's $90.00: the $40.00 deposit and the $50.00 paid at the end.
  // The voided $10.00 and the withdrawn consignment report add nothing.
  await house.page.waitForSelector('[aria-label="Revenue by stream"] ::-p-text("$90.00")');
});

// The window is passed as a function because these calls run at load time, before the setup
// assigns it.
testOfferedActions({ address: '/rtw', window: () => house }, { sales_rep: [], owner: ['New collection'] });
testOfferedActions(
  { address: '/rtw?tab=consignment', window: () => house },
  { store_keeper: [], owner: ['Send stock'] },
);
// The sales representative, who has no action listed for collections, is expected to be offered
// new pre-orders here.
testOfferedActions(
  { address: '/rtw?tab=preorders', window: () => house },
  { accountant: ['Pre-orders'], sales_rep: ['New pre-order', 'Pre-orders'] },
);

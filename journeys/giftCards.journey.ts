/*
 * Drives the gift card pages in a headless window, on a shop whose customers, cards and one sale
 * are put there beforehand by direct calls. The tests press and type as a person would, then ask
 * through the same window what has been recorded. Shop, program and window are shared by the whole
 * run, so cards and the signed-in person carry over from one test to the next, and each search has
 * to be narrow enough to leave out the cards of the others.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { assertConsistent } from '../main/testing/consistency.ts';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { addRole } from '../main/testing/staff.ts';
import { tillOf } from '../main/testing/till.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { testOfferedActions } from './offeredActions.ts';

let shop: Shop;
let program: Program;
let till: TestWindow;

beforeAll(async () => {
  shop = openShop();
  for (const name of ['Ann', 'Bob', 'Cleo']) await shop.call('customers.save', { name });
  // The first test fills in “Occasion” on a card, a field that exists through this definition.
  await shop.call('customFields.saveDefinition', {
    module: 'gift_cards',
    label: 'Occasion',
    field_type: 'text',
  });
  await shop.call('giftcards.issue', { amount: 100, code: 'FIRST' });
  await shop.call('giftcards.issue', { amount: 2500, code: 'PRESENT' });
  const counter = tillOf(shop);
  await counter.openShifts(['owner']);
  const wine = await counter.product({ name: 'Wine' });
  // Two bottles take 2000 of the 2500 cents on PRESENT. The 500 left are what the refund test
  // starts from.
  await counter.sell([counter.line(wine, 2)], [counter.pay('gift_card', 2000, { reference: 'PRESENT' })]);
  await addRole(shop, 'viewer', ['customer.view', 'giftcard.view_all']);
  program = await startProgram({ shop, headless: true });
  till = await program.window();
  await till.page.setViewport({ width: 1366, height: 900 });
  await till.signIn();
});
afterAll(async () => {
  // If the set-up failed halfway, one or both were never assigned; what did start is still closed.
  await program?.close();
  shop?.close();
});

test('a card is issued to a customer, topped up and cancelled', async () => {
  await till.open('/gift-cards');
  await till.press('Issue card');
  await till.fill('Value *', '50');
  // Whoever has typed the value takes up the card.
  await till.scan('XMAS01');
  await till.choose('Who may use it', 'customer');
  await till.choose('Customer *', 'cle');
  await till.press('Cleo');
  await till.choose('Payment', 'bank');
  await till.press('Issue card');
  await till.sees('Card XMAS01 issued');

  await till.press('Open XMAS01');
  await till.press('Change details');
  await till.fill('Occasion', 'Birthday');
  await till.press('Save details');
  await till.sees('Details saved');
  await till.sees('Birthday');
  await till.fill('Amount to add', '7.50');
  await till.choose('Payment', 'bank');
  await till.press('Top up');
  await till.sees('$57.50');
  await till.press('Cancel card');
  await till.sees('The $57.50 left on it');
  await till.choose('Money back', 'bank');
  await till.press('Cancel card');
  await till.sees('Cancelled at the counter');
  // 50.00 and 7.50 made the $57.50 that was paid back, so the balance is 0. The top-up does not
  // count towards initial_balance, which stays at 5000.
  expect((await till.ask('giftcards.list', { search: 'xmas' })).rows).toMatchObject([
    { customer_name: 'Cleo', initial_balance: 5000, balance: 0, status: 'void' },
  ]);
});

test('customers picked across searches each get a card, and the next batch starts with nobody picked', async () => {
  await till.open('/gift-cards');
  await till.press('Issue in bulk');
  await till.fill('Value of each *', '20');
  await till.press('Bob');
  await till.page.locator('[role=dialog] input[type=search]').fill('ann');
  // “Select all shown” takes what the list holds at that moment. Pressed before the search has
  // narrowed it to Ann, it could pick Cleo too.
  await till.page.waitForFunction(`document.querySelectorAll('.customer-checklist input').length === 1`);
  await till.press('Select all shown');
  // Two cards, not one: Bob is still picked although the search for Ann no longer shows him.
  await till.sees('2 × $20.00 = $40.00');
  await till.press('Issue cards');
  await till.sees('2 cards were issued');
  await till.press('Done');
  const { rows } = await till.ask('giftcards.list', { search: 'GC-' });
  expect(rows.map((card) => card.customer_name)).toEqual(['Ann', 'Bob']);
  // The value typed for the last batch is kept, the people are not.
  await till.press('Issue in bulk');
  await till.sees('0 selected');
  await till.sees('$20.00 on each card');
  assertConsistent(shop.db);
});

test('what a card has paid goes back onto it, unless somebody chooses otherwise', async () => {
  await till.open('/sales');
  await till.press('Open SALE-000001');
  await till.press('Return items');
  await till.fill('Return now: Wine', '1');
  await till.fill('Reason *', 'Not wanted');
  await till.press('Refund $10.00');
  await till.fill('Supervisor’s PIN', '1111');
  await till.press('Approve');
  await till.sees('1 returned');
  // One of the two bottles goes back: 500 left on the card and 1000 refunded make 1500. No way of
  // refunding was chosen, so this is the default.
  expect((await till.ask('giftcards.list', { search: 'present' })).rows).toMatchObject([{ balance: 1500 }]);
});

test('a cashier gets to the cards from the till, to sell one', async () => {
  await till.signIn('cashier');
  await till.open('/pos');
  // While the curtain is there, it would take the click meant for the button beneath.
  await till.page.waitForSelector('.till-curtain', { hidden: true });
  await till.page.locator('.till-bar-more button').click();
  await till.press('Gift cards');
  await till.press('Issue card');
  await till.sees('Paid in cash into my drawer');
});

testOfferedActions(
  {
    address: '/gift-cards',
    // A function, because this call runs while the tests are being collected, before beforeAll has
    // assigned the window.
    window: () => till,
    async walk(look) {
      await look();
      await till.press('Open FIRST');
      // The name given here comes before the labels found, as in “card: Cancel card” below.
      await look('card');
    },
  },
  { viewer: [], owner: ['Issue card', 'Issue in bulk', 'card: Change details', 'card: Cancel card'] },
);

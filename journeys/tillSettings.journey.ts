/*
 * Changes the till's settings, payment methods and tax rates through the pages of a running
 * window. Both tests share one shop and one signed-in window, type as a person would, and then
 * compare with what `app.bootstrap` answers.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';

let shop: Shop;
let program: Program;
let till: TestWindow;
beforeAll(async () => {
  shop = openShop();
  program = await startProgram({ shop });
  till = await program.window();
  await till.page.setViewport({ width: 1366, height: 768 });
  await till.signIn();
});
afterAll(async () => {
  await program?.close();
  shop?.close();
});

test('the till’s settings are saved without touching what the card does not show', async () => {
  // Taken before the page is touched, so that the comparison at the end also catches a setting
  // that saving has altered unasked.
  const before = (await till.ask('app.bootstrap')).settings;
  await till.open('/settings/pos');
  await till.press('Keypad layout');
  await till.fill('Quick cash amounts', '5; 12.50');
  await till.press('Read scale labels');
  // The letter does not survive: `2a7` is stored as `27`.
  await till.fill('Scale label prefix', '2a7');
  await till.press('Take cash in other currencies');
  await till.press('Add currency');
  await till.press('Currency 1');
  await till.page.keyboard.type('€');
  await till.page.keyboard.press('Enter');
  await till.fill('What one EUR is worth', '1.08');
  // This second currency stays blank, and the saved list below holds the euro alone.
  await till.press('Add currency');
  await till.page.locator('[type=submit]:not([aria-disabled])').click();
  await till.sees('Settings saved');

  // Amounts are stored in hundredths, so 5 and 12.50 become 500 and 1250.
  expect((await till.ask('app.bootstrap')).settings).toEqual({
    ...before,
    pos: {
      ...before.pos,
      till_layout: 'keypad',
      quick_cash_amounts: [500, 1250],
      price_embedded_barcodes: true,
      barcode_prefix: '27',
    },
    currencies: { enabled: true, list: [{ code: 'EUR', symbol: '€', rate: 1.08 }] },
  });
  expect(await till.page.$('form[data-changed]')).toBeNull();
});

test('a payment method and a default tax rate are added', async () => {
  await till.open('/settings/payments');
  await till.press('Add method');
  await till.fill('Name *', 'Meal Tickets');
  // This code is refused, and the form keeps the name for the second attempt.
  await till.fill('Code', 'Cash');
  await till.press('Save');
  await till.sees('Could not save');
  await till.fill('Code', 'Meal Ticket');
  await till.press('Save');
  await till.sees('Payment method saved');

  await till.press('Add tax rate');
  await till.fill('Name *', 'Reduced');
  // A decimal comma is accepted: `5,5` is stored as 5.5.
  await till.fill('Rate (%)', '5,5');
  await till.press('Default for new products');
  await till.press('Save');
  await till.sees('Tax rate saved');

  const { payment_methods, tax_rates, settings } = await till.ask('app.bootstrap');
  // `Meal Ticket` is stored in lower case with an underscore.
  expect(payment_methods.at(-1)).toMatchObject({ code: 'meal_ticket', kind: 'custom', sort_order: 99 });
  expect(tax_rates[0]).toMatchObject({ id: settings.default_tax_rate_id, rate: 5.5, is_default: 1 });
});

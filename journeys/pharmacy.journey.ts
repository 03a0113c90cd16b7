/*
 * Follows a restricted medicine from the counter to payment and the register, then writes off a
 * batch that has expired. The set-up stocks one product in two batches and gives a customer group
 * its own price. The single test uses both: the fresh batch is sold to a member of the group, and
 * the expired one is removed after a stock count that has already left it out.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { tillOf } from '../main/testing/till.ts';
import { today } from '../main/testing/today.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { addDays } from '../shared/days.ts';
import { payAtTill } from './atTheTill.ts';

let shop: Shop;
let program: Program;
let window: TestWindow;

beforeAll(async () => {
  shop = openShop({ type: 'pharmacy' });
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  // With no opening stock, the four pieces come from the two batches below.
  const tracked = { track_batches: true, track_expiry: true, opening_stock: 0 };
  const codeine = { name: 'Codeine', is_restricted: true, barcode: '6001240100011', ...tracked };
  const { id: product_id } = await till.product(codeine);
  // One batch expired two days ago, the other is good for 200 days.
  for (const [batch_no, days] of [
    ['OLD-1', -2],
    ['FRESH-2', 200],
  ] as const) {
    await shop.call('products.saveBatch', {
      product_id,
      batch_no,
      quantity: 2,
      expiry_date: addDays(today(), days),
    });
  }
  const customer_group_id = await shop.call('customerGroups.save', { name: 'Members' });
  await shop.call('customerGroups.setPrices', {
    product_id,
    prices: [{ group_id: customer_group_id, price: 900 }],
  });
  await till.customer({ name: 'Ngozi', customer_group_id });

  program = await startProgram({ shop, headless: true });
  window = await program.window();
  await window.page.setViewport({ width: 1366, height: 900 });
  await window.signIn('owner');
});
afterAll(async () => {
  await program?.close();
  shop?.close();
});

test('a prescription goes from the counter to the register, and the expired batch is written off', async () => {
  // Waits until the submit button is disabled, so it can be called straight after a step.
  const held = () => window.page.waitForSelector('button[type=submit]:disabled');
  await window.open('/inventory/batches');
  await window.page.locator('.choice-tile').click();
  await window.sees('1 from batch FRESH-2');
  await held();
  await window.scan('6001240100011');
  await window.sees('2 from batch FRESH-2');
  await window.choose('Customer', 'Ngozi');
  await window.press('Ngozi');
  await window.sees('$9.00 each');
  await window.fill('Prescriber *', 'Dr Eze');
  await window.fill('Prescription number *', 'P-77');
  await window.press('One more');
  // Three are wanted and FRESH-2 has two. The two in OLD-1 must not fill the gap.
  await window.sees('1 short');
  await held();
  await window.press('One less');
  // The selector waits for an enabled button. The double click must still produce one order, which
  // the one-element array below checks by its length.
  await window.page.locator('button[type=submit]:not([aria-disabled])').click({ count: 2 });
  // Two at the group price of $9.00.
  await payAtTill(window, '$18.00', 'sale');
  expect((await window.ask('pharmacy.orders')).rows).toMatchObject([{ status: 'paid' }]);

  await window.open('/inventory/batches?tab=register');
  for (const text of ['FRESH-2', 'Ngozi', 'P-77']) await window.sees(text);

  await window.open('/inventory/batches?tab=expiry');
  await window.page.locator('button[aria-label="Write off: OLD-1"]').click();
  // It had been set aside already when somebody counted the shelf.
  const { product_id, quantity } = (await window.ask('inventory.levels', {})).rows[0]!;
  // After the sale, four less two leaves 2, so the count without OLD-1 is 0.
  const counted = quantity - 2;
  await window.ask('inventory.adjust', {
    product_id,
    quantity: counted,
    set_to: true,
    reason: 'adjustment',
  });
  await window.press('Write off');
  // This answer says that the count already left the batch out. The level must then stay at 0
  // instead of falling to -2.
  await window.press('Yes, before the count');
  await window.sees('Batch written off');
  expect((await window.ask('inventory.levels', {})).rows[0]!.quantity).toBe(counted);
  expect((await window.ask('pharmacy.alerts')).expired).toEqual([]);
});

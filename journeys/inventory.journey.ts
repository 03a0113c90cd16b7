import { afterAll, beforeAll, expect, test } from 'vitest';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { accessibilityProblems } from './accessibilityProblems.ts';

let shop: Shop;
let program: Program;
let till: TestWindow;

beforeAll(async () => {
  shop = openShop({ modules: ['inventory'] });
  const goods = { cost_price: 100, selling_price: 250, reorder_level: 5 };
  await shop.call('products.save', { ...goods, name: 'Honey', opening_stock: 3 });
  await shop.call('products.save', { ...goods, name: 'Salt', opening_stock: 12 });
  await shop.call('inventory.saveWarehouse', { code: 'BACK', name: 'Back store', is_active: true });

  program = await startProgram({ shop, headless: true });
  till = await program.window();
  await till.page.setViewport({ width: 1366, height: 900 });
  await till.signIn();
  await till.open('/inventory?filter=low');
});
afterAll(async () => {
  await program?.close();
  shop?.close();
});

const rows = () => till.page.$$eval('.table tbody tr', (rows) => rows.map((row) => row.textContent));

test('what runs low is counted in its place, and the change is on record', async () => {
  await till.sees('Honey');
  expect(await rows()).toHaveLength(1);
  expect(await accessibilityProblems(till.page)).toEqual([]);

  await till.press('Adjust Honey');
  await till.page.waitForSelector('[role=dialog] input[value="3"]:focus');
  await till.page.locator('::-p-aria([name="Stock place"][role="combobox"])').fill('2');
  await till.page.waitForSelector('[role=dialog] input[value="0"]');
  await till.fill('Counted', '4');
  await till.page.locator('[role=dialog] textarea').fill('Found at the back');
  await till.press('Apply');

  // Seven are more than five: the list of what runs low is empty now.
  await till.sees('No product is at or below its reorder level.');
  await till.press('Movements');
  await till.sees('Found at the back');
  expect(await accessibilityProblems(till.page)).toEqual([]);
  const [latest] = await rows();
  expect(latest).toMatch(/Honey.*Corrected by hand.*\+404.*Found at the back.*Ada Owner/);
});

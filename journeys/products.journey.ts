import { afterAll, beforeAll, expect, test } from 'vitest';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { accessibilityProblems } from './accessibilityProblems.ts';

let shop: Shop;
let program: Program;
let till: TestWindow;

beforeAll(async () => {
  shop = openShop({ modules: ['inventory'] });
  const goods = { cost_price: 100, selling_price: 250, opening_stock: 10 };
  await shop.call('products.save', { ...goods, name: 'Honey' });
  await shop.call('products.save', { ...goods, name: 'Salt' });
  const { id } = await shop.call('products.save', { ...goods, name: 'Shirt' });
  const attributes = { size: 'M' };
  await shop.call('products.saveVariant', { product_id: id, name: 'Medium', attributes, is_active: false });

  program = await startProgram({ shop, headless: true });
  till = await program.window();
  // Room enough for messages to cover nothing that is pressed.
  await till.page.setViewport({ width: 1366, height: 900 });
  await till.signIn();
  await till.open('/products');
});
afterAll(async () => {
  await program?.close();
  shop?.close();
});

const stock = async () => {
  const { rows } = await till.ask('products.list', { sort: 'name' });
  return Object.fromEntries(rows.map((row) => [row.name, row.stock_on_hand]));
};

test('a change of stock that went through is not booked again with the one that failed', async () => {
  await till.press('Select Honey');
  await till.press('Select Salt');
  expect(await accessibilityProblems(till.page)).toEqual([]);
  await till.press('Set stock');
  await till.press('Add or remove');
  await till.fill('Quantity of Honey', '5');
  await till.fill('Quantity of Salt', '-50');
  await till.fill('Note *', 'Delivery');
  await till.press('Change 2 products');
  await till.sees('1 change did not go through');
  await till.fill('Quantity of Salt', '-4');
  await till.press('Change 1 product');
  await till.page.waitForSelector('[role=dialog]', { hidden: true });
  expect(await stock()).toMatchObject({ Honey: 15, Salt: 6 });
});

test('a variant that is renamed keeps what it is and stays inactive', async () => {
  await till.press('Open Shirt');
  await till.press('Edit');
  expect(await accessibilityProblems(till.page)).toEqual([]);
  await till.press('Edit Medium');
  await till.fill('Name *', 'Middle');
  await till.page.keyboard.press('Enter');
  await till.press('Edit Middle');
  const { rows } = await till.ask('products.list', { search: 'shirt' });
  expect(await till.ask('products.variants', { product_id: rows[0]!.id })).toMatchObject([
    { name: 'Middle', is_active: 0, attributes_json: '{"size":"M"}' },
  ]);
});

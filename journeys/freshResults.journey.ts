import { afterAll, beforeAll, test } from 'vitest';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';

let shop: Shop;
let program: Program;
let till: TestWindow;

beforeAll(async () => {
  shop = openShop({ modules: ['inventory', 'serials'] });
  const goods = { cost_price: 100, selling_price: 250, opening_stock: 10 };
  await shop.call('products.save', { ...goods, name: 'Phone', track_serials: true });
  await shop.call('products.save', { ...goods, name: 'Salt', barcode: '6001240100011' });

  program = await startProgram({ shop, headless: true });
  till = await program.window();
  await till.page.setViewport({ width: 1366, height: 900 });
  await till.signIn();
});
afterAll(async () => {
  await program?.close();
  shop?.close();
});

test('a list follows a write that is not announced to the other windows', async () => {
  await till.open('/products');
  await till.press('Open Phone');
  await till.press('Edit');
  await till.fill('New serial numbers', 'SN-1, SN-2');
  await till.press('Put on the shelf');
  await till.sees('2 on the shelf: SN-1, SN-2');
});

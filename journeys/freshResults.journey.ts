/*
 * Covers moments in which a screen could act on results that are out of date: a scan right after a
 * search, a stock figure that leaves out variants, an import whose check is still running, and a
 * list after a write. The shop is seeded before the window opens, and the tests address the
 * products by the order in which they were saved: Phone is 1, Salt 2 and Shirt 3.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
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
  const shirt = await shop.call('products.save', {
    ...goods,
    name: 'Shirt',
    opening_stock: 2,
    reorder_level: 5,
  });
  // The variant brings the Shirt to 2 + 1 = 3 pieces, below its reorder level of 5.
  await shop.call('products.saveVariant', { product_id: shirt.id, name: 'Medium', opening_stock: 1 });

  program = await startProgram({ shop, headless: true });
  till = await program.window();
  await till.page.setViewport({ width: 1366, height: 900 });
  await till.signIn();
});
afterAll(async () => {
  await program?.close();
  shop?.close();
});

test('a scanned code opens its own record, not the first hit of the search before', async () => {
  const { keyboard } = till.page;
  const withControl = async (key: 'k' | 'a') => {
    await keyboard.down('Control');
    await keyboard.press(key);
    await keyboard.up('Control');
  };
  await till.open('/products');
  await till.sees('Salt');
  await withControl('k');
  await till.page.waitForSelector('[role=dialog] input:focus');
  await keyboard.type('Phone');
  await till.page.waitForSelector('.search-hits');
  // Selects the typed word so that the scanned code replaces it. The hits for Phone are still on
  // the screen at that moment, and opening the first of them would lead to product 1.
  await withControl('a');
  await till.scan('6001240100011');
  // The slash at the end matters: the list's own address lacks it and would otherwise end the wait
  // at once.
  await till.page.waitForFunction(`location.hash.startsWith('#/products/')`);
  expect(till.page.url()).toMatch(/products\/2$/);
});

test('a product is judged low by its variants too, and shows that figure', async () => {
  await till.open('/products/3');
  for (const lowFigure of ['table [data-tone=warn]', '[role=dialog] .products-low']) {
    const figure = await till.page.waitForSelector(lowFigure);
    // The figure must be 3 and not merely begin with it, so 30 would fail; 2 would mean that the
    // variant was left out.
    expect(await figure!.evaluate((element) => element.textContent)).toMatch(/^3(\D|$)/);
  }
});

test('an import whose mode changes during the check still writes the whole file', async () => {
  const file = join(shop.folder, 'goods.csv');
  // So many rows keep the check busy long enough for the mode to change while it runs.
  writeFileSync(file, ['name,sku', ...Array.from({ length: 4000 }, (_, i) => `Tea ${i},T-${i}`)].join('\n'));
  await till.open('/products');
  await till.press('Import');
  const chooser = await till.page.waitForSelector('[role=dialog] input[type=file]');
  await chooser!.uploadFile(file);
  await till.sees('goods.csv');
  await till.press('Our own');
  // Changes the mode without waiting for the check, so a result for the former mode may still be
  // on its way.
  await till.page.select('[role=dialog] select', 'create');
  // Pressed the moment that it is enabled.
  await till.page.waitForFunction(
    `(() => {
    const button = [...document.querySelectorAll('[role=dialog] button')].find((b) => /^Import \\d/.test(b.textContent));
    button?.click();
    return button && !button.disabled;
  })()`,
    { polling: 'mutation' },
  );
  await till.press('Done');
  // A write based on half a check would give fewer than the 4,000 rows of the file.
  expect(await till.ask('products.list', { search: 'tea' })).toMatchObject({ total: 4000 });
});

test('a list follows a write that is not announced to the other windows', async () => {
  await till.open('/products/1');
  await till.press('Edit');
  // Product 1 is tracked by serial numbers, and a comma separates them. Both the count and the
  // list have to show the two new ones without a reload.
  await till.fill('New serial numbers', 'SN-1, SN-2');
  await till.press('Put on the shelf');
  await till.sees('2 on the shelf');
  await till.sees('SN-2');
});

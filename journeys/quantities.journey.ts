/*
 * Drives one running program through tests of how typed and scanned amounts become quantities,
 * prices and refunds. The setup fills a shop through its service calls and starts the program on
 * it; each test then works in the window and checks the page or asks the shop for what was stored.
 * The first test signs in and the later ones go on in that session, so their order matters.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { tillOf } from '../main/testing/till.ts';
import { type Program, startProgram } from '../main/testing/window.ts';

let shop: Shop;
let program: Program;
let breadId: number;

beforeAll(async () => {
  shop = openShop({ modules: ['inventory'] });
  const units = await shop.call('units.list');
  // An abbreviation that no unit has makes this throw, so the setup stops here.
  const unitId = (abbreviation: string) => units.find((unit) => unit.abbreviation === abbreviation)!.id;
  const loose = { unit_id: unitId('kg'), cost_price: 100, selling_price: 250 };
  await shop.call('products.save', { ...loose, name: 'Flour', barcode: '5000001' });
  breadId = (await shop.call('products.save', { ...loose, name: 'Bread', product_type: 'composite' })).id;
  await shop.call('productUnits.save', {
    product_id: breadId,
    units: [{ unit_id: unitId('box'), factor: 10 }],
  });
  const counter = tillOf(shop);
  await counter.openShifts(['owner']);
  const steak = await counter.product({
    name: 'Steak',
    sku: '100005',
    unit_id: unitId('kg'),
    selling_price: 1299,
  });
  // 1.841417 × 1299 is 2392.0007, so 2392 in cash pays the line.
  await counter.sell([counter.line(steak, 1.841417)], [counter.pay('cash', 2392)]);
  program = await startProgram({ shop, headless: true });
});
afterAll(async () => {
  // A setup that failed early leaves these unset, hence the optional calls.
  await program?.close();
  shop?.close();
});

test('a scanned ingredient and a unit take decimal commas, and an unreadable quantity is not saved', async () => {
  const till = await program.window();
  await till.signIn();
  await till.open('/products');
  await till.press('Open Bread');
  await till.press('Edit');
  await till.page.locator('.line-adder input').fill('5000001');
  await till.page.keyboard.press('Enter');
  await till.fill('How much of Flour each sale takes', '0,5');
  await till.fill('How many kg one box holds', '12,5x');
  await till.press('Save');
  // Had 12,5x been read as 12.5, the form would have saved instead of marking and focusing the
  // field.
  await till.page.waitForSelector('.unit-row input[aria-invalid=true]:focus');

  await till.fill('How many kg one box holds', '12,5');
  await till.press('Save');
  await till.sees('Product updated');
  expect((await till.ask('products.get', { id: breadId })).recipe).toMatchObject([
    { name: 'Flour', quantity: 0.5 },
  ]);
  const units = await till.ask('productUnits.for', { product_ids: [breadId] });
  // The base unit counts as 1, and 12.5 has replaced the box's 10 from the setup.
  expect(units[breadId]?.map((unit) => unit.factor)).toEqual([1, 12.5]);
});

test('a barcode scanned into a price is not taken for one', async () => {
  const till = await program.window();
  await till.open('/products');
  await till.press('Open Flour');
  await till.press('Edit');
  await till.fill('Selling price', '3');
  // Digits that reached the field would overwrite the selected 3, and the price read back would
  // not be 300.
  await till.page.evaluate('document.activeElement.select()');
  // Nobody types and scans in one breath.
  await wait(200);
  await till.scan('036000291452');
  await till.press('Save');
  await till.sees('Product updated');
  expect((await till.ask('products.byBarcode', { barcode: '5000001' }))?.product.selling_price).toBe(300);
});

test('goods that a scale has priced come back whole with the weight that is shown', async () => {
  const till = await program.window();
  await till.open('/sales');
  await till.press('Open SALE-000001');
  await till.press('Return items');
  await till.fill('Return now: Steak', '1.84');
  await till.sees('Refund $23.90');
  // 1.841 × 1299 alone rounds to $23.91; the full $23.92 shows that the displayed weight counts as
  // the whole line.
  await till.fill('Return now: Steak', '1.841');
  await till.sees('Refund $23.92');
});

test('several weighed packs cover the products at the till with one message', async () => {
  const till = await program.window();
  await till.ask('settings.update', { pos: { price_embedded_barcodes: true } });
  await till.open('/pos');
  await till.sees('in the drawer');
  // After its leading 2 the second code holds the sku 100005, then 00650: 650 at 1299 a kg is
  // about 0.5.
  await till.scan('2100005012340', '2100005006500');
  await till.sees('Steak: 0.5 weighed');
  expect(await till.page.$$('.toast')).toHaveLength(1);
});

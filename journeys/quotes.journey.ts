import { afterAll, beforeAll, expect, test } from 'vitest';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';

let shop: Shop;
let program: Program;
let till: TestWindow;

beforeAll(async () => {
  shop = openShop();
  await shop.call('customers.save', { name: 'Ann' });
  const kettle = { name: 'Kettle', barcode: '40012345', cost_price: 600, selling_price: 1000 };
  await shop.call('products.save', { ...kettle, tax_rate_id: null });
  program = await startProgram({ shop, headless: true });
  till = await program.window();
  await till.page.setViewport({ width: 1366, height: 900 });
  await till.signIn();
});
afterAll(async () => {
  await program?.close();
  shop?.close();
});

async function scan(code: string) {
  await till.page.focus('.line-adder input');
  await till.page.keyboard.type(`${code}\n`);
}

test('a quote is written, changed and cancelled', async () => {
  await till.open('/invoices');
  await till.press('Write a quote');
  await till.choose('Customer *', 'an');
  await till.press('Ann');
  await scan('40012345');
  await scan('40012345');
  await till.page.waitForFunction(`document.querySelector('[aria-label="Quantity: Kettle"]')?.value === '2'`);
  await till.fill('Discount: Kettle', '1.50');
  await till.press('Save quote');
  await till.sees('$18.50');

  const { id, invoice_no, valid_until } = (await till.ask('invoices.list')).rows[0]!;
  await till.press(`Open ${invoice_no}`);
  await till.press('Edit');
  await till.fill('Quantity: Kettle', '0');
  await till.press('Save quote');
  await till.sees('Enter a quantity above 0 for Kettle.');
  await till.fill('Quantity: Kettle', '3');
  await till.press('Save quote');
  await till.sees('$28.50');

  await till.fill('Cancel this quote', 'Too dear');
  await till.press('Cancel quote');
  await till.sees('It can no longer be changed');
  await till.press('Cancel quote');
  await till.sees('Cancelled: Too dear');
  expect(await till.ask('invoices.get', { id })).toMatchObject({
    invoice: { customer_name: 'Ann', valid_until, total: 2850, status: 'cancelled' },
    items: [{ quantity: 3, discount_amount: 150 }],
  });
});

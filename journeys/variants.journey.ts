/*
 * Checks how products with variants and serial numbers behave in stock, on the product page and in
 * a quote that becomes a sale. The shop is filled through its services first and then worked in
 * one window, whose `ask` reads the stored result. The tests build on each other: number W1, given
 * to the white phone in the first, is the one sold in the last.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { tillOf } from '../main/testing/till.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { payAtTill } from './atTheTill.ts';

let shop: Shop;
let program: Program;
let window: TestWindow;
let phone: number;

beforeAll(async () => {
  shop = openShop({ modules: ['serials'] });
  const till = tillOf(shop);
  // The last test takes a payment at the till as the owner, whose shift is opened here in advance.
  await till.openShifts(['owner']);
  await till.customer({ name: 'Bola Ade' });
  const product = await till.product({ name: 'Phone X', product_type: 'serialized', opening_stock: 0 });
  phone = product.id;
  await till.variant(product, 'Black', { opening_stock: 2 });
  // Only White has a price of its own here, and the sale at the end must come to these $15.00.
  await till.variant(product, 'White', { opening_stock: 2, selling_price: 1500 });
  await shop.call('settings.update', { appearance: { animations: false } });
  program = await startProgram({ shop, headless: true });
  window = await program.window();
  await window.page.setViewport({ width: 1366, height: 900 });
  await window.signIn();
});
afterAll(async () => {
  await program?.close();
  shop?.close();
});

test('numbers are given to the pieces of one variant, and one that is lost is struck off', async () => {
  await window.open(`/products?product=${phone}`);
  await window.page.locator('td ::-p-text(Phone X)').click();
  await window.press('Edit');
  await window.page.locator('section ::-p-text(Serial numbers)').wait();
  const variants = await window.ask('products.variants', { product_id: phone });
  // The form chooses by id, so the id is looked up by the variant's name.
  await window.choose('Variant', String(variants.find(({ name }) => name === 'White')!.id));
  // One entry with a comma gives two numbers, as many as White has pieces in stock.
  await window.fill('New serial numbers', 'W1, W2');
  await window.press('Put on the shelf');
  await window.sees('2 serial numbers added');
  await window.press('Strike off W2');
  await window.press('Remove');
  // Waits for the number to vanish from the whole page, so the question before it must have closed
  // as well.
  await window.page.waitForFunction(`!document.body.textContent.includes('W2')`);
  expect(await window.ask('serials.available', { product_id: phone })).toMatchObject([{ serial: 'W1' }]);
});

test('a numbered piece takes its number along when it is written off or sent to another warehouse', async () => {
  const { id } = await window.ask('products.save', {
    name: 'Camera',
    product_type: 'serialized',
    cost_price: 100,
    selling_price: 200,
    opening_stock: 3,
  });
  // Two of the three pieces get a number and one stays without.
  await window.ask('serials.register', { product_id: id, serials: ['C1', 'C2'] });
  await window.ask('inventory.saveWarehouse', { name: 'Cellar', code: 'CELLAR', branch_id: shop.branchId });
  await window.open('/inventory');
  await window.press('Adjust Camera');
  await window.press('Add or remove');
  await window.fill('Change by', '-1');
  // For a change by -1 one number is to be named. The piece written off takes C1 with it, and C2
  // alone stays available.
  await window.press('C1');
  await window.fill('Note *', 'Dropped');
  await window.press('Apply');
  await window.sees('Stock adjusted');
  expect(await window.ask('serials.available', { product_id: id })).toMatchObject([{ serial: 'C2' }]);

  await window.open(`/inventory/transfers/new?products=${id}`);
  // The transfer starts with the product from the address and asks for its numbers right away.
  await window.sees('Which serial numbers?');
});

test('a new size of goods that have prices only for their sizes, as from the website, begins with theirs', async () => {
  const { id: product_id } = await window.ask('products.save', {
    name: 'Hoodie',
    cost_price: 0,
    selling_price: 0,
  });
  // The hoodie itself costs 0, so the only price to go by is that of size M.
  await window.ask('products.saveVariant', { product_id, name: 'M', selling_price: 3950 });
  await window.open('/products');
  await window.page.locator('td ::-p-text(Hoodie)').click();
  await window.press('Edit');
  await window.press('Add a variant');
  await window.fill('Name *', 'XL');
  await window.press('Add variant');
  // XL was given no price in the form and must come out with M's 3950, not with the product's 0.
  // Polled, as the page saves in its own time.
  await expect
    .poll(() => window.ask('products.variants', { product_id }))
    .toMatchObject([{ name: 'M' }, { name: 'XL', selling_price: 3950 }]);
});

test('a quote asks which variant is offered, and its number when it is sold', async () => {
  await window.open('/invoices');
  await window.press('New quote');
  await window.choose('Customer *', 'Bola');
  await window.page.locator('[role=option] ::-p-text(Bola Ade)').click();
  await window.page.focus('.line-adder input');
  // The field is focused once before the loop. The second round types without a click, so the
  // focus must return there after a variant is chosen.
  for (const variant of ['Black', 'White']) {
    await window.page.keyboard.type('Phone');
    await window.page.locator('[role=option] ::-p-text(Phone X)').click();
    await window.page.locator(`button.popup-row ::-p-text(${variant})`).click();
    await window.sees(`Phone X · ${variant}`);
  }
  // Leaves White alone on the quote, the variant that has a number to sell and a price of its own.
  await window.press('Remove Phone X · Black');
  await window.press('Save quote');
  await window.page.locator('td ::-p-text(Bola Ade)').click();
  await window.press('Accept and sell');
  await window.sees('is in the cart');
  await window.page.waitForSelector('.cart-pay:enabled');
  // Paying by key must first ask for the number, which the quote could not know yet.
  await window.page.keyboard.press('F8');
  await window.sees('Choose 1 unit');
  await window.press('W1');
  await window.press('Add 1 unit to the sale');
  await window.page.waitForSelector('[role=dialog]');
  // Closes the payment that opened after the number was given, since `payAtTill` goes through the
  // payment from the cart.
  await window.page.keyboard.press('Escape');
  await payAtTill(window, '$15.00', 'sale');
  // The very piece that was chosen is marked as sold, not just one of its kind.
  expect(await window.ask('serials.lookup', { serial: 'W1' })).toMatchObject([{ status: 'sold' }]);
});

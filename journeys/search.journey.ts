/*
 * Checks that the search box leads to the right place, whether a record is picked from the hits or
 * Enter takes the first match for a page. The setup puts one findable record of each kind into a
 * shop with the extra trades switched on, and the cases then share one signed-in window. Each case
 * starts again from the account page, so they do not depend on each other.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { addRow } from '../main/testing/addRow.ts';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { tillOf } from '../main/testing/till.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';

let shop: Shop;
let program: Program;
let window: TestWindow;

beforeAll(async () => {
  shop = openShop();
  await shop.call('settings.update', {
    extra_business_types: ['restaurant', 'laundry', 'repair'],
    modules: { restaurant: true, laundry: true, repair: true, serials: true },
  });
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const kettle = await till.product({ name: 'Kettle' });
  // The first sale of a new shop, hence SALE-000001 in the cases below.
  await till.sell([till.line(kettle)], [till.pay('cash', 1000)]);
  const customer_id = await till.customer({ name: 'Bisi Ade' });
  const supplier_id = (await shop.call('suppliers.save', { name: 'Leaf Ltd' })).id;
  // Written straight to the tables, with no screens or calls in between. The serial number belongs
  // to the kettle, so finding it opens the product. The numbers below share 77 and differ in
  // prefix, so a hit of the wrong kind shows another heading.
  addRow(shop.db, 'product_serials', { product_id: kettle.id, serial: 'SN-4711' });
  addRow(shop.db, 'purchase_orders', { supplier_id, warehouse_id: shop.warehouseId, po_number: 'PO-77' });
  addRow(shop.db, 'restaurant_orders', { order_no: 'ORD-77' });
  addRow(shop.db, 'laundry_tickets', { customer_id, ticket_no: 'WASH-77' });
  addRow(shop.db, 'repair_jobs', { customer_id, job_no: 'JOB-77' });
  program = await startProgram({ shop });
  window = await program.window();
  await window.signIn();
});
afterAll(async () => {
  await program?.close();
  shop?.close();
});

test.each([
  ['product', 'Kettle', 'Kettle'],
  ['customer', 'Bisi', 'Bisi Ade'],
  ['supplier', 'Leaf', 'Leaf Ltd'],
  ['sale', 'SALE-000001', 'SALE-000001'],
  ['serial number', 'SN-4711', 'Kettle'],
  ['purchase order', 'PO-77', 'PO-77'],
  ['table order', 'ORD-77', 'ORD-77'],
  ['laundry ticket', 'WASH-77', 'WASH-77'],
  ['repair job', 'JOB-77', 'JOB-77'],
])('the search opens a %s', async (_, typed, heading) => {
  // Leaves the record of the previous case; its heading could otherwise satisfy the check, as both
  // the product and its serial number end at Kettle.
  await window.open('/account');
  await window.page.locator('::-p-text(Search everything)').click();
  // Keys typed before the box has the focus would be lost.
  await window.page.waitForSelector('[role=dialog] input:focus');
  await window.page.keyboard.type(typed);
  await window.page.locator('.search-hits button').click();
  // The record's own page or drawer, not only a list that has it.
  await window.page.waitForSelector(`:is(h1, [role=dialog] h2)::-p-text(${heading})`);
  // The address ends in the id of the record.
  expect(window.page.url()).toMatch(/\/\d+$/);
});

test.each([
  ['page', 'stock co', '#/inventory/counts'],
  ['page, by a word of the trade', 'new user', '#/users'],
  ['section of the settings, by another word for it', 'sample', '#/settings/data-reset'],
])('Enter opens a %s', async (_, typed, address) => {
  await window.open('/account');
  await window.page.keyboard.down('Control');
  await window.page.keyboard.press('k');
  // Released before typing, or the letters would count as shortcuts.
  await window.page.keyboard.up('Control');
  await window.page.waitForSelector('[role=dialog] input:focus');
  await window.page.keyboard.type(typed);
  await window.page.keyboard.press('Enter');
  // The page changes some time after the key, so the address is waited for.
  await window.page.waitForFunction(`location.hash === '${address}'`);
});

/*
 * Connects the program to a fake web shop that runs over TLS, and checks both ends: what the
 * window shows, and what prices and stock the store holds afterwards. The setup prepares products
 * and orders that each lead to a different outcome, and the first test works through them and
 * disconnects at its end. The second test returns goods from the sale that the first one imported,
 * and the third relies on the store being disconnected, so they can't be run on their own.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';

import { type FakeStore, STORE_KEYS, startFakeStore } from '../main/testing/onlineStore/fakeStore.ts';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';

let shop: Shop;
let store: FakeStore;
let program: Program;
let window: TestWindow;
beforeAll(async () => {
  store = await startFakeStore();
  const kettle = store.data.saveProduct({ name: 'Kettle', sku: 'KETTLE', regular_price: '13.00' });
  // It has no SKU, and its name differs from the till's "Blue mug", so nothing ties the two
  // together until somebody says so. The kettles share a SKU and differ only in price.
  store.data.saveProduct({ name: 'Mug, blue', regular_price: '5.00' });
  // Three orders with three fates: two kettles that become a sale, one in euros that stops in the
  // queue, and one from the day before that the owner leaves out.
  store.data.placeOrder(kettle, 2);
  store.data.placeOrder(kettle, 1, { currency: 'EUR' });
  // The first 19 characters keep the date and the time to the second, and drop the fraction and
  // the Z. The field is already in GMT by its name.
  const yesterday = new Date(Date.now() - 86_400_000).toISOString().slice(0, 19);
  store.data.placeOrder(kettle, 1, { date_created_gmt: yesterday });
  shop = openShop({ modules: ['ecommerce'] });
  await shop.call('products.save', {
    name: 'Kettle',
    sku: 'KETTLE',
    cost_price: 400,
    selling_price: 1000,
    opening_stock: 9,
  });
  await shop.call('products.save', {
    name: 'Blue mug',
    cost_price: 200,
    selling_price: 500,
    opening_stock: 3,
  });
  // Node reads the extra certificates once, when the process starts, so the file has to be written
  // before startProgram.
  const authority = join(shop.folder, 'store.pem');
  writeFileSync(authority, store.certificate.cert);
  program = await startProgram({ shop, env: { NODE_EXTRA_CA_CERTS: authority } });
  window = await program.window();
  await window.signIn();
});
afterAll(async () => {
  await Promise.all([program?.close(), store?.close()]);
  shop?.close();
});

/**
 * Looks for the button inside the named dialog, because the page behind it can have one of the
 * same name, as with "Set aside" and "Disconnect".
 */
const confirm = (question: string, answer: string) =>
  window.page
    .locator(`::-p-aria([name="${question}"][role="dialog"]) ::-p-aria([name="${answer}"][role="button"])`)
    .click();
/** A tab's name ends with its count. */
/** What a pass reports above the tabs pushes them away, and a click by place would miss them. */
const openTab = async (name: string) =>
  (await window.page.waitForSelector(`.tabs ::-p-text(${name})`))!.evaluate((tab) =>
    (tab as unknown as { click(): void }).click(),
  );

test('the owner connects a store, gets its order, decides a conflict and sets a stopped job aside', async () => {
  await window.open('/settings/online-store');
  await window.press('Connect a store');
  await window.fill('Name *', 'Web shop');
  await window.fill('Website address *', `${store.url}/`);
  // It has the right beginning but is refused all the same, so the form must keep the rest of what
  // was typed for the second try.
  await window.fill('Consumer key', 'ck_short');
  await window.fill('Consumer secret', STORE_KEYS.consumer_secret);
  await window.fill('Requests a minute', '600');
  await window.choose('Cash on delivery', 'till');
  // Nobody's names and prices are replaced unasked.
  await window.press('Save');
  await window.sees('This is required.');
  await window.press('I decide The product waits under Conflicts. Prices of variants follow the till.');
  await window.press('Save');
  await window.sees('It starts with ck_');
  await window.fill('Consumer key', STORE_KEYS.consumer_key);
  await window.press('Save');
  // One mug under two names would be in stock twice.
  await window.sees('Are any of these the same?');
  await window.screenshot('online-store-apart');
  await window.press('Check first');
  await window.sees('Paused');
  const [mug] = (await window.ask('products.list', { search: 'Blue mug' })).rows;
  const { id, sku, cost_price, selling_price } = mug!;
  // With the website's name on the till's mug, the question about equal products doesn't come
  // back, and the next save goes on to the one about orders.
  await window.ask('products.save', { id, sku, cost_price, selling_price, name: 'Mug, blue' });
  await window.press('Store settings');
  await window.press('Keep this store in step');
  await window.press('Save');
  // Whoever closes the question hasn't answered it yet.
  await window.sees('Take in orders that are still to be sent?');
  await window.page.keyboard.press('Escape');
  await window.sees('Nothing is synced yet.');
  await window.press('Switch on');
  await window.press('Leave them out');
  await window.sees('imported as sale WEB-1-');

  await window.press('Test');
  await window.sees('Connected over TLSv1.3. 2 products on the website.');
  await window.screenshot('online-store');
  await openTab('Conflicts');
  await window.sees('13.00');
  await window.screenshot('online-store-conflict');
  // The till's 1000 cents replace the website's 13.00 as 10.00. Of 9 kettles the imported sale
  // took 2, which leaves 7, and the 2 promised ones bring the website's stock to 5.
  await window.press('Keep till');
  // Two were sold, and two more are promised: to the order that can't be taken in, and to the one that was left out.
  await expect
    .poll(() => store.data.bySku('KETTLE'), { timeout: 30_000 })
    .toMatchObject({ regular_price: '10.00', stock_quantity: 5 });

  await openTab('Queue');
  await window.sees('is in EUR');
  await window.screenshot('online-store-queue');
  // The job is stopped by its currency, which no retry would change. Setting it aside empties the
  // list of stopped jobs.
  await window.press('Set aside');
  await confirm('Set this job aside?', 'Set aside');
  await window.sees('Nothing has stopped.');

  await window.press('Store settings');
  await window.press('Let the website report changes at once');
  await window.fill('Public address of this computer', 'https://till.example');
  await window.press('Set up webhooks');
  await window.sees('8 webhooks set up');

  // The refused key left no second connection behind.
  await window.press('Disconnect');
  await confirm('Disconnect Web shop?', 'Disconnect');
  await window.sees('No online store yet');

  // Who takes the cash doesn't change with the connection, and its orders would count as paid.
  await window.press('Connect a store');
  const collects = await window.page.waitForSelector('::-p-aria([name="Cash on delivery"])');
  expect(await collects!.evaluate((select) => (select as unknown as { value: string }).value)).toBe('till');
  await window.press('Cancel');
});

test('a return of its sale is paid back by the store, and not out of the drawer', async () => {
  // The float is the whole content of the drawer. The same 5000 after the refund shows that no
  // cash was counted as paid out.
  await window.ask('cash.openShift', { opening_float: 5000 });
  // The list ends today, and the store's clock may already show tomorrow.
  const [sale] = await window.ask('sales.recent', { limit: 1 });
  await window.open(`/sales/${sale!.id}`);
  await window.press('Return items');
  await window.fill('Return now: Kettle', '1');
  await window.fill('Reason *', 'Refunded on the website');
  // One of the two kettles goes back at the 13.00 that the website charged, not at the till's
  // 10.00.
  await window.press('Refund $13.00');
  await window.fill('Supervisor’s PIN', '1111');
  await window.press('Approve');
  await window.sees('1 returned');
  expect((await window.ask('cash.currentShift')).report?.expectedCash).toBe(5000);

  await window.press('Return items');
  // Money can go back without any goods, and it still makes a return of its own: the second, after
  // the kettle's.
  await window.fill('Money without goods', '3');
  await window.fill('Reason *', 'Came late');
  await window.screenshot('online-store-money-back');
  await window.press('Refund $3.00');
  await window.fill('Supervisor’s PIN', '1111');
  await window.press('Approve');
  await window.sees('Came late');
  await window.sees('RET-000002');
});

test('a manager, who may not change settings, reaches the store’s section and no other', async () => {
  await window.signIn('manager');
  await window.open('/');
  // The way leads through the account menu and not by address, so that the menu has to offer
  // Settings to a manager as well.
  await window.page.locator('.account-trigger').click();
  await window.press('Settings');
  await window.sees('No online store yet');
  const sections = await window.page.$$eval('.settings-sections a', (links) =>
    links.map((link) => link.textContent),
  );
  expect(sections).toEqual(['Online store']);
});

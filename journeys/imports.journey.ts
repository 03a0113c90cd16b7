/*
 * Imports price lists and delivery sheets through the pages, and one very large file by direct
 * calls. Each CSV is written into the program's own data folder and handed to the file input,
 * after which the test answers the questions the dialog asks and reads the stored products back.
 * Shop and program are shared, so products and remembered column choices stay from test to test;
 * each test signs in at a window of its own asking. Prices in the files are in dollars, and those
 * read back are in cents.
 */
import { statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test } from 'vitest';

import { pathsWithin } from '../main/platform/paths.ts';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { type Program, startProgram } from '../main/testing/window.ts';

let shop: Shop;
let program: Program;
beforeAll(async () => {
  shop = openShop();
  // The product that the tests meet again: it is scanned by its barcode, is left alone after the
  // power cut, and is the existing one among new goods.
  await shop.call('products.save', { name: 'Tea', barcode: '501', cost_price: 1, selling_price: 2 });
  program = await startProgram({ shop, headless: true });
});
afterAll(async () => {
  await program?.close();
  shop?.close();
});

/**
 * The window is asked for each time and not kept, because the first test cuts the power and has to
 * go on in another one.
 */
async function signIn() {
  const till = await program.window();
  await till.signIn();
  return till;
}

test('a supplier’s whole file is checked while the till scans on, and a power cut leaves nothing of it', async () => {
  const till = await signIn();
  // Two things run side by side in the page: one loop scans the same barcode over and over and
  // notes the slowest answer, the other sends 40 parts of 500 rows. The check returned for one
  // part goes along with the next, which ties them into one file. The scanning loop ends once
  // checking is false, and the rows are left out of what comes back.
  const checked = (await till.page.evaluate(`(async () => {
    let checking = true;
    let slowest = 0;
    const started = performance.now();
    const scanning = (async () => {
      while (checking) {
        const began = performance.now();
        await pos.invoke('products.byBarcode', { barcode: '501' });
        slowest = Math.max(slowest, performance.now() - began);
      }
    })();
    let answer = { check: null };
    for (let part = 0; part < 40; part++) {
      const rows = Array.from({ length: 500 }, (_, i) => ({ name: 'Article ' + i, sku: part + '-' + i, qty: '5' }));
      answer = await pos.invoke('products.importBulk', { rows, check: answer.check, preview: true });
    }
    checking = false;
    await scanning;
    return { ...answer, rows: [], slowest, whole: performance.now() - started };
  })()`)) as { check: string; created: number; slowest: number; whole: number };
  // 40 times 500 rows: the last answer counts the whole file and not just its own part.
  expect(checked).toMatchObject({ created: 20_000, errors: 0 });
  // No scan waits for the whole file. A busy computer may hold up a single one for a few of the 40 parts.
  expect(checked.slowest).toBeLessThan(checked.whole / 4);

  // SQLite writes changes to this log first, so its size shows how far the import has got.
  const log = `${pathsWithin(program.userData).database}-wal`;
  // No rows are sent again; the check stands for those already looked at. It is not awaited, since
  // the power has to go while it is still writing.
  const written = till.ask('products.importBulk', { rows: [], check: checked.check, expected_rows: 20_000 });
  // Both endings are handled at once, so the call that breaks off does not surface as an unhandled
  // rejection.
  const outcome = written.then(
    () => 'written',
    () => 'cut off',
  );
  // Enough has been written by then for the import to be well under way. Had it finished first,
  // the outcome would be “written” and the test would fail.
  while (statSync(log).size < 15_000_000) await wait(2);
  await program.cutPower();
  expect(await outcome).toBe('cut off');
  const after = await signIn();
  // Only Tea is there: what the log held of the unfinished import does not count when the database
  // is opened again.
  expect(await after.ask('products.list')).toMatchObject({ total: 1 });
});

test('a list waits until somebody has said that it is a supplier’s, and which of its prices the shop charges', async () => {
  const till = await signIn();
  await till.page.setViewport({ width: 1366, height: 768 });
  await till.open('/products');
  await till.press('Import');
  const file = join(program.userData, 'list.csv');
  writeFileSync(file, 'Item,Case,Price,RRP\nSoap,12,6.00,1.05');
  await (await till.page.waitForSelector('[role=dialog] input[type=file]'))!.uploadFile(file);
  await till.press('A supplier’s');
  // Columns are chosen by their heading in small letters.
  await till.choose('Selling price', 'rrp');
  await till.choose('Cost price', 'price');
  await till.choose('Pieces in a pack', 'case');
  await till.sees('Customer pays');
  await till.press('Import 1 product');
  await till.sees('Import finished');
  const { rows } = await till.ask('products.list', { search: 'soap' });
  // 6.00 for a case of 12 makes a cost of 50 cents apiece. The RRP of 1.05 is for one piece
  // already and is not divided.
  expect(rows).toMatchObject([{ cost_price: 50, selling_price: 105 }]);

  // The next list with these headings is read the same way.
  await till.press('Done');
  await till.press('Import');
  writeFileSync(file, 'Item,Case,Price,RRP\nSoap,12,6.60,1.10');
  await (await till.page.waitForSelector('[role=dialog] input[type=file]'))!.uploadFile(file);
  await till.press('A supplier’s');
  await till.press('Import 1 product');
  await till.sees('Import finished');
  const next = await till.ask('products.list', { search: 'soap' });
  // No column was chosen this time: 6.60 over 12 gives 55, and 1.10 gives 110.
  expect(next.rows).toMatchObject([{ cost_price: 55, selling_price: 110 }]);

  // In the shop's own list, the same headings mean what it charges.
  await till.press('Done');
  await till.press('Import');
  writeFileSync(file, 'Item,Case,Price,RRP\nSoap,12,1.20,1.10');
  await (await till.page.waitForSelector('[role=dialog] input[type=file]'))!.uploadFile(file);
  await till.press('Our own');
  await till.choose('Selling price', 'price');
  await till.choose('Cost price', '');
  await till.press('Import 1 product');
  await till.sees('Import finished');
  const own = await till.ask('products.list', { search: 'soap' });
  // Price is now what the shop charges, so 1.20 gives 120 and the RRP of 1.10 is not used. The
  // cost is still the 55 from the list before.
  expect(own.rows).toMatchObject([{ cost_price: 55, selling_price: 120 }]);
});

test('recommended prices that new goods got from a list are not those of the others', async () => {
  const till = await signIn();
  await till.page.setViewport({ width: 1366, height: 768 });
  await till.open('/products');
  await till.press('Import');
  await till.choose('Existing products', 'create');
  const file = join(program.userData, 'new.csv');
  writeFileSync(file, 'Item,Price,MSRP\nTea,0.01,0.03\nOil,3.10,6.20');
  await (await till.page.waitForSelector('[role=dialog] input[type=file]'))!.uploadFile(file);
  await till.press('A supplier’s');
  await till.choose('Selling price', 'msrp');
  await till.choose('Cost price', 'price');
  // The file has two lines, but Tea exists already and is passed over; Oil is the one product.
  await till.press('Import 1 product');
  await till.sees('1 added, 0 changed');
  // Now Tea would be changed as well, and its 0.03 is a recommended price, not the 0.02 the shop
  // charges. The question has to be asked again.
  await till.choose('Existing products', 'upsert');
  await till.sees('Which column has the prices that you charge?');
});

test('a corrected list asks whose new name it has, and leaves a price that was changed since', async () => {
  const till = await signIn();
  await till.page.setViewport({ width: 1366, height: 768 });
  await till.open('/products');
  const file = join(program.userData, 'typed.csv');
  // Goes as far as the preview of a list of the shop's own; the import itself is left to the
  // caller.
  const choose = async (text: string) => {
    await till.press('Import');
    writeFileSync(file, text);
    await (await till.page.waitForSelector('[role=dialog] input[type=file]'))!.uploadFile(file);
    await till.press('Our own');
  };
  const list = 'Item,Qty,Selling\nCoka Cola,24,1\nMatches,50,0.10\nBread,6,1.10';
  await choose(list);
  await till.press('Import 3 products');
  await till.sees('Import finished');
  await till.press('Done');
  // Somebody changes Bread after the first import, so the 1.10 still standing in the list is out
  // of date.
  await till.ask('products.importPrices', { rows: [{ name: 'Bread', price: '1.30' }] });

  await choose(list.replace('Coka', 'Coca'));
  await till.sees('Coka Cola → Coca Cola');
  await till.sees('1 product was changed or deleted here');
  await till.press('Yes, the same');
  // Just the renamed product is left to import: Matches is as before, and Bread is kept out.
  await till.press('Import 1 product');
  await till.sees('0 added, 1 changed');
  const { rows } = await till.ask('products.list', { search: 'cola' });
  // Still 24 and not 48: the quantity from the corrected list is not added a second time.
  expect(rows).toMatchObject([{ name: 'Coca Cola', stock_on_hand: 24 }]);
  const bread = await till.ask('products.list', { search: 'bread' });
  expect(bread.rows).toMatchObject([{ selling_price: 130 }]);
});

test('a list with pack sizes waits until somebody has said whether its quantities count packs', async () => {
  const till = await signIn();
  await till.open('/products');
  await till.press('Import');
  const file = join(program.userData, 'packs.csv');
  writeFileSync(file, 'Item,Pack size,Case qty,Qty\nScrew,5 cm,100,3');
  await (await till.page.waitForSelector('[role=dialog] input[type=file]'))!.uploadFile(file);
  await till.press('Our own');
  // “Pack size” holds a measure, 5 cm; the number of pieces is in the other column.
  await till.choose('Pieces in a pack', 'case_qty');
  await till.sees('A quantity of 1 in this file means');
  await till.press('A whole pack');
  await till.press('Import 1 product');
  await till.sees('Import finished');
  const { rows } = await till.ask('products.list', { search: 'screw' });
  // 3 packs of 100 pieces each.
  expect(rows).toMatchObject([{ stock_on_hand: 300 }]);
});

test('somebody says once which columns a supplier’s sheet has, and the next one is read so', async () => {
  const till = await signIn();
  await till.page.setViewport({ width: 1366, height: 768 });
  const file = join(program.userData, 'delivery.csv');
  const importLines = async (line: string) => {
    await till.open('/purchases/new');
    writeFileSync(file, `Bar,Goods,Sent,Each\n${line}`);
    await (await till.page.waitForSelector('input[type=file]'))!.uploadFile(file);
  };
  await importLines('501,TEA 250G,10,1.10');
  // The headings are not understood yet, so even the barcode of Tea finds nothing.
  await till.sees('No product matches this code or name');
  await till.choose('Barcode', 'bar');
  await till.choose('Quantity', 'sent');
  await till.choose('Unit cost', 'each');
  await till.press('Add the matched lines');
  // 10 at 1.10 each.
  await till.sees('$11.00');
  await importLines('501,TEA 250G,20,1.20');
  // Nothing is chosen this time; 20 at 1.20 come to $24.00 only if the columns were remembered.
  await till.press('Add the matched lines');
  await till.sees('$24.00');
});

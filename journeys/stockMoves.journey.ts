/*
 * Moves and counts goods between two places and checks that each piece is booked once, even when
 * somebody else works on the same count or a movement is entered late. The set-up makes honey and
 * salt, dates their opening stock back and starts the program. The tests then act through the
 * window and read quantities with `ask`, or the tables with `column`. They share one shop and run
 * in order: transfer numbers, the honey's balances and its history add up from test to test, and
 * goods made for a single test are mostly deleted at its end.
 */
import { setTimeout } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { tillOf } from '../main/testing/till.ts';
import { today } from '../main/testing/today.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { addDays } from '../shared/days.ts';
import { accessibilityProblems } from './accessibilityProblems.ts';

const SALT = '6001240100011';
/**
 * One scan of this code stands for 10 pieces of salt, as the product below says.
 */
const SALT_PACK = '16001240100018';

let shop: Shop;
let program: Program;
let till: TestWindow;
let honey: number;

beforeAll(async () => {
  shop = openShop({ type: 'restaurant', modules: ['inventory', 'layby'] });
  const goods = { cost_price: 100, selling_price: 250, opening_stock: 20 };
  honey = (await shop.call('products.save', { ...goods, name: 'Honey' })).id;
  await shop.call('products.save', {
    ...goods,
    name: 'Salt',
    barcode: SALT,
    extra_barcodes: [{ barcode: SALT_PACK, pack_quantity: 10 }],
  });
  // A count that changes the stock value by more than 100 needs permission. Three jars of honey at
  // a cost of 100 make 300 and are stopped, while a single missing lamp makes 100, which isn't
  // above the limit.
  await shop.call('settings.update', { inventory: { warehouses: true, count_approval_above: 100 } });
  // This becomes warehouse 2. The tests use the numbers 1 and 2 directly, for the main store and
  // this one.
  await shop.call('inventory.saveWarehouse', { code: 'BACK', name: 'Back store' });

  // The goods have been there for some days.
  shop.db.exec(
    `UPDATE stock_movements SET created_at = strftime('%Y-%m-%dT%H:%M:%fZ', created_at, '-3 days')`,
  );

  program = await startProgram({ shop, headless: true });
  till = await program.window();
  await till.page.setViewport({ width: 1366, height: 900 });
  await till.signIn();
});
afterAll(async () => {
  await program?.close();
  shop?.close();
});

/**
 * For values that change some time after a press. `read` is called again until it matches, for up
 * to 30 seconds.
 */
const eventually = <Value>(read: () => Promise<Value>) => expect.poll(read, { timeout: 30_000 });
/**
 * The main store comes first and the back store second. A place without any honey still gives a
 * row, with 0.
 */
const honeyInBothPlaces = async () =>
  (await till.ask('inventory.stockAt', { product_ids: [honey], warehouse_ids: [1, 2] })).map(
    (row) => row.quantity,
  );
/**
 * Counts cells from 0 and gives one text for each row. `place` is handed over as an argument
 * because the function runs inside the page, where the variables of this file don't exist.
 */
const column = (table: string, place: number) =>
  till.page.$$eval(
    `${table} tbody tr`,
    (rows, place) => rows.map((row) => row.children[place]?.textContent),
    place,
  );

test('a chosen product is transferred, and a double click on Dispatch does not receive it too', async () => {
  await till.open('/products');
  await till.press('Select Honey');
  await till.press('Transfer');
  await till.sees('20 at Main Store');
  await till.choose('To *', '2');
  await till.fill('Quantity of Honey', '21');
  await till.sees('Only 20 at Main Store');
  // 21 is more than the 20 in stock, so the form can't be sent until the figure is lowered.
  await till.page.waitForSelector('[role=dialog] [type=submit]:disabled');
  await till.fill('Quantity of Honey', '6');
  await till.press('Create transfer');

  await till.press('Open TRF-000001');
  await till.page.locator('::-p-aria([name="Dispatch"][role="button"])').click({ count: 2, delay: 150 });
  await till.sees('Transfer dispatched');
  // The 6 jars are on their way: gone from the main store and not yet in the back store. Had the
  // second click received them, the second figure would be 6.
  expect(await honeyInBothPlaces()).toEqual([14, 0]);
  await till.press('Receive');
  await eventually(honeyInBothPlaces).toEqual([14, 6]);
});

test('a product with sizes is transferred size by size, and one is missing on arrival', async () => {
  const shirt = { name: 'Shirt', barcode: '5001', cost_price: 100, selling_price: 250 };
  const { id } = await till.ask('products.save', shirt);
  for (const [name, opening_stock] of [
    ['Small', 5],
    ['Large', 7],
    ['Sold out', 0],
  ] as const) {
    await till.ask('products.saveVariant', { product_id: id, name, opening_stock });
  }
  await till.open('/inventory/transfers/new');
  await till.choose('To *', '2');
  // The second code is on its way before the first question is there.
  await till.scan('5001', '5001');
  // Both scans lead to a question about the size. The second question has to wait for the first,
  // and each gets its own answer.
  for (const size of ['Small', 'Large'])
    await till.page.locator(`[role=dialog] .popup-row::-p-text(${size})`).click();
  await till.sees('5 at Main Store');
  await till.fill('Quantity of Shirt · Small', '2');
  await till.fill('Quantity of Shirt · Large', '8');
  await till.sees('Only 7 at Main Store');
  await till.fill('Quantity of Shirt · Large', '7');
  await till.press('Create transfer');
  await till.press('Open TRF-000002');
  await till.press('Dispatch');
  // One of the 7 large shirts is missing. Without this entry the full number would be taken as
  // arrived.
  await till.fill('Shirt · Large that arrived', '6');
  await till.sees('What is missing is written off as a stock loss.');
  await till.press('Receive');
  await till.sees('Transfer received');
  const variant_ids = (await till.ask('products.variants', { product_id: id })).map((variant) => variant.id);
  const there = await till.ask('inventory.stockAt', { product_ids: [], variant_ids, warehouse_ids: [2] });
  // Small, large and sold out, in the order in which they were made: 2 arrived, 6 of 7 arrived,
  // and the last was never sent.
  expect(there.map((row) => row.quantity)).toEqual([2, 6, 0]);
  // The next test selects everything on the page and expects honey and salt alone, so the shirt
  // has to go.
  await till.ask('products.delete', { id });
});

test('a count is typed and scanned line by line, and applied once a supervisor allows it', async () => {
  const { page } = till;
  await till.open('/products');
  await till.press('Select all on this page');
  await till.press('Count');
  await till.press('Start');
  await till.press('At the shelves, now');
  // The main store should have 14 after the transfer, so 11 makes a difference of −3.
  await till.fill('Counted: Honey', '11');
  // Scanned while the cursor stands in the honey's quantity, after goods that aren't counted here.
  await setTimeout(300);
  // A code that belongs to no product. It must neither change the honey's 11 nor be added to it,
  // which the −3 below confirms.
  await till.scan('5901234123457');
  await till.sees('Nothing matches');
  await till.scan(SALT);
  await page.waitForSelector('[aria-label="Counted: Salt"]:focus');
  await page.keyboard.type('20');
  // The scan has narrowed the list to the salt, so there is one row, with no difference at 20. The
  // honey returns once the search is cleared.
  expect(await column('.count-lines', 3)).toEqual(['0']);
  await till.press('Clear search');
  await eventually(() => column('.count-lines', 3)).toEqual(['-3', '0']);
  expect(await accessibilityProblems(page)).toEqual([]);
  // Escape would close a count with unsaved figures, so it asks first, and the answer here keeps
  // them.
  await page.keyboard.press('Escape');
  await till.press('Keep editing');

  // Somebody else counts the honey too.
  const { id: count_id } = (await till.ask('inventory.counts')).rows[0]!;
  const { items } = await till.ask('inventory.getCount', { id: count_id });
  const { id } = items.find(({ name }) => name === 'Honey')!;
  await till.ask('inventory.saveCountItems', { count_id, items: [{ id, counted_quantity: 12 }] });
  await till.press('Save progress');
  await till.sees('Counted by somebody else meanwhile: Honey (12).');
  const counted = async () =>
    (await till.ask('inventory.getCount', { id: count_id })).items.map((line) => line.counted_quantity);
  // The first save stored the salt's 20 and left the other person's 12 for the honey. Only the
  // second press, after the notice, replaces it with 11.
  expect(await counted()).toEqual([12, 20]);
  await till.press('Save progress');
  await eventually(counted).toEqual([11, 20]);

  await till.press('Apply now');
  // Three jars fewer at a cost of 100 is a value of 300, above the limit of 100 from the set-up.
  // Nothing is applied until a supervisor's PIN has been typed.
  await till.sees('more stock value than is allowed');
  await page.waitForSelector('.authorize input:focus');
  await page.keyboard.type('2222');
  await page.keyboard.press('Enter');
  await till.sees('2 lines counted, 1 product adjusted.');
  await eventually(() => column('.list', 5)).toEqual(['Completed']);
  // The count covers the main store alone: its 14 become 11, and the 6 in the back store stay.
  expect(await honeyInBothPlaces()).toEqual([11, 6]);
});

test('goods that lie in two places are counted together, though the second figure is typed over the first', async () => {
  const { product_id, quantity } = (await till.ask('inventory.levels', { search: 'Salt' })).rows[0]!;
  const { id } = await till.ask('inventory.startCount', { kind: 'cycle', product_ids: [product_id] });
  await till.open(`/inventory/counts?open=${id}`);
  await till.page.waitForSelector('[aria-label="Counted: Salt"]');
  await till.scan(SALT_PACK);
  await till.page.waitForSelector('[aria-label="Counted: Salt"]:focus');
  // Typed after a pack's code, so 1 means 10 pieces.
  await till.page.keyboard.type('1');
  await setTimeout(300);
  await till.scan(SALT);
  // The first figure is typed over.
  await setTimeout(600);
  // The salt's 20 lie as one pack here and 10 pieces there. The second figure goes into the same
  // box, yet must be added to the first: 1 × 10 + 10 = 20, hence "right".
  await till.page.keyboard.type(String(quantity - 10));
  await till.press('Apply now');
  await till.sees(`In several places, 1 × 10 + ${quantity - 10}: right`);
  await till.press('Save');
  await till.sees('1 line counted, 0 products adjusted.');
});

test('a figure typed right behind a scan is that of the scanned goods, in packs if it was one', async () => {
  const goods = (await till.ask('inventory.levels', {})).rows.filter(({ name }) => /Honey|Salt/.test(name));
  const product_ids = goods.map((row) => row.product_id);
  const { id, items } = await till.ask('inventory.startCount', { kind: 'cycle', product_ids });
  await till.open(`/inventory/counts?open=${id}`);
  await till.press('At the shelves, now');
  // The honey gets exactly what is expected, so any difference at the end could only come from the
  // salt.
  await till.fill('Counted: Honey', String(items.find(({ name }) => name === 'Honey')!.expected_quantity));
  await setTimeout(300);
  await till.scan(SALT_PACK);
  // Not waiting for the cursor to move is the point here. The digit must not land in the honey's
  // box, where the cursor stood, and it counts packs: 2 × 10 = 20.
  await till.page.keyboard.type('2');
  await till.page.waitForSelector('[aria-label="Counted: Salt"]:focus');
  await till.press('Apply now');
  await till.sees('Whole packs, 2 × 10: right');
  await till.press('Save');
  await till.sees('2 lines counted, 0 products adjusted.');
});

test('goods that were entered only after a list on paper had counted them are there once', async () => {
  const pepper = { name: 'Pepper', cost_price: 100, selling_price: 250, track_stock: true };
  const { id: product_id } = await till.ask('products.save', pepper);
  // Entered now, while the count below is dated to yesterday evening. At that time the books had
  // no pepper, so counting 4 looks like 4 too many.
  await till.ask('inventory.adjust', { product_id, quantity: 4, reason: 'adjustment' });
  const { id } = await till.ask('inventory.startCount', { kind: 'cycle', product_ids: [product_id] });
  await till.open(`/inventory/counts?open=${id}`);
  await till.press('From a list on paper');
  await till.fill('Counted on paper at', addDays(today(), -1));
  await till.fill('Counted on paper at Time', '20:30');
  await till.fill('Counted: Pepper', '4');
  await till.press('Apply now');
  await till.sees('found 4 more of Pepper than expected. ADJ-');
  // Only a person knows, so Enter answers nothing.
  await till.page.keyboard.press('Enter');
  // The answer says that the 4 entered today are the same 4 that were counted. Without it they
  // would be there twice, as 8.
  await till.press('Yes, before the count');
  await till.sees('1 line counted, 0 products adjusted.');
  expect((await till.ask('inventory.levels', { search: 'Pepper' })).rows[0]!.quantity).toBe(4);
  await till.ask('products.delete', { id: product_id });
});

test('what is kept for a customer is in the count, though somebody has left it out', async () => {
  const lamp = { name: 'Lamp', cost_price: 100, selling_price: 250, opening_stock: 5 };
  const goods = await till.ask('products.save', lamp);
  const { id: product_id } = goods;
  await till.ask('cash.openShift', { opening_float: 0 });
  const { id: customer_id } = await till.ask('customers.save', { name: 'Amina' });
  const { line, methodId } = tillOf(shop);
  // Two lamps at 250 make 500, of which 100 is paid now. The lamps stay in the stock, kept for the
  // customer.
  const paid = { total: 500, deposit: 100, payment_method_id: methodId('cash') };
  await till.ask('layby.create', { ...paid, customer_id, lines: [line(goods, 2)] });
  const { id } = await till.ask('inventory.startCount', { kind: 'cycle', product_ids: [product_id] });
  await till.open(`/inventory/counts?open=${id}`);
  await till.sees('Also count what is picked or kept for customers, wherever it lies: 2\u00a0×\u00a0Lamp');
  await till.press('At the shelves, now');
  // Only the 2 on the shelf are counted, without the 2 that are kept. The program adds those: 2 +
  // 2 = 4 of 5, so one is missing and not three.
  await till.fill('Counted: Lamp', '2');
  await till.press('Apply now');
  await till.sees('2 more are kept for customers: 1 missing');
  await till.press('Save');
  await till.sees('1 line counted, 1 product adjusted.');
  // The kept lamps are part of this quantity, so 5 − 1 = 4.
  expect((await till.ask('inventory.levels', { search: 'Lamp' })).rows[0]!.quantity).toBe(4);
  await till.open('/inventory?search=Lamp');
  await till.press('Adjust Lamp');
  await till.sees('Also count what is picked or kept for customers, wherever it lies: 2\u00a0×\u00a0Lamp');
});

test('whoever types a list while somebody else applies the count sees what it lacks', async () => {
  const lines = (await till.ask('inventory.levels', {})).rows.filter(({ name }) => /Honey|Salt/.test(name));
  const product_ids = lines.map((line) => line.product_id);
  const { id, items } = await till.ask('inventory.startCount', { kind: 'cycle', product_ids });
  await till.open(`/inventory/counts?open=${id}`);
  await till.fill('Counted: Honey', '5');
  const salt = items.find(({ name }) => name === 'Salt')!;
  const counted = { id: salt.id, counted_quantity: salt.expected_quantity };
  // The salt is saved and the count applied from outside, while the honey's 5 stands typed but
  // unsaved in the window.
  await till.ask('inventory.saveCountItems', { count_id: id, items: [counted] });
  await till.ask('inventory.runCount', { id });
  await till.sees('before you saved: Honey (5)');
  await till.sees('1 of 2 counted');
  // The honey has no difference because it was never counted. Its stock stays as it was, and the
  // next test still finds 17 in all.
  expect(await column('.count-lines', 3)).toEqual(['—', '0']);
  await till.page.locator('label::-p-text(Only what isn’t counted)').click();
  await eventually(() => column('.count-lines', 3)).toEqual(['—']);
});

test('the history shows both with their balances, and prints them between its opening and closing stock', async () => {
  const { page } = till;
  await till.open('/inventory');
  await till.press('Stock history of Honey');
  // Newest first. Read from the bottom: 20 to begin with, 14 after the dispatch of 6, 20 once they
  // arrived, 17 after the count that found 3 fewer. Counts that found the honey right have left no
  // row.
  await eventually(() => column('.stock-ledger', 4)).toEqual(['17', '20', '14', '20']);
  await till.choose('Warehouse', '2');
  // In the back store the honey has moved once, when the transfer came in.
  await eventually(() => column('.stock-ledger', 6)).toEqual(['From Main Store']);
  await till.choose('Warehouse', '');
  // All four rows must be back before printing, since the paper is checked for "4 movements".
  await eventually(() => column('.stock-ledger', 4)).toHaveLength(4);

  // Printing only leaves a mark on the page, so no dialog opens and the test can tell that the
  // button got that far.
  await page.evaluate(`window.print = () => { document.body.dataset.printed = '' }`);
  await till.press('Print');
  await page.waitForSelector('body[data-printed]');
  // The text is read with the print styles on, so that it holds what the paper would show, and
  // they are switched off again right after.
  await page.emulateMediaType('print');
  const paper = String(await page.evaluate('document.body.innerText'));
  await page.emulateMediaType();
  // The `s` lets the dots run across lines, so this checks the order as well: closing stock,
  // count, transfer, opening stock.
  expect(paper).toMatch(
    /Stock at the end of.*17.*CNT-000001.*TRF-000001.*Stock at the start of.*4 movements/s,
  );
  expect(paper).not.toContain('Everything');
});

test('a transfer that is entered after the count that missed its goods takes them once', async () => {
  const [main, back] = await honeyInBothPlaces();
  const places = { from_warehouse_id: 1, to_warehouse_id: 2 };
  await till.ask('inventory.saveTransfer', { ...places, items: [{ product_id: honey, quantity: 3 }] });
  await till.open('/inventory/transfers');
  await till.press('Open TRF-000003');
  await till.press('Dispatch');
  // The earlier count wrote off 3 jars, exactly as many as this transfer carries. They may be the
  // same ones, so the dispatch asks before it books.
  await till.sees('found 3 fewer of Honey than expected');
  expect(await accessibilityProblems(till.page)).toEqual([]);
  // Closed without an answer, nothing has moved.
  await till.page.keyboard.press('Escape');
  await till.sees('Nothing has been booked yet');
  expect(await honeyInBothPlaces()).toEqual([main, back]);
  await till.press('Dispatch');
  await till.press('Yes, before the count');
  await till.sees('Transfer dispatched');
  await till.press('Receive');
  // The count has already taken the 3 from the main store, so it stays at 11. The back store gains
  // them: 6 + 3 = 9.
  await eventually(honeyInBothPlaces).toEqual([main, back! + 3]);
});

test('a group of menu options is made from the product editor, and is then asked about the dish', async () => {
  const pick = async (box: string, product: string) => {
    await till.page.locator(`[placeholder^="${box}"]`).fill(product);
    await till.page.locator(`[role=option] ::-p-text(${product})`).click();
  };
  await till.open(`/products/${honey}`);
  await till.press('Edit');
  await till.press('Manage menu options');
  await till.press('New group');
  await till.fill('Name *', 'Extras');
  await till.fill('Option', 'Salted');
  await till.fill('Extra price', '0.40');
  await pick('Ingredient', 'Salt');
  // An ingredient without a quantity is complained about, so the figure is filled in only after
  // the message.
  await till.sees('Enter how much Salt is used for Salted.');
  await till.fill('Quantity of Salt for Salted', '0.5');
  await pick('Add a dish', 'Honey');
  await till.press('Save group');
  await till.sees('Salted ($0.40)');
  await till.page.keyboard.press('Escape');
  await till.sees('Choose one, or none: Salted');
  // The price is kept in hundredths: 0.40 becomes 40. The quantity stays the fraction that was
  // typed.
  expect(await till.ask('restaurant.productModifierGroups', { product_id: honey })).toMatchObject([
    { options: [{ price: 40, ingredient_quantity: 0.5 }] },
  ]);
});

test('what was carried away before a count can still be transferred, though too few are left', async () => {
  const { id } = await till.ask('products.save', {
    name: 'Flour',
    cost_price: 100,
    selling_price: 250,
    opening_stock: 20,
  });
  // `set_to` makes 5 the new level and not a change by 5, so 15 of the 20 are written off.
  const counted = { product_id: id, warehouse_id: 1, quantity: 5, set_to: true } as const;
  await till.ask('inventory.adjust', { ...counted, reason: 'adjustment' });
  await till.open(`/inventory/transfers/new?products=${id}`);
  await till.sees('5 at Main Store');
  await till.choose('To *', '2');
  await till.fill('Quantity of Flour', '21');
  await till.sees('Only 5 at Main Store');
  // More than the 5 that are left, but just as many as were written off, 20 − 5. So it is
  // accepted, where 21 only brought the warning.
  await till.fill('Quantity of Flour', '15');
  await till.press('Create transfer');
  await till.press('Open TRF-000004');
  await till.press('Dispatch');
  await till.press('Yes, before the count');
  await till.press('Receive');
  await till.sees('Transfer received');
  const held = await till.ask('inventory.stockAt', { product_ids: [id], warehouse_ids: [1, 2] });
  // Nothing more leaves the main store, whose 5 were counted after the goods had gone. The back
  // store gets its 15.
  expect(held.map(({ quantity }) => quantity)).toEqual([5, 15]);
  await till.ask('products.delete', { id });
});

test('packs that somebody has scanned and not saved are stored in pieces before they are signed out', async () => {
  const { product_id, quantity } = (await till.ask('inventory.levels', { search: 'Salt' })).rows[0]!;
  const { id } = await till.ask('inventory.startCount', { kind: 'cycle', product_ids: [product_id] });
  await till.open(`/inventory/counts?open=${id}`);
  await till.page.waitForSelector('[aria-label="Counted: Salt"]');
  await till.scan(SALT_PACK);
  await till.page.waitForSelector('[aria-label="Counted: Salt"]:focus');
  // Packs, not pieces: with 20 in stock this types 2.
  await till.page.keyboard.type(String(Math.round(quantity / 10)));
  await till.page.evaluate('{ const { now } = Date; Date.now = () => now() + 31 * 60_000; }');
  await till.sees('Signed out');
  await till.signIn();
  const { items } = await till.ask('inventory.getCount', { id });
  // Nobody pressed a save button. The 2 packs must have been turned into 20 pieces before the
  // sign-out, since the stored figure no longer says that packs were meant.
  expect(items[0]!.counted_quantity).toBe(10 * Math.round(quantity / 10));
});

/*
 * Works through the stock pages of a shop with several warehouses: correcting quantities, finding
 * one's way in a long list, leaving changed settings, and what people with different rights are
 * shown. Goods are set up by direct calls, and the tests then mix presses in the window with calls
 * that play a colleague changing the stock meanwhile. One window serves the whole run, so
 * quantities carry over and a test that signs in somebody else signs the first person in again.
 * Lists fill in after the page does, which is why most readings wait or are repeated.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openShop, SHOP_PASSWORD, type Shop } from '../main/testing/shop.ts';
import { addRole } from '../main/testing/staff.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { accessibilityProblems } from './accessibilityProblems.ts';
import { testOfferedActions } from './offeredActions.ts';

let shop: Shop;
let program: Program;
let till: TestWindow;

beforeAll(async () => {
  shop = openShop({ modules: ['inventory', 'multi_branch'] });
  // With a reorder level of 5, Honey at 3 runs low and Salt at 12 does not.
  const goods = { cost_price: 100, selling_price: 250, reorder_level: 5 };
  await shop.call('products.save', { ...goods, name: 'Honey', opening_stock: 3 });
  await shop.call('products.save', { ...goods, name: 'Salt', opening_stock: 12 });
  await shop.call('inventory.saveWarehouse', { code: 'BACK', name: 'Back store', is_active: true });
  // Sixty jams, from Jam 10 to Jam 69, each with its own number in stock. Sorted by quantity, the
  // name in the first row tells which page is showing.
  for (let count = 10; count < 70; count++) {
    await shop.call('products.save', { ...goods, name: `Jam ${count}`, opening_stock: count });
  }
  await addRole(shop, 'viewer', ['inventory.view']);
  await addRole(shop, 'adjuster', ['inventory.view', 'inventory.adjust']);
  await addRole(shop, 'counter', ['inventory.view', 'inventory.count']);
  await addRole(shop, 'mover', ['inventory.view', 'inventory.transfer']);
  // The answer lists the branches, and the id of the new one is looked up in it for the user
  // below.
  const branches = await shop.call('branches.save', { code: 'MALL', name: 'Mall' });
  await shop.call('users.save', {
    username: 'mall',
    full_name: 'Mall Keeper',
    password: SHOP_PASSWORD,
    role_codes: ['adjuster', 'mover'],
    branch_ids: [branches.find(({ code }) => code === 'MALL')!.id],
  });
  await shop.call('settings.update', { inventory: { warehouses: true } });

  program = await startProgram({ shop, headless: true });
  till = await program.window();
  await till.page.setViewport({ width: 1366, height: 900 });
  await till.signIn();
  await till.open('/inventory?filter=low');
});
afterAll(async () => {
  await program?.close();
  shop?.close();
});

const rows = () => till.page.$$eval('.table tbody tr', (rows) => rows.map((row) => row.textContent));

test('what runs low is counted in its place, and the change is on record', async () => {
  await till.sees('Honey');
  // Honey alone; the other goods have 10 or more.
  expect(await rows()).toHaveLength(1);
  expect(await accessibilityProblems(till.page)).toEqual([]);

  await till.press('Adjust Honey');
  await till.page.waitForSelector('[role=dialog] input[value="3"]:focus');
  // The quantity is selected, so that typing replaces it and does not add to it.
  await till.page.waitForFunction(`getSelection().toString() === '3'`);
  await till.page.locator('::-p-aria([name="Warehouse"][role="combobox"])').fill('2');
  // The second warehouse has no Honey. Its 0 has to be there before the count is typed, as the
  // change is reckoned from it.
  await till.page.waitForSelector('[role=dialog] input[value="0"]');
  await till.fill('Counted', '4');
  await till.page.locator('[role=dialog] textarea').fill('Found at the back');
  await till.press('Apply');

  // Seven are more than five: the list of what runs low is empty now.
  await till.sees('No product is at or below its reorder level.');
  await till.press('Movements');
  await till.sees('Found at the back');
  expect(await accessibilityProblems(till.page)).toEqual([]);
  const [latest] = await rows();
  // The cells are read without gaps: “+404” is a change of +4, from 0, to 4.
  expect(latest).toMatch(/Honey.*Corrected by hand.*\+404.*Found at the back.*Ada Owner/);
});

test('a quantity that arrives late leaves alone what somebody has begun to type', async () => {
  const { page } = till;
  // Each screen comes with the buttons that lead to its quantity field.
  const screens = [
    ['/inventory?q=salt', ['Adjust Salt']],
    ['/products?q=salt', ['Select Salt', 'Set stock']],
  ] as const;
  for (const [address, presses] of screens) {
    await till.open(address);
    // Holds the answer that says what the warehouse has.
    await page.evaluate(`{
      const parse = JSON.parse;
      JSON.parse = (...text) => {
        const message = parse(...text);
        if (message?.kind !== 'answer' || !(message.data?.[0]?.warehouse_id > 0)) return message;
        JSON.parse = parse;
        return { ...message, data: new Promise((answer) => { window.arrive = () => answer(message.data); }) };
      };
    }`);
    // The replaced JSON.parse puts the real one back at the first answer that fits, and passes
    // that answer on with a promise in place of its data. The page goes on waiting until arrive()
    // is called.
    for (const name of presses) await till.press(name);
    await page.waitForFunction(`window.arrive && document.activeElement.matches('[role=dialog] input.num')`);
    await page.keyboard.type('3');
    await page.evaluate('arrive()');
    // 3 are 9 fewer than the 12 in stock.
    await page.waitForSelector('[role=dialog] ::-p-text(-9)');
    // The 4 lands behind the 3. Had the late quantity overwritten the field or selected its text,
    // the value would not be 34.
    await page.keyboard.type('4');
    expect(await page.evaluate('document.activeElement.value')).toBe('34');
    await page.keyboard.press('Escape');
  }
});

const firstRow = async () => (await rows())[0];
/**
 * Reads again until the expectation holds, for up to 30 seconds, since a list may still show its
 * old rows after a press.
 */
const eventually = <Value>(read: () => Promise<Value>) => expect.poll(read, { timeout: 30_000 });

test('search, order and page survive another tab and Back, and a new page starts at its top', async () => {
  const { page } = till;
  await till.open('/inventory');
  await page.locator('.filter-bar [type=search]').fill('jam');
  // The search is kept in the address, which is what Back returns to.
  await page.waitForFunction(`location.hash.includes('q=jam')`);
  await page.locator('th ::-p-text(On hand)').click();
  await eventually(firstRow).toContain('Jam 10');

  // Further than the list is long, so it stops at its end.
  await page.evaluate(`document.querySelector('.list-rows').scrollTo(0, 9999)`);
  // Takes a point in each part, 40 pixels from its left edge and halfway down, and asks what lies
  // there. A part that is covered or scrolled out of the window gives false.
  const inSight = `['.filter-bar', 'thead th', '[data-pagination]', 'tbody tr'].map((part) => {
    const { x, y, height } = document.querySelector(part).getBoundingClientRect();
    return document.querySelector(part).contains(document.elementFromPoint(x + 40, y + height / 2));
  })`;
  // With the list at its end, the filters, the headings and the page buttons are still in sight;
  // the first row is not.
  expect(await page.evaluate(inSight)).toEqual([true, true, true, false]);
  await till.press('Next');
  // A page has 25 rows: the first runs from Jam 10 to Jam 34.
  await eventually(firstRow).toContain('Jam 35');
  // The first row is in sight again, so the new page did not keep the scroll position of the last.
  expect(await page.evaluate(inSight)).toEqual([true, true, true, true]);

  await till.press('Movements');
  await till.sees('Found at the back');
  await till.press('Stock levels');
  await eventually(firstRow).toContain('Jam 35');
  await page.locator('a[href="#/products"]').click();
  await till.sees('New product');
  await page.evaluate('history.back()');
  await eventually(firstRow).toContain('Jam 35');
  await page.waitForSelector('.filter-bar [type=search][value=jam]');

  // Another filter starts at the first page, and a page beyond the last gives the last.
  await page.locator('.filter-bar [type=search]').fill('jam 1');
  await eventually(firstRow).toContain('Jam 10');
  await till.open('/inventory?q=jam&sort=quantity&page=9&filter=nonsense');
  // Sixty jams fill three pages, and the third begins after 50 of them, at Jam 60. The unknown
  // filter is passed over.
  await eventually(firstRow).toContain('Jam 60');
});

test('changed settings are not dropped by a link, by Back or by a reload', async () => {
  const { page } = till;
  // Going through two links leaves a page in the history for Back to return to.
  await page.locator('a[href="#/settings"]').click();
  await page.locator('a[href="#/settings/appearance"]').click();
  await page.waitForSelector('select[name=density]');
  // Nothing has been changed yet, so there is nothing to save; the button turning enabled later is
  // the sign of a change.
  await page.waitForSelector('.settings-card [type=submit]:disabled');
  await page.select('select[name=density]', 'compact');
  const leaving = [
    () => page.locator('a[href="#/products"]').click(),
    () => page.evaluate('history.back()'),
    () => page.keyboard.press('F5'),
  ];
  for (const leave of leaving) {
    await leave();
    await till.press('Keep editing');
    await page.waitForSelector('[role=dialog]', { hidden: true });
    // Still enabled after “Keep editing”: the changed density has outlived the attempt to leave.
    await page.waitForSelector('.settings-card [type=submit]:enabled');
  }
  await page.locator('a[href="#/products"]').click();
  await till.press('Discard');
  await till.sees('New product');
  // Discarding has stored nothing.
  expect((await till.ask('app.bootstrap')).settings.appearance.density).toBe('comfortable');
});

test('what goes while its stock is being counted does not come back', async () => {
  await till.open('/inventory?q=salt');
  const { product_id, quantity } = (await till.ask('inventory.levels', { search: 'Salt' })).rows[0]!;
  expect(quantity).toBe(12);
  await till.press('Adjust Salt');
  await till.page.waitForSelector('[role=dialog] input[value="12"]');
  await till.fill('Counted', '11');
  await till.page.locator('[role=dialog] textarea').fill('One is missing');
  // Two go while the dialog is open, which leaves 10. The 11 typed above was counted against 12,
  // and storing it now would bring one back.
  await till.ask('inventory.adjust', { product_id, quantity: -2, reason: 'damage' });
  await till.press('Apply');
  // The count is looked at again, beside what is there now.
  await till.page.waitForSelector('[role=dialog] ::-p-text(+1)');
  await till.fill('Counted', '9');
  // Sooner, it would pass for the second half of a double click.
  await wait(1000);
  await till.press('Apply');
  await till.page.waitForSelector('[role=dialog]', { hidden: true });
  expect((await till.ask('inventory.levels', { search: 'Salt' })).rows[0]).toMatchObject({ quantity: 9 });

  // Somebody looks again, and finds as many.
  await till.press('Adjust Salt');
  await till.page.waitForSelector('[role=dialog] input[value="9"]');
  await till.page.locator('[role=dialog] textarea').fill('Counted again');
  await till.press('Apply');
  await till.page.waitForSelector('[role=dialog]', { hidden: true });
  const [again] = (await till.ask('inventory.movements', { search: 'Counted again' })).rows;
  // A count that finds what was expected changes nothing but is still recorded, with a quantity of
  // 0.
  expect(again).toMatchObject({ quantity: 0, after_quantity: 9 });
});

test('each of several products is asked about that went while their stock was being counted', async () => {
  const jams = (await till.ask('inventory.levels', { search: 'Jam 1' })).rows.slice(0, 2);
  await till.open('/products?q=jam 1');
  for (const { name } of jams) await till.press(`Select ${name}`);
  await till.press('Set stock');
  // One fewer than was there, as if one of each were missing.
  for (const { name, quantity } of jams) await till.fill(`Quantity of ${name}`, `${quantity - 1}`);
  await till.page.locator('[role=dialog] textarea').fill('One is missing of each');
  for (const { product_id } of jams)
    await till.ask('inventory.adjust', { product_id, quantity: -3, reason: 'damage' });
  await till.press('Change 2 products');
  await till.sees('2 changes did not go through');
  const left = (await till.ask('inventory.levels', { search: 'Jam 1' })).rows.slice(0, 2);
  // The three that went are gone, and neither count was stored. A jam with 10, counted as 9, now
  // stands at 7.
  expect(left.map(({ quantity }) => quantity)).toEqual(jams.map(({ quantity }) => quantity - 3));
  // The quantities typed are still in the dialog, so closing it asks first.
  await till.page.keyboard.press('Escape');
  await till.press('Discard');
});

/**
 * Offered to each of the four roles below; what a role may do besides is added to it.
 */
const HISTORY = ['Stock history', 'Stock history of Honey'];

test('somebody from another branch corrects the stock there, and sends goods from there, unless they choose another place', async () => {
  // Gives the text of the option chosen in the list with this label.
  const chosen = (label: string) =>
    till.page.$eval(`::-p-aria([name="${label}"][role="combobox"])`, (select) => {
      const { selectedOptions } = select as unknown as { selectedOptions: { textContent: string }[] };
      return selectedOptions[0]?.textContent;
    });
  await till.signIn('mall');
  await till.open('/inventory?q=honey');
  await till.press('Adjust Honey');
  await till.page.waitForSelector('[role=dialog] input[value="0"]');
  // The set-up saves no warehouse of this name; it came with the branch MALL. Honey has none
  // there, hence the 0 waited for above.
  expect(await chosen('Warehouse')).toContain('Mall Store');
  await till.open('/inventory/transfers/new');
  // The form is there before its warehouse is filled in, so the first reading may be too early.
  await eventually(() => chosen('From *')).toBe('Mall Store');
  await till.signIn();
});

test('whoever sees only their own transfers or counts is told so: what a colleague has sent isn’t there to receive', async () => {
  // Both may view the stock and do one thing with it, but neither has a right to see the records
  // of others.
  for (const [person, address] of [
    ['mover', '/inventory/transfers'],
    ['counter', '/inventory/counts'],
  ] as const) {
    await till.signIn(person);
    await till.open(address);
    await till.sees('Only your own records are shown here.');
  }
  await till.signIn();
});

testOfferedActions(
  { address: '/inventory?q=honey', window: () => till },
  {
    viewer: HISTORY,
    adjuster: [...HISTORY, 'Adjust Honey'],
    counter: [...HISTORY, 'Stock counts'],
    mover: [...HISTORY, 'Transfers'],
  },
);

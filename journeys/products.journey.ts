/*
 * Drives the product pages through a browser window and checks the outcome with direct calls to
 * the same shop. One shop, program and window serve the whole run, set up before the first test
 * and closed after the last. The tests run in the order they are written and lean on what earlier
 * ones left, such as Honey with a stock of 15. Steps go through the window, while till.ask reads
 * back what was stored or plays a second person who changes data meanwhile. At the end, a table
 * compares role by role which actions are offered.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openShop, type Shop, type ShopPerson } from '../main/testing/shop.ts';
import { addRole } from '../main/testing/staff.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { accessibilityProblems } from './accessibilityProblems.ts';
import { type Look, testOfferedActions } from './offeredActions.ts';

let shop: Shop;
let program: Program;
let till: TestWindow;

beforeAll(async () => {
  shop = openShop({ modules: ['inventory'] });
  const goods = { cost_price: 100, selling_price: 250, opening_stock: 10 };
  await shop.call('products.save', { ...goods, name: 'Honey' });
  await shop.call('products.save', { ...goods, name: 'Salt' });
  const { id } = await shop.call('products.save', { ...goods, name: 'Shirt' });
  const attributes = { size: 'M' };
  // The variant starts inactive and with a size, so that the renaming test notices if either gets
  // lost.
  await shop.call('products.saveVariant', { product_id: id, name: 'Medium', attributes, is_active: false });
  // With labels on, everybody may select rows.
  await shop.call('settings.update', { modules: { labels: false } });
  await shop.call('settings.update', { inventory: { warehouses: true } });
  await shop.call('inventory.saveWarehouse', { code: 'BACK', name: 'Back store' });
  // The role names are keys of the table at the end, so a role renamed here has to be renamed
  // there too.
  await addRole(shop, 'viewer', ['product.view']);
  await addRole(shop, 'creator', ['product.view', 'product.create', 'product.import', 'reports.export']);
  await addRole(shop, 'editor', ['product.view', 'product.edit']);
  await addRole(shop, 'remover', ['product.view', 'product.delete', 'inventory.view']);
  await addRole(shop, 'counter', ['product.view', 'inventory.view', 'inventory.adjust']);
  await addRole(shop, 'mover', ['product.view', 'inventory.view', 'inventory.count', 'inventory.transfer']);

  program = await startProgram({ shop, headless: true });
  till = await program.window();
  // Room enough for messages to cover nothing that is pressed.
  await till.page.setViewport({ width: 1366, height: 900 });
  await till.signIn();
  await till.open('/products');
});
afterAll(async () => {
  // Either may be unset if the setup failed halfway, and an error here would only add noise to the
  // first one.
  await program?.close();
  shop?.close();
});

/**
 * Maps product names to their stock. Two products of one name would collapse into the later one.
 */
const stock = async () => {
  const { rows } = await till.ask('products.list', { sort: 'name' });
  return Object.fromEntries(rows.map((row) => [row.name, row.stock_on_hand]));
};

test('a change of stock that went through is not booked again with the one that failed', async () => {
  await till.press('Select Honey');
  await till.press('Select Salt');
  expect(await accessibilityProblems(till.page)).toEqual([]);
  await till.press('Set stock');
  await till.press('Add or remove');
  await till.fill('Quantity of Honey', '5');
  // Salt holds 10, so taking away 50 would leave -40 and is refused, while Honey goes from 10 to
  // 15.
  await till.fill('Quantity of Salt', '-50');
  await till.fill('Note *', 'Delivery');
  await till.press('Change 2 products');
  await till.sees('1 change did not go through');
  await till.fill('Quantity of Salt', '-4');
  // Honey has dropped out of the count on the button. Were it sent again, its stock would end at
  // 20 and not 15.
  await till.press('Change 1 product');
  await till.page.waitForSelector('[role=dialog]', { hidden: true });
  expect(await stock()).toMatchObject({ Honey: 15, Salt: 6 });
});

test('a variant that is renamed keeps what it is and stays inactive', async () => {
  await till.press('Open Shirt');
  await till.press('Edit');
  expect(await accessibilityProblems(till.page)).toEqual([]);
  await till.press('Edit Medium');
  await till.fill('Name *', 'Middle');
  await till.page.keyboard.press('Enter');
  // The button bears the new name once the save has come through, so this also waits before the
  // stored rows are read.
  await till.press('Edit Middle');
  const { rows } = await till.ask('products.list', { search: 'shirt' });
  expect(await till.ask('products.variants', { product_id: rows[0]!.id })).toMatchObject([
    { name: 'Middle', is_active: 0, attributes_json: '{"size":"M"}' },
  ]);
});

test('a refusal shows at its field, and changes are lost only on purpose', async () => {
  const { page } = till;
  // Gives the focused field and its mark in one value, such as 'barcode true'.
  const focused = () =>
    page.evaluate(`document.activeElement.name + ' ' + document.activeElement.ariaInvalid`);
  await till.ask('products.save', { name: 'Tea', barcode: '4001', cost_price: 100, selling_price: 250 });
  await till.open('/products?new=1');
  // The name is still empty and the barcode belongs to Tea. Focus goes to the name first, then to
  // the price that is no number, and to the barcode last.
  await till.fill('Barcode', '4001');
  await till.press('Save');
  await expect.poll(focused, { timeout: 30_000 }).toBe('name true');
  await till.fill('Name *', 'Coffee');
  await till.fill('Selling price', 'abc');
  await till.press('Save');
  await expect.poll(focused, { timeout: 30_000 }).toBe('selling_price true');
  await till.fill('Selling price', '4');
  await till.press('Save');
  await expect.poll(focused, { timeout: 30_000 }).toBe('barcode true');

  await page.keyboard.press('Escape');
  await till.press('Keep editing');
  await till.fill('Barcode', '4002');
  // Both submits happen within one script, before the page can react to the first. The query below
  // must still find a single Coffee, since toMatchObject also compares the length of an array.
  await page.evaluate(`for (const _ of [1, 2]) document.querySelector('[role=dialog] form').requestSubmit()`);
  await page.waitForSelector('[role=dialog]', { hidden: true });
  const { rows } = await till.ask('products.list', { search: 'coffee' });
  expect(rows).toMatchObject([{ barcode: '4002', selling_price: 400 }]);
  expect(page.url()).toMatch(/#\/products$/);
});

test('goods stop being counted once none are left, and their next count begins with what there is', async () => {
  const { id } = await till.ask('products.save', {
    name: 'Ice',
    cost_price: 100,
    selling_price: 250,
    opening_stock: 3,
  });
  await till.open('/products');
  await till.press('Open Ice');
  await till.press('Edit');
  await till.press('Track stock');
  await till.press('Save');
  await till.sees('Ice is still in stock.');
  // The stock of 3 is brought to 0 behind the open form, which then goes through when it is saved
  // again.
  await till.ask('inventory.adjust', { product_id: id, quantity: -3, reason: 'adjustment' });
  await till.press('Save');
  await till.page.waitForSelector('[role=dialog] form', { hidden: true });
  expect(await till.ask('products.get', { id })).toMatchObject({ track_stock: 0 });

  await till.open('/products');
  await till.press('Open Ice');
  await till.press('Edit');
  await till.press('Track stock');
  await till.fill('Opening stock', '7');
  await till.choose('Where does it come from? *', 'before');
  await till.press('Save');
  await till.page.waitForSelector('[role=dialog] form', { hidden: true });
  expect(await stock()).toMatchObject({ Ice: 7 });
});

test('where goods come from is asked of each once some were there before and some are new', async () => {
  await till.open('/products');
  // Doesn't wait for the outcome, because the last call is meant to be refused. Callers wait for
  // the form to close or for the message.
  async function add(name: string, origin?: string) {
    await till.press('New product');
    await till.fill('Name *', name);
    await till.fill('Opening stock', '5');
    if (origin) await till.choose('Where does it come from? *', origin);
    await till.press('Save');
  }
  const saved = () => till.page.waitForSelector('[role=dialog] form', { hidden: true });
  await add('Cage', 'before');
  await saved();
  await add('Ball');
  await saved();
  await add('Hay', 'new');
  await saved();
  // Ball went through without an answer while Cage had said 'before'. Now Hay has said 'new' as
  // well, so nothing is assumed for Lead.
  await add('Lead');
  await till.sees('This is required.');
});

test('whoever restocks says that the goods are paid as an expense, so they cost nothing until they are sold', async () => {
  const goods = { cost_price: 100, selling_price: 250, opening_stock: 1 };
  for (const name of ['Leash', 'Bowl']) await till.ask('products.save', { ...goods, name });
  const profit = async () => {
    const { pulse } = await till.ask('dashboard.insights', {});
    return pulse.find(({ key }) => key === 'net')!.value;
  };
  // Taken after both products are saved, so that their opening stock doesn't count towards the
  // difference.
  const before = await profit();
  await till.open('/products');
  for (const name of ['Leash', 'Bowl']) await till.press(`Select ${name}`);
  await till.press('Set stock');
  await till.press('Add or remove');
  // Bowl is selected too but gets no quantity, which is why the button speaks of 1 product.
  await till.fill('Quantity of Leash', '4');
  await till.press('It is new, and its payment is entered as an expense');
  await till.page.locator('[role=dialog] textarea').fill('From the market');
  await till.press('Change 1 product');
  await till.page.waitForSelector('[role=dialog]', { hidden: true });
  // Four pieces at a cost of 100 make 400. The expense itself isn't entered in this test, so
  // nothing offsets the gain yet.
  expect((await profit()) - before).toBe(400);
});

test('whoever deletes goods is told that no count finds the stock which they still have', async () => {
  await till.open('/products');
  await till.press('Select Honey');
  await till.press('Delete');
  await till.sees('There is still stock.');
  // Honey has to survive, since the steps below open and select it.
  await till.press('Cancel');
});

test('an edit keeps the prices that changed elsewhere while it was open', async () => {
  const { id } = await till.ask('products.save', { name: 'Jam', cost_price: 100, selling_price: 250 });
  await till.open('/products');
  await till.press('Open Jam');
  await till.press('Edit');
  await till.fill('Manufacturer', 'Orchard');
  await till.ask('products.save', { id, name: 'Jam', cost_price: 300, selling_price: 500 });
  // The open form takes over the new price by itself. Saving any earlier could send the old one.
  await till.page.waitForFunction(`document.querySelector('[name=selling_price]').value === '5.00'`);
  await till.press('Save');
  await till.page.waitForSelector('[role=dialog]', { hidden: true });
  expect(await till.ask('products.get', { id })).toMatchObject({
    manufacturer: 'Orchard',
    cost_price: 300,
    selling_price: 500,
  });
});

/**
 * Calls look wherever product actions appear, with the name that stands before the colon in the
 * table below. What look returns decides the way, since a role without Import or Edit has no such
 * button to press. The import and category dialogs are closed again before the next step.
 */
async function walkProducts(look: Look) {
  const offered = await look();
  if (offered.includes('Import')) {
    await till.press('Import');
    await look('import');
    await till.page.keyboard.press('Escape');
    await till.page.waitForSelector('[role=dialog]', { hidden: true });
  }
  if (offered.includes('Select Honey')) {
    await till.press('Select Honey');
    await look('selected');
  }
  await till.press('Categories');
  await look('categories');
  await till.press('Close');
  await till.press('Open Honey');
  if (!(await look('details')).includes('Edit')) return;
  await till.press('Edit');
  await look('editor');
}

const EDITING = ['categories: Add a category', 'details: Edit', 'editor: Save'];

test('a cashier reads prices, and not what the goods cost', async () => {
  const pageText = () => till.page.$eval('body', (body) => body.textContent);
  const shown = async (person: ShopPerson) => {
    await till.signIn(person);
    await till.open('/products');
    await till.press('Open Honey');
    // Makes sure that the details are drawn, for an empty page would also pass as one without
    // costs.
    await till.sees('Selling price');
    return /cost/i.test((await pageText()) ?? '');
  };
  // The owner is the counter-check that the word does appear for those who may see it. The two
  // take turns because they share a window.
  expect([await shown('cashier'), await shown('owner')]).toEqual([false, true]);
});

// The window is passed as a function because till is still unset when this line runs. 'Select
// Honey' is listed for the roles that have an action on selected rows, so creator and editor go
// without it.
testOfferedActions(
  { address: '/products', window: () => till, walk: walkProducts },
  {
    viewer: [],
    creator: ['New product', 'Import', 'Export'],
    editor: ['Import', 'import: Export the price list', ...EDITING],
    remover: ['Select Honey', 'selected: Delete'],
    counter: ['Select Honey', 'selected: Set stock'],
    mover: ['Select Honey', 'selected: Count', 'selected: Transfer'],
    owner: [
      ...['New product', 'Import', 'Export', 'Select Honey', 'selected: Delete', 'selected: Set stock'],
      ...[...EDITING, 'editor: Delete', 'editor: Set stock', 'import: Prices', 'selected: Order'],
      ...['selected: Count', 'selected: Transfer', 'editor: Stock history'],
    ],
  },
);

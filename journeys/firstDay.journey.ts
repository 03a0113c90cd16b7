/*
 * Takes a new shop from the setup to the next morning: it creates the business, adds a product,
 * imports a list, corrects a stock and then cuts the power and compares what is left. The program
 * starts without a prepared shop, so what is in it comes from the steps here. The tests depend on
 * each other in order: the last one expects the account, the picture and the stocks that the
 * earlier ones made. The window is replaced after the power cut, which is why the helpers read it
 * anew when called.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';

/** The first day of a shop, in the real window: what was done by evening is there after a power cut. */

let program: Program;
let till: TestWindow;
beforeAll(async () => {
  program = await startProgram({ size: { width: 1366, height: 900 } });
  till = await program.window();
});
afterAll(() => program?.close());

/** Chooses an entry of the list with this label; several lists may have it, the last one counts. */
async function choose(label: string, entry: string) {
  await till.page.waitForSelector(`::-p-aria([name="${label}"][role="combobox"])`);
  // Matters when a second unit is added to a product: both lists are then called Unit, and the new
  // one stands last.
  const list = (await till.page.$$(`::-p-aria([name="${label}"][role="combobox"])`)).at(-1)!;
  const entries = await list.$$eval('option', (options) =>
    options.map(({ text, value }) => ({ text, value })),
  );
  // People know the text of an entry, but select takes its value, so the one is looked up by the
  // other.
  const wanted = entries.find(({ text }) => text === entry);
  if (!wanted) throw new Error(`${label} offers no ${entry}, only ${entries.map(({ text }) => text)}`);
  await list.select(wanted.value);
}

async function chooseFile(button: string, name: string, content: string | Uint8Array) {
  const path = join(program.userData, name);
  writeFileSync(path, content);
  // The wait for the file chooser has to begin before the button is pressed, or the chooser could
  // open unnoticed.
  const [chooser] = await Promise.all([till.page.waitForFileChooser(), till.press(button)]);
  await chooser.accept([path]);
}

/**
 * Also fulfilled when no dialog is there at all, so it can be awaited after one that closes at
 * once.
 */
const closed = () => till.page.waitForSelector('[role=dialog]', { hidden: true });

/** From whichever page the person starts on. */
async function goToProducts() {
  // The account button appears once somebody is signed in; going to an address earlier could
  // collide with the page on which the person starts.
  await till.page.waitForSelector('.account-trigger');
  await till.open('/products');
}

test('a newcomer sets the shop up', async () => {
  await till.press('Continue');
  await till.fill('Business name *', 'Corner Shop');
  await till.choose('Currency *', 'USD');
  await till.page.locator('[role=option] ::-p-text(USD)').click();
  for (let step = 0; step < 2; step++) await till.press('Continue');
  // This press switches the sample data off. The import test counts on it: Honey must be the one
  // product in the shop by then.
  await till.press('Load sample data for this business type');
  await till.press('Continue');
  await till.fill('Full name *', 'Ada Obi');
  await till.fill('Username *', 'ada');
  await till.fill('Password *', 'open sesame');
  await till.fill('Confirm password *', 'open sesame');
  await till.fill('Quick PIN', '4711');
  await till.press('Finish setup');
  await goToProducts();
});

test('adds a product with a picture, counted by the piece and bought by the box', async () => {
  await till.press('New product');
  await till.fill('Name *', 'Honey');
  await till.fill('Cost price', '2');
  await till.fill('Selling price', '3.50');
  await till.fill('Opening stock', '24');
  await till.choose('Where does it come from? *', 'before');
  await chooseFile('Add a picture', 'honey.png', await drawing());
  // The preview shows that the picture has been read. Saving before that could leave the product
  // without it.
  await till.page.waitForSelector('[role=dialog] img');
  await choose('Unit', 'Piece');
  await till.press('Add a unit');
  await choose('Unit', 'Box (box)');
  await till.fill('How many pc one box holds', '12');
  await till.press('Save');
  await closed();
  // Opens the product again to see that the box was stored along with it, as its field is there
  // without adding the unit anew.
  await till.press('Open Honey');
  await till.press('Edit');
  await till.page.waitForSelector('::-p-aria([name="How many pc one box holds"])');
  await till.press('Cancel');
  await closed();
});

/** A small picture, made by the page itself. */
async function drawing(): Promise<Uint8Array> {
  // The page answers with a data URL; the part behind the comma is the PNG in base64. The width of
  // 60 is what the last test measures.
  const address = await till.page.evaluate(`(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 60, height: 40 });
    canvas.getContext('2d').fillRect(5, 5, 30, 20);
    return canvas.toDataURL('image/png');
  })()`);
  return Buffer.from(String(address).split(',')[1]!, 'base64');
}

test('brings in the goods of a list once its three bad rows are mended', async () => {
  const list = (rows: string[]) => ['name,sku,selling_price,cost_price,stock', ...rows].join('\n');
  const good = ['Salt,S-1,1.20,0.80,10', 'Sugar,S-2,2.10,1.50,20'];
  await till.press('Import');
  // One row for each kind of mistake: no name, a price that is no number, and a code that Salt
  // uses already. The header is row 1, so Salt is on row 2.
  const bad = [',S-3,1,1,1', 'Pepper,S-4,dear,1,1', 'Vinegar,S-1,3,2,1'];
  await chooseFile('Choose a CSV file', 'list.csv', list([...good, ...bad]));
  await till.press('Our own');
  for (const problem of ['needs a name', '“dear” is not a number', 'is already on row 2'])
    await till.sees(problem);
  // Checking the file has written nothing, not even its two good rows.
  expect(await till.ask('products.list')).toMatchObject({ total: 1 });
  // Looks like a printed price list: a title above the header and a heading between the goods.
  // Both have to be passed over, which leaves Salt, Sugar and Vinegar, three products.
  const printed = ['Price list,,,,', list([...good, 'OILS AND VINEGARS,,,,', 'Vinegar,S-5,3,2,1'])];
  await chooseFile('Choose another file', 'list.csv', printed.join('\n'));
  await till.sees('nothing but a name: OILS AND VINEGARS');
  await till.press('Import 3 products');
  await till.press('Done');
  await closed();
});

test('corrects a stock, goes home, and finds everything in the morning although the power failed', async () => {
  await till.press('Select Salt');
  await till.press('Set stock');
  await till.press('Add or remove');
  await till.fill('Quantity of Salt', '-3');
  await till.fill('Note *', 'Torn bags');
  await till.press('Change 1 product');
  await closed();
  await till.page.locator('.account-trigger').click();
  await till.press('Sign out');
  await till.page.waitForSelector('.keypad');

  await program.cutPower();
  // The old window went with the program, so the helpers need the new one.
  till = await program.window();
  for (const digit of '4711') await till.press(digit);
  await till.press('Sign in');
  await goToProducts();
  await till.sees('Honey');
  const { rows } = (await till.ask('products.list', { sort: 'name' })) as { rows: object[] };
  // The list must have exactly these four. Salt had 10 and lost 3; Honey's price of 3.50 is stored
  // as 350.
  expect(rows).toMatchObject([
    { name: 'Honey', stock_on_hand: 24, selling_price: 350, image_path: expect.any(String) },
    { name: 'Salt', stock_on_hand: 7 },
    { name: 'Sugar', stock_on_hand: 20 },
    { name: 'Vinegar', stock_on_hand: 1 },
  ]);
  const picture = await till.page.waitForSelector('.table img');
  // A width of 60 proves that the image file itself survived and can be drawn, not just its path.
  expect(await picture!.evaluate((image) => image.naturalWidth)).toBe(60);
});

/*
 * Follows labels from picking products to scanning the printed barcodes, and a label profile from
 * its first save to its deletion. One shop, one network printer that collects what it receives,
 * and one window are shared by the whole sequence. The tests depend on their order: the second
 * saves the profile "Shelf", the role checks look at the drawer while it exists, and the last test
 * deletes it. Results are read from the printer's received data or asked from the program, and not
 * just from the screen.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startPrinter, type TestPrinter } from '../main/testing/printer.ts';
import { scanCodes } from '../main/testing/printerOutput.ts';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { addRole } from '../main/testing/staff.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { zplLabels, zplToPng } from '../main/testing/zpl.ts';
import { accessibilityProblems } from './accessibilityProblems.ts';
import { type Look, testOfferedActions } from './offeredActions.ts';

let shop: Shop;
let printer: TestPrinter;
let program: Program;
let till: TestWindow;

beforeAll(async () => {
  shop = openShop({ modules: ['labels'] });
  printer = await startPrinter();
  // Without "as const" the connection and the label language would widen to plain strings once
  // they are spread into the call below.
  const zebra = { connection: 'network', address: printer.address, label_language: 'zpl' } as const;
  await shop.call('settings.savePrinter', { ...zebra, name: 'Zebra', kind: 'label' });
  await shop.call('products.save', {
    name: 'Honey',
    barcode: '5901234123457',
    cost_price: 400,
    selling_price: 725,
  });
  const { id } = await shop.call('products.save', { name: 'Shirt', cost_price: 900, selling_price: 1900 });
  for (const name of ['L', 'S']) {
    await shop.call('products.saveVariant', { product_id: id, name, barcode: `SHIRT-${name}1` });
  }
  // The two roles differ in product.edit alone, so a difference in the offered buttons comes down
  // to that permission.
  await addRole(shop, 'viewer', ['product.view']);
  await addRole(shop, 'editor', ['product.view', 'product.edit']);
  program = await startProgram({ shop, headless: true });
  till = await program.window();
  await till.page.setViewport({ width: 1366, height: 1000 });
  await till.signIn();
});
afterAll(async () => {
  await program?.close();
  await printer?.switchOff();
  shop?.close();
});

/**
 * A function, because the stored profiles are asked for afresh at different moments and compared.
 */
const templates = async () => (await till.ask('labels.templates')).templates;
const patiently = { timeout: 30_000 };

/**
 * Waits until the drawer has gone, so that the next press does not land while it still covers the
 * page.
 */
async function closeDrawer() {
  await till.press('Close');
  await till.page.waitForSelector('[role=dialog]', { hidden: true });
}

test('products that were picked and scanned come out of the label printer, and their barcodes scan', async () => {
  await till.open('/products');
  await till.press('Select Shirt');
  await till.page.locator('.pick-bar button::-p-text(Labels)').click();
  // This gives one label for each size, and the next line raises S to 2. The scans then add two of
  // Honey and one more of L, which makes 2 + 2 + 2 = 6.
  await till.press('Each size of Shirt');
  await till.fill('Labels of Shirt · S', '2');
  expect(till.page.url()).toMatch(/#\/labels$/);
  // A field has the focus when the scans arrive, so they are tried in the situation where they
  // could end up as typed text.
  await till.page.focus('#page [role=combobox]');
  await till.scan('5901234123457', '5901234123457', 'SHIRT-L1');
  await till.sees('Prints on Zebra');
  await till.sees('Print 6 labels');
  expect(await accessibilityProblems(till.page)).toEqual([]);

  await till.press('Print 6 labels');
  await till.press('Print');
  // The labels travel over the network after the press has returned, so their number is polled for
  // up to 30 seconds.
  await expect.poll(() => zplLabels(printer.received).length, patiently).toBe(6);
  const scanned = [];
  for (const label of zplLabels(printer.received)) scanned.push(...(await scanCodes(await zplToPng(label))));
  // Each code is expected twice in a row, as L, L, S, S, Honey, Honey. Labels of one product stay
  // together, even though Honey was scanned before the extra L.
  expect(scanned).toEqual(['SHIRT-L1', 'SHIRT-S1', '5901234123457'].flatMap((code) => [code, code]));
});

test('a label is arranged by mouse and keys and saved; making it the default saves no later change', async () => {
  const { page } = till;
  await till.press('Label settings');
  await till.choose('Label stock', 'roll_60x40');
  await till.press('On the label');
  await till.press('Arrange the lines myself');
  const handle = page.locator('.label-box[aria-label="Price"] .label-box-handle');
  await handle.hover();
  // The hover has put the pointer on the handle, so pressing the button grabs it. The position is
  // read before the drag, since the handle moves along with it, and the three steps give the page
  // movement to follow.
  const { x, y } = (await (await handle.waitHandle()).boundingBox())!;
  await page.mouse.down();
  await page.mouse.move(x - 700, y + 6, { steps: 3 });
  await page.mouse.up();
  // Plain and shifted arrows follow the drag without a new click, so they act on the box that was
  // just dragged. The x and w checked after saving are the outcome of the whole series.
  for (const key of ['ArrowRight', 'ArrowRight'] as const) await page.keyboard.press(key);
  await page.keyboard.down('Shift');
  await page.keyboard.press('ArrowRight');
  await page.keyboard.up('Shift');
  expect(await accessibilityProblems(page)).toEqual([]);

  await till.press('Save as new');
  await till.fill('Profile name *', 'Shelf');
  await page.keyboard.press('Enter');
  await till.sees('Profile created');
  // The full record is kept, because the check after "Make default" compares everything in it.
  const [saved] = await templates();
  expect(saved).toMatchObject({ name: 'Shelf', is_default: 0, config: { width: 60, freeform: true } });
  expect(saved!.config.blocks[2]!.box).toMatchObject({ x: 2.5, w: 2.5 });

  await till.press('Size and paper');
  await till.fill('Width (mm)', '70');
  await till.press('Make default');
  await till.sees('Shelf is now the default');
  // The width already reads 70 in the form, but the stored record may differ from the earlier one
  // in is_default alone, so it still holds 60.
  expect(await templates()).toEqual([{ ...saved, is_default: 1 }]);
  await closeDrawer();
  // The unsaved width outlives the closed drawer, and the "Save" that follows is what stores it.
  await till.sees('70 × 40 mm on a roll');
  await till.press('Save');
  await till.sees('Profile saved');
  expect(await templates()).toMatchObject([{ is_default: 1, config: { width: 70 } }]);
});

async function walk(look: Look) {
  await till.press('Label settings');
  await look();
  await closeDrawer();
}

// Placed between saving and deleting "Shelf", so a saved profile exists while the buttons are
// compared. The window is passed as a function because this call runs while the file loads, before
// beforeAll has assigned it.
testOfferedActions(
  { address: '/labels', window: () => till, walk },
  { viewer: ['Done'], editor: ['Delete', 'Save as new'] },
);

test('deleting the last profile leads back to the built-in one', async () => {
  await till.press('Label settings');
  await till.press('Delete');
  await till.sees('Delete Shelf?');
  // The second press confirms the question that the first one raised.
  await till.press('Delete');
  await till.sees('Label 40 × 30 (not saved)');
  expect(await templates()).toEqual([]);
});

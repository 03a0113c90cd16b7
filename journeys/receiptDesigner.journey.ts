/*
 * Works the settings pages for receipts and papers in a running program, and compares the preview
 * on the page with what the shop has stored. One shop, program and window are set up first and
 * shared by the tests. They edit a page, wait until it shows the effect, and save before asking
 * the till what is now stored. The first test also asks before saving, to show that typing alone
 * stores nothing.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';

let shop: Shop;
let program: Program;
let till: TestWindow;

beforeAll(async () => {
  shop = openShop();
  program = await startProgram({ shop, headless: true });
  till = await program.window();
  await till.page.setViewport({ width: 1600, height: 1000 });
  await till.signIn();
});
afterAll(async () => {
  await program?.close();
  shop?.close();
});

const SAMPLE = `document.querySelector('.receipt-preview iframe')?.contentDocument.body?.innerText`;
/**
 * The pattern is turned into text and run inside the page, so it can't use variables from here.
 * While there is no frame, the sample counts as empty text and the wait goes on.
 */
const sampleMatches = (pattern: RegExp) => till.page.waitForFunction(`${pattern}.test(${SAMPLE} ?? '')`);
const lineAt = (name: string, mm: number) =>
  till.page.waitForSelector(`[data-handle=${name}][aria-valuenow="${mm}"]`);
const stored = async () => (await till.ask('settings.get')).settings;

async function save() {
  await till.press('Save changes');
  // Without this wait, the stored settings could be read before the save is done.
  await till.page.waitForSelector('form:not([data-changed])');
}

test('the owner words the receipt and sees it before saving, which stores no layout', async () => {
  await till.open('/settings/receipt');
  // Markup and `$&`, which String.replace would expand in a replacement, must both reach the
  // sample as plain text.
  await till.fill('Footer', '<b>Come again $&');
  await sampleMatches(/<b>Come again \$&/);
  expect((await stored()).receipt.footer).toMatch(/^Goods sold/);

  await till.fill('Characters per line', '200');
  await till.press('Save changes');
  await till.sees('Enter a number from 24 to 96');
  await till.fill('Characters per line', '42');
  await save();
  const { receipt } = await stored();
  expect([receipt.footer, receipt.characters_per_line, receipt.layout]).toEqual([
    '<b>Come again $&',
    42,
    undefined,
  ]);
});

test('the owner arranges it by mouse and keys, and resets it', async () => {
  const { mouse, keyboard } = till.page;
  await till.open('/settings/receipt');
  await sampleMatches(/Served by/);
  const paperLength = () => till.page.$eval('.roll', (paper) => paper.clientHeight);

  const grip = (await (await till.page.waitForSelector('[data-handle=left]'))!.boundingBox())!;
  await mouse.move(grip.x + 7, grip.y + 150);
  await mouse.down();
  await mouse.move(grip.x + 150, grip.y + 150, { steps: 4 });
  await mouse.up();
  await keyboard.press('ArrowLeft');
  await lineAt('left', 9.5);

  // A decimal comma is accepted, and 3.55 is stored as 3.6.
  await till.fill('Top', '3,55');
  // Too large a value is reported while it stands in the field; leaving the field with Tab brings
  // 12 down to 10.
  await till.fill('Right', '12');
  await till.sees('From 0 to 10');
  await keyboard.press('Tab');
  await lineAt('right', 10);

  // The button keeps the focus, so Enter presses it again: two moves take the logo from position 1
  // to 3.
  await till.press('Move Logo down');
  await keyboard.press('Enter');
  await till.sees('Logo moved to position 3 of 14');
  await sampleMatches(/2 × /);
  const before = await paperLength();
  await till.press('Sale details');
  await till.press('Items');
  await till.page.waitForFunction(`document.querySelector('.roll').clientHeight < ${before}`);
  await till.press('Modern design');
  await save();
  expect((await stored()).receipt).toMatchObject({
    design: 'modern',
    layout: { margins: { left: 9.5, right: 10, top: 3.6 }, hidden: ['details', 'items'] },
  });

  await till.press('Reset layout');
  await till.press('Reset');
  await sampleMatches(/Served by/);
  await save();
  // The reset undoes margins and hidden parts but leaves the chosen design.
  expect((await stored()).receipt).toMatchObject({
    design: 'modern',
    layout: { margins: { left: 0 }, hidden: [] },
  });
});

test('a paper is tried on a sample before it is chosen', async () => {
  await till.open('/settings/paper');
  await (await till.page.waitForSelector('select[name=shift]'))!.select('a5');
  await till.press('Preview Shift reports');
  await till.sees('Shift reports · A5');
  await till.page.keyboard.press('Escape');
  await save();
  expect((await stored()).documents.shift).toBe('a5');
});

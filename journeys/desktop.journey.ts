/*
 * Tries out the windows that the program opens beside the till: its own file dialogs and the
 * customer display. A request that needs an answer from a dialog stays pending while the test
 * works in that second window, and is awaited afterwards. The tests share one shop and one till,
 * so a language or display mode set in one carries over to the next unless it is put back.
 */
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { DEFAULT_CUSTOMER_DISPLAY } from '../shared/sales/customerDisplay.ts';

let shop: Shop;
let program: Program;
let till: TestWindow;
beforeAll(async () => {
  shop = openShop({ modules: ['restaurant', 'kds'] });
  program = await startProgram({ shop });
  till = await program.window();
  await till.signIn();
});
afterAll(async () => {
  await program?.close();
  shop?.close();
});

/**
 * Starts from the defaults each time, so that nothing but the mode differs between two calls.
 */
const show = (mode: 'mirror' | 'transaction') =>
  till.ask('settings.update', {
    pos: { customer_display: { ...DEFAULT_CUSTOMER_DISPLAY, media: [], mode } },
  });

test('a folder is chosen in a window of our own, where the system has none', async () => {
  const folder = join(program.userData, 'for the accountant');
  mkdirSync(folder);
  // Not awaited here: the answer only comes once the dialog has been used, so waiting now would
  // hang the test.
  const chosen = till.ask('app.selectDirectory');
  const dialog = await program.window('Choose a folder');
  await dialog.fill('Folder', folder);
  await dialog.press('Choose');
  expect(await chosen).toMatchObject({ path: folder });

  const cancelled = till.ask('app.selectDirectory');
  const second = await program.window('Choose a folder');
  // The window closes on the key's way down, so that nobody hears of its way up.
  await second.page.keyboard.press('Escape').catch(() => {});
  expect(await cancelled).toMatchObject({ path: null });
});

test('a dialog speaks the language of whoever is signed in', async () => {
  const wording = {
    'shell.files.customers': 'Exporter les clients',
    'shell.files.file_name': 'Nom du fichier',
  };
  // Only the title and the label are supplied. The French for the save button, pressed below as
  // Enregistrer, has to be there already.
  for (const [key, text] of Object.entries(wording)) await till.ask('i18n.save', { lang: 'fr', key, text });
  await till.ask('auth.setLanguage', { language: 'fr' });

  const path = join(program.userData, 'clients.csv');
  const saved = till.ask('customers.exportCsv');
  const dialog = await program.window('Exporter les clients');
  await dialog.fill('Nom du fichier', path);
  await dialog.press('Enregistrer');
  expect(await saved).toMatchObject({ path });
  // Back to no language of the user's own, as the next test looks for a window with an English
  // title.
  await till.ask('auth.setLanguage', { language: null });
});

test('the customer display opens once, and mirrors the till for as long as the settings want it', async () => {
  await till.ask('display.open');
  const display = await program.window('Customer Display');
  await till.ask('display.open');
  // Counts frames inside the display's page, where pos lives. It listens before mirroring starts,
  // so the 0 below shows that none are sent without it.
  await display.page.evaluate(`{
    window.frames = [];
    pos.on('event.displayFrame', (jpeg) => frames.push(jpeg));
  }`);
  const frames = () => display.page.evaluate('frames.length').then(Number);
  expect(await frames()).toBe(0);

  await show('mirror');
  await expect.poll(frames, { timeout: 10_000 }).toBeGreaterThan(0);
  // Decodes the newest frame in the page to learn its real width, which must not exceed 1024
  // pixels.
  const size = await display.page.evaluate(
    `createImageBitmap(new Blob([frames.at(-1)])).then((b) => b.width)`,
  );
  expect(Number(size)).toBeLessThanOrEqual(1024);

  await show('transaction');
  // Gives frames already on their way time to land, so that the count taken next is a settled one.
  await wait(2500);
  const before = await frames();
  // A visible change on the till would bring a new frame if mirroring were still on. Without it,
  // an unchanged count would prove little.
  await till.page.evaluate(`document.body.append('something new on the till')`);
  await wait(500);
  expect(await frames()).toBe(before);
  await display.page.close();
});

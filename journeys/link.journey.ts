/*
 * Links a second program to a main till and takes the pair through pairing, selling, a changed
 * text, a restart, a restored backup and unlinking. The main program works on the prepared shop,
 * while the second starts without one and reaches the shop's records over the link. The tests form
 * a single story and need their order: the sale made in one is what the restored backup is checked
 * for later. After a program restarts, its old window is of no use, so the shared window variables
 * are assigned anew. Each program has its own print command, which shows where a job came out.
 */
import { chmodSync, existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { freePort } from '../main/testing/linkedTills.ts';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { tillOf } from '../main/testing/till.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { accessibilityProblems } from './accessibilityProblems.ts';

/**
 * For what waits on another process: print jobs, reconnecting after a restart, and a restored
 * database.
 */
const PATIENT = { timeout: 60_000 };
const PICTURE = '<svg xmlns="http://www.w3.org/2000/svg" width="8" height="8"/>';

let shop: Shop;
let mainProgram: Program;
let secondProgram: Program;
let main: TestWindow;
let second: TestWindow;

/** Gives a program a print spooler of its own, which notes the printer and the first bytes of each job. */
function spoolerOf(till: string): Record<string, string> {
  // Each till gets a separate folder inside the shop's own, so the jobs of the two programs cannot
  // mix.
  const folder = join(shop.folder, till);
  mkdirSync(folder);
  // The script takes the printer's name from its second argument and keeps just percent signs and
  // capitals of the first four bytes. A PDF is thus noted as "%PDF", while the drawer's pulse
  // leaves nothing after the name. The final cat reads the rest, so that the program does not
  // write into a closed pipe.
  writeFileSync(
    join(folder, 'lp'),
    `#!/bin/sh\necho "$2 $(head -c 4 | tr -cd '%A-Z')" >> "${folder}/jobs"\ncat > /dev/null\n`,
  );
  chmodSync(join(folder, 'lp'), 0o755);
  // The folder goes first, so this lp is found before the system's own. The rest of the path
  // stays, because the script itself needs commands from it.
  return { PATH: `${folder}${delimiter}${process.env.PATH}` };
}

/**
 * No file means that nothing was printed. The jobs are sorted because two of them may finish in
 * either order, and the split also drops the space that a job without letters leaves behind the
 * printer's name.
 */
function jobsOf(till: string): string[] {
  const file = join(shop.folder, till, 'jobs');
  return existsSync(file) ? readFileSync(file, 'utf8').trim().split(/\s*\n/).sort() : [];
}

async function windowOf(program: Program): Promise<TestWindow> {
  const window = await program.window();
  await window.page.setViewport({ width: 1366, height: 768 });
  return window;
}

beforeAll(async () => {
  shop = openShop({ modules: ['cash'] });
  await tillOf(shop).product({ name: 'Tea' });
  // Receipts print without being asked for, so a sale alone is enough to produce a print job.
  await shop.call('settings.update', { receipt: { auto_print: true }, appearance: { animations: false } });
  mkdirSync(shop.platform.paths.uploads, { recursive: true });
  // The picture is put into the main till's uploads alone, so the second till can show it only by
  // way of the link.
  writeFileSync(join(shop.platform.paths.uploads, 'tea.svg'), PICTURE);
  [mainProgram, secondProgram] = await Promise.all([
    startProgram({ shop, headless: true, env: spoolerOf('main') }),
    startProgram({ headless: true, env: spoolerOf('second') }),
  ]);
  [main, second] = await Promise.all([windowOf(mainProgram), windowOf(secondProgram)]);
});
afterAll(async () => {
  await Promise.all([mainProgram?.close(), secondProgram?.close()]);
  shop?.close();
});

test('a new till finds the main till and pairs with the code on its screen', async () => {
  // A free port keeps the test clear of other programs. It also goes into the till's name, so that
  // the second program picks this till and not another that it may find on the network.
  const port = await freePort();
  await main.signIn();
  // The port is set while the till still works alone, before the tile below makes it the one that
  // keeps the records.
  await main.ask('lan.setMode', { mode: 'standalone', port });
  await main.open('/settings/connection');
  await main.fill('Name of this till', `Counter ${port}`);
  await main.page.locator('.choice-tile::-p-text(Keeps the records)').click();
  await main.press('Add a till');
  const code = await main.page
    .locator('.lan-code')
    .map((shown) => shown.textContent)
    .wait();
  await main.screenshot('link-pairing');
  expect(await accessibilityProblems(main.page)).toEqual([]);

  await second.press('Link to a main till');
  await second.page.locator(`.choice-tile::-p-text(Counter ${port})`).click();
  // Always a wrong code: 000000, unless that happens to be the right one, in which case 000001 is
  // used.
  await second.fill('Pairing code', code === '000000' ? '000001' : '000000');
  await second.page.keyboard.press('Enter');
  await second.sees('Tries left: 4');
  await second.screenshot('link-form');
  await second.fill('Pairing code', code);
  await second.press('Link this till');
  await second.sees('Restart now');
  await second.screenshot('link-restart');
  // The main till lists the new one as soon as it is paired, but it stays offline until its
  // program has restarted.
  await main.sees('Offline');

  await secondProgram.restart();
  second = await windowOf(secondProgram);
  await second.sees('Corner Shop');
  await main.page.locator('.lan-tills .badge.ok').wait();
  await main.screenshot('link-tills');
});

test("it sells on the main till's database, with its own cashier, printer and drawer", async () => {
  await second.signIn('owner');
  // This printer is saved through the second till. Its address "Kiosk" is the name that the print
  // command later notes.
  await second.ask('settings.savePrinter', {
    name: 'Kiosk roll',
    kind: 'receipt',
    connection: 'system',
    address: 'Kiosk',
  });
  await second.open('/settings/connection');
  await second.sees('Linked to Counter');
  await second.screenshot('link-linked');
  await second.open('/settings/backup');
  await second.sees('A folder of the main till');
  await second.signIn('cashier');
  await second.ask('cash.openShift', { opening_float: 0 });
  await second.open('/pos');
  await second.page.locator('.tile:enabled').click();
  // The selector leaves out a button that is marked as disabled, so the click waits until the till
  // is ready to take the payment.
  await second.page.locator('button:not([aria-disabled])::-p-text(Exact cash)').click();
  await second.page.locator('.sheet-layer button:not([aria-disabled])::-p-text(Confirm)').click();

  // The drawer's pulse, then the receipt.
  await expect.poll(() => jobsOf('second'), PATIENT).toEqual(['Kiosk', 'Kiosk %PDF']);
  // Looked at after the second till's jobs have arrived, when a job sent to the wrong till would
  // have had time to show up.
  expect(jobsOf('main')).toEqual([]);
  // Asked through the main till: the sale is in its records, under the cashier who signed in on
  // the other one.
  expect((await main.ask('sales.list', {})).rows).toMatchObject([
    { total: 1000, user_id: tillOf(shop).personId('cashier') },
  ]);
  expect(await second.page.evaluate(`fetch('/asset/tea.svg').then((answer) => answer.text())`)).toBe(PICTURE);
});

test('a text that the main till words anew changes on the other till at once', async () => {
  // Saved through the main window, while the second till stays on its page and is not reloaded.
  await main.ask('i18n.save', { lang: 'en', key: 'pos.cart.hold', text: 'Put aside' });
  await second.sees('Put aside');
});

test('it says when the main till is away, and comes back by itself', async () => {
  // The restart is not awaited yet, because the message has to be seen while the main till is
  // away. Awaiting it first could let the banner come and go unnoticed.
  const restarting = mainProgram.restart();
  await second.sees('Trying again');
  await second.screenshot('link-banner');
  await restarting;
  await second.page.waitForSelector('.lan-banner', { hidden: true, ...PATIENT });
  // The cashier is still signed in, so a restart of the main till does not end the session on the
  // linked one.
  expect((await second.ask('auth.session')).session?.username).toBe('cashier');
});

test('it can restore a backup of the main till, and comes back when that has started again', async () => {
  await second.signIn('owner');
  await second.open('/settings/backup');
  const newest = 'ul[aria-label="Backups on the main till"] li:first-child button:not([aria-disabled])';
  await second.page.locator(newest).click();
  await second.fill('Type "RESTORE" to confirm', 'RESTORE');
  await second.page.keyboard.press('Enter');
  // The restore is confirmed in a window of its own, which is found by its title.
  await (await secondProgram.window('Restore backup')).press('Restore and restart');
  await second.sees('Nothing can be saved until then');
  await second.sees('Trying again');
  await second.screenshot('link-restoring');
  // Losing the connection is part of a restore, so it must not be reported as a failed one.
  expect(await second.page.evaluate('document.body.innerText')).not.toContain('was not restored');
  await mainProgram.followRestart();
  await second.page.waitForSelector('[role=dialog]', { hidden: true, ...PATIENT });
  await second.signIn('owner');
  // The one sale made earlier is in the restored backup, so the linked till is reading the main
  // till's records again.
  expect((await second.ask('sales.list', {})).total).toBe(1);
});

test('once it is unlinked, it can only leave', async () => {
  // The main program has restarted twice since its window was fetched, so a current one is needed.
  main = await windowOf(mainProgram);
  await main.signIn();
  await main.open('/settings/connection');
  await main.press('Unlink');
  // The button in the confirmation has the same name as the one that opened it, so the search is
  // limited to the sheet.
  await main.page.locator('.sheet-layer ::-p-aria([name="Unlink"][role="button"])').click();
  await main.sees('No till is linked yet');

  // The second till learns that it was unlinked when it next turns to the main till, and leaving
  // is then the way back to records of its own.
  await second.open('/');
  await second.sees('no longer knows this till');
  await second.screenshot('link-unreachable');
  expect(await accessibilityProblems(second.page)).toEqual([]);
  await second.press('Leave the main till');
  await second.page.locator('.sheet-layer ::-p-aria([name="Leave the main till"][role="button"])').click();
  await second.sees('Restart to work on this till’s own records');
});

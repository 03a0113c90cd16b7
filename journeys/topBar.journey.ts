/*
 * Follows what can be reached from the bar at the top: the account photo, My day with clock and
 * register, the branch of a drawer, and the notice of an update. The tests run in order on one
 * shop and one window, and the later ones rely on shifts that were opened before them. The browser
 * is started through a small script, so that the photo can be taken without a real camera.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';

import { RECEIVE_FUNCTION } from '../bridge/pos.ts';
import { insertRow } from '../main/db/rows.ts';
import { findBrowser } from '../main/host/shell/browser.ts';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { NO_UPDATE } from '../shared/updates/updates.ts';

let shop: Shop;
let program: Program;
let till: TestWindow;
/**
 * Made when the module loads, since the script must lie there before the program starts. It is
 * removed after the last test.
 */
const folder = mkdtempSync(join(tmpdir(), 'camera-'));

/** Starts the browser with its built-in test camera. The permission to use it is still the program's own. */
function browserWithCamera(): string {
  const script = join(folder, 'browser');
  // `exec` replaces the shell by the browser, so signals and the exit reach the right process, and
  // `"$@"` hands on the program's own arguments unchanged. The mode makes the script executable.
  writeFileSync(script, `#!/bin/sh\nexec "${findBrowser()}" --use-fake-device-for-media-stream "$@"\n`, {
    mode: 0o755,
  });
  return script;
}

beforeAll(async () => {
  shop = openShop();
  await shop.call('products.save', {
    name: 'Kettle',
    cost_price: 600,
    selling_price: 1000,
    track_stock: false,
  });
  await shop.call('settings.update', { appearance: { animations: false } });
  // Twenty hours back is long enough for My day to ask whether clocking out was forgotten.
  const yesterday = new Date(Date.now() - 20 * 3_600_000).toISOString();
  insertRow(shop.ctx(), 'time_clock', { user_id: shop.ctx().user!.id, clock_in: yesterday });
  program = await startProgram({ shop, headless: true, env: { ZORVALINE_BROWSER: browserWithCamera() } });
  till = await program.window();
  await till.page.setViewport({ width: 1366, height: 900 });
  await till.signIn();
});
afterAll(async () => {
  await program?.close();
  shop?.close();
  rmSync(folder, { recursive: true });
});

test('the account menu leads to the camera, and the photo shows in the top bar', async () => {
  await till.open('/products');
  await till.press('Account');
  await till.press('Change photo');
  // The picker must have taken the focus before the next press.
  await till.page.waitForSelector('.avatar-picker button:focus');
  await till.press('Take photo');
  await till.press('Take picture');
  await till.press('Use photo');
  // A natural width of 256 shows that the picture has really loaded; an image element with a
  // broken source would have 0.
  await till.page.waitForFunction(`document.querySelector('.account-trigger img')?.naturalWidth === 256`);
});

test('My day ends a forgotten shift, clocks in, opens the register, and asks before clocking out', async () => {
  await till.page.locator('.my-day-button').click();
  await till.sees('Did you forget to clock out?');
  await till.press('Clock out');
  await till.press('Clock in');
  await till.sees('In since');
  await till.press('Open shift');
  // Typed without choosing a field, so the float must have the focus. 50 is stored as 5000
  // hundredths.
  await till.page.keyboard.type('50\n');
  await till.sees('Expected in the drawer');
  // The drawer is still open, so clocking out asks once more.
  await till.press('Clock out');
  await till.press('Clock out anyway');
  await till.sees('You were on the clock for');
  expect((await till.ask('cash.currentShift')).shift).toMatchObject({ opening_float: 5000 });
});

test('whoever opens a shift says in which branch the drawer stands', async () => {
  const branches = await till.ask('branches.save', { code: 'MALL', name: 'Mall' });
  const mall = branches.find(({ code }) => code === 'MALL')!.id;
  const shiftPlace = async () => (await till.ask('cash.currentShift')).shift?.branch_id;

  // Nobody has sold at the mall yet, so the program supposes the first branch.
  await till.signIn('manager');
  await till.open('/pos');
  await till.press('Shift');
  await till.press('Open a shift');
  // Choosing the branch already moves the till there, before any shift is opened, as the status
  // that follows shows.
  await till.choose('Branch', String(mall));
  await till.sees('Mall · Till closed');
  await till.press('Shift');
  await till.press('Open a shift');
  await till.press('Open shift');
  await till.sees('in the drawer');
  expect(await shiftPlace()).toBe(mall);

  await till.signIn('cashier');
  await till.open('/cash');
  await till.press('Open a shift');
  // The cashier's drawer goes to the first branch while the manager's stands at the mall, so the
  // choice is kept for each shift.
  await till.choose('Branch', String(shop.branchId));
  await till.fill('Opening float', '20');
  await till.page.keyboard.press('Enter');
  await till.sees('Expected in drawer');
  expect(await shiftPlace()).toBe(shop.branchId);
  await till.signIn();
});

test('an update waits for the end of the sale, and a stray Enter only puts it off', async () => {
  await till.open('/pos');
  await till.sees('in the drawer');
  await till.page.locator('.tile:enabled').click();
  await till.page.waitForSelector('.cart-pay:enabled');
  const payload = { ...NO_UPDATE, supported: true, available: true, downloaded: true, version: '99.0.0' };
  // Encoded here as the message and once more below, where the result becomes a string literal
  // inside the script.
  const message = JSON.stringify({ kind: 'event', event: 'event.updateStatus', payload });
  await till.page.evaluate(`${RECEIVE_FUNCTION}(${JSON.stringify(message)})`);
  await till.press('Version 99.0.0 is ready');
  await till.sees('Finish this sale first');

  // Emptying the cart ends the sale, and the dialog held back until now opens by itself.
  await till.press('Remove');
  await till.sees('Update to version 99.0.0');
  // With the focus on Later, an Enter meant for the till does not start the update.
  expect(await till.page.evaluate('document.activeElement.textContent')).toBe('Later');
});

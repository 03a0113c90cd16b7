/*
 * Takes a fresh installation into an existing business in two ways: by asking the business's till
 * to let it in, and by restoring an online backup with a recovery key. One cloud service and one
 * windowless till are opened once and shared by both tests, while each test starts its own program
 * on a temporary data folder. The till answers join requests when a test calls answerJoinRequests,
 * so the test controls how long a request waits. Both paths end in a restart of the program, after
 * which the same check signs in and looks for the till's product.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';
import { openDatabase } from '../main/db/driver.ts';
import { pathsWithin } from '../main/platform/paths.ts';
import { storeAccount } from '../main/services/cloud/account.ts';
import { answerJoinRequests } from '../main/services/cloudBackups/join/responder.ts';
import { setSetting } from '../main/services/settings/options.ts';
import { startCloud, type TestCloud } from '../main/testing/cloud/index.ts';
import { createTestPlatform } from '../main/testing/platform.ts';
import { openShop, SHOP_PASSWORD, type Shop } from '../main/testing/shop.ts';
import { tillOf } from '../main/testing/till.ts';
import { startProgram, type TestWindow } from '../main/testing/window.ts';
import { accessibilityProblems } from './accessibilityProblems.ts';

let cloud: TestCloud;
/** The business's open till, without a window. */
let till: Shop;
// The order matters: the till connects to a service that is already running. The product is made
// here because seesTheBusiness later takes it as proof that the till's data has arrived.
beforeAll(async () => {
  cloud = await startCloud();
  till = openShop({ modules: ['sync'] });
  await cloud.connect(till);
  cloud.join.learnPeople(till);
  await tillOf(till).product({ name: 'Green tea' });
});
// The optional calls let this run even when the setup failed before one of the two existed.
afterAll(async () => {
  await cloud?.close();
  till?.close();
});

/** A new installation whose cloud service is the stand-in. */
async function startNewComputer(token?: string) {
  const userData = mkdtempSync(join(tmpdir(), 'zorvaline-joining-'));
  // The account is stored before the program starts, so that the first launch already finds the
  // service's address.
  storeAccount(createTestPlatform(userData), { service_url: cloud.url, token });
  const program = await startProgram({ userData, headless: true });
  // The program is closed before its folder is deleted, because it works with files in there. The
  // retries give the system time to release files that are still held for a moment.
  onTestFinished(async () => {
    await program.close();
    rmSync(userData, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 });
  });
  return program;
}

async function seesTheBusiness(window: TestWindow) {
  await window.page.setViewport({ width: 1366, height: 768 });
  await window.sees('Corner Shop');
  await window.signIn();
  await window.open('/products');
  await window.sees('Green tea');
}

test('a new computer joins with the business code: a cashier is refused, the owner’s PIN is not', async () => {
  const program = await startNewComputer();
  let window = await program.window();
  // Returns once the waiting message shows, so the caller can answer or cancel a request that has
  // really been made. The business code is not filled in again, as it stays in the form after a
  // refusal.
  async function askAs(username: string) {
    await window.fill('Your till username', username);
    await window.fill('Your till password', SHOP_PASSWORD);
    await window.press('Join the business');
    await window.sees('Waiting for Corner Shop’s tills');
  }
  await window.press('Bring in my business');
  await window.fill('Business code', '123 456');
  await askAs('cashier');
  // A cashier's correct password still gets as far as waiting; the refusal comes with the till's
  // answer.
  await answerJoinRequests(till.app);
  await window.sees('Only an owner or administrator of Corner Shop');
  await window.screenshot('join-refused');
  expect(await accessibilityProblems(window.page)).toEqual([]);

  await askAs('owner');
  await window.press('Cancel');
  await window.press('PIN');
  // Waits until the cancelled request is no longer open, so that the answer given further down
  // meets the PIN request alone.
  await expect.poll(() => cloud.join.asks.some(({ status }) => status === 'waiting')).toBe(false);

  await window.fill('Your till PIN', '1111');
  await window.press('Join the business');
  await window.sees('Waiting for Corner Shop’s tills');
  // Going back to the start page shows that a waiting request outlives the page it was made on.
  await window.open('/');
  await window.sees('Signed in as Ada Owner');
  await window.screenshot('join-waiting');
  await answerJoinRequests(till.app);
  await program.followRestart();
  // The restart ends the old window, so a new one has to be fetched before anything else is
  // pressed.
  window = await program.window();
  await seesTheBusiness(window);
  await window.sees('123 456');
  await window.screenshot('joined');
});

test('a replacement computer finds the online backups and brings the business in with the key', async () => {
  // The backup has to be online before the new computer looks for one.
  await till.call('backup.cloudUpload');
  const program = await startNewComputer(cloud.issueToken('corner-shop'));
  const window = await program.window();
  await window.sees('Choose your language');
  // Without a build key there is no platform configuration, so the computer is told its backup server.
  const db = openDatabase(pathsWithin(program.userData).database);
  setSetting(db, 'platform_choice', { mode: 'own', backups: 'own', backup_url: cloud.url });
  // This second connection to the program's database is closed before the window moves on to the
  // start page.
  db.close();

  await window.open('/');
  await window.sees('This business is already on Zorvaline');
  await window.press('Use a recovery key');
  // A wrong key must leave the form usable: the hint on where to find the key appears, and the
  // right key goes into the same field.
  await window.fill('Recovery key or backup passphrase', 'WRONGKEY77');
  await window.page.keyboard.press('Enter');
  await window.sees('Front till: on it, open Settings');
  await window.screenshot('bring-in');
  await window.fill(
    'Recovery key or backup passphrase',
    (await till.call('backup.recoveryKey')).recovery_key,
  );
  await window.page.keyboard.press('Enter');
  await program.followRestart();
  await seesTheBusiness(await program.window());
});

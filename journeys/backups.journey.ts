/*
 * Runs a shop's program against a test cloud and walks through notices, the choice of servers, API
 * keys, backups and restoring. A second shop without a window plays another computer of the same
 * business, whose online backup is locked with a key of its own. The tests build on each other:
 * the second goes on from the page the first one opened, and the last needs the fresh window that
 * the restart of the one before has left. That is why the window is a variable that helpers read
 * anew at each call.
 */
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startCloud, type TestCloud } from '../main/testing/cloud/index.ts';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { tillOf } from '../main/testing/till.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { accessibilityProblems } from './accessibilityProblems.ts';

let cloud: TestCloud;
/** Another computer of the business, without a window. */
let office: Shop;
let program: Program;
let window: TestWindow;
// The notices have to be published before the program starts, and the program learns the cloud's
// token and address from its environment. The shop is closed once the program runs, as the tests
// reach its data through the window from then on.
beforeAll(async () => {
  cloud = await startCloud();
  office = openShop();
  await cloud.connect(office);
  const shop = openShop({ modules: ['sync', 'api'] });
  const env = { ZVL_CLOUD_TOKEN: cloud.issueToken('corner-shop'), ZVL_NOTICES_URL: cloud.url };
  cloud.notices.published.notices = [
    { id: 1, version: 1, content: { en: { title: 'New in this version', body: 'Labels print faster.' } } },
    {
      id: 2,
      version: 1,
      severity: 'critical',
      display: 'until_acknowledged',
      content: { en: { title: 'Maintenance tonight', body: 'Sync pauses at 02:00.\nSelling goes on.' } },
    },
  ];
  program = await startProgram({ shop, env });
  shop.close();
  window = await program.window();
  await window.signIn();
});
afterAll(async () => {
  await program?.close();
  await cloud?.close();
  office?.close();
});

const dialogClosed = () => window.page.waitForSelector('[role=dialog]', { hidden: true });

/**
 * Takes the backup at the top of the named list. The selector passes over a disabled button, so
 * the click waits until restoring is possible, and the typed word has to be in place before Enter
 * confirms.
 */
async function confirmRestore(list: string) {
  await window.page.locator(`ul[aria-label="${list}"] li:first-child button:not([aria-disabled])`).click();
  await window.fill('Type "RESTORE" to confirm', 'RESTORE');
  await window.page.keyboard.press('Enter');
}

test('notices come one after the other, and an urgent one has to be acknowledged', async () => {
  await window.open('/settings/platform');
  await window.sees('1 more notice after this one.');
  // The critical notice comes first although it was published second. Neither Escape nor Enter
  // gets rid of it, as its button can still be pressed afterwards, while the ordinary notice
  // closes with Escape.
  await window.page.keyboard.press('Escape');
  await window.page.keyboard.press('Enter');
  await window.screenshot('platform-notice');
  await window.press('I understand');
  await window.sees('Labels print faster.');
  await window.page.keyboard.press('Escape');
  await dialogClosed();
  expect(await window.ask('notices.pending')).toEqual([]);
});

test('the owner names their own server for sync and backups', async () => {
  await window.press('Choose for each service');
  await window.press('Our own server or folder');
  // The plain http address is turned down as soon as it is filled in, before any connection is
  // tested.
  await window.fill('Backup server address', 'http://backups.example.com');
  await window.sees('Use an https address');
  await window.fill('Backup server address', cloud.url);
  await window.press('Test connection');
  await window.sees('Connected.');
  await window.press('Our own sync server');
  await window.fill('Sync server address', cloud.url);
  await window.screenshot('platform-services');
  await window.press('Save services');
  await window.sees('the choice saved on this computer');
  expect(await accessibilityProblems(window.page)).toEqual([]);

  await window.open('/settings/sync');
  await window.press('Sync now');
  await window.sees('Nothing is waiting to be sent');
  // Opening the page again gives the second button a fresh start, apart from what the first one
  // left on the screen.
  await window.open('/settings/sync');
  await window.press('Ask every till to sync now');
  await window.sees('Last asked to sync just now.');
});

test('an API key shows its secret once, and can be copied, rotated and revoked', async () => {
  await window.open('/api-keys');
  await window.press('New key');
  await window.fill('Name *', 'Website');
  await window.press('Products and prices');
  await window.screenshot('api-key-new');
  await window.press('Make key');
  await window.sees('Copy this key now');
  // The new key is already selected on the page, so it can be copied by hand as well as with the
  // button.
  expect(await window.page.evaluate('getSelection().toString()')).toContain(cloud.apiKeys.keys[0]!.prefix);
  await window.press('Copy key');
  await window.sees('Key copied');
  await window.press('Done');
  await dialogClosed();

  await window.press('Rotate');
  // The button is found by its type within the dialog, so it cannot be mistaken for the one in the
  // list behind it.
  await window.page.locator('[role=dialog] button[type=submit]').click();
  await window.sees('Copy this key now');
  // Rotating adds a second key to the cloud's list instead of changing the first, hence index 1.
  expect(await window.page.evaluate('getSelection().toString()')).toContain(cloud.apiKeys.keys[1]!.prefix);
  await window.press('Done');
  await dialogClosed();
  await window.screenshot('api-keys');
  await window.press('Revoke');
  await window.page.locator('[role=dialog] button[type=submit]').click();
  await window.sees('Revoked');
});

test('a backup goes to the stick that was just chosen, also before that is saved', async () => {
  const stick = join(program.userData, 'stick');
  await window.open('/settings/backup');
  await window.fill('Backup folder', stick);
  await window.press('Back up now');
  await window.sees('Backup made');
  // The folder lies in the program's own data directory and holds exactly the one backup, although
  // the setting was never saved.
  expect(readdirSync(stick)).toHaveLength(1);
  // Puts the old folder back into the form, so that the unsaved choice does not linger.
  await window.press('Discard changes');
});

test('a backup is made here and online, and restoring it undoes a later change', async () => {
  await window.open('/settings/backup');
  await window.press('Send a copy now');
  await window.sees('Copy sent online');
  await window.press('Change key');
  await window.fill('Your own key (optional)', 'corner-2026');
  await window.press('Save key');
  // The key is shown in capitals and without the hyphen: corner-2026 becomes CORNER2026.
  await window.sees('CORNER2026');
  await dialogClosed();
  await window.screenshot('backups');
  expect(await accessibilityProblems(window.page)).toEqual([]);

  // This change comes after the backup, so the old name Corner Shop can return only if the restore
  // has really replaced the data.
  await window.ask('settings.update', { business_name: 'After the backup' });
  await confirmRestore('Backups on this computer');
  // The last confirmation is a window of its own and not a dialog within the page, so it is looked
  // up by its title.
  await (await program.window('Restore backup')).press('Restore and restart');
  await program.followRestart();
  // The restart ends the old window, and later steps would fail if they still held on to it.
  window = await program.window();
  await window.sees('Corner Shop');
});

test('another computer’s online backup asks for that computer’s key', async () => {
  await tillOf(office).product({ name: 'Green tea' });
  // Sent after this computer's own copy, and found at the top of the online list, where
  // confirmRestore takes it.
  await office.call('backup.cloudUpload');
  await window.signIn();
  await window.open('/settings/backup');
  await confirmRestore('Online backups');
  await window.sees('locked with the recovery key of Front till');
  await window.fill('Recovery key or backup passphrase *', 'WRONGKEY77');
  await window.press('Open and restore');
  await window.sees('None of your backups opened with that');
  await window.screenshot('backup-locked');
  await window.fill(
    'Recovery key or backup passphrase *',
    (await office.call('backup.recoveryKey')).recovery_key,
  );
  await window.press('Open and restore');
  // The right key opens the backup, but cancelling here leaves this shop's data as it was.
  await (await program.window('Restore online backup')).press('Cancel');
  await window.sees('Nothing was restored');
  await dialogClosed();
});

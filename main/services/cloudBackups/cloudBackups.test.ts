/*
 * Drives a shop's backup calls through `shop.call` against a test cloud that records the requests
 * it gets. Each test starts with a new cloud and a shop connected to it, and further tills join
 * the same cloud through `openTill`. Tests swap in a handler with `cloud.on` to play a bad server,
 * then check both the answer to the caller and what is left on disk. Most restores stop at the
 * question to the user, because `confirm` says no unless a test changes that.
 */
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';

import { openDatabase } from '../../db/driver.ts';
import { startCloud, type TestCloud } from '../../testing/cloud/index.ts';
import type { CloudHandler } from '../../testing/cloud/server.ts';
import { Refusal } from '../../testing/cloud/server.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { getSetting, setSetting } from '../settings/options.ts';
import { getSettings } from '../settings/settings.ts';

let cloud: TestCloud;
let shop: Shop;
/**
 * These two mocks are shared by the tills of a test, so call counts add up over them and have to
 * be reset before the next test.
 */
const confirm = vi.fn<() => Promise<boolean>>();
const restart = vi.fn();

async function openTill(): Promise<Shop> {
  const till = openShop();
  Object.assign(till.platform, { confirm, restart });
  await cloud.connect(till);
  // `close` gets an in-memory database to work on, so that it does not meet a handle that is
  // already closed.
  onTestFinished(() => {
    // A restore has closed the database.
    till.db = openDatabase(':memory:');
    till.close();
  });
  return till;
}

beforeEach(async () => {
  cloud = await startCloud();
  shop = await openTill();
  // With this default a restore fetches and checks the copy, asks, and then leaves the database
  // alone.
  confirm.mockReset().mockResolvedValue(false);
  restart.mockReset();
});
afterEach(() => cloud.close());

/**
 * Fetched copies carry `cloud` in their names, which tells them from local backups. A backup
 * folder that was never made counts as holding none.
 */
const fetchedCopies = ({ platform }: Shop) =>
  existsSync(platform.paths.backups)
    ? readdirSync(platform.paths.backups).filter((name) => name.includes('cloud'))
    : [];
const refusing =
  (status: number): CloudHandler =>
  () => {
    throw new Refusal(status, 'refused', `Refused with ${status}`);
  };
/**
 * The status is 200, so only the body shows that this was not the backup server.
 */
const webPage: CloudHandler = ({ response }) =>
  response.writeHead(200).end('<html>Sign in to the hotspot</html>');

test('a copy goes online encrypted, and comes back in place of the database', async () => {
  const { id, file_name } = await shop.call('backup.cloudUpload');
  expect(file_name).toMatch(/^zorvaline-manual-.+Z\.zrvlbk$/);
  const { recovery_key } = await shop.call('backup.recoveryKey');
  // The 24 allowed characters leave out pairs that are easily confused, such as 0 and O, 1 and I,
  // 5 and S, 8 and B.
  expect(recovery_key).toMatch(/^[3479ACDEFHJKLMNPQRTUVWXY]{10}$/);
  // Searches the bodies of all requests so far, the uploaded copy included, for the key in plain
  // text.
  expect(Buffer.concat(cloud.requests.map(({ body }) => body)).includes(recovery_key)).toBe(false);
  expect(await shop.call('backup.cloudList')).toMatchObject({ backups: [{ id }], last_upload: { ok: true } });
  // Makes the live database differ from the copy, so that finding `Corner Shop` later proves that
  // the copy took its place.
  await shop.call('settings.update', { business_name: 'After the copy' });

  expect(await shop.call('backup.cloudRestore', { id })).toEqual({
    restored: false,
    message: expect.stringContaining('Valid backup'),
  });
  expect(restart).not.toHaveBeenCalled();
  confirm.mockResolvedValue(true);
  expect(await shop.call('backup.cloudRestore', { id })).toMatchObject({ restored: true });
  expect(restart).toHaveBeenCalledOnce();
  // The restore closed the shop's own handle, so the file is opened again by its path.
  const restored = openDatabase(shop.db.path);
  expect(getSettings(restored).business_name).toBe('Corner Shop');
  restored.close();
  expect(readdirSync(join(shop.folder, 'transfers'))).toEqual([]);
});

test('a local backup is followed by an online copy, unless that is switched off; a failure only warns', async () => {
  const { path } = await shop.call('backup.create', {});
  // Polls because the online copy may finish only after `backup.create` has answered.
  await expect.poll(async () => (await shop.call('backup.cloudList')).last_upload?.ok).toBe(true);

  cloud.on('POST /api/backups', refusing(507));
  // Awaiting this directly also proves that it does not reject: a rejection would fail the test
  // here.
  await shop.app.cloudBackups.afterBackup(path);
  expect(shop.platform.sent.at(-1)?.payload).toMatchObject({
    title: 'Online backup copy not sent',
    body: 'Refused with 507',
  });

  await shop.call('settings.update', { backup: { cloud: false } });
  const calls = cloud.requests.length;
  await shop.app.cloudBackups.afterBackup(path);
  expect(cloud.requests).toHaveLength(calls);
});

test('another computer’s copy opens only with its key or passphrase, which only the owner may type', async () => {
  const byKey = await shop.call('backup.cloudUpload');
  const { recovery_key } = await shop.call('backup.recoveryKey');
  // From here on uploads are locked with the passphrase, while the first copy still needs the
  // recovery key.
  await shop.call('backup.setPassphrase', { passphrase: 'Blue moon' });
  const byPassphrase = await shop.call('backup.cloudUpload');

  const office = await openTill();
  await expect(
    office.call('backup.cloudRestore', { id: byKey.id, secret: 'WRONGKEY77' }),
  ).rejects.toMatchObject({
    code: 'backup_key',
    details: { devices: [{ name: 'Front till', passphrase: false }] },
  });
  // Gives every role the backup permission, so the manager is turned away by the owner-only rule
  // for typed keys and not for lack of permission.
  office.db.exec(
    `INSERT OR IGNORE INTO role_permissions (role_id, permission_code) SELECT id, 'backup.manage' FROM roles`,
  );
  await expect(
    office.call('backup.cloudRestore', { id: byKey.id, recovery_key }, { as: 'manager' }),
  ).rejects.toMatchObject({
    key: 'errors.platform.only_owner_open_copy_passphrase_recovery',
  });
  expect(confirm).not.toHaveBeenCalled();
  // Typed secrets may differ in form: the recovery key in lower case and the passphrase with
  // spaces around it both open their copies. Each one reaches the question, hence two calls.
  await office.call('backup.cloudRestore', { id: byKey.id, secret: recovery_key.toLowerCase() });
  await office.call('backup.cloudRestore', { id: byPassphrase.id, secret: ' Blue moon ' });
  expect(confirm).toHaveBeenCalledTimes(2);
});

test('only the computer that sent a copy goes on as the main till after restoring it', async () => {
  // The setting is stored in the database, so it travels inside the copy.
  setSetting(shop.db, 'lan', { mode: 'server' });
  const { id } = await shop.call('backup.cloudUpload');
  const { recovery_key } = await shop.call('backup.recoveryKey');
  confirm.mockResolvedValue(true);
  const modes: unknown[] = [];
  // The new till restores first and loses the `lan` setting; the sender restores the same copy and
  // keeps it. The expected list follows this order.
  for (const till of [await openTill(), shop]) {
    await till.call('backup.cloudRestore', { id, recovery_key });
    const restored = openDatabase(till.db.path);
    modes.push(getSetting(restored, 'lan', null));
    restored.close();
  }
  expect(modes).toEqual([null, { mode: 'server' }]);
});

test('replaced keys still open their copies, and no key reaches the audit trail', async () => {
  const { id } = await shop.call('backup.cloudUpload');
  const first = (await shop.call('backup.recoveryKey')).recovery_key;
  await expect(shop.call('backup.setRecoveryKey', { key: 'my_own_key' })).rejects.toMatchObject({
    code: 'validation',
  });
  await shop.call('backup.setRecoveryKey', { key: 'myown-key12' });
  // This is the same key as `myown-key12` once hyphen and case are dropped, so it adds nothing to
  // the history: `previous` holds just the first key.
  expect(await shop.call('backup.setRecoveryKey', { key: 'MYOWNKEY12' })).toMatchObject({
    recovery_key: 'MYOWNKEY12',
    previous: [{ key: first }],
  });
  // `restored: false` means the copy opened and the question was answered no. A copy without a
  // fitting key would reject instead.
  expect(await shop.call('backup.cloudRestore', { id })).toMatchObject({ restored: false });
  expect(JSON.stringify(shop.db.prepare('SELECT * FROM audit_logs').all())).not.toMatch(
    new RegExp(`${first}|myown`, 'i'),
  );
});

test('a key file that cannot be read is kept when a new key is made', async () => {
  writeFileSync(join(shop.folder, 'backup-key.dat'), 'sealed under a locked keyring');
  const { recovery_key } = await shop.call('backup.recoveryKey');
  // Asking again gives the same key, so the new one was saved and is not made afresh on each call.
  expect(await shop.call('backup.recoveryKey')).toMatchObject({ recovery_key });
  const aside = readdirSync(shop.folder).find((name) => name.includes('unreadable'))!;
  expect(readFileSync(join(shop.folder, aside), 'utf8')).toBe('sealed under a locked keyring');
});

test('a bad download is refused in words, before anybody is asked and without leaving a file', async () => {
  const { id } = await shop.call('backup.cloudUpload');
  const { bytes, sha256 } = cloud.backups.copies[0]!;
  const sending =
    (body: Uint8Array, headers = {}): CloudHandler =>
    ({ response }) =>
      response.writeHead(200, headers).end(body);
  // The first body is ten bytes short of its checksum. The second has one bit flipped and no
  // checksum header, so it fails only at decryption. The third loses its connection after 999
  // bytes.
  const cases: [CloudHandler, string][] = [
    [sending(bytes.subarray(0, -10), { 'x-backup-sha256': sha256 }), 'The copy did not arrive whole'],
    [sending(bytes.with(999, bytes[999]! ^ 1)), 'None of the backups opened'],
    [
      ({ response }) => response.writeHead(200).write(bytes.subarray(0, 999), () => response.destroy()),
      'Could not reach the server',
    ],
    [webPage, 'not a Zorvaline online backup'],
    [refusing(401), 'Refused with 401'],
    [refusing(500), 'Refused with 500'],
  ];
  for (const [handler, words] of cases) {
    cloud.on('GET /api/backups/:id', handler);
    await expect(shop.call('backup.cloudRestore', { id })).rejects.toThrow(words);
  }

  cloud.on('GET /api/backups/:id', sending(bytes));
  // The handler answers any id with the good copy. Stripped of dots and slashes, this id becomes
  // `elsewhere`, so the file stays in the backup folder.
  await shop.call('backup.cloudRestore', { id: '../../elsewhere' });
  // One question and one file in total show that the six bad downloads neither asked nor left
  // anything.
  expect(confirm).toHaveBeenCalledOnce();
  expect(fetchedCopies(shop)).toEqual([expect.stringMatching(/^zorvaline-cloud-elsewhere-/)]);
});

test('a copy that opens but holds no database is deleted again', async () => {
  const file = join(dirname(shop.db.path), 'broken.sqlite');
  // `upload` encrypts whatever file it is given, so the fault shows only after the copy has been
  // fetched and decrypted.
  writeFileSync(file, 'no database'.repeat(100));
  const { id } = await shop.app.cloudBackups.upload(file);
  await expect(shop.call('backup.cloudRestore', { id })).rejects.toMatchObject({ code: 'backup_damaged' });
  expect(fetchedCopies(shop)).toEqual([]);
});

test.each<[string, CloudHandler]>([
  ['a refusal', refusing(401)],
  ['a web page', webPage],
  ['an empty answer', () => ({})],
])('%s from the server is a failed upload and a failed list', async (_, handler) => {
  // One pattern covers upload and list, so both calls get the same bad answer.
  cloud.on('(GET|POST) /api/backups', handler);
  // Turns the expected rejection into a value, and fails the test if the upload goes through.
  const { message } = await shop.call('backup.cloudUpload').then(
    () => expect.unreachable(),
    (error) => error,
  );
  expect(await shop.call('backup.cloudList')).toMatchObject({
    backups: [],
    error: message,
    last_upload: { ok: false, message },
  });
  // The local backup made for the upload stays, although sending it failed.
  expect(await shop.call('backup.list')).toMatchObject([{ exists: true }]);
});

test('without a place online the status says why, and nobody is called', async () => {
  await shop.call('platform.saveChoice', { mode: 'own', backups: 'own' });
  const calls = cloud.requests.length;
  const reason = 'Your business keeps its backups in its own folder only.';
  await expect(shop.call('backup.cloudUpload')).rejects.toThrow(reason);
  // `last_upload` stays null because an upload refused for lack of a place is not recorded as a
  // failed one.
  expect(await shop.call('backup.cloudList')).toMatchObject({ allowed: false, reason, last_upload: null });
  expect(cloud.requests).toHaveLength(calls);
});

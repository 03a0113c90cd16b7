/*
 * Runs a new computer's two ways into an existing business, joining with a password and restoring
 * with a key, against a test cloud and a till that already trades. The tests call the new
 * computer's channels, let the till answer or upload in between, and then read the database file
 * on disk to see whose data it holds. The cloud, the till and the new installation are made afresh
 * for each test, while the restart mock is shared and has to be reset.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { openDatabase } from '../../db/driver.ts';
import { sendFile } from '../../testing/cloud/backups.ts';
import { startCloud, type TestCloud } from '../../testing/cloud/index.ts';
import { openNewInstallation, setUpAnswers } from '../../testing/newInstallation.ts';
import { openShop, SHOP_PASSWORD, type Shop } from '../../testing/shop.ts';
import { tillOf } from '../../testing/till.ts';
import { setSetting } from '../settings/options.ts';
import { BusinessJoin } from './join/businessJoin.ts';
import { answerJoinRequests } from './join/responder.ts';

let cloud: TestCloud;
let till: Shop;
let fresh: ReturnType<typeof openNewInstallation>;
const restart = vi.fn();

// The till must be connected and have its product, settings and rows before a test asks for a
// copy, because the copy is what carries them over.
beforeEach(async () => {
  cloud = await startCloud();
  till = openShop({ modules: ['sync'] });
  await cloud.connect(till);
  cloud.join.learnPeople(till);
  await tillOf(till).product({ name: 'Green tea' });
  setSetting(till.db, 'lan', { mode: 'server' });
  // These rows and the `lan` setting belong to this till alone. `held()` counts them as
  // `of_the_sender`, so a 0 there shows that they stayed behind.
  till.db.exec(`INSERT INTO sync_state (key, value) VALUES ('pull_cursor', '7');
    INSERT INTO lan_devices (device_id, name, key_protected, paired_at) VALUES ('d', 'Bar', x'00', '2026-01-01')`);
  fresh = openNewInstallation();
  // The mock keeps the test process running and counts restarts. Without the reset, calls from an
  // earlier test would count too.
  Object.assign(fresh.platform, { restart: restart.mockReset() });
  // Only the service address is known at first; the join test expects the token to arrive with the
  // business.
  fresh.app.cloud.saveAccount({ service_url: cloud.url });
});
afterEach(async () => {
  await cloud.close();
  till.close();
  // A restore has closed its database.
  vi.spyOn(fresh.db, 'close').mockImplementation(() => {});
  fresh.close();
});

/**
 * The code is typed with a dash, and the account later holds it as `123456`.
 */
const ask = (username = 'owner', password = SHOP_PASSWORD) =>
  fresh.call('license.joinBusiness', { org_code: '123-456', username, password });
const status = () => fresh.call('onboarding.joinStatus');

/** What the new computer's database file holds now. */
function held() {
  // A connection of its own is opened on the path, since a restore closes `fresh.db` and may have
  // put another file there. `products` is null when the table is empty, which is how the tests
  // recognise the computer's own database.
  const db = openDatabase(fresh.db.path);
  const row = db
    .prepare(
      `SELECT (SELECT group_concat(name) FROM products) AS products, EXISTS (SELECT 1 FROM sync_queue) AS unsent,
         (SELECT COUNT(*) FROM sync_state WHERE key IN ('pull_cursor', 'device.self')) + (SELECT COUNT(*) FROM lan_devices)
           + (SELECT COUNT(*) FROM settings WHERE key = 'lan') AS of_the_sender`,
    )
    .get();
  db.close();
  return row;
}

test('a new computer joins: it starts once on the till’s database, without what was the till’s alone', async () => {
  await expect(ask('owner', 'wrong')).rejects.toThrow('not right');
  expect(await status()).toEqual({ state: 'none' });
  await ask();
  // A second `BusinessJoin` finds the request as well, so it can't live only in the object that
  // made it.
  expect(await new BusinessJoin(fresh.app).status()).toMatchObject({
    state: 'waiting',
    user_name: 'Ada Owner',
  });
  // The two answers run one after the other: the first serves the request, and the second finds
  // nothing left to do.
  expect([await answerJoinRequests(till.app), await answerJoinRequests(till.app)]).toEqual([1, 0]);

  // Two polls at the same moment both report `ready`, yet the program may restart only once.
  expect(await Promise.all([status(), status()])).toMatchObject([{ state: 'ready' }, { state: 'ready' }]);
  expect(restart).toHaveBeenCalledOnce();
  expect(held()).toEqual({ products: 'Green tea', unsent: 0, of_the_sender: 0 });
  expect(fresh.app.cloud.account()).toMatchObject({ token: expect.any(String), org_code: '123456' });
  expect(existsSync(join(fresh.platform.paths.userData, 'join.dat'))).toBe(false);
});

test.each([
  ['cashier', '', 'Only an owner or administrator of Corner Shop'],
  ['owner', 'UPDATE users SET is_active = 0', 'switched off at Corner Shop'],
  ['owner', `UPDATE users SET deleted_at = '2026-01-01'`, 'does not know that person'],
])('the till refuses the %s (%s)', async (username, change, words) => {
  // The empty text of the first row changes nothing, so there the cashier's role alone causes the
  // refusal.
  till.db.exec(change);
  await ask(username);
  expect(await answerJoinRequests(till.app)).toBe(0);
  expect(await status()).toMatchObject({ state: 'refused', message: expect.stringContaining(words) });
  // A refusal is told once and then forgotten, and no copy is waiting in the cloud for it.
  expect([await status(), cloud.join.asks[0]?.copy]).toEqual([{ state: 'none' }, undefined]);
});

test('a damaged copy is fetched again; a request outlasts being offline, and expires when it is gone', async () => {
  await ask();
  await answerJoinRequests(till.app);
  const { copy } = cloud.join.asks[0]!;
  // One missing byte is enough to make the copy damaged. The second identical error shows that the
  // request was kept and the download tried again.
  copy!.bytes = copy!.bytes.subarray(0, -1);
  await expect(status()).rejects.toMatchObject({ code: 'backup_damaged' });
  await expect(status()).rejects.toMatchObject({ code: 'backup_damaged' });
  // The cloud forgets the request while the computer still remembers it, which reads as `expired`
  // and leaves room to ask again.
  cloud.join.asks.length = 0;
  expect(await status()).toMatchObject({ state: 'expired' });
  await ask();
  await cloud.close();
  expect(await status()).toMatchObject({ state: 'waiting', offline: true });
  expect(restart).not.toHaveBeenCalled();
});

test.each([
  ['cancelling', () => fresh.call('onboarding.joinCancel')],
  ['finishing the wizard', () => fresh.setUp(setUpAnswers)],
])('%s during the download keeps the computer’s own database', async (_, meanwhile) => {
  await ask();
  await answerJoinRequests(till.app);
  const { copy } = cloud.join.asks[0]!;
  // The handler runs `meanwhile` after the download has begun and before any bytes are sent, so
  // the join must look at its own state again once the file has arrived.
  cloud.on('POST /api/join/file', (request) => meanwhile().then(() => sendFile(request, copy!)), {
    public: true,
  });
  expect(await status()).toEqual({ state: 'none' });
  expect(held()).toMatchObject({ products: null });
  expect(restart).not.toHaveBeenCalled();
});

test('a business is brought in from the newest copy that the key opens, with its unsent changes', async () => {
  await cloud.connect(fresh);
  const bringIn = (secret: string) => fresh.call('onboarding.restoreCloudBackup', { secret });
  await expect(bringIn('WRONGKEY77')).rejects.toMatchObject({ code: 'cloud_backup_none' });
  // The first copy is locked with the key read here and the second with its replacement, so the
  // older key has to get past a copy that it can't open.
  await till.call('backup.cloudUpload');
  const { recovery_key } = await till.call('backup.recoveryKey');
  await till.call('backup.setRecoveryKey', {});
  await till.call('backup.cloudUpload');
  // Another device id together with this computer's own name is what makes a copy count as
  // `reinstalled`.
  Object.assign(cloud.backups.copies[1]!.record, {
    device_id: 'earlier',
    device_name: fresh.platform.deviceName(),
  });

  await expect(bringIn('WRONGKEY77')).rejects.toMatchObject({
    details: { devices: [{ name: 'Front till', reinstalled: false }, { reinstalled: true }] },
  });
  expect(await bringIn(recovery_key)).toMatchObject({ restored: true });
  // Unlike a join, which ends with `unsent: 0`, a restore keeps the change that the till had not
  // sent yet.
  expect(held()).toEqual({ products: 'Green tea', unsent: 1, of_the_sender: 0 });
  expect(restart).toHaveBeenCalledOnce();
});

test('nobody can replace a business through the public channels, even one set up during the download', async () => {
  await cloud.connect(fresh);
  await till.call('backup.cloudUpload');
  const { recovery_key: secret } = await till.call('backup.recoveryKey');
  // Setup finishes while the copy is on its way, so a check made only before the download would
  // let the new business be overwritten.
  cloud.on('GET /api/backups/:id', (request) =>
    fresh.setUp(setUpAnswers).then(() => sendFile(request, cloud.backups.copies[0]!)),
  );
  const refused = { code: 'already_onboarded' };
  await expect(fresh.call('onboarding.restoreCloudBackup', { secret })).rejects.toMatchObject(refused);
  await expect(fresh.call('onboarding.cloudBackups')).rejects.toMatchObject(refused);
  await expect(ask()).rejects.toMatchObject(refused);
  expect(held()).toMatchObject({ products: null });
  expect(restart).not.toHaveBeenCalled();
});

/*
 * Checks that what is settled for a computer follows it to a new device id, once after a rename
 * and once after a restore onto another computer. Each test sets up work under the old id, changes
 * what the platform answers, then opens the database and looks for the work under the new id. The
 * id has to change before that opening, because the expectations rest on what happens during it.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { isMadeHere } from '../db/madeHere.ts';
import { claimAutomaticChannels } from '../services/messages/automaticSender.ts';
import { listPrinters } from '../services/printing/printers.ts';
import { getSetting, setBusinessSetting } from '../services/settings/options.ts';
import { computerBranch, tellComputerBranch } from '../services/users/computerBranch.ts';
import { addRow } from '../testing/addRow.ts';
import { openNewInstallation } from '../testing/newInstallation.ts';
import { openShop, type Shop } from '../testing/shop.ts';
import { tillOf } from '../testing/till.ts';
import { openAppDatabase } from './openAppDatabase.ts';

let shop: Shop;
beforeEach(() => {
  shop = openShop();
});
afterEach(() => shop.close());

it('a computer with a new name keeps its printer, online store, reminders, brief, shift and backups', async () => {
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  await shop.call('settings.savePrinter', { name: 'Counter', kind: 'receipt', connection: 'usb' });
  // Read now, because the platform answers with the new id after the change below.
  const before = shop.platform.deviceId();
  addRow(shop.db, 'woo_connections', { device_id: before });
  // Belongs to another computer and must come through untouched, which shows that only rows with
  // the old id are changed.
  addRow(shop.db, 'woo_connections', { device_id: 'another till' });
  claimAutomaticChannels(shop.ctx(), ['email']);
  setBusinessSetting(shop.ctx(), 'messages.computers', { [before]: { channels: ['email'] } });
  // `json(...)` stores an object instead of a text, so that `$.ai.brief.device_id` can be read
  // back below.
  shop.db.exec(
    `UPDATE settings SET value = json_set(value, '$.ai.brief', json('{"device_id":"${before}"}')) WHERE key = 'app'`,
  );
  const { path } = await shop.call('backup.create', {});

  shop.db.close();
  // Replaced on the same platform object, so whatever asks it from here on gets the new name and
  // id.
  Object.assign(shop.platform, { deviceId: () => 'renamed', deviceName: () => 'Front desk' });
  shop.db = (await openAppDatabase()).db;
  expect(listPrinters(shop.ctx()).find(({ name }) => name === 'Counter')).toMatchObject({
    reachable: true,
    device_name: 'Front desk',
  });
  const stores = shop.db.prepare('SELECT device_id FROM woo_connections ORDER BY id').all();
  expect(stores).toEqual([{ device_id: 'renamed' }, { device_id: 'another till' }]);
  // The claim made above under the old id must not stand in the way of the new one.
  expect(claimAutomaticChannels(shop.ctx(), ['email'])).toEqual(['email']);
  expect(getSetting(shop.db, 'messages.computers', {})).toEqual({ renamed: { channels: ['email'] } });
  expect(till.value(`SELECT value ->> '$.ai.brief.device_id' FROM settings WHERE key = 'app'`)).toBe(
    'renamed',
  );
  expect((await shop.call('cash.currentShift')).shift).toMatchObject({ status: 'open' });
  // What it put on record under its old name is still its own to put right.
  expect(isMadeHere(shop.ctx(), before)).toBe(true);
  expect(await shop.call('backup.list')).toMatchObject([{ path, device_id: 'renamed' }]);
});

it('a computer that takes the place of a lost one has its printer, online store, reminders, brief and branch', async () => {
  await shop.call('settings.savePrinter', { name: 'Counter', kind: 'receipt', connection: 'usb' });
  const lost = shop.platform.deviceId();
  addRow(shop.db, 'woo_connections', { device_id: lost });
  claimAutomaticChannels(shop.ctx(), ['email']);
  tellComputerBranch(shop.ctx(), shop.branchId);
  // Made last, since only what is in the database by now can reach the other installation.
  const { path } = await shop.call('backup.create', {});
  const fresh = openNewInstallation();
  // Stands in for the person: picks the backup, agrees, and lets the restart do nothing, so that
  // the test can open the database itself.
  const answers = { chooseFile: async () => path, confirm: async () => true, restart: () => {} };
  Object.assign(fresh.platform, answers, { deviceId: () => 'new', deviceName: () => 'New till' });
  await fresh.call('onboarding.chooseBackup');
  await fresh.call('onboarding.restoreBackup', { source: 'chosen' });

  const { db } = await openAppDatabase();
  // Only the database and the id are replaced, so the checks read the restored data as the new
  // computer.
  const ctx = { ...shop.ctx(), db, deviceId: 'new' };
  expect(listPrinters(ctx).find(({ name }) => name === 'Counter')).toMatchObject({
    reachable: true,
    device_name: 'New till',
  });
  // A single row shows that the connection was taken over, not copied.
  expect(db.prepare('SELECT device_id FROM woo_connections').all()).toEqual([{ device_id: 'new' }]);
  expect(claimAutomaticChannels(ctx, ['email'])).toEqual(['email']);
  expect(computerBranch(ctx)).toBe(shop.branchId);
  db.close();
});

import { renameSync, rmSync } from 'node:fs';
import { join } from 'node:path';

import { openAppDatabase } from '../host/openAppDatabase.ts';
import { type ConfirmRequest, setPlatform } from '../platform/platform.ts';
import { openSealing } from '../platform/sealing.ts';
import type { Shop } from './shop.ts';

/**
 * The shop's computer is gone with all that it knew. A new one is set up from `backup`, and `shop` is that one from then on.
 * The answer finds the lost one again: it works as if nothing had happened, and `shop` is that one.
 */
export async function replaceComputer(
  shop: Shop,
  backup: string,
  { id = 'new', isComplete = false } = {},
): Promise<() => Promise<void>> {
  const { platform } = shop;
  const { database, userData } = platform.paths;
  const lost = { ...platform };
  shop.db.close();
  const kept = join(userData, `lost before ${id}.sqlite`);
  renameSync(database, kept);
  for (const end of ['-wal', '-shm']) rmSync(`${database}${end}`, { force: true });
  const open = async () => {
    setPlatform(platform);
    shop.db = (await openAppDatabase()).db;
  };
  Object.assign(platform, openSealing(join(userData, id)), {
    deviceId: () => id,
    chooseFile: async () => backup,
    confirm: async ({ cancelLabel }: ConfirmRequest) => !cancelLabel || isComplete,
    restart: () => {},
  });
  await open();
  await shop.call('onboarding.chooseBackup', undefined, { as: null });
  await shop.call('onboarding.restoreBackup', { source: 'chosen' }, { as: null });
  await open();
  shop.app.restores.setClosing(false);
  return async () => {
    shop.db.close();
    for (const end of ['-wal', '-shm']) rmSync(`${database}${end}`, { force: true });
    renameSync(kept, database);
    const { protect, unprotect, deviceId } = lost;
    Object.assign(platform, { protect, unprotect, deviceId });
    await open();
  };
}

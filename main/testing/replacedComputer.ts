import { rmSync } from 'node:fs';
import { join } from 'node:path';

import { openAppDatabase } from '../host/openAppDatabase.ts';
import { setPlatform } from '../platform/platform.ts';
import { openSealing } from '../platform/sealing.ts';
import type { Shop } from './shop.ts';

/** The shop's computer is gone with all that it knew. A new one is set up from `backup`, and `shop` is that one from then on. */
export async function replaceComputer(shop: Shop, backup: string, id = 'new'): Promise<void> {
  const { platform } = shop;
  const { database, userData } = platform.paths;
  shop.db.close();
  for (const end of ['', '-wal', '-shm']) rmSync(`${database}${end}`, { force: true });
  Object.assign(platform, openSealing(join(userData, id)), {
    deviceId: () => id,
    chooseFile: async () => backup,
    confirm: async () => true,
    restart: () => {},
  });
  const start = async () => {
    setPlatform(platform);
    shop.db = (await openAppDatabase()).db;
  };
  await start();
  await shop.call('onboarding.chooseBackup', undefined, { as: null });
  await shop.call('onboarding.restoreBackup', { source: 'chosen' }, { as: null });
  await start();
  shop.app.restores.setClosing(false);
}

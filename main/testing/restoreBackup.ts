import { openAppDatabase } from '../host/openAppDatabase.ts';
import { setPlatform } from '../platform/platform.ts';
import { createSyncEngine } from '../services/sync/host.ts';
import type { Shop } from './shop.ts';

/** Restores a backup as the owner, and starts the program again on it. Answers where the database of then is kept. */
export async function restoreBackup(shop: Shop, path: string): Promise<string> {
  Object.assign(shop.platform, { confirm: async () => true, restart: () => {} });
  const { previous } = (await shop.call('backup.restore', { path })) as { previous: string };
  setPlatform(shop.platform);
  shop.db = (await openAppDatabase()).db;
  shop.app.restores.setClosing(false);
  shop.app.sync = createSyncEngine(shop.app);
  return previous;
}

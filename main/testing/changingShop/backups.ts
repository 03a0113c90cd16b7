import { openAppDatabase } from '../../host/openAppDatabase.ts';
import { setPlatform } from '../../platform/platform.ts';
import type { ChangingShop } from '../changingShop.ts';
import { withdrawOrders } from './buying.ts';

export async function backUp(trading: ChangingShop) {
  const { path } = await trading.call('owner', 'backup.create', {});
  trading.backups.push({ path, books: structuredClone(trading.books) });
}

export async function restore(trading: ChangingShop) {
  const backup = trading.any(trading.backups);
  if (!backup) return;
  const { shop } = trading;
  Object.assign(shop.platform, { confirm: async () => true, restart: () => {} });
  await trading.call('owner', 'backup.restore', { path: backup.path });
  setPlatform(shop.platform);
  shop.db = (await openAppDatabase()).db;
  shop.app.restores.setClosing(false);
  trading.books = structuredClone(backup.books);
  withdrawOrders(trading);
  trading.readModules();
  // Whoever is newer than the copy may have another id in it.
  for (const person of trading.people)
    person.id = trading.till.value('SELECT id FROM users WHERE username = ?', person.username);
}

/*
 * Pairs each backup of the shop with a copy of the model, so both go back to the same moment.
 */
import type { ChangingShop } from '../changingShop.ts';
import { restoreBackup } from '../restoreBackup.ts';
import { withdrawOrders } from './buying.ts';

export async function backUp(trading: ChangingShop) {
  const { path } = await trading.call('owner', 'backup.create', {});
  trading.backups.push({ path, books: structuredClone(trading.books) });
}

export async function restore(trading: ChangingShop) {
  const backup = trading.any(trading.backups);
  if (!backup) return;
  await restoreBackup(trading.shop, backup.path);
  // Cloned again, so later steps cannot alter the stored copy and it can be restored repeatedly.
  trading.books = structuredClone(backup.books);
  // Follows the books, whose orders it changes.
  withdrawOrders(trading);
  trading.readModules();
  // Whoever is newer than the copy may have another id in it.
  for (const person of trading.people)
    person.id = trading.till.value('SELECT id FROM users WHERE username = ?', person.username);
}

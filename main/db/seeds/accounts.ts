/*
 * Seeds the standard ledger accounts one by one, skipping each code that the table already holds,
 * so running it again adds no duplicates.
 */
import { SYSTEM_ACCOUNTS } from '../../../shared/ledger/accounts.ts';
import type { NodeSqliteDriver } from '../driver.ts';
import { freeUuid, naturalUuid } from '../identities.ts';
import { now } from '../time.ts';

/** Adds the standard accounts whose codes nobody has taken. */
export function seedAccounts(db: NodeSqliteDriver): void {
  const moment = now();
  const taken = db.prepare('SELECT 1 FROM accounts WHERE code = ?');
  const insert = db.prepare(`
    INSERT INTO accounts (code, name, type, is_system, uuid, created_at, updated_at) VALUES (?, ?, ?, 1, ?, ?, ?)`);
  for (const { code, name, type } of SYSTEM_ACCOUNTS) {
    // A row with this code counts whatever its name or type, so an account the business made
    // itself is left alone.
    if (taken.get(code)) continue;
    const uuid = freeUuid(db, 'accounts', naturalUuid('accounts', { code }));
    insert.run(code, name, type, uuid, moment, moment);
  }
}

import type { IntegrityResult, NodeSqliteDriver } from '../../db/driver.ts';
import { now } from '../../db/time.ts';
import { getSetting, setSetting } from '../settings/options.ts';

const KEY = 'integrity_check';

/** The last full check of the books and when it ended. */
export type StoredCheck = IntegrityResult & { at: string };

export function lastIntegrityCheck(db: NodeSqliteDriver): StoredCheck | null {
  const stored = getSetting<Partial<StoredCheck> | null>(db, KEY, null);
  return typeof stored?.ok === 'boolean' && typeof stored.at === 'string'
    ? { ok: stored.ok, message: String(stored.message), at: stored.at }
    : null;
}

export function storeIntegrityCheck(db: NodeSqliteDriver, { ok, message }: IntegrityResult): void {
  setSetting(db, KEY, { ok, message, at: now() });
}

/** Links to missing records are a problem too, but no damage. */
export function isKnownDamaged(db: NodeSqliteDriver): boolean {
  const last = lastIntegrityCheck(db);
  return last?.ok === false && !last.message.endsWith('foreign key violations');
}

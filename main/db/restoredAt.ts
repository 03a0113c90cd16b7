import type { NodeSqliteDriver } from './driver.ts';

/** In `sync_state`. */
export const RESTORED_AT = 'restored_at';

/** When this database last took the place of another one, in which an id may have meant something else. */
export function restoredAt(db: NodeSqliteDriver): string | null {
  const stored = db.prepare<{ value: string }>('SELECT value FROM sync_state WHERE key = ?').get(RESTORED_AT);
  return stored?.value ?? null;
}

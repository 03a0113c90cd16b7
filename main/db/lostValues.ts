import type { NodeSqliteDriver } from './driver.ts';

/**
 * Two computers may give one number to different records. When they meet, one of them gets another number, at first on
 * this computer alone: the record that keeps the number may be about to change it. `sync_state` notes what the other
 * had, until that is sent or has its number back.
 */

/** Begins the key of each note. */
export const LOST_VALUES = 'lost_values:';

export const lostValuesKey = (table: string, uuid: string) => `${LOST_VALUES}${table}:${uuid}`;

/** A record that is sent keeps what it has now. */
export function forgetLostValues(db: NodeSqliteDriver, table: string, uuid: string): void {
  const anyLost = db.remember(
    'lost values',
    () =>
      // The semicolon follows the colon.
      db
        .prepare('SELECT 1 FROM sync_state WHERE key > ? AND key < ? LIMIT 1')
        .get(LOST_VALUES, LOST_VALUES.replace(':', ';')) !== undefined,
  );
  if (anyLost) db.prepare('DELETE FROM sync_state WHERE key = ?').run(lostValuesKey(table, uuid));
}

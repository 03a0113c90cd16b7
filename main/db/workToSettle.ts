import type { NodeSqliteDriver } from './driver.ts';

/** In `sync_state`: work whose sales, returns or deposits have arrived, or that passed to another sale, by uuid. */
export const WORK_TO_SETTLE = 'arrived_work:';

/** The next sync settles what two computers did to this work. */
export function noteWorkToSettle(db: NodeSqliteDriver, uuid: string): void {
  db.prepare('INSERT OR IGNORE INTO sync_state (key) VALUES (?)').run(WORK_TO_SETTLE + uuid);
}

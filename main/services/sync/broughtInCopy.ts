import type { NodeSqliteDriver } from '../../db/driver.ts';
import { BLOCKED_PULL, CATCHUP_CURSOR, CATCHUP_ENTITIES, deleteState, PULL_CURSOR } from './state.ts';

/**
 * Removes from a copy of another computer's database what that computer knew about sync, so that this one reads the
 * business's changes from the beginning. `keepUnsent` is for an online backup: its computer may be lost, and its
 * unsent changes with it.
 */
export function forgetSenderSyncState(db: NodeSqliteDriver, { keepUnsent }: { keepUnsent: boolean }): void {
  db.transaction(() => {
    db.exec(keepUnsent ? `DELETE FROM sync_queue WHERE status = 'synced'` : 'DELETE FROM sync_queue');
    // With "device.self", the first start would take over the open shifts of the computer that sent the copy.
    const device = ['device.self', 'device.former'];
    for (const key of [PULL_CURSOR, CATCHUP_ENTITIES, CATCHUP_CURSOR, BLOCKED_PULL, ...device])
      deleteState(db, key);
  });
}

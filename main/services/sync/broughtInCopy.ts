import type { NodeSqliteDriver } from '../../db/driver.ts';
import { addIds, readIds, TAKES_PLACE_OF } from '../../db/madeHere.ts';
import { HAS_READ_ALL } from '../inventory/valueApart.ts';
import { BLOCKED_PULL, deleteState, MORE_FOLLOWS, PULL_CURSOR, readState, writeState } from './state.ts';

/**
 * Removes from a copy of another computer's database what that computer knew about sync, so that this one reads the
 * business's changes from the beginning. `keepUnsent` is for an online backup: its computer may be lost, and its
 * unsent changes with it.
 */
export function forgetSenderSyncState(db: NodeSqliteDriver, { keepUnsent }: { keepUnsent: boolean }): void {
  db.transaction(() => {
    if (keepUnsent && readState(db, PULL_CURSOR) === null) freeOpenShifts(db);
    db.exec(keepUnsent ? `DELETE FROM sync_queue WHERE status = 'synced'` : 'DELETE FROM sync_queue');
    const lost = [readState(db, 'device.self'), ...readIds(db, 'device.former')].filter((id) => id !== null);
    if (keepUnsent) {
      addIds(db, 'device.replaced', lost);
      if (lost[0]) writeState(db, TAKES_PLACE_OF, lost[0]);
    } else deleteState(db, 'device.replaced');
    // With "device.self", the first start would take over the open shifts of the computer that sent the copy.
    const device = ['device.self', 'device.former'];
    // What it had yet to read again stays: records that are here already are passed over otherwise.
    for (const key of [PULL_CURSOR, MORE_FOLLOWS, BLOCKED_PULL, ...device]) deleteState(db, key);
    writeState(db, HAS_READ_ALL, '');
  });
}

/** A business that never synced has only this computer now, and nobody could close them on the one that is lost. */
function freeOpenShifts(db: NodeSqliteDriver): void {
  // A copy from an early version doesn't say where its shifts were opened.
  if (db.prepare(`SELECT 1 FROM pragma_table_info('cash_shifts') WHERE name = 'device_id'`).get())
    db.exec(`UPDATE cash_shifts SET device_id = NULL WHERE status = 'open'`);
}

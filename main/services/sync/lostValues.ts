import type { ServiceContext } from '../../context.ts';
import { LOST_VALUES } from '../../db/lostValues.ts';
import { isMadeHere } from '../../db/madeHere.ts';
import { enqueueRow } from '../../db/outbox.ts';
import type { TableName } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { yieldToTill } from '../../platform/checkpoints.ts';
import { isBeingWorkedOn } from './arrival/adjustments.ts';
import { noteLostValues, rename, settleClashes } from './arrival/clashes.ts';
import { updateArrived } from './arrival/shapes.ts';
import type { Pass } from './pass.ts';
import { dealWithFirst, SLICE } from './slices.ts';
import { type StateEntry, stateEntries } from './state.ts';

/**
 * Decides again, once everything has arrived, about the records that have lost a number to another: it may have been
 * taken by a copy of that record which has since been replaced.
 */
export async function settleLostValues({ ctx, write }: Pass): Promise<void> {
  let isSettled = false;
  while (!isSettled) {
    isSettled = true;
    let after = LOST_VALUES;
    for (;;) {
      // The notes are read after this turn, in which the till may send one of the records as it is.
      await yieldToTill(ctx);
      const entries = stateEntries(ctx.db, LOST_VALUES, SLICE, after);
      if (entries.length === 0) break;
      const settled = write((changed) =>
        dealWithFirst(entries, (entry) => {
          // What one record gets back, another may lose.
          if (settle(ctx, entry, changed)) isSettled = false;
        }),
      );
      after = entries[settled - 1]!.key;
    }
  }
}

/** Returns whether the record got something back. */
function settle(ctx: ServiceContext, { key, value }: StateEntry, changed: Set<string>): boolean {
  const { db } = ctx;
  const [table, ...rest] = key.slice(LOST_VALUES.length).split(':') as [TableName, ...string[]];
  const uuid = rest.join(':');
  const row = db.prepare(`SELECT * FROM ${table} WHERE uuid = ?`).get(uuid);
  if (!row) {
    noteLostValues(db, table, uuid, {});
    return false;
  }
  const id = Number(row.id);
  const had = JSON.parse(value!);
  const wanted = { ...row, ...had };
  const { lost } = settleClashes(ctx, table, wanted, row, { moreComes: false });
  const regained = Object.keys(had).filter((column) => !(column in lost));
  for (const column of regained) rename(db, table, id, { column, from: row[column]!, to: wanted[column] });
  if (regained.length > 0) {
    noteLostValues(db, table, uuid, lost);
    changed.add(table);
  }
  // The whole record is sent, so only the device that made it sends it: our copy may be behind.
  const sends = !row.device_id || isMadeHere(ctx, String(row.device_id));
  if (Object.keys(lost).length > 0 && sends && !isBeingWorkedOn(db, table, id)) {
    // Stamped with the present time, it would undo a refund that another till has made and not sent yet. This way it
    // replaces only the state that it was made from.
    const editedAt = Date.parse(String(row.updated_at));
    const updated_at = Number.isNaN(editedAt) ? now() : new Date(editedAt + 1).toISOString();
    updateArrived(db, table, id, { updated_at, sync_status: 'pending' });
    enqueueRow(ctx, table, id);
  }
  return regained.length > 0;
}

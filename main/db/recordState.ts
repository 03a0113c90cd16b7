import type { SqlRow } from './driver.ts';
import { type RecordState, SYNCED_COLUMNS, WHEN_SET } from './syncedColumns.ts';

/**
 * `state_rank` says how far a record has come: the place of its state among those that end something, and a hundred for
 * each time that it was opened again. Of two copies of a record, the state of the one with the higher rank came last,
 * whichever was edited later.
 */

const OPENED_AGAIN = 100;

/** The rank of a row whose state may have changed since its stored rank was written. */
export function rankOf({ column, ends }: RecordState, row: Readonly<Record<string, unknown>>): number {
  const value = row[column];
  const place =
    ends === WHEN_SET ? Number(Boolean(value)) : ends.findIndex((group) => group.includes(String(value))) + 1;
  const stored = Number(row.state_rank) || 0;
  const before = stored % OPENED_AGAIN;
  return stored - before + place + (place < before ? OPENED_AGAIN : 0);
}

/** Whether a copy's state came after that of the row that is here. */
export function isFurther(table: string, copy: Readonly<Record<string, unknown>>, row: SqlRow): boolean {
  const state = SYNCED_COLUMNS[table]?.state;
  return state !== undefined && rankOf(state, copy) > rankOf(state, row);
}

/** Brings the stored rank of a row up to date. Returns whether it changed. */
export function updateRank(table: string, row: SqlRow): boolean {
  const state = SYNCED_COLUMNS[table]?.state;
  const rank = state && rankOf(state, row);
  if (rank === undefined || rank === row.state_rank) return false;
  row.state_rank = rank;
  return true;
}

/**
 * Takes out of an arriving row what must not replace the row that is here: its state when ours came later, and
 * everything but a later state when the rest was edited `earlier`. Returns whether the result differs from the later of
 * the two copies, so that the other computers need it.
 */
export function mergeState(table: string, local: SqlRow, arriving: SqlRow, earlier: boolean): boolean {
  const state = SYNCED_COLUMNS[table]?.state;
  const columns = new Set(state && [state.column, 'state_rank', ...(state.with?.split(' ') ?? [])]);
  const ahead = state ? rankOf(state, local) - rankOf(state, arriving) : 0;
  for (const column of Object.keys(arriving)) {
    if (columns.has(column) ? ahead > 0 || (earlier && ahead === 0) : earlier) delete arriving[column];
  }
  return earlier ? ahead < 0 : ahead > 0;
}

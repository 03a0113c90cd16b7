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

/** SQL for the rank of a row that was never opened again. */
export function firstRank({ column, ends }: RecordState): string {
  if (ends === WHEN_SET) return `(COALESCE(${column}, '') NOT IN ('', 0))`;
  const places = ends.map((group, index) => `WHEN ${column} IN ('${group.join(`', '`)}') THEN ${index + 1}`);
  return `(CASE ${places.join(' ')} ELSE 0 END)`;
}

/** How much further a row has come than a copy of its record: below 0, the copy is ahead. */
export function leadOf(table: string, row: SqlRow, copy: Readonly<Record<string, unknown>>): number {
  const state = SYNCED_COLUMNS[table]?.state;
  return state ? rankOf(state, row) - rankOf(state, copy) : 0;
}

/** Whether a copy has something that came after what is here, however early it was edited. */
export function isFurther(table: string, copy: Readonly<Record<string, unknown>>, row: SqlRow): boolean {
  const latest = SYNCED_COLUMNS[table]?.latest;
  return (
    leadOf(table, row, copy) < 0 ||
    (latest !== undefined && String(copy[latest.at] ?? '') > String(row[latest.at] ?? ''))
  );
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
 * Takes out of an arriving row what must not replace the row that is here: what came later here, such as its end, and
 * everything else too when the rest was edited `earlier`. Returns whether the result differs from the later of the two
 * copies, so that the other computers need it.
 */
export function mergeState(table: string, local: SqlRow, arriving: SqlRow, earlier: boolean): boolean {
  const { state, latest } = SYNCED_COLUMNS[table] ?? {};
  /** How far the row that is here is ahead, by column. */
  const ahead = new Map<string, number>();
  if (state) {
    const columns = [state.column, 'state_rank', ...(state.with?.split(' ') ?? [])];
    for (const column of columns) ahead.set(column, leadOf(table, local, arriving));
  }
  if (latest) {
    const [here, there] = [local, arriving].map((row) => String(row[latest.at] ?? ''));
    for (const column of [latest.at, ...latest.columns.split(' ')])
      ahead.set(column, here! > there! ? 1 : here! < there! ? -1 : 0);
  }
  for (const column of Object.keys(arriving)) {
    const lead = ahead.get(column) ?? 0;
    if (lead > 0 || (lead === 0 && earlier)) delete arriving[column];
  }
  return [...ahead.values()].some((lead) => (earlier ? lead < 0 : lead > 0));
}

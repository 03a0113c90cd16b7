import { parseJson } from '../json.ts';
import type { NodeSqliteDriver, SqlRow } from './driver.ts';

/**
 * The columns that an update has added, by table, and when that was. Until the records of other computers have been read
 * again (`main/services/sync/newColumns.ts`), these are empty here, and not elsewhere.
 */
export type NewColumns = { since: string; columns: Readonly<Record<string, readonly string[]>> };

/** In `sync_state`. */
export const NEW_COLUMNS = 'new_columns';

export function newColumns(db: NodeSqliteDriver): NewColumns | null {
  return db.remember('new columns', () => {
    const stored = db.prepare('SELECT value FROM sync_state WHERE key = ?').get(NEW_COLUMNS);
    return stored ? (parseJson(String(stored.value)) as NewColumns | null) : null;
  });
}

/** Sends no empty ones, which would undo on every other computer what that one knows. */
export function leaveOutNewColumns(db: NodeSqliteDriver, table: string, row: SqlRow): SqlRow {
  const added = newColumns(db)?.columns[table];
  if (!added) return row;
  const defaults = db.remember(`defaults ${table}`, () =>
    db
      .prepare<{ name: string; value: string }>(
        `SELECT name, TRIM(COALESCE(dflt_value, 'NULL'), '''') AS value FROM pragma_table_info(?)`,
      )
      .all(table),
  );
  for (const { name, value } of defaults)
    if (added.includes(name) && String(row[name] ?? 'NULL') === value) delete row[name];
  return row;
}

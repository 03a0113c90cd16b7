import type { NodeSqliteDriver } from '../driver.ts';

/** The sync columns, last in every synced table. */
export const SYNC = `uuid TEXT NOT NULL UNIQUE,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  deleted_at TEXT,
  sync_status TEXT NOT NULL DEFAULT 'pending',
  server_version INTEGER NOT NULL DEFAULT 0,
  device_id TEXT,
  branch_id INTEGER,
  created_by_user_id INTEGER,
  updated_by_user_id INTEGER`;

/** Adds the sync columns to an existing table. Its rows count as synced. */
export function SYNC_COLUMNS(table: string): string {
  return [
    'uuid TEXT',
    'created_at TEXT',
    'updated_at TEXT',
    'deleted_at TEXT',
    `sync_status TEXT NOT NULL DEFAULT 'synced'`,
    'server_version INTEGER NOT NULL DEFAULT 0',
    'branch_id INTEGER',
    'created_by_user_id INTEGER',
    'updated_by_user_id INTEGER',
  ]
    .map((column) => `ALTER TABLE ${table} ADD COLUMN ${column};`)
    .join('\n');
}

/** The names of a table's columns; none for a table that does not exist. */
export function columnNames(db: NodeSqliteDriver, table: string): Set<string> {
  const columns = db.prepare<{ name: string }>('SELECT name FROM pragma_table_info(?)').all(table);
  return new Set(columns.map((column) => column.name));
}

export function addMissingColumns(
  db: NodeSqliteDriver,
  table: string,
  columns: Record<string, string>,
): void {
  const present = columnNames(db, table);
  for (const [name, declaration] of Object.entries(columns)) {
    if (!present.has(name)) db.exec(`ALTER TABLE ${table} ADD COLUMN ${name} ${declaration}`);
  }
}

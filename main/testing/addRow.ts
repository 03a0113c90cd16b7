/*
 * Builds test rows from the live SQLite schema: it reads which columns a table has, makes up
 * values for those the caller left out, and inserts the row. Where a required column refers to
 * another table, a row is inserted there first, so one call can build a whole chain of parents. A
 * single counter runs through all these inserts and feeds the made-up numbers, texts and times.
 */
import type { NodeSqliteDriver, SqlRow, SqlValue } from '../db/driver.ts';

type Column = {
  name: string;
  type: string;
  required: boolean;
  /** The table whose id it must hold. */
  target: string | null;
  /** A value that the column's check accepts, where it has one. */
  allowed: string | null;
};

let serial = 0;

/**
 * Inserts a valid row at whatever schema version the table has, and returns its id. Required columns that are not
 * given get sample values and parent rows; `fillOptional` fills the optional ones too.
 */
export function addRow(
  db: NodeSqliteDriver,
  table: string,
  given: SqlRow = {},
  fillOptional = false,
): number {
  serial += 1;
  const row: SqlRow = { ...given };
  for (const column of columnsOf(db, table)) {
    // A column given as null also counts as given, so a caller can force NULL.
    if (column.name in given || !(fillOptional || column.required)) continue;
    const value = sampleValue(db, column);
    // Without a sample the column stays out of the INSERT, so its default, if any, applies.
    if (value !== null) row[column.name] = value;
  }
  const names = Object.keys(row);
  const values = names.length > 0 ? `(${names}) VALUES (${names.map(() => '?')})` : 'DEFAULT VALUES';
  return db.prepare(`INSERT INTO ${table} ${values}`).run(...Object.values(row)).lastInsertRowid;
}

export function tableNames(db: NodeSqliteDriver): string[] {
  return db
    .prepare<{ name: string }>(
      `SELECT name FROM sqlite_schema WHERE type = 'table' AND name NOT LIKE 'sqlite_%' AND name <> 'schema_migrations'`,
    )
    .all()
    .map((table) => table.name);
}

function sampleValue(db: NodeSqliteDriver, { name, type, required, target, allowed }: Column): SqlValue {
  if (target && required) return addRow(db, target);
  // An optional link takes the newest existing row, so a table that refers to itself does not
  // recurse here. An empty table gives null.
  if (target) return db.prepare<{ id: number | null }>(`SELECT MAX(id) AS id FROM ${target}`).get()!.id;
  if (allowed) return allowed;
  if (name === 'deleted_at') return null;
  if (type === 'BLOB') return new Uint8Array([serial]);
  if (type !== 'TEXT') return serial;
  // Minutes run over into hours: serial 90 gives 01:30 on 1 January 2025.
  if (/_(at|on|date|until)$/.test(name)) return new Date(Date.UTC(2025, 0, 1, 0, serial)).toISOString();
  if (name.endsWith('_json')) return '[]';
  return `${name} ${serial}`;
}

/**
 * SQLite assigns an integer `id` itself, so that column is left out. A check such as `CHECK
 * (status IN ('open', 'done'))` yields open as the allowed value.
 */
function columnsOf(db: NodeSqliteDriver, table: string): Column[] {
  return db.remember(`columnsOf ${table}`, () => {
    const sql = db.prepare<{ sql: string }>('SELECT sql FROM sqlite_schema WHERE name = ?').get(table)!.sql;
    const keys = db
      .prepare<{ from: string; table: string }>('SELECT "from", "table" FROM pragma_foreign_key_list(?)')
      .all(table);
    const targets = new Map(keys.map((key) => [key.from, key.table]));
    return db
      .prepare<{ name: string; type: string; notnull: number; dflt_value: string | null; pk: number }>(
        'SELECT name, type, "notnull", dflt_value, pk FROM pragma_table_info(?)',
      )
      .all(table)
      .filter(({ name, type, pk }) => !(pk && type === 'INTEGER' && name === 'id'))
      .map(({ name, type, notnull, dflt_value, pk }) => ({
        name,
        type,
        required: pk > 0 || (notnull === 1 && dflt_value === null),
        target: targets.get(name) ?? null,
        allowed: sql.match(new RegExp(`CHECK \\(${name} IN \\('(\\w+)'`))?.[1] ?? null,
      }));
  });
}

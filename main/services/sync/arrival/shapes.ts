import type { NodeSqliteDriver, SqlRow, SqlValue } from '../../../db/driver.ts';
import { columnNames } from '../../../db/links.ts';
import { SYNCED_COLUMNS } from '../../../db/syncedColumns.ts';

export type Payload = Readonly<Record<string, unknown>>;

export type ForeignKey = { column: string; target: string; targetColumn: string };

export type UniqueSet = {
  columns: { name: string; collation: string }[];
  /** The condition of a partial index, and the columns that it reads. */
  where?: { sql: string; columns: string[] };
};

export type TableShape = {
  /** Every column but `id`. */
  columns: string[];
  hasId: boolean;
  foreignKeys: ForeignKey[];
  uniques: UniqueSet[];
};

export function shapeOf(db: NodeSqliteDriver, table: string): TableShape {
  return db.remember(`shapeOf ${table}`, () => {
    const columns = columnNames(db, table);
    return {
      columns: columns.filter((column) => column !== 'id'),
      hasId: columns.includes('id'),
      foreignKeys: foreignKeysOf(db, table),
      uniques: uniquesOf(db, table, columns),
    };
  });
}

function foreignKeysOf(db: NodeSqliteDriver, table: string): ForeignKey[] {
  return db
    .prepare<ForeignKey>(
      `SELECT k."from" AS "column", k."table" AS target,
              COALESCE(k."to", (SELECT name FROM pragma_table_info(k."table") WHERE pk = 1), 'rowid') AS targetColumn
       FROM pragma_foreign_key_list(?) k`,
    )
    .all(table);
}

function uniquesOf(db: NodeSqliteDriver, table: string, tableColumns: string[]): UniqueSet[] {
  const indexes = db.prepare<{ name: string; partial: number; sql: string | null }>(
    `SELECT i.name, i.partial, m.sql FROM pragma_index_list(?) i LEFT JOIN sqlite_master m ON m.name = i.name
     WHERE i."unique" AND i.origin <> 'pk'`,
  );
  const keyColumns = db.prepare<{ name: string | null; collation: string }>(
    'SELECT name, coll AS collation FROM pragma_index_xinfo(?) WHERE key ORDER BY seqno',
  );
  return indexes.all(table).flatMap((index) => {
    const keys = keyColumns.all(index.name);
    const columns = keys.flatMap(({ name, collation }) => (name ? { name, collation } : []));
    // The named columns of an index with an expression are not unique by themselves.
    if (columns.length < keys.length || (columns.length === 1 && columns[0]!.name === 'uuid')) return [];
    const sql = index.partial ? /\bWHERE\b(.*)$/is.exec(index.sql ?? '')?.[1] : undefined;
    if (!sql) return { columns };
    const words = new Set(sql.match(/\w+/g));
    return { columns, where: { sql, columns: tableColumns.filter((column) => words.has(column)) } };
  });
}

/** The fields of a payload that are columns here. Column names in SQL therefore never come from the payload. */
export function rowFrom(shape: TableShape, payload: Payload): SqlRow {
  const row: SqlRow = {};
  for (const column of shape.columns) {
    const value = payload[column];
    if (value !== undefined) row[column] = toSqlValue(value);
  }
  return row;
}

/** Takes out of an arriving row the columns that each computer keeps for itself. */
export function keepOwnColumns(table: string, row: SqlRow): void {
  for (const column of SYNCED_COLUMNS[table]?.own?.split(' ') ?? []) delete row[column];
}

/**
 * Whether a copy lacks what is known here in columns that its sender doesn't have, or hasn't read yet. The record is sent
 * back then, since the server may keep only its latest copy.
 */
export function lacksColumns(db: NodeSqliteDriver, table: string, copy: Payload, known: SqlRow): boolean {
  const own = SYNCED_COLUMNS[table]?.own?.split(' ');
  return shapeOf(db, table).columns.some(
    (column) => copy[column] === undefined && known[column] && !own?.includes(column),
  );
}

function toSqlValue(value: unknown): SqlValue {
  if (typeof value === 'boolean') return Number(value);
  return typeof value === 'object' && value !== null ? JSON.stringify(value) : (value as SqlValue);
}

export function insertArrived(
  db: NodeSqliteDriver,
  verb: 'INSERT' | 'INSERT OR REPLACE',
  table: string,
  row: SqlRow,
): number {
  const columns = Object.keys(row);
  return db
    .prepare(`${verb} INTO ${table} (${columns.join()}) VALUES (?${',?'.repeat(columns.length - 1)})`)
    .run(...Object.values(row)).lastInsertRowid;
}

export function updateArrived(db: NodeSqliteDriver, table: string, id: number, row: SqlRow): void {
  db.prepare(`UPDATE ${table} SET ${Object.keys(row).join('=?,')}=? WHERE id = ?`).run(
    ...Object.values(row),
    id,
  );
}

const deferredIn = new WeakMap<NodeSqliteDriver, number>();

/**
 * Other rows may name the deleted ones until those that replace them are written, so foreign keys are checked at the
 * end. Only then: after this pragma SQLite compiles every statement again, which takes longer than the changes themselves.
 */
export function deleteArrived(
  db: NodeSqliteDriver,
  table: string,
  where: string,
  ...params: SqlValue[]
): void {
  if (deferredIn.get(db) !== db.transactionId()) db.exec('PRAGMA defer_foreign_keys = ON');
  deferredIn.set(db, db.transactionId());
  db.prepare(`DELETE FROM ${table} WHERE ${where}`).run(...params);
}

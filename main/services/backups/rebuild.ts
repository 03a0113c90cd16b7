import { randomUUID } from 'node:crypto';
import { DatabaseSync, type SQLInputValue, type SQLOutputValue } from 'node:sqlite';

import { describeRecord } from '../../db/describeRecord.ts';
import { attachLive } from '../../db/sharedColumns.ts';

/** Beside the live books: a copy that is being made ready to take their place. */
export const restoringPath = (database: string) => `${database}.restoring`;

/** What SQLite's check says of pages that hold nothing. */
const HARMLESS = /^(ok|\*\*\* in database .*|Page \d+: never used|Freelist: .*)$/;

type Index = { name: string; tbl_name: string; rootpage: number };
type Row = Record<string, SQLOutputValue>;

/**
 * Indexes are more than half of the pages and only repeat what the tables hold. Where nothing else is damaged, copies the
 * tables into the new file `target` and makes the indexes anew. Answers which records may be missing or out of date in
 * it, or null where it can't be made.
 */
export function rebuildIndexes(damaged: string, target: string): string[] | null {
  const db = new DatabaseSync(target, { enableForeignKeyConstraints: false });
  try {
    attachLive(db, damaged);
    const suspects = findSuspects(db);
    if (!suspects) return null;
    const doubtful = [...suspects].flatMap(([table, whole]) => contradictedRecords(db, table, whole));
    // A file that is not finished is thrown away, so it needs no journal.
    db.exec('PRAGMA journal_mode = OFF; PRAGMA cache_size = -100000; BEGIN');
    const parts = db
      .prepare(
        `SELECT type, name, tbl_name, sql FROM live.sqlite_schema
         WHERE sql IS NOT NULL AND name NOT LIKE 'sqlite\\_%' ESCAPE '\\'
         ORDER BY type <> 'table', type <> 'index', rowid`,
      )
      .all()
      .map(({ type, name, tbl_name, sql }) => ({ type, name: String(name), tbl_name, sql: String(sql) }));
    const isUnique = ({ tbl_name, sql }: (typeof parts)[number]) =>
      suspects.has(String(tbl_name)) && /^CREATE UNIQUE/i.test(sql);
    for (const part of parts) {
      if (isUnique(part)) continue;
      db.exec(part.sql);
      if (part.type !== 'table') continue;
      for (const { sql } of parts.filter((index) => index.tbl_name === part.name && isUnique(index)))
        db.exec(sql);
      // The condition keeps SQLite from copying the indexes along with the table.
      db.exec(
        `INSERT OR REPLACE INTO main."${part.name}" SELECT * FROM live."${part.name}" NOT INDEXED WHERE TRUE`,
      );
      if (suspects.has(part.name)) doubtful.push(...keepReplaced(db, part.name));
    }
    db.exec(
      `DELETE FROM main.sqlite_sequence; INSERT INTO main.sqlite_sequence SELECT * FROM live.sqlite_sequence; COMMIT`,
    );
    return countEqual(doubtful);
  } finally {
    db.close();
  }
}

/**
 * The tables with an index that is damaged or doesn't fit, each with its whole indexes. Null when more than indexes is
 * damaged.
 */
function findSuspects(db: DatabaseSync): Map<string, Index[]> | null {
  const indexes = db
    .prepare(`SELECT name, tbl_name, rootpage FROM live.sqlite_schema WHERE type = 'index'`)
    .all() as Index[];
  const problems = db
    .prepare('PRAGMA live.quick_check(1000000)')
    .all()
    .flatMap(({ quick_check }) => String(quick_check).split('\n'))
    .filter((line) => !HARMLESS.test(line));
  const damaged = indexes.filter(({ rootpage }) =>
    problems.some((line) => line.startsWith(`Tree ${rootpage} `)),
  );
  const isOfIndex = (line: string) =>
    line.startsWith('wrong # of entries in index ') ||
    damaged.some(({ rootpage }) => line.startsWith(`Tree ${rootpage} `));
  if (!problems.every(isOfIndex)) return null;
  const suspects = new Map<string, Index[]>();
  for (const { name } of db.prepare(`SELECT name FROM live.sqlite_schema WHERE type = 'table'`).all()) {
    const table = String(name);
    const own = indexes.filter(({ tbl_name }) => tbl_name === table);
    const whole = own.filter((index) => !damaged.includes(index));
    // The check of a table can't be run past a damaged index.
    const fits =
      whole.length === own.length &&
      db.prepare(`PRAGMA live.integrity_check("${table}")`).get()?.integrity_check === 'ok';
    if (!fits) suspects.set(table, whole);
  }
  return suspects;
}

/**
 * Records of which an index knows something else than the table, so that the table may have lost their latest state.
 * One that the table lacks was deleted if any index lacks it too.
 */
function contradictedRecords(db: DatabaseSync, table: string, whole: readonly Index[]): string[] {
  const known = new Map<SQLOutputValue, { row: Row; indexes: number }>();
  let complete = 0;
  for (const { name } of whole) {
    const columns = columnsOf(db, table, name);
    if (!columns) continue;
    complete += 1;
    const list = ['rowid AS "row id"', ...columns.map((column) => `"${column}"`)].join(', ');
    const entries = db
      .prepare(
        `SELECT ${list} FROM live."${table}" INDEXED BY "${name}" EXCEPT SELECT ${list} FROM live."${table}" NOT INDEXED`,
      )
      .all();
    for (const { 'row id': id, ...row } of entries) {
      const { row: others, indexes } = known.get(id!) ?? { row: {}, indexes: 0 };
      known.set(id!, { row: { ...others, ...row }, indexes: indexes + 1 });
    }
  }
  const find = db.prepare(`SELECT * FROM live."${table}" NOT INDEXED WHERE rowid = ?`);
  return [...known].flatMap(([id, { row, indexes }]) => {
    const present = find.get(id as SQLInputValue);
    return present || indexes === complete ? [nameRecord(table, present ?? row)] : [];
  });
}

/** The columns of an index that has an entry for every row, or null. */
function columnsOf(db: DatabaseSync, table: string, index: string): string[] | null {
  const list = db.prepare(`SELECT partial FROM pragma_index_list(?, 'live') WHERE name = ?`);
  if (list.get(table, index)?.partial) return null;
  const columns = db.prepare(`SELECT name FROM pragma_index_info(?, 'live')`).all(index);
  return columns.every(({ name }) => name !== null) ? columns.map(({ name }) => String(name)) : null;
}

/**
 * While a unique index lacked a record, a second one could get its number. The later record keeps the number, and the
 * earlier one, which it has replaced in the new table, comes back with a number of its own.
 */
function keepReplaced(db: DatabaseSync, table: string): string[] {
  const columns = db.prepare(`SELECT name FROM pragma_table_info(?, 'main')`).all(table);
  if (!columns.some(({ name }) => name === 'id')) {
    const lost = db.prepare(
      `SELECT (SELECT COUNT(*) FROM live."${table}" NOT INDEXED) > (SELECT COUNT(*) FROM main."${table}") AS lost`,
    );
    return lost.get()?.lost ? [table.replaceAll('_', ' ')] : [];
  }
  const replaced = db
    .prepare(`SELECT * FROM live."${table}" NOT INDEXED WHERE id NOT IN (SELECT id FROM main."${table}")`)
    .all();
  const numbers = db
    .prepare(
      `SELECT MIN(c.name) AS name FROM pragma_index_list(?, 'main') i, pragma_index_info(i.name, 'main') c
       WHERE i."unique" GROUP BY i.name HAVING COUNT(*) = 1`,
    )
    .all(table);
  for (const row of replaced) {
    for (const name of numbers.map((column) => String(column.name))) {
      const isTaken = db.prepare(`SELECT 1 FROM main."${table}" WHERE "${name}" = ?`);
      if (typeof row[name] !== 'string' || !isTaken.get(row[name])) continue;
      row[name] = name === 'uuid' ? randomUUID() : `${row[name]}-${row.id}`;
    }
    const values = Object.values(row) as SQLInputValue[];
    db.prepare(`INSERT OR IGNORE INTO main."${table}" VALUES (${values.map(() => '?').join(', ')})`).run(
      ...values,
    );
  }
  return replaced.map((row) => nameRecord(table, row));
}

/** "customers: Ada (C-3)", or "stock movements" for records without a name. */
function nameRecord(table: string, row: Row): string {
  return [table.replaceAll('_', ' '), describeRecord('', '', row).trim()].filter(Boolean).join(': ');
}

/** "stock movements (12)" */
function countEqual(names: string[]): string[] {
  return [...Map.groupBy(names, (name) => name)].map(([name, { length }]) =>
    length > 1 ? `${name} (${length})` : name,
  );
}

import { DatabaseSync } from 'node:sqlite';

import { attachLive } from '../../db/sharedColumns.ts';

/** Beside the live books: a copy that is being made ready to take their place. */
export const restoringPath = (database: string) => `${database}.restoring`;

/** What SQLite's check says of pages that hold nothing. */
const HARMLESS = /^(ok|\*\*\* in database .*|Page \d+: never used|Freelist: .*)$/;

/**
 * Indexes are more than half of the pages and only repeat what the tables hold. Where nothing else is damaged, copies the
 * tables into the new file `target` and makes the indexes anew. Answers whether that could be done.
 */
export function rebuildIndexes(damaged: string, target: string): boolean {
  const db = new DatabaseSync(target, { enableForeignKeyConstraints: false });
  try {
    attachLive(db, damaged);
    if (!areTablesSound(db)) return false;
    // A file that is not finished is thrown away, so it needs no journal.
    db.exec('PRAGMA journal_mode = OFF; PRAGMA cache_size = -100000; BEGIN');
    const parts = db
      .prepare(
        `SELECT type, name, sql FROM live.sqlite_schema WHERE sql IS NOT NULL AND name NOT LIKE 'sqlite\\_%' ESCAPE '\\'
         ORDER BY type <> 'table', type <> 'index', rowid`,
      )
      .all();
    for (const { type, name, sql } of parts) {
      db.exec(String(sql));
      // The condition keeps SQLite from copying the indexes along with the table.
      if (type === 'table')
        db.exec(`INSERT INTO main."${name}" SELECT * FROM live."${name}" NOT INDEXED WHERE TRUE`);
    }
    db.exec(
      `DELETE FROM main.sqlite_sequence; INSERT INTO main.sqlite_sequence SELECT * FROM live.sqlite_sequence; COMMIT`,
    );
    return true;
  } finally {
    db.close();
  }
}

/** A sound index that doesn't fit its table may be right, so it speaks against the table. */
function areTablesSound(db: DatabaseSync): boolean {
  const indexes = db
    .prepare(`SELECT name, tbl_name, rootpage FROM live.sqlite_schema WHERE type = 'index'`)
    .all();
  const problems = db
    .prepare('PRAGMA live.quick_check(1000000)')
    .all()
    .flatMap(({ quick_check }) => String(quick_check).split('\n'))
    .filter((line) => !HARMLESS.test(line));
  const isDamaged = ({ rootpage }: (typeof indexes)[number]) =>
    problems.some((line) => line.startsWith(`Tree ${rootpage} `));
  const damaged = indexes.filter(isDamaged);
  const expected = damaged.flatMap(({ name, rootpage }) => [
    `Tree ${rootpage} `,
    `wrong # of entries in index ${name}`,
  ]);
  if (!problems.every((line) => expected.some((start) => line.startsWith(start)))) return false;
  const tables = db.prepare(`SELECT name FROM live.sqlite_schema WHERE type = 'table'`).all();
  return tables
    .filter(({ name }) => !damaged.some(({ tbl_name }) => tbl_name === name))
    .every(
      ({ name }) => db.prepare(`PRAGMA live.integrity_check("${name}")`).get()?.integrity_check === 'ok',
    );
}

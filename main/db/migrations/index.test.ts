/*
 * Checks the migration list as a whole, not what single steps do. Each test opens a database in
 * memory, runs all of the list or its first part, and compares the schema or the rows with what a
 * complete run gives. The last two tests also cover addLaterColumns and ensureIndexes, which bring
 * a database up to date where the record of applied migrations says that nothing is left to do. No
 * state is shared between the tests.
 */
import { expect, it } from 'vitest';

import { addRow, tableNames } from '../../testing/addRow.ts';
import { type NodeSqliteDriver, openDatabase, type SqlRow } from '../driver.ts';
import { ensureIndexes } from '../indexes.ts';
import { addLaterColumns } from '../laterColumns.ts';
import { runMigrations } from '../migrate.ts';
import { MIGRATIONS } from './index.ts';

/**
 * Sorted by type and name, so that the order in which objects were created does not count. The SQL
 * text is part of the comparison, so a column at another position or with another default shows up
 * as a difference.
 */
function schemaOf(db: NodeSqliteDriver): SqlRow[] {
  return db.prepare('SELECT type, name, sql FROM sqlite_schema ORDER BY type, name').all();
}

it('builds a new database in one go, and changes nothing at the next start', () => {
  const db = openDatabase(':memory:');
  expect(runMigrations(db, MIGRATIONS).current).toBe(MIGRATIONS.length);
  // total_changes() counts the rows written since the connection opened, so an equal number after
  // the second run means that it wrote none.
  const changes = db.prepare('SELECT total_changes() AS n').get();
  expect(runMigrations(db, MIGRATIONS)).toEqual({ applied: [], current: MIGRATIONS.length });
  expect(db.prepare('SELECT total_changes() AS n').get()).toEqual(changes);
});

it('brings databases that stopped at any version to the same schema, with every value that they held', () => {
  const db = openDatabase(':memory:');
  const written: { table: string; id: number; version: number; row: SqlRow }[] = [];
  for (const { id: version } of MIGRATIONS) {
    // Ids equal places in the list, so the slice ends with the migration of this id, and only that
    // one is new to the database.
    runMigrations(db, MIGRATIONS.slice(0, version));
    db.transaction(() => {
      for (const table of tableNames(db)) {
        // The last argument alternates, false at version 1 and true at version 2, so a table that
        // lives through two versions gets a row of each kind.
        const id = addRow(db, table, {}, version % 2 === 0);
        // Read back instead of kept from addRow, so that defaults filled in by the table are
        // compared later too.
        const row = db.prepare(`SELECT * FROM ${table} WHERE rowid = ?`).get(id)!;
        written.push({ table, id, version, row });
      }
    });
  }

  const saleId = db.prepare<{ id: number }>('SELECT id FROM sales WHERE uuid = ?');
  // Collected and compared once at the end, so that a failure lists every lost value and not just
  // the first.
  const lost: string[] = [];
  for (const { table, id, version, row } of written) {
    // What they held is written in another way now, and these values say nothing in either.
    if (['last_imports', 'product_files'].includes(table)) continue;
    const now = db.prepare(`SELECT * FROM ${table} WHERE rowid = ?`).get(id);
    // Goes through the columns that the row had when it was written. Columns added later are not
    // looked at, while one that has since gone reads as undefined and counts as lost if it held a
    // value.
    for (const [column, value] of Object.entries(row)) {
      // Ranks that were never kept follow from the state.
      if (column === 'state_rank' && value === 0) continue;
      // A lay-by names its sale by the uuid now.
      if (column === 'applied_sale_id' && saleId.get(now!.applied_sale_uuid)?.id === value) continue;
      // A null may be filled in later without being a loss. Comparing as text lets a value change
      // its type: 5 and '5' are equal.
      if (value !== null && String(now?.[column]) !== String(value)) {
        lost.push(`${table}.${column} of version ${version}: ${value} became ${now?.[column]}`);
      }
    }
  }
  expect(lost).toEqual([]);
  expect(db.prepare('PRAGMA integrity_check').all()).toEqual([{ integrity_check: 'ok' }]);
  expect(db.prepare('PRAGMA foreign_key_check').all()).toEqual([]);

  const fresh = openDatabase(':memory:');
  runMigrations(fresh, MIGRATIONS);
  expect(schemaOf(db)).toEqual(schemaOf(fresh));
});

it('completes a database that ran a migration before a column joined it, and renews a changed index', () => {
  const db = openDatabase(':memory:');
  runMigrations(db, MIGRATIONS);
  const id = addRow(db, 'laundry_tickets', {});
  addRow(db, 'laundry_ticket_items', { ticket_id: id, quantity: 3 });
  // The migrations count as applied by now, so running them again would not bring this column
  // back.
  db.exec('ALTER TABLE laundry_tickets DROP COLUMN piece_count');
  // A plain CREATE INDEX fails if the name is taken, so this works only as long as ensureIndexes
  // has not run on this database.
  db.exec('CREATE INDEX idx_repair_jobs_list ON repair_jobs (status)');
  // Columns come before indexes, because an index can only be created over columns that exist.
  addLaterColumns(db);
  ensureIndexes(db);
  // The 3 comes from the quantity of the ticket's item: the new column is filled from the rows,
  // not left at a default.
  expect(db.prepare('SELECT piece_count FROM laundry_tickets WHERE id = ?').get(id)).toEqual({
    piece_count: 3,
  });
  const renewed = schemaOf(db).find(({ name }) => name === 'idx_repair_jobs_list')!;
  // The index made above covered status alone, so technician_id proves that the definition was
  // replaced and not just found by its name.
  expect(renewed.sql).toContain('technician_id');

  // Both functions must be repeatable: a second round on a complete database leaves the schema as
  // it was.
  const before = schemaOf(db);
  addLaterColumns(db);
  ensureIndexes(db);
  expect(schemaOf(db)).toEqual(before);
});

it('completes a database of an older version before the migrations that it has yet to run, which may read what it lacks', () => {
  const db = openDatabase(':memory:');
  // Stops right before 122, whose result depends on details_at, the column dropped next.
  runMigrations(db, MIGRATIONS.slice(0, 121));
  db.exec('ALTER TABLE business_settings DROP COLUMN details_at');
  // Must come before runMigrations: the 34 migrations still to run, 122 to 155, then find the
  // column in place.
  addLaterColumns(db);
  expect(runMigrations(db, MIGRATIONS).current).toBe(MIGRATIONS.length);
});

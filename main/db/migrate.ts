/*
 * Brings a database up to date by running the migrations whose ids it has not recorded, lowest id
 * first. The schema_migrations table is the shared record: pendingMigrations reads it to choose
 * the work, and runMigrations adds a row for each migration that it runs.
 */
import type { NodeSqliteDriver } from './driver.ts';
import { now } from './time.ts';

/** `up` is synchronous and runs in its own transaction. */
export type Migration = { id: number; name: string; up: (db: NodeSqliteDriver) => void };
export type AppliedMigration = { id: number; name: string };

function currentSchemaVersion(db: NodeSqliteDriver): number {
  db.exec(`CREATE TABLE IF NOT EXISTS schema_migrations (
    id INTEGER PRIMARY KEY,
    name TEXT NOT NULL,
    applied_at TEXT NOT NULL
  )`);
  // MAX over an empty table gives NULL, which COALESCE turns into 0, so a new database reports
  // version 0.
  return db
    .prepare<{ version: number }>('SELECT COALESCE(MAX(id), 0) AS version FROM schema_migrations')
    .get()!.version;
}

export function pendingMigrations(db: NodeSqliteDriver, migrations: readonly Migration[]): Migration[] {
  // Called for its side effect: it creates the table that the next query reads.
  currentSchemaVersion(db);
  const had = new Set(
    db
      .prepare<{ id: number }>('SELECT id FROM schema_migrations')
      .all()
      .map((row) => row.id),
  );
  // The filter makes a new array, so the sort leaves the caller's list alone. With ids 1 and 3
  // recorded, 2 is still pending.
  return migrations.filter((migration) => !had.has(migration.id)).sort((a, b) => a.id - b.id);
}

export function runMigrations(
  db: NodeSqliteDriver,
  migrations: readonly Migration[],
): { applied: AppliedMigration[]; current: number } {
  const applied: AppliedMigration[] = [];
  for (const { id, name, up } of pendingMigrations(db, migrations)) {
    // The change and its record share one transaction, so that neither is kept without the other.
    db.transaction(() => {
      up(db);
      db.prepare('INSERT INTO schema_migrations (id, name, applied_at) VALUES (?, ?, ?)').run(
        id,
        name,
        now(),
      );
    });
    applied.push({ id, name });
  }
  // This is the highest recorded id, not a count: ids 1 and 3 give 3.
  return { applied, current: currentSchemaVersion(db) };
}

import { existsSync } from 'node:fs';
import { mkdir, rm } from 'node:fs/promises';

import { type NodeSqliteDriver, openDatabase } from '../db/driver.ts';
import { pendingMigrations } from '../db/migrate.ts';
import { MIGRATIONS } from '../db/migrations/index.ts';
import { platform } from '../platform/platform.ts';
import { createBackup, pruneBackups } from '../services/backups/backups.ts';
import { inspectInChildProcess } from '../services/backups/inspection.ts';
import { restoringPath } from '../services/backups/restore.ts';
import { lastIntegrityCheck, storeIntegrityCheck } from '../services/backups/schedule.ts';
import { carryOverOpenShifts } from '../services/cash/drawer.ts';
import { getSettings } from '../services/settings/settings.ts';
import { initializeDatabase } from './initializeDatabase.ts';

export type OpenedDatabase = {
  db: NodeSqliteDriver;
  migrated: number[];
  /** Whether the copy that every start leaves is still to be made: not for new books, nor when migrations ran. */
  copyDue: boolean;
};

/** Opens this computer's books, brings them up to this version and checks them. Fails with words for the owner. */
export async function openAppDatabase(): Promise<OpenedDatabase> {
  const { log, paths } = platform();
  const firstRun = !existsSync(paths.database);
  await mkdir(paths.data, { recursive: true });
  // Left by a restore that the program did not survive.
  await rm(restoringPath(paths.database), { force: true });
  let db: NodeSqliteDriver | undefined;
  try {
    db = openDatabase(paths.database);
    db.onLateFailure = (error) => log.warn('Something that should follow a change failed', error);
    const { sound, copied } = firstRun ? { sound: false, copied: false } : await copyBeforeMigrations(db);
    const thorough = !firstRun && lastCheckFailed(db);
    const { applied } = await initializeDatabase(db, { thorough, checked: sound && !thorough });
    if (thorough) {
      log.info('The books passed the full check the last daily check asked for');
      storeIntegrityCheck(db, { ok: true, message: 'ok' });
    }
    if (applied.length > 0) {
      log.info(`Applied migrations: ${applied.map(({ id, name }) => `${id} ${name}`).join(', ')}`);
    }
    carryOverOpenShifts(db, platform().deviceId());
    db.prepare(`INSERT OR REPLACE INTO sync_state (key, value) VALUES ('device.self', ?)`).run(
      platform().deviceId(),
    );
    return { db, migrated: applied.map(({ id }) => id), copyDue: !firstRun && !copied };
  } catch (cause) {
    log.error('Database initialization failed', cause);
    db?.close();
    const message =
      'The database could not be opened. A backup of your data was kept; please contact support with the log file.';
    throw new Error(message, { cause });
  }
}

/** Migrations are the one moment at which a good file could be spoiled, so they never run without a copy of it. */
async function copyBeforeMigrations(db: NodeSqliteDriver): Promise<{ sound: boolean; copied: boolean }> {
  if (!db.prepare(`SELECT 1 FROM sqlite_master WHERE name = 'schema_migrations'`).get()) {
    return { sound: false, copied: false };
  }
  const { ok } = await inspectInChildProcess('quick', db.path);
  if (!ok) {
    platform().log.warn('The database failed its quick check; no pre-migration backup was made of it');
    return { sound: false, copied: false };
  }
  const copied = pendingMigrations(db, MIGRATIONS).length > 0 && (await copyAtStart(db));
  return { sound: true, copied };
}

/** Every start leaves a copy, and no more of them than are worth keeping. */
export async function copyAtStart(db: NodeSqliteDriver): Promise<boolean> {
  try {
    await createBackup(db, 'pre_migration');
    await pruneBackups(db, getSettings(db).backup.keep);
    return true;
  } catch (error) {
    platform().log.warn('Pre-migration backup could not be created', error);
    return false;
  }
}

function lastCheckFailed(db: NodeSqliteDriver): boolean {
  try {
    return lastIntegrityCheck(db)?.ok === false;
  } catch {
    // Books of an early version have no settings yet.
    return false;
  }
}

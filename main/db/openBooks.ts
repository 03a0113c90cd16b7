import { existsSync, rmSync } from 'node:fs';
import { mkdir } from 'node:fs/promises';
import { dirname } from 'node:path';

import { platform } from '../host/platform.ts';
import { createBackup, pruneBackups } from '../services/backups/backups.ts';
import { inspectBeside } from '../services/backups/inspection.ts';
import { restoringPath } from '../services/backups/restore.ts';
import { lastIntegrityCheck, storeIntegrityCheck } from '../services/backups/schedule.ts';
import { getSettings } from '../services/settings/settings.ts';
import { type NodeSqliteDriver, openDatabase } from './driver.ts';
import { type InitializeOptions, initializeDatabase } from './initialize.ts';
import { tableExists } from './links.ts';
import { type AppliedMigration, pendingMigrations } from './migrate.ts';
import { MIGRATIONS } from './migrations/index.ts';

export type OpenedBooks = {
  db: NodeSqliteDriver;
  applied: AppliedMigration[];
  /** Makes the copy that belongs to every start and clears away old ones; for when the window is open. */
  copyAfterStart(): Promise<void>;
};

/**
 * Opens this computer's books and makes them ready for the services: copied first when they are about to change,
 * brought up to date, checked and seeded. Long reading happens beside this process.
 */
export async function openBooks(): Promise<OpenedBooks> {
  const path = platform().paths.database;
  const { log } = platform();
  const firstRun = !existsSync(path);
  await mkdir(dirname(path), { recursive: true });
  rmSync(restoringPath(path), { force: true });
  const db = openDatabase(path);
  try {
    const ours = !firstRun && tableExists(db, 'schema_migrations');
    const sound = ours && (await inspectBeside('quick', path)).ok;
    if (ours && !sound)
      log.warn('The database failed its quick check; no pre-migration backup was made of it');
    const changes = sound && pendingMigrations(db, MIGRATIONS).length > 0;
    if (changes) await copyBooks(db);

    const thorough = ours && readLastCheck(db)?.ok === false;
    const { applied } = await initialize(db, { thorough, checked: sound && !thorough });
    if (thorough) {
      log.info('The books passed the full check the last daily check asked for');
      storeIntegrityCheck(db, { ok: true, message: 'ok' });
    }
    if (applied.length > 0) {
      log.info(`Applied migrations: ${applied.map(({ id, name }) => `${id} ${name}`).join(', ')}`);
    }
    db.prepare(`INSERT OR REPLACE INTO sync_state (key, value) VALUES ('device.self', ?)`).run(
      platform().deviceId(),
    );
    return {
      db,
      applied,
      copyAfterStart: async () => {
        if (sound && !changes) await copyBooks(db);
        await pruneBackups(db, getSettings(db).backup.keep);
      },
    };
  } catch (error) {
    db.close();
    throw error;
  }
}

async function initialize(db: NodeSqliteDriver, options: InitializeOptions) {
  try {
    return await initializeDatabase(db, options);
  } catch (error) {
    platform().log.error('Database initialization failed', error);
    throw new Error(
      'The database could not be opened. A backup of your data was kept; please contact support with the log file.',
      { cause: error },
    );
  }
}

/** A start goes on without its copy. */
async function copyBooks(db: NodeSqliteDriver): Promise<void> {
  try {
    await createBackup(db, 'pre_migration');
  } catch (error) {
    platform().log.warn('Pre-migration backup could not be created', error);
  }
}

/** Books of an early version may not have the table yet. */
function readLastCheck(db: NodeSqliteDriver) {
  try {
    return lastIntegrityCheck(db);
  } catch {
    return null;
  }
}

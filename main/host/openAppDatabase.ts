import { existsSync, statSync } from 'node:fs';
import { mkdir } from 'node:fs/promises';

import type { ServiceContext } from '../context.ts';
import { type NodeSqliteDriver, openDatabase } from '../db/driver.ts';
import { pendingMigrations } from '../db/migrate.ts';
import { MIGRATIONS } from '../db/migrations/index.ts';
import { platform } from '../platform/platform.ts';
import { copyAtStart } from '../services/backups/backups.ts';
import { inspectInChildProcess } from '../services/backups/inspection.ts';
import { lastIntegrityCheck, storeIntegrityCheck } from '../services/backups/integrityCheck.ts';
import { restoringPath } from '../services/backups/rebuild.ts';
import { removeStaged } from '../services/backups/restore.ts';
import { recordRestore } from '../services/restore/restoreNote.ts';
import { getSettings } from '../services/settings/settings.ts';
import { initializeDatabase } from './initializeDatabase.ts';
import { followDeviceId } from './renamedComputer.ts';

export type OpenedDatabase = {
  db: NodeSqliteDriver;
  migrated: number[];
  /** Whether the copy that every start leaves is still to be made: not for new books, nor when migrations ran. */
  copyDue: boolean;
  /** Whether the file is still to be checked, beside the work. */
  checkDue: boolean;
};

/** Reading a file up to this size keeps nobody waiting for more than a second or two, however slow the disk. */
const QUICKLY_READ = 64 * 1024 * 1024;

/** Opens this computer's books, brings them up to this version and checks them. Fails with words for the owner. */
export async function openAppDatabase(): Promise<OpenedDatabase> {
  const { log, paths } = platform();
  const firstRun = !existsSync(paths.database);
  // Only a program that did not end in order leaves its log behind.
  const endedInOrder = !existsSync(`${paths.database}-wal`);
  await mkdir(paths.data, { recursive: true });
  // Left by a restore that the program did not survive.
  await removeStaged(restoringPath(paths.database));
  let db: NodeSqliteDriver | undefined;
  let copied = false;
  try {
    db = openDatabase(paths.database);
    db.onLateFailure = (error) => log.warn('Something that should follow a change failed', error);
    const thorough = !firstRun && lastCheckFailed(db);
    const checkDue = endedInOrder && !thorough && isLargeAndCurrent(db);
    const before = firstRun || checkDue ? { sound: checkDue, copied } : await copyBeforeMigrations(db);
    copied = before.copied;
    const { applied, unfinished } = await initializeDatabase(db, {
      thorough,
      checked: before.sound && !thorough,
    });
    if (thorough && !unfinished) {
      log.info('The database file is not damaged, though the last daily check found a problem');
      storeIntegrityCheck(db, { ok: true, message: 'ok' });
    }
    if (applied.length > 0) {
      log.info(`Applied migrations: ${applied.map(({ id, name }) => `${id} ${name}`).join(', ')}`);
    }
    const ctx: ServiceContext = {
      db,
      user: null,
      branchId: null,
      deviceId: platform().deviceId(),
      origin: { device: null, ip: null },
    };
    followDeviceId(ctx);
    db.prepare(`INSERT OR REPLACE INTO sync_state (key, value) VALUES ('device.self', ?)`).run(
      platform().deviceId(),
    );
    try {
      recordRestore(ctx);
    } catch (error) {
      // The next start tries again. The shop must be able to sell meanwhile.
      log.error('What should follow the restore of a backup failed', error);
    }
    // Before the set-up there is nothing to copy, and such copies would push out those of a business that was here.
    const copyDue = !copied && getSettings(db).onboarded;
    return { db, migrated: applied.map(({ id }) => id), copyDue, checkDue };
  } catch (cause) {
    log.error('Database initialization failed', cause);
    db?.close();
    const message = copied
      ? 'The database could not be opened. A backup of your data was kept; please contact support with the log file.'
      : 'The database could not be opened. Please contact support with the log file.';
    throw new Error(message, { cause });
  }
}

/** Migrations are the one moment at which a good file could be spoiled, so they never run without a copy of it. */
async function copyBeforeMigrations(db: NodeSqliteDriver): Promise<{ sound: boolean; copied: boolean }> {
  if (!db.prepare(`SELECT 1 FROM sqlite_master WHERE name = 'schema_migrations'`).get()) {
    return { sound: false, copied: false };
  }
  const { ok, unfinished } = await inspectInChildProcess('quick', db.path);
  if (!ok && !unfinished) {
    platform().log.warn('The database failed its quick check; no pre-migration backup was made of it');
    return { sound: false, copied: false };
  }
  if (pendingMigrations(db, MIGRATIONS).length === 0) return { sound: ok, copied: false };
  try {
    await copyAtStart(db);
    return { sound: ok, copied: true };
  } catch (error) {
    platform().log.warn('Pre-migration backup could not be created', error);
    return { sound: ok, copied: false };
  }
}

function isLargeAndCurrent(db: NodeSqliteDriver): boolean {
  return statSync(db.path).size > QUICKLY_READ && pendingMigrations(db, MIGRATIONS).length === 0;
}

function lastCheckFailed(db: NodeSqliteDriver): boolean {
  try {
    return lastIntegrityCheck(db)?.ok === false;
  } catch {
    // Books of an early version have no settings yet.
    return false;
  }
}

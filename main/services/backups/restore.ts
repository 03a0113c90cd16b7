import { existsSync, rmSync } from 'node:fs';
import { copyFile, link, mkdir, open, rename, rm, stat } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';

import { now } from '../../db/time.ts';
import { flushFolder } from '../../files.ts';
import type { AppContext } from '../../host/context.ts';
import { platform } from '../../platform/platform.ts';
import { fileStamp } from './backups.ts';
import { validateBackup } from './inspection.ts';

export type RestoredDatabase = {
  restored: string;
  /** The books that were replaced. */
  previous: string;
};

/** Beside the live books: a copy that is being made ready to take their place. */
export const restoringPath = (database: string) => `${database}.restoring`;

/** Replaces the running program's database with `file`, and restarts on it. `beforeClosing` may still refuse. */
export async function restoreAndRestart(
  app: AppContext,
  file: string,
  { beforeClosing, beforeRestart }: { beforeClosing?: () => void; beforeRestart?: () => void } = {},
): Promise<RestoredDatabase> {
  let closed = false;
  try {
    const result = await restoreBackup(file, () => {
      beforeClosing?.();
      closed = true;
      return app.shutdown();
    });
    beforeRestart?.();
    return result;
  } finally {
    // Also after a failure, which leaves the old database closed. When a linked till asked, `platform()` is that till.
    if (closed) app.cloud.host.restart();
  }
}

/**
 * Puts a copy of `file` in the place of the live books. It is copied and tested while they are still in use;
 * only then `closeDatabase` is called, and the last step is one rename. Whatever fails, the live books are either
 * untouched or replaced whole. The caller restarts the program once the books were closed.
 */
export async function restoreBackup(
  file: string,
  closeDatabase: () => unknown = () => {},
): Promise<RestoredDatabase> {
  const { database, backups } = platform().paths;
  const copy = restoringPath(database);
  const previous = join(backups, `pre-restore-${fileStamp(now())}.sqlite`);
  try {
    await mkdir(dirname(database), { recursive: true });
    await stageCopy(file, copy);
    await closeDatabase();
    if (existsSync(database)) {
      await mkdir(backups, { recursive: true });
      emptyLog(database);
      await keepAside(database, previous);
    }
    // The old log must be gone before the new file takes the name: SQLite would replay it into that.
    for (const end of ['-wal', '-shm']) await rm(`${database}${end}`, { force: true });
    await rename(copy, database);
    flushFolder(database);
  } catch (error) {
    for (const end of ['', '-wal', '-shm']) rmSync(`${copy}${end}`, { force: true });
    throw error;
  }
  platform().log.info(`Database restored from ${file}; previous copy kept at ${previous}`);
  return { restored: file, previous };
}

/** Copies a backup beside the live books and answers what the check of the copy found. */
export async function stageCopy(file: string, copy: string): Promise<string> {
  if (!existsSync(file)) throw new Error('That backup file no longer exists');
  for (const end of ['-wal', '-shm']) await rm(`${copy}${end}`, { force: true });
  await copyFile(file, copy);
  // A file copied by hand from a running till may have its latest sales in the log beside it.
  if (existsSync(`${file}-wal`)) await copyFile(`${file}-wal`, `${copy}-wal`);
  const { ok, message } = await validateBackup(copy);
  if (!ok) throw new Error(message);
  await flush(copy);
  return message;
}

/** Brings what is only in the write-ahead log into the file itself. */
function emptyLog(database: string): void {
  if (!existsSync(`${database}-wal`)) return;
  try {
    const connection = new DatabaseSync(database, { timeout: 5000 });
    try {
      connection.exec('PRAGMA wal_checkpoint(TRUNCATE)');
    } finally {
      connection.close();
    }
  } catch (error) {
    // Damaged books can be replaced too; their log is then kept beside them as it is.
    platform().log.warn('The write-ahead log of the replaced books could not be brought in', error);
  }
}

/** Under a second name the old books stay where they are until the new ones take their place. */
async function keepAside(database: string, previous: string): Promise<void> {
  try {
    await link(database, previous);
  } catch {
    // Another disk, or one that knows no links.
    await copyFile(database, previous);
    await flush(previous);
  }
  const log = await stat(`${database}-wal`).catch(() => null);
  if (log && log.size > 0) await copyFile(`${database}-wal`, `${previous}-wal`);
}

async function flush(path: string): Promise<void> {
  const file = await open(path, 'r+');
  try {
    await file.sync();
  } finally {
    await file.close();
  }
}

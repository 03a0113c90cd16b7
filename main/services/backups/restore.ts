import { existsSync } from 'node:fs';
import { copyFile, type FileHandle, link, mkdir, open, rename, rm, stat } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';

import { msg } from '../../../shared/i18n/descriptor.ts';
import { now } from '../../db/time.ts';
import { AppError, invalid, isDiskFull } from '../../errors.ts';
import { flushFolder } from '../../files.ts';
import { platform } from '../../platform/platform.ts';
import { fileStamp } from './backups.ts';
import { freeSpace, sizeOfDatabase } from './diskSpace.ts';
import { validateBackup } from './inspection.ts';
import { restoringPath } from './rebuild.ts';

export type RestoredDatabase = {
  restored: string;
  /** The books that were replaced. */
  previous: string;
};

/** Where the books that are about to be replaced will be kept. */
export const previousPath = () => join(platform().paths.backups, `pre-restore-${fileStamp(now())}.sqlite`);

/**
 * Puts a copy of `file` in the place of the live books. Everything that takes long happens while they are still in
 * use; only then `closeDatabase` is called, and the last step is one rename. Whatever fails, the live books are either
 * untouched or replaced whole. The caller restarts the program once the books were closed.
 */
export async function restoreBackup(
  file: string,
  closeDatabase: () => unknown = () => {},
): Promise<RestoredDatabase> {
  const copy = restoringPath(platform().paths.database);
  const previous = previousPath();
  try {
    await stageCopy(file, copy);
    await closeDatabase();
    await replaceDatabase(copy, previous);
    return { restored: file, previous };
  } finally {
    await removeStaged(copy);
  }
}

/**
 * Checks a backup, copies it beside the live books and answers what the check found. The copy is compared with the
 * file instead of being checked again, which would take minutes.
 */
export async function stageCopy(file: string, copy: string, stop?: AbortSignal): Promise<string> {
  const { ok, message } = await validateBackup(file, stop);
  if (!ok) throw invalid(message);
  await removeStaged(copy);
  await mkdir(dirname(copy), { recursive: true });
  // Nothing is removed to make room: it might be the chosen file.
  if ((await freeSpace(dirname(copy))) < (await sizeOfDatabase(file))) {
    throw noRoomToRestore();
  }
  try {
    // A file copied by hand from a running till may have its latest sales in the log beside it.
    for (const end of ['', '-wal'])
      if (existsSync(file + end)) await copyAndCompare(file + end, copy + end, stop);
  } catch (error) {
    if (stop?.aborted || error instanceof AppError) throw error;
    platform().log.error(`The backup ${file} could not be copied`, error);
    throw isDiskFull(error) ? noRoomToRestore() : invalid(msg('errors.backup.not_copied_whole'));
  }
  return message;
}

const noRoomToRestore = () =>
  new AppError('backup_failed', msg('errors.backup.no_room_to_restore'), undefined, 507);

export async function removeStaged(copy: string): Promise<void> {
  for (const end of ['', '-wal', '-shm']) await rm(copy + end, { force: true });
}

/** Gives a staged copy the name of the live books, which must be closed, and keeps these at `previous`. */
export async function replaceDatabase(copy: string, previous: string): Promise<void> {
  const { database } = platform().paths;
  emptyLog(copy);
  await flush(copy);
  if (existsSync(database)) {
    await mkdir(dirname(previous), { recursive: true });
    emptyLog(database);
    await keepAside(database, previous);
  }
  // The old log must be gone before the new file takes the name: SQLite would replay it into that.
  for (const end of ['-wal', '-shm']) await rm(`${database}${end}`, { force: true });
  await rename(copy, database);
  flushFolder(database);
}

const CHUNK = 4 * 1024 * 1024;

async function copyAndCompare(source: string, target: string, stop?: AbortSignal): Promise<void> {
  const from = await open(source, 'r');
  const to = await open(target, 'wx+', 0o600);
  try {
    for await (const { chunk, at } of chunksOf(from, stop)) await to.write(chunk, 0, chunk.length, at);
    await to.sync();
    const written = Buffer.allocUnsafe(CHUNK);
    for await (const { chunk, at } of chunksOf(from, stop)) {
      const { bytesRead } = await to.read(written, 0, CHUNK, at);
      if (!chunk.equals(written.subarray(0, bytesRead))) throw invalid(msg('errors.backup.not_copied_whole'));
    }
  } finally {
    await from.close();
    await to.close();
  }
}

async function* chunksOf(
  file: FileHandle,
  stop?: AbortSignal,
): AsyncGenerator<{ chunk: Buffer; at: number }> {
  const buffer = Buffer.allocUnsafe(CHUNK);
  for (let at = 0; ; ) {
    stop?.throwIfAborted();
    const { bytesRead } = await file.read(buffer, 0, CHUNK, at);
    if (bytesRead === 0) return;
    yield { chunk: buffer.subarray(0, bytesRead), at };
    at += bytesRead;
  }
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
    platform().log.warn('The write-ahead log of a database could not be brought in', error);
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

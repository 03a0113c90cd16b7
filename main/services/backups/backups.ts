import { existsSync } from 'node:fs';
import { mkdir, readdir, rm, stat } from 'node:fs/promises';
import { join, resolve } from 'node:path';

import { msg } from '../../../shared/i18n/descriptor.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { AppError, isDiskFull } from '../../errors.ts';
import { platform } from '../../platform/platform.ts';
import { getSettings } from '../settings/settings.ts';
import { noteLatestFolder } from './backupFiles.ts';
import { logAttempt, logFailure, ownCopies, removableCopies, removeCopy } from './backupLog.ts';
import { makeRoom, noRoom } from './diskSpace.ts';
import { enterFoundBackups } from './foundBackups.ts';
import { isKnownDamaged } from './integrityCheck.ts';
import { holdingDevice } from './ownDevice.ts';
import type { BackupEntry } from './records.ts';

export type BackupKind = 'manual' | 'scheduled' | 'pre_migration' | 'pre_reset';

/** How many copies are kept of each kind that nobody asked for. */
const KEEP_AUTOMATIC = 10;

const FAILURES_LISTED = 10;
const HOUR = 3_600_000;

/** Copies the live books into `directory`, or the program's own folder, while the work goes on. */
export async function createBackup(
  db: NodeSqliteDriver,
  kind: BackupKind = 'manual',
  directory: string | null = null,
): Promise<BackupEntry> {
  const folder = resolve(directory ?? platform().paths.backups);
  const moment = now();
  const path = join(folder, `zorvaline-${kind}-${fileStamp(moment)}.sqlite`);
  const attempt = { path, kind, device_id: holdingDevice(db), created_at: moment };
  try {
    await mkdir(folder, { recursive: true });
    await removeUnfinished(folder);
    await enterFoundBackups(db);
    await makeRoom(db, folder);
    await db.backupTo(path);
    const { size } = await stat(path);
    const entry = logAttempt(db, { ...attempt, size_bytes: size, status: 'ok', message: null });
    noteLatestFolder(folder);
    platform().log.info(`Backup written to ${path} (${size} bytes)`);
    return { ...entry, exists: true };
  } catch (error) {
    const message = error instanceof Error ? error.message : String(error);
    try {
      logFailure(db, { ...attempt, size_bytes: 0, status: 'failed', message });
    } catch {
      // The books may be what is broken.
    }
    platform().log.error('Backup failed', error);
    if (error instanceof AppError) throw error;
    // Something else filled the disk meanwhile.
    if (isDiskFull(error)) throw noRoom();
    throw new AppError('backup_failed', msg('errors.backup.not_written'), undefined, 500);
  }
}

/** Every start leaves a copy, and no more of them than are worth keeping. */
export async function copyAtStart(db: NodeSqliteDriver): Promise<void> {
  await createBackup(db, 'pre_migration');
  await pruneBackups(db, getSettings(db).backup.keep);
}

/** A moment as part of a file name. Start-up recovery reads it back. */
export function fileStamp(moment: string): string {
  return moment.replace(/[:.]/g, '-');
}

/** What a copy left behind when the program ended in the middle of it. */
async function removeUnfinished(folder: string): Promise<void> {
  for (const name of await readdir(folder)) {
    if (!/^zorvaline-.+\.part(-journal)?$/.test(name)) continue;
    const path = join(folder, name);
    const changed = (await stat(path).catch(() => null))?.mtimeMs ?? Date.now();
    if (Date.now() - changed > HOUR) await rm(path, { force: true });
  }
}

/**
 * Removes the oldest copies with their entries and tells how many. Manual and scheduled copies count together,
 * up to `keep`; failed attempts stay in the log. In a folder that several computers share, each removes its own. Copies
 * of a damaged database push out no good ones, and those of one business not the last of another.
 */
export async function pruneBackups(db: NodeSqliteDriver, keep = 30): Promise<number> {
  if (isKnownDamaged(db)) return 0;
  const counts = new Map<string, number>();
  const surplus = ownCopies(db).filter((copy) => {
    const shared = copy.kind === 'manual' || copy.kind === 'scheduled';
    const group = shared ? 'manual' : copy.kind;
    const count = (counts.get(group) ?? 0) + 1;
    counts.set(group, count);
    return count > (shared ? keep : KEEP_AUTOMATIC);
  });
  let removed = 0;
  for (const copy of await removableCopies(db, surplus)) if (await removeCopy(db, copy)) removed += 1;
  return removed;
}

/** Every copy and the last failures, the newest first. */
export function listBackups(db: NodeSqliteDriver): BackupEntry[] {
  return db
    .prepare<Tables['backups_log']>(
      `SELECT * FROM backups_log WHERE status = 'ok' OR id IN (
         SELECT id FROM backups_log WHERE status <> 'ok' ORDER BY created_at DESC LIMIT ${FAILURES_LISTED})
       ORDER BY created_at DESC, id DESC`,
    )
    .all()
    .map((entry) => ({ ...entry, exists: existsSync(entry.path) }));
}

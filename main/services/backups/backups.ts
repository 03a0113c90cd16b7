import { existsSync } from 'node:fs';
import { mkdir, readdir, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';

import { msg } from '../../../shared/i18n/descriptor.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { AppError } from '../../errors.ts';
import { platform } from '../../platform/platform.ts';
import type { BackupEntry } from './records.ts';

export type BackupKind = 'manual' | 'scheduled' | 'pre_migration' | 'pre_reset';

/** How many copies are kept of each kind that nobody asked for. */
const KEEP_AUTOMATIC = 10;

const HOUR = 3_600_000;

/** Copies the live books into `directory`, or the program's own folder, while the work goes on. */
export async function createBackup(
  db: NodeSqliteDriver,
  kind: BackupKind = 'manual',
  directory: string | null = null,
): Promise<BackupEntry> {
  const folder = directory ?? platform().paths.backups;
  const moment = now();
  const path = join(folder, `zorvaline-${kind}-${fileStamp(moment)}.sqlite`);
  try {
    await mkdir(folder, { recursive: true });
    await removeUnfinished(folder);
    await db.backupTo(path);
    const { size } = await stat(path);
    const entry = logAttempt(db, {
      path,
      size_bytes: size,
      kind,
      status: 'ok',
      message: null,
      created_at: moment,
    });
    platform().log.info(`Backup written to ${path} (${size} bytes)`);
    return { ...entry, exists: true };
  } catch (error) {
    const message = error instanceof Error ? error.message : String(error);
    try {
      logAttempt(db, { path, size_bytes: 0, kind, status: 'failed', message, created_at: moment });
    } catch {
      // The books may be what is broken.
    }
    platform().log.error('Backup failed', error);
    throw new AppError('backup_failed', msg('errors.backup.not_written'), undefined, 500);
  }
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

function logAttempt(db: NodeSqliteDriver, attempt: Omit<Tables['backups_log'], 'id'>): Tables['backups_log'] {
  const { path, size_bytes, kind, status, message, created_at } = attempt;
  const id = db
    .prepare(
      'INSERT INTO backups_log (path, size_bytes, kind, status, message, created_at) VALUES (?, ?, ?, ?, ?, ?)',
    )
    .run(path, size_bytes, kind, status, message, created_at).lastInsertRowid;
  return { id, ...attempt };
}

/**
 * Removes the oldest copies with their entries and tells how many. Manual and scheduled copies count together,
 * up to `keep`; failed attempts stay in the log.
 */
export async function pruneBackups(db: NodeSqliteDriver, keep = 30): Promise<number> {
  const copies = db
    .prepare<{ id: number; path: string; kind: string }>(
      `SELECT id, path, kind FROM backups_log WHERE status = 'ok' ORDER BY id DESC`,
    )
    .all();
  const counts = new Map<string, number>();
  let removed = 0;
  for (const { id, path, kind } of copies) {
    const shared = kind === 'manual' || kind === 'scheduled';
    const group = shared ? 'manual' : kind;
    const count = (counts.get(group) ?? 0) + 1;
    counts.set(group, count);
    if (count <= (shared ? keep : KEEP_AUTOMATIC)) continue;
    try {
      await rm(path, { force: true });
      db.prepare('DELETE FROM backups_log WHERE id = ?').run(id);
      removed += 1;
    } catch (error) {
      platform().log.warn(`Could not remove old backup ${path}`, error);
    }
  }
  return removed;
}

/** The newest attempts first. */
export function listBackups(db: NodeSqliteDriver, keep = 30): BackupEntry[] {
  return db
    .prepare<Tables['backups_log']>('SELECT * FROM backups_log ORDER BY id DESC LIMIT ?')
    .all(Math.max(keep, 100))
    .map((entry) => ({ ...entry, exists: existsSync(entry.path) }));
}

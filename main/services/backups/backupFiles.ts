import { readdir, stat } from 'node:fs/promises';
import { basename, join, resolve } from 'node:path';
import type { IntegrityResult } from '../../db/driver.ts';
import { inspectBooks } from './inspection.ts';

/** A file on the disk that may be a copy of the books. */
export interface BackupFile {
  path: string;
  modified: Date;
  size: number;
}

/** Newest first. */
export async function listBackupFiles(folders: readonly string[]): Promise<BackupFile[]> {
  const paths = new Set<string>();
  for (const folder of folders.filter(Boolean)) {
    for (const name of await readdir(folder).catch(() => [])) {
      if (/\.(sqlite|db)$/i.test(name)) paths.add(resolve(join(folder, name)));
    }
  }
  const files: BackupFile[] = [];
  for (const path of paths) {
    const found = await stat(path).catch(() => undefined);
    if (found?.isFile() && found.size > 0) {
      files.push({ path, modified: backupTime(path, found.mtime), size: found.size });
    }
  }
  return files.sort((a, b) => b.modified.getTime() - a.modified.getTime());
}

/** A copied file has the time of its copying; the one in its name stays true. */
function backupTime(path: string, modified: Date): Date {
  const stamp = /(\d{4}-\d{2}-\d{2})T(\d{2})-(\d{2})-(\d{2})-(\d{3})Z/.exec(basename(path));
  if (!stamp) return modified;
  const [, day, hour, minute, second, part] = stamp;
  const time = new Date(`${day}T${hour}:${minute}:${second}.${part}Z`);
  return Number.isNaN(time.getTime()) ? modified : time;
}

/**
 * The newest backup that isn't damaged. It may come from a newer version, or be unreadable just now (`unfinished`): an
 * older one in its place would cost what was sold in between. Looks no further back than `maxChecks` files: each check
 * reads a whole file while somebody waits.
 */
export async function findLatestGoodBackup(
  folders: readonly string[],
  { maxChecks = 20 } = {},
): Promise<(BackupFile & IntegrityResult) | null> {
  for (const file of (await listBackupFiles(folders)).slice(0, maxChecks)) {
    const check = await inspectBooks(file.path);
    if (check.ok || check.unfinished) return { ...file, ...check };
  }
  return null;
}

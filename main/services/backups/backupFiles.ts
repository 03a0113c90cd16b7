import { readdir, rename, rm, stat } from 'node:fs/promises';
import { basename, join, resolve } from 'node:path';
import type { IntegrityResult } from '../../db/driver.ts';
import { platform } from '../../platform/platform.ts';
import { readCopy } from './inspect.ts';
import { inspectBooks, inspectInChildProcess } from './inspection.ts';
import { isFromAnotherComputer } from './ownDevice.ts';
import { restoringPath } from './rebuild.ts';

/** A file on the disk that may be a copy of the books. */
export interface BackupFile {
  path: string;
  modified: Date;
  size: number;
}

/**
 * The program's own folder, and the one that the owner chose for the daily backups, as far as the database or else its
 * latest backup tells. Each may be out of reach.
 */
export async function backupFolders(): Promise<string[]> {
  const { backups, database } = platform().paths;
  const copies = await latestBackupFiles([backups]);
  for (const path of [database, ...copies.map((copy) => copy.path)]) {
    try {
      const chosen = readCopy(path, (copy) =>
        copy
          .prepare(
            `SELECT value ->> '$.backup.directory' AS folder FROM settings WHERE key = 'app' AND value ->> '$.onboarded'`,
          )
          .get(),
      );
      if (chosen) return chosen.folder ? [backups, String(chosen.folder)] : [backups];
    } catch {
      // A damaged one may not tell.
    }
  }
  return [backups];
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
 * The latest first. Dates alone don't tell, since the computer's clock may have been wrong: a copy that lists another
 * among the earlier backups was made after it.
 */
export async function latestBackupFiles(folders: readonly string[]): Promise<BackupFile[]> {
  const latest: (BackupFile & { earlier: ReadonlySet<string> })[] = [];
  for (const file of await listBackupFiles(folders)) {
    const earlier = backupsListedIn(file.path);
    const next = latest.findIndex(({ path }) => earlier.has(basename(path)));
    latest.splice(next < 0 ? latest.length : next, 0, { ...file, earlier });
  }
  return latest;
}

function backupsListedIn(path: string): ReadonlySet<string> {
  try {
    const log = readCopy(path, (copy) =>
      copy.prepare(`SELECT path FROM backups_log WHERE status = 'ok'`).all(),
    );
    return new Set(log.map((entry) => basename(String(entry.path))));
  } catch {
    // Damaged ones keep to their date.
    return new Set();
  }
}

/**
 * The newest backup that isn't damaged. It may come from a newer version, or be unreadable just now (`unfinished`): an
 * older one in its place would cost what was sold in between. Looks no further back than `maxChecks` files: each check
 * reads a whole file while somebody waits. `isMisdated` when older ones have a later date.
 */
export async function findLatestGoodBackup(
  folders: readonly string[],
  { maxChecks = 20 } = {},
): Promise<(BackupFile & IntegrityResult & { isMisdated: boolean }) | null> {
  const files = (await latestBackupFiles(folders)).filter(({ path }) => !isFromAnotherComputer(path));
  for (const [index, file] of files.slice(0, maxChecks).entries()) {
    let check = await inspectBooks(file.path);
    if (!check.ok && !check.unfinished && (await repairCopy(file.path)))
      check = await inspectBooks(file.path);
    if (!check.ok && !check.unfinished) continue;
    const isMisdated = files.slice(index).some(({ modified }) => modified > file.modified);
    return { ...file, ...check, isMisdated };
  }
  return null;
}

/** The disk that spoils the database in the end has often spoilt an index before, which every copy since then has too. */
async function repairCopy(path: string): Promise<boolean> {
  const repaired = restoringPath(path);
  try {
    const { ok } = await inspectInChildProcess('rebuild', path);
    if (ok) await rename(repaired, path);
    return ok;
  } finally {
    await rm(repaired, { force: true });
  }
}

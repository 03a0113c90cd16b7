import { readFileSync, rmSync } from 'node:fs';
import { readdir, stat } from 'node:fs/promises';
import { basename, join, resolve } from 'node:path';
import type { IntegrityResult } from '../../db/driver.ts';
import { writeFileAtomic } from '../../files.ts';
import { parseJson } from '../../json.ts';
import { platform } from '../../platform/platform.ts';
import { readCopy } from './inspect.ts';
import { inspectCopy } from './inspection.ts';
import { isFromAnotherComputer } from './ownDevice.ts';

/** A file on the disk that may be a copy of the books. */
export interface BackupFile {
  path: string;
  modified: Date;
  size: number;
}

const latestFolderNote = () => join(platform().paths.data, 'latest-backup-folder.txt');

/**
 * Notes beside the database where its latest backup went. Once the database can't be read, nothing else may tell: the
 * backups in the program's own folder can be older than the choice of another one.
 */
export function noteLatestFolder(folder: string): void {
  try {
    if (folder === platform().paths.backups) rmSync(latestFolderNote(), { force: true });
    else if (folder !== notedFolder()) writeFileAtomic(latestFolderNote(), folder);
  } catch (error) {
    platform().log.warn('The folder of the latest backup could not be noted', error);
  }
}

function notedFolder(): string | undefined {
  try {
    return readFileSync(latestFolderNote(), 'utf8') || undefined;
  } catch {
    return undefined;
  }
}

/**
 * The program's own folder, the one that holds the latest backup, and the one that the owner chose for the daily
 * backups, as far as the database or else its latest backup tells. Each may be out of reach.
 */
export async function backupFolders(): Promise<string[]> {
  const { backups } = platform().paths;
  const noted = notedFolder();
  const known = noted ? [backups, noted] : [backups];
  const chosen = await chosenFolder(known);
  return [...new Set(chosen ? [...known, resolve(chosen)] : known)];
}

async function chosenFolder(known: readonly string[]): Promise<string | null> {
  const copies = await latestBackupFiles(known);
  for (const path of [platform().paths.database, ...copies.map((copy) => copy.path)]) {
    try {
      const settings = readCopy(path, (copy) =>
        copy
          .prepare(
            `SELECT value ->> '$.backup.directory' AS folder FROM settings WHERE key = 'app' AND value ->> '$.onboarded'`,
          )
          .get(),
      );
      if (settings) return settings.folder ? String(settings.folder) : null;
    } catch {
      // A damaged one may not tell.
    }
  }
  return null;
}

/** Null for a copy of a database that was never set up, and for a file that can't be read. */
export function businessNameIn(path: string): string | null {
  try {
    const stored = readCopy(path, (copy) =>
      copy.prepare(`SELECT value FROM settings WHERE key = 'app'`).get(),
    );
    const { onboarded, business_name } = parseJson(String(stored?.value)) as Record<string, unknown>;
    return onboarded === true ? String(business_name) : null;
  } catch {
    return null;
  }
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
    const check = await inspectCopy(file.path);
    if (!check.ok && !check.unfinished) continue;
    const isMisdated = files.slice(index).some(({ modified }) => modified > file.modified);
    return { ...file, ...check, isMisdated };
  }
  return null;
}

import { existsSync } from 'node:fs';
import { copyFile, link, mkdir, rename, rm } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { openDatabase } from '../../db/driver.ts';
import { now } from '../../db/time.ts';
import { isDiskFull } from '../../errors.ts';
import { flushFolder } from '../../files.ts';
import { platform } from '../../platform/platform.ts';
import { fileStamp } from '../../services/backups/backups.ts';
import { noRoom } from '../../services/backups/diskSpace.ts';
import { inspectInChildProcess } from '../../services/backups/inspection.ts';
import { isFromAnotherComputer } from '../../services/backups/ownDevice.ts';
import { restoringPath } from '../../services/backups/rebuild.ts';
import { removeStaged, stageCopy } from '../../services/backups/restore.ts';
import { keepLinks } from '../../services/link/linkSettings.ts';
import { prepareBroughtInCopy } from '../../services/restore/broughtInCopy.ts';
import { carryOn } from '../../services/restore/carryOn.ts';
import { leaveNote, type Restore } from '../../services/restore/restoreNote.ts';

/** What SQLite keeps beside a database: without them the file may lack its latest sales. */
const SIDE_FILES = ['-wal', '-shm', '-journal'];

export interface RestoreResult {
  restored: string;
  /** Where the file that would not open is now, or null when there was none. */
  quarantined: string | null;
  /** What the check of the backup found. */
  message: string;
}

/**
 * Puts a checked copy of a backup in the place of books that would not open. These stay whole in a folder of
 * their own, where support can still rescue what is newer. The database's name is never without a file: a crash
 * at any moment leaves the old one or the new one, not an empty shop.
 */
export async function restoreDatabase(
  backup: string,
  database: string,
  moment = new Date(),
): Promise<RestoreResult> {
  const copy = restoringPath(database);
  try {
    await mkdir(dirname(database), { recursive: true });
    const message = await stageCopy(backup, copy);
    if (isFromAnotherComputer(backup, copy)) prepareBroughtInCopy(copy, { keepUnsent: true });
    const folder = quarantineFolder(database, moment);
    keepReadable(copy, database, { file: backup, previous: join(folder, basename(database)) });
    return { restored: backup, quarantined: await replaceDamaged(copy, database, folder), message };
  } finally {
    await removeStaged(copy);
  }
}

/**
 * Gives a database of which only indexes are damaged new ones, and answers where the damaged file is kept; null when more
 * is damaged. Where records may be missing or out of date after that, `accept` decides.
 */
export async function repairDatabase(
  database: string,
  accept: (doubtful: string[]) => Promise<boolean>,
): Promise<string | null> {
  const copy = restoringPath(database);
  await removeStaged(copy);
  try {
    const rebuilt = await inspectInChildProcess('rebuild', database);
    if (isDiskFull(rebuilt.message)) throw noRoom();
    if (!rebuilt.ok || !(await inspectInChildProcess('damage', copy)).ok) return null;
    if (rebuilt.message && !(await accept(rebuilt.message.split('\n')))) return null;
    return await replaceDamaged(copy, database, quarantineFolder(database, new Date()));
  } finally {
    await removeStaged(copy);
  }
}

const quarantineFolder = (database: string, moment: Date) =>
  join(dirname(database), 'damaged', fileStamp(moment.toISOString()));

/** Answers where the damaged files are kept, or null when there were none. */
async function replaceDamaged(copy: string, database: string, folder: string): Promise<string | null> {
  const quarantined = await quarantineDatabase(database, folder);
  try {
    // SQLite would replay the old log into the new file.
    for (const end of SIDE_FILES) await rm(database + end, { force: true });
    await rename(copy, database);
  } catch (error) {
    if (quarantined) await bringBack(quarantined, database);
    throw error;
  }
  flushFolder(database);
  return quarantined;
}

/** Most of a damaged database can still be read. What can't is as it was when the backup was made. */
function keepReadable(copy: string, database: string, names: { file: string; previous: string }): void {
  if (!existsSync(database)) return;
  const at = now();
  for (const keep of [carryOn, () => noteRestore(copy, database, { ...names, at }), keepLinks]) {
    try {
      keep(copy, database);
    } catch (error) {
      platform().log.warn('The restored data does not go on from the damaged data in everything', error);
    }
  }
}

function noteRestore(copy: string, database: string, restore: Omit<Restore, 'damaged'>): void {
  const db = openDatabase(database, { readOnly: true });
  try {
    const origin = { device: null, ip: null };
    const ctx = { db, user: null, branchId: null, deviceId: platform().deviceId(), origin };
    leaveNote(ctx, copy, { ...restore, damaged: true });
  } finally {
    db.close();
  }
}

/** Keeps the database and what belongs to it under second names in `folder`; null when there is nothing. */
async function quarantineDatabase(database: string, folder: string): Promise<string | null> {
  const present = ['', ...SIDE_FILES].map((end) => database + end).filter((path) => existsSync(path));
  if (present.length === 0) return null;
  await mkdir(folder, { recursive: true });
  try {
    for (const path of present) await keep(path, join(folder, basename(path)));
  } catch (error) {
    await rm(folder, { recursive: true, force: true });
    throw error;
  }
  flushFolder(join(folder, basename(database)));
  return folder;
}

async function bringBack(quarantined: string, database: string): Promise<void> {
  for (const end of SIDE_FILES) {
    const kept = join(quarantined, basename(database) + end);
    if (existsSync(kept) && !existsSync(database + end)) await keep(kept, database + end);
  }
  await rm(quarantined, { recursive: true, force: true });
}

/** A second name costs no space; a disk that knows none gets a copy. */
async function keep(path: string, second: string): Promise<void> {
  await link(path, second).catch(() => copyFile(path, second));
}

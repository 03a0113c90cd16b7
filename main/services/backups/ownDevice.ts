import { dirname, resolve } from 'node:path';

import type { NodeSqliteDriver } from '../../db/driver.ts';
import { readIds } from '../../db/madeHere.ts';
import { platform } from '../../platform/platform.ts';
import { readCopy } from './inspect.ts';

/**
 * The computer that holds the database and its backups. A linked till may ask for them, and `platform()` is then that
 * till.
 */
export function holdingDevice(db: NodeSqliteDriver): string {
  const self = db.prepare<{ value: string }>(`SELECT value FROM sync_state WHERE key = 'device.self'`).get();
  return self?.value ?? platform().deviceId();
}

/** Whether a backup that names this maker was made on this computer. */
export function isOwnDevice(db: NodeSqliteDriver, maker: string): boolean {
  return maker === holdingDevice(db) || readIds(db, 'device.former').includes(maker);
}

/** The computer that made a backup; null where it names none. Throws for a file that can't be read. */
export function makerOf(file: string): string | null {
  return readCopy(file, (copy) => {
    const maker = copy.prepare(`SELECT value FROM sync_state WHERE key = 'device.self'`).get()?.value;
    return maker === undefined ? null : String(maker);
  });
}

/**
 * For a start without a database that can be asked: a computer's id changes with its name, and what lies in the program's
 * own folder is this computer's. `copy` may be looked into in place of the backup.
 */
export function isFromAnotherComputer(backup: string, copy = backup): boolean {
  const { paths, deviceId } = platform();
  if (dirname(resolve(backup)) === paths.backups) return false;
  try {
    const maker = makerOf(copy);
    return maker !== null && maker !== deviceId();
  } catch {
    return false;
  }
}

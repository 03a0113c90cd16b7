import { existsSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { dirname } from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';

import type { NodeSqliteDriver } from '../../db/driver.ts';
import type { Tables } from '../../db/tables.ts';
import { platform } from '../../platform/platform.ts';
import { saysNothingOfTheData } from '../../sqliteErrors.ts';
import { readCopy } from './inspect.ts';
import { inspectBooks } from './inspection.ts';
import { holdingDevice } from './ownDevice.ts';

type Attempt = Omit<Tables['backups_log'], 'id'>;

export function logAttempt(db: NodeSqliteDriver, attempt: Attempt): Tables['backups_log'] {
  const { path, size_bytes, kind, status, message, created_at, device_id } = attempt;
  const id = db
    .prepare(
      `INSERT INTO backups_log (path, size_bytes, kind, status, message, created_at, device_id)
       VALUES (?, ?, ?, ?, ?, ?, ?)`,
    )
    .run(path, size_bytes, kind, status, message, created_at, device_id).lastInsertRowid;
  return { id, ...attempt };
}

/** The daily copy is tried again every few minutes, so that only the last failure of a day is kept. */
export function logFailure(db: NodeSqliteDriver, attempt: Attempt): void {
  const { kind, created_at } = attempt;
  db.transaction(() => {
    db.prepare(
      `DELETE FROM backups_log WHERE status = 'failed' AND kind = ? AND substr(created_at, 1, 10) = ?`,
    ).run(kind, created_at.slice(0, 10));
    logAttempt(db, attempt);
  });
}

type Business = Pick<Tables['organizations'], 'uuid'>;
const BUSINESS = 'SELECT uuid FROM organizations ORDER BY id LIMIT 1';

type Copy = Pick<Tables['backups_log'], 'id' | 'path' | 'kind'>;

/**
 * The good copies that this computer made, the newest first. The last one made is the newest, also where the clock has
 * fallen behind the others.
 */
export function ownCopies(db: NodeSqliteDriver): Copy[] {
  return db
    .prepare<Copy>(
      `SELECT id, path, kind FROM backups_log WHERE status = 'ok' AND IFNULL(device_id, ?1) = ?1
       ORDER BY id = MAX(id) OVER () DESC, created_at DESC, id DESC`,
    )
    .all(holdingDevice(db));
}

/**
 * Of copies from the newest to the oldest, those that may go. The newest sound one of each other business that was on
 * this computer stays, since its own database may be lost, and so does one that can't be read now.
 */
export async function removableCopies(db: NodeSqliteDriver, copies: readonly Copy[]): Promise<Copy[]> {
  const seen = new Set([db.prepare<Business>(BUSINESS).get()?.uuid]);
  const removable: Copy[] = [];
  for (const copy of copies) {
    // Each takes a moment to open, and the tills wait meanwhile.
    await nextTurn();
    try {
      const business = existsSync(copy.path) && businessIn(copy.path);
      if (!business || seen.has(business)) removable.push(copy);
      else if ((await inspectBooks(copy.path)).ok) seen.add(business);
    } catch (error) {
      if (!saysNothingOfTheData(error)) removable.push(copy);
    }
  }
  return removable;
}

/** The uuid of the business that a backup is of. Throws for a file that can't be read. */
export function businessIn(path: string): string | undefined {
  const business = readCopy(path, (copy) => copy.prepare(BUSINESS).get());
  return business && String(business.uuid);
}

/** False when it stays, as on a drive that is not plugged in. */
export async function removeCopy(db: NodeSqliteDriver, { id, path }: Copy): Promise<boolean> {
  if (!existsSync(dirname(path))) return false;
  try {
    for (const end of ['', '-wal']) await rm(path + end, { force: true });
    db.prepare('DELETE FROM backups_log WHERE id = ?').run(id);
    return true;
  } catch (error) {
    platform().log.warn(`Could not remove old backup ${path}`, error);
    return false;
  }
}

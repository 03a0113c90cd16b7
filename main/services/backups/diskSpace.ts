import { stat, statfs } from 'node:fs/promises';

import { msg } from '../../../shared/i18n/descriptor.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { AppError } from '../../errors.ts';
import { ownCopies, removableCopies, removeCopy } from './backupLog.ts';
import { isKnownDamaged } from './integrityCheck.ts';

/** These are made by themselves, so the oldest may go when the disk is full. The others are somebody's way back. */
const REPLACEABLE: ReadonlySet<string> = new Set(['pre_migration', 'scheduled']);

/**
 * Makes sure that a copy of the database fits into `folder`, and on the database's own disk leaves as much again for
 * it to grow. The oldest start and daily copies make room, but never the newest copy of a business.
 */
export async function makeRoom(db: NodeSqliteDriver, folder: string): Promise<void> {
  const size = await sizeOfDatabase(db.path);
  const needed = (await areOnOneDisk(folder, db.path)) ? 2 * size : size;
  const isFull = async () => (await freeSpace(folder)) < needed;
  if (!(await isFull())) return;
  // The older ones may be the last that are good.
  if (isKnownDamaged(db)) throw noRoom();
  const [, ...older] = await copiesOn(await diskOf(folder), ownCopies(db));
  for (const copy of (await removableCopies(db, older)).reverse()) {
    if (!REPLACEABLE.has(copy.kind) || !(await removeCopy(db, copy))) continue;
    if (!(await isFull())) return;
  }
  throw noRoom();
}

export const noRoom = () => new AppError('backup_failed', msg('errors.backup.no_room'), undefined, 507);

export async function freeSpace(folder: string): Promise<number> {
  const { bavail, bsize } = await statfs(folder);
  return bavail * bsize;
}

export async function sizeOfDatabase(path: string): Promise<number> {
  const sizes = await Promise.all(['', '-wal'].map((end) => stat(path + end).catch(() => null)));
  return sizes.reduce((sum, file) => sum + (file?.size ?? 0), 0);
}

async function diskOf(path: string): Promise<number> {
  return (await stat(path)).dev;
}

export async function areOnOneDisk(path: string, other: string): Promise<boolean> {
  return (await diskOf(path)) === (await diskOf(other));
}

async function copiesOn<Copy extends { path: string }>(
  disk: number,
  copies: readonly Copy[],
): Promise<Copy[]> {
  const disks = await Promise.all(copies.map(({ path }) => diskOf(path).catch(() => null)));
  return copies.filter((_, index) => disks[index] === disk);
}

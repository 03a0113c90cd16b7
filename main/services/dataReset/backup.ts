/*
 * Copies the database ahead of a reset, then thins out the older backups.
 */
import type { ServiceContext } from '../../context.ts';
import { createBackup, pruneBackups } from '../backups/backups.ts';
import { getSettings } from '../settings/settings.ts';

/** Returns the path of the copy. */
export async function backUpBeforeReset({ db }: ServiceContext): Promise<string> {
  const { directory, keep } = getSettings(db).backup;
  const { path } = await createBackup(db, 'pre_reset', directory || null);
  // Pruning waits until the copy exists. A setting of 0 still passes 2.
  await pruneBackups(db, Math.max(keep, 1) + 1);
  return path;
}

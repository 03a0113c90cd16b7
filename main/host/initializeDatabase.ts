import type { NodeSqliteDriver } from '../db/driver.ts';
import type { AppliedMigration } from '../db/migrate.ts';
import { seedDatabase } from '../db/seeds/index.ts';
import { platform } from '../platform/platform.ts';
import { inspectInChildProcess } from '../services/backups/inspection.ts';
import { upgradeDatabase } from '../services/restore/upgradeDatabase.ts';
import { getSettings } from '../services/settings/settings.ts';

export type InitializeOptions = {
  /** The last daily check found a problem, so the whole file is checked for damage before it is used. */
  thorough?: boolean;
  /** The quick check has just passed on this file. */
  checked?: boolean;
};

/**
 * Brings the open books up to this version of the program, checks them and adds the built-in rows they lack. A check that
 * could not run says nothing of the data, and the shop must be able to sell: `unfinished` tells of it.
 */
export async function initializeDatabase(
  db: NodeSqliteDriver,
  { thorough = false, checked = false }: InitializeOptions = {},
): Promise<{ applied: AppliedMigration[]; current: number; unfinished?: true }> {
  const result = upgradeDatabase(db);
  let unfinished: true | undefined;
  if (thorough || !checked || result.applied.length > 0) {
    const check = await inspectInChildProcess(thorough ? 'damage' : 'quick', db.path);
    unfinished = check.unfinished;
    if (unfinished) platform().log.warn(`The check of the database could not run: ${check.message}`);
    else if (!check.ok) throw new Error(`Database validation failed: ${check.message}`);
  }
  seedDatabase(db, getSettings(db).business_type);
  return { ...result, unfinished };
}

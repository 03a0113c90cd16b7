import { basename } from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';

import type { NodeSqliteDriver } from '../../db/driver.ts';
import { platform } from '../../platform/platform.ts';
import { getSettings } from '../settings/settings.ts';
import { listBackupFiles } from './backupFiles.ts';
import { logAttempt } from './backupLog.ts';
import { holdingDevice, isOwnDevice, makerOf } from './ownDevice.ts';

/** The copy that each restore keeps of the replaced database. */
const PRE_RESTORE = 'pre_restore';
/** These are files of this computer, whichever one the data came from. */
const KEPT_HERE: ReadonlySet<string> = new Set([PRE_RESTORE, 'cloud', 'joined']);

/**
 * Enters the copies that the log lacks: after a restore it is an old log, and a folder may be back that could not be
 * reached. Only files that are named like ours are entered, since the oldest are removed some day.
 */
export async function enterFoundBackups(db: NodeSqliteDriver): Promise<void> {
  const { directory } = getSettings(db).backup;
  const known = db.prepare<{ found: number }>('SELECT COUNT(*) AS found FROM backups_log WHERE path = ?');
  const files = await listBackupFiles([platform().paths.backups, directory ?? '']);
  for (const { path, size, modified } of files.reverse()) {
    const kind = kindOf(basename(path));
    if (!kind || known.get(path)?.found) continue;
    const maker = readableMaker(path);
    if (maker === undefined) continue;
    const isOwn = maker === null || KEPT_HERE.has(kind) || isOwnDevice(db, maker);
    const device_id = isOwn ? holdingDevice(db) : maker;
    const created_at = modified.toISOString();
    logAttempt(db, { path, kind, size_bytes: size, status: 'ok', message: null, created_at, device_id });
    await nextTurn();
  }
}

function kindOf(name: string): string | undefined {
  if (name.startsWith('pre-restore-')) return PRE_RESTORE;
  return /^zorvaline-([a-z_]+)-/.exec(name)?.[1];
}

function readableMaker(path: string): string | null | undefined {
  try {
    return makerOf(path);
  } catch {
    return undefined;
  }
}

import { mkdir, mkdtemp, readdir, rm, stat } from 'node:fs/promises';
import { dirname, join } from 'node:path';

import { msg } from '../../../shared/i18n/descriptor.ts';
import { AppError } from '../../errors.ts';
import type { PlatformAdapter } from '../../platform/platform.ts';
import { validateBackup } from '../backups/inspection.ts';
import type { DownloadedFile } from '../cloud/wire.ts';
import { decryptBackup, type KeyCandidates, sha256Hex } from './backupFile.ts';

/** Longer than any transfer may take. */
const ABANDONED_AFTER_MS = 3 * 3_600_000;

/**
 * Runs `work` with a private folder for the files of one transfer, and removes it afterwards. It lies in the
 * user-data folder: the system's temporary folder is shared, and often held in memory.
 */
export async function withTransferFolder<T>(
  host: PlatformAdapter,
  work: (folder: string) => Promise<T>,
): Promise<T> {
  const root = join(host.paths.userData, 'transfers');
  await mkdir(root, { recursive: true, mode: 0o700 });
  await removeAbandoned(root);
  const folder = await mkdtemp(join(root, 'copy-'));
  try {
    return await work(folder);
  } finally {
    await removeFolder(folder);
  }
}

/** Folders left when the program ended in the middle of a transfer. */
async function removeAbandoned(root: string): Promise<void> {
  for (const name of await readdir(root)) {
    const changed = (await stat(join(root, name)).catch(() => null))?.mtimeMs ?? Date.now();
    if (Date.now() - changed > ABANDONED_AFTER_MS) await removeFolder(join(root, name));
  }
}

/** A folder that can't be removed now must not fail the transfer; a later one removes it. */
function removeFolder(folder: string): Promise<void> {
  return rm(folder, { recursive: true, force: true }).catch(() => {});
}

export type OpenedCopy = { path: string /** What the check of the database found. */; message: string };

/** Downloads an encrypted copy and leaves it at `path` as a checked database. After a refusal no file is left. */
export function receiveCopy(
  host: PlatformAdapter,
  download: (file: string) => Promise<DownloadedFile>,
  candidates: KeyCandidates,
  path: string,
): Promise<OpenedCopy> {
  return withTransferFolder(host, async (folder) => {
    const encrypted = join(folder, 'copy.zrvlbk');
    const { sha256 } = await download(encrypted);
    // Without a checksum the cipher's tag still guards the bytes.
    if (sha256 && sha256 !== (await sha256Hex(encrypted))) {
      throw new AppError('backup_damaged', msg('errors.cloud_backup.copy_did_not_arrive_whole_try'));
    }
    await mkdir(dirname(path), { recursive: true });
    await decryptBackup(encrypted, path, candidates);
    const { ok, message } = await validateBackup(path);
    if (ok) return { path, message };
    await rm(path, { force: true });
    throw new AppError('backup_damaged', message);
  });
}

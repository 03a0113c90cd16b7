import { randomBytes } from 'node:crypto';
import { closeSync, fsyncSync, openSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';

/** A free name beside a file, on the same disk, for what is not whole yet. */
export function tempPathFor(path: string): string {
  return `${path}.${randomBytes(4).toString('hex')}.part`;
}

/**
 * Replaces a file that matters: the new content goes into a spare file beside it, is flushed to the disk and
 * only then takes the name, so that a crash at any moment leaves either the old file or the new one.
 */
export function writeFileAtomic(path: string, content: string | Uint8Array, mode = 0o600): void {
  const tempPath = tempPathFor(path);
  try {
    writeFileSync(tempPath, content, { mode });
    flushAndRename(tempPath, path);
  } catch (error) {
    rmSync(tempPath, { force: true });
    throw error;
  }
}

/** The same for content that somebody else writes into the spare file, over some time. */
export async function writeFileAtomicWith(
  tempPath: string,
  path: string,
  write: () => Promise<unknown>,
): Promise<void> {
  try {
    await write();
    flushAndRename(tempPath, path);
  } catch (error) {
    rmSync(tempPath, { force: true });
    throw error;
  }
}

function flushAndRename(tempPath: string, path: string): void {
  flush(tempPath);
  renameSync(tempPath, path);
  flushFolder(path);
}

function flush(path: string): void {
  const file = openSync(path, 'r+');
  try {
    fsyncSync(file);
  } finally {
    closeSync(file);
  }
}

/** Makes the rename itself last. Windows has no such call for folders and needs none. */
export function flushFolder(path: string): void {
  if (process.platform === 'win32') return;
  const folder = openSync(dirname(path), 'r');
  try {
    fsyncSync(folder);
  } finally {
    closeSync(folder);
  }
}

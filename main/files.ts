import { randomBytes } from 'node:crypto';
import { closeSync, fsyncSync, openSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { open, rename } from 'node:fs/promises';
import { dirname, join, resolve, sep } from 'node:path';

/** The path of `name` when it lies inside the folder: neither the folder itself nor anything outside. */
export function within(folder: string, name: string): string | undefined {
  const root = resolve(folder);
  const file = resolve(join(root, name));
  return file.startsWith(root + sep) && !name.includes('\0') ? file : undefined;
}

/** An unused name in the same folder, for a file that is still being written. */
export function tempPathFor(path: string): string {
  return `${path}.${randomBytes(4).toString('hex')}.part`;
}

/**
 * Writes a temporary file, flushes it and renames it over `path`, so that a crash leaves either the old or the new
 * file.
 */
export function writeFileAtomic(path: string, content: string | Uint8Array, mode = 0o600): void {
  const tempPath = tempPathFor(path);
  try {
    writeFileSync(tempPath, content, { mode, flush: true });
    renameSync(tempPath, path);
    flushFolder(path);
  } catch (error) {
    rmSync(tempPath, { force: true });
    throw error;
  }
}

/** Like `writeFileAtomic`, where `write` fills the temporary file asynchronously. */
export async function writeFileAtomicWith(
  tempPath: string,
  path: string,
  write: () => Promise<unknown>,
): Promise<void> {
  try {
    await write();
    await flushAside(tempPath, 'r+');
    await rename(tempPath, path);
    if (process.platform !== 'win32') await flushAside(dirname(path), 'r');
  } catch (error) {
    rmSync(tempPath, { force: true });
    throw error;
  }
}

/** A slow disk takes its time for a large file, and the tills go on meanwhile. */
async function flushAside(path: string, flags: string): Promise<void> {
  const file = await open(path, flags);
  try {
    await file.sync();
  } finally {
    await file.close();
  }
}

/** Makes a rename durable. Windows has no fsync for folders and needs none. */
export function flushFolder(path: string): void {
  if (process.platform === 'win32') return;
  const folder = openSync(dirname(path), 'r');
  try {
    fsyncSync(folder);
  } finally {
    closeSync(folder);
  }
}

import {
  closeSync,
  constants,
  copyFileSync,
  fsyncSync,
  mkdirSync,
  openSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir, userInfo } from 'node:os';
import { join } from 'node:path';

/** Generated databases of a gigabyte and more, shared by every checkout on this computer. */
const FOLDER = join(tmpdir(), `zorvaline-bench-cache-${userInfo().username}`);

/** How many of each kind stay, the most recently used first. */
const KEEP = { base: 2, full: 3 };

/** The most recently used cached database whose name begins so. */
export function findCached(prefix: string): string | undefined {
  return cachedFiles(prefix)[0];
}

export function copyFromCache(name: string, to: string): void {
  utimesSync(join(FOLDER, name), new Date(), new Date());
  copyAndFlush(join(FOLDER, name), to);
}

export function storeInCache(from: string, name: string): void {
  const unfinished = join(FOLDER, `${process.pid}.part`);
  copyAndFlush(from, unfinished);
  renameSync(unfinished, join(FOLDER, name));
  for (const [kind, keep] of Object.entries(KEEP)) {
    for (const old of cachedFiles(kind).slice(keep)) rmSync(join(FOLDER, old), { force: true });
  }
}

/** Notes a folder with a working copy, and deletes those of benches that were killed before they could. */
export function trackWorkingCopy(folder: string): void {
  mkdirSync(FOLDER, { recursive: true, mode: 0o700 });
  for (const name of readdirSync(FOLDER)) {
    const [, pid, kind] = /^(\d+)\.(part|open)$/.exec(name) ?? [];
    if (!pid || isRunning(Number(pid))) continue;
    if (kind === 'open') rmSync(readFileSync(join(FOLDER, name), 'utf8'), { recursive: true, force: true });
    rmSync(join(FOLDER, name), { force: true });
  }
  writeFileSync(join(FOLDER, `${process.pid}.open`), folder);
}

function cachedFiles(prefix: string): string[] {
  const usedAt = (name: string) => statSync(join(FOLDER, name), { throwIfNoEntry: false })?.mtimeMs ?? 0;
  return readdirSync(FOLDER)
    .filter((name) => name.startsWith(prefix))
    .sort((a, b) => usedAt(b) - usedAt(a));
}

/** Without the flush, whatever is measured next would wait for the disk to catch up. */
function copyAndFlush(from: string, to: string): void {
  copyFileSync(from, to, constants.COPYFILE_FICLONE);
  const file = openSync(to, 'r+');
  try {
    fsyncSync(file);
  } finally {
    closeSync(file);
  }
}

function isRunning(pid: number): boolean {
  try {
    return process.kill(pid, 0);
  } catch {
    return false;
  }
}

import { createHash } from 'node:crypto';
import {
  accessSync,
  chmodSync,
  constants,
  mkdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { connect, createServer } from 'node:net';
import { homedir, hostname, tmpdir } from 'node:os';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { setTimeout } from 'node:timers/promises';
import { CannotStartError } from './cannotStart.ts';

export interface Instance {
  release(): void;
}

/** Long enough for a copy that is only busy or just quitting. */
const ANSWER_TIMEOUT_MS = 8000;

/**
 * Makes this process the only one that works with the user-data folder. When another already does, that one is
 * asked to come forward, and this process must end without touching anything.
 */
export async function claimInstance(
  userData: string,
  onSecondStart: () => void,
  timeout = ANSWER_TIMEOUT_MS,
): Promise<Instance | 'came forward' | 'no answer'> {
  await awaitPredecessor();
  refuseSharedFolder(userData);
  const address = meetingPoint(userData);
  const until = performance.now() + timeout;
  for (let left = timeout; left > 0; left = until - performance.now()) {
    const lock = takeLock(userData);
    if (lock) return listenForStarts(lock, userData, address, onSecondStart);
    if (await callForward(address, left)) return 'came forward';
    // Nobody listens yet, or not any more.
    await setTimeout(100);
  }
  return 'no answer';
}

function listenForStarts(
  lock: DatabaseSync,
  userData: string,
  address: string,
  onSecondStart: () => void,
): Instance {
  const server = createServer((caller) => {
    caller.on('error', () => {});
    caller.end();
    onSecondStart();
  });
  // A first copy that can't be called still works: a second start then says that it doesn't answer.
  server.on('error', () => {});
  // Left behind by a copy that was ended from outside; the lock says that nobody listens there any more.
  if (process.platform !== 'win32') rmSync(address, { force: true });
  server.listen(address, () => {
    if (process.platform !== 'win32') chmodSync(address, 0o600);
  });
  server.unref();
  noteUse(userData);
  const use = setInterval(noteUse, USE_NOTED_MS, userData).unref();
  return {
    release() {
      clearInterval(use);
      rmSync(useNote(userData), { force: true });
      server.close();
      lock.close();
    },
  };
}

const USE_NOTED_MS = 60_000;
/** A service that copies the folder between computers may be some minutes late. */
const USE_ENDS_MS = 5 * USE_NOTED_MS;

const useNote = (userData: string) => join(userData, 'running-on.json');

/**
 * Says on which computer the folder is in use. No lock reaches another computer through a folder that OneDrive or Dropbox
 * copies, and each would replace the other's sales.
 */
function noteUse(userData: string): void {
  try {
    writeFileSync(
      useNote(userData),
      JSON.stringify({ computer: hostname(), home: homeMark(), at: Date.now() }),
    );
  } catch {
    // The disk may be full, and this computer must be able to sell.
  }
}

/** Stays when a router gives the computer another name, as after a power cut. */
function homeMark(): string {
  const { ino, birthtimeMs } = statSync(homedir());
  return `${ino} ${birthtimeMs}`;
}

function refuseSharedFolder(userData: string): void {
  let use: { computer?: unknown; home?: unknown; at?: unknown } | null;
  let isOwn: boolean;
  try {
    use = JSON.parse(readFileSync(useNote(userData), 'utf8'));
    isOwn = use?.computer === hostname() || use?.home === homeMark();
  } catch {
    return;
  }
  const isInUse = Math.abs(Date.now() - Number(use?.at)) < USE_ENDS_MS;
  if (!isInUse || isOwn) return;
  throw new CannotStartError(
    `The computer "${use?.computer}" is working with the same data folder:\n${userData}\n\nTwo computers that share a ` +
      'folder would overwrite each other’s sales. Close Zorvaline there and try again in five minutes. To work on both, ' +
      'give this computer a folder of its own and link it to the other as a till.',
    'Your data is in use on another computer',
  );
}

/** A program that starts itself again names the process that is about to end. */
async function awaitPredecessor(): Promise<void> {
  const predecessor = Number(process.env.ZORVALINE_AFTER);
  delete process.env.ZORVALINE_AFTER;
  if (!predecessor) return;
  for (let tries = 0; tries < 300 && isRunning(predecessor); tries++) await setTimeout(100);
}

function isRunning(pid: number): boolean {
  try {
    process.kill(pid, 0);
    return true;
  } catch {
    return false;
  }
}

function openLockFile(userData: string): DatabaseSync {
  try {
    mkdirSync(userData, { recursive: true, mode: 0o700 });
    accessSync(userData, constants.W_OK);
    return new DatabaseSync(join(userData, 'running.lock'));
  } catch (error) {
    const reason = error instanceof Error ? error.message : String(error);
    throw new CannotStartError(
      `Zorvaline keeps its books in ${userData} and can't write there (${reason}). ` +
        'Give yourself access to that folder, or name another with --user-data-dir.',
    );
  }
}

/** The operating system lets go of a database's lock however its process ends, so no stale lock can be left. */
function takeLock(userData: string): DatabaseSync | undefined {
  const lock = openLockFile(userData);
  try {
    // A journal file needs space, and the program must also start on a full disk.
    lock.exec('PRAGMA journal_mode = MEMORY; BEGIN EXCLUSIVE');
    return lock;
  } catch (error) {
    lock.close();
    if (error instanceof Error && /locked|busy/i.test(error.message)) return undefined;
    throw error;
  }
}

/** The system accepts the connection even for a process that hangs: only its ending the call is an answer. */
function callForward(address: string, timeout: number): Promise<boolean> {
  return new Promise((resolve) => {
    const caller = connect(address);
    caller.setTimeout(timeout, () => caller.destroy());
    caller.on('error', () => {});
    caller.on('end', () => resolve(true));
    caller.on('close', () => resolve(false));
    caller.resume();
  });
}

/** A socket's path may only be some hundred characters long, a user-data folder's any length. */
function meetingPoint(userData: string): string {
  const name = `zorvaline-${createHash('sha256').update(userData).digest('hex').slice(0, 24)}`;
  if (process.platform === 'win32') return `\\\\.\\pipe\\${name}`;
  const own = join(userData, 'running.sock');
  return own.length < 100 ? own : join(process.env.XDG_RUNTIME_DIR || tmpdir(), `${name}.sock`);
}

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
  /** Calls `listener` once with the name of another computer that has started on the same folder after this one. */
  onTakenOver(listener: (computer: string) => void): void;
  /** From now on a second start waits for this one's end, which a running backup may put off. */
  beginEnd(): void;
  release(): void;
}

/** Long enough for a copy that is only busy or just quitting. */
const ANSWER_TIMEOUT_MS = 8000;
/** So many times as long for one that says that it is about to end: it may be writing a backup. */
const ENDING_TIMEOUTS = 10;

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
  let until = performance.now() + timeout;
  const latest = until + ENDING_TIMEOUTS * timeout;
  for (let left = timeout; left > 0; left = until - performance.now()) {
    const lock = takeLock(userData);
    if (lock) return listenForStarts(lock, userData, address, onSecondStart);
    const answer = await callForward(address, left);
    if (answer === '') return 'came forward';
    if (answer === ENDING) until = Math.min(performance.now() + timeout, latest);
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
  let isEnding = false;
  const server = createServer((caller) => {
    caller.on('error', () => {});
    caller.end(isEnding ? ENDING : '');
    if (!isEnding) onSecondStart();
  });
  // A first copy that can't be called still works: a second start then says that it doesn't answer.
  server.on('error', () => {});
  // Left behind by a copy that was ended from outside; the lock says that nobody listens there any more.
  if (process.platform !== 'win32') rmSync(address, { force: true });
  server.listen(address, () => {
    if (process.platform !== 'win32') chmodSync(address, 0o600);
  });
  server.unref();
  const use = followUse(userData);
  return {
    ...use,
    beginEnd() {
      isEnding = true;
    },
    release() {
      use.release();
      server.close();
      lock.close();
    },
  };
}

const USE_NOTED_MS = 60_000;
/** A service that copies the folder between computers may be some minutes late. */
const USE_ENDS_MS = 5 * USE_NOTED_MS;

const useNote = (userData: string) => join(userData, 'running-on.json');

/** The note says on which computer the folder is in use. */
interface Use {
  computer: string;
  home: string;
  /** Grows with every start, whatever the computers' clocks say. */
  since: number;
  /** 0 once the program has ended. */
  at: number;
}

function readUse(userData: string): Partial<Use> | null {
  try {
    return JSON.parse(readFileSync(useNote(userData), 'utf8'));
  } catch {
    return null;
  }
}

const isOwnUse = ({ computer, home }: Partial<Use>) => computer === hostname() || home === homeMark();

/**
 * No lock reaches another computer through a folder that OneDrive or Dropbox copies, and each would replace the other's
 * sales. A computer that was asleep meanwhile finds out from the note that another has started since.
 */
function followUse(userData: string): Omit<Instance, 'beginEnd'> {
  const since = Math.max(Date.now(), (Number(readUse(userData)?.since) || 0) + 1);
  let takenOver: ((computer: string) => void) | undefined;
  function note(at: number): void {
    const use: Use = { computer: hostname(), home: homeMark(), since, at };
    try {
      writeFileSync(useNote(userData), JSON.stringify(use));
    } catch {
      // The disk may be full, and this computer must be able to sell.
    }
  }
  function laterUser(): string | undefined {
    const use = readUse(userData);
    // The note of the one that slept may arrive here too, and it is that one which has to end.
    return use && !isOwnUse(use) && !(Number(use.since) < since) ? String(use.computer) : undefined;
  }
  note(Date.now());
  const timer = setInterval(() => {
    const computer = laterUser();
    if (computer === undefined) return note(Date.now());
    if (!takenOver) return;
    clearInterval(timer);
    takenOver(computer);
  }, USE_NOTED_MS).unref();
  return {
    onTakenOver(listener) {
      takenOver = listener;
    },
    release() {
      clearInterval(timer);
      if (laterUser() === undefined) note(0);
    },
  };
}

/** Stays when a router gives the computer another name, as after a power cut. */
function homeMark(): string {
  const home = statSync(homedir(), { throwIfNoEntry: false });
  return home ? `${home.ino} ${home.birthtimeMs}` : hostname();
}

function refuseSharedFolder(userData: string): void {
  const use = readUse(userData);
  const isInUse = Math.abs(Date.now() - Number(use?.at)) < USE_ENDS_MS;
  if (!use || !isInUse || isOwnUse(use)) return;
  throw new CannotStartError(
    `The computer "${use.computer}" is working with the same data folder:\n${userData}\n\nTwo computers that share a ` +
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

/** What a copy says that is about to end; any other comes forward without a word. */
const ENDING = 'ending';

/** The system accepts the connection even for a process that hangs: only its ending the call is an answer. */
function callForward(address: string, timeout: number): Promise<string | undefined> {
  return new Promise((resolve) => {
    const caller = connect(address).setEncoding('utf8');
    let said = '';
    caller.setTimeout(timeout, () => caller.destroy());
    caller.on('error', () => {});
    caller.on('data', (text) => {
      said += text;
    });
    caller.on('end', () => resolve(said));
    caller.on('close', () => resolve(undefined));
  });
}

/** A socket's path may only be some hundred characters long, a user-data folder's any length. */
function meetingPoint(userData: string): string {
  const name = `zorvaline-${createHash('sha256').update(userData).digest('hex').slice(0, 24)}`;
  if (process.platform === 'win32') return `\\\\.\\pipe\\${name}`;
  const own = join(userData, 'running.sock');
  return own.length < 100 ? own : join(process.env.XDG_RUNTIME_DIR || tmpdir(), `${name}.sock`);
}

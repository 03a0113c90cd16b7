import { existsSync, statSync } from 'node:fs';
import { rename, rm } from 'node:fs/promises';
import { fileURLToPath } from 'node:url';
import { Worker } from 'node:worker_threads';

import { english } from '../../../shared/i18n/english.ts';
import type { IntegrityResult } from '../../db/driver.ts';
import { MIGRATIONS } from '../../db/migrations/index.ts';
import { type InspectionKind, inspect, readCopy } from './inspect.ts';
import type { InspectorOrder, InspectorReport } from './inspector.ts';
import { restoringPath } from './rebuild.ts';

/** Up to this size a quick look costs less than starting a process for it. */
const SMALL = 16 * 1024 * 1024;

/** The bundle holds the inspector as a file of its own, beside itself. */
const INSPECTOR = fileURLToPath(
  new URL(import.meta.url.endsWith('.ts') ? './inspector.ts' : './inspector.js', import.meta.url),
);

/**
 * Looks into a database file without holding up this process, in one of its own: that can be ended at any moment,
 * and a file so damaged that reading it crashes takes nothing else along. Always answers; what `stop` ends answers
 * as a check that stopped.
 */
export function inspectInChildProcess(
  kind: InspectionKind,
  file: string,
  stop?: AbortSignal,
): Promise<IntegrityResult> {
  if (kind === 'quick' && sizeOf(file) < SMALL) return Promise.resolve(inspect(kind, file));
  return new Promise((resolve) => {
    const order: InspectorOrder = { kind, file, inspector: INSPECTOR };
    const thread = new Worker(INSPECTOR, { workerData: order });
    let pid: number | undefined;
    const end = () => pid && endProcess(pid);
    const settle = (result: IntegrityResult) => {
      pid = undefined;
      process.off('exit', end);
      stop?.removeEventListener('abort', end);
      resolve(result);
    };
    process.once('exit', end);
    stop?.addEventListener('abort', end);
    thread.on('message', (report: InspectorReport) => {
      if ('result' in report) return settle(report.result);
      pid = report.pid;
      if (stop?.aborted) end();
    });
    thread.on('error', (error) => settle({ ok: false, message: String(error), unfinished: true }));
    thread.on('exit', (code) =>
      settle({ ok: false, message: `The check stopped (${code})`, unfinished: true }),
    );
  });
}

function endProcess(pid: number): void {
  try {
    process.kill(pid, 'SIGKILL');
  } catch {
    // It has just ended by itself.
  }
}

function sizeOf(file: string): number {
  return statSync(file, { throwIfNoEntry: false })?.size ?? 0;
}

/** The files that have passed, and what they looked like then. */
const passed = new Map<string, { state: string; result: IntegrityResult }>();

/**
 * Whether the books can be worked with, and what they hold. That reads the file from end to end, so what was found holds
 * for as long as it doesn't change.
 */
export async function inspectBooks(file: string, stop?: AbortSignal): Promise<IntegrityResult> {
  const known = passed.get(file);
  if (known && known.state === stateOf(file)) return known.result;
  const result = await inspectInChildProcess('copy', file, stop);
  if (result.ok) passed.set(file, { state: stateOf(file), result });
  else passed.delete(file);
  return result;
}

/**
 * As `inspectBooks`, for a backup. The disk that spoils the database in the end has often spoilt an index before, which
 * every backup since then has too, so that a backup of which only indexes are damaged gets new ones.
 */
export async function inspectCopy(file: string, stop?: AbortSignal): Promise<IntegrityResult> {
  const result = await inspectBooks(file, stop);
  if (result.ok || result.unfinished || !isOurs(file)) return result;
  const fresh = restoringPath(file);
  try {
    const rebuilt = await inspectInChildProcess('rebuild', file, stop);
    if (!rebuilt.ok) return result;
    await rename(fresh, file);
    const repaired = await inspectBooks(file, stop);
    if (!rebuilt.message) return repaired;
    const records = rebuilt.message.split('\n').slice(0, 10).join(', ');
    const doubtful = english('errors.stored.backup_doubtful', { records });
    return { ...repaired, message: `${repaired.message}\n${doubtful}` };
  } finally {
    await rm(fresh, { force: true });
  }
}

function isOurs(file: string): boolean {
  try {
    return (
      existsSync(file) &&
      readCopy(file, (copy) => copy.prepare('SELECT 1 FROM schema_migrations').get()) !== undefined
    );
  } catch {
    return false;
  }
}

/** What SQLite says of an empty file, another program's database, half a copy and anything else. */
const IS_FOREIGN = /^(no such table|file is not a database|database disk image is malformed)/;

/** Whether a file can take the place of the books. This version would write into newer ones by rules that are out of date. */
export async function validateBackup(file: string, stop?: AbortSignal): Promise<IntegrityResult> {
  const result = await inspectCopy(file, stop);
  if (IS_FOREIGN.test(result.message)) return { ok: false, message: english('errors.stored.backup_foreign') };
  if (!result.ok || !isFromNewerVersion(file)) return result;
  return { ok: false, message: english('errors.stored.backup_newer') };
}

export const isFromNewerVersion = (file: string): boolean =>
  readCopy(file, (copy) =>
    Boolean(copy.prepare('SELECT 1 FROM schema_migrations WHERE id > ?').get(MIGRATIONS.at(-1)!.id)),
  );

function stateOf(file: string): string {
  return ['', '-wal']
    .map((end) => statSync(file + end, { throwIfNoEntry: false }))
    .map((found) => found && [found.ino, found.size, found.mtimeMs, found.ctimeMs].join(' '))
    .join();
}

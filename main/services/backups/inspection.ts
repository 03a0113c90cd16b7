import { execFile } from 'node:child_process';
import { statSync } from 'node:fs';
import { fileURLToPath } from 'node:url';

import type { IntegrityResult } from '../../db/driver.ts';
import { type InspectionKind, inspect } from './inspect.ts';

/** Up to this size a quick look costs less than starting a process for it. */
const SMALL = 16 * 1024 * 1024;

/** The bundle holds the inspector as a file of its own, beside itself. */
const INSPECTOR = fileURLToPath(
  new URL(import.meta.url.endsWith('.ts') ? './inspector.ts' : './inspector.js', import.meta.url),
);

/**
 * Looks into a database file without holding up this process. A process of its own rather than a thread: it can
 * be ended at any moment, and a file so damaged that reading it crashes takes nothing else along.
 * Always answers; what `stop` ends answers as a check that stopped.
 */
export function inspectBeside(
  kind: InspectionKind,
  file: string,
  stop?: AbortSignal,
): Promise<IntegrityResult> {
  if (kind === 'quick' && sizeOf(file) < SMALL) return Promise.resolve(inspect(kind, file));
  return new Promise((resolve) => {
    const child = execFile(
      process.execPath,
      [INSPECTOR, kind, file],
      { signal: stop, killSignal: 'SIGKILL' },
      (error, found) => {
        process.off('exit', end);
        resolve(
          readFindings(found) ?? { ok: false, message: `The check stopped (${error?.code ?? 'no answer'})` },
        );
      },
    );
    const end = () => child.kill('SIGKILL');
    process.once('exit', end);
  });
}

function readFindings(found: string): IntegrityResult | null {
  try {
    const { ok, message }: Partial<IntegrityResult> = JSON.parse(found);
    return typeof ok === 'boolean' && typeof message === 'string' ? { ok, message } : null;
  } catch {
    return null;
  }
}

function sizeOf(file: string): number {
  return statSync(file, { throwIfNoEntry: false })?.size ?? 0;
}

/** The daily check of the live books: every page, every index and every link. */
export function checkBooksThoroughly(file: string, stop?: AbortSignal): Promise<IntegrityResult> {
  return inspectBeside('thorough', file, stop);
}

/** Whether a file can take the place of the books, and what it holds. */
export function validateBackup(file: string): Promise<IntegrityResult> {
  return inspectBeside('copy', file);
}

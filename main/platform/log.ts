import { appendFileSync, mkdirSync, renameSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { inspect } from 'node:util';
import type { PlatformLog } from './platform.ts';

const FILE_LIMIT = 5 * 1024 * 1024;

export interface LogOptions {
  folder: string;
  console: 'everything' | 'problems' | 'nothing';
  fileLimit?: number;
}

/**
 * The log of this process: "main.log", and beside it "main.old.log" with the lines before it once the file
 * is full. Logging never fails its caller, so a folder without write access only costs the lines.
 */
export function openLog({ folder, console, fileLimit = FILE_LIMIT }: LogOptions): PlatformLog {
  const file = join(folder, 'main.log');
  let size = 0;
  let terminalGone = false;
  // Whoever started the program may close that terminal. As an unhandled error this would be logged, fail again, and so
  // on for ever.
  if (console !== 'nothing') {
    process.stderr.on('error', () => {
      terminalGone = true;
    });
  }
  try {
    mkdirSync(folder, { recursive: true });
    size = statSync(file).size;
  } catch {
    // Not there yet, or never will be.
  }

  function write(level: 'info' | 'warn' | 'error', message: string, detail: unknown) {
    const text = detail === undefined ? message : `${message} ${describe(detail)}`;
    const line = `[${stamp(new Date())}] [${level}] ${text}\n`;
    const told = console === 'everything' || (console === 'problems' && level !== 'info');
    if (told && !terminalGone) process.stderr.write(line);
    try {
      const bytes = Buffer.byteLength(line);
      if (size > 0 && size + bytes > fileLimit) {
        renameSync(file, join(folder, 'main.old.log'));
        size = 0;
      }
      appendFileSync(file, line);
      size += bytes;
    } catch {
      // Nothing useful is left to do with a line that can't be written.
    }
  }

  return {
    info: (message, detail) => write('info', message, detail),
    warn: (message, detail) => write('warn', message, detail),
    error: (message, detail) => write('error', message, detail),
  };
}

export function logStart(log: PlatformLog, version: string): void {
  log.info('---');
  log.info(
    `Zorvaline ${version} starting on ${process.platform} ${process.arch}, Node ${process.versions.node}`,
  );
}

/** Keeps the program running through what nobody handled: the till must go on selling. */
export function logUnhandledErrors(log: PlatformLog): void {
  process.on('uncaughtException', (error) => log.error('Uncaught exception in main process', error));
  process.on('unhandledRejection', (reason) => log.error('Unhandled rejection in main process', reason));
}

function describe(detail: unknown): string {
  if (typeof detail === 'string') return detail;
  try {
    return inspect(detail, { depth: 4, breakLength: 110, maxStringLength: 4000 });
  } catch {
    return '(a detail that could not be written)';
  }
}

function stamp(now: Date): string {
  const two = (value: number) => String(value).padStart(2, '0');
  const date = `${now.getFullYear()}-${two(now.getMonth() + 1)}-${two(now.getDate())}`;
  const time = `${two(now.getHours())}:${two(now.getMinutes())}:${two(now.getSeconds())}`;
  return `${date} ${time}.${String(now.getMilliseconds()).padStart(3, '0')}`;
}

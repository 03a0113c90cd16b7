import { spawn } from 'node:child_process';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { fileURLToPath } from 'node:url';

import { NOT_ACCEPTED } from '../outcomes.ts';
import type { Spooler } from '../spooler.ts';
import type { SpoolerReply, SpoolerRequest } from './child.ts';

const CHILD = fileURLToPath(
  new URL(import.meta.url.endsWith('.ts') ? './child.ts' : './spooler/child.js', import.meta.url),
);

/** The print queues of Windows. Its calls block and a driver can hang or crash, so each runs in a child process. */
export const windowsSpooler: Spooler = {
  list: async () => (await ask({ action: 'list' }, 15_000)).printers ?? [],
  printPdf: ({ bytes, ...order }) =>
    withFile(bytes, (file) => ask({ action: 'pdf', file, ...order }, 180_000)),
  // What is longer than the paper goes on further pages.
  sheets: async () => null,
  printRaw: ({ bytes, ...order }) =>
    withFile(bytes, (file) => ask({ action: 'raw', file, ...order }, 15_000)),
  isAway: async (printer) => (await ask({ action: 'isAway', printer }, 15_000)).isAway ?? false,
};

async function withFile(bytes: Uint8Array, work: (file: string) => Promise<unknown>): Promise<void> {
  const folder = await mkdtemp(join(tmpdir(), 'zorvaline-print-'));
  try {
    const file = join(folder, 'job');
    await writeFile(file, bytes);
    await work(file);
  } finally {
    // A virus scanner may still hold the file. That must not turn a printed job into a failed one.
    await rm(folder, { recursive: true, maxRetries: 3 }).catch(() => {});
  }
}

/** Ends at the reply, not at the child's exit: a process that is slow to end must not hold up the next job. */
function ask(request: SpoolerRequest, timeoutMs: number): Promise<SpoolerReply> {
  const { promise, resolve, reject } = Promise.withResolvers<SpoolerReply>();
  const fail = (problem?: string) => reject(new Error(problem || NOT_ACCEPTED));
  const child = spawn(process.execPath, ['--no-warnings', CHILD, JSON.stringify(request)], {
    stdio: ['ignore', 'pipe', 'ignore'],
    windowsHide: true,
  });
  const timer = setTimeout(fail, timeoutMs);
  child.on('error', reject);
  createInterface({ input: child.stdout })
    .on('line', (line) => {
      // A driver may write lines of its own.
      if (!line.startsWith('{"ok":')) return;
      const reply: SpoolerReply = JSON.parse(line);
      if (reply.ok) resolve(reply);
      else fail(reply.problem);
    })
    .on('close', fail);
  return promise.finally(() => {
    clearTimeout(timer);
    child.kill();
  });
}

import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

import { runProgram } from '../../shell/run.ts';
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
  printRaw: ({ bytes, ...order }) =>
    withFile(bytes, (file) => ask({ action: 'raw', file, ...order }, 15_000)),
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

async function ask(request: SpoolerRequest, timeout: number): Promise<SpoolerReply> {
  const args = ['--no-warnings', CHILD, JSON.stringify(request)];
  const { output } = await runProgram(process.execPath, args, { timeout });
  // The reply counts, not the exit status. A driver may have written lines before it.
  const line = output.split('\n').findLast((text) => text.startsWith('{"ok":'));
  const reply: SpoolerReply = line ? JSON.parse(line) : { ok: false };
  if (!reply.ok) throw new Error(reply.problem || NOT_ACCEPTED);
  return reply;
}

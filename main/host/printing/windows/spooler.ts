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
  async printPdf({ bytes, ...order }) {
    await ask({ action: 'pdf', ...order }, 180_000, bytes);
  },
  async printRaw({ bytes, ...order }) {
    await ask({ action: 'raw', ...order }, 15_000, bytes);
  },
};

async function ask(request: SpoolerRequest, timeout: number, input?: Uint8Array): Promise<SpoolerReply> {
  const args = ['--no-warnings', CHILD, JSON.stringify(request)];
  const { output } = await runProgram(process.execPath, args, { timeout, input });
  // The reply counts even if the process then fails to end in order. A driver may have written lines before it.
  const line = output.split('\n').findLast((text) => text.startsWith('{"ok":'));
  const reply: SpoolerReply = line ? JSON.parse(line) : { ok: false };
  if (!reply.ok) throw new Error(reply.problem || NOT_ACCEPTED);
  return reply;
}

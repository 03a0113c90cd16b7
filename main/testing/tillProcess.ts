import { spawn } from 'node:child_process';
import { once } from 'node:events';

import { AppContext } from '../host/context.ts';
import type { ChannelAnswer } from '../ipc/answers.ts';
import type { Channel } from '../ipc/contract.ts';
import type { ReplyEnvelope } from '../ipc/dispatch.ts';
import { registerAllHandlers } from '../ipc/handlers.ts';
import type { ChannelInput } from '../ipc/schemas/index.ts';
import { setPlatform } from '../platform/platform.ts';
import { CloudServices } from '../services/cloud/cloudServices.ts';
import { startLink } from './linkedTills.ts';
import { createTestPlatform } from './platform.ts';

/** A till without windows in a process of its own: this file is also what that process runs. */

type Request = { id: number; channel: string; payload: unknown };
type Answer = { id: number; reply: ReplyEnvelope; ms: number };

export type TillProcess = {
  /** Sends a request as the till's windows do. Rejects with the refusal. */
  call<C extends Channel>(channel: C, payload?: ChannelInput<C>): Promise<ChannelAnswer<C>>;
  /** How long the latest request took inside that process. */
  lastMs: number;
  /** Ends it as a power cut would. */
  kill(): Promise<void>;
};

/** `wrapper` is a command that runs it, such as `ip netns exec NAME`. */
export async function startTillProcess(userData: string, wrapper: string[] = []): Promise<TillProcess> {
  const [command, ...args] = [...wrapper, process.execPath, import.meta.filename, userData];
  const child = spawn(command!, args, { stdio: ['ignore', 'inherit', 'inherit', 'ipc'] });
  const exited = once(child, 'exit');
  const ended = exited.then(() => Promise.reject(new Error('The till has ended')));
  await Promise.race([once(child, 'message'), ended]);

  const waiting = new Map<number, (answer: Answer) => void>();
  let requests = 0;
  child.on('message', (answer: Answer) => waiting.get(answer.id)?.(answer));
  const till: TillProcess = {
    lastMs: 0,
    async call(channel, payload) {
      const id = ++requests;
      const answered = new Promise<Answer>((resolve) => waiting.set(id, resolve));
      child.send({ id, channel, payload: payload ?? null } satisfies Request);
      const { reply, ms } = await Promise.race([answered, ended]);
      waiting.delete(id);
      till.lastMs = ms;
      if (reply.ok) return reply.data as ChannelAnswer<typeof channel>;
      throw Object.assign(new Error(reply.error.message), reply.error);
    },
    async kill() {
      child.kill('SIGKILL');
      await exited;
    },
  };
  return till;
}

async function runTill(userData: string): Promise<void> {
  const platform = createTestPlatform(userData);
  setPlatform(platform);
  const app = new AppContext();
  app.cloud = new CloudServices(app, platform);
  await app.initialize();
  registerAllHandlers();
  const { link } = await startLink({ app, platform });
  process.on('disconnect', () => process.exit());
  process.on('message', async ({ id, channel, payload }: Request) => {
    const began = performance.now();
    const reply = await link.route(channel, payload);
    process.send?.({ id, reply, ms: performance.now() - began } satisfies Answer);
  });
  process.send?.('ready');
}

if (import.meta.main) await runTill(process.argv[2]!);

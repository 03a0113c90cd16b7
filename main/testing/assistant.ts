import { setTimeout as sleep } from 'node:timers/promises';

import type { ChannelInput } from '../ipc/schemas/index.ts';
import { calls, says } from './cloud/ai.ts';
import type { TestCloud } from './cloud/index.ts';
import type { Shop, ShopPerson } from './shop.ts';

type Asking = Partial<ChannelInput<'ai.send'>> & { as?: ShopPerson };
type ToolReply = { content: string; is_error?: true };

export type TestAssistant = Awaited<ReturnType<typeof switchOnAssistant>>;

/** Connects the shop to the stand-in relay and gives the business's consent. */
export async function switchOnAssistant(shop: Shop, cloud: TestCloud, { pollEveryMs = 2 } = {}) {
  await cloud.connect(shop);
  await shop.call('ai.consent', { agree: true });

  async function finished(conversation_id: number, as?: ShopPerson) {
    for (;;) {
      const { message, done } = await shop.call('ai.poll', { conversation_id }, { as });
      if (done) return { ...message, conversation_id };
      await sleep(pollEveryMs);
    }
  }

  /** Asks, and waits for the end of the answer that was written with `cloud.ai.play`. */
  async function ask(text: string, { as, ...input }: Asking = {}) {
    return finished((await shop.call('ai.send', { text, ...input }, { as })).conversation_id, as);
  }

  /** Lets the relay call tools. Gives the answer, and what the relay was sent for each call. */
  async function useTools(tools: Parameters<typeof calls>, as?: ShopPerson) {
    cloud.ai.play(calls(...tools), says('Done.'));
    const answer = await ask('Look it up', { as });
    return { answer, replies: cloud.ai.turns.at(-1)!.messages.at(-1)!.content as ToolReply[] };
  }

  /** One tool's data as the relay read it, or the words of its refusal. */
  async function useTool(name: string, input: object = {}, as?: ShopPerson) {
    const { answer, replies } = await useTools([[name, input]], as);
    const { content, is_error } = replies[0]!;
    return { answer, data: is_error ? content : JSON.parse(content) };
  }

  const offeredTools = () => (cloud.ai.turns.at(-1)!.tools as { name: string }[]).map(({ name }) => name);

  return { finished, ask, useTools, useTool, offeredTools };
}

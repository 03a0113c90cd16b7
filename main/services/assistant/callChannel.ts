import type { AppContext } from '../../host/context.ts';
import type { ChannelAnswer } from '../../ipc/answers.ts';
import type { Channel } from '../../ipc/contract.ts';
import type { ChannelInput } from '../../ipc/schemas/index.ts';

export type CallChannel = <C extends Channel>(
  channel: C,
  payload?: ChannelInput<C>,
) => Promise<ChannelAnswer<C>>;

export class ChannelRefused extends Error {
  readonly code: string;

  constructor(code: string, message: string) {
    super(message || code);
    this.code = code;
  }
}

/** Whether a channel refused for lack of a permission, or for a module that is off. */
export function isNotAllowed(error: unknown): boolean {
  return error instanceof ChannelRefused && (error.code === 'forbidden' || error.code === 'module_disabled');
}

/** Sends requests as the person of the current request scope, through every check that a screen's request meets. */
export function channelCaller(app: AppContext): CallChannel {
  return async (channel, payload) => {
    const reply = await app.dispatch(channel, payload ?? {});
    if (!reply.ok) throw new ChannelRefused(reply.error.code, reply.error.message);
    return reply.data as never;
  };
}

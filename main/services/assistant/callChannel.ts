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
  readonly details: unknown;

  constructor({ code, message, details }: { code: string; message: string; details?: unknown }) {
    super(message || code);
    this.code = code;
    this.details = details;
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
    if (!reply.ok) throw new ChannelRefused(reply.error);
    return reply.data as never;
  };
}

import { useCallback, useRef } from 'react';

import type { ChannelAnswer } from '../../main/ipc/answers.ts';
import type { Channel } from '../../main/ipc/contract.ts';
import type { EventPayloads, TypedEvent } from '../../main/ipc/events.ts';
import type { BesideRequest } from '../../main/ipc/once.ts';
import type { ChannelInput } from '../../main/ipc/schemas/index.ts';
import { RETRY_WITHIN_MS, textOfRequest } from '../../shared/link/retries.ts';

/** A channel whose fields are all optional may be called without a payload. */
export type Payload<C extends Channel, Beside = unknown> =
  Record<never, never> extends ChannelInput<C>
    ? [payload?: ChannelInput<C> & Beside]
    : [payload: ChannelInput<C> & Beside];

/** Sends a request to the main process. A refusal rejects with a `PosError`. */
export async function call<C extends Channel>(channel: C, ...payload: Payload<C>): Promise<ChannelAnswer<C>> {
  if (channel === 'app.selectImage') {
    const { chooseAndStoreImage } = await import('./chooseImage.ts');
    return chooseAndStoreImage(payload[0] as ChannelInput<'app.selectImage'>) as Promise<ChannelAnswer<C>>;
  }
  return window.pos.invoke(channel, payload[0] ?? null) as Promise<ChannelAnswer<C>>;
}

/** Subscribes to an event of the main process, and returns the function that unsubscribes. */
export function onEvent<E extends TypedEvent>(
  event: E,
  listener: (payload: EventPayloads[E]) => void,
): () => void {
  return window.pos.on(event, (payload) => listener(payload as EventPayloads[E]));
}

/** Answers arrive within milliseconds, but the second click of a double click can come half a second later. */
export const DOUBLE_PRESS = 1000;

/**
 * `booked_so_far` is what the screen shows as paid, returned or used so far of the record that the request books more
 * on. Where somebody else has booked on it since, the request is refused once.
 */
export type CallOnce = <C extends Channel>(
  channel: C,
  ...payload: Payload<C, Pick<BesideRequest, 'booked_so_far'>>
) => Promise<ChannelAnswer<C>>;

/**
 * A `call` with an idempotency key, for actions that move money or stock. A double click, or a retry soon after a lost
 * answer, sends the same key and runs once. After a refusal, or a second after an answer, the next click is a new
 * action.
 */
export function useOnce(): CallOnce {
  const keys = useRef(new Map<string, { key: string; until: number }>());
  const overtaken = useRef(new Set<string>());
  // Typed loosely inside: the union of every channel's payload is too large for the compiler.
  return useCallback(async (channel: Channel, { booked_so_far, ...payload }: BesideRequest = {}) => {
    const action = textOfRequest([channel, payload]);
    const held = keys.current.get(action);
    const key = held && held.until > Date.now() ? held.key : crypto.randomUUID();
    const keepFor = (ms: number) => keys.current.set(action, { key, until: Date.now() + ms });
    keepFor(Number.POSITIVE_INFINITY);
    // The same figure of the same record, which the screen may still show: each of several records is asked about.
    const record = Object.entries(payload).filter(([name]) => name === 'id' || name.endsWith('_id'));
    const shown = JSON.stringify([channel, record, booked_so_far]);
    const known = overtaken.current.delete(shown) ? {} : { booked_so_far };
    const request = { ...payload, ...known, request_key: key };
    const answer = await window.pos.invoke(channel, request).catch((refusal) => {
      if (refusal?.code === 'overtaken') overtaken.current.add(shown);
      keepFor(wasRefused(refusal) ? 0 : RETRY_WITHIN_MS);
      throw refusal;
    });
    keepFor(DOUBLE_PRESS);
    return answer;
  }, []) as never;
}

/** Whether the main process refused the request. After any other failure it may have run, so the key is kept. */
export function wasRefused(refusal: unknown): boolean {
  const code =
    typeof refusal === 'object' && refusal && 'code' in refusal ? String(refusal.code) : 'unexpected';
  return code !== 'unexpected' && !code.startsWith('lan_');
}

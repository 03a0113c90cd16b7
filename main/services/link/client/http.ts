import { type Agent, type IncomingMessage, type OutgoingHttpHeaders, request } from 'node:http';
import { isIPv6 } from 'node:net';

import { readBody } from '../transport/wire.ts';

/** A computer that is switched off refuses nothing; it just never answers. */
const CONNECT_TIMEOUT_MS = 8000;

/** No connection opened, so the main till has seen nothing of the request. */
export class NotReached extends Error {}

export type HubAddress = { address: string; port: number };

type Exchange = {
  path: string;
  /** For the whole exchange. */
  timeoutMs?: number;
  /** For each wait in which nothing arrives. */
  silenceMs?: number;
  /** With a body it is a POST. */
  body?: string;
  headers?: OutgoingHttpHeaders;
  agent?: Agent;
};

/** The address as the host of a URL. */
export function hostFor(address: string): string {
  return isIPv6(address) ? `[${address}]` : address;
}

/** The whole answer to one request. Rejects when no such answer arrives. */
export async function askHub(
  hub: HubAddress,
  { maxBytes, ...exchange }: Exchange & { timeoutMs: number; maxBytes: number },
): Promise<{ status: number; body: Buffer }> {
  const answer = await openAnswer(hub, exchange);
  return { status: answer.statusCode ?? 0, body: await readBody(answer, maxBytes) };
}

/** One request to a main till, never through a proxy and never redirected. Whoever asks has to read the answer. */
export function openAnswer(
  { address, port }: HubAddress,
  { path, timeoutMs, silenceMs, body, headers, agent }: Exchange,
): Promise<IncomingMessage> {
  return new Promise((resolve, reject) => {
    const method = body === undefined ? 'GET' : 'POST';
    const outgoing = request({ host: address, port, path, method, headers, agent: agent ?? false });
    const giveUp = () => outgoing.destroy(new Error('Timed out'));
    const timers = timeoutMs === undefined ? [] : [setTimeout(giveUp, timeoutMs)];
    if (silenceMs !== undefined) outgoing.setTimeout(silenceMs, giveUp);
    let isOpen = false;
    outgoing.on('socket', (socket) => {
      isOpen = !socket.connecting;
      if (isOpen) return;
      const connecting = setTimeout(giveUp, CONNECT_TIMEOUT_MS);
      timers.push(connecting);
      socket.once('connect', () => {
        isOpen = true;
        clearTimeout(connecting);
      });
    });
    outgoing.on('close', () => timers.forEach(clearTimeout));
    outgoing.on('error', ({ message }) => reject(isOpen ? new Error(message) : new NotReached(message)));
    outgoing.on('response', resolve);
    outgoing.end(body);
  });
}

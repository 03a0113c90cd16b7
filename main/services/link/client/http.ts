import { type Agent, type OutgoingHttpHeaders, request } from 'node:http';
import { isIPv6 } from 'node:net';

import { readBody } from '../transport/wire.ts';

/** A computer that is switched off refuses nothing; it just never answers. */
const CONNECT_TIMEOUT_MS = 8000;

export type HubAddress = { address: string; port: number };

type Exchange = {
  path: string;
  timeoutMs: number;
  maxBytes: number;
  /** With a body it is a POST. */
  body?: string;
  headers?: OutgoingHttpHeaders;
  agent?: Agent;
};

/** The address as the host of a URL. */
export function hostFor(address: string): string {
  return isIPv6(address) ? `[${address}]` : address;
}

/** One request to a main till, never through a proxy and never redirected. Rejects when no whole answer arrives. */
export function askHub(
  { address, port }: HubAddress,
  { path, timeoutMs, maxBytes, body, headers, agent }: Exchange,
): Promise<{ status: number; body: Buffer }> {
  return new Promise((resolve, reject) => {
    const method = body === undefined ? 'GET' : 'POST';
    const outgoing = request({ host: address, port, path, method, headers, agent: agent ?? false });
    const giveUp = () => outgoing.destroy(new Error('Timed out'));
    const timers = [setTimeout(giveUp, timeoutMs)];
    outgoing.on('socket', (socket) => {
      if (!socket.connecting) return;
      const connecting = setTimeout(giveUp, CONNECT_TIMEOUT_MS);
      timers.push(connecting);
      socket.once('connect', () => clearTimeout(connecting));
    });
    outgoing.on('close', () => timers.forEach(clearTimeout));
    outgoing.on('error', reject);
    outgoing.on('response', (response) => {
      readBody(response, maxBytes).then(
        (body) => resolve({ status: response.statusCode ?? 0, body }),
        reject,
      );
    });
    outgoing.end(body);
  });
}

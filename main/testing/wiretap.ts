import { once } from 'node:events';
import { createServer, request } from 'node:http';
import { type AddressInfo, connect, type Socket } from 'node:net';
import type { Duplex } from 'node:stream';

import { readText } from '../services/link/transport/wire.ts';

export type TappedRequest = { path: string; method: string; headers: Record<string, unknown>; body: string };

/** Somebody on the shop's network, between a linked till and the main till that listens on `hubPort`. */
export async function startWiretap(hubPort: number) {
  const sockets = new Set<Duplex>();
  const tap = {
    port: 0,
    exchanges: [] as { request: TappedRequest; answer: string }[],
    /** Gives the till another answer than the main till's, or with null none at all. */
    replaceAnswer: undefined as ((sent: TappedRequest) => string | null) | undefined,
    /** The main till has lost its power: what is open stays open without an answer, and nothing new opens. */
    silent: false,
    /** The newest live connection: its address, the till's socket, and what the main till sent after the handshake. */
    live: undefined as { path: string; till: Duplex; hub: Socket; fromHub: Buffer[] } | undefined,

    /** Sends a request to the main till. */
    async send({ path, method, headers, body }: TappedRequest): Promise<{ status?: number; body: string }> {
      const outgoing = request({
        port: hubPort,
        host: '127.0.0.1',
        path,
        method,
        headers: headers as never,
        agent: false,
      });
      const [response] = await once(outgoing.end(body), 'response');
      return { status: response.statusCode, body: await readText(response) };
    },
    close() {
      server.close();
      for (const socket of sockets) socket.destroy();
    },
  };

  const server = createServer(async (incoming, response) => {
    if (tap.silent) return;
    const { url: path = '', method = '', headers } = incoming;
    const sent = { path, method, headers, body: await readText(incoming) };
    const answer = await tap.send(sent).catch(() => null);
    if (answer) tap.exchanges.push({ request: sent, answer: answer.body });
    const body = tap.replaceAnswer ? tap.replaceAnswer(sent) : answer?.body;
    if (typeof body === 'string') response.writeHead(answer?.status ?? 200).end(body);
    else response.destroy();
  });
  server.on('connection', (socket) => sockets.add(socket));
  server.on('upgrade', ({ url: path = '', headers }, till) => {
    if (tap.silent) {
      till.destroy();
      return;
    }
    const hub: Socket = connect(hubPort, '127.0.0.1');
    const live = { path, till, hub, fromHub: [] as Buffer[] };
    tap.live = live;
    const lines = Object.entries(headers).map(([name, value]) => `${name}: ${value}\r\n`);
    hub.write(`GET ${path} HTTP/1.1\r\n${lines.join('')}\r\n`);
    hub.once('data', () => hub.on('data', (chunk: Buffer) => live.fromHub.push(chunk)));
    hub.pipe(till).pipe(hub);
    hub.on('error', () => {}).on('close', () => till.destroy());
    till.on('error', () => {}).on('close', () => hub.destroy());
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  tap.port = (server.address() as AddressInfo).port;
  return tap;
}

import { once } from 'node:events';
import { createServer, type IncomingHttpHeaders, type RequestListener, type ServerResponse } from 'node:http';
import { createServer as createSecureServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { buffer } from 'node:stream/consumers';

import type { Certificate } from './certificates.ts';

export type ReceivedRequest = { method: string; path: string; headers: IncomingHttpHeaders; body: Buffer };

export type TestServer = {
  /** Without a trailing slash. */
  readonly url: string;
  /** Every request so far, oldest first. */
  readonly requests: ReceivedRequest[];
  /** Also drops open connections. From then on the address refuses them. */
  close(): Promise<void>;
};

/**
 * An HTTP server on a free port of this computer, with a certificate an HTTPS one. A handler that never ends its
 * response plays a silent peer.
 */
export async function startHttpServer(
  handler: (request: ReceivedRequest, response: ServerResponse) => unknown,
  certificate?: Certificate,
): Promise<TestServer> {
  const requests: ReceivedRequest[] = [];
  const listener: RequestListener = async (incoming, response) => {
    const body = await buffer(incoming).catch(() => null);
    if (!body) return;
    const request = { method: incoming.method!, path: incoming.url!, headers: incoming.headers, body };
    requests.push(request);
    await handler(request, response);
  };
  const server = certificate ? createSecureServer(certificate, listener) : createServer(listener);
  await once(server.listen(0, '127.0.0.1'), 'listening');
  return {
    url: `${certificate ? 'https' : 'http'}://127.0.0.1:${(server.address() as AddressInfo).port}`,
    requests,
    close: () =>
      new Promise((resolve) => {
        server.close(() => resolve());
        server.closeAllConnections();
      }),
  };
}

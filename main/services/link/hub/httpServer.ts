import { createServer, type Server, type ServerResponse } from 'node:http';
import type { Socket } from 'node:net';

/** A linked till keeps a few dozen at most. */
const MAX_CONNECTIONS_PER_ADDRESS = 128;

/** An HTTP server that anybody on the network can reach, so nobody may hold it up with idle or endless requests. */
export function createLimitedServer(): { server: Server; close(): void } {
  const server = createServer({
    headersTimeout: 10_000,
    // For receiving a request; its answer may take as long as it needs.
    requestTimeout: 120_000,
    keepAliveTimeout: 30_000,
    connectionsCheckingInterval: 2000,
  });
  const socketsByAddress = new Map<string | undefined, Set<Socket>>();
  server.on('connection', (socket) => {
    const address = socket.remoteAddress;
    const sockets = socketsByAddress.get(address) ?? new Set();
    if (sockets.size >= MAX_CONNECTIONS_PER_ADDRESS) return void socket.destroy();
    socketsByAddress.set(address, sockets.add(socket));
    socket.on('close', () => {
      sockets.delete(socket);
      if (sockets.size === 0) socketsByAddress.delete(address);
    });
  });
  return {
    server,
    close() {
      server.close();
      for (const sockets of socketsByAddress.values()) for (const socket of sockets) socket.destroy();
    },
  };
}

export function sendJson(response: ServerResponse, status: number, body: object): void {
  // After a refusal the connection ends, so that the rest of the request is never read.
  response.writeHead(status, {
    'Content-Type': 'application/json',
    ...(status >= 400 && { Connection: 'close' }),
  });
  response.end(JSON.stringify(body));
}

/*
 * Lets tills find main tills on the local network without typing an address. A main till binds the
 * known port and replies to each matching question with a JSON description of itself. A searching
 * till sends that question to every broadcast address it can work out, gathers replies until its
 * time is up, and resolves with them sorted by name.
 */
import { createSocket } from 'node:dgram';
import { networkInterfaces } from 'node:os';

import { isUsablePort } from '../../../shared/link/ports.ts';
import { LAN_PROTOCOL, PRODUCT } from './protocol.ts';
import type { FoundHub } from './records.ts';
import { fieldsOf, textOr } from './transport/wire.ts';

/** Main tills are found by a UDP broadcast, which each of them answers. */

export const DISCOVERY_PORT = 47801;
const ASK = 'zorvaline-lan-discover';

export function answerDiscovery(
  about: () => Omit<FoundHub, 'address'>,
  port = DISCOVERY_PORT,
): { close(): void } {
  const socket = createSocket({ type: 'udp4', reuseAddr: true });
  function close() {
    try {
      socket.close();
    } catch {
      // An error has closed it already.
    }
  }
  socket.on('error', close);
  socket.on('message', (question, asker) => {
    // A forged sender can name port 0, which `send` throws at.
    if (question.toString() !== ASK || asker.port === 0) return;
    const answer = JSON.stringify({ product: PRODUCT, protocol: LAN_PROTOCOL, ...about() });
    // With a callback, a failed send is reported there; without one it would raise 'error', which
    // closes this socket for good.
    socket.send(answer, asker.port, asker.address, () => {});
  });
  socket.bind(port);
  return { close };
}

export function discoverHubs(waitMs = 1500, port = DISCOVERY_PORT): Promise<FoundHub[]> {
  return new Promise((resolve) => {
    const found = new Map<string, FoundHub>();
    const socket = createSocket('udp4');
    const timer = setTimeout(finish, waitMs);
    function finish() {
      clearTimeout(timer);
      socket.close();
      resolve([...found.values()].sort((a, b) => a.name.localeCompare(b.name)));
    }
    // A socket error ends the search early with whatever was found, so the promise never rejects.
    socket.once('error', finish);
    socket.on('message', (datagram, { address }) => {
      const { product, hub_id, name, port, version } = fieldsOf(datagram);
      if (product !== PRODUCT || typeof hub_id !== 'string' || !hub_id || !isUsablePort(port)) return;
      // One main till may answer through several addresses; keyed by its id, it is listed once,
      // with the latest answer.
      found.set(hub_id, { hub_id, name: textOr(name, 'Main till'), address, port, version: textOr(version) });
    });
    socket.bind(() => {
      // Node throws here if the socket is not bound yet.
      socket.setBroadcast(true);
      // Without a default route, as in a shop without internet, 255.255.255.255 fails while the others work.
      for (const address of broadcastAddresses()) socket.send(ASK, port, address, () => {});
    });
  });
}

function broadcastAddresses(): string[] {
  const directed = networkAddresses().map(({ address, netmask }) => {
    const mask = netmask.split('.').map(Number);
    return address
      .split('.')
      .map((octet, i) => Number(octet) | (~mask[i]! & 255))
      .join('.');
  });
  return [...new Set(['255.255.255.255', '127.0.0.1', ...directed])];
}

/** This computer's IPv4 addresses, without loopback. */
export function networkAddresses(): { address: string; netmask: string }[] {
  return Object.values(networkInterfaces()).flatMap(
    (addresses) => addresses?.filter(({ family, internal }) => family === 'IPv4' && !internal) ?? [],
  );
}

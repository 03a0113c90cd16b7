/** Raw TCP to network printers, usually on port 9100. */

import { connect } from 'node:net';

import { KeyedQueue } from '../../keyedQueue.ts';
import type { HostPrinter, PrintOutcome } from '../../platform/platform.ts';
import type { PrinterReachability } from '../../platform/records.ts';
import {
  type Connector,
  classifyPrinterError,
  formatPrinterAddress,
  type PrinterAddress,
  parsePrinterAddress,
  probePrinterAddress,
  unreachableResult,
} from '../../services/printing/reachability.ts';
import { SENT } from './outcomes.ts';

/** A check only needs the connection to open, so it hardly waits for the printer to close it. */
const CHECK_CLOSE_MS = 100;

/** Many printers refuse a second connection, and the drawer pulse of a sale may come at any moment. */
const connections = new KeyedQueue();

const timedOut = () => Object.assign(new Error('Timed out'), { code: 'ETIMEDOUT' });

function inTurn(address: PrinterAddress, task: () => Promise<void>): Promise<void> {
  return connections.run(formatPrinterAddress(address).toLowerCase(), task);
}

const connector: Connector = {
  connect: (host, port, timeoutMs) =>
    inTurn({ host, port }, () => {
      const { promise, resolve, reject } = Promise.withResolvers<void>();
      const socket = connect({ host, port, timeout: timeoutMs });
      let opened = false;
      socket.on('connect', () => {
        opened = true;
        socket.setTimeout(CHECK_CLOSE_MS).resume().end();
      });
      socket.on('timeout', () => socket.destroy(timedOut()));
      socket.on('error', (error) => opened || reject(error));
      socket.on('close', () => resolve());
      return promise;
    }),
};

export async function probeNetworkPrinter(profile: HostPrinter | null): Promise<PrinterReachability> {
  if (profile?.connection !== 'network') return unreachableResult('not_networked', profile?.address ?? null);
  return probePrinterAddress(profile.address, connector);
}

/**
 * Sends bytes over one connection, and never throws. `printingMs` is how long the printer may need to work through
 * them: it reads no faster than it prints.
 */
export async function sendRaw(
  text: string | null,
  bytes: Uint8Array,
  timeoutMs = 5000,
  printingMs = 0,
): Promise<PrintOutcome> {
  const address = parsePrinterAddress(text);
  if (!address) return { ok: false, message: unreachableResult('invalid_address', text).message };
  try {
    await inTurn(address, () => transfer(address, bytes, timeoutMs, printingMs));
    return SENT;
  } catch (error) {
    return { ok: false, message: classifyPrinterError(error, formatPrinterAddress(address)).message };
  }
}

/**
 * A finished write only means that this computer's buffer has the bytes. The printer has them when it closes its
 * side of the connection; if it breaks off before, the connection is reset.
 */
function transfer(address: PrinterAddress, bytes: Uint8Array, timeoutMs: number, printingMs: number) {
  const { promise, resolve, reject } = Promise.withResolvers<void>();
  const socket = connect({ ...address, timeout: timeoutMs, allowHalfOpen: true });
  socket.on('connect', () => {
    // Status bytes that the printer sends are read and dropped.
    socket
      .setTimeout(timeoutMs + printingMs)
      .resume()
      .end(bytes);
  });
  socket.on('timeout', () => socket.destroy(timedOut()));
  socket.on('error', reject);
  socket.on('close', () => resolve());
  return promise;
}

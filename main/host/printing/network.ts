/** Raw TCP to network printers, usually on port 9100. */

import { connect } from 'node:net';
import { setTimeout as wait } from 'node:timers/promises';

import { english } from '../../../shared/i18n/english.ts';
import { KeyedQueue } from '../../keyedQueue.ts';
import type { HostPrinter, PrintOutcome } from '../../platform/platform.ts';
import type { PrinterReachability } from '../../platform/records.ts';
import { paperStatus, paperStatusCommand } from '../../services/printing/commands.ts';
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

/** How long a printer that has answered gets to close the connection by itself. Some never do. */
const CLOSE_MS = 100;
/** What says more than a few states, such as a web server or a scale that sends its weight all day, is no printer. */
const MOST_SAID = 200;

/** How long another computer's printout may take. */
const BUSY_MS = 3000;

/** Many printers refuse a second connection, and the drawer pulse of a sale may come at any moment. */
const connections = new KeyedQueue();

const timedOut = () => Object.assign(new Error('Timed out'), { code: 'ETIMEDOUT' });
/** The printer was connected, so what it got may be on paper. */
class Unconfirmed extends Error {
  problem: 'unconfirmed' | 'out_of_paper' = 'unconfirmed';
}

function inTurn(address: PrinterAddress, task: () => Promise<void>): Promise<void> {
  return connections.run(formatPrinterAddress(address).toLowerCase(), () => onceFree(task));
}

/** A printer that is on refuses a connection while it has another one: here, another computer's printout. */
async function onceFree(task: () => Promise<void>): Promise<void> {
  for (const until = Date.now() + BUSY_MS; ; await wait(BUSY_MS / 20)) {
    try {
      return await task();
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'ECONNREFUSED' || Date.now() > until) throw error;
    }
  }
}

const connector: Connector = {
  connect: (host, port, timeoutMs) =>
    inTurn({ host, port }, () => {
      const { promise, resolve, reject } = Promise.withResolvers<void>();
      const socket = connect({ host, port, timeout: timeoutMs });
      let opened = false;
      socket.on('connect', () => {
        opened = true;
        socket.setTimeout(0).resume().end();
        setTimeout(() => socket.destroy(), CLOSE_MS);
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

type Sending = {
  timeoutMs?: number;
  /** How long the printer may need to work through the bytes: it reads no faster than it prints. */
  printingMs?: number;
  /** Whether the printer understands ESC/POS, and so can be asked if it is done. */
  escPos?: boolean;
};

/** Sends bytes over one connection, and never throws. */
export async function sendRaw(
  text: string | null,
  bytes: Uint8Array,
  sending: Sending = {},
): Promise<PrintOutcome> {
  const address = parsePrinterAddress(text);
  if (!address) return { ok: false, message: unreachableResult('invalid_address', text).message };
  try {
    await inTurn(address, () => transfer(address, bytes, sending));
    return SENT;
  } catch (error) {
    const printer = formatPrinterAddress(address);
    if (error instanceof Unconfirmed) {
      const message = english(`errors.print_problem.${error.problem}`, { printer });
      return { ok: false, unconfirmed: true, message };
    }
    return { ok: false, message: classifyPrinterError(error, printer).message };
  }
}

/**
 * A finished write only means that this computer's buffer has the bytes. The printer has them when it closes its
 * side of the connection, or when it answers a question that came after them; if it breaks off before, the connection
 * is reset.
 */
function transfer(
  address: PrinterAddress,
  bytes: Uint8Array,
  { timeoutMs = 5000, printingMs = 0, escPos = false }: Sending,
): Promise<void> {
  const { promise, resolve, reject } = Promise.withResolvers<void>();
  const socket = connect({ ...address, timeout: timeoutMs, allowHalfOpen: true });
  let connected = false;
  let confirmed = false;
  const said: number[] = [];
  socket.on('connect', () => {
    connected = true;
    socket.setTimeout(timeoutMs + printingMs);
    if (escPos) socket.write(bytes);
    socket.end(escPos ? paperStatusCommand() : bytes);
  });
  socket.on('data', (data: Buffer) => {
    if (confirmed) return;
    said.push(...data);
    const status = escPos && paperStatus(said);
    if (said.length > MOST_SAID) socket.destroy(new Unconfirmed());
    else if (status === 'no paper')
      socket.destroy(Object.assign(new Unconfirmed(), { problem: 'out_of_paper' }));
    else if (status) {
      confirmed = true;
      setTimeout(() => socket.destroy(), CLOSE_MS);
    }
  });
  socket.on('timeout', () => socket.destroy(connected ? new Unconfirmed() : timedOut()));
  socket.on('error', (error) => confirmed || reject(error));
  socket.on('close', () => resolve());
  return promise;
}

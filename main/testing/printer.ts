import { once } from 'node:events';
import { type AddressInfo, createServer, type Socket } from 'node:net';
import { join } from 'node:path';

import { createTranslator } from '../../shared/i18n/translator.ts';
import { createPrintBackend, type PrintBackend } from '../host/printing/backend.ts';
import { createOffscreen, type Offscreen } from '../host/shell/offscreen.ts';
import { applicationRoot } from '../platform/application.ts';
import type { PlatformLog } from '../platform/platform.ts';
import { paperStatusCommand } from '../services/printing/commands.ts';

export type TestPrinter = {
  /** For a printer profile with the connection "network". */
  readonly address: string;
  /** The bytes of each finished connection that carried any, oldest first. */
  readonly received: Buffer[];
  /** `performance.now()` at the first byte of each connection. */
  readonly firstBytesAt: number[];
  /**
   * "hang" accepts a connection and never reads. "break off" resets it at the first bytes. "answer" and "stay silent"
   * print, but leave it to the till to close the connection; only "answer" says when it is done. "run dry" says that it
   * has no paper. "babble" is no printer, but sends something all the time.
   */
  mode: 'print' | 'hang' | 'break off' | 'answer' | 'run dry' | 'stay silent' | 'babble';
  /** Connections are refused until `switchOn`. */
  switchOff(): Promise<void>;
  switchOn(): Promise<void>;
};

/** A network printer on this computer. Like most real ones, it takes one connection at a time. */
export async function startPrinter(): Promise<TestPrinter> {
  const sockets = new Set<Socket>();
  let busy = false;
  const server = createServer({ pauseOnConnect: true, allowHalfOpen: true }, (socket) => {
    sockets.add(socket);
    socket.on('error', () => {}).on('close', () => sockets.delete(socket));
    if (printer.mode === 'hang') return;
    if (printer.mode === 'babble') {
      const talk = setInterval(() => socket.write('ST,GS,+0001.250kg\r\n'.repeat(20)), 20);
      return void socket.on('close', () => clearInterval(talk)).resume();
    }
    if (busy) return void socket.resetAndDestroy();
    busy = true;
    const chunks: Buffer[] = [];
    socket.on('data', (chunk: Buffer) => {
      if (chunks.push(chunk) === 1) printer.firstBytesAt.push(performance.now());
      if (printer.mode !== 'break off') return;
      busy = false;
      socket.resetAndDestroy();
    });
    socket.on('end', () => {
      busy = false;
      const bytes = Buffer.concat(chunks);
      if (bytes.length > 0) printer.received.push(bytes);
      if (printer.mode === 'print') socket.end();
      // A printer may also tell of its cover or drawer, unasked.
      if (!bytes.includes(paperStatusCommand())) return;
      if (printer.mode === 'answer') socket.write(Uint8Array.of(0x14, 0, 0, 0x0f, 0));
      if (printer.mode === 'run dry') socket.write(Uint8Array.of(0x0f));
    });
    socket.resume();
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const { port } = server.address() as AddressInfo;
  const printer: TestPrinter = {
    address: `127.0.0.1:${port}`,
    received: [],
    firstBytesAt: [],
    mode: 'print',
    async switchOff() {
      for (const socket of sockets) socket.destroy();
      busy = false;
      await new Promise((resolve) => server.close(resolve));
    },
    async switchOn() {
      await once(server.listen(port, '127.0.0.1'), 'listening');
    },
  };
  return printer;
}

export type TestBackend = { backend: PrintBackend; offscreen: Offscreen; close(): Promise<void> };

/** The real print backend with an off-screen browser in `folder`. Use `Object.assign(shop.platform, backend)`. */
export function openPrintBackend(folder: string, log: PlatformLog): TestBackend {
  const offscreen = createOffscreen(join(folder, 'browser-documents'), {
    pages: join(applicationRoot, 'dist', 'renderer'),
    uploads: () => join(folder, 'uploads'),
  });
  const openWindow = () => Promise.reject(new Error('A test without a screen opens no window'));
  const translator = () => createTranslator({ lang: 'en' });
  const backend = createPrintBackend({ offscreen, openWindow, translator }, log);
  return { backend, offscreen, close: offscreen.close };
}

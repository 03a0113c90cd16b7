/*
 * Runs either end of a WebSocket on a raw socket. The handshake functions turn an HTTP upgrade
 * into a connection, which then sends and receives frames through the frame codec. Received chunks
 * pile up until enough bytes are there to decode, and each frame is then answered or handed to the
 * handlers. However a connection ends, it goes through one private method that acts once and
 * reports `onClose`. The owner must call `listen`, because neither reading nor the heartbeat
 * starts before it.
 */
import { createHash, randomBytes } from 'node:crypto';
import { type IncomingMessage, request } from 'node:http';
import type { Socket } from 'node:net';
import type { Duplex } from 'node:stream';

import { CLOSE, decodeFrames, encodeFrame, type Frame, MAX_FRAME_BYTES, PING, PONG, TEXT } from './frames.ts';

const HEARTBEAT_MS = { server: 25_000, client: 20_000 };
const HANDSHAKE_GUID = '258EAFA5-E914-47DA-95CA-C5AB0DC85B11';

export type SocketHandlers = { onMessage(text: string): void; onClose(): void };

/** One end of a WebSocket connection. It reads nothing before `listen`, and never reopens. */
export class WebSocketConnection {
  /** A longer frame ends the connection. */
  maxFrameBytes = MAX_FRAME_BYTES;
  #socket: Socket;
  #side: 'server' | 'client';
  #handlers?: SocketHandlers;
  #heartbeat?: NodeJS.Timeout;
  #open = true;
  /**
   * Starts true so that the first tick sends a ping instead of ending a connection that has had no
   * time to speak.
   */
  #heardSinceTick = true;
  #chunks: Buffer[] = [];
  #buffered = 0;
  /**
   * The shortest frame header has two bytes, so fewer cannot be decoded.
   */
  #needed = 2;

  /** `head` holds the bytes that arrived together with the handshake. */
  constructor(socket: Duplex, side: 'server' | 'client', head: Buffer) {
    this.#socket = (socket as Socket).setNoDelay(true).setTimeout(0);
    this.#side = side;
    // Puts these bytes back in front of the stream, so that `listen` reads them first.
    if (head.length > 0) socket.unshift(head);
    for (const event of ['error', 'close', 'end']) socket.on(event, () => this.#end());
  }

  get open(): boolean {
    return this.#open;
  }

  listen(handlers: SocketHandlers): void {
    this.#handlers = handlers;
    // The connection may have ended before there were handlers to tell, so the end is reported
    // now.
    if (!this.#open) {
      handlers.onClose();
      return;
    }
    this.#heartbeat = setInterval(() => this.#tick(), HEARTBEAT_MS[this.#side]).unref();
    this.#socket.on('data', (chunk: Buffer) => this.#read(chunk));
  }

  send(text: string): void {
    this.#write(text, TEXT);
  }

  close(): void {
    this.#write('', CLOSE);
    this.#end();
  }

  #write(payload: string | Buffer, opcode: number): void {
    if (!this.#open) return;
    // A peer that keeps sending but never reads would fill this process's memory.
    if (this.#socket.writableLength > 2 * this.maxFrameBytes) this.#end();
    else this.#socket.write(encodeFrame(payload, opcode, this.#side === 'client'));
  }

  /**
   * A silent peer lasts two ticks. On the server, the ping goes out after 25 seconds, and if no
   * frame has been handled by 50 seconds the connection ends.
   */
  #tick(): void {
    if (this.#heardSinceTick) this.#write('', PING);
    else this.#end();
    this.#heardSinceTick = false;
  }

  #read(chunk: Buffer): void {
    this.#chunks.push(chunk);
    this.#buffered += chunk.length;
    // Joining the chunks at every read would copy a large frame a thousand times.
    if (this.#buffered < this.#needed) return;
    let decoded: ReturnType<typeof decodeFrames>;
    try {
      decoded = decodeFrames(Buffer.concat(this.#chunks), this.maxFrameBytes);
    } catch {
      this.#end();
      return;
    }
    this.#chunks = [decoded.rest];
    this.#buffered = decoded.rest.length;
    this.#needed = decoded.needed;
    // A handler may close the connection while this loop runs, and the frames after that are
    // dropped.
    for (const frame of decoded.frames) if (this.#open) this.#handle(frame);
  }

  #handle({ opcode, payload }: Frame): void {
    this.#heardSinceTick = true;
    if (opcode === TEXT) this.#handlers?.onMessage(payload.toString());
    else if (opcode === PING) this.#write(payload, PONG);
    else if (opcode === CLOSE && this.#side === 'server') this.close();
    else if (opcode === CLOSE) this.#end();
  }

  #end(): void {
    if (!this.#open) return;
    // Set before the rest, so that the socket's own close event, or a handler that calls `close`,
    // finds nothing left to do.
    this.#open = false;
    this.#chunks = [];
    clearInterval(this.#heartbeat);
    this.#socket.destroy();
    this.#handlers?.onClose();
  }
}

function acceptKey(key: string): string {
  return createHash('sha1').update(`${key}${HANDSHAKE_GUID}`).digest('base64');
}

export function refuseUpgrade(socket: Duplex, status: '400 Bad Request' | '401 Unauthorized'): void {
  // Without a listener, a socket error would be thrown as an uncaught exception.
  socket.on('error', () => {});
  // The peer may never close its half.
  socket.end(`HTTP/1.1 ${status}\r\nConnection: close\r\n\r\n`, () => socket.destroy());
}

/** The server's side of the handshake. Null after a refusal. */
export function acceptWebSocket(
  { headers }: IncomingMessage,
  socket: Duplex,
  head: Buffer,
): WebSocketConnection | null {
  const key = headers['sec-websocket-key'];
  if (headers.upgrade?.toLowerCase() !== 'websocket' || !key) {
    refuseUpgrade(socket, '400 Bad Request');
    return null;
  }
  // Built before the answer is written, so that its error listener is already in place.
  const connection = new WebSocketConnection(socket, 'server', head);
  socket.write(
    'HTTP/1.1 101 Switching Protocols\r\nUpgrade: websocket\r\nConnection: Upgrade\r\n' +
      `Sec-WebSocket-Accept: ${acceptKey(key)}\r\n\r\n`,
  );
  return connection;
}

export class HandshakeRefused extends Error {
  readonly status: number | undefined;

  constructor(status: number | undefined) {
    super(`Refused (${status})`);
    this.status = status;
  }
}

export function connectWebSocket(url: string, timeoutMs = 8000): Promise<WebSocketConnection> {
  return new Promise((resolve, reject) => {
    const key = randomBytes(16).toString('base64');
    const handshake = request(url.replace(/^ws:/, 'http:'), {
      agent: false,
      headers: {
        Connection: 'Upgrade',
        Upgrade: 'websocket',
        'Sec-WebSocket-Key': key,
        'Sec-WebSocket-Version': '13',
      },
    });
    const timer = setTimeout(() => handshake.destroy(new Error('Timed out')), timeoutMs).unref();
    handshake.on('close', () => clearTimeout(timer));
    handshake.on('error', reject);
    handshake.on('response', ({ statusCode }) => {
      // Rejects first, since only the first settlement counts and destroying the request may raise
      // another error.
      reject(new HandshakeRefused(statusCode));
      handshake.destroy();
    });
    handshake.on('upgrade', ({ headers }, socket, head) => {
      // Only a server that read this request's key can return the matching hash.
      if (headers['sec-websocket-accept'] === acceptKey(key))
        return resolve(new WebSocketConnection(socket, 'client', head));
      socket.destroy();
      reject(new Error('Bad handshake'));
    });
    handshake.end();
  });
}

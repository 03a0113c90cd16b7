/*
 * Keeps one WebSocket open to the main till, over which events and calls come in and results go
 * out. Each connection runs through the same steps: a signed handshake, a challenge answered by a
 * hello, then a welcome that counts as being up. However it ends, control passes through one
 * method that clears the stream, plans the next try and reports the link as down. The stream field
 * guards against two connections at once, and the stopped flag keeps anything from reopening after
 * a stop.
 */
import { AppError } from '../../../errors.ts';
import { toClientError } from '../../../ipc/clientError.ts';
import type { TypedEvent } from '../../../ipc/events.ts';
import type { PlatformAdapter } from '../../../platform/platform.ts';
import { type ClientMessage, type HubMessage, LOCAL_ONLY_EVENTS } from '../protocol.ts';
import type { LanLink } from '../records.ts';
import { nonce, signParts } from '../transport/crypto.ts';
import { SealedStream } from '../transport/sealedStream.ts';
import { connectWebSocket, HandshakeRefused } from '../transport/webSocket.ts';
import { fromWire, toWire } from '../transport/wire.ts';
import { capabilitiesOf, runCall } from './calls.ts';
import { hostFor } from './http.ts';

const FIRST_BACKOFF_MS = 1000;
const LONGEST_BACKOFF_MS = 15_000;
const WELCOME_TIMEOUT_MS = 10_000;

type Stream = SealedStream<ClientMessage, HubMessage>;

export type LiveListeners = {
  /** The time by the main till's clock. */
  now(): number;
  asset(name: string): AsyncIterable<Buffer>;
  onUp(welcome: Extract<HubMessage, { t: 'welcome' }>): void;
  /**
   * 'unlinked' means that the handshake was refused with status 401; every other ending is
   * 'unreachable'.
   */
  onDown(problem: 'unlinked' | 'unreachable'): void;
};

/** A linked till's connection for the main till's events and calls. It reopens itself until it is stopped. */
export class LiveConnection {
  #link: LanLink;
  #key: Buffer;
  #local: PlatformAdapter;
  #listeners: LiveListeners;
  /**
   * Null while nothing is open, 'opening' during the handshake, and afterwards the stream itself.
   * Any value but null makes connect() return at once.
   */
  #stream: Stream | 'opening' | null = null;
  /**
   * True from the beginning, so a connect() before start() does nothing.
   */
  #stopped = true;
  #retry?: NodeJS.Timeout;
  #backoffMs = FIRST_BACKOFF_MS;

  constructor(link: LanLink, key: Buffer, local: PlatformAdapter, listeners: LiveListeners) {
    this.#link = link;
    this.#key = key;
    this.#local = local;
    this.#listeners = listeners;
  }

  start(): void {
    this.#stopped = false;
    this.connect();
  }

  stop(): void {
    this.#stopped = true;
    clearTimeout(this.#retry);
    this.drop();
  }

  get heard(): number | undefined {
    return this.#stream === 'opening' ? undefined : this.#stream?.received;
  }

  /** Ends the connection; the next one follows by itself. */
  drop(): void {
    // During the handshake there is no socket to close yet, so a stop at that moment is caught up
    // on in #listen.
    if (this.#stream !== 'opening') this.#stream?.socket.close();
  }

  /** Does nothing while a connection is open or being opened. */
  connect(): void {
    if (this.#stopped || this.#stream) return;
    // A caller may connect before the planned retry is due; the old timer must not remain to fire
    // later.
    clearTimeout(this.#retry);
    this.#stream = 'opening';
    // Read afresh for each try, because LanClient changes the address in this same link object
    // when it finds the main till elsewhere.
    const { address, port, device_ref } = this.#link;
    const [at, id] = [this.#listeners.now(), nonce()];
    const query = `device=${device_ref}&at=${at}&nonce=${id}&sig=${signParts(this.#key, ['ws', at, id])}`;
    connectWebSocket(`ws://${hostFor(address)}:${port}/lan/ws?${query}`).then(
      (socket) => this.#listen(new SealedStream(socket, this.#key, id)),
      (error) =>
        this.#ended(error instanceof HandshakeRefused && error.status === 401 ? 'unlinked' : 'unreachable'),
    );
  }

  #listen(stream: Stream): void {
    this.#stream = stream;
    // A main till that accepts the socket but never sends its welcome would otherwise hold this
    // till in a connection that is of no use. Closing it leads to a retry.
    const welcomeTimer = setTimeout(() => stream.socket.close(), WELCOME_TIMEOUT_MS).unref();
    stream.listen(
      (message) => {
        if (message.t === 'welcome') clearTimeout(welcomeTimer);
        this.#receive(stream, message);
      },
      () => {
        clearTimeout(welcomeTimer);
        this.#ended('unreachable');
      },
    );
    if (this.#stopped) this.drop();
  }

  #receive(stream: Stream, message: HubMessage): void {
    const local = this.#local;
    if (message.t === 'challenge') {
      stream.peerId = message.connection;
      stream.send({ t: 'hello', capabilities: capabilitiesOf(local), version: local.version });
    } else if (message.t === 'welcome') {
      // Reset by the welcome and not by the open socket, so that a main till which accepts
      // connections but never welcomes is asked less and less often.
      this.#backoffMs = FIRST_BACKOFF_MS;
      this.#listeners.onUp(message);
    } else if (message.t === 'event' && !LOCAL_ONLY_EVENTS.has(message.channel)) {
      local.broadcast(message.channel as TypedEvent, message.payload as never);
    } else if (message.t === 'call') {
      const { id, method, args } = message;
      // Calls are not awaited, so a dialog left open does not hold up later messages. Results may
      // therefore go out in another order than the calls came in, and the id tells which is which.
      runCall(local, this.#listeners.asset, method, args.map(fromWire)).then(
        (value) => stream.send({ t: 'result', id, ok: true, value: toWire(value) }),
        (error: Error) => {
          const refusal = error instanceof AppError ? toClientError(error, method) : undefined;
          stream.send({ t: 'result', id, ok: false, error: error.message, refusal });
        },
      );
    }
  }

  #ended(problem: 'unlinked' | 'unreachable'): void {
    this.#stream = null;
    if (this.#stopped) return;
    this.#retry = setTimeout(() => this.connect(), this.#backoffMs).unref();
    // The waits are 1, 2, 4 and 8 seconds, then 15 each time, as 16 is over the limit.
    this.#backoffMs = Math.min(this.#backoffMs * 2, LONGEST_BACKOFF_MS);
    // Told last, when the stream is cleared and the retry is set, so a listener that finds a new
    // address can call connect() and replace that retry.
    this.#listeners.onDown(problem);
  }
}

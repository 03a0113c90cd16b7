import { randomBytes } from 'node:crypto';

import { msg } from '../../../../shared/i18n/descriptor.ts';
import { AppError, invalid } from '../../../errors.ts';
import type { DataChanged } from '../../../ipc/events.ts';
import type { ClientMessage, HubMessage } from '../protocol.ts';
import { nonce } from '../transport/crypto.ts';
import { MAX_FRAME_BYTES } from '../transport/frames.ts';
import { SealedStream } from '../transport/sealedStream.ts';
import type { WebSocketConnection } from '../transport/webSocket.ts';
import { fromWire, textOr, toWire } from '../transport/wire.ts';
import { ChangeThrottle } from './changeThrottle.ts';
import type { Device } from './devices.ts';

const HELLO_TIMEOUT_MS = 10_000;
const MAX_HELLO_BYTES = 4096;
const DEFAULT_CALL_TIMEOUT_MS = 60_000;
/** A person has five minutes to answer; the till waits a little longer for its whole request. */
const PERSON_MS = 300_000;

const CALL_TIMEOUT: ReadonlyMap<string, number> = new Map([
  ['print', 120_000],
  ['chooseDirectory', PERSON_MS],
  ['chooseFile', PERSON_MS],
  ['saveFile', PERSON_MS],
  ['confirm', PERSON_MS],
  ['biometric.verify', PERSON_MS],
]);

/** Also a slow link delivers sooner. A network that was gone for a while resends what got lost only after some time. */
const STUCK_MS = 5000;

type WaitingCall = { resolve(value: unknown): void; reject(error: Error): void; timer: NodeJS.Timeout };

/** The main till's end of one linked till's live connection. It counts only from the till's hello on. */
export class LiveTill {
  readonly device: Device;
  capabilities: readonly string[] = [];
  #stream: SealedStream<HubMessage, ClientMessage>;
  #changes = new ChangeThrottle((channel) =>
    this.send({ t: 'event', channel: 'event.dataChanged', payload: { channel } }),
  );
  #waiting = new Map<string, WaitingCall>();
  /** The latest messages that may not have reached the till. */
  #unheard: { number: number; at: number }[] = [];

  constructor(
    device: Device,
    socket: WebSocketConnection,
    clientId: string,
    { onHello, onClose }: { onHello(): void; onClose(): void },
  ) {
    this.device = device;
    const id = nonce();
    this.#stream = new SealedStream(socket, device.key, id);
    this.#stream.peerId = clientId;
    socket.maxFrameBytes = MAX_HELLO_BYTES;
    const helloTimer = setTimeout(() => socket.close(), HELLO_TIMEOUT_MS).unref();
    this.#stream.listen(
      (message) => {
        if (message.t === 'result') this.#settle(message);
        if (message.t !== 'hello') return;
        clearTimeout(helloTimer);
        socket.maxFrameBytes = MAX_FRAME_BYTES;
        this.capabilities = Array.isArray(message.capabilities) ? message.capabilities.map(String) : [];
        onHello();
      },
      () => {
        clearTimeout(helloTimer);
        for (const id of this.#waiting.keys()) this.#take(id)?.reject(this.#disconnected());
        onClose();
      },
    );
    this.send({ t: 'challenge', connection: id });
  }

  send(message: HubMessage): void {
    if (!this.#stream.send(message)) return;
    this.#unheard = [...this.#unheard.slice(-99), { number: this.#stream.sent, at: performance.now() }];
  }

  /**
   * Whether news was stuck on its way when a request came, so that the till showed old figures. A large file may hold it
   * up for longer.
   */
  isBehind(heard: number, cameAt: number): boolean {
    this.#unheard = this.#unheard.filter(({ number }) => number > heard);
    const [oldest] = this.#unheard;
    return oldest !== undefined && cameAt - oldest.at > STUCK_MS && this.#waiting.size === 0;
  }

  /** A till hears of its own writes at once. */
  sendEvent(event: string, payload: unknown, isOwn: boolean): void {
    const change = event === 'event.dataChanged' && !isOwn ? (payload as DataChanged) : {};
    if (change.channel && !change.reason && !change.tables) this.#changes.changed(change.channel);
    else this.send({ t: 'event', channel: event, payload });
  }

  close(): void {
    this.#stream.socket.close();
  }

  /** Asks the till to do what only it can: print on its printer, show a dialog. */
  call<Result>(method: string, ...args: unknown[]): Promise<Result> {
    if (!this.#stream.socket.open) return Promise.reject(this.#disconnected());
    const id = randomBytes(8).toString('base64url');
    return new Promise((resolve, reject) => {
      const timer = setTimeout(
        () => this.#take(id)?.reject(new Error(`${this.device.name} did not answer`)),
        CALL_TIMEOUT.get(method) ?? DEFAULT_CALL_TIMEOUT_MS,
      ).unref();
      this.#waiting.set(id, { resolve, reject, timer });
      const isSent = this.#stream.send({ t: 'call', id, method, args: args.map(toWire) });
      if (!isSent) this.#take(id)?.reject(invalid(msg('errors.lan.too_large_here')));
    });
  }

  #settle(result: Extract<ClientMessage, { t: 'result' }>): void {
    const call = this.#take(result.id);
    if (result.ok) {
      call?.resolve(fromWire(result.value));
    } else if (result.refusal) {
      const { code, key, params, message, details } = result.refusal;
      call?.reject(new AppError(code, key ? { key, params } : message, details));
    } else {
      call?.reject(new Error(textOr(result.error, 'The till could not do that')));
    }
  }

  #take(id: string): WaitingCall | undefined {
    const call = this.#waiting.get(id);
    this.#waiting.delete(id);
    clearTimeout(call?.timer);
    return call;
  }

  #disconnected(): Error {
    return new Error(`${this.device.name} disconnected`);
  }
}

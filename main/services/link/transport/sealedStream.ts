import { seal, unsealObject } from './crypto.ts';
import { MAX_FRAME_BYTES } from './frames.ts';
import type { WebSocketConnection } from './webSocket.ts';

type Envelope<Message> = { connection: string; number: number; message: Message };

/**
 * The sealed messages of one live connection. Each carries the id that its receiver chose for this connection, and a
 * rising number: a recorded one fits neither a later moment, nor another connection, nor the other direction.
 */
export class SealedStream<Outgoing, Incoming> {
  /** The id that the other end chose. */
  peerId = '';
  readonly socket: WebSocketConnection;
  #key: Buffer;
  #ownId: string;
  #sent = 0;
  #received = 0;

  constructor(socket: WebSocketConnection, key: Buffer, ownId: string) {
    this.socket = socket;
    this.#key = key;
    this.#ownId = ownId;
  }

  /** The number of the newest message that was sent. */
  get sent(): number {
    return this.#sent;
  }

  /** The number of the newest message that arrived. */
  get received(): number {
    return this.#received;
  }

  /** False for a message that is too long: the other end would drop the connection. */
  send(message: Outgoing): boolean {
    const envelope: Envelope<Outgoing> = { connection: this.peerId, number: ++this.#sent, message };
    const sealed = seal(this.#key, envelope);
    if (sealed.length > MAX_FRAME_BYTES) return false;
    this.socket.send(sealed);
    return true;
  }

  /** Whatever does not unseal or does not fit is dropped. */
  listen(onMessage: (message: Incoming) => void, onClose: () => void): void {
    this.socket.listen({
      onClose,
      onMessage: (text) => {
        const envelope = unsealObject<Envelope<Incoming>>(this.#key, text);
        if (envelope?.connection !== this.#ownId || !(envelope.number > this.#received)) return;
        this.#received = envelope.number;
        if (envelope.message) onMessage(envelope.message);
      },
    });
  }
}

import type { ApiClient } from '../cloud/apiClient.ts';
import { Timer } from './timer.ts';

const SECOND = 1000;
const MINUTE = 60 * SECOND;

export type LiveStreamListener = {
  /** None while sync is switched off. */
  client(): ApiClient | undefined;
  onReady(): void;
  onHead(head: number): void;
  /** A stream that was ready has ended. */
  onLost(): void;
};

/** Keeps the server's wake-up stream open. It carries no records, and its failures only delay the next attempt. */
export class LiveStream {
  #listener: LiveStreamListener;
  #timer = new Timer();
  #open: AbortController | undefined;
  #failures = 0;
  #live = false;

  constructor(listener: LiveStreamListener) {
    this.#listener = listener;
  }

  get live(): boolean {
    return this.#live;
  }

  /** Tries now, in place of an attempt that waits. An open stream stays. */
  connect(): void {
    if (!this.#open) this.#timer.set(0, () => void this.#listen());
  }

  stop(): void {
    this.#timer.clear();
    this.#open?.abort();
    this.#open = undefined;
    this.#failures = 0;
    this.#live = false;
  }

  async #listen(): Promise<void> {
    const open = new AbortController();
    this.#open = open;
    const delay = await this.#attempt(open.signal);
    if (open.signal.aborted) return;
    this.#open = undefined;
    if (this.#live) {
      this.#live = false;
      this.#listener.onLost();
    }
    this.#timer.set(delay, () => void this.#listen());
  }

  /** Resolves when the stream ends, with the wait before the next attempt. */
  async #attempt(signal: AbortSignal): Promise<number> {
    // So that the tills of all shops don't come back to a restarted server in the same instant.
    const jitter = Math.floor(Math.random() * SECOND);
    const onReady = () => {
      if (signal.aborted) return;
      this.#failures = 0;
      this.#live = true;
      this.#listener.onReady();
    };
    const onHead = (head: number) => {
      if (!signal.aborted) this.#listener.onHead(head);
    };
    try {
      const client = this.#listener.client();
      if (!client) return MINUTE;
      return (await client.watchSync({ onReady, onHead }, signal)) ? SECOND + jitter : 15 * MINUTE;
    } catch {
      return signal.aborted ? 0 : Math.min(MINUTE, 2 * SECOND * 2 ** Math.min(this.#failures++, 5)) + jitter;
    }
  }
}

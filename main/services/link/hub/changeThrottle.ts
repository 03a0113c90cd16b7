const SHORTEST_PAUSE_MS = 1000;

/**
 * Spaces out the news of other tills' writes. Each makes a till reload its live queries from the main till, so
 * passing all of them on would load it with the square of the number of tills. The first of a channel goes at once,
 * and the last is never lost.
 */
export class ChangeThrottle {
  #send: (channel: string) => void;
  /** The channels that are pausing, and whether another write has come meanwhile. */
  #pausing = new Map<string, boolean>();

  constructor(send: (channel: string) => void) {
    this.#send = send;
  }

  changed(channel: string): void {
    const isPausing = this.#pausing.has(channel);
    this.#pausing.set(channel, isPausing);
    if (isPausing) return;
    this.#send(channel);
    // Of random length, or all tills would reload in the same moment.
    setTimeout(() => this.#endPause(channel), SHORTEST_PAUSE_MS * (1 + Math.random())).unref();
  }

  #endPause(channel: string): void {
    const isDue = this.#pausing.get(channel);
    this.#pausing.delete(channel);
    if (isDue) this.changed(channel);
  }
}

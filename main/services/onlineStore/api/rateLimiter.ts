export type Sleep = (ms: number) => Promise<unknown>;

/** Spaces the requests to one store evenly, in the order in which they ask. */
export class RateLimiter {
  readonly #gap: number;
  readonly #clock: () => number;
  readonly #sleep: Sleep;
  #next = 0;

  constructor(perMinute: number, clock: () => number, sleep: Sleep) {
    this.#gap = 60_000 / Math.max(1, perMinute);
    this.#clock = clock;
    this.#sleep = sleep;
  }

  async take(): Promise<void> {
    const now = this.#clock();
    const slot = Math.max(now, this.#next);
    this.#next = slot + this.#gap;
    if (slot > now) await this.#sleep(slot - now);
  }

  /** Holds every later request back until `ms` from now. */
  backOff(ms: number): void {
    this.#next = Math.max(this.#next, this.#clock() + ms);
  }
}

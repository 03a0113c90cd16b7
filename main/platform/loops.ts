import { platform } from './platform.ts';

export type LoopTiming = {
  /** Milliseconds between passes. */
  every: number;
  /** Milliseconds until the first pass; at once when left out. */
  first?: number;
};

/** What a loop asks of the clock; tests hand in one that they wind themselves. */
export type Clock = {
  setTimer(fn: () => void, ms: number): unknown;
  clearTimer(timer: unknown): void;
};

const systemClock: Clock = {
  // A loop never keeps the program alive by itself.
  setTimer: (fn, ms) => setTimeout(fn, ms).unref(),
  clearTimer: (timer) => clearTimeout(timer as NodeJS.Timeout),
};

/**
 * Work that the main process does again and again beside the requests. Passes never overlap, a failed pass is
 * logged and the next one comes at its time, and starting again only begins the timing anew.
 */
export class Loop {
  readonly name: string;
  #pass: () => unknown;
  #clock: Clock;
  #timer: unknown = null;
  #timing: LoopTiming | null = null;
  #busy = false;

  constructor(name: string, pass: () => unknown, clock: Clock = systemClock) {
    this.name = name;
    this.#pass = pass;
    this.#clock = clock;
  }

  get running(): boolean {
    return this.#timing !== null;
  }

  start(timing: LoopTiming): void {
    this.stop();
    this.#timing = timing;
    this.#wait(timing.first ?? 0);
  }

  stop(): void {
    this.#clock.clearTimer(this.#timer);
    this.#timing = null;
  }

  #wait(ms: number): void {
    const timing = this.#timing;
    this.#timer = this.#clock.setTimer(() => {
      if (this.#timing !== timing || !timing) return;
      this.#wait(timing.every);
      void this.#run();
    }, ms);
  }

  async #run(): Promise<void> {
    if (this.#busy) return;
    this.#busy = true;
    try {
      await this.#pass();
    } catch (error) {
      platform().log.warn(`${this.name} failed`, error);
    } finally {
      this.#busy = false;
    }
  }
}

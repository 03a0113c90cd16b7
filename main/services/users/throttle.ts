import type { NodeSqliteDriver } from '../../db/driver.ts';

const FREE_FAILURES = 5;
const FIRST_PAUSE = 2_000;
const LONGEST_PAUSE = 60_000;

/** Slows down guessing: after five wrong secrets in a row each attempt waits, 2 s at first and doubling to a minute. */
export class Throttle {
  #failures = 0;
  #failedAt = 0;
  #queue: Promise<unknown> = Promise.resolve();

  /** Attempts run one after the other, or a thousand sent at once would all pass before the first had failed. */
  attempt<T>(check: () => Promise<T>): Promise<T> {
    const turn = this.#queue.then(() => this.#pause()).then(check);
    this.#queue = turn.catch(() => undefined);
    return turn;
  }

  fail(): void {
    this.#failures += 1;
    this.#failedAt = Date.now();
  }

  /** Where no success may reset the count: each full minute without a failure takes one off instead. */
  failAndForgetOld(): void {
    const quietMinutes = Math.max(0, Math.floor((Date.now() - this.#failedAt) / LONGEST_PAUSE));
    this.#failures = Math.max(0, this.#failures - quietMinutes);
    this.fail();
  }

  reset(): void {
    this.#failures = 0;
  }

  /** Counts from the last failure. */
  async #pause(): Promise<void> {
    if (this.#failures < FREE_FAILURES) return;
    const pause = Math.min(FIRST_PAUSE * 2 ** (this.#failures - FREE_FAILURES), LONGEST_PAUSE);
    // The clock may have been set back meanwhile.
    const left = Math.min(this.#failedAt + pause - Date.now(), pause);
    if (left > 0) await new Promise((resolve) => setTimeout(resolve, left));
  }
}

const throttles = new WeakMap<NodeSqliteDriver, Map<string, Throttle>>();

/** Kept in memory for as long as the database is open, so `key` must come from a bounded set. */
export function throttleFor(db: NodeSqliteDriver, key: string): Throttle {
  const known = throttles.get(db) ?? new Map<string, Throttle>();
  const throttle = known.get(key) ?? new Throttle();
  throttles.set(db, known.set(key, throttle));
  return throttle;
}

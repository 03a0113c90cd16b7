import { msg } from '../../../shared/i18n/descriptor.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { AppError } from '../../errors.ts';
import type { Person } from './person.ts';

const FREE_FAILURES = 5;
const FIRST_PAUSE = 2_000;
const LONGEST_PAUSE = 60_000;

/**
 * Slows down guessing: after five wrong secrets in a row nothing more is tried for 2 s, doubling with each further one up
 * to a minute. Whoever comes earlier is told how long to wait, and screens then send the secret again by themselves.
 */
export class Throttle {
  #failures = 0;
  #failedAt = 0;
  #queue: Promise<unknown> = Promise.resolve();

  /** Attempts run one after the other, or a thousand sent at once would all pass before the first had failed. */
  attempt<T>(check: () => Promise<T>): Promise<T> {
    const turn = this.#queue.then(() => {
      this.#refuseTooSoon();
      return check();
    });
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
  #refuseTooSoon(): void {
    if (this.#failures < FREE_FAILURES) return;
    const pause = Math.min(FIRST_PAUSE * 2 ** (this.#failures - FREE_FAILURES), LONGEST_PAUSE);
    // The clock may have been set back meanwhile.
    const left = Math.min(this.#failedAt + pause - Date.now(), pause);
    if (left <= 0) return;
    const text = msg('errors.auth.too_many_tries', { seconds: String(Math.ceil(left / 1000)) });
    throw new AppError('too_many_attempts', text, { wait_ms: left }, 429);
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

/**
 * Wrong PINs, passwords and codes count together for each person, wherever they are asked for. A PIN without a name is a
 * guess at everybody's: these count apart, and no sign-in resets them, or a cashier could make up for guesses with
 * their own PIN.
 */
export function slowGuessing<Answer>(
  db: NodeSqliteDriver,
  target: Person | 'anybody' | undefined,
  prove: () => Promise<Answer>,
): Promise<Answer> {
  if (!target) return prove();
  const anybody = target === 'anybody';
  // By name, since one attempt is tested against everybody whose name differs only in case.
  const throttle = throttleFor(db, anybody ? 'unnamed PIN' : `sign-in ${target.username.toLowerCase()}`);
  return throttle.attempt(async () => {
    try {
      const answer = await prove();
      if (!anybody) throttle.reset();
      return answer;
    } catch (refusal) {
      if (refusal instanceof AppError && ['invalid_credentials', 'invalid_code'].includes(refusal.code)) {
        if (anybody) throttle.failAndForgetOld();
        else throttle.fail();
      }
      throw refusal;
    }
  });
}

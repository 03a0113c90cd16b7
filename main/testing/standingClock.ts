import { mock } from 'node:test';

/**
 * Sends a request that says how long ago something was, such as when a shelf was counted. The clock stands still until the
 * program has read that: a busy computer may take longer than passes between two things that a test does.
 */
export async function whileClockStands<T>(send: () => Promise<T>): Promise<T> {
  mock.timers.enable({ apis: ['Date'], now: Date.now() });
  try {
    return await send();
  } finally {
    mock.timers.reset();
  }
}

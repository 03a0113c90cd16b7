/*
 * Trades returning price lists at random for two days from one seed, expects no complaints and
 * five entries in `done`, and closes the shop even after a failure.
 */
import { beforeEach, expect, test } from 'vitest';
import { repeatable } from './repeatable.ts';
import { ReturningLists } from './returningLists.ts';

/** Set SEED to try another run. */
const seed = Number(process.env.SEED ?? 6);

beforeEach(() => repeatable());

test('only what was changed in a list is news, whatever other lists came in since', async () => {
  const lists = new ReturningLists(seed);
  try {
    expect(await lists.trade({ from: '2026-01-29', days: 2, steps: 40 })).toEqual([]);
    expect(lists.done.size).toBe(5);
  } finally {
    lists.shop.close();
  }
});

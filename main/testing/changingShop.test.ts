/*
 * Runs five seeded days of a ChangingShop and expects an empty list of problems, with restoring
 * tallied more than once; the shop is closed even when an expectation fails.
 */
import { beforeEach, expect, test } from 'vitest';
import { ChangingShop } from './changingShop.ts';
import { repeatable } from './repeatable.ts';

/** Set SEED to try another run. */
const seed = Number(process.env.SEED ?? 1);

beforeEach(() => repeatable());

test('a shop keeps its money, stock and rights right while settings and people change and backups come back', async () => {
  const trading = new ChangingShop(seed);
  try {
    expect(await trading.trade({ from: '2026-01-29', days: 5, steps: 50 })).toEqual([]);
    expect(trading.done.get('restore')).toBeGreaterThan(1);
  } finally {
    trading.shop.close();
  }
});

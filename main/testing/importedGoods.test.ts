/*
 * Runs four days of random trading with goods from spreadsheets, repeatable by its seed, and
 * expects `trade` to report no problem.
 */
import { beforeEach, expect, test } from 'vitest';
import { ImportedGoods } from './importedGoods.ts';
import { repeatable } from './repeatable.ts';

/** Set SEED to try another run. */
const seed = Number(process.env.SEED ?? 1);

beforeEach(() => repeatable());

test('goods from spreadsheets keep their prices, stock and worth, whether they are counted or not', async () => {
  const trading = new ImportedGoods(seed);
  try {
    expect(await trading.trade({ from: '2026-01-29', days: 4, steps: 40 })).toEqual([]);
    expect(trading.done.size).toBeGreaterThan(8);
  } finally {
    // Closes the shop even when an expectation above fails.
    trading.shop.close();
  }
});

/*
 * Runs two days of random list imports from a repeatable seed and expects `trade` to report no
 * problem.
 */
import { beforeEach, expect, test } from 'vitest';
import { ImportedFiles } from './importedFiles.ts';
import { repeatable } from './repeatable.ts';

/** Set SEED to try another run. */
const seed = Number(process.env.SEED ?? 1);

beforeEach(() => repeatable());

test('goods stay the same with their stock, prices and worth, however the lists of them are written', async () => {
  const shop = new ImportedFiles(seed);
  try {
    expect(await shop.trade({ from: '2026-01-29', days: 2, steps: 30 })).toEqual([]);
    expect(shop.done.size).toBeGreaterThan(2);
  } finally {
    // Closes the shop even when an expectation above fails.
    shop.shop.close();
  }
});

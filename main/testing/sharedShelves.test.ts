/*
 * Runs four days of random trade on two computers, and expects no complaint from the comparison
 * with the real shelves.
 */
import { beforeEach, expect, test } from 'vitest';
import { repeatable } from './repeatable.ts';
import { SharedShelves } from './sharedShelves.ts';

/** Set SEED to try another run. */
const seed = Number(process.env.SEED ?? 1);

beforeEach(() => repeatable());

test('computers that sell, move and count the same goods apart agree on what lies on the shelves and what was lost', async () => {
  const shelves = await SharedShelves.open(seed, 2);
  try {
    expect(await shelves.trade({ from: '2026-01-05', days: 4, steps: 50 })).toEqual([]);
    // Without this, the run could pass though no list was ever applied at two computers.
    expect(shelves.done.get('stock_counts twice')).toBeGreaterThan(0);
  } finally {
    await shelves.business.close();
  }
});

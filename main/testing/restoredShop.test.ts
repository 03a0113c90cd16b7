/*
 * Trades four random days for every seed and expects no complaints. At least one restore must have
 * happened as well, or the run would not have tested what it is for.
 */
import { beforeEach, expect, test } from 'vitest';
import { repeatable } from './repeatable.ts';
import { RestoredShop } from './restoredShop.ts';

/** Such as SEEDS=11,12,13 for other days. */
const SEEDS = process.env.SEEDS?.split(',').map(Number) ?? [1];

beforeEach(() => repeatable());

test.each(SEEDS)(
  'a shop that goes back to backups has everything right again once its papers are entered (%i)',
  async (seed) => {
    const trading = new RestoredShop(seed);
    expect(await trading.trade({ from: '2026-03-02', days: 4, steps: 25 })).toEqual([]);
    expect(trading.done.get('restore')).toBeGreaterThan(0);
  },
);

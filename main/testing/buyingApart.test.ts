/*
 * Runs the purchasing simulation on three computers and expects no differences, and that certain
 * actions took place at least once.
 */
import { beforeEach, expect, test } from 'vitest';
import { BuyingApart } from './buyingApart.ts';
import { repeatable } from './repeatable.ts';

/** Set SEED to try another run. */
const seed = Number(process.env.SEED ?? 6);

beforeEach(() => repeatable());

test('three computers that meet every third day buy, sell and pay as one business', async () => {
  const business = await BuyingApart.open(seed, 3);
  try {
    // Days count from 0, so the computers meet after days 2 and 5.
    const syncs = (day: number) => day % 3 === 2;
    expect(await business.trade({ from: '2026-01-30', days: 6, steps: 40, syncs })).toEqual([]);
    expect([...business.done.keys()]).toEqual(
      expect.arrayContaining(['receive twice', 'pay twice', 'sendBack', 'takeBackWrong']),
    );
  } finally {
    await business.close();
  }
});

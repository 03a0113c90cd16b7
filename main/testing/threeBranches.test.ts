/*
 * Trades at random in three branches and expects no disagreement with the plain sums kept beside
 * them, first on one shared database, then on three that sync.
 */
import { beforeEach, expect, test } from 'vitest';
import { repeatable } from './repeatable.ts';
import { ThreeBranches } from './threeBranches.ts';

/** Set SEED to try another run. */
const seed = Number(process.env.SEED ?? 1);

beforeEach(() => repeatable());

test('three branches on one computer keep their goods, money and reports apart, over the end of a month', async () => {
  const business = await ThreeBranches.open(seed, 1);
  try {
    expect(await business.trade({ from: '2026-01-29', days: 5, steps: 60 })).toEqual([]);
    expect([...business.done.keys()].length).toBeGreaterThan(14);
  } finally {
    await business.close();
  }
});

test('so do branches with a computer each that meet every third day, when one joins late and one is replaced', async () => {
  const business = await ThreeBranches.open(seed, 3);
  let copy = '';
  const mornings = {
    2: async () => {
      // Nothing has synced since trading began, so the copy holds the work of days 0 and 1 as
      // still unsent.
      copy = business.copyOf('PORT');
    },
    3: () => business.joinLate('MALL'),
    6: () => business.replace('PORT', copy),
  };
  // Days count from 0: the computers meet after days 2 and 5, and after day 7 because the last
  // evening syncs too. Mornings 3 and 6 thus change a computer when the old one has nothing left
  // to send.
  const syncs = (day: number) => day % 3 === 2;
  try {
    expect(await business.trade({ from: '2026-01-29', days: 8, steps: 40, syncs, mornings })).toEqual([]);
  } finally {
    await business.close();
  }
});

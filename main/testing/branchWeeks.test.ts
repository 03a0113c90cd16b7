import { beforeEach, expect, test } from 'vitest';
import { BranchWeeks } from './branchWeeks.ts';
import { repeatable } from './repeatable.ts';

/** Set SEED to try another run. */
const seed = Number(process.env.SEED ?? 1);

beforeEach(() => repeatable());

test.each([
  { computers: 'one computer', layout: [0, 0, 0] },
  { computers: 'a computer each', layout: [0, 1, 2] },
] as const)(
  'a week of three branches on $computers comes to plain sums on each, and all show the same',
  async ({ layout }) => {
    const business = await BranchWeeks.open(seed, layout);
    if (business.synced) business.synced.cloud.sync.options.returnsOwn = true;
    try {
      const problems = await business.trade({
        from: '2026-01-29',
        days: 6,
        steps: 40,
        // The mall gets a second till in the middle of the week, and its first one is offline for days.
        joins: { 3: 'MALL' },
        away: (on, day) => on === 1 && day < 4,
        ...(business.synced && { goesBack: { 4: { on: 0, to: 1 } } }),
      });
      expect(problems).toEqual([]);
      expect(business.done.size).toBeGreaterThan(8);
    } finally {
      await business.close();
    }
  },
);

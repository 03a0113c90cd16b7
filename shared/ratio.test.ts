/*
 * Tests the sharing of whole pieces by weight, on worked cases and then on random weights for the
 * sum alone.
 */
import { expect, it } from 'vitest';
import { splitByRatio } from './ratio.ts';
import { randomFrom } from './testing/random.ts';

// 10 over weights of 6 floors to 1, 3, 3, 1; the two pieces left go to S and XL, whose remainders
// are largest.
it.each([
  [10, { S: 1, M: 2, L: 2, XL: 1 }, { S: 2, M: 3, L: 3, XL: 2 }],
  [7, { S: 1, M: 0, L: 1 }, { S: 4, L: 3 }],
  [0, { S: 1 }, { S: 0 }],
])('shares %i over %j', (total, ratio, want) => {
  expect(Object.fromEntries(splitByRatio(total, ratio))).toEqual(want);
});

it('always hands out every piece', () => {
  const random = randomFrom(5);
  for (let i = 0; i < 2_000; i++) {
    const total = random.whole(1, 500);
    const ratio = Object.fromEntries(
      Array.from({ length: 6 }, (_, part) => [`${part}`, random.whole(1, 90) / 10]),
    );
    const shares = [...splitByRatio(total, ratio).values()];
    expect(shares.reduce((sum, share) => sum + share, 0)).toBe(total);
  }
});

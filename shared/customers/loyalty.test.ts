/*
 * Checks that points are rounded down when earned and redeemed, and that a tier starts exactly at
 * its threshold.
 */
import { expect, it } from 'vitest';
import { pointsEarned, pointsValue, tierFor } from './loyalty.ts';

it('earns and redeems whole points', () => {
  // 12,345 at 0.5 is 61.725 points, hence 61.
  expect([
    pointsEarned(12_345, 1),
    pointsEarned(12_345, 0.5),
    pointsEarned(999, 1),
    pointsEarned(999, -1),
  ]).toEqual([123, 61, 9, 0]);
  expect([pointsValue(2.7, 50), pointsValue(-3, 50)]).toEqual([100, 0]);
});

it('reaches each tier at its first point', () => {
  expect([999, 1000, 5000, 10_000].map(tierFor)).toEqual(['standard', 'silver', 'gold', 'platinum']);
});

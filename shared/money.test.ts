/*
 * Pins the money arithmetic and the text form of amounts with literal results, in minor units.
 */
import { describe, expect, it } from 'vitest';
import { computeChange, formatMoney, quickCashFor, roundMoney, taxInInclusive } from './money.ts';
import { roundHalfUp } from './rounding.ts';

describe('rounding', () => {
  // On paper 100 * 0.145 is 14.5, but binary floating point can land just below it, and the
  // rounding must still give 15. toBe tells -0 from 0, so the cases -0.4 and -0 also demand a
  // plain zero.
  it.each([
    [2.5, 3],
    [-2.5, -3],
    [0.5, 1],
    [-0.5, -1],
    [-0.4, 0],
    [-0, 0],
    [100 * 0.145, 15],
    [1000 * 1.0005, 1001],
  ])('takes %f to %i, halves away from zero', (value, want) => expect(roundMoney(value)).toBe(want));

  it('can let halves go up instead', () => {
    expect([2.5, -2.5, -0.5, 50 * 1.15].map(roundHalfUp)).toEqual([3, -2, 0, 58]);
  });
});

it('contains no tax at a rate of 0 or below', () => {
  // 1150 * 15 / 115 is 150; the other two rates stop at the guard before any division.
  expect([taxInInclusive(1150, 15), taxInInclusive(1150, 0), taxInInclusive(1150, -5)]).toEqual([150, 0, 0]);
});

it('tells change from an open balance', () => {
  expect(computeChange(1000, [{ amount: 700 }, { amount: 500 }])).toEqual({
    paid: 1200,
    change: 200,
    balance: 0,
  });
  // 700 - 1000 is negative, so change is held at 0 and only balance carries the difference.
  expect(computeChange(1000, [{ amount: 700 }])).toEqual({ paid: 700, change: 0, balance: 300 });
});

describe('amounts as text', () => {
  // A symbol is put before the finished figure, so the minus follows it; the currency style places
  // the minus itself. A code that Intl refuses is written like a symbol.
  it.each([
    [{ symbol: '$' }, '$-1,234.50'],
    [{ symbol: '₦', currency: 'NGN' }, '₦-1,234.50'],
    [{ symbol: 'د.إ' }, 'د.إ\u00a0-1,234.50'],
    [{ symbol: '﷼' }, '﷼\u00a0-1,234.50'],
    [{ currency: 'USD' }, '-$1,234.50'],
    [{ currency: 'not a code' }, 'not a code-1,234.50'],
    [{ decimals: 0 }, '-123,450'],
    [{ locale: 'no such locale' }, '-1,234.50'],
  ])('%j', (options, want) => expect(formatMoney(-123_450, options)).toBe(want));

  it('writes the digits 0-9 in every locale, like the texts around it', () =>
    expect(formatMoney(3064, { locale: 'ar-EG' })).toBe('30.64'));

  // Without the "|| 0" in formatMoney, -0 would keep its sign and print as "-0.00".
  it('writes nothing owed as zero', () =>
    expect([formatMoney(null), formatMoney(-0)]).toEqual(['0.00', '0.00']));
});

it.each([
  [750, [800, 1000]],
  [5000, [5100, 5500]],
  [99, [100, 500]],
  [123_400, [130_000, 150_000]],
  [0, []],
])('suggests cash for %i', (total, want) => expect(quickCashFor(total, 2)).toEqual(want));

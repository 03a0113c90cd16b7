/*
 * Checks how a typed list of quick cash amounts splits into minor units, with comma, semicolon,
 * foreign marks and unreadable pieces.
 */
import { expect, test } from 'vitest';
import { readQuickCash } from './tillForm.ts';

test.each([
  ['', []],
  ['5, 10, 20,', [500, 1000, 2000]],
  ['5,10,20', [500, 1000, 2000]],
  ['2,50, 5', [250, 500]],
  ['2.50; 5', [250, 500]],
  ['1 000، 5 000', [100_000, 500_000]],
  ['5 10 20', [0]],
  ['5, ten', [500, 0]],
])('the quick cash amounts "%s" are %j', (typed, amounts) => {
  expect(readQuickCash(typed)).toEqual(amounts);
});

/*
 * Checks which total `readFigures` picks for figures given in typing order, with packs allowed and
 * a known expected stock.
 */
import { expect, it } from 'vitest';
import { readFigures } from './figures.ts';

const single = (quantity: number) => ({ quantity, pack: 1 });
const boxes = (quantity: number) => ({ quantity, pack: 100 });

// For three places, the sums from the last figure backwards are 10, 40, 60 and 159, and 60 fits
// best.
it.each([
  ['counted again', [single(12), single(9)], 10, 9],
  ['in two places', [single(12), single(9)], 21, 21],
  ['in three places, after a typing error', [single(99), single(20), single(30), single(10)], 60, 60],
  ['full boxes and an open one', [boxes(12), single(37)], 1240, 1237],
  ['the open box under the code of the full ones', [boxes(12), boxes(37)], 1240, 1237],
  ['pieces, though a box was scanned', [boxes(1237)], 1240, 1237],
  ['all gone but one', [single(1)], 10, 1],
])('reads figures that were typed over one another: %s', (_case, figures, expected, total) => {
  expect(readFigures(figures, expected, { mayBePacks: true }).total).toBe(total);
});

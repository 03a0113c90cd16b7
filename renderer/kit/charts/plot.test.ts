/*
 * Checks the plot's geometry in the default frame, where x runs from 64 to 708 and y from 12 down
 * to 194.
 */
import { expect, it } from 'vitest';
import { createPlot, DEFAULT_FRAME, labelledPoints } from './plot.ts';

const plotOf = (...values: (number | null)[]) => createPlot(DEFAULT_FRAME, values.length, values);

it('always has zero and one in its range, and goes down to the lowest value', () => {
  expect(plotOf(0, 0).grid).toEqual([0, 1]);
  expect(plotOf(null, null).y(0)).toBe(194);
  const falling = plotOf(100, -20);
  expect([falling.grid, falling.y(-20)]).toEqual([[-20, 40, 100], 194]);
});

it('breaks a line at a gap, and shades a range only where both of its bounds are known', () => {
  const plot = plotOf(0, 100, null, 0, 0);
  // Five points lie 161 units apart, from 64. The lone value at 547 gets `h0`, a line of no length
  // that can show as a dot.
  expect(plot.line([0, 100, null, 0, null])).toBe('M64.0,194.0L225.0,25.5M547.0,194.0h0');
  expect(plot.between([null, 100, 100], [0, 0, 0])).toBe('M225.0,25.5L386.0,25.5L386.0,194.0L225.0,194.0Z');
  expect(plot.between([null, 100], [0, 0])).toBe('');
});

it('finds a point for every pointer position, also over the insets', () => {
  expect([0, 224, 226, 720].map(plotOf(1, 2, 3).indexAt)).toEqual([0, 0, 1, 2]);
});

it('labels the last point without crowding it', () => {
  // Eleven points step by 3; 9 is dropped, as it lies only 1 before the last.
  expect([1, 3, 11].map((count) => labelledPoints(count, 4))).toEqual([[0], [0, 1, 2], [0, 3, 6, 10]]);
});

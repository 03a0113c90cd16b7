/*
 * Runs `changeBy` on a stock of 5: with set_to, 3 gives 3 - 5 = -2, even for damage.
 */
import { expect, test } from 'vitest';
import { changeBy } from './corrections.ts';

test.each([
  ['damage', false, 2, -2],
  ['expiry', false, -2, -2],
  ['adjustment', false, 2, 2],
  ['damage', true, 3, -2],
  ['adjustment', true, 7, 2],
])('%s, counted: %s, of %d changes a stock of 5 by %d', (reason, set_to, quantity, change) => {
  expect(changeBy({ reason, set_to, quantity }, 5)).toBe(change);
});

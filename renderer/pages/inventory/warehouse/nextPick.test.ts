/*
 * Checks which bin nextPick proposes and how much it takes from it, for a line that needs 25.
 */
import { expect, it } from 'vitest';
import { nextPick } from './nextPick.ts';

const bins = [
  { bin_id: 1, quantity: 20 },
  { bin_id: 2, quantity: 8 },
];

it('takes what the chosen bin holds, and the rest from the next one', () => {
  const line = { quantity: 25, picked_quantity: 0, bin_id: 1, bins };
  expect(nextPick(line, undefined)).toEqual({ bin_id: 1, quantity: 20 });
  expect(nextPick(line, 2)).toEqual({ bin_id: 2, quantity: 8 });
  // No bin holds null, so no stock limits the quantity and all 25 are taken.
  expect(nextPick(line, null)).toEqual({ bin_id: null, quantity: 25 });
  // Bin 1 is gone, so bin 2 follows: 25 - 20 = 5, less than its 8.
  expect(nextPick({ ...line, picked_quantity: 20, bins: bins.slice(1) }, undefined)).toEqual({
    bin_id: 2,
    quantity: 5,
  });
  expect(nextPick({ ...line, bins: [] }, undefined)).toEqual({ bin_id: 1, quantity: 25 });
});

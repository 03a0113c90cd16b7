/*
 * Checks that a typed case price survives being stored as a rounded unit cost, and that freight
 * shares add up exactly.
 */
import { expect, it } from 'vitest';

import { costInUnit, lineAmounts, shareExtraCosts } from './costs.ts';

it('gives back the price that was typed for a case, whatever the tax', () => {
  for (const tax_rate of [0, 5, 7.5, 19.6]) {
    for (let price = 990; price < 1040; price += 1) {
      const line_total = lineAmounts(3, price, tax_rate).total;
      // 990 / 12 is stored as 83, which makes 996 again, so the price has to come from the line's
      // total.
      const unit_cost = Math.round(price / 12);
      expect(costInUnit({ quantity: 36, unit_factor: 12, unit_cost, tax_rate, line_total })).toBe(price);
    }
  }
});

it.each([
  [1000, [3000, 1000], [750, 250]],
  [100, [5, 5, 5], [33, 33, 34]],
  [70, [0, 0], [0, 70]],
  [2, [5, 5, 5, 5], [1, 1, 0, 0]],
])('shares freight of %i over values %j as %j', (freight, values, shares) => {
  expect(shareExtraCosts(freight, values)).toEqual(shares);
});

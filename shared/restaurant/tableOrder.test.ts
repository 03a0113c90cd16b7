/*
 * Checks how `planAmounts` prices a plan that moves parts of an order to new bills: the exact
 * amounts, the refusals, and that bills and remainder add up to the order. The last two tests try
 * this on many random orders.
 */
import { describe, expect, it } from 'vitest';
import { randomFrom } from '../testing/random.ts';
import { lineAmount, planAmounts } from './tableOrder.ts';

const soup = { id: 1, unit_price: 1000, quantity: 1, modifiers_json: '[{"name":"Bread","price":50}]' };
const wine = { id: 2, unit_price: 700, quantity: 3 };
/**
 * Takes pairs of item id and quantity; without any it makes an empty bill.
 */
const bill = (...items: [item_id: number, quantity: number][]) => ({
  items: items.map(([item_id, quantity]) => ({ item_id, quantity })),
});

describe('splitting a bill', () => {
  it('gives the new bills their part, modifiers included, and keeps the rest', () => {
    // A soup with bread is 1050, so 0.3 of it is 315 and 0.7 is 735. One wine of 700 stays.
    expect(planAmounts([soup, wine], [bill([1, 0.3]), bill([1, 0.7], [2, 2])])).toEqual({
      bills: [315, 735 + 1400],
      remaining: 700,
      problem: null,
    });
  });

  // Halves that exceed the whole by just 2e-9 are still refused, and a negative quantity gets the
  // same message as too large a one.
  it.each([
    [[bill([1, 1], [2, 3])], 'Leave at least one item on this bill'],
    [[bill()], 'Put something on a new bill'],
    [[], 'Put something on a new bill'],
    [[bill([9, 1])], 'An item on the plan is not on this order'],
    [[bill([1, 0.5]), bill([1, 0.5 + 2e-9])], 'More of an item is being moved than the order has'],
    [[bill([2, -1])], 'More of an item is being moved than the order has'],
  ])('refuses plan %#: %s', (bills, problem) => {
    expect(planAmounts([soup, wine], bills).problem).toBe(problem);
  });

  it('never makes or loses money when whole items move', () => {
    const random = randomFrom(11);
    for (let i = 0; i < 1_000; i++) {
      const items = Array.from({ length: random.whole(2, 8) }, (_, id) => ({
        id,
        unit_price: random.whole(1, 9_999),
        quantity: random.whole(1, 9),
      }));
      // The first item never moves, since a plan that empties the order is refused.
      const moved = items
        .slice(1)
        .map(({ id, quantity }): [number, number] => [id, random.whole(1, quantity)]);
      const { bills, remaining, problem } = planAmounts(
        items,
        moved.map((part) => bill(part)),
      );
      expect(problem).toBeNull();
      const whole = items.reduce((sum, item) => sum + lineAmount(item), 0);
      // The sum starts from what remains, so it covers the whole order.
      expect(bills.reduce((sum, amount) => sum + amount, remaining)).toBe(whole);
    }
  });

  it('shares any line evenly between guests without losing a minor unit', () => {
    const random = randomFrom(12);
    for (let i = 0; i < 2_000; i++) {
      const guests = random.whole(2, 9);
      const dish = { id: 1, unit_price: random.whole(100, 50_000_000), quantity: random.whole(1, 12) };
      const share = Math.floor(lineAmount(dish) / guests);
      // A share travels as a fraction of the quantity and must come back as the same amount. For a
      // dish of 1000 and three guests, 0.333 gives two bills of 333, and 334 remains.
      const bills = Array.from({ length: guests - 1 }, () => bill([1, share / dish.unit_price]));
      const plan = planAmounts([dish], bills);
      expect(plan.bills).toEqual(bills.map(() => share));
      expect(plan.remaining).toBe(lineAmount(dish) - share * (guests - 1));
    }
  });
});

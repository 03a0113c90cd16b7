import { roundMoney } from '../money.ts';
import { tidyQuantity } from '../quantity.ts';

/** The screens ask for a reason of at least this many characters before a void or a return. */
export const SHORTEST_REASON = 3;

/**
 * What `quantity` units of a sold line are worth of `whole` (its total, its tax or its cost), after earlier returns
 * of the `earlier` quantities. The last unit takes what rounding left, so a line's returns add up to exactly the whole.
 */
export function returnedShare(
  whole: number,
  sold: number,
  earlier: readonly number[],
  quantity: number,
): number {
  let moneyLeft = whole;
  let unitsLeft = sold;
  let share = 0;
  for (const units of [...earlier, quantity]) {
    unitsLeft = tidyQuantity(unitsLeft - units);
    share = unitsLeft > 0 ? Math.min(roundMoney((whole * units) / sold), moneyLeft) : moneyLeft;
    moneyLeft -= share;
  }
  return share;
}

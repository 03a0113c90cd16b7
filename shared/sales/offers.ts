import {
  applyPromotions,
  type PromotableLine,
  type Promotion,
  type PromotionContext,
} from '../catalogue/promotions.ts';
import { computeCartTotals, type PricedLine } from './cart.ts';

/** A line of a lay-by is as that agreed it, and `today` is what differs without the lay-by. */
type LaidByLine = PricedLine & PromotableLine & { discount_reason?: string | null; today?: object };

export function atTodaysPrice<Line extends LaidByLine>(line: Line): Line {
  if (!line.today) return line;
  const undiscounted = { discount_amount: 0, discount_percent: 0, discount_reason: null, is_comp: false };
  return { ...line, ...undiscounted, ...line.today, today: undefined };
}

/**
 * Each line with its best promotion. What a lay-by agreed stays exactly as it was, unless the same customer would pay less
 * without it today. The till and checkout both ask here, so that they come to the same total.
 */
export function applyOffers<Line extends LaidByLine>(
  lines: readonly Line[],
  promotions: readonly Promotion[] = [],
  context?: PromotionContext,
): Line[] {
  const today = applyPromotions(lines.map(atTodaysPrice), promotions, context);
  const totalOf = (line: Line) => computeCartTotals([line]).total;
  return today.map((line, i) => {
    const agreed = lines[i]!;
    return agreed.today && totalOf(agreed) <= totalOf(line) ? agreed : line;
  });
}

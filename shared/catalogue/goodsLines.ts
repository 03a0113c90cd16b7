import { tidyQuantity } from '../quantity.ts';
import { readNumber } from '../typedNumbers.ts';

type Goods = { product_id: number; variant_id: number | null };
/** `quantity` is as typed, in the line's unit, one of which holds `factor` stock units. */
type GoodsLine = Goods & { quantity: string; factor?: number };

export const keyOf = ({ product_id, variant_id }: Goods) => `${product_id}:${variant_id}`;

/** A list has one line for each product, or for each variant of it. */
export function addOrIncrease<Line extends GoodsLine>(
  lines: readonly Line[],
  added: Line,
  increase: (line: Line) => Partial<Line>,
): Line[] {
  const index = lines.findIndex((line) => keyOf(line) === keyOf(added));
  const line = lines[index];
  return line ? lines.with(index, { ...line, ...increase(line) }) : [...lines, added];
}

/** An empty quantity, or 0, counts as 1. */
export const increased = ({ quantity }: Pick<GoodsLine, 'quantity'>, more: number): string =>
  String(tidyQuantity((readNumber(quantity) || 1) + more));

/** One in the line's unit, or as many pieces as a scanned pack holds. */
export const inLineUnit = ({ factor = 1 }: Pick<GoodsLine, 'factor'>, quantity: number): number =>
  quantity === 1 ? 1 : tidyQuantity(quantity / factor);

export const withAnother = (line: GoodsLine, quantity: number): string =>
  increased(line, inLineUnit(line, quantity));

/** Whoever scans the same goods again has another piece of them. Chosen from a list, they are there already. */
export const withPick = <Line extends GoodsLine>(
  lines: readonly Line[],
  added: Line,
  pick: { scanned?: boolean; quantity: number },
): Line[] =>
  addOrIncrease(lines, added, (line) =>
    pick.scanned ? { ...line, quantity: withAnother(line, pick.quantity) } : line,
  );

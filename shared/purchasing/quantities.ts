import { piecesOfPack, tidyQuantity, type UnitFields } from '../quantity.ts';

/**
 * A quantity of an ordered unit in stock units. The last 5 kilos of a sack of 12 are 0.416667 sacks, which would
 * convert to 5.000004: a quantity that reads as all that is `left` is exactly that.
 */
export function stockQuantity(quantity: number, factor: number, left: number, goods: UnitFields): number {
  return tidyQuantity(quantity) === tidyQuantity(left / factor)
    ? left
    : piecesOfPack(quantity, factor, goods);
}

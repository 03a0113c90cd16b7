import { roundTo } from './rounding.ts';

/** What is beyond it was scanned into the field, not counted. Up to it, six decimals are exact. */
export const LARGEST_QUANTITY = 1e9;

/** Quantities closer together than this are the same quantity. */
export const QUANTITY_EPSILON = 1e-9;

/** A quantity to six decimals: what every sum, difference and comparison of quantities goes through. */
export function tidyQuantity(value: number): number {
  return roundTo(value, 6);
}

/** The unit fields that a product row and a cart line both carry. */
export type UnitFields = {
  unit_allow_decimal?: number | boolean | null;
  unit_abbreviation?: string | null;
};

export function allowsFractionalQuantity(item: UnitFields | null | undefined): boolean {
  return item?.unit_allow_decimal == null || Boolean(item.unit_allow_decimal);
}

/** What is weighed or measured for each guest, such as fish. Goods without a unit are counted as a rule. */
export const isMeasured = (item: UnitFields): boolean => Boolean(item.unit_allow_decimal);

/** More than rounding leaves of a bottle that a whole table has shared. */
const SHARED_REST = 0.00001;

/**
 * What is left of some pieces after a part of one was sold. Two bottles that three guests share are sold as 3 × 0.666667,
 * and the till would refuse the last of the others for what that is too much.
 */
export function piecesLeft(left: number): number {
  const pieces = Math.round(left);
  return Math.abs(left - pieces) < SHARED_REST ? pieces : left;
}

/**
 * How much of a pack somebody means in stock units: 0.33 of a case of 12 bottles are 4. Goods that are only sold whole
 * could never be sold out after a part of one had moved.
 */
export function piecesOfPack(quantity: number, factor: number, goods: UnitFields): number {
  const pieces = tidyQuantity(quantity * factor);
  return factor > 1 && !allowsFractionalQuantity(goods) ? Math.round(pieces) : pieces;
}

/**
 * A quantity in a document line's unit, in stock units. The last 5 kilos of a sack of 12 are 0.416667 sacks, which would
 * convert to 5.000004: a quantity that reads as all that is `left` is exactly that.
 */
export function stockQuantity(quantity: number, factor: number, left: number, goods: UnitFields): number {
  return tidyQuantity(quantity) === tidyQuantity(left / factor)
    ? left
    : piecesOfPack(quantity, factor, goods);
}

/**
 * What a new product is counted in until somebody chooses: without a unit it could be sold by the fraction. Services may
 * be, such as 2.5 hours of advice.
 */
export function usualUnit<Unit extends { abbreviation: string | null }>(
  units: readonly Unit[] | null,
  product_type: string,
): Unit | undefined {
  return product_type === 'service' ? undefined : units?.find(({ abbreviation }) => abbreviation === 'pc');
}

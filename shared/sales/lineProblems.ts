import { english } from '../i18n/english.ts';
import { allowsFractionalQuantity, type UnitFields } from '../quantity.ts';
import type { CartLine } from './cart.ts';

/** What is wrong with the line's quantity or price, in English, or null. */
export function validateLinePrice(
  line: Pick<CartLine, 'quantity' | 'unit_price' | 'minimum_price'>,
): string | null {
  if (line.quantity <= 0) return english('errors.sale_line.quantity_not_positive');
  if (line.unit_price < 0) return english('errors.sale_line.negative_price');
  if (line.minimum_price != null && line.unit_price < line.minimum_price) {
    return english('errors.sale_line.below_minimum_price');
  }
  return null;
}

/** Why the quantity can't be sold, in English, or null. */
export function validateQuantity(quantity: number, item: UnitFields | null | undefined): string | null {
  if (allowsFractionalQuantity(item) || Number.isInteger(quantity)) return null;
  const unit = item?.unit_abbreviation;
  const params = { quantity: String(quantity) };
  return unit
    ? english('errors.sale_line.whole_units_of', { ...params, unit })
    : english('errors.sale_line.whole_units', params);
}

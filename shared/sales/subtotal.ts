import { roundMoney } from '../money.ts';

type Charged = {
  unit_price: number;
  quantity: number;
  discount_amount: number;
  points_discount?: number;
  tax_amount: number;
  line_total: number;
};

type Totals = { discount_total: number; points_discount?: number; tax_total: number; total: number };

export type Subtotal = {
  subtotal: number;
  /** Whether the subtotal contains the tax. That then stands under the total, as a part of it. */
  taxIncluded: boolean;
};

/** What the lines of a sale or quote come to before anything comes off, as a customer can add it up. */
export function subtotalOf(sale: Totals, items: readonly Charged[]): Subtotal {
  return subtotalShown(
    sale,
    items.every((item) => item.tax_amount === 0 || taxInPrice(item)),
  );
}

/**
 * From the total, so that the rows between the two add up. The stored subtotal leaves out the tax of the full price, and a
 * discount on prices with tax contains some of it.
 */
export function subtotalShown(
  { discount_total, points_discount = 0, tax_total, total }: Totals,
  taxIncluded: boolean,
): Subtotal {
  const taxAbove = taxIncluded ? 0 : tax_total;
  return { subtotal: total + discount_total + points_discount - taxAbove, taxIncluded };
}

/** A line doesn't store whether its price contained the tax, but its total tells. */
export function taxInPrice(item: Charged): boolean {
  const { unit_price, quantity, discount_amount, points_discount = 0 } = item;
  const charged = roundMoney(unit_price * quantity) - discount_amount - points_discount;
  return Math.abs(item.line_total - charged) < Math.abs(item.line_total - item.tax_amount - charged);
}

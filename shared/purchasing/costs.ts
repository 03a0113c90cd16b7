import { percentOf, roundMoney } from '../money.ts';
import { tidyQuantity } from '../quantity.ts';

export type LineAmounts = { net: number; tax: number; total: number };

/** What a line of an order or a return comes to. The tax is worked out on the rounded net amount. */
export function lineAmounts(quantity: number, unitCost: number, taxRate: number): LineAmounts {
  const net = roundMoney(quantity * unitCost);
  const tax = percentOf(net, taxRate);
  return { net, tax, total: net + tax };
}

export function sumAmounts(lines: readonly LineAmounts[]) {
  const subtotal = lines.reduce((sum, line) => sum + line.net, 0);
  const tax_total = lines.reduce((sum, line) => sum + line.tax, 0);
  return { subtotal, tax_total, total: subtotal + tax_total };
}

/** A received line, with what a unit of it was billed at. */
type BilledLine = {
  received_quantity: number;
  returned_quantity: number;
  unit_factor: number;
  billed_in_unit: number;
  tax_rate: number;
};

/** What the supplier credits for a line whose unit should have cost `price`. Below 0, it should have cost more. */
function priceCorrection(line: BilledLine, price: number): LineAmounts {
  const kept = tidyQuantity(line.received_quantity - line.returned_quantity) / line.unit_factor;
  const cut = line.billed_in_unit - price;
  const { net, tax, total } = lineAmounts(kept, Math.abs(cut), line.tax_rate);
  const sign = Math.sign(cut);
  return { net: sign * net, tax: sign * tax, total: sign * total };
}

/**
 * The same where its tax may have been wrong too. All that was billed with the wrong tax is credited then, and billed again with
 * the right one, so that the tax on purchases has both rates right.
 */
export function lineCorrections(
  line: BilledLine,
  price: number = line.billed_in_unit,
  tax_rate: number = line.tax_rate,
): (LineAmounts & { tax_rate: number })[] {
  if (tax_rate === line.tax_rate) return [{ ...priceCorrection(line, price), tax_rate }];
  return [
    { ...priceCorrection(line, 0), tax_rate: line.tax_rate },
    { ...priceCorrection({ ...line, billed_in_unit: 0, tax_rate }, price), tax_rate },
  ];
}

type Delivered = Pick<BilledLine, 'received_quantity' | 'returned_quantity' | 'billed_in_unit'>;

/**
 * Takes so much of an order line out of its deliveries, the latest first. Returns what a unit of it was billed at, or nothing if
 * none of it is left.
 */
export function takeBack(deliveries: readonly Delivered[], quantity: number): number | undefined {
  let left = quantity;
  let billed = 0;
  for (const one of deliveries.toReversed()) {
    const part = Math.min(left, tidyQuantity(one.received_quantity - one.returned_quantity));
    one.returned_quantity = tidyQuantity(one.returned_quantity + part);
    left = tidyQuantity(left - part);
    billed += part * one.billed_in_unit;
  }
  return left === quantity ? undefined : billed / (quantity - left);
}

/** The tax rate at which goods go back: that of the latest delivery which has any left. */
export function taxOfReturned(
  deliveries: readonly Pick<BilledLine, 'received_quantity' | 'returned_quantity' | 'tax_rate'>[],
): number | undefined {
  return deliveries.findLast((one) => one.received_quantity > one.returned_quantity)?.tax_rate;
}

/** An order line as it is stored: `quantity` in stock units, `unit_cost` for one of them. */
export type StoredLineCost = {
  quantity: number;
  unit_factor: number | null;
  unit_cost: number;
  tax_rate: number;
  line_total: number;
};

/**
 * The price that was typed for one ordered unit. The stored unit cost has lost it to rounding (a case of 12 at 10.00
 * is 0.83 a piece, which makes 9.96), so it is worked back from the line's total.
 */
export function costInUnit(line: StoredLineCost): number {
  const factor = line.unit_factor || 1;
  if (factor === 1) return line.unit_cost;
  const ordered = tidyQuantity(line.quantity / factor);
  if (ordered <= 0) return roundMoney(line.unit_cost * factor);
  const withTax = (net: number) => net + percentOf(net, line.tax_rate);
  let net = roundMoney(line.line_total / (1 + line.tax_rate / 100));
  while (net > 0 && withTax(net) > line.line_total) net -= 1;
  while (withTax(net + 1) <= line.line_total) net += 1;
  return roundMoney(net / ordered);
}

/**
 * Spreads freight, duty and handling over the lines of a delivery by their value. The last line takes the rest, so
 * the shares add up exactly. No line takes more than is left: many shares rounded up would leave it a negative one.
 */
export function shareExtraCosts(extraCosts: number, values: readonly number[]): number[] {
  const base = values.reduce((sum, value) => sum + value, 0);
  let left = extraCosts;
  return values.map((value, index) => {
    const byValue = base > 0 ? roundMoney((extraCosts * value) / base) : 0;
    const share = index === values.length - 1 ? left : Math.min(byValue, left);
    left -= share;
    return share;
  });
}

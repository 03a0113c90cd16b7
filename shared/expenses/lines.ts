import { roundHalfUp } from '../rounding.ts';

/** What a line of an expense or a requisition comes to. The unit amount is rounded first, and the product again. */
export function lineAmount(line: { quantity: number; unit_amount: number }): number {
  return roundHalfUp(line.quantity * roundHalfUp(line.unit_amount));
}

/** A record with lines is filed under the category of its largest one, the earliest among equals. */
export function largestLine<Line extends { amount: number }>(lines: readonly Line[]): Line | undefined {
  let largest: Line | undefined;
  for (const line of lines) if (!largest || line.amount > largest.amount) largest = line;
  return largest;
}

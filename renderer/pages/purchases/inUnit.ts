import type { PurchaseOrderItem } from '../../../main/services/purchasing/records.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import { number } from '../../core/formatting.ts';

/** Stock units of a line in the unit that it was ordered in: "3 case (36 pc)". */
export function inUnit(line: PurchaseOrderItem, quantity: number): string {
  if (line.unit_factor === 1) return number(quantity);
  const ordered = number(tidyQuantity(quantity / line.unit_factor));
  return `${ordered} ${line.unit ?? ''} (${number(quantity)} ${line.stock_unit ?? ''})`;
}

/** The label of a line's unit; none for the stock unit. */
export function orderedUnit(line: PurchaseOrderItem): string | null {
  return line.unit_factor === 1 ? null : line.unit;
}

/** What has not arrived yet, in stock units. */
export function dueOf(line: PurchaseOrderItem): number {
  return tidyQuantity(line.quantity - line.received_quantity);
}

import { STOCK_DEMAND_TYPES } from '../../../shared/inventory/stockMovements.ts';
import { SALES_CLEARED } from './foundFirst.ts';

/**
 * SQL for whether a movement was of goods that were sold or used up. No line of a sale names the ingredients of a dish,
 * or the parts that were fitted in a repair. Practice sales that were cleared tell nothing of what sells, though their movements
 * stay. The plus keeps SQLite from reading the index from there instead of from the day that the query names.
 */
export const TOOK_GOODS = `(movement_type IN ('${STOCK_DEMAND_TYPES.join(`', '`)}') AND +created_at > ${SALES_CLEARED})`;

/** SQL for when goods that were created then could first be sold. */
export const onSaleSince = (createdAt: string) => `MAX(${createdAt}, ${SALES_CLEARED})`;

/** The first days of new goods tell little of how they go on selling, so they count as a week. */
const LEAST_DAYS = 7;

/**
 * SQL for how many days goods have had to sell what they sold: a window of so many days (the first parameter) up to a
 * moment (the second), or less for goods that are newer. Otherwise a new shop would run out of all that it sells.
 */
export function daysOnSale(createdAt: string): string {
  return `MAX(${LEAST_DAYS}, MIN(?, round(julianday(?) - julianday(${onSaleSince(createdAt)}))))`;
}

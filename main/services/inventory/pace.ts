/** The first days of new goods tell little of how they go on selling, so they count as a week. */
const LEAST_DAYS = 7;

/**
 * SQL for how many days goods have had to sell what they sold: a window of so many days (the first parameter) up to a
 * moment (the second), or less for goods that are newer. Otherwise a new shop would run out of all that it sells.
 */
export function daysOnSale(createdAt: string): string {
  return `MAX(${LEAST_DAYS}, MIN(?, round(julianday(?) - julianday(${createdAt}))))`;
}

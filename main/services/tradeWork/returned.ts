/**
 * SQL for what was paid back of the work `work`, an alias, while the rest of it stays sold. The sale's lines are `i`, and `lines` may
 * choose some of them.
 */
export const returnedOf = (work: string, lines = 'TRUE') => `(SELECT COALESCE(SUM(l.amount), 0)
  FROM sale_returns r JOIN sale_return_items l ON l.return_id = r.id JOIN sale_items i ON i.id = l.sale_item_id
  WHERE r.sale_id = ${work}.sale_id AND i.source_uuid = ${work}.uuid AND ${lines})`;

/** SQL for what `work`, an alias, came to: what its sale charged and didn't pay back, or its price until it is sold. */
export const chargedFor = (work: string) => `COALESCE((SELECT SUM(line_total) FROM sale_items
  WHERE sale_id = ${work}.sale_id AND source_uuid = ${work}.uuid) - ${returnedOf(work)}, ${work}.total)`;

/** SQL for what the till took off the bespoke order `order`, an alias, beside the discount that was agreed with it. */
export const takenOffAtTill = (order: string) => `MAX(0, (SELECT TOTAL(discount_amount + points_discount)
  FROM sale_items WHERE sale_id = ${order}.sale_id AND source_uuid = ${order}.uuid) - ${order}.discount)`;

/** SQL for what the bespoke order `order`, an alias, has earned. */
export const earnedOn = (order: string) =>
  `(${order}.total - ${takenOffAtTill(order)} - ${returnedOf(order)})`;

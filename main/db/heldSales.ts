/** The lay-by payments that were neither given back nor spent on a sale, unless that was voided. */
export const STANDING = `refunded_at IS NULL
  AND NOT EXISTS (SELECT 1 FROM sales WHERE sales.id = applied_sale_id AND sales.status <> 'voided')`;

/**
 * A parked cart that was rung up keeps its number and nothing else, since pick lists may name it. A collected lay-by keeps
 * its row: it is open again, with its money, once its sale is voided.
 */
export const OPEN_HELD_SALES = `(SELECT * FROM held_sales
  WHERE (layby = 0 AND sale_id IS NULL) OR id IN (SELECT held_sale_id FROM layby_payments WHERE ${STANDING}))`;

/**
 * The lay-by payments that were neither given back nor spent on a sale, unless that was voided. After a restore, the sale
 * may still be on its way back.
 */
export const STANDING = `refunded_at IS NULL AND IFNULL(
  (SELECT sales.status = 'voided' FROM sales WHERE sales.uuid = applied_sale_uuid), applied_sale_uuid IS NULL)`;

/**
 * A parked cart that was rung up keeps its number and nothing else, since pick lists may name it. A collected lay-by keeps
 * its row: it is open again, with its money, once its sale is voided.
 */
export const OPEN_HELD_SALES = `(SELECT * FROM held_sales
  WHERE (layby = 0 AND sale_id IS NULL) OR id IN (SELECT held_sale_id FROM layby_payments WHERE ${STANDING}))`;

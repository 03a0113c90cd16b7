import { returnedOf } from '../tradeWork/returned.ts';

/**
 * SQL for what the order `o` still owes. Use it in place of `o.balance_due`: money taken on the client's account and
 * part refunds lower the handover sale but not the order, so a delivered order owes at most what its sale owes.
 * Of several orders in one sale, the oldest counts as paid first.
 */
export const ORDER_OWING = `iif(o.balance_due > 0 AND o.sale_id IS NOT NULL,
  MAX(0, MIN(o.balance_due,
    (SELECT balance_due FROM sales WHERE id = o.sale_id)
    - (SELECT COALESCE(SUM(later.balance_due), 0) FROM atelier_orders later
       WHERE later.sale_id = o.sale_id AND later.balance_due > 0
         AND (later.created_at, later.id) > (o.created_at, o.id)))),
  o.balance_due)`;

/**
 * SQL for the money that was taken for the order `o` and not given back. Use it in place of `o.paid`, for the same
 * reason. A handover sale is worth more than the order when it charges storage or delivery.
 */
export const ORDER_PAID = `CASE WHEN o.status = 'cancelled' THEN o.paid - o.refund_amount - o.store_credit
  ELSE COALESCE((SELECT SUM(line_total) FROM sale_items WHERE sale_id = o.sale_id AND source_uuid = o.uuid)
    - ${returnedOf('o')} - ${ORDER_OWING}, o.paid) END`;

/** The stored balance comes first, so that its index narrows the rows. */
export const ORDER_OWES = `o.balance_due > 0 AND ${ORDER_OWING} > 0`;

/**
 * SQL for the id of the order of the group member `m`. Groups sync before orders, so the member's own `order_id`
 * is empty on other computers.
 */
export const MEMBER_ORDER_ID = `(SELECT id FROM atelier_orders
  WHERE group_id = m.group_id AND customer_id = m.customer_id ORDER BY created_at DESC, uuid DESC LIMIT 1)`;

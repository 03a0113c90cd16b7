import { QUANTITY_EPSILON } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { OF_DISH, ORDERED } from './dividedDishes.ts';

const PAID_PARTS = `FROM restaurant_order_items i JOIN restaurant_orders o ON o.id = i.order_id
  WHERE ${OF_DISH} AND i.status <> 'cancelled' AND o.status = 'closed'`;

/**
 * The bills that together charged more of a dish than was ordered: one computer took money for a bill whose dishes another
 * had put on other bills, and took money for them too. A list of bill uuids, as JSON, for each such dish.
 */
export function billsPaidTwice(ctx: ServiceContext, orderUuids: string): string[] {
  return ctx.db
    .prepare<{ bills: string }>(
      `WITH arrived AS (SELECT * FROM restaurant_orders WHERE uuid IN (SELECT value FROM json_each(?)) AND status = 'closed')
       SELECT (SELECT json_group_array(o.uuid) ${PAID_PARTS}) AS bills
       FROM (SELECT DISTINCT COALESCE(i.share_of, i.uuid) AS dish FROM arrived o JOIN restaurant_order_items i ON i.order_id = o.id)
       WHERE (SELECT TOTAL(i.quantity) ${PAID_PARTS}) > ${ORDERED} + ${QUANTITY_EPSILON}
       UNION
       SELECT json_array(o.uuid, other.uuid) FROM arrived o JOIN json_each(o.settled_lines) line ON line.value > 0
         JOIN restaurant_order_items i ON i.uuid = line.key
         JOIN restaurant_orders other ON other.id = i.order_id AND other.id <> o.id AND other.status = 'closed'`,
    )
    .all(orderUuids)
    .map(({ bills }) => bills);
}

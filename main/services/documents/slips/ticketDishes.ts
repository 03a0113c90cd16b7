import { tidyQuantity } from '../../../../shared/quantity.ts';
import { joinShares } from '../../../../shared/restaurant/tableOrder.ts';
import type { ServiceContext } from '../../../context.ts';
import type { Tables } from '../../../db/tables.ts';

export type TicketDish = Tables['restaurant_order_items'] & {
  category_id: number | null;
  unit_allow_decimal: number | null;
  /** The table of guests who left the ticket's with a bill of their own: empty for the counter. */
  moved_to: string | null;
};

/**
 * What there is to make on these tickets, or was: no cancelled dish or bill, nor what guests have got or given back before
 * the rest. With a return, as it was before that.
 */
export function ticketLines(
  ctx: ServiceContext,
  ticketIds: readonly number[],
  beforeReturn: number | null = null,
): TicketDish[] {
  const lines = ctx.db
    .prepare<TicketDish>(
      `SELECT i.*, p.category_id, u.allow_decimal AS unit_allow_decimal,
         iif(o.table_id IS first.table_id, NULL, IFNULL(t.name, '')) AS moved_to
       FROM restaurant_order_items i JOIN restaurant_orders o ON o.id = i.order_id
       LEFT JOIN kitchen_tickets k ON k.id = i.kitchen_ticket_id LEFT JOIN restaurant_orders first ON first.id = k.order_id
       LEFT JOIN restaurant_tables t ON t.id = o.table_id
       LEFT JOIN products p ON p.id = i.product_id LEFT JOIN units u ON u.id = p.unit_id
       WHERE i.kitchen_ticket_id IN (SELECT value FROM json_each(?))
         AND i.status <> 'cancelled' AND o.status <> 'cancelled' AND (i.status <> 'served' OR k.status = 'completed')
       ORDER BY i.course, i.id`,
    )
    .all(JSON.stringify(ticketIds));
  const waiting = lines.filter(({ status }) => status !== 'served');
  for (const [id, returned] of partsReturned(ctx, waiting, beforeReturn)) {
    const line = waiting.find((one) => one.id === id);
    if (line) line.quantity = tidyQuantity(line.quantity - returned);
  }
  return lines;
}

/** How many of a dish guests gave back, where they still wait for the others. */
function partsReturned(
  ctx: ServiceContext,
  lines: readonly TicketDish[],
  beforeReturn: number | null,
): [id: number, returned: number][] {
  return ctx.db
    .prepare<{ id: number }>(
      `SELECT DISTINCT s.id FROM restaurant_orders o JOIN sales s ON s.id = o.sale_id
       WHERE o.id IN (SELECT value FROM json_each(?)) AND s.status = 'partially_refunded'`,
    )
    .all(JSON.stringify(lines.map((line) => line.order_id)))
    .flatMap((sale) => soldDishes(ctx, sale.id, beforeReturn))
    .filter((dish) => dish.returned_quantity > 0 && !dish.is_returned)
    .map((dish) => [dish.id, dish.returned_quantity]);
}

/** The same by ticket, with the shares of a dish put together. */
export function ticketDishes(ctx: ServiceContext, ticketIds: readonly number[]) {
  const byTicket = Map.groupBy(ticketLines(ctx, ticketIds), (line) => line.kitchen_ticket_id);
  return (ticketId: number) => joinShares(byTicket.get(ticketId) ?? []);
}

type SoldDish = {
  sale_item_id: number;
  order_id: number;
  id: number;
  ticket: number | null;
  returned_quantity: number;
  is_returned: 0 | 1;
};

/** The dishes that a sale charged for restaurant orders. A bill has a line for each of the order's, in their order. */
export function soldDishes(
  { db }: ServiceContext,
  saleId: number,
  beforeReturn: number | null = null,
): SoldDish[] {
  return db
    .prepare<SoldDish>(
      `WITH billed AS (
         SELECT *, ROW_NUMBER() OVER (PARTITION BY source_uuid, product_id ORDER BY id) AS place,
           returned_quantity - (SELECT TOTAL(quantity) FROM sale_return_items WHERE return_id = ? AND sale_item_id = sale_items.id) AS returned
         FROM sale_items WHERE sale_id = ? AND source_kind = 'restaurant_order'
       ), ordered AS (
         SELECT i.*, o.uuid AS bill, ROW_NUMBER() OVER (PARTITION BY i.order_id, i.product_id ORDER BY i.course, i.id) AS place
         FROM restaurant_orders o JOIN restaurant_order_items i ON i.order_id = o.id AND i.status <> 'cancelled'
         WHERE o.uuid IN (SELECT source_uuid FROM billed)
       )
       SELECT billed.id AS sale_item_id, o.order_id, o.id, o.kitchen_ticket_id AS ticket,
         billed.returned AS returned_quantity, billed.returned >= billed.quantity AS is_returned
       FROM billed JOIN ordered o
         ON o.bill = billed.source_uuid AND o.product_id = billed.product_id AND o.place = billed.place`,
    )
    .all(beforeReturn, saleId);
}

/**
 * The lines of a sale whose dishes the kitchen has yet to begin, so that all they take still lies on the shelf. Tickets tell
 * that only at a station that says when it begins.
 */
export function linesToMake(ctx: ServiceContext, saleId: number): number[] {
  const isWaiting = ctx.db.prepare(
    `SELECT 1 FROM kitchen_tickets k WHERE id = ? AND status = 'new' AND accepted_at IS NULL
       AND EXISTS (SELECT 1 FROM kitchen_tickets WHERE created_at > strftime('%FT%T', k.created_at, '-7 days')
         AND +station_id IS k.station_id AND accepted_at > '')`,
  );
  return soldDishes(ctx, saleId)
    .filter(({ ticket }) => ticket && isWaiting.get(ticket))
    .map((dish) => dish.sale_item_id);
}

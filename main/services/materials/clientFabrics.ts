import type { ServiceContext } from '../../context.ts';
import type { ClientFabric } from './records.ts';

/** The cloth that clients brought for open orders, oldest order first. It is theirs, so it is not in stock. */
export function clientFabrics(ctx: ServiceContext): ClientFabric[] {
  return ctx.db
    .prepare<ClientFabric>(
      `SELECT l.id, l.customer_fabric_desc AS description, l.customer_fabric_qty AS quantity,
         l.customer_fabric_colour AS colour, l.customer_fabric_photo AS photo, l.garment_type, l.stage,
         o.id AS order_id, o.order_no, c.name AS client_name, o.order_date
       FROM atelier_orders o JOIN atelier_order_lines l ON l.order_id = o.id JOIN customers c ON c.id = o.customer_id
       WHERE o.status = 'open' AND o.deleted_at IS NULL AND l.fabric_source = 'customer'
       ORDER BY o.order_date, o.id, l.sort_order`,
    )
    .all();
}

import type { ServiceContext } from '../../../context.ts';
import { listConnections } from '../connections.ts';
import { linkByRemote, saveLink } from '../links.ts';
import { enqueue, recordJob } from '../queue.ts';
import { keysOfStore } from './importOrder.ts';

/**
 * An order may have been cancelled in the store, and met here, before its sale came from the computer that had booked it.
 * No pass would meet it again, so it is asked for. Its link keeps the order out when a data reset clears the sale before that.
 */
export function followArrivedOrders(ctx: ServiceContext, saleIds: ReadonlySet<number>): void {
  for (const connection of listConnections(ctx)) {
    if (!connection.is_active || connection.options.orders !== 'pull') continue;
    const orders = ctx.db
      .prepare<{ id: number; sale_id: number }>(
        `SELECT s.source_ref_id AS id, s.id AS sale_id FROM sales s
         WHERE s.id IN (SELECT value FROM json_each(?1)) AND s.source = 'woocommerce' AND s.status = 'completed'
           AND EXISTS (SELECT 1 FROM json_each(?2) k WHERE s.idempotency_key BETWEEN k.value AND k.value || ':')
           AND NOT EXISTS (SELECT 1 FROM woo_links WHERE connection_id = ?3 AND entity = 'order' AND local_id = s.id)`,
      )
      .all(JSON.stringify([...saleIds]), JSON.stringify(keysOfStore({ ctx, connection })), connection.id);
    for (const { id, sale_id } of orders) {
      enqueue(ctx, connection.id, recordJob('pull_order', id));
      if (!linkByRemote({ ctx, connection }, 'order', id))
        saveLink({ ctx, connection }, 'order', sale_id, id);
    }
  }
}

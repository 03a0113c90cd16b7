import { QUANTITY_EPSILON } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow, updateRow } from '../../db/rows.ts';
import { parseJson } from '../../json.ts';
import { changeLine, moveLine, recalc } from './orders.ts';
import type { RestaurantOrder, RestaurantOrderItem } from './records.ts';

/**
 * What an order ended with, as JSON: how much of which lines. What another computer adds to it later was never settled,
 * and what it takes off was.
 */
export function settledLines(ctx: ServiceContext, orderId: number): string {
  return ctx.db
    .prepare<{ lines: string }>(
      `SELECT json_group_object(uuid, iif(status = 'cancelled', 0, quantity)) AS lines
       FROM restaurant_order_items WHERE order_id = ?`,
    )
    .get(orderId)!.lines;
}

/** The same of an order that is cancelled, and which of them the kitchen hadn't got. */
export function cancelledLines(ctx: ServiceContext, orderId: number): string {
  return ctx.db
    .prepare<{ lines: string }>(
      `SELECT json_set(?, '$.unsent', json_group_array(uuid)) AS lines
       FROM restaurant_order_items WHERE order_id = ? AND status = 'new'`,
    )
    .get(settledLines(ctx, orderId), orderId)!.lines;
}

/** The sale names them too, since two computers may each take money for a bill, and for different dishes. */
export function noteSettledLines(ctx: ServiceContext, order: RestaurantOrder, saleId: number): string {
  const settled = settledLines(ctx, order.id);
  ctx.db
    .prepare(
      `UPDATE sales SET settled_lines = json_set(COALESCE(settled_lines, '{}'), '$."' || ? || '"', json(?)) WHERE id = ?`,
    )
    .run(order.uuid, settled, saleId);
  return settled;
}

/** The same of all sales that stand. */
export function linesOfSales(ctx: ServiceContext, order: RestaurantOrder, except: number | null): string {
  return ctx.db
    .prepare<{ lines: string }>(
      `SELECT json_group_object(uuid, quantity) AS lines FROM (
         SELECT line.key AS uuid, MAX(line.value) AS quantity FROM sales s JOIN json_each(s.settled_lines -> ?1) line
         WHERE s.id IN (SELECT sale_id FROM sale_items WHERE source_uuid = ?1) AND s.status <> 'voided' AND s.id IS NOT ?2
         GROUP BY line.key)`,
    )
    .get(order.uuid, except)!.lines;
}

/**
 * How much of which lines the order ended with. Older orders only say which. Food that was cancelled by somebody who hadn't
 * heard that the kitchen got it is still to be paid, so it isn't among them.
 */
export function linesAtEnd(
  ctx: ServiceContext,
  order: RestaurantOrder,
  undoneSale: number | null,
): Map<string, number | null> {
  const stored = parseJson(order.settled_lines);
  if (Array.isArray(stored)) return new Map(stored.map((uuid) => [String(uuid), null]));
  const { unsent = [], ...amounts } = (stored ?? {}) as { unsent?: string[] } & Record<string, number>;
  const lines = new Map(Object.entries(amounts));
  if (order.status === 'closed') {
    const paid = JSON.parse(linesOfSales(ctx, order, undoneSale)) as Record<string, number>;
    for (const [uuid, quantity] of Object.entries(paid))
      lines.set(uuid, Math.max(quantity, lines.get(uuid) ?? 0));
  }
  const atKitchen = ctx.db.prepare<{ uuid: string }>(
    `SELECT uuid FROM restaurant_order_items
     WHERE order_id = ? AND status NOT IN ('new', 'cancelled') AND quantity > 0 AND IFNULL(sent_quantity, 1) > 0`,
  );
  for (const { uuid } of atKitchen.all(order.id))
    if (lines.get(uuid) === 0 || unsent.includes(uuid)) lines.delete(uuid);
  return lines;
}

/**
 * An order was paid or cancelled where nobody had heard that somebody was changing it. Its lines are as they were then. What
 * was paid also comes back if it was cancelled or moved meanwhile, so that no guest pays for it again.
 */
export function keepSettledLines(
  ctx: ServiceContext,
  order: RestaurantOrder,
  settled: ReadonlyMap<string, number | null>,
): void {
  const find = ctx.db.prepare<RestaurantOrderItem>('SELECT * FROM restaurant_order_items WHERE uuid = ?');
  const changed = new Set<number>();
  for (const [uuid, quantity] of settled) {
    const line = quantity ? find.get(uuid) : undefined;
    if (!line || !quantity) continue;
    if (order.status !== 'closed' && (line.order_id !== order.id || line.status === 'cancelled')) continue;
    if (line.order_id !== order.id) {
      // Paid there as well.
      if (findRow(ctx, 'restaurant_orders', line.order_id)?.status === 'closed') continue;
      changed.add(line.order_id).add(order.id);
      moveLine(ctx, line.id, order.id);
    }
    if (line.status === 'cancelled') {
      updateRow(ctx, 'restaurant_order_items', line.id, { status: 'served' }, false);
      changed.add(order.id);
    }
    if (Math.abs(line.quantity - quantity) > QUANTITY_EPSILON) {
      changeLine(ctx, line.id, { quantity });
      changed.add(order.id);
    }
  }
  for (const id of changed) recalc(ctx, id);
}

import { DELIVERED_STAGE, orderStage } from '../../../shared/fashion/stages.ts';
import type { ServiceContext } from '../../context.ts';
import { fashionOf } from './settings.ts';

/**
 * Two computers may have worked on an order while they were apart: one moved its garments on, the other took a deposit.
 * The garments stand where they were moved last, whichever copy of the order was edited later. Only a handover delivers
 * them, and its void or return is a move too.
 */
export function followGarmentMoves(ctx: ServiceContext, orderId: number): void {
  const { db } = ctx;
  const { status, stage } = db
    .prepare<{ status: string; stage: string }>('SELECT status, stage FROM atelier_orders WHERE id = ?')
    .get(orderId)!;
  db.prepare(
    `UPDATE atelier_order_lines AS l SET stage = iif(?, ?, COALESCE((
       SELECT to_stage FROM order_status_history
       WHERE order_id = l.order_id AND (line_id = l.id OR line_id IS NULL) AND from_stage IS NOT to_stage
       ORDER BY created_at DESC, uuid DESC LIMIT 1), stage))
     WHERE order_id = ?`,
  ).run(Number(status === 'delivered'), DELIVERED_STAGE, orderId);
  const lines = db
    .prepare<{ stage: string }>('SELECT stage FROM atelier_order_lines WHERE order_id = ?')
    .all(orderId);
  const reached = orderStage(
    fashionOf(ctx).stages,
    lines.map((line) => line.stage),
  );
  if (reached !== stage) db.prepare('UPDATE atelier_orders SET stage = ? WHERE id = ?').run(reached, orderId);
}

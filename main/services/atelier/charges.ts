import { READY_STAGE } from '../../../shared/fashion/stages.ts';
import type { ServiceContext } from '../../context.ts';
import type { Tables } from '../../db/tables.ts';
import { fashionOf } from './settings.ts';

type Order = Tables['atelier_orders'];

/** What keeping a ready order beyond its free days costs, counted from the newest "ready" in its history. */
export function storageFeeDue(ctx: ServiceContext, order: Pick<Order, 'id'>, at = new Date()): number {
  const { storage_fee_after_days: freeDays, storage_fee_per_day: perDay } = fashionOf(ctx);
  if (freeDays <= 0 || perDay <= 0) return 0;
  const readyAt = ctx.db
    .prepare<{ at: string | null }>(
      'SELECT MAX(created_at) AS at FROM order_status_history WHERE order_id = ? AND to_stage = ?',
    )
    .get(order.id, READY_STAGE)?.at;
  if (!readyAt) return 0;
  const days = Math.floor((at.getTime() - Date.parse(readyAt)) / 86_400_000) - freeDays;
  return days > 0 ? days * perDay : 0;
}

/** What a handover adds to the order's balance at this moment. */
export function handoverCharges(
  ctx: ServiceContext,
  order: Pick<Order, 'id' | 'waive_storage_fee' | 'handover_address' | 'handover_fee'>,
): { storage: number; delivery: number } {
  return {
    storage: order.waive_storage_fee ? 0 : storageFeeDue(ctx, order),
    delivery: order.handover_address ? Math.max(0, order.handover_fee) : 0,
  };
}

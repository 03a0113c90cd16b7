import { english } from '../../../../shared/i18n/english.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import type { ServiceContext } from '../../../context.ts';
import type { SqlRow } from '../../../db/driver.ts';
import { madeHere } from '../../../db/madeHere.ts';
import { updateRow } from '../../../db/rows.ts';
import type { Tables } from '../../../db/tables.ts';
import { addUpMovedTwice } from '../movedTwice.ts';
import { applyArrivedMovement } from '../movements.ts';
import { firstStocked, postingStockValue } from '../stockValue.ts';

const NEXT_COUNT = `SELECT * FROM stock_movements
  WHERE product_id = ? AND variant_id IS ? AND warehouse_id = ? AND created_at > ? AND uuid <> ?
    AND movement_type = 'count' AND reference_type = 'stock_count' AND ${madeHere('device_id')}
  ORDER BY created_at, batch_id IS NOT ?, id LIMIT 1`;

/**
 * A count leaves the stock at what was counted. What another computer had sold or received by then was missing here, or
 * too much, only because this computer hadn't heard of it. The count that was applied here gives that back.
 */
export function takeOutOfCount(ctx: ServiceContext, moved: SqlRow): void {
  const { product_id, variant_id, warehouse_id, created_at, uuid, batch_id } = moved;
  if (!moved.quantity) return;
  const count = ctx.db
    .prepare<Tables['stock_movements']>(NEXT_COUNT)
    .get(product_id, variant_id || null, warehouse_id, created_at, uuid, ctx.deviceId, batch_id || null);
  if (!count) return;
  const known = -Number(moved.quantity);
  const memo = english('finance.memo.stock_counted', { number: count.note ?? '' });
  const atBranch = { ...ctx, branchId: count.branch_id };
  const opening = firstStocked(ctx, count) === count.created_at;
  postingStockValue(atBranch, count.product_id, { memo, opening }, () => {
    applyArrivedMovement(ctx.db, { ...count, quantity: known });
    updateRow(atBranch, 'stock_movements', count.id, { quantity: tidyQuantity(count.quantity + known) });
  });
  addUpMovedTwice(ctx.db, new Map([['stock_counts', new Set([count.reference_id!])]]), new Set());
}

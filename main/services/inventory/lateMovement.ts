import type { ServiceContext } from '../../context.ts';
import type { SqlRow } from '../../db/driver.ts';
import { findRow, insertRow, type RowData, updateRow } from '../../db/rows.ts';
import { besideAct } from '../../db/sameAct.ts';
import type { Tables } from '../../db/tables.ts';
import { followArrivedCosts } from './averageCost.ts';
import { takeOutOfCount } from './counts/lateMovements.ts';
import { applyArrivedMovement, type StockMovementRequest, stockLevel } from './movements.ts';
import { settleBatches } from './portions.ts';
import { addArrivedMovement, hasReadValues, postUnposted } from './valueApart.ts';

type LateMovement = RowData<'stock_movements'> & {
  product_id: number;
  variant_id: number | null;
  warehouse_id: number;
  quantity: number;
  created_at: string;
};

/**
 * Moves goods as of an earlier moment, like a movement that arrives from another computer: whoever has counted them since
 * has found them as they are.
 */
export function recordLateMovement(ctx: ServiceContext, movement: LateMovement): void {
  const { product_id, variant_id, warehouse_id, quantity } = movement;
  const before_quantity = stockLevel(ctx, product_id, warehouse_id, variant_id);
  const after_quantity = before_quantity + quantity;
  const id = insertRow(ctx, 'stock_movements', { ...movement, before_quantity, after_quantity });
  const moved = ctx.db.prepare<SqlRow>('SELECT * FROM stock_movements WHERE id = ?').get(id)!;
  besideAct(ctx.db, () => {
    addArrivedMovement(ctx, moved);
    applyArrivedMovement(ctx.db, moved);
    correctLaterCounts(ctx, moved);
  });
}

/** Changes what a movement says that other computers may have counted since, as if the right one had arrived from another. */
export function correctMovement(
  ctx: ServiceContext,
  before: Tables['stock_movements'],
  right: Pick<StockMovementRequest, 'quantity' | 'unit_cost'>,
): void {
  updateRow(ctx, 'stock_movements', before.id, right);
  const moved: SqlRow = { ...before, ...right };
  addArrivedMovement(ctx, moved, before);
  const changes = [{ ...before, quantity: -before.quantity }, moved];
  // A new cost is posted for all that is in stock, so the levels come first.
  for (const one of changes) applyArrivedMovement(ctx.db, one);
  for (const one of changes) correctLaterCounts(ctx, one);
}

function correctLaterCounts(ctx: ServiceContext, moved: SqlRow): void {
  const { id, product_id, variant_id, warehouse_id } = moved as Tables['stock_movements'];
  takeOutOfCount(ctx, moved);
  followArrivedCosts(ctx.db, new Set([id]));
  settleBatches(ctx, { product_id, variant_id, warehouse_id });
}

/**
 * What a table had is taken out of stock once it pays, and is put back if that sale is voided. Whoever has counted the goods
 * since they left found them gone all the same, so the movement is dated to that moment.
 */
export function dateBeforeCount(ctx: ServiceContext, id: number, leftAt: string): void {
  const movement = findRow(ctx, 'stock_movements', id)!;
  const { product_id, warehouse_id } = movement;
  if (!isCountedSince(ctx, movement, warehouse_id, leftAt)) {
    // A list on paper may have been filled in since, and be typed tomorrow.
    updateRow(ctx, 'stock_movements', id, { moved_at: leftAt });
    return;
  }
  updateRow(ctx, 'stock_movements', id, { created_at: leftAt });
  besideAct(ctx.db, () => {
    correctLaterCounts(ctx, { ...movement, created_at: leftAt });
    // A delivery at another price may have come in between. Where the business syncs, a pass posts what that makes.
    if (!hasReadValues(ctx.db)) postUnposted(ctx, findRow(ctx, 'products', product_id)!.uuid);
  });
}

type Counted = Pick<StockMovementRequest, 'product_id' | 'variant_id'>;

/** Whether somebody has counted some goods since then, also if that is still to be applied. */
function isCountedSince(
  { db }: ServiceContext,
  { product_id, variant_id }: Counted,
  warehouseId: number,
  since: string,
): boolean {
  const counted = db.prepare(
    `SELECT 1 FROM stock_movements
     WHERE product_id = ?1 AND variant_id IS ?2 AND warehouse_id = ?3 AND counted AND created_at > ?4
     UNION ALL SELECT 1 FROM stock_count_items i JOIN stock_counts c ON c.id = i.count_id
     WHERE i.product_id = ?1 AND i.variant_id IS ?2 AND c.warehouse_id = ?3 AND IFNULL(i.counted_at, i.applied_at) > ?4`,
  );
  const goods = [product_id, variant_id || null, warehouseId];
  return counted.get(...goods, since) !== undefined;
}

/** How much of some goods counts have found missing since then or, below 0, too much. */
export function missedSince(
  { db }: ServiceContext,
  { product_id, variant_id }: Counted,
  warehouseId: number,
  since: string,
): number {
  const found = db.prepare<{ missing: number }>(
    `SELECT -TOTAL(quantity) AS missing FROM stock_movements WHERE product_id = ? AND variant_id IS ? AND warehouse_id = ?
       AND created_at > ? AND (counted OR movement_type = 'count')`,
  );
  return found.get(product_id, variant_id || null, warehouseId, since)!.missing;
}

import type { ServiceContext } from '../../context.ts';
import type { SqlRow } from '../../db/driver.ts';
import { insertRow, type RowData } from '../../db/rows.ts';
import { besideAct } from '../../db/sameAct.ts';
import { followArrivedCosts } from './averageCost.ts';
import { takeOutOfCount } from './counts/lateMovements.ts';
import { applyArrivedMovement, stockLevel } from './movements.ts';
import { settleBatches } from './portions.ts';
import { addArrivedMovement } from './valueApart.ts';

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
    takeOutOfCount(ctx, moved);
    followArrivedCosts(ctx.db, new Set([id]));
    settleBatches(ctx, movement);
  });
}

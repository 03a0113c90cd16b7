import { isOpenBatch, materialNeed } from '../../../shared/fashion/production.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow, updateRow } from '../../db/rows.ts';
import { checkedCost } from '../workforce/checkedCost.ts';
import { materialsOf, outputsOf } from './batches.ts';
import type { BomDetail, BomItem, ProductionBatch } from './records.ts';

/** What a batch needs by its bill. What was taken for it by hand counts against that. */
export function planMaterials(
  ctx: ServiceContext,
  batch_id: number,
  items: BomItem[],
  sizes: { size: string; planned: number }[],
): void {
  // One size may be planned several times, once for each colour.
  const pieces = new Map<string, number>();
  for (const { size, planned } of sizes) pieces.set(size, (pieces.get(size) ?? 0) + planned);
  const rows = materialsOf(ctx, batch_id);
  for (const item of items) {
    const { component_product_id: product_id, component_variant_id: variant_id } = item;
    const planned_qty = materialNeed(
      item.quantity,
      Object.fromEntries(pieces),
      item.size_factors,
      item.wastage_percent,
    );
    const found = rows.findIndex((row) => row.product_id === product_id && row.variant_id === variant_id);
    if (found < 0) {
      const unit_cost = checkedCost(item.unit_cost);
      insertRow(ctx, 'batch_materials', { batch_id, product_id, variant_id, planned_qty, unit_cost }, false);
    } else {
      const [row] = rows.splice(found, 1);
      updateRow(ctx, 'batch_materials', row!.id, { planned_qty }, false);
    }
  }
  for (const { id } of rows) updateRow(ctx, 'batch_materials', id, { planned_qty: 0 }, false);
}

/**
 * A bill that is put right counts for the batches that are not cut yet. Those that were planned before their style had one
 * get what it says: materials, an estimate and piece rates.
 */
export function followBill(ctx: ServiceContext, { bom, items, cost }: BomDetail): void {
  const batches = ctx.db
    .prepare<Pick<ProductionBatch, 'id' | 'status' | 'planned_qty'>>(
      `SELECT id, status, planned_qty FROM production_batches
       WHERE product_id = ? AND deleted_at IS NULL
         AND iif(bom_id IS NULL, status <> 'cancelled', bom_id = ? AND status = 'planned')`,
    )
    .all(bom.product_id, bom.id);
  for (const { id, status, planned_qty } of batches) {
    const estimated_cost = checkedCost(cost.unit_cost * planned_qty);
    updateRow(ctx, 'production_batches', id, { bom_id: bom.id, estimated_cost });
    if (isOpenBatch(status)) planMaterials(ctx, id, items, outputsOf(ctx, id));
  }
}

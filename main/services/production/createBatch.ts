/*
 * Plans a production batch for one style. The sizes are checked and added up first; then one
 * transaction writes the batch, its sizes, its materials, its custom fields and an audit entry,
 * and reads the result back through getBatch. The batch row has to come first, because the rest is
 * stored under its id.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow, requireRow } from '../../db/rows.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { saveValuesForId } from '../customFields/saveValues.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { checkedCost } from '../workforce/checkedCost.ts';
import { getBatch } from './batches.ts';
import { getBom } from './boms.ts';
import { bomFor } from './costing.ts';
import { planMaterials } from './planMaterials.ts';
import type { BatchDetail } from './records.ts';
import { assertVariantOf, variantsOf, variantToStock } from './variants.ts';

type Plan = ChannelData<'production.createBatch'>;

/** Plans the sizes and, from the style's bill, the materials and the estimate. No stock moves yet. */
export function createBatch(ctx: ServiceContext, input: Plan): BatchDetail {
  requireUser(ctx);
  // Sizes without a name or a quantity are dropped, not refused: S 3, M 0 and L 2 plan two sizes
  // and 5 pieces.
  const sizes = input.sizes.filter(({ size, planned }) => size && planned > 0);
  if (sizes.length === 0) throw invalid(msg('errors.production.plan_least_one_piece'));
  const planned = sizes.reduce((sum, size) => sum + size.planned, 0);

  return ctx.db.transaction(() => {
    const style = requireRow(ctx, 'products', input.product_id, msg('errors.missing.style'));
    // Completing the batch moves its pieces into stock, which needs a style whose stock is
    // counted.
    if (!style.track_stock) throw invalid(msg('errors.production.stock_not_counted', { name: style.name }));
    // A bill named in the input goes before the style's newest one. With neither, the batch is
    // still planned, with an estimate of 0 and no bill items for its materials.
    const bom_id = input.bom_id ?? bomFor(ctx, style.id);
    const bill = bom_id ? getBom(ctx, bom_id) : null;
    const id = insertRow(ctx, 'production_batches', {
      batch_no: nextDocumentNumber(ctx, 'production_batch'),
      product_id: style.id,
      bom_id,
      planned_qty: planned,
      status: 'planned',
      start_date: input.start_date || null,
      due_date: input.due_date || null,
      estimated_cost: checkedCost((bill?.cost.unit_cost ?? 0) * planned),
      notes: input.notes || null,
    });
    planSizes(ctx, id, style.id, sizes);
    planMaterials(ctx, id, bill?.items ?? [], sizes);
    saveValuesForId(ctx, 'production_batches', id, input.custom_fields, { creating: true });
    audit(ctx, 'production.batch_planned', 'production_batch', id, null, { product: style.name, planned });
    return getBatch(ctx, id);
  });
}

/**
 * Writes one output row for each size. The variant is checked against the style before its row is
 * written, and variantToStock then settles which one the row gets; completeBatch asks it again, as
 * the variants may have changed by then.
 */
function planSizes(ctx: ServiceContext, batch_id: number, styleId: number, sizes: Plan['sizes']): void {
  const variants = variantsOf(ctx, styleId);
  for (const { size, planned, variant_id } of sizes) {
    assertVariantOf(ctx, styleId, variant_id);
    const output = { batch_id, variant_id: variantToStock(variants, { size, variant_id }), size, planned };
    insertRow(ctx, 'batch_outputs', output, false);
  }
}

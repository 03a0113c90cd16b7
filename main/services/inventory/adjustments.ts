import { msg } from '../../../shared/i18n/descriptor.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { getSettings } from '../settings/settings.ts';
import { batchFor } from './batches.ts';
import { recordMovement, stockLevel } from './movements.ts';
import { defaultWarehouseId } from './places.ts';
import { exists } from './warehouses.ts';

/** Corrects what a warehouse holds of a product; answers the movement's id. */
export function adjustStock(ctx: ServiceContext, input: ChannelData<'inventory.adjust'>): number {
  const user = requireUser(ctx);
  return ctx.db.transaction(() => {
    const place = adjustedPlace(ctx, input);
    const held = stockLevel(ctx, input.product_id, place.warehouse_id, place.variant_id);
    const change = changeOf(input, held);
    if (change === 0) throw invalid(msg('errors.inventory.no_change_quantity'));
    const number = nextDocumentNumber(ctx, 'adjustment');
    const note = input.note?.trim();
    const id = recordMovement(ctx, {
      product_id: input.product_id,
      batch_id: input.batch_id,
      ...place,
      movement_type: input.reason,
      quantity: change,
      reference_type: 'adjustment',
      note: note ? `${number} — ${note}` : number,
      user_id: user.id,
      allow_negative: getSettings(ctx.db).pos.allow_negative_stock,
    });
    audit(ctx, 'inventory.adjusted', 'product', input.product_id, null, {
      quantity: change,
      reason: input.reason,
      note: note || null,
      ref: number,
    });
    return id;
  });
}

type Place = { variant_id: number | null; warehouse_id: number; unit_cost: number };

/** A batch lies where it lies, whatever warehouse the person works at. */
function adjustedPlace(ctx: ServiceContext, input: ChannelData<'inventory.adjust'>): Place {
  const product = ctx.db
    .prepare<{ cost_price: number }>('SELECT cost_price FROM products WHERE id = ?')
    .get(input.product_id);
  if (!product) throw notFound(msg('errors.missing.product'));
  const unit_cost = product.cost_price;
  if (input.batch_id) {
    const { variant_id, warehouse_id } = batchFor(ctx, input.batch_id, input);
    return { variant_id: variant_id ?? input.variant_id ?? null, warehouse_id, unit_cost };
  }
  if (input.variant_id) {
    const variant = ctx.db
      .prepare('SELECT 1 FROM product_variants WHERE id = ? AND product_id = ?')
      .get(input.variant_id, input.product_id);
    if (!variant) throw notFound(msg('errors.missing.product_variant'));
  }
  if (input.warehouse_id && !exists(ctx, 'warehouses', input.warehouse_id)) {
    throw notFound(msg('errors.missing.warehouse'));
  }
  return {
    variant_id: input.variant_id ?? null,
    warehouse_id: input.warehouse_id ?? defaultWarehouseId(ctx),
    unit_cost,
  };
}

/** What was written off is gone: a write-off never adds stock. */
function changeOf({ quantity, set_to, reason }: ChannelData<'inventory.adjust'>, held: number): number {
  const change = tidyQuantity(set_to ? quantity - held : quantity);
  if (reason !== 'damage' && reason !== 'expiry') return change;
  if (set_to && change > 0) {
    throw invalid(msg('errors.inventory.write_off_adds_stock', { quantity, available: held }));
  }
  return -Math.abs(change);
}

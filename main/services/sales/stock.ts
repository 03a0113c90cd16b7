import { isSet } from '../../../shared/catalogue/goods.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import type { Tables } from '../../db/tables.ts';
import { AppError } from '../../errors.ts';
import { batchesToSell } from '../inventory/batches.ts';
import { recordMovement, type StockMovementRequest } from '../inventory/movements.ts';
import { moveStock } from '../inventory/portions.ts';

/**
 * What a sold line takes out of stock. Voids and returns tell the movements apart by their notes: a product's own
 * carry the receipt number alone, those of a set's components and of ingredients a longer text.
 */

export type StockedProduct = Pick<
  Tables['products'],
  'id' | 'name' | 'product_type' | 'track_stock' | 'track_batches' | 'track_expiry'
>;

type SoldLine = {
  /** What the receipt calls it. */
  name: string;
  quantity: number;
  variant_id?: number | null;
  batch_id?: number | null;
  cost_price: number;
};

export type StockSale = { id: number; receiptNo: string; warehouseId: number; allowNegative: boolean };

export function deductStock(
  ctx: ServiceContext,
  product: StockedProduct,
  line: SoldLine,
  sale: StockSale,
): void {
  const sold = {
    movement_type: 'sale',
    reference_type: 'sale',
    reference_id: sale.id,
    warehouse_id: sale.warehouseId,
    allow_negative: sale.allowNegative,
  } as const;

  if (isSet(product)) {
    const note = english('finance.memo.in_bundle', { source: sale.receiptNo, name: line.name });
    for (const component of stockedComponents(ctx, product.id, line.quantity)) {
      const { id: product_id, quantity, cost_price } = component;
      const movement = { ...sold, product_id, quantity: -quantity, unit_cost: cost_price, note };
      // A bundle hands its packs over as they are, so none may have expired. What goes into a dish is the cook's to judge.
      if (product.product_type === 'bundle' && component.track_batches)
        takeFromBatches(ctx, component, movement);
      else moveStock(ctx, movement);
    }
    return;
  }
  if (!product.track_stock) return;

  const movement: StockMovementRequest = {
    ...sold,
    product_id: product.id,
    variant_id: line.variant_id,
    batch_id: line.batch_id,
    quantity: -line.quantity,
    unit_cost: line.cost_price,
    note: sale.receiptNo,
  };
  if (product.track_batches && !line.batch_id) takeFromBatches(ctx, product, movement);
  else recordMovement(ctx, movement);
}

type BatchedProduct = Pick<StockedProduct, 'id' | 'name' | 'track_batches' | 'track_expiry'>;
type Component = BatchedProduct & { quantity: number; cost_price: number };

/** How much of each stock-tracked component is in so many units of a set. */
export function stockedComponents(ctx: ServiceContext, setId: number, units: number): Component[] {
  return ctx.db
    .prepare<Component>(
      `SELECT p.id, p.name, p.track_batches, p.track_expiry, p.cost_price, i.quantity
       FROM product_bundle_items i JOIN products p ON p.id = i.component_product_id
       WHERE i.bundle_product_id = ? AND p.track_stock = 1 ORDER BY i.id`,
    )
    .all(setId)
    .map((component) => ({ ...component, quantity: tidyQuantity(component.quantity * units) }))
    .filter(({ quantity }) => quantity > 0);
}

function takeFromBatches(ctx: ServiceContext, product: BatchedProduct, movement: StockMovementRequest): void {
  const wanted = -movement.quantity;
  const { allocations, shortfall: short } = batchesToSell(ctx, product, { ...movement, quantity: wanted });
  const picked = tidyQuantity(wanted - short);
  if (short > 0 && !movement.allow_negative) {
    throw new AppError(
      'insufficient_stock',
      msg('errors.sales.not_enough_unexpired_stock_p_name', { p_name: product.name, picked: String(picked) }),
      { product_id: product.id },
    );
  }
  for (const { batch_id, quantity } of allocations)
    recordMovement(ctx, { ...movement, batch_id, quantity: -quantity });
  if (short > 0) recordMovement(ctx, { ...movement, quantity: -short });
}

import { english } from '../../../shared/i18n/english.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { detailChangedAt } from '../../db/editTimes.ts';
import { findRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { type NamedGoods, stockCost } from './goods.ts';
import { moveStock } from './portions.ts';
import { postingStockValue } from './stockValue.ts';

/** As `postingStockValue`, for a cost price that somebody types. */
export function postingTypedCost(
  ctx: ServiceContext,
  { name, ...goods }: NamedGoods & { name: string },
  write: () => void,
): void {
  clearUncounted(ctx, { product_id: goods.product_id, name });
  const memo = english('finance.memo.cost_changed', { name });
  postingStockValue(ctx, goods.product_id, { memo, opening: stockCost(ctx, goods) === 0, moved: 0 }, write);
}

type Level = Pick<Tables['inventory_levels'], 'product_id' | 'variant_id' | 'warehouse_id' | 'quantity'>;

/**
 * Goods that are not counted have no stock. Older versions left them what they had when somebody stopped counting, and
 * their sales have taken that out of Inventory since. Below 0 is what another computer sold before it knew, and what came
 * back since is that of voided sales, which put its cost into Inventory.
 */
function clearUncounted(
  ctx: ServiceContext,
  { product_id, name }: { product_id: number; name: string },
): void {
  const product = findRow(ctx, 'products', product_id);
  if (!product || product.track_stock) return;
  const levels = ctx.db
    .prepare<Level & { back: number }>(
      `SELECT product_id, variant_id, warehouse_id, quantity, (SELECT TOTAL(m.quantity) FROM stock_movements m
         WHERE m.product_id = l.product_id AND m.variant_id IS NULLIF(l.variant_id, 0) AND m.warehouse_id = l.warehouse_id
           AND m.movement_type = 'void' AND m.created_at >= ?) AS back
       FROM inventory_levels l WHERE product_id = ? AND quantity <> 0`,
    )
    .all(detailChangedAt('products', product, 'product_type'), product_id);
  const memo = english('finance.memo.stock_corrected', { number: name });
  for (const { quantity, back, ...goods } of levels) {
    const clear = (cleared: number) => {
      if (cleared === 0) return;
      const unit_cost = stockCost(ctx, goods);
      moveStock(ctx, { ...goods, movement_type: 'adjustment', quantity: -cleared, unit_cost, note: memo });
    };
    const posted = quantity < 0 ? quantity : Math.min(quantity, tidyQuantity(back));
    postingStockValue(ctx, product_id, { memo, opening: false }, () => clear(posted));
    clear(tidyQuantity(quantity - posted));
  }
}

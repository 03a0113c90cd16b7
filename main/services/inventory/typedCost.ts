import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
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
 * their sales have taken that out of Inventory since. Below 0 is what another computer sold before it knew.
 */
function clearUncounted(
  ctx: ServiceContext,
  { product_id, name }: { product_id: number; name: string },
): void {
  const levels = ctx.db
    .prepare<Level>(
      `SELECT l.product_id, l.variant_id, l.warehouse_id, l.quantity FROM inventory_levels l
       JOIN products p ON p.id = l.product_id WHERE p.id = ? AND p.track_stock = 0 AND l.quantity <> 0`,
    )
    .all(product_id);
  const memo = english('finance.memo.stock_corrected', { number: name });
  for (const { quantity, ...goods } of levels) {
    const clear = () =>
      moveStock(ctx, {
        ...goods,
        movement_type: 'adjustment',
        quantity: -quantity,
        unit_cost: stockCost(ctx, goods),
        note: memo,
      });
    if (quantity > 0) clear();
    else postingStockValue(ctx, product_id, { memo, opening: false }, clear);
  }
}

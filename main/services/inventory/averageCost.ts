import { roundMoney } from '../../../shared/money.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { updateRow } from '../../db/rows.ts';
import { STOCK_COST } from './goods.ts';

/** Stock that came in: so many stock units at this cost each. */
export type AddedStock = { quantity: number; unit_cost: number };
type AddedGoods = AddedStock & { variant_id?: number | null };

/** The moving average. Stock that was oversold has no cost left to weigh, so it counts as none. */
export function averageCost(before: AddedStock, added: AddedStock): number {
  const held = Math.max(0, before.quantity);
  return roundMoney((held * before.unit_cost + added.quantity * added.unit_cost) / (held + added.quantity));
}

/**
 * Moves a product's cost price over all its warehouses and variants, and that of the variant that came in. Call it after
 * recording the movement.
 */
export function updateAverageCost(ctx: ServiceContext, productId: number, added: AddedGoods): void {
  const { cost_price, on_hand } = ctx.db
    .prepare<{ cost_price: number; on_hand: number }>(
      `SELECT cost_price, (SELECT TOTAL(quantity) FROM inventory_levels WHERE product_id = p.id) AS on_hand
       FROM products p WHERE id = ?`,
    )
    .get(productId)!;
  if (added.variant_id) {
    updateVariantAverageCost(ctx, added.variant_id, added);
    keepCostOfOtherVariants(ctx, productId, cost_price);
  }
  const cost = averageCost(
    { quantity: tidyQuantity(on_hand - added.quantity), unit_cost: cost_price },
    added,
  );
  if (cost !== cost_price) updateRow(ctx, 'products', productId, { cost_price: cost });
}

/** While a variant has no cost price of its own, what it holds is worth its product's. */
function updateVariantAverageCost(ctx: ServiceContext, variantId: number, added: AddedStock): void {
  const { cost_price, on_hand } = ctx.db
    .prepare<{ cost_price: number; on_hand: number }>(
      `SELECT ${STOCK_COST} AS cost_price,
         (SELECT TOTAL(quantity) FROM inventory_levels WHERE product_id = p.id AND variant_id = v.id) AS on_hand
       FROM product_variants v JOIN products p ON p.id = v.product_id WHERE v.id = ?`,
    )
    .get(variantId)!;
  const before = { quantity: tidyQuantity(on_hand - added.quantity), unit_cost: cost_price };
  updateRow(ctx, 'product_variants', variantId, { cost_price: averageCost(before, added) });
}

/** What is in stock of the other variants would be worth the product's new cost, though nothing happened to it. */
function keepCostOfOtherVariants(ctx: ServiceContext, productId: number, cost_price: number): void {
  const following = ctx.db
    .prepare<{ id: number }>(
      `SELECT v.id FROM product_variants v WHERE v.product_id = ? AND v.cost_price = 0 AND v.deleted_at IS NULL
         AND (SELECT TOTAL(quantity) FROM inventory_levels WHERE product_id = v.product_id AND variant_id = v.id) > 0`,
    )
    .all(productId);
  if (cost_price > 0) for (const { id } of following) updateRow(ctx, 'product_variants', id, { cost_price });
}

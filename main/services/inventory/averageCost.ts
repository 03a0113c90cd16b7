import { roundMoney } from '../../../shared/money.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { updateRow } from '../../db/rows.ts';

/** Stock that came in: so many stock units at this cost each. */
export type AddedStock = { quantity: number; unit_cost: number };

/** The moving average. Stock that was oversold has no cost left to weigh, so it counts as none. */
export function averageCost(before: AddedStock, added: AddedStock): number {
  const held = Math.max(0, before.quantity);
  return roundMoney((held * before.unit_cost + added.quantity * added.unit_cost) / (held + added.quantity));
}

/** Moves a product's cost price over all its warehouses and variants. Call it after recording the movement. */
export function updateAverageCost(ctx: ServiceContext, productId: number, added: AddedStock): void {
  const { cost_price, on_hand } = ctx.db
    .prepare<{ cost_price: number; on_hand: number }>(
      `SELECT cost_price, (SELECT TOTAL(quantity) FROM inventory_levels WHERE product_id = p.id) AS on_hand
       FROM products p WHERE id = ?`,
    )
    .get(productId)!;
  const cost = averageCost(
    { quantity: tidyQuantity(on_hand - added.quantity), unit_cost: cost_price },
    added,
  );
  if (cost !== cost_price) updateRow(ctx, 'products', productId, { cost_price: cost });
}

/** The same for one variant. While it has no cost price of its own, what it holds is worth its product's. */
export function updateVariantAverageCost(ctx: ServiceContext, variantId: number, added: AddedStock): void {
  const { cost_price, on_hand } = ctx.db
    .prepare<{ cost_price: number; on_hand: number }>(
      `SELECT iif(v.cost_price > 0, v.cost_price, p.cost_price) AS cost_price,
         (SELECT TOTAL(quantity) FROM inventory_levels WHERE product_id = p.id AND variant_id = v.id) AS on_hand
       FROM product_variants v JOIN products p ON p.id = v.product_id WHERE v.id = ?`,
    )
    .get(variantId)!;
  const before = { quantity: tidyQuantity(on_hand - added.quantity), unit_cost: cost_price };
  updateRow(ctx, 'product_variants', variantId, { cost_price: averageCost(before, added) });
}

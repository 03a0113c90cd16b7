import { type LineModifier, parseModifiers } from '../../../../shared/catalogue/modifiers.ts';
import { english } from '../../../../shared/i18n/english.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import { roundHalfUp } from '../../../../shared/rounding.ts';
import type { ServiceContext } from '../../../context.ts';
import type { StockMovementRequest } from '../../inventory/movements.ts';
import { moveStock } from '../../inventory/portions.ts';

/** The stock that a line's chosen options use up, besides the product itself. */

type Ingredient = { id: number; cost_price: number; track_stock: number };
type Used = { product: Ingredient; quantity: number; option: string };

/** The cost of the ingredients of one unit of the line, in minor units. */
export function ingredientCost(ctx: ServiceContext, modifiers: readonly LineModifier[]): number {
  return ingredientsOf(ctx, modifiers).reduce(
    (sum, { product, quantity }) => sum + roundHalfUp(product.cost_price * quantity),
    0,
  );
}

/** Takes the ingredients of a sold line out of stock, inside the sale's transaction. */
export function depleteIngredients(
  ctx: ServiceContext,
  line: { name: string; quantity: number; modifiers?: readonly LineModifier[] | null },
  sale: { id: number; receiptNo: string; warehouseId: number; allowNegative: boolean },
): void {
  moveIngredients(ctx, line.name, line.modifiers ?? [], -line.quantity, {
    warehouse_id: sale.warehouseId,
    movement_type: 'sale',
    reference_type: 'sale',
    reference_id: sale.id,
    note: sale.receiptNo,
    allow_negative: sale.allowNegative,
  });
}

export type IngredientMovement = Pick<
  StockMovementRequest,
  'warehouse_id' | 'movement_type' | 'reference_type' | 'reference_id' | 'note' | 'user_id'
>;

/** Puts the ingredients for some units of a stored sale line back in stock. */
export function restoreIngredients(
  ctx: ServiceContext,
  line: { name: string; modifiers_json: string | null },
  quantity: number,
  movement: IngredientMovement,
): void {
  const modifiers = parseModifiers(line.modifiers_json);
  moveIngredients(ctx, line.name, modifiers, quantity, { ...movement, allow_negative: true });
}

function moveIngredients(
  ctx: ServiceContext,
  lineName: string,
  modifiers: readonly LineModifier[],
  units: number,
  movement: IngredientMovement & { allow_negative: boolean },
): void {
  for (const { product, quantity, option } of ingredientsOf(ctx, modifiers)) {
    const moved = tidyQuantity(quantity * units);
    if (!product.track_stock || moved === 0) continue;
    moveStock(ctx, {
      ...movement,
      product_id: product.id,
      quantity: moved,
      unit_cost: product.cost_price,
      note: `${movement.note ?? ''} · ${english('finance.memo.chosen_option', { option, name: lineName })}`,
    });
  }
}

/** Skips ingredients whose product no longer exists. */
function ingredientsOf(ctx: ServiceContext, modifiers: readonly LineModifier[]): Used[] {
  const find = ctx.db.prepare<Ingredient>('SELECT id, cost_price, track_stock FROM products WHERE id = ?');
  return modifiers.flatMap(({ name: option, ingredient_product_id, ingredient_quantity: quantity }) => {
    const product = ingredient_product_id && quantity ? find.get(ingredient_product_id) : undefined;
    return product && quantity ? [{ product, quantity, option }] : [];
  });
}

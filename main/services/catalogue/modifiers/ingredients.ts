import type { LineModifier } from '../../../../shared/catalogue/modifiers.ts';
import { english } from '../../../../shared/i18n/english.ts';
import type { StockMovementType } from '../../../../shared/inventory/stockMovements.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import { roundHalfUp } from '../../../../shared/rounding.ts';
import type { ServiceContext } from '../../../context.ts';
import { placeToCookFrom } from '../../inventory/placeToTakeFrom.ts';
import { moveStock } from '../../inventory/portions.ts';

/** The stock that a line's chosen options use up, besides the product itself. */

type Ingredient = { id: number; cost_price: number; track_stock: number };
type Used = { product: Ingredient; quantity: number; option: LineModifier };

/** What tells the ingredients of an option in a sale apart. Another group may have an option of that name. */
export function optionMemo(
  { name, group_name }: Pick<LineModifier, 'name' | 'group_name'>,
  line: string,
): string {
  const option = group_name ? `${group_name}, ${name}` : name;
  return english('finance.memo.chosen_option', { option, name: line });
}

/** The cost of the ingredients of one unit of the line, or of some of them, in minor units. */
export function ingredientCost(
  ctx: ServiceContext,
  modifiers: readonly LineModifier[],
  counts: (ingredient: Ingredient) => boolean = () => true,
): number {
  return ingredientsOf(ctx, modifiers)
    .filter(({ product }) => counts(product))
    .reduce((sum, { product, quantity }) => sum + roundHalfUp(product.cost_price * quantity), 0);
}

export type TakenAs = { movement_type: StockMovementType; reference_type: string };
export const SOLD: TakenAs = { movement_type: 'sale', reference_type: 'sale' };

export type LeavingStock = {
  id: number;
  /** What the goods leave as, and what the id is of. Without it, they are sold. */
  as?: TakenAs;
  receiptNo: string;
  warehouseId: number;
  allowNegative: boolean;
  /** Since when guests have had it at their table, or it was laid aside and missed by a count, wherever it lay. */
  leftAt?: string;
};

/**
 * Takes the ingredients of a sold line out of stock, inside the sale's transaction. A return puts these movements back.
 * Returns the cost of those that have no stock, in fractions of a cent.
 */
export function depleteIngredients(
  ctx: ServiceContext,
  line: { name: string; quantity: number; modifiers?: readonly LineModifier[] | null },
  sale: LeavingStock,
): number {
  let unstocked = 0;
  for (const { product, quantity, option } of ingredientsOf(ctx, line.modifiers ?? [])) {
    const moved = tidyQuantity(-quantity * line.quantity);
    if (!product.track_stock) unstocked -= moved * product.cost_price;
    if (!product.track_stock || moved === 0) continue;
    const goods = { product_id: product.id, quantity: -moved };
    moveStock(ctx, {
      warehouse_id: placeToCookFrom(ctx, goods, sale),
      ...(sale.as ?? SOLD),
      reference_id: sale.id,
      product_id: product.id,
      quantity: moved,
      unit_cost: product.cost_price,
      note: `${sale.receiptNo} · ${optionMemo(option, line.name)}`,
      allow_negative: sale.allowNegative,
    });
  }
  return unstocked;
}

/** Skips ingredients whose product no longer exists. */
function ingredientsOf(ctx: ServiceContext, modifiers: readonly LineModifier[]): Used[] {
  const find = ctx.db.prepare<Ingredient>('SELECT id, cost_price, track_stock FROM products WHERE id = ?');
  return modifiers.flatMap((option) => {
    const { ingredient_product_id, ingredient_quantity: quantity } = option;
    const product = ingredient_product_id && quantity ? find.get(ingredient_product_id) : undefined;
    return product && quantity ? [{ product, quantity, option }] : [];
  });
}

import type { ProductListRow, RecipeComponent } from '../../../main/services/catalogue/records.ts';
import { roundMoney } from '../../../shared/money.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';

/** One component of a product that is made of others. */
export type RecipeLine = Pick<
  RecipeComponent,
  'component_product_id' | 'name' | 'sku' | 'cost_price' | 'unit_id' | 'unit_factor'
> & {
  /** What one sale uses, as typed, in the unit of the line. */
  quantity: string;
};

export function lineFromSaved({ quantity_in_unit, quantity, ...line }: RecipeComponent): RecipeLine {
  return line.unit_id
    ? { ...line, quantity: String(quantity_in_unit) }
    : { ...line, quantity: String(quantity), unit_factor: 1 };
}

function lineFromProduct({ id, name, sku, cost_price }: ProductListRow): RecipeLine {
  return { component_product_id: id, name, sku, cost_price, quantity: '1', unit_id: null, unit_factor: 1 };
}

/** The lines with one more product; it can't be made of itself, nor name a component twice. */
export function addComponent(
  lines: readonly RecipeLine[],
  product: ProductListRow,
  ownId?: number,
): RecipeLine[] {
  const known = product.id === ownId || lines.some((line) => line.component_product_id === product.id);
  return known ? [...lines] : [...lines, lineFromProduct(product)];
}

/** In minor units, not rounded: many small parts add up. */
export function lineCost(line: RecipeLine): number {
  return tidyQuantity((readNumber(line.quantity) ?? 0) * line.unit_factor) * line.cost_price;
}

export function recipeCost(lines: readonly RecipeLine[]): number {
  return roundMoney(lines.reduce((sum, line) => sum + lineCost(line), 0));
}

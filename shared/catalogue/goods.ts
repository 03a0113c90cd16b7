import { type MessageDescriptor, msg } from '../i18n/descriptor.ts';
import { tidyQuantity } from '../quantity.ts';

/**
 * What a piece of goods is: a product, or one variant of it. A variant whose own price or cost is 0 follows its
 * product. Services that read many goods use the SQL of the same rules in `main/services/inventory/goods.ts`.
 */

type Priced = { selling_price: number; cost_price: number };
type Named = { name: string };

export function goodsName(product: Named, variant?: Named | null): string {
  return variant ? `${product.name} · ${variant.name}` : product.name;
}

export function goodsPrice(
  product: Pick<Priced, 'selling_price'>,
  variant?: Pick<Priced, 'selling_price'> | null,
): number {
  return variant?.selling_price || product.selling_price;
}

/** Goods without a price of their own, such as the catch of the day: whoever sells them says what they cost. */
export function asksForPrice(
  { allow_price_override }: { allow_price_override: number | boolean },
  selling_price: number,
): boolean {
  return Boolean(allow_price_override) && selling_price === 0;
}

/** What a member of a customer group pays. A variant's own price replaces the group's, and 0 stands for the shelf price. */
export function priceInGroup(
  price: number,
  product: Pick<Priced, 'selling_price'>,
  forGroup: number | null | undefined,
): number {
  return (price === product.selling_price && forGroup) || price;
}

export function goodsCost(
  product: Pick<Priced, 'cost_price'>,
  variant?: Pick<Priced, 'cost_price'> | null,
): number {
  return variant?.cost_price || product.cost_price;
}

/** What a list names as a product's price. One from the online store may have prices only for its variants. */
export function priceShown(product: { selling_price: number; variants_from: number | null }): number {
  return product.selling_price || (product.variants_from ?? 0);
}

/** A product's stock with that of all its variants. */
export function wholeStock(product: { stock_on_hand: number; variants_on_hand: number }): number {
  return tidyQuantity(product.stock_on_hand + product.variants_on_hand);
}

/** A bundle or a dish with a recipe: its components are sold, and it has no stock of its own. */
export function isSet({ product_type }: { product_type: string }): boolean {
  return product_type === 'bundle' || product_type === 'composite';
}

type Component = { name: string; product_type: string; track_stock: number; has_variants: number };

/** Why a product can't be bought or used up: a set is neither, only what it is made of. */
export function setProblem(product: Pick<Component, 'name' | 'product_type'>): MessageDescriptor | null {
  return isSet(product) ? msg('errors.catalog.component_is_set', { name: product.name }) : null;
}

/** Why a product can't be a component of a set or the ingredient of an option, or null. */
export function componentProblem(product: Component): MessageDescriptor | null {
  const { name } = product;
  if (isSet(product)) return setProblem(product);
  return product.has_variants && product.track_stock
    ? msg('errors.catalog.component_has_variants', { name })
    : null;
}

/** What a cart needs of its products. The till waits for it before it shows the change, so whole rows would be too much. */
export const IN_CART = [
  'id',
  'name',
  'category_id',
  'collection_id',
  'product_type',
  'component_count',
  'variant_count',
  'selling_price',
  'minimum_price',
  'allow_price_override',
  'tax_rate',
  'tax_inclusive',
  'track_stock',
  'track_serials',
  'numbered_parts',
  'stock_on_hand',
  'unit_abbreviation',
  'unit_allow_decimal',
] as const;

import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { today } from '../settings/clock.ts';
import { SENDING_PLACES, sellingPlaceId, workshopIds } from './places.ts';

type Level = { product_id: number; variant_id: number; quantity: number };

/**
 * SQL for what has expired of some goods of the product `p` by a day, which is its parameter. It is in stock until somebody
 * writes it off, but nobody can buy it.
 */
export const expiredStock = (
  goods: string,
): string => `iif(p.track_expiry, (SELECT TOTAL(quantity) FROM product_batches
  WHERE ${goods} AND quantity > 0 AND expiry_date <> '' AND expiry_date < ? AND deleted_at IS NULL), 0)`;

/** The same for one row `l` of the stock levels. */
export const EXPIRED_IN_LEVEL = expiredStock(
  'product_id = l.product_id AND variant_id IS NULLIF(l.variant_id, 0) AND warehouse_id = l.warehouse_id',
);

/**
 * Puts what the till can sell into these rows, which show stock: the unexpired goods in the warehouse that checkout takes
 * them from. The same rules as `deductStock`, for many products at once.
 */
export function setSellableStock<Row extends { id: number; stock_on_hand: number; variants_on_hand: number }>(
  ctx: ServiceContext,
  products: Row[],
): Row[] {
  const levels = Map.groupBy(sellableLevels(ctx, products), ({ product_id }) => product_id);
  for (const product of products) {
    const own = levels.get(product.id) ?? [];
    const sum = (some: readonly Level[]) =>
      tidyQuantity(some.reduce((all, { quantity }) => all + quantity, 0));
    product.stock_on_hand = sum(own.filter(({ variant_id }) => !variant_id));
    product.variants_on_hand = sum(own.filter(({ variant_id }) => variant_id));
  }
  return products;
}

/** The same for variants. */
export function setSellableVariantStock<
  Row extends { id: number; product_id: number; stock_on_hand: number },
>(ctx: ServiceContext, variants: Row[]): Row[] {
  const products = variants.map((variant) => ({ id: variant.product_id }));
  const levels = new Map(sellableLevels(ctx, products).map((level) => [level.variant_id, level.quantity]));
  for (const variant of variants) variant.stock_on_hand = levels.get(variant.id) ?? 0;
  return variants;
}

/**
 * What one warehouse, or all that send goods to customers, can sell of a product. By variant; 0 stands for the product itself.
 * Dishes also use up what has expired, and what lies in the kitchen.
 */
export function sellableStock(
  ctx: ServiceContext,
  productId: number,
  warehouseId: number | null,
  isIngredient = false,
): Map<number, number> {
  const stock = new Map<number, number>();
  for (const { variant_id, quantity } of sellableLevels(ctx, [{ id: productId }], warehouseId, isIngredient))
    stock.set(variant_id, tidyQuantity((stock.get(variant_id) ?? 0) + quantity));
  return stock;
}

function sellableLevels(
  ctx: ServiceContext,
  products: readonly { id: number }[],
  warehouseId: number | null = sellingPlaceId(ctx),
  isIngredient = false,
): Level[] {
  if (products.length === 0) return [];
  return ctx.db
    .prepare<Level>(
      `SELECT l.product_id, l.variant_id, ROUND(CASE WHEN p.track_batches = 1 THEN MIN(l.quantity, (
           SELECT TOTAL(b.quantity) FROM product_batches b
           WHERE b.product_id = l.product_id AND b.warehouse_id = l.warehouse_id
             AND b.variant_id IS NULLIF(l.variant_id, 0) AND b.quantity > 0 AND b.deleted_at IS NULL
             AND (p.track_expiry = 0 OR COALESCE(b.expiry_date, '') = '' OR b.expiry_date >= ?1)))
         ELSE l.quantity END, 6) AS quantity
       FROM inventory_levels l JOIN products p ON p.id = l.product_id
       WHERE l.product_id IN (SELECT value FROM json_each(?2)) AND (
         CASE WHEN ?3 IS NULL THEN l.warehouse_id IN (${SENDING_PLACES}) ELSE l.warehouse_id = ?3 END
         OR l.warehouse_id IN (SELECT value FROM json_each(?4)))`,
    )
    .all(
      isIngredient ? '' : today(ctx),
      JSON.stringify(products.map(({ id }) => id)),
      warehouseId,
      JSON.stringify(isIngredient ? workshopIds(ctx) : []),
    );
}

import { isSet } from '../../../../shared/catalogue/goods.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import type { ServiceContext } from '../../../context.ts';
import type { Tables } from '../../../db/tables.ts';
import { SENDING_PLACES, stockPlaceId } from '../../inventory/places.ts';
import { sellableStock } from '../../inventory/sellable.ts';
import { type OrderedGoods, stockedGoods } from '../../sales/stock.ts';

/** The till's product that was ordered. A set that was deleted since takes its parts all the same. */
export function orderedProduct({ db }: ServiceContext, id: number): Tables['products'] | undefined {
  const product = db.prepare<Tables['products']>('SELECT * FROM products WHERE id = ?').get(id);
  return product && (!product.deleted_at || isSet(product)) ? product : undefined;
}

/**
 * The store sells what lies in every warehouse. An order takes its goods from one that has them all, or another till
 * would sell them again; where none has, from the usual one.
 */
export function warehouseFor(ctx: ServiceContext, lines: readonly OrderedGoods[]): number {
  const usual = stockPlaceId(ctx);
  const goods = lines.flatMap((line) => stockedGoods(ctx, line));
  // Several lines may take the same goods, such as a set and one of its parts.
  const wanted = Map.groupBy(goods, ({ id, variant_id }) => `${id} ${variant_id}`);
  const hasAll = (warehouseId: number) =>
    [...wanted.values()].every((same) => {
      const { id, variant_id } = same[0]!;
      const quantity = tidyQuantity(same.reduce((sum, each) => sum + each.quantity, 0));
      const isIngredient = same.every((part) => part.is_ingredient);
      return (sellableStock(ctx, id, warehouseId, isIngredient).get(variant_id) ?? 0) >= quantity;
    });
  if (hasAll(usual)) return usual;
  const others = ctx.db
    .prepare<{ id: number }>(
      `SELECT id FROM warehouses WHERE id IN (${SENDING_PLACES}) AND id <> ? ORDER BY branch_id IS ? DESC, created_at, uuid`,
    )
    .all(usual, ctx.branchId);
  return others.find(({ id }) => hasAll(id))?.id ?? usual;
}

import { isSet } from '../../../../shared/catalogue/goods.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import type { ServiceContext } from '../../../context.ts';
import { findRow } from '../../../db/rows.ts';
import type { Tables } from '../../../db/tables.ts';
import { stockLevel } from '../../inventory/movements.ts';
import { SENDING_PLACES, stockPlaceId } from '../../inventory/places.ts';
import { bringTogether } from '../../inventory/placeToTakeFrom.ts';
import { sellableStock } from '../../inventory/sellable.ts';
import { wasEverStocked } from '../../inventory/stockValue.ts';
import { type OrderedGoods, stockedGoods } from '../../sales/stock.ts';
import { mayOversell } from '../../settings/modules.ts';

/** The till's product that was ordered. A set that was deleted since takes its parts all the same. */
export function orderedProduct({ db }: ServiceContext, id: number): Tables['products'] | undefined {
  const product = db.prepare<Tables['products']>('SELECT * FROM products WHERE id = ?').get(id);
  return product && (!product.deleted_at || isSet(product)) ? product : undefined;
}

type Goods = ReturnType<typeof stockedGoods>[number];

const keyOf = ({ id, variant_id }: Goods) => `${id} ${variant_id}`;

/** Several lines may take the same goods, such as a set and one of its parts. */
function summed(goods: readonly Goods[]): Goods[] {
  return [...Map.groupBy(goods, keyOf).values()].map((same) => ({
    ...same[0]!,
    quantity: tidyQuantity(same.reduce((sum, each) => sum + each.quantity, 0)),
    is_ingredient: same.every((part) => part.is_ingredient) ? 1 : 0,
  }));
}

/** The usual place first, then those of its branch. */
function sendingPlaces(ctx: ServiceContext): number[] {
  const usual = stockPlaceId(ctx);
  const others = ctx.db
    .prepare<{ id: number }>(
      `SELECT id FROM warehouses WHERE id IN (${SENDING_PLACES}) AND id <> ? ORDER BY branch_id IS ? DESC, created_at, uuid`,
    )
    .all(usual, ctx.branchId);
  return [usual, ...others.map(({ id }) => id)];
}

/**
 * Where each line takes its goods from. The store sells what lies in every warehouse. An order takes its goods from one
 * that has them all, or another till would sell them again. Where none has, as when each branch sells something else, each
 * line takes its own from where they lie.
 */
export function warehousesFor(ctx: ServiceContext, lines: readonly OrderedGoods[]): number[] {
  const places = sendingPlaces(ctx);
  const has = (place: number, { id, variant_id, is_ingredient }: Goods) =>
    sellableStock(ctx, id, place, is_ingredient === 1).get(variant_id) ?? 0;
  const placeWithAll = (goods: readonly Goods[]) =>
    places.find((place) => goods.every((part) => has(place, part) >= part.quantity));

  const goodsOf = lines.map((line) => stockedGoods(ctx, line));
  const whole = placeWithAll(summed(goodsOf.flat()));
  if (whole) return lines.map(() => whole);
  return goodsOf.map((own) => {
    const keys = new Set(own.map(keyOf));
    const goods = summed(goodsOf.filter((other) => other.some((part) => keys.has(keyOf(part)))).flat());
    const placeWithAny = () => places.find((place) => goods.some((part) => has(place, part) > 0));
    return placeWithAll(goods) ?? placeWithAny() ?? places[0]!;
  });
}

/** Who has to send what, where that is another place than the usual one. */
export function sentFromElsewhere(
  ctx: ServiceContext,
  lines: readonly (OrderedGoods & { name: string })[],
  places: readonly number[],
): string[] {
  const usual = stockPlaceId(ctx);
  const sent = lines.map((line, index) => ({ name: line.name, place: places[index]!, line }));
  const elsewhere = sent.filter(({ place, line }) => place !== usual && stockedGoods(ctx, line).length > 0);
  return [...Map.groupBy(elsewhere, ({ place }) => place)].map(
    ([place, goods]) =>
      `${findRow(ctx, 'warehouses', place)!.name}: ${goods.map(({ name }) => name).join(', ')}`,
  );
}

/** Somebody brings what the line's own place lacks from the others. A dish finds its ingredients by itself. */
export function bringWhatIsMissing(ctx: ServiceContext, line: OrderedGoods, place: number): void {
  for (const { id: product_id, variant_id, quantity, is_ingredient } of stockedGoods(ctx, line))
    if (!is_ingredient)
      bringTogether(ctx, place, sendingPlaces(ctx), { product_id, variant_id: variant_id || null, quantity });
}

/** What is left of the goods. Nothing tells which of a product's variants goes where none was ordered, so any will do. */
const levelOf = (ctx: ServiceContext, { id, variant_id }: Goods, place: number): number =>
  variant_id
    ? stockLevel(ctx, id, place, variant_id)
    : ctx.db
        .prepare<{ quantity: number }>(
          'SELECT TOTAL(quantity) AS quantity FROM inventory_levels WHERE product_id = ? AND warehouse_id = ?',
        )
        .get(id, place)!.quantity;

/** Whether an order took more than there was, such as the last piece, which the till had sold in the same minutes. */
export function tookTooMany(ctx: ServiceContext, line: OrderedGoods, place: number): boolean {
  if (mayOversell(ctx.db)) return false;
  return stockedGoods(ctx, line).some(
    (goods) =>
      !goods.is_ingredient &&
      levelOf(ctx, goods, place) < 0 &&
      wasEverStocked(ctx, { product_id: goods.id, variant_id: goods.variant_id }),
  );
}

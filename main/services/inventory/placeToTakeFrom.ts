import { english } from '../../../shared/i18n/english.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow } from '../../db/rows.ts';
import { besideAct } from '../../db/sameAct.ts';
import { recordArrival } from './batches.ts';
import { stockCost } from './goods.ts';
import { missedSince } from './lateMovement.ts';
import { type StockMovementRequest, stockLevel } from './movements.ts';
import { defaultWarehouseId, sellingPlaceId, sellingPlaceIds, workshopIds } from './places.ts';
import { portionsToSend, recordPortions, takenOut } from './portions.ts';
import { warehouseOfSerial } from './serials.ts';

type Goods = Pick<StockMovementRequest, 'product_id' | 'variant_id' | 'quantity'>;

/** Where goods come from when nobody names a warehouse: the default one or, where they lie only there, the selling point. */
export function placeToTakeFrom(ctx: ServiceContext, goods: Goods, serials: readonly string[] = []): number {
  const places = [defaultWarehouseId(ctx), sellingPlaceId(ctx)] as const;
  return placeWith(ctx, places, goods, serials) ?? places[0];
}

/** Work uses up what was brought to the workshop for it, and then what lies elsewhere. Call it inside a transaction. */
export function placeToWorkFrom(ctx: ServiceContext, goods: Goods, serials: readonly string[] = []): number {
  if (serials.length > 0)
    return placeWith(ctx, workshopIds(ctx), goods, serials) ?? placeToTakeFrom(ctx, goods, serials);
  return placeWithAll(ctx, [...workshopIds(ctx), defaultWarehouseId(ctx), sellingPlaceId(ctx)], goods);
}

/** Where the till sells and, for what guests had at their table, since when that has been gone. */
type SoldAt = { warehouseId: number; leftAt?: string };

/** The same for the ingredients of what is sold: those in the kitchen, and then what the till sells. */
export const placeToCookFrom = (ctx: ServiceContext, goods: Goods, { warehouseId, leftAt }: SoldAt): number =>
  placeWithAll(ctx, [...workshopIds(ctx), warehouseId, ...barsFor(ctx, leftAt)], goods, leftAt);

/** What is served as it is lies where the till sells. A menu's cheese, or steaks sold by the piece, may lie in the kitchen. */
export const placeToServeFrom = (
  ctx: ServiceContext,
  goods: Goods,
  { warehouseId, leftAt }: SoldAt,
): number => placeWithAll(ctx, [warehouseId, ...workshopIds(ctx), ...barsFor(ctx, leftAt)], goods, leftAt);

/** A table also gets what another counter of the house keeps. */
const barsFor = (ctx: ServiceContext, leftAt?: string) => (leftAt ? sellingPlaceIds(ctx) : []);

/**
 * The first of the places that has all of the goods. Where none has, they are brought together in the first that has any:
 * the goods are missed, if at all, where they are kept.
 */
function placeWithAll(ctx: ServiceContext, places: readonly number[], goods: Goods, leftAt?: string): number {
  const { product_id, variant_id, quantity } = goods;
  const held = (place: number) => stockLevel(ctx, product_id, place, variant_id);
  const had = (place: number) =>
    tidyQuantity(held(place) + (leftAt ? missedSince(ctx, goods, place, leftAt) : 0));
  const wasKept = ctx.db.prepare(
    'SELECT 1 FROM inventory_levels WHERE product_id = ? AND variant_id = ? AND warehouse_id = ?',
  );
  const place =
    places.find((one) => had(one) >= quantity) ??
    places.find((one) => had(one) > 0) ??
    places.find((one) => wasKept.get(product_id, variant_id || 0, one)) ??
    places[0]!;
  bringTogether(ctx, place, places, goods, had(place));
  return place;
}

/** Brings to a place what it lacks of the goods and the others have. Call it inside a transaction. */
export function bringTogether(
  ctx: ServiceContext,
  place: number,
  places: readonly number[],
  goods: Goods,
  had = stockLevel(ctx, goods.product_id, place, goods.variant_id),
): void {
  const { product_id, variant_id, quantity } = goods;
  besideAct(ctx.db, () => {
    let missing = tidyQuantity(quantity - had);
    for (const other of places.filter((one) => one !== place)) {
      const brought = Math.min(missing, stockLevel(ctx, product_id, other, variant_id));
      if (brought <= 0) continue;
      bring(ctx, { ...goods, quantity: brought }, other, place);
      missing = tidyQuantity(missing - brought);
    }
  });
}

function bring(ctx: ServiceContext, { quantity, ...moved }: Goods, from: number, to: number): void {
  const { product_id, variant_id } = moved;
  const nameOf = (id: number) => findRow(ctx, 'warehouses', id)!.name;
  const goods = {
    ...{ product_id, variant_id, unit_cost: stockCost(ctx, moved) },
    note: english('finance.memo.brought', { from: nameOf(from), to: nameOf(to) }),
    skip_reorder_check: true,
  };
  const sent = portionsToSend(ctx, { ...goods, warehouse_id: from, quantity });
  const out = { ...goods, warehouse_id: from, movement_type: 'transfer_out', quantity: -quantity } as const;
  recordPortions(ctx, out, takenOut(sent));
  recordArrival(ctx, { ...goods, warehouse_id: to, movement_type: 'transfer_in', quantity }, sent);
}

function placeWith(
  ctx: ServiceContext,
  places: readonly number[],
  { product_id, variant_id, quantity }: Goods,
  [serial]: readonly string[],
): number | undefined {
  const numbered = serial ? warehouseOfSerial(ctx, product_id, serial) : null;
  const holdsIt = (place: number) =>
    numbered ? place === numbered : stockLevel(ctx, product_id, place, variant_id) >= quantity;
  return places.find(holdsIt);
}

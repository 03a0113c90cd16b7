import type { ServiceContext } from '../../context.ts';
import { type StockMovementRequest, stockLevel } from './movements.ts';
import { defaultWarehouseId, sellingPlaceId, workshopIds } from './places.ts';
import { warehouseOfSerial } from './serials.ts';

type Goods = Pick<StockMovementRequest, 'product_id' | 'variant_id' | 'quantity'>;

/** Where goods come from when nobody names a warehouse: the default one or, where they lie only there, the selling point. */
export function placeToTakeFrom(ctx: ServiceContext, goods: Goods, serials: readonly string[] = []): number {
  const places = [defaultWarehouseId(ctx), sellingPlaceId(ctx)] as const;
  return placeWith(ctx, places, goods, serials) ?? places[0];
}

/** Work uses up what was brought to the workshop for it, and then what lies elsewhere. */
export function placeToWorkFrom(ctx: ServiceContext, goods: Goods, serials: readonly string[] = []): number {
  return placeWith(ctx, workshopIds(ctx), goods, serials) ?? placeToTakeFrom(ctx, goods, serials);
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

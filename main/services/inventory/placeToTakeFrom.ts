import type { ServiceContext } from '../../context.ts';
import { type StockMovementRequest, stockLevel } from './movements.ts';
import { defaultWarehouseId, sellingPlaceId } from './places.ts';
import { warehouseOfSerial } from './serials.ts';

/**
 * Where work takes its goods from when nobody names a warehouse: the default one or, where they lie only there, the
 * place that the till sells from.
 */
export function placeToTakeFrom(
  ctx: ServiceContext,
  { product_id, variant_id, quantity }: Pick<StockMovementRequest, 'product_id' | 'variant_id' | 'quantity'>,
  [serial]: readonly string[] = [],
): number {
  const places = [defaultWarehouseId(ctx), sellingPlaceId(ctx)] as const;
  const numbered = serial ? warehouseOfSerial(ctx, product_id, serial) : null;
  const holdsIt = (place: number) =>
    numbered ? place === numbered : stockLevel(ctx, product_id, place, variant_id) >= quantity;
  return places.find(holdsIt) ?? places[0];
}

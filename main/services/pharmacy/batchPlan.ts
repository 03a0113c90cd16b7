/*
 * Works out which batches would cover the asked quantities and how much would be missing, and
 * turns such plans into refusals. fefoPlan only reads stock and reports a shortfall without
 * throwing; checkDispensable takes its result and throws. Callers who need just the names of
 * restricted medicines use the same plans.
 */
import { isSet } from '../../../shared/catalogue/goods.ts';
import { daysBetween } from '../../../shared/days.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { invalid } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { batchesToSell } from '../inventory/batches.ts';
import { type Goods, isRestricted, requireGoods } from '../inventory/goods.ts';
import { sellingPlaceId, stockPlaceId, workshopIds } from '../inventory/places.ts';
import { stockedComponents } from '../sales/stock.ts';
import { today } from '../settings/clock.ts';
import type { BatchPlan } from './records.ts';

/** The batches that a sale would take now. Each line is planned on its own, and nothing is reserved. */
export function fefoPlan(
  ctx: ServiceContext,
  { lines, warehouse_id }: ChannelData<'pharmacy.fefoPlan'>,
): BatchPlan[] {
  const warehouseId = warehouse_id ? stockPlaceId(ctx, warehouse_id) : sellingPlaceId(ctx);
  return lines.map(({ product_id, variant_id, quantity }) => {
    const { product, variant, name } = requireGoods(ctx, { product_id, variant_id });
    const wanted = { warehouse_id: warehouseId, variant_id, quantity };
    // Goods with tracked batches are planned from their batches and sets from their parts. Other
    // goods get a shortfall of 0 here, whatever their stock.
    const { allocations, shortfall } = product.track_batches
      ? batchesToSell(ctx, product, wanted)
      : { allocations: [], shortfall: isSet(product) ? setShortfall(ctx, product, wanted) : 0 };
    const restricted = isRestricted(ctx, product);
    // Only the first allocation is looked at, so this depends on batchesToSell putting the
    // earliest expiry first.
    const expires = allocations[0]?.expiry_date;
    return {
      product_id,
      variant_id: variant?.id ?? null,
      name,
      quantity,
      is_restricted: restricted,
      requires_prescription: restricted,
      track_batches: product.track_batches === 1,
      allocations,
      shortfall,
      earliest_expiry_in_days: expires ? daysBetween(today(ctx), expires) : null,
    };
  });
}

/** How many of the sets lack a part. Ingredients may have expired or lie in the workshop, as for their sale. */
function setShortfall(
  ctx: ServiceContext,
  { id }: Pick<Goods['product'], 'id'>,
  { warehouse_id, quantity }: { warehouse_id: number; quantity: number },
): number {
  const short = stockedComponents(ctx, id, quantity)
    .filter((part) => part.track_batches)
    .map((part) => {
      const track_expiry = part.is_ingredient ? 0 : part.track_expiry;
      const places = part.is_ingredient ? [...workshopIds(ctx), warehouse_id] : [warehouse_id];
      // What one place cannot give is asked of the next: of 10 wanted, 4 in the workshop and 5 in
      // the warehouse leave 1. The Set keeps a warehouse that is also a workshop from being
      // counted twice.
      const missing = [...new Set(places)].reduce((wanted, place) => {
        const left = { warehouse_id: place, variant_id: null, quantity: wanted };
        return batchesToSell(ctx, { ...part, track_expiry }, left).shortfall;
      }, part.quantity);
      // Turns missing parts back into sets. Three sets that need 6 of a part and lack 3 are short
      // by 1.5, which is rounded up to 2 below.
      return (missing * quantity) / part.quantity;
    });
  // The scarcest part decides, and the 0 covers a set without tracked parts. Tidying comes before
  // rounding up, or a tiny floating-point remainder would cost a whole set. The minimum matters
  // for fractions: 2.5 sets would otherwise be short by 3.
  return Math.min(quantity, Math.ceil(tidyQuantity(Math.max(0, ...short))));
}

type Prescription = { prescriber?: string | null; prescription_no?: string | null };

/** Refuses restricted medicines without a prescription, and then whatever unexpired stock cannot cover. */
export function checkDispensable(
  plans: readonly BatchPlan[],
  { prescriber, prescription_no }: Prescription,
): void {
  const restricted = restrictedNames(plans);
  // Both the prescriber and the number are needed, and blanks alone count as missing.
  if (restricted.length > 0 && !(prescriber?.trim() && prescription_no?.trim())) {
    throw invalid(
      msg('errors.pharmacy.prescriber_prescription_number_required', { restricted: restricted.join(', ') }),
    );
  }
  const short = plans.find(({ shortfall }) => shortfall > 0);
  if (short) {
    const values = { short_name: short.name, shortfall: String(short.shortfall) };
    throw invalid(msg('errors.pharmacy.not_enough_unexpired_stock_short_name', values));
  }
}

export function restrictedNames(plans: readonly BatchPlan[]): string[] {
  return plans.filter(({ is_restricted }) => is_restricted).map(({ name }) => name);
}

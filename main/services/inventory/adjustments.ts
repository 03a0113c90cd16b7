import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { changeBy, isCounted, isWriteOff } from '../../../shared/inventory/corrections.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { mayOversell } from '../settings/modules.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { batchFor } from './batches.ts';
import { moveEntered } from './counts/lateDocuments.ts';
import { mistypedCount, typedFirstStock } from './counts/mistyped.ts';
import { isFirstFound } from './foundFirst.ts';
import { assertKeptInStock, requireGoods } from './goods.ts';
import { recordMovement, type StockMovementRequest, stockLevel } from './movements.ts';
import { defaultWarehouseId } from './places.ts';
import { placeToTakeFrom } from './placeToTakeFrom.ts';
import { moveStock } from './portions.ts';
import { takeSerials } from './serials.ts';
import { addedKind, FIRST_STOCK, postingStockValue } from './stockValue.ts';
import { exists } from './warehouses.ts';

/** Corrects what a warehouse holds of a product. What is set now may have been counted earlier, at `countedAt`. */
export function adjustStock(
  ctx: ServiceContext,
  input: ChannelData<'inventory.adjust'>,
  countedAt?: string,
): void {
  requireUser(ctx);
  const { product_id, batch_id, reason } = input;
  ctx.db.transaction(() => {
    const { held, ...place } = adjustedPlace(ctx, input);
    const named = { product_id, variant_id: place.variant_id };
    const { product, cost_price, selling_price } = requireGoods(ctx, named);
    const change = changeOf(input, held);
    const counted = !batch_id && isCounted(input);
    const found = { product_id, ...place, counted: input.quantity };
    const mistyped = counted ? mistypedCount(ctx, found, change, input) : undefined;
    const quantity = tidyQuantity(change + (mistyped?.moved ?? 0));
    // What is taken off beside new goods was not bought.
    const origin = quantity > 0 ? input.is_bought : null;
    const first =
      reason === 'adjustment' && typeof origin !== 'boolean'
        ? typedFirstStock(ctx, { ...named, selling_price })
        : undefined;
    const is_bought = first?.is_bought ? true : origin;
    if (quantity === 0 && !counted) throw invalid(msg('errors.inventory.no_change_quantity'));
    // What was counted before may still be taken out.
    if (quantity > 0) assertKeptInStock(ctx, input);
    const ref = nextDocumentNumber(ctx, 'adjustment');
    if (quantity < 0 && input.serials) {
      takeSerials(ctx, { product_id, ...place, quantity: -quantity }, input.serials, 'written_off');
    }
    const note = input.note?.trim() || null;
    // What has expired can be thrown away, also where an online order has sold more than what had not.
    const isInBatch = Boolean(batch_id) && -quantity <= held;
    const isOpening =
      reason === 'opening_stock' ||
      is_bought === false ||
      first !== undefined ||
      mistyped?.is_opening === 1 ||
      isFirstFound(ctx, { product_id, ...place, quantity });
    const posting = {
      memo: english('finance.memo.stock_corrected', { number: ref }),
      kind: addedKind({ isBought: is_bought, opening: isOpening }),
    };
    const correction: StockMovementRequest = {
      product_id,
      batch_id: batch_id || undefined,
      ...place,
      // What is set was counted, which tells as much.
      movement_type: is_bought === false && !counted ? 'opening_stock' : reason,
      quantity,
      unit_cost: cost_price,
      reference_type: first ? FIRST_STOCK : 'adjustment',
      // As the first stock of a new product: that tells what was bought.
      ...(is_bought && {
        movement_type: 'adjustment',
        reference_type: place.variant_id ? 'variant' : 'product',
        reference_id: place.variant_id ?? product_id,
      }),
      counted,
      counted_at: mistyped?.at ?? countedAt,
      note: note ? `${ref} — ${note}` : ref,
      allow_negative: isInBatch || (product.track_stock === 1 && mayOversell(ctx.db)),
    };
    // Whoever finds as many as there should be moves nothing, but is right against an older count.
    const move = (goods: StockMovementRequest) =>
      quantity === 0 || goods.batch_id !== undefined ? recordMovement(ctx, goods) : moveStock(ctx, goods);
    moveEntered(ctx, correction, counted ? {} : input, (goods) =>
      postingStockValue(ctx, product_id, { ...posting, at: mistyped?.at ?? goods.moved_at }, () =>
        move(goods),
      ),
    );
    audit(ctx, 'inventory.adjusted', 'product', product_id, null, { quantity, reason, note, ref });
  });
}

/** What it holds of them now, which a count is compared with. */
export const heldNow = (ctx: ServiceContext, input: ChannelData<'inventory.adjust'>): number =>
  adjustedPlace(ctx, input).held;

type Place = { variant_id: number | null; warehouse_id: number; held: number };

/** A batch lies where it lies, whatever warehouse the person works at, and is counted by itself. */
function adjustedPlace(ctx: ServiceContext, input: ChannelData<'inventory.adjust'>): Place {
  const variant_id = input.variant_id ?? null;
  if (input.batch_id) {
    const batch = batchFor(ctx, input.batch_id, input);
    const { warehouse_id, quantity: held } = batch;
    return { variant_id: batch.variant_id ?? variant_id, warehouse_id, held };
  }
  const change = input.set_to ? 0 : changeOf(input, 0);
  const warehouse_id =
    input.warehouse_id ??
    (change < 0
      ? placeToTakeFrom(ctx, { product_id: input.product_id, variant_id, quantity: -change })
      : defaultWarehouseId(ctx));
  if (!exists(ctx, 'warehouses', warehouse_id)) throw notFound(msg('errors.missing.warehouse'));
  return { variant_id, warehouse_id, held: stockLevel(ctx, input.product_id, warehouse_id, variant_id) };
}

/** A write-off never adds stock. */
function changeOf(input: ChannelData<'inventory.adjust'>, held: number): number {
  const change = changeBy(input, held);
  if (change > 0 && isWriteOff(input))
    throw invalid(
      msg('errors.inventory.write_off_adds_stock', { quantity: input.quantity, available: held }),
    );
  return change;
}

import { english } from '../../../../shared/i18n/english.ts';
import { stockPlaceId } from '../../inventory/places.ts';
import { moveStock } from '../../inventory/portions.ts';
import { postingStockValue, wasEverStocked } from '../../inventory/stockValue.ts';
import { stockedComponents } from '../../sales/stock.ts';
import { mayOversell } from '../../settings/modules.ts';
import { tellOfProduct } from '../activity.ts';
import type { StoreBody, StoreProduct, StoreVariation } from '../api/types.ts';
import { pushesStock } from '../connections.ts';
import { linkByLocal, saveLink, takeInOnce, type WooLink } from '../links.ts';
import { heldByOpenOrders, heldInSets, knowOpenOrders, openingCount } from '../orders/openOrders.ts';
import { heldByOtherStores } from '../orders/otherStores.ts';
import type { StoreRun } from '../run.ts';
import { missingSinceBackup, soldSinceBackup } from '../soldSinceBackup.ts';
import { type LocalProduct, type LocalVariant, setsInStock } from './local.ts';
import { stockBody, stockChange, UNCOUNTED } from './mapping.ts';

/**
 * Which counts travel. The till owns the stock, but only of goods that it has counted: its 0 would show the others as
 * sold out.
 */

const sendsStock = ({ ctx, connection }: StoreRun, product: LocalProduct) =>
  product.track_stock && pushesStock(ctx, connection);

export const isCountedHere = (
  { ctx }: StoreRun,
  { id: product_id, is_set, variants }: LocalProduct,
  variant: LocalVariant | null,
) =>
  is_set
    ? stockedComponents(ctx, product_id, 1).every((part) => wasEverStocked(ctx, { product_id: part.id }))
    : (variant ? [variant] : [null, ...variants]).some((goods) =>
        wasEverStocked(ctx, { product_id, variant_id: goods?.id }),
      );

/** The count that a new store product or variation begins with: 0 for what the till can't sell before some comes in. */
export async function openingStock(
  run: StoreRun,
  product: LocalProduct,
  variant: LocalVariant | null,
): Promise<StoreBody> {
  const sellsUncounted = mayOversell(run.ctx.db);
  if (!sendsStock(run, product) || (sellsUncounted && !isCountedHere(run, product, variant))) return {};
  if (product.is_set) await knowOpenOrders(run);
  const stock = product.is_set
    ? (setsInStock(run.ctx, product, (partId) => heldOfPart(run, partId)) ?? product.stock)
    : (variant ?? product).stock - notForThisStore(run, product.id, variant?.id);
  return stockBody(stock);
}

/**
 * What the store has to change for its count to be right, and the stock of which it may sell. `before` is the link as it was
 * before anything of this copy was taken in.
 */
export async function stockStep(
  run: StoreRun,
  product: LocalProduct,
  variant: LocalVariant | null,
  stored: StoreProduct | StoreVariation,
  before: WooLink | undefined,
): Promise<{ stock: number; change: StoreBody }> {
  let { stock } = variant ?? product;
  const linked = () =>
    variant ? linkByLocal(run, 'variation', variant.id) : linkByLocal(run, 'product', product.id);
  if (!sendsStock(run, product)) {
    const wasSent = run.connection.options.stock === 'push' && linked()?.stock_hash;
    return { stock, change: wasSent && stored.manage_stock === true ? UNCOUNTED : {} };
  }
  // A set may have got a part that is still to come in.
  if (!isCountedHere(run, product, variant) && !(product.is_set && linked()?.stock_hash)) {
    // A variable product's count is of all its sizes.
    const isVariable = 'type' in stored && stored.type === 'variable';
    const isCounted = stored.manage_stock === true && !isVariable && !product.is_set;
    const counted = isCounted ? await openingCount(run, stored) : 0;
    if (!product.is_active || !(counted > 0)) return { stock, change: {} };
    takeStoreCount(run, product, variant, stored, counted);
    stock += counted;
  }
  const link = linked();
  await knowOpenOrders(run, stored);
  if (product.is_set) stock = setsInStock(run.ctx, product, (partId) => heldOfPart(run, partId)) ?? stock;
  else
    stock -=
      heldByOpenOrders(run, stored.id, link?.counted_at) + notForThisStore(run, product.id, variant?.id);
  if (!variant) stock -= heldInSets(run, product.id);
  stock -= missingSinceBackup(run, product, variant, stock, stored, before);
  return { stock, change: stockChange(stock, stored, link) };
}

function heldOfPart(run: StoreRun, productId: number): number {
  const link = linkByLocal(run, 'product', productId);
  const alone = link ? heldByOpenOrders(run, link.remote_id, link.counted_at) : 0;
  return alone + heldInSets(run, productId) + notForThisStore(run, productId);
}

const notForThisStore = (run: StoreRun, productId: number, variantId?: number) =>
  heldByOtherStores(run, productId, variantId) + soldSinceBackup(run.ctx, productId, variantId);

/** The pieces that the till has counted as a whole are the same ones that the store counts by size. */
export function leaveCountToSizes(run: StoreRun, product: LocalProduct, stored: StoreProduct): void {
  const { ctx } = run;
  const held = ctx.db
    .prepare<{ warehouse_id: number; quantity: number }>(
      'SELECT warehouse_id, quantity FROM inventory_levels WHERE product_id = ? AND variant_id = 0 AND quantity <> 0',
    )
    .all(product.id);
  if (held.length === 0) return;
  ctx.db.transaction(() => {
    const note = english('finance.memo.counted_by_website');
    takeInOnce(run, 'sizes', stored.id, () =>
      postingStockValue(ctx, product.id, { memo: note, kind: 'opening' }, () => {
        for (const { warehouse_id, quantity } of held) {
          moveStock(ctx, {
            ...{ product_id: product.id, warehouse_id, quantity: -quantity, movement_type: 'adjustment' },
            ...{ unit_cost: product.cost_price, reference_type: 'product', reference_id: product.id },
            ...{ note, allow_negative: true },
          });
        }
      }),
    );
    const counted = { name: product.name, quantity: String(product.stock) };
    const message = english('errors.stored.store_product_counted_by_size', counted);
    const pair = { entity: 'product', local_id: product.id, remote_id: stored.id };
    run.log({ ...pair, level: 'warn', event: 'product.counted_by_size', message });
    tellOfProduct(ctx, run.connection.id, message);
  });
}

/** Goods that only the store has counted open here with its count, as new ones do. */
function takeStoreCount(
  run: StoreRun,
  product: LocalProduct,
  variant: LocalVariant | null,
  stored: StoreProduct | StoreVariation,
  quantity: number,
): void {
  const { ctx } = run;
  ctx.db.transaction(() => {
    const note = english('finance.memo.counted_by_website');
    takeInOnce(run, 'count', stored.id, () =>
      postingStockValue(ctx, product.id, { memo: note, kind: 'opening' }, () =>
        moveStock(ctx, {
          product_id: product.id,
          variant_id: variant?.id ?? null,
          warehouse_id: stockPlaceId(ctx),
          movement_type: 'opening_stock',
          quantity,
          unit_cost: variant?.cost_price || product.cost_price,
          reference_type: 'product',
          reference_id: product.id,
          note,
          allow_negative: true,
        }),
      ),
    );
    saveLink(run, variant ? 'variation' : 'product', (variant ?? product).id, stored.id, {
      counted_at: stored.answered_at ?? null,
    });
  });
}

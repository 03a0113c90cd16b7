import { english } from '../../../shared/i18n/english.ts';
import { type Batch, pickBatches } from '../../../shared/inventory/batches.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow, insertRow, updateRow } from '../../db/rows.ts';
import { besideAct, isInAct } from '../../db/sameAct.ts';
import type { Tables } from '../../db/tables.ts';
import { today } from '../settings/clock.ts';
import { stockCost } from './goods.ts';
import { recordMovement, type StockMovementRequest, stockLevel } from './movements.ts';

/**
 * The till sells a product that is kept in batches only out of its batches. So goods that move without anybody naming
 * a batch still come out of batches and land in them.
 */

/** A part of a quantity: what comes out of one batch, or out of none. */
export type Portion = { batch_id: number | null; quantity: number };

type Stock = { product_id: number; variant_id?: number | null; warehouse_id: number };

type BatchInStock = Batch & { expired: number; track_expiry: number };

/** Empty for a product that is not kept in batches. */
function batchesOf(ctx: ServiceContext, { product_id, variant_id, warehouse_id }: Stock): BatchInStock[] {
  return ctx.db
    .prepare<BatchInStock>(
      `SELECT b.id, b.quantity, b.expiry_date, b.created_at, p.track_expiry,
         p.track_expiry AND COALESCE(b.expiry_date <> '' AND b.expiry_date < ?, 0) AS expired
       FROM product_batches b JOIN products p ON p.id = b.product_id AND p.track_batches = 1
       WHERE b.product_id = ? AND b.warehouse_id = ? AND b.variant_id IS ? AND b.deleted_at IS NULL ORDER BY b.id`,
    )
    .all(today(ctx), product_id, warehouse_id, variant_id || null);
}

/** In the order in which the till sells them, and the expired ones last, or first. */
function pickPortions(batches: readonly BatchInStock[], quantity: number, expiredFirst = false): Portion[] {
  const strategy = batches[0]?.track_expiry ? 'fefo' : 'fifo';
  const portions: Portion[] = [];
  for (const expired of expiredFirst ? [1, 0] : [0, 1]) {
    const some = batches.filter((batch) => batch.expired === expired);
    portions.push(...pickBatches(some, leftOf(portions, quantity), strategy, false, ''));
  }
  return portions;
}

const leftOf = (portions: readonly Portion[], quantity: number) =>
  portions.reduce((left, portion) => tidyQuantity(left - portion.quantity), quantity);

/** What goods leave in: batches as far as they go, those that are named `first` before the others, then stock in none. */
export function portionsToSend(
  ctx: ServiceContext,
  goods: Stock & { quantity: number },
  first: readonly Portion[] = [],
): Portion[] {
  const batches = batchesOf(ctx, goods);
  const named = first.flatMap(({ batch_id, quantity }) => {
    const batch = batches.find(({ id }) => id === batch_id);
    const portions = batch ? pickPortions([batch], quantity) : [];
    if (batch) batch.quantity = leftOf(portions, batch.quantity);
    return portions;
  });
  const others = pickPortions(batches, leftOf(named, goods.quantity));
  return withRest([...named, ...others], goods.quantity);
}

/** Whatever the portions lack of the quantity goes into this batch, or into none. */
export function withRest(
  portions: readonly Portion[],
  quantity: number,
  batch_id: number | null = null,
): Portion[] {
  const left = leftOf(portions, quantity);
  return left > 0 ? [...portions, { batch_id, quantity: left }] : [...portions];
}

/** As much of what the batches gave as has come back. None gets more than it gave. */
export function portionsBack(gave: readonly Portion[], quantity: number): Portion[] {
  let left = quantity;
  return gave.flatMap(({ batch_id, quantity: most }) => {
    const part = Math.min(most, left);
    left = tidyQuantity(left - Math.max(part, 0));
    return part > 0 ? [{ batch_id, quantity: part }] : [];
  });
}

/** What arrived of the portions that were sent. The last one bears a shortfall first, and takes any surplus. */
export function portionsArrived(sent: readonly Portion[], received: number): Portion[] {
  const last = sent.length - 1;
  const takes = sent.map((portion, place) => (place === last ? { ...portion, quantity: received } : portion));
  return portionsBack(takes, received);
}

/** What a document took out of each batch and has not put back, the latest first. */
export function stillOutOfBatches(
  { db }: ServiceContext,
  goods: Stock & Pick<StockMovementRequest, 'reference_type' | 'reference_id'>,
): Portion[] {
  const { reference_type, reference_id, product_id, variant_id, warehouse_id } = goods;
  return db
    .prepare<Portion>(
      `SELECT batch_id, ROUND(-SUM(quantity), 6) AS quantity FROM stock_movements
       WHERE reference_type = ? AND reference_id = ? AND +product_id = ? AND variant_id IS ? AND +warehouse_id = ?
         AND +batch_id IS NOT NULL
       GROUP BY +batch_id HAVING ROUND(SUM(quantity), 6) < 0 ORDER BY MAX(id) DESC`,
    )
    .all(reference_type, reference_id, product_id, variant_id || null, warehouse_id);
}

/**
 * Books goods that come or go, such as a count, a component or a spare part, without a named batch. Afterwards the
 * batches hold all of the product's stock: what is missing comes out of them, and what was found goes into the one that
 * is sold next. Goods that come back name the batches that `gave` them and lack them still. Returns the id of one of
 * the movements.
 */
export function moveStock(
  ctx: ServiceContext,
  request: StockMovementRequest,
  gave: readonly Portion[] = [],
): number {
  const { quantity, allow_negative } = request;
  const level = tidyQuantity(
    stockLevel(ctx, request.product_id, request.warehouse_id, request.variant_id) + quantity,
  );
  const refused = level < 0 && !allow_negative;
  let batches = refused ? [] : batchesOf(ctx, request);
  if (batches.length === 0 && level > 0) batches = addFirstBatch(ctx, request);
  const portions = batches.length > 0 ? correctionsOf(batches, level, request, gave) : [];
  const unbatched = leftOf(portions, quantity);
  if (unbatched !== 0) portions.push({ batch_id: null, quantity: unbatched });
  // A count needs no such care: what it didn't know of is taken out of it again (`takeOutOfCount`).
  if (isInAct(ctx.db) && !refused && quantity !== 0 && request.movement_type !== 'count')
    return moveInAct(ctx, request, portions);
  let id = 0;
  for (const [place, portion] of portions.entries()) {
    // The level may dip between the portions.
    const more = place < portions.length - 1;
    const dip = { allow_negative: allow_negative || more, skip_reorder_check: more };
    // Some of them may only correct the batches, so the cost is weighed once, by what has really moved.
    id = recordMovement(ctx, { ...request, ...dip, ...portion, weighed: more ? 0 : quantity });
  }
  return id;
}

/**
 * Another computer that does the same may find other batches, or more that was oversold. So one movement has the whole
 * quantity on both, and what belongs elsewhere is passed on from its batch: whichever copies remain, the level is right.
 */
function moveInAct(ctx: ServiceContext, request: StockMovementRequest, portions: readonly Portion[]): number {
  const { batch_id } = portions.at(-1)!;
  const whole = { ...request, batch_id, allow_negative: true };
  const id = recordMovement(ctx, whole);
  const passedOn = { ...whole, unit_cost: null, skip_reorder_check: true };
  besideAct(ctx.db, () => {
    for (const portion of portions.slice(0, -1)) {
      recordMovement(ctx, { ...passedOn, quantity: -portion.quantity });
      recordMovement(ctx, { ...passedOn, ...portion });
    }
  });
  return id;
}

/**
 * Call it once goods have come into their batches. What was oversold before has left already, so none of them holds it:
 * the till and the expiry alerts would go on counting pieces that nobody finds.
 */
export function settleBatches(ctx: ServiceContext, arrived: StockMovementRequest): void {
  moveStock(ctx, { ...arrived, batch_id: null, quantity: 0, unit_cost: null, allow_negative: true });
}

/** Call it before a batch is added: a product is kept in batches from its first one on, with all that is in stock. */
export function beginBatches(ctx: ServiceContext, productId: number): void {
  if (findRow(ctx, 'products', productId)?.track_batches) return;
  updateRow(ctx, 'products', productId, { track_batches: true });
  putStockIntoBatches(ctx, productId);
}

/**
 * For a product that is kept in batches from now on: the till would refuse to sell what it has so far. Where it was kept
 * in them before, they still hold what was sold since.
 */
export function putStockIntoBatches(ctx: ServiceContext, product_id: number): void {
  const stocked = ctx.db
    .prepare<Pick<Tables['inventory_levels'], 'warehouse_id' | 'variant_id'>>(
      'SELECT warehouse_id, variant_id FROM inventory_levels WHERE product_id = ?',
    )
    .all(product_id);
  for (const place of stocked) {
    moveStock(ctx, {
      ...place,
      product_id,
      movement_type: 'adjustment',
      quantity: 0,
      reference_type: 'product',
      reference_id: product_id,
      note: english('finance.memo.put_into_batch'),
      allow_negative: true,
    });
  }
}

/** Named after today, without an expiry date: it is listed among the batches, where somebody can add the date. */
function addFirstBatch(
  ctx: ServiceContext,
  { product_id, variant_id, warehouse_id, unit_cost }: StockMovementRequest,
): BatchInStock[] {
  const product = ctx.db
    .prepare<Pick<Tables['products'], 'track_expiry'>>(
      'SELECT track_expiry FROM products WHERE id = ? AND track_batches = 1',
    )
    .get(product_id);
  if (!product) return [];
  const batch = {
    product_id,
    variant_id: variant_id || null,
    warehouse_id,
    batch_no: today(ctx),
    cost_price: unit_cost ?? stockCost(ctx, { product_id, variant_id }),
    quantity: 0,
  };
  return [
    {
      id: insertRow(ctx, 'product_batches', batch),
      quantity: 0,
      expired: 0,
      track_expiry: product.track_expiry,
    },
  ];
}

function correctionsOf(
  batches: readonly BatchInStock[],
  level: number,
  { movement_type }: Pick<StockMovementRequest, 'movement_type'>,
  gave: readonly Portion[],
): Portion[] {
  const held = batches.reduce((sum, batch) => tidyQuantity(sum + batch.quantity), 0);
  const found = tidyQuantity(Math.max(0, level) - held);
  if (found > 0) {
    const here = gave.filter(({ batch_id }) => batches.some(({ id }) => id === batch_id));
    return withRest(portionsBack(here, found), found, batchToFill(batches));
  }
  return pickPortions(batches, -found, movement_type === 'expiry').map(({ batch_id, quantity }) => ({
    batch_id,
    quantity: -quantity,
  }));
}

/** The one that is sold next, so that goods of unknown age don't outlast it; or the last one, when all are empty. */
function batchToFill(batches: readonly BatchInStock[]): number {
  const fresh = batches.filter((batch) => !batch.expired);
  const usable = fresh.length > 0 ? fresh : batches;
  return pickPortions(usable, SMALLEST)[0]?.batch_id ?? usable.at(-1)!.id;
}

const SMALLEST = 1e-6;

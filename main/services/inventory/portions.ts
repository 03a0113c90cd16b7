import { addDays } from '../../../shared/days.ts';
import { english } from '../../../shared/i18n/english.ts';
import { type Batch, pickBatches } from '../../../shared/inventory/batches.ts';
import type { StockMovementType } from '../../../shared/inventory/stockMovements.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { uuidOf } from '../../db/links.ts';
import { findRow, insertRow, updateRow } from '../../db/rows.ts';
import { asSameAct, BESIDE_AN_ACT, besideAct, isInAct } from '../../db/sameAct.ts';
import type { Tables } from '../../db/tables.ts';
import { beginningOf, today } from '../settings/clock.ts';
import { goodsUuids, stockCost } from './goods.ts';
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
export function portionsBack<Part extends { quantity: number }>(
  gave: readonly Part[],
  quantity: number,
): Part[] {
  let left = quantity;
  return gave.flatMap((most) => {
    const part = Math.min(most.quantity, left);
    left = tidyQuantity(left - Math.max(part, 0));
    return part > 0 ? [{ ...most, quantity: part }] : [];
  });
}

/** What the batches gave after the first so many. */
export function portionsAfter<Part extends { quantity: number }>(
  gave: readonly Part[],
  quantity: number,
): Part[] {
  let gone = quantity;
  return gave.map((part) => {
    const off = Math.min(gone, part.quantity);
    gone = tidyQuantity(gone - off);
    return { ...part, quantity: tidyQuantity(part.quantity - off) };
  });
}

/** What arrived of the portions that were sent. The last one bears a shortfall first, and takes any surplus. */
export function portionsArrived<Part extends { quantity: number }>(
  sent: readonly Part[],
  received: number,
): Part[] {
  const last = sent.length - 1;
  const takes = sent.map((portion, place) => (place === last ? { ...portion, quantity: received } : portion));
  return portionsBack(takes, received);
}

type OfDocument = Pick<StockMovementRequest, 'reference_type' | 'reference_id'>;

/** What a document took out of each batch and has not put back, the latest first. */
export const stillOutOfBatches = (ctx: ServiceContext, goods: Stock & OfDocument) =>
  leftInBatches(ctx, goods, -1);

/** What a document put into each batch and has not taken back, the latest first. */
export const stillInBatches = (ctx: ServiceContext, goods: Stock & OfDocument) =>
  leftInBatches(ctx, goods, 1);

function leftInBatches({ db }: ServiceContext, goods: Stock & OfDocument, sign: 1 | -1): Portion[] {
  const { reference_type, reference_id, product_id, variant_id, warehouse_id } = goods;
  return db
    .prepare<Portion>(
      `SELECT batch_id, ROUND(? * SUM(quantity), 6) AS quantity FROM stock_movements
       WHERE reference_type = ? AND reference_id = ? AND +product_id = ? AND variant_id IS ? AND +warehouse_id = ?
         AND +batch_id IS NOT NULL
       GROUP BY +batch_id HAVING ROUND(?1 * SUM(quantity), 6) > 0 ORDER BY MAX(id) DESC`,
    )
    .all(sign, reference_type, reference_id, product_id, variant_id || null, warehouse_id);
}

type Line = Pick<Stock, 'product_id' | 'variant_id'> & { quantity: number; batch_id?: number | null };

/** Which batches the lines of a document sent. Several may name the same goods: the first sent what left first. */
export function sentByLine(
  ctx: ServiceContext,
  document: OfDocument & Pick<Stock, 'warehouse_id'>,
  lines: readonly Line[],
): Portion[][] {
  const sent = new Map<string, Portion[]>();
  return lines.map(({ quantity, batch_id = null, ...goods }) => {
    const key = `${goods.product_id} ${goods.variant_id}`;
    const left = sent.get(key) ?? stillOutOfBatches(ctx, { ...document, ...goods }).reverse();
    const portions = portionsBack(left, quantity);
    const others = left.map((portion) => {
      const taken = portions.find((one) => one.batch_id === portion.batch_id);
      return { ...portion, quantity: tidyQuantity(portion.quantity - (taken?.quantity ?? 0)) };
    });
    sent.set(key, others);
    return withRest(portions, quantity, batch_id);
  });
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
  const level = tidyQuantity(levelOf(ctx, request) + quantity);
  const refused = level < 0 && !allow_negative;
  const portions = refused ? [] : correctionsAt(ctx, request, level, gave);
  const unbatched = leftOf(portions, quantity);
  if (unbatched !== 0) portions.push({ batch_id: null, quantity: unbatched });
  return recordPortions(ctx, request, portions);
}

const levelOf = (ctx: ServiceContext, { product_id, warehouse_id, variant_id }: Stock) =>
  stockLevel(ctx, product_id, warehouse_id, variant_id);

/** The same portions as they leave. */
export const takenOut = (portions: readonly Portion[]): Portion[] =>
  portions.map(({ batch_id, quantity }) => ({ batch_id, quantity: -quantity }));

/** Books goods that come into several batches, or leave them: the portions add up to the request's quantity. */
export function recordPortions(
  ctx: ServiceContext,
  request: StockMovementRequest,
  portions: readonly Portion[],
): number {
  if (isInAct(ctx.db)) return recordInAct(ctx, request, portions);
  let id = 0;
  for (const [place, portion] of portions.entries()) {
    // The level may dip between the portions.
    const more = place < portions.length - 1;
    const dip = { allow_negative: request.allow_negative || more, skip_reorder_check: more };
    // Some of them may only correct the batches, so the cost is weighed once, by what has really moved.
    id = recordMovement(ctx, { ...request, ...dip, ...portion, weighed: more ? 0 : request.quantity });
  }
  return id;
}

/**
 * Another computer that does the same may find other batches, or more that was oversold. So one movement has the whole
 * quantity on both, and what belongs elsewhere is passed on from its batch: whichever copies remain, the level is right.
 */
function recordInAct(
  ctx: ServiceContext,
  request: StockMovementRequest,
  portions: readonly Portion[],
): number {
  const last = portions.at(-1);
  if (!last) return 0;
  const others = portions.slice(0, -1);
  const isCovered = others.length > 0 && levelOf(ctx, request) + request.quantity >= 0;
  const allow_negative = request.allow_negative || isCovered;
  const whole = { ...request, batch_id: last.batch_id, allow_negative };
  const id = recordMovement(ctx, whole);
  const passedOn = { ...whole, allow_negative: true, unit_cost: null, skip_reorder_check: true };
  besideAct(ctx.db, () => {
    for (const portion of others) {
      recordMovement(ctx, { ...passedOn, ...portion });
      recordMovement(ctx, { ...passedOn, quantity: -portion.quantity });
    }
  });
  return id;
}

/**
 * SQL for the movements that pass goods on to another batch, which have no cost. Sales have none, and are most of all movements.
 */
export const PASSED_ON = `(m.movement_type <> 'sale' AND m.unit_cost IS NULL AND m.${BESIDE_AN_ACT})`;

/**
 * Call it once goods have come into their batches. What was oversold before has left already, so none of them holds it:
 * the till and the expiry alerts would go on counting pieces that nobody finds. The same goes for what several computers
 * did to the goods, of which each settles it in the same way, so that they do it once.
 */
export function settleBatches(ctx: ServiceContext, { product_id, variant_id, warehouse_id }: Stock): void {
  const goods = { product_id, variant_id: variant_id || null, warehouse_id };
  const portions = correctionsAt(ctx, goods, Math.max(0, levelOf(ctx, goods)));
  if (portions.length === 0) return;
  const unbatched = leftOf(portions, 0);
  if (unbatched !== 0) portions.push({ batch_id: null, quantity: unbatched });
  const changes = portions.map(
    ({ batch_id, quantity }) => `${batch_id && uuidOf(ctx.db, 'product_batches', batch_id)} ${quantity}`,
  );
  asSameAct(ctx, ['settle batches', lastMovement(ctx, goods), ...changes], () => {
    putIntoBatches(ctx, { ...goods, allow_negative: true }, portions);
  });
}

/** Goods change their batch, and stay on the shelf: that is no correction, and posts nothing. */
export function putIntoBatches(
  ctx: ServiceContext,
  goods: Stock & Pick<StockMovementRequest, 'allow_negative'>,
  portions: readonly Portion[],
): void {
  for (const portion of portions)
    recordMovement(ctx, {
      ...goods,
      ...portion,
      movement_type: portion.quantity > 0 ? 'transfer_in' : 'transfer_out',
      reference_type: 'putaway',
      note: english('finance.memo.put_into_batch'),
      skip_reorder_check: true,
    });
}

/** The uuid of the movement that all computers know as the latest of these goods. */
export function lastMovement(
  ctx: ServiceContext,
  { product_id, variant_id, warehouse_id }: Stock,
): string | null {
  const last = ctx.db.prepare<{ uuid: string }>(
    `SELECT uuid FROM stock_movements WHERE product_id = ? AND variant_id IS ? AND warehouse_id = ?
     ORDER BY created_at DESC, uuid DESC LIMIT 1`,
  );
  return last.get(product_id, variant_id || null, warehouse_id)?.uuid ?? null;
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
  for (const place of stocked) settleBatches(ctx, { ...place, product_id });
}

/** Named after today, without an expiry date: it is listed among the batches, where somebody can add the date. */
function addFirstBatch(
  ctx: ServiceContext,
  { product_id, variant_id, warehouse_id, unit_cost }: Stock & { unit_cost?: number | null },
): BatchInStock[] {
  const product = ctx.db
    .prepare<Pick<Tables['products'], 'track_expiry'>>(
      'SELECT track_expiry FROM products WHERE id = ? AND track_batches = 1',
    )
    .get(product_id);
  if (!product) return [];
  const batch_no = today(ctx);
  const batch = {
    product_id,
    variant_id: variant_id || null,
    warehouse_id,
    batch_no,
    cost_price: unit_cost ?? stockCost(ctx, { product_id, variant_id }),
    quantity: 0,
  };
  const place = [
    ...goodsUuids(ctx.db, { product_id, variant_id }),
    uuidOf(ctx.db, 'warehouses', warehouse_id),
  ];
  return [
    {
      // Another computer that finds the same goods today adds the same batch.
      id: asSameAct(ctx, ['first batch', ...place, batch_no], () => insertRow(ctx, 'product_batches', batch)),
      quantity: 0,
      expired: 0,
      track_expiry: product.track_expiry,
    },
  ];
}

type Correction = Stock & Partial<Pick<StockMovementRequest, 'movement_type' | 'unit_cost'>>;

/** What has to come into the batches, or out of them, for them to hold all of the stock and nothing else. */
function correctionsAt(
  ctx: ServiceContext,
  goods: Correction,
  level: number,
  gave: readonly Portion[] = [],
): Portion[] {
  let batches = batchesOf(ctx, goods);
  if (batches.length === 0 && level > 0) batches = addFirstBatch(ctx, goods);
  if (batches.length === 0) return [];
  // Two computers may have taken the same pieces out of a batch. One of them took those of another.
  const owed = batches
    .filter(({ quantity }) => quantity < 0)
    .map(({ id, quantity }) => ({ batch_id: id, quantity: -quantity }));
  const held = batches.reduce((sum, { quantity }) => tidyQuantity(sum + Math.max(0, quantity)), 0);
  const found = tidyQuantity(Math.max(0, level) - held);
  const isCorrection = CORRECTED.includes(goods.movement_type ?? '');
  if (found > 0) {
    const here = gave.filter(({ batch_id }) => batches.some(({ id }) => id === batch_id));
    if (isCorrection) here.push(...pickPortions(missedLately(ctx, goods, batches), found));
    return [...owed, ...withRest(portionsBack(here, found), found, batchToFill(batches))];
  }
  return [...owed, ...takenOut(pickPortions(batches, -found, isCorrection))];
}

/** What is missing was mostly thrown away once it had expired. Taken out of the others, it would keep the till from selling those. */
const CORRECTED: readonly string[] = ['expiry', 'count', 'adjustment'] satisfies StockMovementType[];

/**
 * The batches with what counts took out of each since yesterday. Whoever finds that again had mistyped it, and what has expired must
 * not come back as fresh.
 */
function missedLately(
  ctx: ServiceContext,
  { product_id, variant_id, warehouse_id }: Stock,
  batches: readonly BatchInStock[],
): BatchInStock[] {
  const missed = ctx.db
    .prepare<{ batch_id: number; quantity: number }>(
      `SELECT batch_id, ROUND(-SUM(quantity), 6) AS quantity FROM stock_movements
       WHERE product_id = ? AND created_at > ? AND variant_id IS ? AND warehouse_id = ? AND batch_id IS NOT NULL
         AND movement_type IN ('count', 'adjustment') GROUP BY batch_id`,
    )
    .all(product_id, beginningOf(ctx, addDays(today(ctx), -1)), variant_id || null, warehouse_id);
  const quantities = new Map(missed.map(({ batch_id, quantity }) => [batch_id, quantity] as const));
  return batches.map((batch) => ({ ...batch, quantity: Math.max(0, quantities.get(batch.id) ?? 0) }));
}

/** The one that is sold next, so that goods of unknown age don't outlast it; or the last one, when all are empty. */
function batchToFill(batches: readonly BatchInStock[]): number {
  const fresh = batches.filter((batch) => !batch.expired);
  const usable = fresh.length > 0 ? fresh : batches;
  return pickPortions(usable, SMALLEST)[0]?.batch_id ?? usable.at(-1)!.id;
}

const SMALLEST = 1e-6;

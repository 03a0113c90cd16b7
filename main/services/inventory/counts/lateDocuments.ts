import { addDays } from '../../../../shared/days.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { english } from '../../../../shared/i18n/english.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import type { ServiceContext } from '../../../context.ts';
import { findRow } from '../../../db/rows.ts';
import { besideAct } from '../../../db/sameAct.ts';
import { now } from '../../../db/time.ts';
import { AppError } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { beginningOf, dayOf, today } from '../../settings/clock.ts';
import { isFirstFound } from '../foundFirst.ts';
import { stockCost, storedGoods } from '../goods.ts';
import { recordMovement, type StockMovementRequest } from '../movements.ts';
import { settleBatches } from '../portions.ts';
import {
  addedKind,
  CAME_IN,
  FIRST_STOCK,
  IS_BOUGHT,
  postingStockValue,
  postUntilEntered,
} from '../stockValue.ts';
import { movedSince } from './counts.ts';
import { IS_COUNT, isByHand, postGoneBefore, takeOutOfCount } from './lateMovements.ts';

/** People leave today's date on papers of the last weeks. */
const ENTERED_WITHIN_DAYS = 14;

const NEW_FOR_DAYS = 14;

/** SQL for whether the shop had begun to keep its stock only days before a moment. */
const isNewShop = (at: string) =>
  `(SELECT created_at FROM stock_movements ORDER BY id LIMIT 1) > DATE(${at}, '-${NEW_FOR_DAYS} days')`;

/**
 * SQL for whether somebody has added or taken off goods by hand. What an older shop types as the first stock of new goods has mostly just
 * come out of a box, too. Opening stock with a `counted_at` was taken back for its delivery.
 */
const IS_MOVED_BY_HAND = `(movement_type = 'adjustment'
  OR movement_type = 'opening_stock' AND counted_at IS NULL AND NOT ${isNewShop('created_at')})`;

/**
 * After so many documents that fitted as well and brought other goods, nobody is asked again about what was moved by hand.
 * Where the same comes twice a week, that many may be entered before a paper that is two weeks late.
 */
const ASKED_ABOUT_OTHERS = 4;

/**
 * The corrections since then that may be what has moved: counts that found about as many too much or missing, applied or not,
 * and then what somebody has added or taken off by hand. One that another has undone says nothing, nor does a count that puts
 * right what was mistyped hours ago. Other losses hide nothing, nor what was lost days before.
 */
const CORRECTED_SINCE = `WITH corrected AS (
    SELECT at, device_id, MAX(is_count) AS is_count, ROUND(SUM(quantity), 6) AS found FROM (
      SELECT ${IS_COUNT} AS is_count, device_id, quantity, IFNULL(counted_at, created_at) AS at
      FROM stock_movements WHERE product_id = ?2 AND variant_id IS ?3 AND warehouse_id = ?1 AND created_at > ?4
        AND (${IS_COUNT} OR ${IS_MOVED_BY_HAND})
      UNION ALL
      SELECT TRUE, c.device_id, i.counted_quantity + ${movedSince()} - IFNULL(l.quantity, 0), i.counted_at
      FROM stock_count_items i JOIN stock_counts c ON c.id = i.count_id AND c.warehouse_id = ?1 AND c.deleted_at IS NULL
      LEFT JOIN inventory_levels l ON l.product_id = ?2 AND l.variant_id = IFNULL(?3, 0) AND l.warehouse_id = ?1
      WHERE i.product_id = ?2 AND i.variant_id IS ?3 AND i.applied_at IS NULL AND i.counted_at > ?4)
    WHERE at > ?4 GROUP BY at)
  SELECT at, found, device_id, is_count FROM corrected c
  WHERE found / ?5 > iif(is_count, ?6, 0.5)
    AND NOT EXISTS (SELECT 1 FROM corrected WHERE ABS(found + c.found) < ABS(?5 / 4.0)
      AND at > iif(c.is_count, strftime('%Y-%m-%dT%H:%M:%fZ', c.at, '-12 hours'), c.at))
    AND (is_count OR found / ?7 <= 2 AND (
      SELECT COUNT(DISTINCT reference_type || reference_id) FROM stock_movements WHERE product_id = ?2 AND variant_id IS ?3
        AND warehouse_id = ?1 AND created_at > c.at AND moved_at > c.at AND quantity / ?5 > 0
        AND ABS(quantity - c.found) <= ABS(?7 - c.found)
        AND movement_type NOT IN ('count', 'adjustment')) < ${ASKED_ABOUT_OTHERS})
  ORDER BY is_count DESC, iif(is_count, 0, ABS(found - ?7)), at`;

type Moved = Pick<StockMovementRequest, 'product_id' | 'variant_id' | 'warehouse_id' | 'quantity'> & {
  /** All that its document moves of these goods, where that is booked in several batches. Nobody moves a part by hand. */
  whole?: number;
  /** When another place of the business sent them: every count since then may have found them, also the first of a new shop. */
  sent_at?: string | null;
  movement_type?: string;
};

/** `device_id` is the computer that counted, or where somebody corrected the stock by hand. */
type Corrected = { at: string; found: number; device_id: string; is_count: number };

/**
 * SQL for whether nobody had counted these goods for months before a moment, though they had moved before that. A count that found
 * what was expected has moved nothing.
 */
export const uncountedForMonths = (goods: string, at: string) => `(
  EXISTS (SELECT 1 FROM stock_movements WHERE ${goods} AND created_at < DATE(${at}, '-90 days'))
  AND NOT EXISTS (
    SELECT 1 FROM stock_movements WHERE ${goods} AND created_at BETWEEN DATE(${at}, '-90 days') AND ${at} AND ${IS_COUNT})
  AND NOT EXISTS (
    SELECT 1 FROM stock_count_items JOIN stock_counts ON stock_counts.id = count_id
    WHERE ${goods} AND applied_at BETWEEN DATE(${at}, '-90 days') AND ${at}))`;

const GOODS = 'product_id = ?1 AND variant_id IS ?2 AND warehouse_id = ?3';
const COUNTED_AFTER_MONTHS = `SELECT MIN(IFNULL(counted_at, created_at)) AS at FROM stock_movements
  WHERE ${GOODS} AND created_at > ?4 AND ${IS_COUNT} AND ${uncountedForMonths(GOODS, '?4')}`;

/** When goods were counted since then, if nobody had counted them for months. */
function countedAfterMonths(
  { db }: ServiceContext,
  { product_id, variant_id = null, warehouse_id }: Moved,
  since: string,
): string | null {
  const counted = db.prepare<{ at: string | null }>(COUNTED_AFTER_MONTHS);
  return counted.get(product_id, variant_id, warehouse_id, since)!.at;
}

const noneCameBefore = (at: string) =>
  `NOT EXISTS (SELECT 1 FROM stock_movements WHERE ${GOODS} AND created_at < ${at} AND ${CAME_IN})`;

/**
 * When a new shop first counted some goods, if none had come in by then. After others, a count tells what was missing or too much, and so
 * does that of a new product in an older shop. But if it was the first of its place, it tells that of no delivery (`?5`).
 */
const FIRST_COUNT = `SELECT at FROM (
    SELECT MIN(at) AS at, is_opening FROM (
      SELECT created_at AS at, FALSE AS is_opening FROM stock_movements m
      WHERE ${GOODS} AND counted AND ${noneCameBefore('m.created_at')}
      UNION ALL
      SELECT IFNULL(i.counted_at, c.run_started_at), c.is_opening
      FROM stock_count_items i JOIN stock_counts c ON c.id = i.count_id
      WHERE i.product_id = ?1 AND i.variant_id IS ?2 AND c.warehouse_id = ?3 AND c.deleted_at IS NULL
        AND i.counted_quantity IS NOT NULL))
  WHERE at > ?4 AND (?5 AND is_opening
    OR ${isNewShop('at')} AND ${noneCameBefore('at')})`;

/**
 * From when on counts may have found what moved on one day and was entered on another. `opened` is the first count of the goods, if
 * it lies in that time: it finds all there is, and so no figure tells what had come by then.
 */
function maybeSeenSince(ctx: ServiceContext, moved: Moved, movedOn: string, enteredOn: string) {
  const { product_id, variant_id = null, warehouse_id, movement_type, sent_at } = moved;
  const from = beginningOf(ctx, movedOn < enteredOn ? movedOn : addDays(movedOn, -ENTERED_WITHIN_DAYS));
  const first = ctx.db.prepare<{ at: string }>(FIRST_COUNT);
  const isDelivery = Number(movement_type === 'purchase');
  const opened = first.get(product_id, variant_id, warehouse_id, from, isDelivery)?.at;
  const since = opened ?? from;
  return { opened, since: sent_at && sent_at < since ? sent_at : since };
}

/**
 * When a new shop first typed or imported what it has of some goods, and when it began to do so. A count that has found more than `?5`
 * since tells by itself what had come.
 */
const OPENED = `SELECT * FROM (
    SELECT MIN(created_at) AS at, SUM(quantity) AS quantity, (SELECT created_at FROM stock_movements ORDER BY id LIMIT 1) AS begun_at
    FROM stock_movements WHERE ${GOODS} AND movement_type = 'opening_stock' AND counted_at IS NULL)
  WHERE at > ?4 AND ${isNewShop('at')}
    AND NOT EXISTS (SELECT 1 FROM stock_movements WHERE ${GOODS} AND created_at > at AND quantity > ?5 AND ${IS_COUNT})`;

/** Counts are left out that found no more than that share of what has moved. */
function correctedSince({ db }: ServiceContext, moved: Moved, since: string, share = 0.5): Corrected[] {
  const { product_id, variant_id = null, warehouse_id, quantity, whole = quantity } = moved;
  return db
    .prepare<Corrected>(CORRECTED_SINCE)
    .all(warehouse_id, product_id, variant_id, since, quantity, share, whole);
}

/** The counts that may have found what moved on one day and was entered on another, or what somebody has moved by hand. */
export const correctedBefore = (ctx: ServiceContext, moved: Moved, movedOn: string, enteredOn: string) =>
  correctedSince(ctx, moved, maybeSeenSince(ctx, moved, movedOn, enteredOn).since);

/** What counts and people have taken off the stock there in the last days. Whoever enters a document now may say where it went. */
export function takenOffLately(
  ctx: ServiceContext,
  {
    product_id,
    variant_id,
    warehouse_id,
  }: Pick<StockMovementRequest, 'product_id' | 'variant_id' | 'warehouse_id'>,
): number {
  const { found } = ctx.db
    .prepare<{ found: number }>(
      `SELECT TOTAL(quantity) AS found FROM stock_movements
       WHERE product_id = ? AND variant_id IS ? AND warehouse_id = ? AND created_at > ?
         AND (counted OR movement_type IN ('count', 'adjustment'))`,
    )
    .get(
      product_id,
      variant_id || null,
      warehouse_id,
      beginningOf(ctx, addDays(today(ctx), -ENTERED_WITHIN_DAYS)),
    )!;
  return Math.max(0, -tidyQuantity(found));
}

export type BeforeCount = Pick<ChannelData<'purchasing.receive'>, 'before_count'>;

/** What a person has said so far to one of the questions about a document. */
export const saidOf = (said: BeforeCount['before_count'], asked: string): boolean | undefined =>
  typeof said === 'object' ? said[asked] : said === 'ask' ? undefined : said;

/**
 * Whether a count has found far more than a customer brings back. Then those came from elsewhere, such as a delivery that is still to be
 * entered. What is voided was mostly rung up by mistake, and may be among them.
 */
export const isFarMoreThanReturned = (
  found: number,
  { movement_type, quantity }: Pick<StockMovementRequest, 'movement_type' | 'quantity'>,
) => movement_type === 'return' && found > 2 * quantity;

/**
 * The other warehouses of the branch, where new goods may have been typed as stock before their delivery was entered into this one.
 * Whoever has had some of them here keeps both places apart.
 */
const OTHER_PLACES = `SELECT id, name FROM warehouses
  WHERE id <> ?3 AND is_active AND deleted_at IS NULL AND branch_id IS (SELECT branch_id FROM warehouses WHERE id = ?3)
    AND NOT EXISTS (SELECT 1 FROM stock_movements WHERE ${GOODS})
  ORDER BY is_default DESC, id`;

/** What a new shop has first typed or imported of some goods, less what was taken back for its deliveries. */
const TYPED_BY_NEW_SHOP = `SELECT * FROM (
    SELECT MIN(created_at) AS at, SUM(quantity) AS found FROM stock_movements WHERE ${GOODS} AND movement_type = 'opening_stock')
  WHERE at > ?4 AND ${isNewShop('at')} AND found / ?5 > 0.5 AND found / ?6 <= 2`;

/** Where somebody has typed as stock what a delivery brings, and when. `opened_with` is how much that was, if a new shop did so. */
export type TypedElsewhere = { warehouse_id: number; at: string; opened_with?: number };

/**
 * Whether somebody has typed the goods of a delivery as stock of another warehouse. Then they stay there, and it adds none to its own.
 * No figure tells that for sure, so the person is asked.
 */
export function typedElsewhere(
  ctx: ServiceContext,
  delivered: Moved,
  { before_count, received_on }: BeforeCount & { received_on: string },
): TypedElsewhere | null {
  if (before_count === undefined || before_count === false) return null;
  const { product_id, variant_id = null, quantity, whole = quantity } = delivered;
  const places = ctx.db.prepare<{ id: number; name: string }>(OTHER_PLACES);
  for (const { id: warehouse_id, name: place } of places.all(
    product_id,
    variant_id,
    delivered.warehouse_id,
  )) {
    const there = { ...delivered, warehouse_id };
    const { since } = maybeSeenSince(ctx, there, received_on, today(ctx));
    const byHand = correctedSince(ctx, there, since).find(({ is_count }) => !is_count);
    const opened = ctx.db
      .prepare<{ at: string; found: number }>(TYPED_BY_NEW_SHOP)
      .get(product_id, variant_id, warehouse_id, since, quantity, whole);
    const typed = byHand ?? opened;
    if (!typed) continue;
    const asked = dayOf(ctx, typed.at);
    const isSame = saidOf(before_count, asked);
    if (isSame === undefined)
      throw whetherSeen(ctx, there, { ...typed, is_count: 0 }, asked, [typed.at], place);
    if (isSame) return { warehouse_id, at: typed.at, ...(!byHand && { opened_with: typed.found }) };
  }
  return null;
}

/**
 * No count before `known_since` can have found them: when goods that a void or a return brings back had been rung up, or when
 * the batch that takes material was planned.
 */
type Entered = BeforeCount &
  Pick<Moved, 'whole' | 'sent_at'> & { received_on?: string; known_since?: string };

/**
 * Books goods that somebody says have come or gone. Where that is entered after their shelf was counted, they may have moved
 * before that, and the stock stays as it was counted. No figure tells that for sure, so the person is asked where a count has
 * found about as many too much or missing. The same goes for goods that somebody has added or taken off by hand before their
 * document was here. Returns the id of the movement.
 */
export function moveEntered(
  ctx: ServiceContext,
  request: StockMovementRequest,
  { before_count, received_on = today(ctx), known_since, whole, sent_at }: Entered,
  record: (request: StockMovementRequest) => number,
): number {
  if (before_count === undefined) return record(request);
  // Whoever says that they moved after it has been asked, which the computer that counted must know.
  const recordAsked = () => record({ ...request, moved_at: now() });
  if (before_count === false) return recordAsked();
  const { opened, since } = known_since
    ? { since: known_since }
    : maybeSeenSince(ctx, { ...request, sent_at }, received_on, today(ctx));
  // Who counts once a year finds the losses of a year beside the last delivery, and so only a part of that. A quarter is enough
  // to ask then, and also where the delivery is dated back.
  const yearly = countedAfterMonths(ctx, request, since);
  const countedOn = yearly && dayOf(ctx, yearly);
  const share = yearly || received_on < today(ctx) ? 0.25 : 0.5;
  const corrected = correctedSince(ctx, { ...request, whole }, since, share);
  // What comes back from a customer was in stock before, and who corrects the stock knows what was corrected.
  const isPaper = !known_since && !isByHand(request);
  const byHand = isPaper && corrected.find(({ is_count }) => !is_count);
  if (byHand) {
    // Who moves a delivery or transfer by hand moves all of it, but another day's goods may be others.
    const times = timesMovedByHand(ctx, request, since, byHand);
    const asked = [...new Set(times.map((at) => dayOf(ctx, at)))].join(' ');
    const isSame = saidOf(before_count, asked);
    if (isSame === undefined) throw whetherSeen(ctx, request, byHand, asked, times);
    if (isSame) return moveInPlaceOf(ctx, request, byHand.at, record);
  }
  const counts = corrected.filter(({ is_count }) => is_count);
  const [first, last] = [counts[0], counts.at(-1)];
  if (first && last) {
    // Other goods of the document may have been counted on another day, before they moved.
    const asked = `count ${dayOf(ctx, last.at)}`;
    // A delivery that is dated before the day of the count says so itself. Only what moved after the last of them is in none.
    const isSure = !yearly && received_on < dayOf(ctx, first.at) && first.found / request.quantity > 0.5;
    const isOther = counts.every(({ found }) => isFarMoreThanReturned(found, request));
    const isSeen = saidOf(before_count, asked) ?? (isSure || (isOther ? false : undefined));
    if (isSeen === undefined) throw whetherSeen(ctx, request, last, asked);
    if (isSeen) return moveBeforeCount(ctx, request, first.at, record);
  } else if (yearly && countedOn) {
    // The losses of a year may hide these goods. The day on which they came tells, or somebody who was asked about others.
    const isDatedBefore = received_on < countedOn;
    const said = saidOf(before_count, `count ${countedOn}`);
    const asked = `others ${countedOn}`;
    // Where some goods of a document were there, others may still have been in their boxes.
    const isSeen = said && !isDatedBefore ? saidOf(before_count, asked) : (said ?? isDatedBefore);
    if (isSeen === undefined) throw whetherOthersSeen(storedGoods(ctx, request).name, yearly, asked);
    if (isSeen) return moveBeforeCount(ctx, request, yearly, record);
  } else if (opened && request.movement_type === 'purchase') {
    const asked = `count ${dayOf(ctx, opened)}`;
    const isSeen = received_on < dayOf(ctx, opened) || saidOf(before_count, asked);
    if (isSeen === undefined) throw whetherSeen(ctx, request, { at: opened, found: 0, is_count: 1 }, asked);
    return isSeen ? moveBeforeCount(ctx, request, opened, record) : recordAsked();
  } else if (request.movement_type === 'purchase') {
    const { product_id, variant_id = null, warehouse_id } = request;
    const stock = ctx.db
      .prepare<{ at: string; quantity: number; begun_at: string }>(OPENED)
      .get(product_id, variant_id, warehouse_id, since, share * request.quantity);
    if (stock) {
      const asked = `count ${dayOf(ctx, stock.at)} typed`;
      // A list may be typed for days, and what came meanwhile may not be in it.
      const isSeen = received_on < dayOf(ctx, stock.begun_at) || saidOf(before_count, asked);
      if (isSeen === undefined)
        throw whetherSeen(ctx, request, { at: stock.at, found: 0, is_count: 1 }, asked);
      if (isSeen) return moveInPlaceOf(ctx, request, stock.at, record, stock.quantity);
    }
  }
  return byHand || first ? recordAsked() : record(request);
}

function moveBeforeCount(
  ctx: ServiceContext,
  request: StockMovementRequest,
  at: string,
  record: (request: StockMovementRequest) => number,
): number {
  // The count has corrected the batches too, so what is moved by hand changes only one that somebody names.
  const { batch_id = isByHand(request) ? null : undefined } = request;
  const id = record({ ...request, batch_id, moved_at: at, allow_negative: true });
  const moved = findRow(ctx, 'stock_movements', id)!;
  besideAct(ctx.db, () => {
    // What is moved by hand is posted on the day of the count already.
    if (!isByHand(request)) postUntilEntered(ctx, request, at, moved.created_at);
    takeOutOfCount(ctx, { ...moved, quantity: request.quantity, created_at: at, device_id: '' }, true);
    settleBatches(ctx, request);
  });
  return id;
}

/**
 * When somebody has moved as many by hand. Their papers come in any order, and it doesn't matter which of them stands for which:
 * one question is about all of them, as long as a paper is missing.
 */
function timesMovedByHand(
  { db }: ServiceContext,
  { product_id, variant_id = null, warehouse_id }: Moved,
  since: string,
  { at, found }: Corrected,
): string[] {
  const moved = db.prepare<{ at: string }>(
    `SELECT created_at AS at FROM stock_movements WHERE product_id = ? AND variant_id IS ? AND warehouse_id = ? AND created_at > ?
       AND ${IS_MOVED_BY_HAND} AND counted_at IS NULL AND NOT counted AND quantity = ?`,
  );
  const times = moved.all(product_id, variant_id, warehouse_id, since, found).map((one) => one.at);
  return [...new Set([at, ...times])].sort();
}

/** The question, which is a refusal until the person has answered it. It names the `place` of goods that lie in another warehouse. */
function whetherSeen(
  ctx: ServiceContext,
  moved: Moved,
  { at, found, is_count }: Pick<Corrected, 'at' | 'found' | 'is_count'>,
  asked: string,
  times = [at],
  place?: string,
): AppError {
  const goods = storedGoods(ctx, moved);
  const name = place ? `${goods.name} (${place})` : goods.name;
  const question = is_count ? 'errors.inventory.before_count' : 'errors.inventory.moved_by_hand';
  return new AppError('before_count', msg(question), { at, times, found, name, by_hand: !is_count, asked });
}

/** The question about a document's other goods, which the count doesn't show, after some of them were there. */
export const whetherOthersSeen = (name: string, at: string, asked: string): AppError =>
  new AppError('before_count', msg('errors.inventory.before_count'), {
    at,
    name,
    found: 0,
    others: true,
    asked,
  });

/** Takes back what somebody has added or taken off by hand at some moment, or typed as opening stock, and its document moves now. */
export function moveInPlaceOf(
  ctx: ServiceContext,
  request: StockMovementRequest,
  at: string,
  record: (request: StockMovementRequest) => number,
  openedWith?: number,
): number {
  const id = record({ ...request, moved_at: at, allow_negative: true });
  const { product_id, variant_id = null, warehouse_id, quantity, note } = request;
  const goods = { product_id, variant_id };
  const memo = english('finance.memo.stock_corrected', { number: note ?? '' });
  const byHand = ctx.db
    .prepare<{ batch_id: number | null; is_bought: number; is_opening: number }>(
      `SELECT iif(reference_type = 'batch', batch_id, NULL) AS batch_id, IFNULL(${IS_BOUGHT}, FALSE) AS is_bought,
         movement_type = 'opening_stock' OR reference_type IS '${FIRST_STOCK}' AS is_opening
       FROM stock_movements m
       WHERE product_id = ? AND variant_id IS ? AND warehouse_id = ? AND created_at = ? AND ${IS_MOVED_BY_HAND}`,
    )
    .get(product_id, variant_id, warehouse_id, at);
  const isBought = byHand?.is_bought === 1;
  const isOpening = openedWith !== undefined;
  const opening = isOpening || byHand?.is_opening === 1 || isFirstFound(ctx, { ...goods, quantity }, { at });
  const kind = addedKind({ isBought, opening });
  // The batches that a shop has opened with stay as they are.
  const batch_id = isOpening ? request.batch_id : (byHand?.batch_id ?? null);
  besideAct(ctx.db, () => {
    if (isOpening) postGoneBefore(ctx, request, openedWith, memo);
    postUntilEntered(ctx, request, at, now());
    postingStockValue(ctx, product_id, { memo, at, kind }, () =>
      recordMovement(ctx, {
        ...{ ...goods, warehouse_id, batch_id, quantity: -quantity, note: memo },
        movement_type: isOpening ? 'opening_stock' : 'adjustment',
        ...{ unit_cost: stockCost(ctx, goods), reference_type: 'adjustment', allow_negative: true },
        // So the next document isn't taken for these goods.
        counted_at: at,
        moved_at: at,
      }),
    );
    settleBatches(ctx, request);
  });
  return id;
}

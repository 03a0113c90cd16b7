import { addDays } from '../../../../shared/days.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import type { ServiceContext } from '../../../context.ts';
import { beginningOf, today } from '../../settings/clock.ts';
import type { StockMovementRequest } from '../movements.ts';
import { CAME_IN } from '../stockValue.ts';
import { movedSince } from './counts.ts';
import { IS_COUNT } from './lateMovements.ts';

/** People leave today's date on papers of the last weeks. */
const ENTERED_WITHIN_DAYS = 14;

const NEW_FOR_DAYS = 14;

/** SQL for whether the shop had begun to keep its stock only days before a moment. */
export const isNewShop = (at: string) =>
  `(SELECT created_at FROM stock_movements ORDER BY id LIMIT 1) > DATE(${at}, '-${NEW_FOR_DAYS} days')`;

/**
 * SQL for whether somebody has added or taken off goods by hand. What an older shop types as the first stock of new goods has mostly just
 * come out of a box, too. Opening stock with a `counted_at` was taken back for its delivery.
 */
export const IS_MOVED_BY_HAND = `(movement_type = 'adjustment'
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

export type Moved = Pick<StockMovementRequest, 'product_id' | 'variant_id' | 'warehouse_id' | 'quantity'> & {
  /** All that its document moves of these goods, where that is booked in several batches. Nobody moves a part by hand. */
  whole?: number;
  /** When another place of the business sent them: every count since then may have found them, also the first of a new shop. */
  sent_at?: string | null;
  movement_type?: string;
};

/** `device_id` is the computer that counted, or where somebody corrected the stock by hand. */
export type Corrected = { at: string; found: number; device_id: string; is_count: number };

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

export const GOODS = 'product_id = ?1 AND variant_id IS ?2 AND warehouse_id = ?3';
const COUNTED_AFTER_MONTHS = `SELECT MIN(IFNULL(counted_at, created_at)) AS at FROM stock_movements
  WHERE ${GOODS} AND created_at > ?4 AND ${IS_COUNT} AND ${uncountedForMonths(GOODS, '?4')}`;

/** When goods were counted since then, if nobody had counted them for months. */
export function countedAfterMonths(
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
export function maybeSeenSince(ctx: ServiceContext, moved: Moved, movedOn: string, enteredOn: string) {
  const { product_id, variant_id = null, warehouse_id, movement_type, sent_at } = moved;
  const from = beginningOf(ctx, movedOn < enteredOn ? movedOn : addDays(movedOn, -ENTERED_WITHIN_DAYS));
  const first = ctx.db.prepare<{ at: string }>(FIRST_COUNT);
  const isDelivery = Number(movement_type === 'purchase');
  const opened = first.get(product_id, variant_id, warehouse_id, from, isDelivery)?.at;
  const since = opened ?? from;
  return { opened, since: sent_at && sent_at < since ? sent_at : since };
}

/** Counts are left out that found no more than that share of what has moved. */
export function correctedSince(
  { db }: ServiceContext,
  moved: Moved,
  since: string,
  share = 0.5,
): Corrected[] {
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

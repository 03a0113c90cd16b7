import { english } from '../../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../../context.ts';
import { besideAct } from '../../../db/sameAct.ts';
import { now } from '../../../db/time.ts';
import { dayOf, today } from '../../settings/clock.ts';
import { isFirstFound } from '../foundFirst.ts';
import { stockCost } from '../goods.ts';
import { recordMovement, type StockMovementRequest } from '../movements.ts';
import { settleBatches } from '../portions.ts';
import { addedKind, FIRST_STOCK, IS_BOUGHT, postingStockValue, postUntilEntered } from '../stockValue.ts';
import {
  type Corrected,
  correctedSince,
  GOODS,
  IS_MOVED_BY_HAND,
  isNewShop,
  type Moved,
  maybeSeenSince,
} from './corrections.ts';
import { IS_COUNT, postGoneBefore } from './lateMovements.ts';
import { type BeforeCount, saidOf, whetherSeen } from './questions.ts';

const OPENED = `SELECT * FROM (
    SELECT MIN(created_at) AS at, SUM(quantity) AS quantity, (SELECT created_at FROM stock_movements ORDER BY id LIMIT 1) AS begun_at
    FROM stock_movements WHERE ${GOODS} AND movement_type = 'opening_stock' AND counted_at IS NULL)
  WHERE at > ?4 AND ${isNewShop('at')}
    AND NOT EXISTS (SELECT 1 FROM stock_movements WHERE ${GOODS} AND created_at > at AND quantity > ?5 AND ${IS_COUNT})`;

/**
 * When a new shop first typed or imported what it has of some goods, and when it began to do so. A count that has found more than `most`
 * since tells by itself what had come.
 */
export const openedStock = (
  { db }: ServiceContext,
  { product_id, variant_id = null, warehouse_id }: Moved,
  since: string,
  most: number,
) =>
  db
    .prepare<{ at: string; quantity: number; begun_at: string }>(OPENED)
    .get(product_id, variant_id, warehouse_id, since, most);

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
 * When somebody has moved as many by hand. Their papers come in any order, and it doesn't matter which of them stands for which:
 * one question is about all of them, as long as a paper is missing.
 */
export function timesMovedByHand(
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

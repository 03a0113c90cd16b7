import { english } from '../../../../shared/i18n/english.ts';
import { isWriteOff } from '../../../../shared/inventory/corrections.ts';
import { roundMoney } from '../../../../shared/money.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import type { ServiceContext } from '../../../context.ts';
import type { SqlRow, SqlValue } from '../../../db/driver.ts';
import { madeHere } from '../../../db/madeHere.ts';
import { insertRow, updateRow } from '../../../db/rows.ts';
import { asSameAct } from '../../../db/sameAct.ts';
import type { Tables } from '../../../db/tables.ts';
import { aDayAhead, rowUuid } from '../../../db/time.ts';
import { pick } from '../../../pick.ts';
import { dayOf } from '../../settings/clock.ts';
import { isFirstFound, isOfOpeningCount } from '../foundFirst.ts';
import { goodsUuids, type NamedGoods, stockCost } from '../goods.ts';
import { addUpMovedTwice } from '../movedTwice.ts';
import { applyArrivedMovement } from '../movements.ts';
import { addedKind, FIRST_STOCK, postingStockValue, postStockValue } from '../stockValue.ts';
import { CORRECTIONS } from './counts.ts';

/** SQL for whether a movement says what somebody found on the shelf. */
export const IS_COUNT = `(counted OR movement_type = 'count' AND reference_type = 'stock_count')`;
const isCount = ({ counted, movement_type }: SqlRow) => Boolean(counted || movement_type === 'count');

/**
 * A count is later than what had moved, or been counted, before somebody looked at the shelf: `?4`, or '' for what they would
 * have seen whenever that was. Where two computers applied one count, that of the later movement (`?5`) holds.
 */
const SINCE = `iif(?4 = '', ?5, ?4)`;

/** One that is dated far ahead, by a clock that has been put right since, would take back whatever the others sell until then. */
const NEXT_COUNT = `SELECT * FROM stock_movements
  WHERE product_id = ?1 AND variant_id IS ?2 AND warehouse_id = ?3 AND created_at >= ${SINCE} AND created_at < ?6
    AND (IFNULL(counted_at, created_at), created_at, device_id) > (?4, ?5, ?8)
    AND ${IS_COUNT} AND moved_at IS NULL AND (?9 OR ${madeHere('device_id').replace('?', '?7')})
  ORDER BY created_at, batch_id IS NOT ?10, id LIMIT 1`;

/**
 * Lines that found what this computer expected have moved nothing. When it applied them, only its log entry says: another
 * one may have applied the count too, and the lines have its time and difference.
 */
const NEXT_MATCHING_LINE = `SELECT l.created_at AS applied_at, i.counted_at, i.counted_quantity, c.id, c.uuid, c.count_no, c.user_id, c.branch_id,
    l.device_id
  FROM stock_count_items i CROSS JOIN stock_counts c ON c.id = i.count_id
  CROSS JOIN audit_logs l ON l.entity = 'stock_count' AND l.entity_id = CAST(c.id AS TEXT) AND l.action = 'count.run.started'
  WHERE i.product_id = ?1 AND i.variant_id IS ?2 AND c.warehouse_id = ?3 AND i.applied_at > ${SINCE} AND l.created_at > ${SINCE}
    AND l.created_at < ?6 AND (IFNULL(i.counted_at, l.created_at), l.created_at) > (?4, ?5)
    AND ${madeHere('l.device_id').replace('?', '?7')}
    AND NOT EXISTS (SELECT 1 FROM stock_movements m WHERE m.product_id = i.product_id AND m.created_at >= l.created_at
      AND +m.reference_type = 'stock_count' AND +m.reference_id = c.id AND m.variant_id IS i.variant_id
      AND ${madeHere('m.device_id').replace('?', '?7')})
  ORDER BY l.created_at, i.id LIMIT 1`;

type MatchingLine = Pick<Tables['stock_counts'], 'id' | 'uuid' | 'count_no' | 'user_id' | 'branch_id'> & {
  device_id: string;
  applied_at: string;
  counted_at: string | null;
  counted_quantity: number;
};

/** The empty movement of the next count until then that found what this computer expected, to be corrected like any other. */
function moveNothing(
  ctx: ServiceContext,
  moved: SqlRow,
  seenAt: string,
  until = aDayAhead(),
): number | undefined {
  const { product_id, variant_id, warehouse_id, created_at, batch_id } = moved as Tables['stock_movements'];
  const goods = { product_id, variant_id: variant_id || null };
  const line = ctx.db
    .prepare<MatchingLine>(NEXT_MATCHING_LINE)
    .get(product_id, goods.variant_id, warehouse_id, seenAt, created_at, until, ctx.deviceId);
  if (!line) return undefined;
  const identity = [line.uuid, 'found the same', line.device_id, ...goodsUuids(ctx.db, goods)];
  return asSameAct(ctx, identity, () =>
    insertRow(ctx, 'stock_movements', {
      ...goods,
      warehouse_id,
      batch_id: batch_id || null,
      movement_type: 'count',
      quantity: 0,
      before_quantity: line.counted_quantity,
      after_quantity: line.counted_quantity,
      unit_cost: stockCost(ctx, goods),
      reference_type: 'stock_count',
      reference_id: line.id,
      note: line.count_no,
      user_id: line.user_id,
      branch_id: line.branch_id,
      counted_at: line.counted_at,
      created_at: line.applied_at,
    }),
  );
}

/** What another place sends was never gone from where it was sold: whoever has counted the goods since has counted those. */
function lyingSince({ db }: ServiceContext, moved: SqlRow): SqlValue {
  const { movement_type, reference_type, reference_id, product_id, warehouse_id, created_at } = moved;
  if (movement_type !== 'transfer_in' || reference_type !== 'sale') return created_at!;
  const sold = db.prepare<{ at: string | null }>(
    `SELECT MIN(created_at) AS at FROM stock_movements WHERE reference_type = 'sale' AND reference_id = ?
       AND movement_type = 'sale' AND product_id = ? AND warehouse_id = ?`,
  );
  return sold.get(reference_id, product_id, warehouse_id)?.at ?? created_at!;
}

/**
 * A count leaves the stock at what was counted. What another computer had sold or received by then was missing here, or
 * too much, only because this computer hadn't heard of it. The count that was applied here gives that back, or the next one
 * of `anyComputer`.
 */
export function takeOutOfCount(ctx: ServiceContext, arrived: SqlRow, anyComputer = false): void {
  if (!arrived.quantity) return;
  const moved: SqlRow = { ...arrived, created_at: lyingSince(ctx, arrived) };
  const { product_id, variant_id, warehouse_id, created_at, device_id, batch_id } = moved;
  // What came or went after somebody had counted the shelf is no part of that count, also when it was applied later. Nor is
  // what somebody found who looked there later still. A person who enters goods has said when they moved, by hand or not.
  const isCorrection = !anyComputer && CORRECTIONS.includes(String(moved.movement_type)) && !isCount(moved);
  const seenAt = isCorrection ? '' : String(moved.counted_at ?? created_at);
  const nextCount = () =>
    ctx.db
      .prepare<Tables['stock_movements']>(NEXT_COUNT)
      .get(
        product_id,
        variant_id || null,
        warehouse_id,
        seenAt,
        created_at,
        aDayAhead(),
        ctx.deviceId,
        device_id,
        Number(anyComputer),
        batch_id || null,
      );
  const next = nextCount();
  const count = moveNothing(ctx, moved, seenAt, next?.created_at) ? nextCount() : next;
  if (!count) return;
  // A computer that goes back to a backup hears of the same movement once more, and gets back what it had posted for that.
  const heard = [count.uuid, 'heard of', String(arrived.uuid ?? rowUuid()), Number(arrived.quantity)];
  asSameAct(ctx, heard, () => correctCount(ctx, count, arrived, anyComputer));
  if (count.reference_id)
    addUpMovedTwice(ctx.db, new Map([['stock_counts', new Set([count.reference_id])]]), new Set());
}

function correctCount(
  ctx: ServiceContext,
  count: Tables['stock_movements'],
  arrived: SqlRow,
  anyComputer: boolean,
): void {
  const known = -Number(arrived.quantity);
  const memo = english('finance.memo.stock_counted', { number: count.note ?? '' });
  const atBranch = { ...ctx, branchId: count.branch_id };
  // On the day on which the shelf was counted the count has posted what it found.
  const at = count.counted_at ?? count.created_at;
  const isBought = ['product', 'variant'].includes(String(count.reference_type));
  const foundFirst = (butFor?: string) =>
    !isBought &&
    (count.movement_type === 'opening_stock' ||
      count.reference_type === FIRST_STOCK ||
      isOfOpeningCount(ctx, count) ||
      isFirstFound(ctx, count, { at: count.created_at, butFor }));
  const opening = foundFirst();
  const wasOpening = foundFirst(String(arrived.uuid));
  if (wasOpening && !opening) {
    // What it found was taken for the first stock of these goods, and now belongs with its differences.
    const found = roundMoney(count.quantity * (count.unit_cost ?? 0));
    postStockValue(atBranch, { opening: -found, corrected: found }, memo, [], dayOf(ctx, at));
  }
  if (opening && anyComputer && arrived.movement_type === 'purchase')
    postGoneBefore(
      atBranch,
      arrived as Tables['stock_movements'],
      count.quantity + typedBefore(ctx, count),
      memo,
    );
  postingStockValue(
    atBranch,
    count.product_id,
    {
      ...{ memo, at, moved: roundMoney(known * (count.unit_cost ?? 0)) },
      kind: addedKind({ isBought, opening }),
    },
    () => {
      const isInBatch = arrived.batch_id || !anyComputer || !isByHand(arrived);
      const back = isInBatch ? count : { ...count, batch_id: null };
      applyArrivedMovement(ctx.db, { ...back, quantity: known });
      if (anyComputer) correctBeside(atBranch, back, known);
      else
        updateRow(atBranch, 'stock_movements', count.id, { quantity: tidyQuantity(count.quantity + known) });
    },
  );
}

/** What a new shop had typed or imported of some goods before it first counted them. Then that count tells only what it changed. */
function typedBefore({ db }: ServiceContext, count: Tables['stock_movements']): number {
  const typed = db.prepare<{ quantity: number }>(
    `SELECT TOTAL(quantity) AS quantity FROM stock_movements WHERE product_id = ? AND variant_id IS ? AND warehouse_id = ?
       AND created_at < ? AND movement_type = 'opening_stock' AND counted_at IS NULL`,
  );
  return typed.get(count.product_id, count.variant_id, count.warehouse_id, count.created_at)!.quantity;
}

/**
 * A delivery posts to the cost of sales what goods that are gone have cost beyond the cost known by then. But what was gone before a new
 * shop first counted its stock, or typed it, had been sold before, and is less capital.
 */
export function postGoneBefore(
  ctx: ServiceContext,
  { quantity, unit_cost, ...goods }: NamedGoods & { quantity: number; unit_cost?: number | null },
  found: number,
  memo: string,
): void {
  const gone = Math.max(0, quantity - Math.max(0, found));
  const value = roundMoney(gone * ((unit_cost ?? 0) - stockCost(ctx, goods)));
  if (value !== 0) postStockValue(ctx, { opening: -value, sold: -value }, memo);
}

/**
 * The computer that counted corrects its own movement for what it hears of, and another one's change of that would be lost.
 * So what people enter adds a movement, with `moved_at` to tell it from a count.
 */
function correctBeside(ctx: ServiceContext, count: Tables['stock_movements'], quantity: number): void {
  const kept = pick(count, [
    ...(['product_id', 'variant_id', 'warehouse_id', 'batch_id', 'movement_type', 'unit_cost'] as const),
    ...(['reference_type', 'reference_id', 'counted', 'counted_at', 'note', 'created_at'] as const),
  ]);
  insertRow(ctx, 'stock_movements', {
    ...{ ...kept, quantity, moved_at: count.created_at, user_id: ctx.user?.id },
    ...{ before_quantity: count.after_quantity, after_quantity: count.after_quantity },
  });
}

export const isByHand = ({ movement_type }: { movement_type?: SqlValue }) =>
  movement_type === 'adjustment' || isWriteOff({ reason: String(movement_type) });

/** Whether another computer took something out of a count. What was counted since, wherever, has found the same. */
export const isCountCorrection = (moved: SqlRow): boolean => Boolean(moved.moved_at && isCount(moved));

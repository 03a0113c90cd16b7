import { english } from '../../../../shared/i18n/english.ts';
import { roundMoney } from '../../../../shared/money.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import type { ServiceContext } from '../../../context.ts';
import type { SqlRow, SqlValue } from '../../../db/driver.ts';
import { madeHere } from '../../../db/madeHere.ts';
import { insertRow, updateRow } from '../../../db/rows.ts';
import { besideAct } from '../../../db/sameAct.ts';
import type { Tables } from '../../../db/tables.ts';
import { aDayAhead } from '../../../db/time.ts';
import { beginningOf, today } from '../../settings/clock.ts';
import { stockCost } from '../goods.ts';
import { addUpMovedTwice } from '../movedTwice.ts';
import { applyArrivedMovement } from '../movements.ts';
import { firstStocked, postingStockValue, postStockValue } from '../stockValue.ts';
import { CORRECTIONS } from './counts.ts';

/** SQL for how much of its goods has come and gone since a count, by some movements `m`. */
const sinceCount = (some: string) => `(SELECT ROUND(TOTAL(m.quantity), 6) FROM stock_movements m
  WHERE m.product_id = ?1 AND m.variant_id IS ?2 AND m.warehouse_id = ?3 AND m.created_at > counts.created_at AND ${some})`;

/**
 * What the counts of a shelf must have `found` in all, too much or missing, if they were made without goods that were
 * booked after them: those that had moved `before` that day, or on the `sameDay`, when they may also have moved after them.
 * Then the counts must say when they were made, too, and what they found may be booked in several parts.
 */
const LEFT_OUT = {
  before: 'found / ?12 > 0.5',
  sameDay: `found NOT BETWEEN -1 AND 0 AND found IN (?12, ${sinceCount('m.reference_type = ?11')})`,
};

/** Whoever books the goods may have taken back first what a count had found of them. */
const IS_TAKEN_BACK = `ABS(found + ${sinceCount(`m.movement_type IN ('${CORRECTIONS.join("', '")}')`)}) * 2 <= ABS(?12)`;

/**
 * Two computers may have applied one count, whose lines have the time of one of them. One that is dated far ahead, by a
 * clock that has been put right since, would take back whatever the others sell until then.
 */
const nextCountSql = (leftOut?: keyof typeof LEFT_OUT) => `SELECT * FROM (
    SELECT *, ROUND(SUM(quantity) OVER (ORDER BY created_at), 6) AS found FROM stock_movements
    WHERE product_id = ?1 AND variant_id IS ?2 AND warehouse_id = ?3 AND (created_at, device_id) > (?4, ?5) AND created_at < ?6
      AND (counted OR movement_type = 'count' AND reference_type = 'stock_count')
      AND (?7 OR ${madeHere('device_id').replace('?', '?8')})
      AND NOT EXISTS (SELECT 1 FROM stock_count_items i WHERE i.count_id = reference_id AND IFNULL(i.counted_at < ?9, ?10)
        AND i.product_id = stock_movements.product_id AND i.variant_id IS stock_movements.variant_id)) counts
  WHERE ${leftOut ? `${LEFT_OUT[leftOut]} AND NOT ${IS_TAKEN_BACK}` : 'TRUE'}
  ORDER BY created_at, batch_id IS NOT ?13, id LIMIT 1`;

/**
 * Lines that found what this computer expected have moved nothing. When it applied them, only its log entry says: another
 * one may have applied the count too, and the lines have its time and difference.
 */
const NEXT_MATCHING_LINE = `SELECT l.created_at AS applied_at, i.counted_quantity, c.id, c.count_no, c.user_id, c.branch_id
  FROM stock_count_items i CROSS JOIN stock_counts c ON c.id = i.count_id
  CROSS JOIN audit_logs l ON l.entity = 'stock_count' AND l.entity_id = CAST(c.id AS TEXT) AND l.action = 'count.run.started'
  WHERE i.product_id = ?1 AND i.variant_id IS ?2 AND c.warehouse_id = ?3 AND i.applied_at > ?4 AND l.created_at > ?4
    AND l.created_at < ?6 AND IFNULL(i.counted_at >= ?7, TRUE)
    AND ${madeHere('l.device_id').replace('?', '?5')}
    AND NOT EXISTS (SELECT 1 FROM stock_movements m WHERE m.product_id = i.product_id AND m.created_at >= l.created_at
      AND +m.reference_type = 'stock_count' AND +m.reference_id = c.id AND m.variant_id IS i.variant_id
      AND ${madeHere('m.device_id').replace('?', '?5')})
  ORDER BY l.created_at, i.id LIMIT 1`;

type MatchingLine = Pick<Tables['stock_counts'], 'id' | 'count_no' | 'user_id' | 'branch_id'> & {
  applied_at: string;
  counted_quantity: number;
};

/** The empty movement of the next count that found what this computer expected, to be corrected like any other. */
function moveNothing(ctx: ServiceContext, moved: SqlRow, leftAt: string): number | undefined {
  const { product_id, variant_id, warehouse_id, created_at, batch_id } = moved as Tables['stock_movements'];
  const goods = { product_id, variant_id: variant_id || null };
  const line = ctx.db
    .prepare<MatchingLine>(NEXT_MATCHING_LINE)
    .get(product_id, goods.variant_id, warehouse_id, created_at, ctx.deviceId, aDayAhead(), leftAt);
  if (!line) return undefined;
  return insertRow(ctx, 'stock_movements', {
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
    created_at: line.applied_at,
  });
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
 * too much, only because this computer hadn't heard of it. The count that was applied here gives that back.
 * Goods that it may have been made without belong to the first count by which they had been found.
 */
export function takeOutOfCount(ctx: ServiceContext, arrived: SqlRow, leftOut?: keyof typeof LEFT_OUT): void {
  if (!arrived.quantity) return;
  const moved: SqlRow = { ...arrived, created_at: lyingSince(ctx, arrived) };
  const { product_id, variant_id, warehouse_id, created_at, device_id, batch_id } = moved;
  // What came or went after somebody had counted the shelf is no part of that count, also when it was applied later.
  const leftAt = CORRECTIONS.includes(String(moved.movement_type)) ? '' : String(created_at);
  const nextCount = () =>
    ctx.db
      .prepare<Tables['stock_movements'] & { found: number }>(nextCountSql(leftOut))
      .get(
        product_id,
        variant_id || null,
        warehouse_id,
        created_at,
        device_id,
        aDayAhead(),
        Number(leftOut !== undefined),
        ctx.deviceId,
        leftAt,
        Number(leftOut === 'sameDay'),
        moved.reference_type!,
        Number(moved.quantity),
        batch_id || null,
      );
  const count = nextCount() ?? (!leftOut && moveNothing(ctx, moved, leftAt) && nextCount());
  if (!count) return;
  const known = leftOut === 'sameDay' ? -count.found : -Number(moved.quantity);
  const memo = english('finance.memo.stock_counted', { number: count.note ?? '' });
  const atBranch = { ...ctx, branchId: count.branch_id };
  const opening = firstStocked(ctx, count) === count.created_at;
  const wasOpening = firstStocked(ctx, count, String(arrived.uuid)) === count.created_at;
  if (wasOpening && !opening) {
    // What it found was taken for the first stock of these goods, and now belongs with its differences.
    const found = roundMoney(count.quantity * (count.unit_cost ?? 0));
    postStockValue(atBranch, { opening: -found, corrected: found }, memo);
  }
  postingStockValue(
    atBranch,
    count.product_id,
    { memo, opening, moved: roundMoney(known * (count.unit_cost ?? 0)) },
    () => {
      applyArrivedMovement(ctx.db, { ...count, quantity: known });
      updateRow(atBranch, 'stock_movements', count.id, { quantity: tidyQuantity(count.quantity + known) });
    },
  );
  if (count.reference_id)
    addUpMovedTwice(ctx.db, new Map([['stock_counts', new Set([count.reference_id])]]), new Set());
}

/**
 * Goods that are booked after they were counted, because they came from a supplier, or were carried from one place to
 * another, before that. Their boxes may still have been closed when somebody counted, or they moved later on that day: what
 * is booked on its own day had moved before only if counts found exactly as many too much, or missing. The count may be
 * another computer's, which hears of the goods only as booked now.
 */
export function takeLateOutOfCount(ctx: ServiceContext, movementId: number, movedOn = today(ctx)): void {
  const moved = ctx.db.prepare<SqlRow>('SELECT * FROM stock_movements WHERE id = ?').get(movementId);
  besideAct(ctx.db, () => {
    if (moved)
      takeOutOfCount(
        ctx,
        { ...moved, created_at: beginningOf(ctx, movedOn) },
        movedOn < today(ctx) ? 'before' : 'sameDay',
      );
  });
}

/**
 * Whether another computer took a delivery out of this count, `before` as it was known until now, when it booked the
 * delivery. What was counted here since has these goods too.
 */
export function wasDelivered({ db }: ServiceContext, count: SqlRow, before: SqlRow): boolean {
  const { product_id, variant_id, warehouse_id, quantity, created_at, updated_at } = count;
  const booked = db.prepare(
    `SELECT 1 FROM stock_movements WHERE product_id = ? AND variant_id IS ? AND warehouse_id = ? AND created_at > ?
       AND reference_type IN ('goods_receipt', 'stock_transfer', 'stock_issue') AND quantity = ?
       AND ABS(julianday(created_at) - julianday(?)) * 86400 < 1`,
  );
  const taken = tidyQuantity(Number(before.quantity) - Number(quantity));
  return (
    booked.get(product_id, variant_id || null, warehouse_id, created_at, taken, updated_at) !== undefined
  );
}

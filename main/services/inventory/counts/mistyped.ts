import { addDays } from '../../../../shared/days.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { AppError } from '../../../errors.ts';
import { beginningOf, today } from '../../settings/clock.ts';
import { IS_OF_OPENING_COUNT, salesClearedAt } from '../foundFirst.ts';
import { type Goods, type NamedGoods, storedGoods } from '../goods.ts';
import { IS_BOUGHT } from '../stockValue.ts';
import { IS_COUNT } from './lateMovements.ts';
import { type BeforeCount, saidOf } from './questions.ts';

/** For so long somebody may find what was mistyped, and correct it from the list. */
const FOUND_WITHIN_DAYS = 7;

const GOODS = 'product_id = ?1 AND variant_id IS ?2 AND warehouse_id = ?3';

/** What the last count has found, whether as what the shop began with, and how much has come or gone since. */
const LAST_COUNT = `SELECT at, found, is_opening, (SELECT ROUND(TOTAL(quantity), 6) FROM stock_movements
    WHERE ${GOODS} AND created_at > at AND NOT ${IS_COUNT} AND movement_type <> 'opening_stock'
      AND reference_type IS NOT 'putaway' AND IFNULL(moved_at > at, TRUE)) AS moved
  FROM (SELECT IFNULL(counted_at, created_at) AS at, ROUND(SUM(quantity), 6) AS found,
      MAX(${IS_OF_OPENING_COUNT}) AS is_opening FROM stock_movements
    WHERE ${GOODS} AND created_at > ?4 AND ${IS_COUNT} GROUP BY 1 ORDER BY 1 DESC LIMIT 1)`;

type Counted = NamedGoods & { warehouse_id: number /** What is said to be there. */; counted: number };

/** `moved` is how much has come or gone since, which is still to be added to the right figure. */
type LastCount = { at: string; found: number; is_opening: number; moved: number };

function lastCount(
  ctx: ServiceContext,
  { product_id, variant_id = null, warehouse_id }: NamedGoods & { warehouse_id: number },
): LastCount | undefined {
  const since = beginningOf(ctx, addDays(today(ctx), -FOUND_WITHIN_DAYS));
  return ctx.db.prepare<LastCount>(LAST_COUNT).get(product_id, variant_id, warehouse_id, since);
}

const undoesMostOf = (found: number, change: number) => Math.abs(found + change) < Math.abs(found) / 2;

const COUNTED_ELSEWHERE = `SELECT 1 FROM stock_count_items i JOIN stock_counts c ON c.id = i.count_id
  WHERE product_id = ? AND variant_id IS ? AND applied_at IS NOT NULL AND warehouse_id <> ? LIMIT 1`;

/**
 * Whether a count finds that most of what the first one of its goods has found was never there. Where another place was counted, too,
 * they may have been carried there, and its next count takes them for a gain.
 */
export function undoesFirstCount(
  ctx: ServiceContext,
  goods: NamedGoods & { warehouse_id: number },
  change: number,
): boolean {
  const last = change < 0 ? lastCount(ctx, goods) : undefined;
  if (last?.is_opening !== 1 || !undoesMostOf(last.found, change)) return false;
  const { product_id, variant_id = null, warehouse_id } = goods;
  return !ctx.db.prepare(COUNTED_ELSEWHERE).get(product_id, variant_id, warehouse_id);
}

/**
 * Whoever sets the stock so that it undoes most of what the last count has found has counted again, or puts right what was
 * mistyped then. They are asked where something has come or gone since. Answers with the count that is put right.
 */
export function mistypedCount(
  ctx: ServiceContext,
  { product_id, variant_id = null, warehouse_id, counted }: Counted,
  change: number,
  { before_count }: BeforeCount,
): LastCount | undefined {
  if (before_count === undefined || change === 0) return undefined;
  const last = lastCount(ctx, { product_id, variant_id, warehouse_id });
  if (!last) return undefined;
  const { at, found, moved } = last;
  // A figure that fits the stock without that count is one of now, but what the count had found was never there.
  if (change === -found) return { ...last, moved: 0 };
  if (!undoesMostOf(found, change)) return undefined;
  if (moved === 0) return last;
  const asked = `mistyped ${at}`;
  const isMistyped = saidOf(before_count, asked);
  if (isMistyped === undefined) {
    const { name } = storedGoods(ctx, { product_id, variant_id });
    throw new AppError('before_count', msg('errors.inventory.before_count'), {
      at,
      found,
      name,
      counted,
      asked,
    });
  }
  return isMistyped ? last : undefined;
}

const TYPED = 'product_id = ?1 AND IFNULL(variant_id, ?2) IS ?2';

/** What was typed last of the goods, if people have only typed what there is of them since `?4`, and began to do so after `?3`. */
const ONLY_TYPED = `SELECT m.created_at > ?4 AND ${IS_BOUGHT} AS is_bought FROM stock_movements m WHERE ${TYPED}
    AND NOT EXISTS (SELECT 1 FROM stock_movements WHERE ${TYPED} AND created_at > ?4 AND (created_at < ?3
      OR movement_type NOT IN ('opening_stock', 'adjustment') AND reference_type IS NOT 'putaway'))
  ORDER BY created_at DESC, id DESC LIMIT 1`;

/**
 * The first stock of some goods, if a correction by hand puts that right: nothing can be lost or gained yet. What lies in one place, or
 * was there before its product had variants, may be typed away from there and added elsewhere. Flour or shampoo without a price is never
 * rung up, but used: what is missing of it on another day has cost something.
 */
export function typedFirstStock(
  ctx: ServiceContext,
  { product_id, variant_id, selling_price }: NamedGoods & Pick<Goods, 'selling_price'>,
): { is_bought: number } | undefined {
  const since = beginningOf(ctx, addDays(today(ctx), selling_price > 0 ? -FOUND_WITHIN_DAYS : 0));
  return ctx.db
    .prepare<{ is_bought: number }>(ONLY_TYPED)
    .get(product_id, variant_id || null, since, salesClearedAt(ctx, since));
}

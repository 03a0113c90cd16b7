import { english } from '../../../shared/i18n/english.ts';
import { roundMoney } from '../../../shared/money.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import type { SqlRow } from '../../db/driver.ts';
import { uuidOf } from '../../db/links.ts';
import { isMadeHere } from '../../db/madeHere.ts';
import { asSameAct, isInAct, writtenInAct } from '../../db/sameAct.ts';
import { aDayAhead } from '../../db/time.ts';
import { IS_COUNT } from './counts/lateMovements.ts';
import { goodsUuids, type NamedGoods } from './goods.ts';
import { stockLevel } from './movements.ts';
import { moveStock } from './portions.ts';
import {
  addedByHand,
  CAME_IN,
  FIRST_STOCK,
  IS_BOUGHT,
  postingStockValue,
  postStockValue,
} from './stockValue.ts';

type Opening = NamedGoods & {
  name: string;
  warehouse_id: number;
  quantity: number;
  unit_cost: number;
  is_bought?: boolean | null | undefined;
};

/**
 * What there is of some goods when their stock begins to be counted. Two computers that both say so for one warehouse mean
 * the same shelf, so that is one movement, and the later copy of it holds.
 */
export function openStock(ctx: ServiceContext, { name, is_bought, ...goods }: Opening): void {
  const { product_id, variant_id } = goods;
  const { kind, movement_type } = addedByHand({ is_bought });
  const move = () =>
    moveStock(ctx, {
      ...goods,
      movement_type,
      reference_type: variant_id ? 'variant' : 'product',
      reference_id: variant_id || product_id,
      note: english('finance.memo.opening_stock'),
    });
  const memo = english('finance.memo.opening_stock_of', { name });
  postingStockValue(ctx, product_id, { memo, kind }, () =>
    is_bought || isInAct(ctx.db) ? move() : asSameAct(ctx, openingOf(ctx, goods), move),
  );
}

/** Whether nothing says yet how much there is of a product, anywhere or in this warehouse. Variants have their own stock. */
export const isNeverStocked = (
  { db }: ServiceContext,
  productId: number,
  warehouseId: number | null | undefined,
): boolean =>
  !db
    .prepare(
      `SELECT 1 WHERE EXISTS (SELECT 1 FROM product_variants WHERE product_id = ?1 AND deleted_at IS NULL)
       OR EXISTS (SELECT 1 FROM stock_movements WHERE product_id = ?1 AND (?2 IS NULL OR warehouse_id = ?2))`,
    )
    .get(productId, warehouseId ?? null);

/** Whether nothing has moved since somebody said what there is of a product, so that another figure corrects that one. */
export const hasOnlyBeenOpened = ({ db }: ServiceContext, productId: number): boolean =>
  !db
    .prepare(
      `SELECT 1 FROM stock_movements
       WHERE product_id = ? AND movement_type <> 'opening_stock'
         AND reference_type IS NOT 'putaway' AND reference_type IS NOT '${FIRST_STOCK}'`,
    )
    .get(productId);

/** SQL for whether a movement `m` brought new goods beside stock that there was. One document may be booked in several batches. */
const IS_RESTOCKED = `EXISTS (SELECT 1 FROM stock_movements WHERE product_id = m.product_id AND variant_id IS m.variant_id
  AND warehouse_id = m.warehouse_id AND id < m.id AND note IS NOT m.note AND ${CAME_IN} AND m.reference_type <> 'batch')`;

/**
 * By how much the stock changes where a warehouse opened with so many pieces, and not with what was entered then: what was sold
 * and delivered since stays so. Whoever has counted the goods since knows better.
 */
export function changeOfOpening(
  ctx: ServiceContext,
  product_id: number,
  warehouse_id: number,
  opened: number,
): number {
  const { entered, is_counted } = ctx.db
    .prepare<{ entered: number; is_counted: number }>(
      `SELECT TOTAL(quantity) FILTER (WHERE movement_type = 'opening_stock' AND (counted OR counted_at IS NULL)
           OR ${IS_BOUGHT} AND NOT ${IS_RESTOCKED}) AS entered,
         IFNULL(MAX(movement_type <> 'opening_stock' AND ${IS_COUNT}), 0) AS is_counted
       FROM stock_movements m WHERE product_id = ? AND warehouse_id = ?`,
    )
    .get(product_id, warehouse_id)!;
  return is_counted ? 0 : changeWithinStock(ctx, { product_id, warehouse_id }, opened - entered);
}

/**
 * The same where so many pieces were held at some later moment, `at`: in that warehouse, or in all together, between which they may
 * have been transferred since.
 */
export function changeOfEarlierStock(
  ctx: ServiceContext,
  product_id: number,
  warehouse_id: number,
  { at, held, in_all }: { at: string; held: number; in_all: boolean },
): number {
  const { moved, is_counted, held_now } = ctx.db
    .prepare<{ moved: number; is_counted: number; held_now: number }>(
      `SELECT TOTAL(quantity) FILTER (WHERE NOT ${IS_COUNT} AND movement_type <> 'opening_stock') AS moved,
         IFNULL(MAX(${IS_COUNT} AND IFNULL(counted_at, created_at) > ?3), 0) AS is_counted,
         (SELECT TOTAL(quantity) FROM inventory_levels
          WHERE product_id = ?1 AND warehouse_id = IFNULL(?2, warehouse_id)) AS held_now
       FROM stock_movements WHERE product_id = ?1 AND warehouse_id = IFNULL(?2, warehouse_id) AND created_at > ?3
         AND created_at < ?4 AND reference_type IS NOT 'putaway' AND IFNULL(moved_at > ?3, TRUE)`,
    )
    .get(product_id, in_all ? null : warehouse_id, at, aDayAhead())!;
  return is_counted ? 0 : changeWithinStock(ctx, { product_id, warehouse_id }, held + moved - held_now);
}

/** A correction of what there was earlier: more than there is can't be missing. */
const changeWithinStock = (
  ctx: ServiceContext,
  { product_id, warehouse_id }: { product_id: number; warehouse_id: number },
  change: number,
): number => tidyQuantity(Math.max(change, -Math.max(0, stockLevel(ctx, product_id, warehouse_id))));

const openingOf = ({ db }: ServiceContext, goods: NamedGoods & { warehouse_id: number }) => [
  'opening',
  ...goodsUuids(db, goods),
  uuidOf(db, 'warehouses', goods.warehouse_id),
];

/** What this computer has to take back, until nothing more is on its way. */
export const OPENED_TWICE = 'opened_twice';

/**
 * Each computer has posted its own copy of an opening stock, perhaps with a whole file of goods. The one whose copy is
 * replaced by another's takes its part back.
 */
export function noteOpenedTwice(ctx: ServiceContext, id: number, moved: SqlRow, before: SqlRow): void {
  if (before.movement_type !== 'opening_stock' || before.device_id === moved.device_id) return;
  if (!isMadeHere(ctx, String(before.device_id)) || isMadeHere(ctx, String(moved.device_id))) return;
  const goods = {
    product_id: Number(before.product_id),
    variant_id: Number(before.variant_id),
    warehouse_id: Number(before.warehouse_id),
  };
  if (writtenInAct(ctx.db, 'stock_movements', openingOf(ctx, goods)) !== id) return;
  ctx.db
    .prepare(
      `INSERT INTO sync_state (key, value) VALUES (?, ?)
       ON CONFLICT (key) DO UPDATE SET value = CAST(value AS REAL) + excluded.value`,
    )
    .run(OPENED_TWICE, Number(before.quantity) * Number(before.unit_cost));
}

export function takeBackOpenedTwice(ctx: ServiceContext): void {
  const noted = ctx.db
    .prepare<{ value: string }>('DELETE FROM sync_state WHERE key = ? RETURNING value')
    .get(OPENED_TWICE);
  const value = roundMoney(Number(noted?.value ?? 0));
  postStockValue(ctx, { opening: -value }, english('finance.memo.opening_stock'));
}

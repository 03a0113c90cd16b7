import { addDays } from '../../../shared/days.ts';
import type { ServiceContext } from '../../context.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import type { NamedGoods } from './goods.ts';
import { defaultWarehouseId } from './places.ts';
import { CAME_IN, wasEverStocked } from './stockValue.ts';

/**
 * Stock that was there before the ledger knew of it is what the shop began with, and no gain. Whoever first counts a place says
 * so of the whole count (`is_opening`). Where nobody has, the movements of the goods tell.
 */

/** SQL for whether a movement is what such a count has found. */
export const IS_OF_OPENING_COUNT = `IFNULL(reference_type = 'stock_count'
  AND (SELECT is_opening FROM stock_counts WHERE id = reference_id), FALSE)`;

export const isOfOpeningCount = ({ db }: ServiceContext, { id }: Pick<Tables['stock_movements'], 'id'>) =>
  db.prepare(`SELECT 1 FROM stock_movements WHERE id = ? AND ${IS_OF_OPENING_COUNT}`).get(id) !== undefined;

type Found = NamedGoods & { quantity: number };
/** `at` is when it was, unless that is now, and `butFor` the uuid of a movement that is left out. */
type Moment = { at?: string | null; butFor?: string | null };

/**
 * Whether nobody had said what there is of the goods, and none had come in, or more was sold than that: a shop may enter
 * deliveries first. What a variant is found to have is no news where its product was in stock before it had any: there the same
 * pieces are counted away.
 */
export function isFirstFound(
  ctx: ServiceContext,
  { product_id, variant_id, quantity }: Found,
  { at = null, butFor = null }: Moment = {},
): boolean {
  if (quantity <= 0 || (variant_id && wasEverStocked(ctx, { product_id }))) return false;
  const moves = `FROM stock_movements WHERE product_id = ?1 AND variant_id IS ?2 AND IFNULL(created_at < ?3, TRUE)
    AND uuid IS NOT ?4`;
  const isAny = (rows: string) =>
    ctx.db.prepare(`SELECT 1 ${rows} LIMIT 1`).get(product_id, variant_id || null, at, butFor) !== undefined;
  if (!isAny(`${moves} AND ${CAME_IN}`)) return true;
  if (isAny(`${moves} AND quantity > 0 AND movement_type IN ('opening_stock', 'count', 'adjustment')`))
    return false;
  // Of all places together: what one lacks may lie in another, and whoever carried it there has entered nothing.
  const held = `SELECT SUM(quantity) OVER (ORDER BY created_at, id) AS held ${moves}
    AND movement_type NOT IN ('transfer_out', 'transfer_in', 'issue_out', 'issue_in')`;
  return isAny(`FROM (${held}) WHERE ROUND(held, 6) < 0`);
}

/** For how many days a place may be counted part by part when its stock begins to be kept. */
const BEGINNING_DAYS = 30;

/**
 * Whether people are asked if the goods of a count were there before their stock was kept: nobody has counted any of them there,
 * and the place hasn't been counted, or opened with some stock, for longer than it takes to begin.
 */
export function isFirstCount(
  ctx: ServiceContext,
  { warehouse_id, category_id, product_ids }: ChannelData<'inventory.isFirstCount'>,
): boolean {
  const place = warehouse_id ?? defaultWarehouseId(ctx);
  const begun = addDays(now(), -BEGINNING_DAYS);
  const counted = ctx.db.prepare(
    `SELECT 1 FROM stock_counts c JOIN stock_count_items i ON i.count_id = c.id JOIN products p ON p.id = i.product_id
     WHERE c.warehouse_id = ?1 AND (i.applied_at < ?2 OR i.applied_at IS NOT NULL AND IFNULL(p.category_id = ?3, ?3 IS NULL)
       AND (?4 IS NULL OR p.id IN (SELECT value FROM json_each(?4)))) LIMIT 1`,
  );
  const opened = ctx.db.prepare(
    `SELECT 1 FROM stock_movements
     WHERE movement_type = 'opening_stock' AND warehouse_id = ? AND created_at < ? AND id > 0 LIMIT 1`,
  );
  const products = product_ids?.length ? JSON.stringify(product_ids) : null;
  return !counted.get(place, begun, category_id ?? null, products) && !opened.get(place, begun);
}

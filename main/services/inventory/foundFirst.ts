import { addDays } from '../../../shared/days.ts';
import type { ServiceContext } from '../../context.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import type { FirstCount } from './counts/records.ts';
import type { NamedGoods } from './goods.ts';
import { defaultWarehouseId } from './places.ts';
import { CAME_IN, FIRST_STOCK, wasEverStocked } from './stockValue.ts';

/**
 * Stock that was there before the ledger knew of it is what the shop began with, and no gain. Whoever first counts a place says
 * so of the whole count (`is_opening`). Where nobody has, the movements of the goods tell.
 */

/**
 * SQL for when a data reset last cleared the sales, or ''. It keeps the stock that they have left, and the accounts begin with that. A
 * computer that was off, or joined the business since, hears of it later.
 */
export const SALES_CLEARED = `(SELECT IFNULL(MAX(iif(action = 'data.reset', created_at, after_json ->> 'made_at')), '')
  FROM audit_logs WHERE action IN ('data.reset', 'data.reset_received')
  AND EXISTS (SELECT 1 FROM json_each(after_json, '$.groups') WHERE value = 'sales'))`;

/** For how many days a place may be counted part by part when its stock begins to be kept. */
const BEGINNING_DAYS = 30;

type GoodsSql = { product: string; variant: string };

/**
 * SQL for whether the place of a count `c` had goods only from another one of a business that had kept its stock for long: what is missing
 * of these was lost.
 */
const wasOnlySent = (goods: GoodsSql, at: string) => `(
  MAX((SELECT created_at FROM stock_movements ORDER BY id LIMIT 1), ${SALES_CLEARED}) < DATE(${at}, '-${BEGINNING_DAYS} days')
  AND NOT EXISTS (
    SELECT 1 FROM stock_movements came
    WHERE came.product_id = ${goods.product} AND came.variant_id IS ${goods.variant} AND came.warehouse_id = c.warehouse_id
      AND came.created_at < ${at} AND ${CAME_IN} AND movement_type NOT IN ('transfer_in', 'issue_in')))`;

/**
 * SQL for whether what such a count has found too much or missing is what the shop began with. It has to be the first of the goods in its
 * place, but for those from before the practice sales were cleared. A full count may take days, and name again what was counted on the first
 * one: what has changed since then is lost or gained.
 */
const opensWith = (count: string, goods: GoodsSql, found: string, at: string) => `EXISTS (
  SELECT 1 FROM stock_counts c WHERE c.id = ${count} AND c.is_opening AND NOT EXISTS (
    SELECT 1 FROM stock_count_items i JOIN stock_counts earlier ON earlier.id = i.count_id
    WHERE i.product_id = ${goods.product} AND i.variant_id IS ${goods.variant} AND i.applied_at < ${at}
      AND i.applied_at > ${SALES_CLEARED} AND earlier.warehouse_id = c.warehouse_id AND earlier.id <> c.id)
    AND NOT (${found} < 0 AND ${wasOnlySent(goods, at)}))`;

/** SQL for whether a movement is what such a count has found. */
export const IS_OF_OPENING_COUNT = `(reference_type IS 'stock_count' AND ${opensWith(
  'stock_movements.reference_id',
  { product: 'stock_movements.product_id', variant: 'stock_movements.variant_id' },
  'stock_movements.quantity',
  'stock_movements.created_at',
)})`;

export const isOfOpeningCount = ({ db }: ServiceContext, { id }: Pick<Tables['stock_movements'], 'id'>) =>
  db.prepare(`SELECT 1 FROM stock_movements WHERE id = ? AND ${IS_OF_OPENING_COUNT}`).get(id) !== undefined;

/** Whether what the count finds of the goods now is what the shop began with. */
export const opensStock = (
  { db }: ServiceContext,
  countId: number,
  { product_id, variant_id, quantity }: Found,
): boolean =>
  db
    .prepare(`SELECT 1 WHERE ${opensWith('?1', { product: '?2', variant: '?3' }, '?4', '?5')}`)
    .get(countId, product_id, variant_id || null, quantity, now()) !== undefined;

/** When practice sales were last cleared, or '' if that wasn't after `since`. */
export function salesClearedAt({ db }: ServiceContext, since = ''): string {
  const { at } = db.prepare<{ at: string }>(`SELECT ${SALES_CLEARED} AS at`).get()!;
  return at > since ? at : '';
}

/** Whether the business began with all that ever came in of a product, so that its cost says what that was worth. */
export function hasOnlyOpeningStock(ctx: ServiceContext, productId: number): boolean {
  const others = `SELECT 1 FROM stock_movements WHERE product_id = ? AND created_at > ? AND ${CAME_IN}
    AND movement_type <> 'opening_stock' AND reference_type IS NOT 'putaway' AND reference_type IS NOT '${FIRST_STOCK}'
    AND NOT ${IS_OF_OPENING_COUNT}`;
  return ctx.db.prepare(others).get(productId, salesClearedAt(ctx)) === undefined;
}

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

/**
 * Whether people are asked if the goods of a count were there before their stock was kept, and what they most likely say. They are as
 * long as some were never counted there, and the place hasn't been counted, or opened with some stock, for longer than it takes to
 * begin. Where the branch has kept stock for longer than that, what is missing was most likely lost, and what a new back room holds was
 * carried there from the shop, whose count lacks it. Another branch may join with stock of its own. A shop that has just cleared its
 * practice sales begins with them.
 */
export function isFirstCount(
  ctx: ServiceContext,
  { warehouse_id, category_id, product_ids }: ChannelData<'inventory.isFirstCount'>,
): FirstCount | null {
  const place = warehouse_id ?? defaultWarehouseId(ctx);
  const begun = addDays(now(), -BEGINNING_DAYS);
  const cleared = salesClearedAt(ctx, begun);
  const counted = `SELECT 1 FROM stock_count_items i JOIN stock_counts c ON c.id = i.count_id
    WHERE c.warehouse_id = ?1 AND i.applied_at > ?2`;
  const cameInto = (places: string) => `SELECT 1 FROM stock_movements
    WHERE ${CAME_IN} AND warehouse_id ${places} AND +created_at > ?2 AND created_at < ?3 AND id > 0`;
  const isBegun = ctx.db.prepare(
    `${counted} AND i.applied_at < ?3 UNION ALL ${cameInto('= ?1')} AND movement_type = 'opening_stock' LIMIT 1`,
  );
  const isBranchBegun = ctx.db.prepare(
    `${cameInto(`IN (SELECT id FROM warehouses
       WHERE branch_id IS (SELECT branch_id FROM warehouses WHERE id = ?1))`)} LIMIT 1`,
  );
  const uncounted = ctx.db.prepare(
    `SELECT 1 FROM products p WHERE deleted_at IS NULL AND track_stock = 1 AND is_active
       AND (?3 IS NULL OR category_id = ?3) AND (?4 IS NULL OR id IN (SELECT value FROM json_each(?4)))
       AND NOT EXISTS (${counted} AND i.product_id = p.id) LIMIT 1`,
  );
  const products = product_ids?.length ? JSON.stringify(product_ids) : null;
  if (isBegun.get(place, cleared, begun) || !uncounted.get(place, cleared, category_id ?? null, products))
    return null;
  return { were_there: !isBranchBegun.get(place, cleared, begun) };
}

import { addDays } from '../../../shared/days.ts';
import type { ServiceContext } from '../../context.ts';
import { now } from '../../db/time.ts';
import type { NamedGoods } from './goods.ts';
import { CAME_IN, wasEverStocked } from './stockValue.ts';

/**
 * What a shop finds when it begins to count its stock was there before the ledger knew of it: that is capital, and no gain.
 * One place is counted after the other, often on another weekend.
 */

/** For how many days after goods were first counted in one place the first count of another still belongs to the beginning. */
const BEGINNING_DAYS = 30;

/** A difference that somebody found or entered. */
type Found = NamedGoods & { warehouse_id: number; quantity: number };
/** `at` is when it was, unless that is now, and `butFor` the uuid of a movement that is left out. */
type Moment = { at?: string | null; butFor?: string | null };

/** Whether a difference changes what the shop began with. */
export const isOpening = (ctx: ServiceContext, found: Found, moment: Moment = {}): boolean =>
  found.quantity > 0 ? isFirstFound(ctx, found, moment) : wasFoundElsewhere(ctx, found, moment);

const MOVES = `FROM stock_movements WHERE product_id = ?1 AND variant_id IS ?2 AND IFNULL(created_at < ?3, TRUE)
  AND uuid IS NOT ?4`;

const paramsOf = ({ product_id, variant_id }: NamedGoods, { at, butFor }: Moment) => [
  product_id,
  variant_id || null,
  at ?? null,
  butFor ?? null,
];

/** What was first counted before that day no longer belongs to the same beginning. */
const beginningBefore = ({ at }: Moment) => addDays(at ?? now(), -BEGINNING_DAYS);

/** SQL for whether people have said what there is, by a count or by hand. */
const SAID = `movement_type IN ('opening_stock', 'count', 'adjustment')`;

const dayAfter = (moment: string) => `strftime('%Y-%m-%dT%H:%M:%fZ', ${moment}, '+1 day')`;

type Said = Pick<Found, 'warehouse_id' | 'quantity'> & { created_at: string };

const sumOf = (said: readonly Said[]) => said.reduce((sum, { quantity }) => sum + quantity, 0);

/**
 * Whether nobody had said what there is of the goods, and none had come in, or more was sold than that: a shop may enter
 * deliveries first. What a variant is found to have is no news where its product was in stock before it had any: there the same
 * pieces are counted away.
 */
function isFirstFound(ctx: ServiceContext, found: Found, moment: Moment): boolean {
  if (found.variant_id && wasEverStocked(ctx, { product_id: found.product_id })) return false;
  const first = (rows: string) =>
    ctx.db
      .prepare<{ created_at: string }>(`SELECT created_at ${rows} LIMIT 1`)
      .get(...paramsOf(found, moment));
  const said = first(`${MOVES} AND quantity > 0 AND ${SAID} ORDER BY created_at`);
  if (said) {
    return said.created_at >= beginningBefore(moment) && isFirstHere(ctx, found, moment);
  }
  if (!first(`${MOVES} AND ${CAME_IN}`)) return true;
  // Of all places together: what one lacks may lie in another, and whoever carried it there has entered nothing.
  const held = `SELECT created_at, SUM(quantity) OVER (ORDER BY created_at, id) AS held ${MOVES}
    AND movement_type NOT IN ('transfer_out', 'transfer_in', 'issue_out', 'issue_in')`;
  return first(`FROM (${held}) WHERE ROUND(held, 6) < 0`) !== undefined;
}

/**
 * The same once other places have been counted. What one of them lacks was carried here, and would be in the ledger twice: a new
 * store is often filled from the shop, and an old list may have the stock of both as one.
 */
function isFirstHere({ db }: ServiceContext, found: Found, moment: Moment): boolean {
  const said = db
    .prepare<Said>(`SELECT warehouse_id, quantity, created_at ${MOVES} AND ${SAID}`)
    .all(...paramsOf(found, moment));
  const isHere = ({ warehouse_id }: Said) => warehouse_id === found.warehouse_id;
  const missing = -sumOf(said.filter((one) => !isHere(one) && one.quantity < 0));
  return !said.some((one) => isHere(one) && one.quantity > 0) && missing < found.quantity / 2;
}

/**
 * SQL for when somebody last looked what there is in the place `?5`. A count that finds nothing wrong moves nothing, and the others of
 * that day found what was there beside it. Opening stock may be that of all places in one.
 */
const LOOKED_AT = `SELECT MAX(looked_at) FROM (
  SELECT iif(movement_type = 'opening_stock', created_at, ${dayAfter('created_at')}) AS looked_at ${MOVES} AND ${SAID} AND warehouse_id = ?5
  UNION ALL
  SELECT ${dayAfter('i.applied_at')} FROM stock_count_items i JOIN stock_counts c ON c.id = i.count_id
  WHERE i.product_id = ?1 AND i.variant_id IS ?2 AND c.warehouse_id = ?5 AND i.applied_difference = 0
    AND IFNULL(i.applied_at < ?3, TRUE))`;

/**
 * Whether about as many as are missing were found elsewhere since they were last counted here, and taken for capital. What is
 * missing months later was lost.
 */
function wasFoundElsewhere(ctx: ServiceContext, missing: Found, moment: Moment): boolean {
  const found = ctx.db
    .prepare<Said>(
      `SELECT warehouse_id, quantity, created_at ${MOVES} AND ${SAID} AND quantity > 0 AND warehouse_id <> ?5
         AND created_at > MAX(?6, IFNULL((${LOOKED_AT}), ''))
       ORDER BY created_at, id`,
    )
    .all(...paramsOf(missing, moment), missing.warehouse_id, beginningBefore(moment));
  const capital = [...Map.groupBy(found, ({ warehouse_id }) => warehouse_id).values()].filter((there) => {
    const { warehouse_id, created_at: at } = there[0]!;
    return isFirstFound(ctx, { ...missing, warehouse_id, quantity: sumOf(there) }, { ...moment, at });
  });
  const share = sumOf(capital.flat()) / -missing.quantity;
  return share > 0.5 && share < 2;
}

import { parseModifiers } from '../../../shared/catalogue/modifiers.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { ticketLines } from '../documents/slips/ticketDishes.ts';
import { movedSince } from '../inventory/counts/counts.ts';
import { dateBeforeCount } from '../inventory/lateMovement.ts';
import { recordMovement, type StockMovementRequest } from '../inventory/movements.ts';
import { sellingPlaceIds, workshopIds } from '../inventory/places.ts';
import { portionsBack } from '../inventory/portions.ts';
import { stockedGoods } from '../sales/stock.ts';
import { localOptions } from './billLines.ts';
import { LIVE } from './orderRules.ts';
import type { RestaurantOrder, RestaurantOrderItem } from './records.ts';

/**
 * Food leaves the shelf when the kitchen begins it, and the stock when it is paid. Where somebody counts the shelf in between,
 * it must leave the stock once all the same. When the kitchen began is on its ticket. Many say so late, or work from paper, and
 * then the count tells: it has missed what was made by then.
 */

type Goods = Pick<Tables['stock_movements'], 'product_id' | 'variant_id' | 'quantity'>;
type Used = Goods & { begun: string };
type Found = { at: string; found: number };
type Taken = StockMovementRequest & { variant_id: number | null; left_at: string };

/** Since when each of an order's dishes has been gone from the shelves. */
export function goneSince(
  ctx: ServiceContext,
  { opened_at }: RestaurantOrder,
  dishes: readonly RestaurantOrderItem[],
): string[] {
  const places = [...workshopIds(ctx), ...sellingPlaceIds(ctx)];
  const missedDishes: Used[] = [];
  return dishes.map((dish) => {
    const ticket = dish.kitchen_ticket_id
      ? findRow(ctx, 'kitchen_tickets', dish.kitchen_ticket_id)
      : undefined;
    const ordered = ticket?.created_at ?? dish.ordered_at ?? opened_at;
    const begun = ticket?.accepted_at ?? now();
    const goods = goodsOf(ctx, dish);
    const counted = goods.flatMap((one) => {
      const missed = missedBetween(ctx, one, places, ordered, begun, missedDishes);
      return missed === null ? [] : missed < one.quantity / 2;
    });
    if (counted.length === 0) return ticket?.accepted_at ?? ordered;
    if (counted.every(Boolean)) return begun;
    missedDishes.push(...goods.map((one) => ({ ...one, begun: ordered })));
    return ordered;
  });
}

/**
 * What guests pay for first leaves the stock with their sale, and lies on the shelf until the kitchen begins it. Where a count
 * has found it there since, it goes only now.
 */
export function takeFoundByCount(ctx: ServiceContext, ticketId: number): void {
  const paidFirst = ctx.db.prepare<{ sale_id: number; paid_at: string }>(
    `SELECT s.id AS sale_id, s.created_at AS paid_at FROM restaurant_orders o JOIN sales s ON s.id = o.sale_id
     WHERE o.id = ? AND o.status = 'closed'`,
  );
  // What was begun by then left first.
  const stillTaken = ctx.db.prepare<Taken>(
    `SELECT product_id, variant_id, warehouse_id, batch_id, unit_cost, note, movement_type, reference_type, reference_id,
       IFNULL(moved_at, created_at) AS left_at, ROUND(-SUM(quantity), 6) AS quantity
     FROM stock_movements INDEXED BY idx_stock_movements_reference
     WHERE reference_type = 'sale' AND reference_id = ? AND movement_type = 'sale' AND product_id = ? AND variant_id IS ?
     GROUP BY warehouse_id, batch_id, unit_cost, note, left_at HAVING SUM(quantity) < 0 AND left_at <= ?
     ORDER BY left_at DESC, MIN(id)`,
  );
  for (const dish of ticketLines(ctx, [ticketId])) {
    const paid = paidFirst.get(dish.order_id);
    if (!paid) continue;
    const { sale_id, paid_at } = paid;
    for (const { product_id, variant_id, quantity } of goodsOf(ctx, dish)) {
      const taken = stillTaken.all(sale_id, product_id, variant_id || null, paid_at);
      const [first] = taken;
      const missed = first && missedBetween(ctx, first, [first.warehouse_id], paid_at, now());
      if (typeof missed !== 'number' || missed > -quantity / 2) continue;
      for (const { left_at, ...moved } of portionsBack(taken, quantity)) {
        dateBeforeCount(ctx, recordMovement(ctx, { ...moved, allow_negative: true }), left_at);
        recordMovement(ctx, { ...moved, quantity: -moved.quantity, allow_negative: true });
      }
    }
  }
}

/** By how much each count since then has found more than there should have been. */
const FOUND_BY_COUNTS = `SELECT at, SUM(found) AS found FROM (
    SELECT IFNULL((SELECT MAX(counted_at) FROM stock_count_items i WHERE m.reference_type = 'stock_count'
      AND i.count_id = m.reference_id AND i.product_id = ?2 AND i.variant_id IS ?3), m.created_at) AS at, m.quantity AS found
    FROM stock_movements m WHERE m.warehouse_id = ?1 AND m.product_id = ?2 AND m.variant_id IS ?3 AND m.created_at > ?4
      AND (m.counted OR m.movement_type = 'count')
    UNION ALL SELECT IFNULL(i.counted_at, i.applied_at),
      iif(i.applied_at IS NULL, i.counted_quantity + ${movedSince()} - IFNULL(l.quantity, 0), 0)
    FROM stock_count_items i JOIN stock_counts c ON c.id = i.count_id AND c.warehouse_id = ?1 AND c.deleted_at IS NULL
    LEFT JOIN inventory_levels l ON l.product_id = ?2 AND l.variant_id = IFNULL(?3, 0) AND l.warehouse_id = ?1
    WHERE i.product_id = ?2 AND i.variant_id IS ?3 AND i.counted_quantity IS NOT NULL AND IFNULL(i.counted_at, i.applied_at) > ?4
  ) WHERE at > ?4 GROUP BY at ORDER BY at`;

/**
 * How much of some goods the counts in that time have missed, beyond what had been used by then for dishes that nobody has paid.
 * Null where nobody has counted them.
 */
function missedBetween(
  ctx: ServiceContext,
  { product_id, variant_id }: Goods,
  places: readonly number[],
  since: string,
  until: string,
  missedDishes: readonly Used[] = [],
): number | null {
  const read = ctx.db.prepare<Found>(FOUND_BY_COUNTS);
  const countsSince = (moment: string) =>
    places.flatMap((place) => read.all(place, product_id, variant_id || null, moment));
  const isThen = ({ at }: Found) => at > since && at < until;
  const counts = countsSince(since).filter(isThen);
  if (counts.length === 0) return null;
  const missed = counts.reduce((sum, { found }) => sum - found, 0);
  const countedFirst = (moment: string) =>
    countsSince(moment).reduce((first, count) => (count.at < first.at ? count : first));
  return [...usedByOpenBills(ctx), ...missedDishes]
    .filter((used) => used.product_id === product_id && (used.variant_id || null) === (variant_id || null))
    .filter(({ begun }) => counts.some(({ at }) => at > begun) && isThen(countedFirst(begun)))
    .reduce((rest, { quantity }) => rest - quantity, missed);
}

/** What the kitchen has begun and nobody has paid. */
function usedByOpenBills(ctx: ServiceContext): readonly Used[] {
  return ctx.db.remember('usedByOpenBills', () =>
    ctx.db
      .prepare<RestaurantOrderItem & { begun: string }>(
        `SELECT i.*, k.accepted_at AS begun FROM restaurant_orders o JOIN restaurant_order_items i ON i.order_id = o.id
         JOIN kitchen_tickets k ON k.id = i.kitchen_ticket_id WHERE ${LIVE} AND i.status <> 'cancelled' AND k.accepted_at > ''`,
      )
      .all()
      .flatMap((dish) => goodsOf(ctx, dish).map((goods) => ({ ...goods, begun: dish.begun }))),
  );
}

/** What a dish is made of and is kept in stock, with the ingredients of its options. */
function goodsOf(ctx: ServiceContext, dish: RestaurantOrderItem): Goods[] {
  const product = findRow(ctx, 'products', dish.product_id);
  const modifiers = parseModifiers(dish.modifiers_json);
  const own = stockedGoods(ctx, { ...dish, product }).map(({ id, ...goods }) => ({
    ...goods,
    product_id: id,
  }));
  const options = localOptions(ctx, { ...dish, modifiers }).flatMap(
    ({ ingredient_product_id: product_id, ingredient_quantity: quantity }) =>
      product_id && quantity ? { product_id, variant_id: 0, quantity: quantity * dish.quantity } : [],
  );
  const alike = Map.groupBy([...own, ...options], (one) => `${one.product_id} ${one.variant_id}`);
  return [...alike.values()].map((parts) => ({
    ...parts[0]!,
    quantity: parts.reduce((sum, { quantity }) => tidyQuantity(sum + quantity), 0),
  }));
}

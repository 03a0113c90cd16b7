import { msg } from '../../../shared/i18n/descriptor.ts';
import { QUANTITY_EPSILON } from '../../../shared/quantity.ts';
import { SHARE_DECIMALS } from '../../../shared/restaurant/tableOrder.ts';
import { roundTo } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow, requireRow } from '../../db/rows.ts';
import { audit } from '../audit/audit.ts';
import { nextOrder } from './carriedOn.ts';
import { releaseTable } from './floor.ts';
import { LIVE, requireOrder } from './orderRules.ts';
import { endUnpaid } from './orderStatus.ts';
import { changeLine, recalc } from './orders.ts';
import type { RestaurantOrderItem } from './records.ts';
import { takeBackWaste } from './waste.ts';

/** A dish may be divided between bills. All of its parts name the line that was ordered, which need not be there any more. */
export const OF_DISH = '(i.uuid = dish OR i.share_of = dish)';

/** A part may not have heard of each change. */
const FIRST_ORDERED = `(SELECT ordered_quantity FROM restaurant_order_items i WHERE ${OF_DISH}
  ORDER BY counted_at DESC, ordered_quantity DESC LIMIT 1)`;
const CHANGED_BY = (which: string) => `(SELECT TOTAL(value) FROM (SELECT DISTINCT change.key, change.value
  FROM restaurant_order_items i JOIN json_each(i.count_changes) change WHERE ${OF_DISH}) WHERE ${which})`;

/**
 * How much was ordered at first, and more or less since. What the kitchen has got isn't taken off by somebody who hadn't
 * heard of that. Two computers may each have sent the same, so it is never more than was ordered in all.
 */
export const ORDERED = `MAX(${FIRST_ORDERED} + ${CHANGED_BY('TRUE')}, MIN(${FIRST_ORDERED} + ${CHANGED_BY('value > 0')},
  (SELECT TOTAL(ABS(sent_quantity)) FROM restaurant_order_items i WHERE ${OF_DISH})))`;

/** The dishes on these orders, whose uuids are a parameter. */
export const DISHES_ON = `(SELECT DISTINCT COALESCE(i.share_of, i.uuid) AS dish FROM restaurant_orders o
  JOIN restaurant_order_items i ON i.order_id = o.id WHERE o.uuid IN (SELECT value FROM json_each(?)))`;

/** How much its parts add up to, on whatever bills they are. */
const IN_PARTS = `(SELECT TOTAL(quantity) FROM restaurant_order_items i WHERE ${OF_DISH})`;

type DividedDish = { dish: string; ordered: number; quantity: number };
type Part = RestaurantOrderItem & { is_open: 0 | 1 };

/**
 * Two computers may both divide a dish, or one of them changes how many there are while the other divides or takes money
 * for them. However that ends, the bills ask for what was ordered and not yet paid.
 */
export function settleDividedDishes(ctx: ServiceContext, orderUuids: string): void {
  const dishes = ctx.db
    .prepare<DividedDish>(
      `SELECT dish, ${ORDERED} AS ordered, ${IN_PARTS} AS quantity
       FROM ${DISHES_ON} WHERE ABS(quantity - ordered) > ${QUANTITY_EPSILON}`,
    )
    .all(orderUuids);
  const changed = new Set<number>();
  for (const { dish, ordered, quantity } of dishes) {
    // The one that was ordered comes last, after the parts in the order in which they were made.
    const parts = ctx.db
      .prepare<Part>(
        `SELECT i.*, ${LIVE} AS is_open FROM (SELECT ? AS dish) JOIN restaurant_order_items i ON ${OF_DISH}
         JOIN restaurant_orders o ON o.id = i.order_id ORDER BY i.uuid = dish, i.uuid`,
      )
      .all(dish);
    if (quantity > ordered) for (const id of takeOff(ctx, parts, quantity - ordered)) changed.add(id);
    else changed.add(addMissing(ctx, parts, ordered - quantity));
  }
  for (const id of changed) recalc(ctx, id);
  cancelEmptyBills(ctx, orderUuids, changed);
}

/**
 * Takes so much of a dish off the open bills, and returns those that changed. How much of it stayed undivided follows from
 * the last division, so the parts of earlier ones go first.
 */
function takeOff(ctx: ServiceContext, parts: readonly Part[], surplus: number): number[] {
  const bills: number[] = [];
  let left = surplus;
  for (const { id, order_id, is_open, status, quantity, name } of parts) {
    if (left <= QUANTITY_EPSILON) break;
    if (!is_open || status === 'cancelled') continue;
    const rest = roundTo(Math.max(quantity - left, 0), SHARE_DECIMALS);
    if (rest > QUANTITY_EPSILON) changeLine(ctx, id, { quantity: rest });
    else {
      // Not deleted, since another computer may be ordering more of this very part.
      changeLine(ctx, id, { quantity: 0, status: 'cancelled' });
    }
    audit(
      ctx,
      'restaurant.item_reduced',
      'restaurant_order_item',
      id,
      { name, quantity },
      { quantity: rest },
    );
    left -= quantity;
    bills.push(order_id);
  }
  // What one computer cancelled once it was made, another took money for, and so out of stock.
  for (const part of parts) {
    if (part.status !== 'cancelled' || part.quantity > left + QUANTITY_EPSILON) continue;
    takeBackWaste(ctx, requireOrder(ctx, part.order_id), part);
    left -= part.quantity;
  }
  return bills;
}

/** What the kitchen hasn't got yet grows, or what it has got more of. Otherwise the rest is a line of its own, which every computer makes alike. */
function addMissing(ctx: ServiceContext, parts: readonly Part[], missing: number): number {
  const open = parts.filter(({ is_open }) => is_open);
  const grows = open.findLast(({ status, share_label, quantity, sent_quantity }) => {
    const hasRoom = status === 'new' || (sent_quantity ?? 0) > quantity + missing - QUANTITY_EPSILON;
    return hasRoom && status !== 'cancelled' && !share_label;
  });
  if (grows) {
    changeLine(ctx, grows.id, { quantity: roundTo(grows.quantity + missing, SHARE_DECIMALS) });
    return grows.order_id;
  }
  const { id: _id, is_open, ...line } = open.at(-1) ?? parts.at(-1)!;
  let { order_id } = line;
  if (!is_open) {
    const ended = requireRow(ctx, 'restaurant_orders', order_id, msg('errors.missing.order'));
    order_id = nextOrder(ctx, ended, false);
    releaseTable(ctx, ended.table_id, ended.id);
  }
  const share_of = line.share_of ?? line.uuid;
  const isTaken = ctx.db.prepare('SELECT 1 FROM restaurant_order_items WHERE uuid = ?');
  let part = 1;
  while (isTaken.get(`${share_of}:${part}`)) part++;
  const unsentLine = {
    status: 'new',
    kitchen_ticket_id: null,
    ticket_uuid: null,
    sent_quantity: null,
    share_label: null,
  };
  const row = { ...line, ...unsentLine, uuid: `${share_of}:${part}`, share_of, order_id, quantity: missing };
  insertRow(ctx, 'restaurant_order_items', row, false);
  return order_id;
}

/**
 * A bill that has lost all of its dishes to others holds no table any more. Guests who have ordered nothing yet are counted
 * on theirs.
 */
function cancelEmptyBills(ctx: ServiceContext, orderUuids: string, changed: ReadonlySet<number>): void {
  const empty = ctx.db
    .prepare<{ id: number; table_id: number | null }>(
      `SELECT o.id, o.table_id FROM restaurant_orders o
       WHERE ${LIVE} AND NOT EXISTS (SELECT 1 FROM restaurant_order_items WHERE order_id = o.id AND quantity > 0)
         AND (o.guest_count = 0 AND o.uuid IN (SELECT value FROM json_each(?)) OR o.id IN (SELECT value FROM json_each(?)))`,
    )
    .all(orderUuids, JSON.stringify([...changed]));
  for (const order of empty) endUnpaid(ctx, order);
}

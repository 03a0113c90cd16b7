import { isLiveStatus } from '../../../../shared/restaurant/statuses.ts';
import type { ServiceContext } from '../../../context.ts';
import { findRow, updateRow } from '../../../db/rows.ts';
import { writtenInAct } from '../../../db/sameAct.ts';
import { recalc } from '../orders.ts';
import type { RestaurantOrder, RestaurantOrderItem } from '../records.ts';

/** Guests' orders of these days, which are found as fast after years of them. */
export const RECENT_ORDERS = '(SELECT * FROM qr_orders ORDER BY id DESC LIMIT 2000)';

/** What adding a guest's dishes to a bill is known by on every computer. */
export const addingTo = (remote_id: string, bill: { uuid: string }) => ['qr order', remote_id, bill.uuid];

function dishesOn(ctx: ServiceContext, remote_id: string, bill: RestaurantOrder): RestaurantOrderItem[] {
  const dishes: RestaurantOrderItem[] = [];
  for (;;) {
    const act = addingTo(remote_id, bill);
    const id = writtenInAct(ctx.db, 'restaurant_order_items', act, dishes.length);
    const dish = id && findRow(ctx, 'restaurant_order_items', id);
    if (!dish) return dishes;
    dishes.push(dish);
  }
}

/** The bill at the table to which another computer has added a guest's order. */
export function billWithOrder(
  ctx: ServiceContext,
  { remote_id, table_id }: { remote_id: string; table_id: number | null },
): number | undefined {
  return ctx.db
    .prepare<RestaurantOrder>('SELECT * FROM restaurant_orders WHERE table_id = ? ORDER BY id DESC LIMIT 20')
    .all(table_id)
    .find((bill) => writtenInAct(ctx.db, 'restaurant_order_items', addingTo(remote_id, bill)))?.id;
}

/**
 * Two computers that work apart may each have a bill for one table, and add the same guest's order to both. The bill that
 * was opened first keeps the dishes, unless they were paid on the other. What the kitchen has already stays there.
 */
export function settleAcceptedTwice(ctx: ServiceContext, arrived: RestaurantOrder): void {
  if (!arrived.table_id) return;
  const accepted = ctx.db
    .prepare<{ remote_id: string; restaurant_order_id: number }>(
      `SELECT remote_id, restaurant_order_id FROM ${RECENT_ORDERS}
       WHERE table_id = ? AND status = 'accepted' AND restaurant_order_id <> ?`,
    )
    .all(arrived.table_id, arrived.id);
  for (const { remote_id, restaurant_order_id } of accepted) {
    const there = dishesOn(ctx, remote_id, arrived);
    const own = there.length > 0 && findRow(ctx, 'restaurant_orders', restaurant_order_id);
    if (!own) continue;
    const here = dishesOn(ctx, remote_id, own);
    const [first, second] = isOpenedLater(own, arrived) ? [there, here] : [here, there];
    for (const [place, dish] of first.entries()) if (second[place]) keepOne(ctx, dish, second[place]);
  }
}

/** They may have gone on to other bills since. */
function keepOne(ctx: ServiceContext, first: RestaurantOrderItem, second: RestaurantOrderItem): void {
  if ([first, second].some(({ status }) => status === 'cancelled')) return;
  const billStatus = ({ order_id }: RestaurantOrderItem) =>
    findRow(ctx, 'restaurant_orders', order_id)?.status ?? 'cancelled';
  const [kept, dropped] = isLiveStatus(billStatus(second)) ? [first, second] : [second, first];
  if (billStatus(kept) === 'cancelled' || !isLiveStatus(billStatus(dropped))) return;
  const { status, kitchen_ticket_id: ticket, ticket_uuid } = dropped;
  updateRow(ctx, 'restaurant_order_items', dropped.id, { status: 'cancelled' }, false);
  if (kept.status === 'new' && status !== 'new') {
    updateRow(
      ctx,
      'restaurant_order_items',
      kept.id,
      { status, kitchen_ticket_id: ticket, ticket_uuid },
      false,
    );
    if (ticket) updateRow(ctx, 'kitchen_tickets', ticket, { order_id: kept.order_id }, false);
  }
  for (const id of [kept.order_id, dropped.order_id]) recalc(ctx, id);
}

function isOpenedLater(one: RestaurantOrder, other: RestaurantOrder): boolean {
  return one.created_at === other.created_at ? one.uuid > other.uuid : one.created_at > other.created_at;
}

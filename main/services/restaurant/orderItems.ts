/*
 * Puts dishes on an order, and changes, enlarges or cancels a line that is already there. New
 * lines pass through one insert step, which settles name, price, options and offers when the dish
 * is ordered. A change to a line takes one of three ways: cancel it or a part of it, order more as
 * a new line, or edit it in place. Either entry point works in one transaction and recalculates
 * the order after its lines are written, so one refused dish undoes the whole round.
 */
import { asksForPrice } from '../../../shared/catalogue/goods.ts';
import { parseModifiers } from '../../../shared/catalogue/modifiers.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import { isBegun } from '../../../shared/restaurant/statuses.ts';
import { lineAmount } from '../../../shared/restaurant/tableOrder.ts';
import { validateQuantity } from '../../../shared/sales/lineProblems.ts';
import type { ServiceContext } from '../../context.ts';
import { updateRank } from '../../db/recordState.ts';
import { findRow, insertRow, type RowData, requireRow } from '../../db/rows.ts';
import { now, rowUuid } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { parseJson } from '../../json.ts';
import { audit } from '../audit/audit.ts';
import { resolveModifiers, type SentModifier } from '../catalogue/modifiers/lineModifiers.ts';
import { readProduct } from '../catalogue/productRows.ts';
import { offersAt } from '../catalogue/promotions/promotions.ts';
import { groupOf, memberPrice } from '../customers/groupPrices.ts';
import { requireGoods } from '../inventory/goods.ts';
import { assertCarried } from '../settings/outlets.ts';
import { itemsAdded } from '../waiters/tableEvents.ts';
import { closeDoneTickets } from './kitchen/tickets.ts';
import { assertMayCancelSentFood, requireLive, requireOrder } from './orderRules.ts';
import { changeLine, getOrder, insertPart, recalc } from './orders.ts';
import type { OrderDetail, RestaurantOrder, RestaurantOrderItem } from './records.ts';
import { writeOffDishes } from './waste.ts';

/** No channel carries `unit_price`: only callers inside the main process can set it. */
export type NewOrderItem = ChannelData<'restaurant.addItems'>['items'][number] & { unit_price?: number };
export type ItemPatch = Omit<ChannelData<'restaurant.updateItem'>, 'item_id'>;

export function addItems(ctx: ServiceContext, orderId: number, items: readonly NewOrderItem[]): OrderDetail {
  requireUser(ctx);
  if (items.length === 0) throw invalid(msg('errors.restaurant.no_items_add'));
  return ctx.db.transaction(() => {
    const { status } = requireOrder(ctx, orderId);
    if (status === 'closed' || status === 'cancelled') throw invalid(msg('errors.restaurant.order_closed'));
    // The check above gives closed and cancelled orders their own message. This one also stops
    // orders that have a sale or were merged into another.
    requireLive(ctx, orderId);
    for (const item of items) insertItem(ctx, orderId, item);
    recalc(ctx, orderId);
    itemsAdded(ctx, orderId, items.length);
    return getOrder(ctx, orderId);
  });
}

function insertItem(ctx: ServiceContext, orderId: number, item: NewOrderItem): void {
  const dish = findRow(ctx, 'products', item.product_id);
  // A product that is not found at all is named by its id in the message.
  if (!dish?.is_active || dish.deleted_at) {
    const gone = { name: dish?.name ?? String(item.product_id) };
    throw invalid(msg('errors.restaurant.menu_item_not_available', gone));
  }
  const goods = requireGoods(ctx, item);
  const { product, variant, name } = goods;
  // What the counter charges this customer too.
  const price = memberPrice(ctx, goods, groupOf(ctx, requireOrder(ctx, orderId).customer_id));
  const quantity = quantityOf(ctx, item, item.quantity);
  assertCarried(ctx, product.id);
  // One moment serves both as the time of the order and for looking up its offers, so the two
  // cannot disagree.
  const ordered_at = now();
  // A `unit_price` of 0 counts, since `??` passes over null and undefined alone. A typed price
  // counts for a dish that asks for one; typed as 0 or left out, it gives way to the menu or group
  // price.
  const line = {
    order_id: orderId,
    product_id: product.id,
    variant_id: variant?.id,
    name,
    quantity,
    ordered_quantity: quantity,
    unit_price: item.unit_price ?? ((asksForPrice(dish, price) && item.typed_price) || price),
    modifiers_json: pricedOptions(ctx, product, item.modifiers ?? []),
    course: item.course ?? 1,
    status: 'new',
    note: item.note || null,
    seat: item.seat,
    ordered_at,
    offers: offersAt(ctx, ordered_at),
  };
  insertRow(ctx, 'restaurant_order_items', line, false);
}

export function updateItem(ctx: ServiceContext, itemId: number, patch: ItemPatch): OrderDetail {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    const line = requireRow(ctx, 'restaurant_order_items', itemId, msg('errors.missing.order_item'));
    const order = requireLive(ctx, line.order_id);
    // Without a quantity in the patch this is negative, so a change of the note alone goes to
    // changeItem. A line of 2 set to 3 gives 1 more.
    const more = tidyQuantity((patch.quantity ?? 0) - line.quantity);
    // Cancelling wins over the rest, and then the quantity says how many to cancel. More of an
    // earlier round becomes a new line, unless options are sent along: those go to changeItem,
    // which refuses them for a line that was sent.
    if (patch.cancel) cancelItem(ctx, order, partOf(ctx, line, patch.quantity), patch.made);
    else if (more > 0 && !patch.modifiers && isEarlierRound(ctx, line)) orderMore(ctx, line, more);
    else changeItem(ctx, line, patch, order.status === 'billing');
    recalc(ctx, line.order_id);
    return getOrder(ctx, line.order_id);
  });
}

/** Guests may send back one of two burgers: the other one stays on their bill, and the kitchen makes no third. */
function partOf(ctx: ServiceContext, line: RestaurantOrderItem, given = line.quantity): RestaurantOrderItem {
  // Without a quantity, or with at least all of it, the line itself is cancelled and no part is
  // made.
  if (given >= line.quantity) return line;
  const quantity = quantityOf(ctx, line, given);
  // With 1 of 2 sent back, the original line keeps its id and 1 burger, and the new part of 1 is
  // what gets cancelled. Both point to the same first line through `share_of`.
  changeLine(ctx, line.id, {
    quantity: tidyQuantity(line.quantity - quantity),
    share_of: line.share_of ?? line.uuid,
  });
  return findRow(ctx, 'restaurant_order_items', insertPart(ctx, line, { quantity }))!;
}

function cancelItem(
  ctx: ServiceContext,
  order: RestaurantOrder,
  line: RestaurantOrderItem,
  made = isBegun(line),
): void {
  const { id, name, quantity, status } = line;
  if (status === 'cancelled') return;
  // The permission is checked after partOf may have split the line; the surrounding transaction
  // takes that split back on a refusal.
  if (made || status !== 'new') assertMayCancelSentFood(ctx);
  if (made) writeOffDishes(ctx, order, [line]);
  // Another computer may not have heard yet that it was sent.
  updateRank('restaurant_order_items', line);
  changeLine(ctx, id, { status: 'cancelled', state_rank: line.state_rank });
  closeDoneTickets(ctx);
  audit(ctx, 'restaurant.item_cancelled', 'restaurant_order_item', id, { name, quantity, made });
}

/** The kitchen has its ticket, or a happy hour has begun or ended since. */
const isEarlierRound = (ctx: ServiceContext, { status, offers }: RestaurantOrderItem) =>
  status !== 'new' || (offers !== null && offers !== offersAt(ctx, now()));

/** What is ordered later is a line of its own. */
function orderMore(ctx: ServiceContext, line: RestaurantOrderItem, quantity: number): void {
  // The old price is handed on as a typed one, so it holds for dishes that ask for a price: one
  // more catch at 1550 costs 1550 again. Other dishes get today's menu or group price.
  const {
    order_id,
    product_id,
    variant_id,
    modifiers_json,
    note,
    course,
    seat,
    unit_price: typed_price,
  } = line;
  const modifiers = parseModifiers(modifiers_json);
  const dish = { product_id, variant_id, modifiers, note, course, seat, typed_price };
  // This goes through the same checks as a first order, so a dish that has left the menu since
  // cannot be ordered again this way.
  insertItem(ctx, order_id, { ...dish, quantity });
  itemsAdded(ctx, order_id, 1);
}

/** Guests may have paid for what is taken off their bill, so that leaves a trace. */
function changeItem(
  ctx: ServiceContext,
  line: RestaurantOrderItem,
  patch: ItemPatch,
  bill_requested: boolean,
): void {
  const { id, name, quantity } = line;
  changeLine(ctx, id, changesOf(ctx, line, patch));
  const changed = findRow(ctx, 'restaurant_order_items', id)!;
  const [before, after] = [lineAmount(line), lineAmount(changed)];
  // Seven beers at 500 cut to six go from 3500 to 3000 and are logged. A cheaper option at the
  // same quantity is logged as well, while a change of the note is not.
  if (changed.quantity >= quantity && after >= before) return;
  audit(
    ctx,
    'restaurant.item_reduced',
    'restaurant_order_item',
    id,
    { name, quantity, amount: before },
    { quantity: changed.quantity, amount: after, bill_requested },
  );
}

/** A line that went to the kitchen neither shrinks nor changes its options. */
function changesOf(ctx: ServiceContext, line: RestaurantOrderItem, patch: ItemPatch) {
  const sent = line.status !== 'new';
  const changes: RowData<'restaurant_order_items'> = {};
  const stored = tidyQuantity(line.quantity);
  // A share of a split line keeps its finer quantity, on which its amount depends.
  if (patch.quantity !== undefined && tidyQuantity(patch.quantity) !== stored) {
    const quantity = quantityOf(ctx, line, patch.quantity);
    if (sent && quantity < stored)
      throw invalid(msg('errors.restaurant.reduce_quantity_cancelling_item_after'));
    changes.quantity = quantity;
    // Each change is added under a key of its own, beside the earlier ones: going from 7 to 6 adds
    // an entry of -1.
    const before = parseJson(line.count_changes) ?? {};
    changes.count_changes = JSON.stringify({ ...before, [rowUuid()]: quantity - line.quantity });
  }
  // An empty note clears the old one; a note left out of the patch changes nothing.
  if (typeof patch.note === 'string') changes.note = patch.note || null;
  if (patch.course) changes.course = patch.course;
  if (patch.seat) changes.seat = patch.seat;
  if (patch.modifiers) {
    // An empty list of options is refused as well, because it would take the ordered ones away.
    if (sent) throw invalid(msg('errors.restaurant.gone_kitchen_cancel_order_again_new'));
    changes.modifiers_json = pricedOptions(ctx, { id: line.product_id, name: line.name }, patch.modifiers);
  }
  return changes;
}

/** The till would refuse the whole bill for a part of something that is sold whole, unless guests share it. */
function quantityOf(
  ctx: ServiceContext,
  { product_id, share_label }: { product_id: number; share_label?: string | null },
  given: number,
): number {
  // The check comes after tidying, so an amount that tidies to 0 is refused too.
  const quantity = tidyQuantity(given);
  if (quantity <= 0) throw invalid(msg('errors.restaurant.quantity_must_positive'));
  const problem = share_label ? null : validateQuantity(quantity, readProduct(ctx, product_id));
  if (problem) throw invalid(problem);
  return quantity;
}

function pricedOptions(
  ctx: ServiceContext,
  product: { id: number; name: string },
  chosen: readonly SentModifier[],
): string | null {
  // With `enforce`, a group's required choice must be made, and the price comes from the menu: an
  // option sent with price 0 is still charged at its 50.
  const options = resolveModifiers(ctx, product, chosen, { enforce: true });
  return options.length > 0 ? JSON.stringify(options) : null;
}

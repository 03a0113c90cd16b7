/*
 * Writes the ingredients of cancelled dishes off the stock and posts their worth as a loss, and
 * undoes both if the dish turns out to be paid. Each step runs as an act with a key made from the
 * dish's uuid. Those keys tell whether a write-off stands, and through them the undoing finds the
 * movements and the ledger entry to reverse.
 */
import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow } from '../../db/rows.ts';
import { asSameAct, isDoneElsewhere, writtenInAct } from '../../db/sameAct.ts';
import { pick } from '../../pick.ts';
import { storedGoods } from '../inventory/goods.ts';
import { dateBeforeCount } from '../inventory/lateMovement.ts';
import { recordMovement } from '../inventory/movements.ts';
import { sellingPlaceId } from '../inventory/places.ts';
import { postStockValue } from '../inventory/stockValue.ts';
import { reverseEntries } from '../ledger/posting.ts';
import { takeWaste } from '../sales/stock.ts';
import { dayOf } from '../settings/clock.ts';
import { localOptions, orderLines } from './billLines.ts';
import { goneSince } from './goneSince.ts';
import type { RestaurantOrder, RestaurantOrderItem } from './records.ts';

type Dish = Pick<RestaurantOrderItem, 'uuid'>;
const wasteOf = ({ uuid }: Dish) => [uuid, 'waste'];
/**
 * A key of its own, so that taking the waste back leaves the record of the write-off in place: a
 * dish counts as wasted while the first act is done and this one isn't.
 */
const paidAfterAll = ({ uuid }: Dish) => [uuid, 'waste', 'paid'];

/** Two computers may both cancel it. */
const isWasted = (ctx: ServiceContext, dish: Dish) =>
  isDoneElsewhere(ctx, wasteOf(dish)) && !isDoneElsewhere(ctx, paidAfterAll(dish));

/** Nobody pays for dishes that are cancelled once they are made, but what they were made of is gone, and a stock loss. */
export function writeOffDishes(
  ctx: ServiceContext,
  order: RestaurantOrder,
  dishes: readonly RestaurantOrderItem[],
): void {
  // The answers are matched to the dishes by position, so both lists must keep the same order.
  const left = goneSince(ctx, order, dishes);
  for (const [place, dish] of dishes.entries()) writeOffDish(ctx, order, dish, left[place]!);
}

function writeOffDish(
  ctx: ServiceContext,
  order: RestaurantOrder,
  dish: RestaurantOrderItem,
  leftAt: string,
): void {
  if (isWasted(ctx, dish)) return;
  const { id, order_no } = order;
  const [line] = orderLines(ctx, [dish]);
  const { product, cost_price } = storedGoods(ctx, dish);
  const memo = english('finance.memo.cancelled', { number: order_no });
  asSameAct(ctx, wasteOf(dish), () => {
    const worth = takeWaste(
      ctx,
      product,
      { ...dish, cost_price, modifiers: localOptions(ctx, line!) },
      { id, receiptNo: memo, warehouseId: sellingPlaceId(ctx), leftAt },
    );
    // The loss is posted to the day on which the goods left, which may be earlier than today.
    postStockValue(ctx, { corrected: -worth }, memo, [], dayOf(ctx, leftAt));
  });
}

/** One computer cancelled the dish while another took money for it: that sale has taken it out of stock too. */
export function takeBackWaste(ctx: ServiceContext, order: RestaurantOrder, dish: Dish): void {
  if (!isWasted(ctx, dish)) return;
  const memo = english('finance.memo.void', { number: order.order_no });
  const entry = writtenInAct(ctx.db, 'journal_entries', wasteOf(dish));
  asSameAct(ctx, paidAfterAll(dish), () => {
    // One dish can have used up several goods, each with its own movement. They are numbered from
    // 0, and the first number without a movement ends the loop.
    for (let place = 0; ; place++) {
      const wasted = writtenInAct(ctx.db, 'stock_movements', wasteOf(dish), place);
      if (!wasted) break;
      const moved = findRow(ctx, 'stock_movements', wasted)!;
      const back = recordMovement(ctx, {
        ...pick(moved, ['product_id', 'variant_id', 'warehouse_id', 'batch_id', 'unit_cost']),
        movement_type: 'damage',
        reference_type: 'restaurant_order',
        reference_id: order.id,
        quantity: -moved.quantity,
        note: memo,
        allow_negative: true,
      });
      dateBeforeCount(ctx, back, moved.created_at);
    }
    if (entry) reverseEntries(ctx, [entry], { memo, reference_type: 'stock_value' });
  });
}

import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { asSameAct, isDoneElsewhere } from '../../db/sameAct.ts';
import { storedGoods } from '../inventory/goods.ts';
import { sellingPlaceId } from '../inventory/places.ts';
import { postStockValue } from '../inventory/stockValue.ts';
import { takeWaste } from '../sales/stock.ts';
import { goneSince, localOptions, orderLines } from './billLines.ts';
import type { RestaurantOrder, RestaurantOrderItem } from './records.ts';

/** Nobody pays for a dish that is cancelled once it is made, but what it was made of is gone, and a stock loss. */
export function writeOffDish(ctx: ServiceContext, order: RestaurantOrder, dish: RestaurantOrderItem): void {
  const { id, order_no } = order;
  // Two computers may both cancel it.
  const act = [dish.uuid, 'waste'];
  if (isDoneElsewhere(ctx, act)) return;
  const [line] = orderLines(ctx, [dish]);
  const { product, cost_price } = storedGoods(ctx, dish);
  const memo = english('finance.memo.cancelled', { number: order_no });
  asSameAct(ctx, act, () => {
    const worth = takeWaste(
      ctx,
      product,
      { ...dish, cost_price, modifiers: localOptions(ctx, line!) },
      {
        id,
        receiptNo: memo,
        warehouseId: sellingPlaceId(ctx),
        leftAt: goneSince(order, dish),
      },
    );
    postStockValue(ctx, { corrected: -worth }, memo);
  });
}

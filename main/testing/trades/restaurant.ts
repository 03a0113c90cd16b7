/*
 * Charges a table's order of a burger and a beer in full, once it is cooking.
 */
import { restaurantOf } from '../restaurant.ts';
import type { TradeCase } from './tradeCase.ts';

export const restaurantCase: TradeCase = {
  kind: 'restaurant_order',
  shop: { type: 'restaurant' },
  part: 'full',
  total: 1500,
  statuses: { paid: 'closed', reopened: 'sent' },
  staysPaidWhenReturned: true,
  // The customer's id is left out, since the order belongs to table T1.
  async create(shop) {
    const { cooking, table, burger, beer } = await restaurantOf(shop);
    return (await cooking(await table('T1'), burger, beer)).id;
  },
  // Orders one more of the first item, so the total grows while the item's own price stays.
  async reprice(shop, id) {
    const { items } = await shop.call('restaurant.getOrder', { id });
    await shop.call('restaurant.addItems', {
      order_id: id,
      items: [{ product_id: items[0]!.product_id, quantity: 1 }],
    });
  },
  cancel: (shop, order_id) => shop.call('restaurant.setStatus', { order_id, status: 'cancelled' }),
};

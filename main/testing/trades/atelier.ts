/*
 * Charges an atelier's express order, discounted by 500, for its balance, through the helpers of
 * `atelierOf`.
 */
import { atelierOf } from '../atelier.ts';
import type { TradeCase } from './tradeCase.ts';

export const atelierCase: TradeCase = {
  kind: 'atelier_order',
  shop: { type: 'fashion_design' },
  part: 'balance',
  total: 12_000,
  deposits: true,
  keepsReturned: true,
  statuses: { paid: 'delivered', reopened: 'open' },
  create: async (shop, customer_id) =>
    (await atelierOf(shop).readyOrder({ customer_id, priority: 'express', discount: 500 })).order.id,
  // The price moves through a delivery fee of 300.
  reprice: (shop, order_id) =>
    shop.call('atelier.prepareHandover', { order_id, delivery: { address: '4 Marina', fee: 300 } }),
  // Nothing is kept from a cash refund; `none` pays no deposit back.
  cancel: (shop, order_id, refund) =>
    shop.call('atelier.cancel', {
      order_id,
      reason: 'Wedding called off',
      refund_as: refund ? 'cash' : 'none',
      keep_amount: 0,
    }),
};

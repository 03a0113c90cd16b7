/*
 * Charges a gym membership in one full payment, without deposits or a change of price.
 */
import type { TradeCase } from './tradeCase.ts';

export const gymCase: TradeCase = {
  kind: 'gym_membership',
  shop: { type: 'gym' },
  part: 'full',
  total: 3000,
  statuses: { paid: 'active', reopened: 'cancelled' },
  endsWithSale: true,
  async create(shop, customer_id) {
    // The plan carries the price of 3000 that `total` expects.
    const plan = await shop.call('gym.savePlan', { name: 'Monthly', duration_days: 30, price: 3000 });
    return (await shop.call('gym.createPending', { customer_id, plan_id: plan.id })).id;
  },
  cancel: (shop, id) => shop.call('gym.cancel', { id, reason: 'Changed their mind' }),
};

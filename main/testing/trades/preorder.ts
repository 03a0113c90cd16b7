/*
 * Takes a preorder of two pieces at 4500 through its balance, with deposits allowed.
 */
import { tillOf } from '../till.ts';
import type { TradeCase } from './tradeCase.ts';

export const preorderCase: TradeCase = {
  kind: 'preorder',
  shop: { type: 'fashion_design' },
  part: 'balance',
  total: 9000,
  deposits: true,
  statuses: { paid: 'collected', reopened: 'ready' },
  async create(shop, customer_id) {
    const style = await tillOf(shop).product({ selling_price: 4500 });
    const { id } = await shop.call('rtw.createPreorder', { customer_id, product_id: style.id, quantity: 2 });
    // Listing them finds that the stock is there.
    await shop.call('rtw.preorders');
    return id;
  },
  async cancel(shop, id, refund) {
    // The cancelling request has no field for what is kept, so the setting must change first: 0
    // per cent gives the deposits back, 100 keeps them.
    await shop.call('settings.update', { fashion: { cancellation_keep_percent: refund ? 0 : 100 } });
    await shop.call('rtw.cancelPreorder', { id, reason: 'Client cancelled', refund_as: 'cash' });
  },
};

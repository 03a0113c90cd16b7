/*
 * Charges a repair job made of parts and labour for its balance.
 */
import { tillOf } from '../till.ts';
import type { TradeCase } from './tradeCase.ts';

export const repairCase: TradeCase = {
  kind: 'repair_job',
  shop: { type: 'repair' },
  part: 'balance',
  total: 5000,
  deposits: true,
  statuses: { paid: 'collected', reopened: 'ready' },
  async create(shop, customer_id) {
    const { id } = await shop.call('repair.create', {
      customer_id,
      device_type: 'Phone',
      complaint: 'No picture',
    });
    // Two screens at the usual 1000 and labour of 3000 make the `total` of 5000.
    const screen = await tillOf(shop).product();
    await shop.call('repair.addPart', { job_id: id, product_id: screen.id, quantity: 2 });
    await shop.call('repair.update', { id, labour_charge: 3000 });
    // Comes last, once the parts and labour are on the job.
    await shop.call('repair.setStatus', { id, status: 'ready' });
    return id;
  },
  // 500 more labour brings the job to 5500.
  reprice: (shop, id) => shop.call('repair.update', { id, labour_charge: 3500 }),
  cancel: (shop, id, refund) => shop.call('repair.setStatus', { id, status: 'cancelled', refund }),
};

/*
 * Repair jobs are booked with a deposit and a part, then cancelled, handed over or partly
 * refunded. Jobs move from received to collected or cancelled, and the conditions select them by
 * that status. Refunding a part needs a collected job, so that action hands one over itself if
 * there is none.
 */
import type { DomainActions } from '../computer.ts';
import { GOODS } from './catalogue.ts';
import { NAMED_CUSTOMERS } from './customers.ts';
import { payForWork } from './sales.ts';

const OPEN = `status = 'received'`;

export const repairActions: DomainActions = {
  modules: ['repair'],
  // A part has no uuid, so only the computer that fitted it knows which part a cost entry is for.
  localColumns: ['journal_entries.reference_id'],
  actions: {
    'book in a repair and fit a part': async ({ shop, till, any }) => {
      const product_id = any('products', GOODS).id;
      const { id } = await shop.call('repair.create', {
        customer_id: any('customers', NAMED_CUSTOMERS).id,
        device_type: 'Phone',
        complaint: 'No picture',
        deposit: 200,
        deposit_method_id: till.methodId('cash'),
      });
      // The job is created without labour, so the charge is added once its id is known.
      await shop.call('repair.update', { id, labour_charge: 1500 });
      await shop.call('repair.addPart', { job_id: id, product_id, quantity: 1 });
    },
    'cancel a repair': ({ shop, any }) =>
      shop.call('repair.setStatus', { id: any('repair_jobs', OPEN).id, status: 'cancelled', refund: true }),
    'hand a repair over': (computer) =>
      payForWork(computer, {
        kind: 'repair_job',
        id: computer.any('repair_jobs', OPEN).id,
        part: 'balance',
      }),
    'take a fitted part back': async (computer) => {
      const { shop, till, any } = computer;
      const collected = `status = 'collected' AND parts_total > 0`;
      // A missing row gives a falsy value, and then an open job with parts is paid for, so that
      // the lookup after this block has a collected one to find.
      if (!till.value(`SELECT 1 FROM repair_jobs WHERE ${collected}`)) {
        const { id } = any('repair_jobs', `${OPEN} AND parts_total > 0`);
        await payForWork(computer, { kind: 'repair_job', id, part: 'balance' });
      }
      const { sale_id } = any('repair_jobs', collected);
      const sale_item_id = till.value(
        `SELECT MAX(id) FROM sale_items WHERE sale_id = ? AND source_kind = 'repair_job' AND quantity > returned_quantity`,
        sale_id,
      );
      const approved = { reason: 'Not wanted', authorized_by: till.personId('owner') };
      return shop.call('sales.refund', {
        sale_id: sale_id!,
        items: [{ sale_item_id, quantity: 1 }],
        ...approved,
      });
    },
  },
};

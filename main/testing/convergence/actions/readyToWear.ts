/*
 * Pre-orders, consignments and collections are run through their steps here. A consignment is
 * sent, partly settled and has its report taken back in separate actions, which find it by open
 * status or by a report still standing. Pre-orders are handed over through payForWork once their
 * status is ready.
 */
import type { DomainActions } from '../computer.ts';
import { GOODS } from './catalogue.ts';
import { NAMED_CUSTOMERS } from './customers.ts';
import { payForWork } from './sales.ts';

export const readyToWearActions: DomainActions = {
  modules: ['production'],
  actions: {
    'take a pre-order': async ({ shop, till, any }) => {
      await shop.call('rtw.createPreorder', {
        customer_id: any('customers', NAMED_CUSTOMERS).id,
        product_id: any('products', GOODS).id,
        payments: [till.pay('cash', 100)],
      });
      // The list that comes back is not used, but the call is awaited, so an error in it fails the
      // action.
      await shop.call('rtw.preorders');
    },
    'hand a pre-order over': (computer) =>
      payForWork(computer, {
        kind: 'preorder',
        id: computer.any('preorders', `status = 'ready'`).id,
        part: 'balance',
      }),
    'consign stock': ({ shop, any }) =>
      shop.call('rtw.sendConsignment', {
        partner_customer_id: any('customers', NAMED_CUSTOMERS).id,
        lines: [{ product_id: any('products', GOODS).id, quantity: 5 }],
      }),
    'settle a part of a consignment': async ({ shop, any }) => {
      const { id } = any('consignments', `status = 'open'`);
      // The row has no lines, so the consignment is read in full to get a line id. One sold and
      // one returned account for 2 of the 5 pieces sent.
      const { lines } = await shop.call('rtw.consignment', { id });
      await shop.call('rtw.settleConsignment', {
        id,
        lines: [{ line_id: lines[0]!.id, sold: 1, returned: 1 }],
      });
    },
    'take a partner’s report back': async ({ shop, any }) => {
      const reported = `SELECT consignment_id FROM consignment_reports WHERE taken_back_at IS NULL`;
      const { id } = any('consignments', `id IN (${reported})`);
      const { reports } = await shop.call('rtw.consignment', { id });
      // The query above chose a consignment with a report not yet taken back, which is why a match
      // is expected here. The report is then named by its consignment and time.
      const { reported_at } = reports.find(({ taken_back_at }) => !taken_back_at)!;
      await shop.call('rtw.takeReportBack', { id, reported_at });
    },
    'start a collection': async ({ shop, any }) => {
      const product_ids = [any('products', GOODS).id];
      const { id } = await shop.call('rtw.saveCollection', {
        name: 'Resort',
        markdowns: [{ starts_on: '2099-01-01', percent: 20 }],
      });
      // Styles are assigned by collection id, so the collection has to be saved first.
      await shop.call('rtw.assignStyles', { collection_id: id, product_ids });
    },
  },
};

import type { DomainActions } from '../computer.ts';
import { GOODS } from './catalogue.ts';

export const inventoryActions: DomainActions = {
  modules: ['inventory', 'warehouse'],
  prepare: async ({ shop, unique }) => {
    await shop.call('inventory.saveWarehouse', { code: unique('W'), name: unique('Store') });
    await shop.call('settings.update', { stock_issuing: { enabled: true } });
  },
  actions: {
    'add a batch, from which on the goods are kept in batches': ({ shop, any, unique, int }) =>
      shop.call('products.saveBatch', {
        product_id: any('products', GOODS).id,
        warehouse_id: shop.warehouseId,
        batch_no: unique('Batch'),
        quantity: int(1, 9),
      }),
    'ask for goods in another warehouse': async ({ shop, any, int }) => {
      await shop.call('inventory.saveTransfer', {
        from_warehouse_id: shop.warehouseId,
        to_warehouse_id: any('warehouses', `id <> ${shop.warehouseId}`).id,
        items: [{ product_id: any('products', GOODS).id, quantity: int(2, 20) }],
      });
    },
    'send goods to another warehouse': ({ shop, any }) =>
      shop.call('inventory.dispatchTransfer', { id: any('stock_transfers', `status = 'draft'`).id }),
    'receive a transfer': ({ shop, any }) =>
      shop.call('inventory.receiveTransfer', { id: any('stock_transfers', `status = 'dispatched'`).id }),
    'issue goods to a department and take some back': async ({ shop, any }) => {
      const product_id = any('products', GOODS).id;
      const store = any('warehouses', `purpose = 'store'`).id;
      await shop.call('inventory.adjust', {
        product_id,
        warehouse_id: store,
        quantity: 3,
        reason: 'adjustment',
      });
      const { id, items } = await shop.call('stockIssues.save', {
        purpose: 'processing',
        from_warehouse_id: store,
        department: 'Kitchen',
        items: [{ product_id, quantity: 3 }],
      });
      await shop.call('stockIssues.issue', { id });
      await shop.call('stockIssues.returnToStore', { id, lines: [{ item_id: items[0]!.id, quantity: 1 }] });
    },
    'count a product': async ({ shop, till, any, int }) => {
      const product_ids = [any('products', GOODS).id];
      const { id } = await shop.call('inventory.startCount', {
        kind: 'cycle',
        warehouse_id: shop.warehouseId,
        product_ids,
      });
      const line = till.value('SELECT id FROM stock_count_items WHERE count_id = ?', id);
      await shop.call('inventory.saveCountItems', {
        count_id: id,
        items: [{ id: line, counted_quantity: int(50, 90) }],
      });
      await shop.call('inventory.completeCount', { id });
    },
  },
};

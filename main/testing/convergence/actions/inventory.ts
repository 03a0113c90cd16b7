/*
 * Creates and corrects batches, receives goods, moves them between warehouses, issues them to a
 * department and counts them. Transfers pass through draft and dispatched in separate steps, each
 * drawing a row in the status that it needs. Issuing and counting instead run from start to end in
 * one step, because each call needs ids from the one before.
 */
import { buyerOf } from '../../buyer.ts';
import type { Computer, DomainActions } from '../computer.ts';
import { GOODS } from './catalogue.ts';

/** Few enough that two computers often name the same. */
const someDay = (int: Computer['int']) => `2031-01-0${int(1, 4)}`;

export const inventoryActions: DomainActions = {
  modules: ['inventory', 'warehouse'],
  prepare: async ({ shop, unique }) => {
    // Transfers need a warehouse other than the shop's own to go to.
    await shop.call('inventory.saveWarehouse', { code: unique('W'), name: unique('Store') });
    // Switches on the feature that the stockIssues calls below belong to.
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
    'add goods that expire': ({ till, unique, int }) =>
      till.product({ name: unique('Milk'), opening_stock: int(20, 50), track_expiry: true }),
    'tell apart what expires on another day': ({ shop, any, int }) => {
      // At least 2 must be there, since 1 or 2 are split off; from a batch of 2 the split may take
      // all.
      const { id, product_id } = any('product_batches', 'quantity >= 2');
      return shop.call('products.saveBatch', {
        ...{ from_batch_id: id, product_id, quantity: int(1, 2) },
        ...{ batch_no: someDay(int), expiry_date: someDay(int) },
      });
    },
    'correct what a batch holds, or its date': ({ shop, any, int }) => {
      const { id, product_id, batch_no, expiry_date, quantity } = any('product_batches', 'quantity > 0');
      // Changes either the date or the quantity, never both: a batch of 4 ends with 3 to 7.
      const change = int(0, 1) ? { expiry_date: someDay(int) } : { quantity: quantity + int(-1, 3) };
      // The change is spread last so that it wins over the value read from the row.
      return shop.call('products.saveBatch', { id, product_id, batch_no, expiry_date, ...change });
    },
    'receive goods that expire': async ({ shop, any, int }) => {
      const product_id = any('products', `${GOODS} AND track_expiry = 1`).id;
      // A function, so that the two lines of the order each draw their own cost for the same
      // product.
      const line = () => ({ product_id, quantity: 6, unit_cost: int(1, 9) * 100 });
      const to = { supplier_id: any('suppliers').id, warehouse_id: shop.warehouseId };
      const order = await buyerOf(shop).order([line(), line()], to);
      const day = someDay(int);
      // Receives 1 to 6 where a line ordered 6, so the delivery may be partial. The day is both
      // batch number and expiry date, so equal names go with equal dates here.
      await buyerOf(shop).receive(order, [{ quantity: int(1, 6), batch_no: day, expiry_date: day }]);
    },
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
      // Puts 3 into the store first, so that the 3 issued below are there.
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
      // Only what was issued can come back: 1 of the 3 returns and 2 stay with the department.
      await shop.call('stockIssues.returnToStore', { id, lines: [{ item_id: items[0]!.id, quantity: 1 }] });
    },
    'count a product': async ({ shop, till, any, int }) => {
      const product_ids = [any('products', GOODS).id];
      const { id } = await shop.call('inventory.startCount', {
        kind: 'cycle',
        warehouse_id: shop.warehouseId,
        product_ids,
      });
      // The count was started for a single product, so the count's id is enough to find its line.
      const line = till.value('SELECT id FROM stock_count_items WHERE count_id = ?', id);
      await shop.call('inventory.saveCountItems', {
        count_id: id,
        items: [{ id: line, counted_quantity: int(50, 90) }],
      });
      // Comes last, after the counted quantity has been saved.
      await shop.call('inventory.completeCount', { id });
    },
  },
};

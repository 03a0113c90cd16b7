/*
 * Tables are added and moved, orders are opened and sent to the kitchen, and unpaid orders are
 * paid in full through payForWork. An order needs a table, and payment needs an order without a
 * sale, so the actions build on rows left by earlier ones.
 */
import type { DomainActions } from '../computer.ts';
import { GOODS } from './catalogue.ts';
import { payForWork } from './sales.ts';

/**
 * Both tests must hold: an order with a sale is skipped whatever its status, and so is a cancelled
 * or merged one that never had a sale.
 */
const UNPAID = `sale_id IS NULL AND status NOT IN ('paid', 'cancelled', 'merged')`;

export const restaurantActions: DomainActions = {
  modules: ['restaurant', 'table_service', 'kds'],
  localColumns: [
    // Each computer makes its first routes when it first prints.
    'print_routes',
    'restaurant_tables.status',
    'restaurant_tables.current_order_id',
    'restaurant_tables.section_id',
    'restaurant_tables.updated_at',
    'restaurant_order_items.kitchen_ticket_id',
  ],
  actions: {
    'add a table': ({ shop, unique }) => shop.call('restaurant.saveTable', { name: unique('T') }),
    'move a table': ({ shop, any, int }) => {
      // The present name is sent back with the new position, so moving a table does not rename it.
      const { id, name } = any('restaurant_tables');
      return shop.call('restaurant.saveTable', { id, name, pos_x: int(0, 500) });
    },
    'take an order and send it to the kitchen': async ({ shop, any }) => {
      const items = [{ product_id: any('products', GOODS).id, quantity: 1 }];
      const { id } = await shop.call('restaurant.openOrder', {
        table_id: any('restaurant_tables').id,
        separate: true,
      });
      // Items go in before the kitchen call, which is given just the order id and no lines.
      await shop.call('restaurant.addItems', { order_id: id, items });
      await shop.call('restaurant.sendToKitchen', { order_id: id });
      // Lines leave the till with the next change of the order itself.
      await shop.call('restaurant.saveOrderDetails', { order_id: id, custom_fields: {} });
    },
    'take payment for an order': (computer) =>
      payForWork(computer, {
        kind: 'restaurant_order',
        id: computer.any('restaurant_orders', UNPAID).id,
        part: 'full',
      }),
  },
};

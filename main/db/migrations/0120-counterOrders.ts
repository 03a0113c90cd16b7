import type { Migration } from '../migrate.ts';
import { grantToRole } from './permissions.ts';

/** The kitchen of a fast food heard of nothing that its cashiers sold. */
export const counterOrders: Migration = {
  id: 120,
  name: 'counter_orders',
  up(db) {
    const needed = ['use', 'merge', 'split', 'transfer'].map((action) => `restaurant.${action}`);
    grantToRole(db, 'cashier', ...needed);
  },
};

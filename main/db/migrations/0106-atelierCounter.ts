import type { Migration } from '../migrate.ts';
import { grantToRole } from './permissions.ts';

/** Nobody at the till could take money for a dress that the designer had taken the order for. */
export const atelierCounter: Migration = {
  id: 106,
  name: 'atelier_counter',
  up(db) {
    for (const role of ['cashier', 'sales_staff']) grantToRole(db, role, 'atelier.payment');
    grantToRole(db, 'sales_rep', 'atelier.view_all');
  },
};

import type { Migration } from '../migrate.ts';
import { grantToRole } from './permissions.ts';

/**
 * Whoever relieved a colleague at the till could neither send out what that one had booked nor note that it had arrived. A role from which
 * the business has taken "sale.view" stays as it is: it opens no deliveries.
 */
export const countersDeliveries: Migration = {
  id: 152,
  name: 'counters_deliveries',
  up(db) {
    const holders = db.prepare<{ code: string }>(
      `SELECT code FROM roles JOIN role_permissions ON role_id = roles.id
       WHERE code IN ('cashier', 'pharmacist', 'sales_staff', 'waiter', 'laundry_staff', 'sales_rep', 'front_desk')
         AND permission_code = 'sale.view'`,
    );
    for (const { code } of holders.all()) grantToRole(db, code, 'delivery.view_all');
  },
};

import type { PermissionCode } from '../../../shared/permissions/catalog.ts';
import type { Migration } from '../migrate.ts';
import { grantToHolders, grantToRole } from './permissions.ts';

/** What each built-in role lacked for the job that it is named for. */
const GAINED: Readonly<Record<string, readonly PermissionCode[]>> = {
  cashier: ['appointment.view_all'],
  sales_staff: ['appointment.view_all'],
  sales_rep: ['appointment.view_all'],
  accountant: [
    'customer.view',
    'invoice.view',
    'invoice.view_my',
    'invoice.view_all',
    'shift.view_my',
    'shift.view_all',
    'giftcard.view_my',
    'giftcard.view_all',
    'appointment.view_my',
    'purchase.view_all',
  ],
  laundry_staff: ['product.view', 'laundry.view_all'],
  warehouse_staff: ['purchase.view_all'],
  store_keeper: ['purchase.view_all'],
  dispatch_rider: ['sale.create', 'delivery.view_all'],
};

export const roleRights: Migration = {
  id: 89,
  name: 'role_rights',
  up(db) {
    for (const [role, codes] of Object.entries(GAINED)) grantToRole(db, role, ...codes);
    // Whoever receives goods has to see what was ordered, in the shop's own roles too.
    grantToHolders(db, ['purchase.receive'], 'purchase.view', 'purchase.view_my');
    grantToRole(db, 'accountant', 'purchase.view', 'purchase.view_my');
  },
};

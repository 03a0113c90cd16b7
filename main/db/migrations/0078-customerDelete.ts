/*
 * Adds the permission and grants it by what is already held: product.delete with customer.manage
 * in one call, '*' in another.
 */
import type { Migration } from '../migrate.ts';
import { addPermissions, grantToHolders } from './permissions.ts';

/** Deleting customers becomes a permission of its own. */
export const customerDelete: Migration = {
  id: 78,
  name: 'customer_delete',
  up(db) {
    addPermissions(db, 'Customers', { 'customer.delete': 'Delete customers' });
    grantToHolders(db, ['product.delete', 'customer.manage'], 'customer.delete');
    grantToHolders(db, ['*'], 'customer.delete');
  },
};

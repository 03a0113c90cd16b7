import type { Migration } from '../migrate.ts';
import { addPermissions, grantToHolders, grantToRole } from './permissions.ts';

/** Setting up receipts becomes a permission of its own. */
export const receiptConfigure: Migration = {
  id: 68,
  name: 'receipt_configure',
  up(db) {
    addPermissions(db, 'Administration', { 'receipt.configure': 'Configure receipts' });
    grantToRole(db, 'administrator', 'receipt.configure');
    grantToHolders(db, ['*'], 'receipt.configure');
  },
};

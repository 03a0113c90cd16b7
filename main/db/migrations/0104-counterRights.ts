import type { Migration } from '../migrate.ts';
import { grantToRole } from './permissions.ts';

/** These roles saw only their own quotes and projects, and have none: others write the quotes and manage the projects. */
export const counterRights: Migration = {
  id: 104,
  name: 'counter_rights',
  up(db) {
    for (const role of ['cashier', 'pharmacist']) grantToRole(db, role, 'invoice.view_all');
    grantToRole(db, 'accountant', 'project.view_all');
  },
};

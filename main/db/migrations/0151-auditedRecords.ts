import type { Migration } from '../migrate.ts';
import { grantToRole } from './permissions.ts';

/** Reports on shifts, repairs and laundry were always empty for the people who check them. */
export const auditedRecords: Migration = {
  id: 151,
  name: 'audited_records',
  up(db) {
    const grants = (key: string) => [`${key}.view_my`, `${key}.view_all`];
    grantToRole(db, 'auditor', ...['shift', 'repair', 'laundry'].flatMap(grants));
    grantToRole(db, 'accountant', ...['repair', 'laundry'].flatMap(grants));
  },
};

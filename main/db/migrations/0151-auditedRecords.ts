import type { Migration } from '../migrate.ts';
import { grantToRole } from './permissions.ts';

/**
 * Reports on shifts, repairs and laundry were always empty for the people who check them. A role from which the business has taken
 * "audit.view" stays as it is, and so do accountants who may no longer see everybody's shifts: they could before.
 */
export const auditedRecords: Migration = {
  id: 151,
  name: 'audited_records',
  up(db) {
    const holders = db.prepare<{ code: string }>(
      `SELECT code FROM roles JOIN role_permissions ON role_id = roles.id
       WHERE code IN ('auditor', 'accountant') AND permission_code = 'audit.view'`,
    );
    for (const { code } of holders.all())
      for (const key of code === 'auditor' ? ['shift', 'repair', 'laundry'] : ['repair', 'laundry'])
        grantToRole(db, code, `${key}.view_my`, `${key}.view_all`);
  },
};

import type { Migration } from '../migrate.ts';

/** So that a tax payment stays removed although another computer moves it on to another payroll. */
export const removedTaxPayments: Migration = {
  id: 138,
  name: 'removed_tax_payments',
  up(db) {
    db.exec(`
ALTER TABLE payroll_remittances ADD COLUMN state_rank INTEGER NOT NULL DEFAULT 0;
UPDATE payroll_remittances SET state_rank = 1 WHERE deleted_at IS NOT NULL;`);
  },
};

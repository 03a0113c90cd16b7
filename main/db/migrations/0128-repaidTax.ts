import type { Migration } from '../migrate.ts';

/** Whoever paid back too much pay had to pay back its tax too, which they never got. */
export const repaidTax: Migration = {
  id: 128,
  name: 'repaid_tax',
  up(db) {
    db.exec(`ALTER TABLE payroll_adjustments
ADD COLUMN tax INTEGER NOT NULL DEFAULT 0; -- for a repayment, the part of the amount that the tax authority is owed less`);
  },
};

import type { Migration } from '../migrate.ts';

/** Nothing says how much of older corrections is unpaid leave. Most are for hours, and have none. */
export const unpaidLeaveInCorrections: Migration = {
  id: 155,
  name: 'unpaid_leave_in_corrections',
  up: (db) =>
    db.exec(`ALTER TABLE payroll_adjustments
ADD COLUMN unpaid_leave INTEGER NOT NULL DEFAULT 0; -- for a bonus or deduction that corrects a payroll, what it takes off more or, below 0, less`),
};

import type { Migration } from '../migrate.ts';

/** A bonus for a forgotten day may name the payroll too. It was asked back, as if it had put right a difference. */
export const askedCorrections: Migration = {
  id: 123,
  name: 'asked_corrections',
  up: (db) =>
    db.exec(`ALTER TABLE payroll_adjustments
ADD COLUMN asked INTEGER NOT NULL DEFAULT 0; -- how much of it the payroll page had asked for when it was recorded`),
};

import type { Migration } from '../migrate.ts';

/** A bonus that was paid by mistake came back as if it had been basic pay, with contributions that nobody had taken of it. */
export const correctedExtras: Migration = {
  id: 141,
  name: 'corrected_extras',
  up: (db) =>
    db.exec(`ALTER TABLE payroll_adjustments
ADD COLUMN is_extra INTEGER NOT NULL DEFAULT 0; -- 1 when it corrects a bonus or the like, which no hours, leave or sales explain`),
};

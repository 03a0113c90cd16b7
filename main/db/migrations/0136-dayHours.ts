import type { Migration } from '../migrate.ts';

/** What a day of paid leave is worth to somebody paid by the hour. Empty for the business's working day. */
export const dayHours: Migration = {
  id: 136,
  name: 'day_hours',
  up: (db) => db.exec('ALTER TABLE worker_profiles ADD COLUMN day_hours REAL'),
};

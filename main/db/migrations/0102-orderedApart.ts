import type { Migration } from '../migrate.ts';

/** When somebody last changed what is to be done or its price, so that another computer that only moves it on undoes none. */
export const orderedApart: Migration = {
  id: 102,
  name: 'ordered_apart',
  up(db) {
    for (const table of ['appointments', 'atelier_orders', 'laundry_tickets', 'repair_jobs'])
      db.exec(`ALTER TABLE ${table} ADD COLUMN ordered_at TEXT`);
  },
};

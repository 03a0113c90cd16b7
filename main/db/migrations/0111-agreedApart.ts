import type { Migration } from '../migrate.ts';

/** The day by which a sale is to be paid lasts, though goods come back elsewhere. So does what a group or collection is called. */
export const agreedApart: Migration = {
  id: 111,
  name: 'agreed_apart',
  up(db) {
    for (const table of ['collections', 'customer_groups', 'sales'])
      db.exec(`ALTER TABLE ${table} ADD COLUMN details_at TEXT`);
  },
};

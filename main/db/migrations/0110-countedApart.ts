import type { Migration } from '../migrate.ts';

/** When each line of a count was last counted or applied, so that several computers can count the shelves together. */
export const countedApart: Migration = {
  id: 110,
  name: 'counted_apart',
  up(db) {
    db.exec('ALTER TABLE stock_count_items ADD COLUMN changed_at TEXT');
  },
};

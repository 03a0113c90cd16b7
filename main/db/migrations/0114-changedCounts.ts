import type { Migration } from '../migrate.ts';

/** Several computers may each order more of a dish, which all counts. Before, `counted_at` told who had said last how many there are. */
export const changedCounts: Migration = {
  id: 114,
  name: 'changed_counts',
  up: (db) =>
    db.exec(`ALTER TABLE restaurant_order_items
ADD COLUMN count_changes TEXT; -- JSON: how many more or fewer of the dish were ordered since, each time under a uuid`),
};

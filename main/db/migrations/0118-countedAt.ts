import type { Migration } from '../migrate.ts';

/** A count may be applied long after the shelf was counted, and the shop goes on selling meanwhile. */
export const countedAt: Migration = {
  id: 118,
  name: 'counted_at',
  up: (db) =>
    db.exec(`ALTER TABLE stock_count_items
ADD COLUMN counted_at TEXT; -- when \`counted_quantity\` was typed, if that is known`),
};

import type { Migration } from '../migrate.ts';

/** Of two counts of one shelf the one that looked later holds, whichever was applied first. */
export const lookedAt: Migration = {
  id: 144,
  name: 'looked_at',
  up: (db) =>
    db.exec(`ALTER TABLE stock_movements ADD COLUMN counted_at TEXT; -- when somebody looked, where the count was applied later
UPDATE stock_movements SET counted_at = (SELECT MAX(i.counted_at) FROM stock_count_items i WHERE i.count_id = reference_id
  AND i.product_id = stock_movements.product_id AND i.variant_id IS stock_movements.variant_id)
WHERE reference_type = 'stock_count'`),
};

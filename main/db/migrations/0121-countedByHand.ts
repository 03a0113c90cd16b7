import type { Migration } from '../migrate.ts';

/** Whoever sets the stock by hand has counted the shelf later than a count that is still to be applied. */
export const countedByHand: Migration = {
  id: 121,
  name: 'counted_by_hand',
  up: (db) =>
    db.exec(`ALTER TABLE stock_movements
ADD COLUMN counted INTEGER NOT NULL DEFAULT 0; -- 1 where somebody set the stock to what they had counted`),
};

import type { Migration } from '../migrate.ts';

/** What a corrected price took off the average costs, so that every computer knows them. */
export const costCuts: Migration = {
  id: 133,
  name: 'cost_cuts',
  up: (db) =>
    db.exec(`ALTER TABLE supplier_return_items
ADD COLUMN cost_cut INTEGER NOT NULL DEFAULT 0; -- of the product, for each piece
ALTER TABLE supplier_return_items
ADD COLUMN variant_cost_cut INTEGER NOT NULL DEFAULT 0; -- of the variant that came in`),
};

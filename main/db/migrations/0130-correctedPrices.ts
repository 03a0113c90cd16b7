import type { Migration } from '../migrate.ts';

/** A supplier's credit for a wrong price is a return by which no goods go back. */
export const correctedPrices: Migration = {
  id: 130,
  name: 'corrected_prices',
  up: (db) =>
    db.exec(`ALTER TABLE supplier_returns
ADD COLUMN corrects_prices INTEGER NOT NULL DEFAULT 0; -- 1 where the goods stay and only their price changes
ALTER TABLE supplier_return_items
ADD COLUMN price_cut REAL NOT NULL DEFAULT 0; -- what each piece costs less then, before tax; below 0, more`),
};

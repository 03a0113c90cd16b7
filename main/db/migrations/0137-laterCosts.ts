import type { Migration } from '../migrate.ts';

/** A carrier's bill that came after the goods couldn't become a part of what they cost, nor a credit of a fixed amount. */
export const laterCosts: Migration = {
  id: 137,
  name: 'later_costs',
  up: (db) =>
    db.exec(`ALTER TABLE supplier_returns
ADD COLUMN adds_costs INTEGER NOT NULL DEFAULT 0; -- 1 where an amount is billed or credited later, maybe by a carrier`),
};

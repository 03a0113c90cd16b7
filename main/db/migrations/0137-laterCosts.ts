import type { Migration } from '../migrate.ts';

/**
 * A carrier's bill that came after the goods couldn't become a part of what they cost, nor a credit of a fixed amount. The tax
 * in a discount stayed in the tax paid on purchases.
 */
export const laterCosts: Migration = {
  id: 137,
  name: 'later_costs',
  up: (db) =>
    db.exec(`ALTER TABLE supplier_returns
ADD COLUMN adds_costs INTEGER NOT NULL DEFAULT 0; -- 1 where an amount is billed or credited later, maybe by a carrier
ALTER TABLE supplier_payments
ADD COLUMN discount_by_rate TEXT; -- JSON: the parts of the discount, with their tax, by tax rate`),
};

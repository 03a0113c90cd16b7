import type { Migration } from '../migrate.ts';

/** The tax in what a supplier waived stayed in the tax paid on purchases. */
export const discountRates: Migration = {
  id: 136,
  name: 'discount_rates',
  up: (db) =>
    db.exec(`ALTER TABLE supplier_payments
ADD COLUMN discount_by_rate TEXT; -- JSON: the parts of the discount, with their tax, by tax rate`),
};

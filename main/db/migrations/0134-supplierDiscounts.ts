import type { Migration } from '../migrate.ts';

/** What a supplier waived for early payment stayed owed. */
export const supplierDiscounts: Migration = {
  id: 134,
  name: 'supplier_discounts',
  up: (db) =>
    db.exec(`ALTER TABLE supplier_payments
ADD COLUMN discount INTEGER NOT NULL DEFAULT 0; -- the part of the amount that the supplier waived`),
};

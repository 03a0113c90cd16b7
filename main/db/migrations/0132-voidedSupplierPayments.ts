import type { Migration } from '../migrate.ts';

/** A payment that was typed wrongly, or for another supplier, could not be taken back. */
export const voidedSupplierPayments: Migration = {
  id: 132,
  name: 'voided_supplier_payments',
  up: (db) =>
    db.exec(`ALTER TABLE supplier_payments
ADD COLUMN voids_uuid TEXT; -- of the payment that this one takes back`),
};

import type { Migration } from '../migrate.ts';

/** Each delivery of an order has an invoice of its own, so a corrected price or a later bill says which one it is for. */
export const correctedDeliveries: Migration = {
  id: 145,
  name: 'corrected_deliveries',
  up: (db) =>
    db.exec(`ALTER TABLE supplier_return_items
ADD COLUMN goods_receipt_id INTEGER REFERENCES goods_receipts (id); -- none in earlier corrections: all that had arrived`),
};

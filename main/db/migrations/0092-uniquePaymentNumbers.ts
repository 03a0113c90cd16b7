import type { Migration } from '../migrate.ts';

/** Two computers that worked apart could give one number to two payments. The later one gets the end of its uuid. */
export const uniquePaymentNumbers: Migration = {
  id: 92,
  name: 'unique_payment_numbers',
  up(db) {
    db.exec(`
      UPDATE customer_payments AS later
      SET receipt_no = receipt_no || '-' || upper(substr(replace(uuid, '-', ''), -4))
      WHERE EXISTS (SELECT 1 FROM customer_payments WHERE receipt_no = later.receipt_no
        AND (created_at, uuid) < (later.created_at, later.uuid));
      DROP INDEX idx_customer_payments_receipt;
      CREATE UNIQUE INDEX idx_customer_payments_receipt ON customer_payments (receipt_no);
    `);
  },
};

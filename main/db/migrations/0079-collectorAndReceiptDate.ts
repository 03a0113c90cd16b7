import type { Migration } from '../migrate.ts';

/** Who collected issued stock, and the day on which goods arrived. */
export const collectorAndReceiptDate: Migration = {
  id: 79,
  name: 'collector_and_receipt_date',
  up: (db) => db.exec(SCHEMA),
};

const SCHEMA = `
ALTER TABLE stock_issues ADD COLUMN collected_by INTEGER;
ALTER TABLE stock_issues ADD COLUMN collector_name TEXT; -- as typed
ALTER TABLE goods_receipts ADD COLUMN received_on TEXT;

UPDATE goods_receipts SET received_on = SUBSTR(created_at, 1, 10);
`;

import type { Migration } from '../migrate.ts';

/** Lines of deposits are brought together one by one: a computer that voids one may not know that its work was cancelled. */
export const depositLines: Migration = {
  id: 96,
  name: 'deposit_lines',
  up: (db) =>
    db.exec(`
      ALTER TABLE deposit_receipt_lines ADD COLUMN state_rank INTEGER NOT NULL DEFAULT 0;
      ALTER TABLE deposit_receipt_lines ADD COLUMN uuid TEXT;
      -- Two computers that hold the same lines give them the same uuids.
      UPDATE deposit_receipt_lines AS line SET uuid = (SELECT uuid FROM deposit_receipts WHERE id = line.receipt_id) || ':' ||
        (SELECT COUNT(*) FROM deposit_receipt_lines WHERE receipt_id = line.receipt_id AND id < line.id);
      CREATE UNIQUE INDEX idx_deposit_receipt_lines_uuid ON deposit_receipt_lines (uuid);
    `),
};

import { identityUuid } from '../identities.ts';
import type { Migration } from '../migrate.ts';
import { now } from '../time.ts';
import { addMissingColumns } from './syncColumns.ts';

/** What makes a payment the same one in every copy of the database. */
const IDENTITY = {
  gift_card_transactions: ['id', 'card_id', 'type', 'amount', 'created_at'],
  customer_payments: ['id', 'customer_id', 'amount', 'created_at', 'receipt_no'],
  supplier_payments: ['id', 'supplier_id', 'purchase_order_id', 'amount', 'created_at'],
};

/** Payments on account, payments to suppliers and movements of gift cards travel as records of their own. */
export const paymentSync: Migration = {
  id: 85,
  name: 'payment_sync',
  up(db) {
    const moment = now();
    for (const [table, identity] of Object.entries(IDENTITY)) {
      addMissingColumns(db, table, {
        uuid: 'TEXT',
        updated_at: 'TEXT',
        deleted_at: 'TEXT',
        sync_status: `TEXT NOT NULL DEFAULT 'synced'`,
        server_version: 'INTEGER NOT NULL DEFAULT 0',
        device_id: 'TEXT',
        branch_id: 'INTEGER',
      });
      const name = db.prepare(
        `UPDATE ${table} SET uuid = ?, updated_at = COALESCE(updated_at, created_at, ?) WHERE id = ?`,
      );
      for (const row of db.prepare(`SELECT * FROM ${table} WHERE uuid IS NULL OR uuid = ''`).all()) {
        const uuid = identityUuid(
          table,
          identity.map((column) => row[column]),
        );
        name.run(uuid, moment, row.id);
      }
      db.exec(`CREATE UNIQUE INDEX idx_${table}_sync_uuid ON ${table} (uuid)`);
    }
  },
};

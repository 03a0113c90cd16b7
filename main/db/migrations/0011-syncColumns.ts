/*
 * Adds columns to two existing tables and then fills the dates of the rows already there.
 */
import type { Migration } from '../migrate.ts';

/** Shifts and stock movements get the sync columns that they lacked. */
export const syncColumns: Migration = {
  id: 11,
  name: 'sync_columns',
  up: (db) => db.exec(SCHEMA),
};

/**
 * The columns must exist before the updates fill them. A shift opened at 08:00 and closed at 17:00
 * gets 17:00 as updated_at, and one still open gets 08:00. Later inserts have to supply these
 * dates themselves, as the columns have no default.
 */
const SCHEMA = `
ALTER TABLE cash_shifts ADD COLUMN created_at TEXT;
ALTER TABLE cash_shifts ADD COLUMN updated_at TEXT;
ALTER TABLE cash_shifts ADD COLUMN deleted_at TEXT;
ALTER TABLE cash_shifts ADD COLUMN server_version INTEGER NOT NULL DEFAULT 0;
ALTER TABLE cash_shifts ADD COLUMN device_id TEXT;
ALTER TABLE stock_movements ADD COLUMN updated_at TEXT;
ALTER TABLE stock_movements ADD COLUMN deleted_at TEXT;
ALTER TABLE stock_movements ADD COLUMN server_version INTEGER NOT NULL DEFAULT 0;
ALTER TABLE stock_movements ADD COLUMN device_id TEXT;

UPDATE cash_shifts SET created_at = opened_at, updated_at = COALESCE(closed_at, opened_at);
UPDATE stock_movements SET updated_at = created_at;
`;

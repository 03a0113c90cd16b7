/*
 * Prepares settings, printers, tax rates and payment methods for sync. The schema creates the
 * shared settings table and adds the columns; up then translates each printer's category ids into
 * uuids and gives uuids to the tables listed in NATURAL_UUID_TABLES.
 */
import { categoryUuids, giveUuids, NATURAL_UUID_TABLES } from '../identities.ts';
import type { Migration } from '../migrate.ts';
import { SYNC, SYNC_COLUMNS } from './syncColumns.ts';

/** Settings, printers, tax rates and payment methods travel between devices. */
export const sharedSettingsAndPrinters: Migration = {
  id: 80,
  name: 'shared_settings_and_printers',
  up(db) {
    // Must run before the update of category_uuids is prepared, as it adds that column.
    db.exec(SCHEMA);
    const printers = db.prepare<{ id: number; category_ids: string | null }>(
      'SELECT id, category_ids FROM printer_profiles',
    );
    const name = db.prepare('UPDATE printer_profiles SET category_uuids = ? WHERE id = ?');
    for (const { id, category_ids } of printers.all()) name.run(categoryUuids(db, category_ids), id);
    for (const table of NATURAL_UUID_TABLES) giveUuids(db, table);
  },
};

/**
 * The unique index on section means that saving a section again has to update its row; a second
 * insert fails.
 */
const SCHEMA = `
-- One row for each section of the settings that all devices share.
CREATE TABLE business_settings (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  section TEXT NOT NULL,
  value TEXT NOT NULL,
  details_at TEXT,
  ${SYNC}
);
CREATE UNIQUE INDEX idx_business_settings_section ON business_settings (section);

${SYNC_COLUMNS('printer_profiles')}
ALTER TABLE printer_profiles ADD COLUMN category_uuids TEXT; -- JSON list beside category_ids, whose ids mean nothing elsewhere
ALTER TABLE printer_profiles ADD COLUMN details_at TEXT;
${SYNC_COLUMNS('tax_rates')}
ALTER TABLE tax_rates ADD COLUMN device_id TEXT;
${SYNC_COLUMNS('payment_methods')}
ALTER TABLE payment_methods ADD COLUMN device_id TEXT;
`;

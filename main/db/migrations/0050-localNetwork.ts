/*
 * Ties printers to a computer and creates the list of paired tills, with their sealed keys and
 * when they were last seen.
 */
import type { Migration } from '../migrate.ts';

/** Tills paired with a main till, and the computer that a printer is plugged into. */
export const localNetwork: Migration = {
  id: 50,
  name: 'local_network',
  up: (db) => db.exec(SCHEMA),
};

/**
 * device_id is not unique, so a till can have revoked rows beside a current one; look for the row
 * whose revoked_at is empty.
 */
const SCHEMA = `
ALTER TABLE printer_profiles ADD COLUMN device_id TEXT; -- empty for a network printer
ALTER TABLE printer_profiles ADD COLUMN device_name TEXT;

-- A till paired with this main till.
CREATE TABLE lan_devices (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  device_id TEXT NOT NULL,
  name TEXT NOT NULL,
  key_protected BLOB NOT NULL, -- the till's pairing key, sealed by the platform adapter
  app_version TEXT,
  paired_at TEXT NOT NULL,
  last_seen_at TEXT,
  last_ip TEXT,
  revoked_at TEXT -- empty while the pairing holds
);
CREATE INDEX idx_lan_devices_device ON lan_devices (device_id, revoked_at);
`;

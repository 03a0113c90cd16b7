/**
 * Holds the SQL for notifications, the sync outbox and its state, device names and the backup log;
 * these tables stand alone, with neither foreign keys nor the shared sync columns. A dedupe_key
 * can be stored once, though rows with NULL there may repeat. An idempotency_key is required and
 * unique, so queuing the same key twice fails. The status index ends in id, so that the rows of
 * one status, such as pending, can be read in sending order without a sort. AUTOINCREMENT protects
 * that order, because the id of a deleted row is not given out again.
 */
export const HOUSEKEEPING = `
CREATE TABLE notifications (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  kind TEXT NOT NULL,
  title TEXT NOT NULL,
  body TEXT,
  level TEXT NOT NULL DEFAULT 'info', -- info, success, warning, error
  entity TEXT,
  entity_id TEXT,
  dedupe_key TEXT UNIQUE,
  is_read INTEGER NOT NULL DEFAULT 0,
  created_at TEXT NOT NULL,
  user_ids TEXT -- people whom it names, as JSON
);

-- The outbox of the sync engine, sent in the order of the ids.
CREATE TABLE sync_queue (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  idempotency_key TEXT NOT NULL UNIQUE,
  entity TEXT NOT NULL,
  entity_uuid TEXT NOT NULL,
  operation TEXT NOT NULL, -- upsert, delete
  payload_json TEXT NOT NULL,
  status TEXT NOT NULL DEFAULT 'pending', -- pending, syncing, synced, failed, conflict
  attempts INTEGER NOT NULL DEFAULT 0,
  next_attempt_at TEXT, -- empty: at once
  last_error TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX idx_sync_queue_status ON sync_queue (status, id);
CREATE INDEX idx_sync_queue_entity ON sync_queue (entity, entity_uuid, status);

-- Key and value pairs of the sync engine on this device; written by upsert on the key.
CREATE TABLE sync_state (
  key TEXT NOT NULL PRIMARY KEY,
  value TEXT
);

-- Names of the business's computers, read for the takings by till. Nothing needs to write it: without a row
-- a device shows its id.
CREATE TABLE devices (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  device_id TEXT NOT NULL UNIQUE,
  name TEXT
);

-- Every attempt to copy the database on this computer.
CREATE TABLE backups_log (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  path TEXT NOT NULL,
  size_bytes INTEGER NOT NULL DEFAULT 0, -- 0 for a failed attempt
  kind TEXT NOT NULL,
  status TEXT NOT NULL, -- ok, failed
  message TEXT,
  created_at TEXT NOT NULL,
  device_id TEXT -- the computer that made it; none for early copies, which are this one's
);
`;

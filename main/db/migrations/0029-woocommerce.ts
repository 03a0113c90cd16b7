/*
 * Adds the tables that keep local records in step with an online store, then the permissions to
 * see, run and manage that link. A connection is the centre: pairs of records, queued jobs,
 * events, webhook receipts and conflicts all carry its id. Links remember what both sides last
 * held, jobs hold work to do with its retry state, and conflicts wait for a person's decision.
 */
import type { Migration } from '../migrate.ts';
import { addPermissions, grantToRole } from './permissions.ts';

/** The link to an online store. */
export const woocommerce: Migration = {
  id: 29,
  name: 'woocommerce',
  up(db) {
    // The tables, the permissions and the role grants belong to one migration, so an installation
    // that has the tables also has the rights to use them.
    db.exec(SCHEMA);
    addPermissions(db, 'Online store', {
      'ecommerce.view': 'See the online store sync, its log and its problems',
      'ecommerce.sync': 'Run a sync, retry failed items and settle conflicts',
      'ecommerce.manage': 'Connect websites, change their keys, mapping and schedules',
    });
    // Administrators get all three permissions.
    grantToRole(db, 'administrator', 'ecommerce.view', 'ecommerce.sync', 'ecommerce.manage');
    // Managers can look and sync but do not get 'ecommerce.manage' here, so connecting websites
    // and changing keys is not granted to them by this migration.
    grantToRole(db, 'manager', 'ecommerce.view', 'ecommerce.sync');
  },
};

/**
 * The two unique rules on woo_links make pairs one to one within a connection and entity: if local
 * 7 is paired with remote 40, neither 7 with 41 nor 8 with 40 is accepted, though another entity
 * may use the same numbers. The dedupe index allows one queued job per key. Once that job leaves
 * 'queued' the key is free again, so putting an old job back in the queue fails if a newer one
 * with its key is waiting. Jobs with a NULL key are not limited. Receipts are unique per
 * connection and delivery_id.
 */
const SCHEMA = `
CREATE TABLE woo_connections (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE, -- the connection's identity; also the last part of its webhook path
  name TEXT NOT NULL,
  store_url TEXT NOT NULL,
  key_cipher BLOB, -- the REST API consumer key, sealed by the platform adapter
  secret_cipher BLOB, -- the consumer secret, sealed
  webhook_secret_cipher BLOB, -- the secret that signs the store's webhooks, sealed
  options_json TEXT NOT NULL,
  webhook_ids_json TEXT NOT NULL DEFAULT '[]',
  cursors_json TEXT NOT NULL DEFAULT '{}',
  acting_user_id INTEGER REFERENCES users(id),
  branch_id INTEGER,
  device_id TEXT, -- the till that runs the link; empty for any
  is_active INTEGER NOT NULL DEFAULT 1,
  last_incremental_at TEXT,
  last_full_at TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  deleted_at TEXT
);

-- A local record paired with a store record.
CREATE TABLE woo_links (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  connection_id INTEGER NOT NULL REFERENCES woo_connections(id),
  entity TEXT NOT NULL,
  local_id INTEGER NOT NULL,
  remote_id INTEGER NOT NULL,
  remote_parent_id INTEGER, -- the store's id of the parent (a variation's product)
  local_hash TEXT,
  remote_hash TEXT,
  agreed_json TEXT, -- the values both sides last agreed on, per field
  remote_modified_at TEXT,
  pushed_stock REAL,
  stock_hash TEXT, -- the count last sent, and what the store made of it
  counted_at TEXT, -- when the store's count became the till's opening stock, by the store's clock
  synced_at TEXT NOT NULL,
  UNIQUE (connection_id, entity, remote_id),
  UNIQUE (connection_id, entity, local_id)
);

-- Queued work of a connection.
CREATE TABLE woo_jobs (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  connection_id INTEGER NOT NULL REFERENCES woo_connections(id),
  kind TEXT NOT NULL,
  entity TEXT,
  local_id INTEGER,
  remote_id INTEGER,
  payload_json TEXT,
  dedupe_key TEXT,
  status TEXT NOT NULL DEFAULT 'queued',
  attempts INTEGER NOT NULL DEFAULT 0,
  next_attempt_at TEXT NOT NULL,
  last_error TEXT,
  created_at TEXT NOT NULL,
  started_at TEXT,
  finished_at TEXT
);
CREATE INDEX idx_woo_jobs_due ON woo_jobs (connection_id, status, next_attempt_at);
CREATE UNIQUE INDEX idx_woo_jobs_dedupe ON woo_jobs (connection_id, dedupe_key) WHERE status = 'queued' AND dedupe_key IS NOT NULL;

CREATE TABLE woo_events (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  connection_id INTEGER NOT NULL,
  level TEXT NOT NULL,
  event TEXT NOT NULL,
  entity TEXT,
  local_id INTEGER,
  remote_id INTEGER,
  message TEXT NOT NULL,
  duration_ms INTEGER,
  details_json TEXT,
  created_at TEXT NOT NULL
);
CREATE INDEX idx_woo_events_conn ON woo_events (connection_id, id DESC);
CREATE INDEX idx_woo_events_when ON woo_events (connection_id, created_at);

-- Webhook deliveries already taken in, so a repeated delivery is known.
CREATE TABLE woo_webhook_receipts (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  connection_id INTEGER NOT NULL,
  delivery_id TEXT NOT NULL,
  topic TEXT NOT NULL,
  resource_id INTEGER,
  received_at TEXT NOT NULL,
  UNIQUE (connection_id, delivery_id)
);

-- A clash of values that a person must settle.
CREATE TABLE woo_conflicts (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  connection_id INTEGER NOT NULL,
  entity TEXT NOT NULL,
  local_id INTEGER,
  remote_id INTEGER,
  label TEXT NOT NULL, -- what the record is called
  fields_json TEXT NOT NULL,
  remote_json TEXT,
  status TEXT NOT NULL DEFAULT 'open',
  resolution TEXT,
  resolved_by INTEGER,
  created_at TEXT NOT NULL,
  resolved_at TEXT
);
CREATE INDEX idx_woo_conflicts_open ON woo_conflicts (connection_id, status);
`;

/*
 * Creates one table for the devices that receive pushes and one for each person's preferences,
 * both tied to users.
 */
import type { Migration } from '../migrate.ts';

/** Phones and browsers that take pushes, and what each person wants to hear. */
export const push: Migration = {
  id: 54,
  name: 'push',
  up: (db) => db.exec(SCHEMA),
};

/**
 * The pair of kind and token is unique, so registering the same device again has to update its
 * row. A user can have many devices but at most one preferences row.
 */
const SCHEMA = `
-- A phone or a browser registered for pushes.
CREATE TABLE push_devices (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL REFERENCES users(id),
  kind TEXT NOT NULL CHECK (kind IN ('webpush', 'fcm', 'apns')),
  token TEXT NOT NULL,
  keys_json TEXT,
  platform TEXT NOT NULL DEFAULT '',
  label TEXT NOT NULL DEFAULT '',
  is_enabled INTEGER NOT NULL DEFAULT 1,
  last_seen_at TEXT NOT NULL,
  last_error TEXT,
  created_at TEXT NOT NULL
);
CREATE UNIQUE INDEX idx_push_devices_token ON push_devices (kind, token);
CREATE INDEX idx_push_devices_user ON push_devices (user_id, is_enabled);

CREATE TABLE push_preferences (
  user_id INTEGER PRIMARY KEY REFERENCES users(id),
  muted_json TEXT NOT NULL DEFAULT '[]',
  quiet_start TEXT,
  quiet_end TEXT,
  updated_at TEXT NOT NULL
);
`;

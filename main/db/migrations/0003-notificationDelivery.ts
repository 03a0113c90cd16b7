/*
 * Creates the queue of outgoing messages, the timetable of reports, the settings of each channel
 * and a small key and value store. A message carries its text, attachment and retry state in its
 * own row, so it can be tried again without building it anew.
 */
import type { Migration } from '../migrate.ts';

/** Outgoing messages, scheduled reports and the channels that they leave by. */
export const notificationDelivery: Migration = {
  id: 3,
  name: 'notification_delivery',
  up: (db) => db.exec(SCHEMA),
};

/**
 * dedupe_key is unique over the whole outbox, whatever the status: a key that was used for a sent
 * message is refused until that row is gone. A NULL next_attempt_at never matches a test such as
 * next_attempt_at <= now, so a query for due messages has to allow for it. The text keys say NOT
 * NULL because SQLite otherwise accepts NULL in a primary key that isn't an integer.
 */
const SCHEMA = `
CREATE TABLE notification_outbox (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  channel TEXT NOT NULL,
  recipient TEXT NOT NULL,
  subject TEXT,
  body TEXT NOT NULL,
  attachment_name TEXT,
  attachment_mime TEXT,
  attachment_body TEXT,
  dedupe_key TEXT NOT NULL UNIQUE,
  status TEXT NOT NULL DEFAULT 'queued',
  attempts INTEGER NOT NULL DEFAULT 0,
  next_attempt_at TEXT,
  last_error TEXT,
  source TEXT,
  source_id TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  sent_at TEXT,
  customer_id INTEGER
);

CREATE TABLE report_schedules (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL,
  report_key TEXT NOT NULL,
  params_json TEXT NOT NULL DEFAULT '{}',
  frequency TEXT NOT NULL DEFAULT 'daily',
  day_of_week INTEGER,
  day_of_month INTEGER,
  time_of_day TEXT NOT NULL DEFAULT '07:00',
  email_recipients TEXT NOT NULL DEFAULT '[]',
  whatsapp_numbers TEXT NOT NULL DEFAULT '[]',
  is_active INTEGER NOT NULL DEFAULT 1,
  last_run_at TEXT,
  next_run_at TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);

CREATE TABLE notification_transports (
  channel TEXT NOT NULL PRIMARY KEY,
  is_enabled INTEGER NOT NULL DEFAULT 0,
  config_json TEXT NOT NULL DEFAULT '{}',
  secret_cipher BLOB,
  updated_at TEXT NOT NULL
);

CREATE TABLE notification_state (
  key TEXT NOT NULL PRIMARY KEY,
  value TEXT NOT NULL,
  updated_at TEXT NOT NULL
);

CREATE INDEX idx_outbox_due ON notification_outbox (status, next_attempt_at);
CREATE INDEX idx_outbox_created ON notification_outbox (created_at);
CREATE INDEX idx_report_schedules_due ON report_schedules (is_active, next_run_at);
`;

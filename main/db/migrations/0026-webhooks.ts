/*
 * Stores webhook subscriptions and a queue of deliveries for them, where each delivery row carries
 * its own payload, retry count and next attempt time.
 */
import type { Migration } from '../migrate.ts';

/** Outgoing webhooks. */
export const webhooks: Migration = {
  id: 26,
  name: 'webhooks',
  up: (db) => db.exec(SCHEMA),
};

/**
 * next_attempt_at has no default, so an insert must supply it even for a first try. The due index
 * finds rows of one status by time, the hook index one webhook's newest deliveries first.
 * Deliveries do not cascade, so with foreign keys enforced a webhook that has any cannot be
 * deleted; deleted_at can mark it instead.
 */
const SCHEMA = `
CREATE TABLE webhooks (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  url TEXT NOT NULL,
  events TEXT NOT NULL,
  secret TEXT NOT NULL,
  is_active INTEGER NOT NULL DEFAULT 1,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  deleted_at TEXT
);

CREATE TABLE webhook_deliveries (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  webhook_id INTEGER NOT NULL REFERENCES webhooks(id),
  event TEXT NOT NULL,
  payload TEXT NOT NULL,
  status TEXT NOT NULL DEFAULT 'queued',
  attempts INTEGER NOT NULL DEFAULT 0,
  next_attempt_at TEXT NOT NULL,
  response_status INTEGER,
  last_error TEXT,
  created_at TEXT NOT NULL,
  sent_at TEXT
);

CREATE INDEX idx_webhook_deliveries_due ON webhook_deliveries (status, next_attempt_at);
CREATE INDEX idx_webhook_deliveries_hook ON webhook_deliveries (webhook_id, id DESC);
`;

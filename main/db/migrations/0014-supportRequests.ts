/*
 * Creates the table of support requests, which keeps a request and its resolution in one row.
 */
import type { Migration } from '../migrate.ts';
import { SYNC } from './syncColumns.ts';

/** Requests for help. */
export const supportRequests: Migration = {
  id: 14,
  name: 'support_requests',
  up: (db) => db.exec(SCHEMA),
};

/**
 * AUTOINCREMENT never hands out a used id again, so the index on status and id DESC lists the
 * latest requests of a status first without sorting.
 */
const SCHEMA = `
CREATE TABLE support_requests (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  reference TEXT NOT NULL UNIQUE,
  area TEXT NOT NULL DEFAULT 'general',
  subject TEXT NOT NULL,
  body TEXT NOT NULL,
  contact TEXT,
  status TEXT NOT NULL DEFAULT 'open',
  context_json TEXT,
  user_id INTEGER,
  resolved_at TEXT,
  resolution TEXT,
  ${SYNC}
);

CREATE INDEX idx_support_status ON support_requests (status, id DESC);
`;

/*
 * Creates a table whose primary key refuses a second row for the same request, with an index on
 * created_at that helps to find rows by age.
 */
import type { Migration } from '../migrate.ts';

/** A request that may run only once keeps its first answer. */
export const requestKeys: Migration = {
  id: 82,
  name: 'request_keys',
  up: (db) => db.exec(SCHEMA),
};

const SCHEMA = `
CREATE TABLE IF NOT EXISTS request_keys (
  key TEXT NOT NULL PRIMARY KEY, -- the channel, the request key and a digest of the payload, joined by ":"
  channel TEXT NOT NULL,
  result_json TEXT, -- the first answer as JSON; empty when the answer was empty or too long to keep
  created_at TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS idx_request_keys_created ON request_keys (created_at);
`;

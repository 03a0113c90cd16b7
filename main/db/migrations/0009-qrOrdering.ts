/*
 * Stores guests' orders apart from the restaurant's own, to which an order is linked once it has
 * one, and gives tables a token.
 */
import type { Migration } from '../migrate.ts';

/** Guests' orders from the codes on the tables. */
export const qrOrdering: Migration = {
  id: 9,
  name: 'qr_ordering',
  up: (db) => db.exec(SCHEMA),
};

/**
 * remote_id is unique, so fetching an order twice can't store it twice. The token's uniqueness
 * comes from an index because SQLite can't add a UNIQUE column to an existing table.
 */
const SCHEMA = `
CREATE TABLE qr_orders (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  remote_id TEXT NOT NULL UNIQUE,
  table_id INTEGER REFERENCES restaurant_tables(id),
  table_name TEXT,
  customer_name TEXT,
  phone TEXT,
  note TEXT,
  items_json TEXT NOT NULL,
  total INTEGER NOT NULL DEFAULT 0,
  status TEXT NOT NULL DEFAULT 'new',
  decided_by INTEGER REFERENCES users(id),
  decided_at TEXT,
  reject_reason TEXT,
  restaurant_order_id INTEGER REFERENCES restaurant_orders(id),
  placed_at TEXT NOT NULL,
  created_at TEXT NOT NULL
);

ALTER TABLE restaurant_tables ADD COLUMN qr_token TEXT;

CREATE UNIQUE INDEX idx_tables_qr_token ON restaurant_tables (qr_token) WHERE qr_token IS NOT NULL;
CREATE INDEX idx_qr_orders_status ON qr_orders (status, id);
`;

/*
 * Adds a table of batches and a batch_no column on gift_cards that ties a card to its batch.
 */
import type { Migration } from '../migrate.ts';

/** Gift cards and vouchers issued many at a time. */
export const giftCardBatches: Migration = {
  id: 53,
  name: 'gift_card_batches',
  up: (db) => db.exec(SCHEMA),
};

/**
 * The link is by number without a foreign key. Cards that existed before get a NULL batch_no, so
 * they belong to no batch.
 */
const SCHEMA = `
-- One batch of gift cards or vouchers issued together.
CREATE TABLE gift_card_batches (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  batch_no TEXT NOT NULL UNIQUE,
  kind TEXT NOT NULL,
  amount INTEGER NOT NULL,
  count INTEGER NOT NULL,
  mode TEXT NOT NULL, -- how the cards were given out; customers: one card per chosen customer
  audience TEXT,
  customer_group_id INTEGER,
  expires_at TEXT,
  note TEXT,
  prefix TEXT,
  notify_channel TEXT,
  notified INTEGER NOT NULL DEFAULT 0,
  user_id INTEGER,
  created_at TEXT NOT NULL
);

ALTER TABLE gift_cards ADD COLUMN batch_no TEXT;
CREATE INDEX idx_gift_cards_batch ON gift_cards (batch_no);
`;

/*
 * Creates the cards with their present balance, and a ledger of transactions that record the
 * balance after each one.
 */
import type { Migration } from '../migrate.ts';
import { SYNC } from './syncColumns.ts';

/** Gift cards and vouchers. */
export const giftCards: Migration = {
  id: 15,
  name: 'gift_cards',
  up: (db) => db.exec(SCHEMA),
};

/**
 * Nothing in the schema ties a card's balance to its ledger, so both have to be written together,
 * in one transaction. The ledger's index on card and id reads a card's history in the order it was
 * entered. Deleting a card deletes that history too.
 */
const SCHEMA = `
CREATE TABLE gift_cards (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  code TEXT NOT NULL UNIQUE,
  kind TEXT NOT NULL DEFAULT 'gift',
  initial_balance INTEGER NOT NULL DEFAULT 0,
  balance INTEGER NOT NULL DEFAULT 0,
  status TEXT NOT NULL DEFAULT 'active',
  customer_id INTEGER REFERENCES customers(id),
  expires_at TEXT,
  note TEXT,
  issued_by INTEGER,
  issued_sale_id INTEGER REFERENCES sales(id),
  last_used_at TEXT,
  ${SYNC}
);

CREATE TABLE gift_card_transactions (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  card_id INTEGER NOT NULL REFERENCES gift_cards(id) ON DELETE CASCADE,
  type TEXT NOT NULL,
  amount INTEGER NOT NULL,
  balance_after INTEGER NOT NULL,
  sale_id INTEGER REFERENCES sales(id),
  reference TEXT,
  note TEXT,
  user_id INTEGER,
  created_at TEXT NOT NULL
);

CREATE INDEX idx_gift_cards_status ON gift_cards (status, id DESC);
CREATE INDEX idx_gift_card_txn_card ON gift_card_transactions (card_id, id);
`;

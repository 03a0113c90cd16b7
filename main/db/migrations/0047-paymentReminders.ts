/*
 * Creates the record of reminders and statements, each with its customer, channel, recipient and
 * the balance at the time.
 */
import type { Migration } from '../migrate.ts';

/** Every payment reminder and statement that was sent. */
export const paymentReminders: Migration = {
  id: 47,
  name: 'payment_reminders',
  up: (db) => db.exec(SCHEMA),
};

/**
 * dedupe_key is unique over the whole table, so a second insert with the same key fails and the
 * same reminder cannot be recorded twice.
 */
const SCHEMA = `
-- One reminder or statement sent, or queued, to a customer.
CREATE TABLE payment_reminders (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  customer_id INTEGER NOT NULL REFERENCES customers(id),
  sale_id INTEGER REFERENCES sales(id), -- the sale it is about, if one
  kind TEXT NOT NULL,
  rule TEXT,
  channel TEXT NOT NULL,
  recipient TEXT NOT NULL,
  balance INTEGER NOT NULL DEFAULT 0, -- what the customer owed then
  dedupe_key TEXT NOT NULL UNIQUE,
  outbox_id INTEGER,
  user_id INTEGER, -- who sent it; empty for the automatic cycle
  created_at TEXT NOT NULL
);
CREATE INDEX idx_payment_reminders_customer ON payment_reminders (customer_id, created_at);
`;

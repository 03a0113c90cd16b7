/*
 * Creates bank accounts and a single cheques table that serves both directions, told apart by the
 * direction column. A cheque can point to a bank account, a customer or supplier, and the journal
 * entries made for it.
 */
import type { Migration } from '../migrate.ts';
import { SYNC } from './syncColumns.ts';

/** Bank accounts, and cheques received and issued. */
export const cheques: Migration = {
  id: 58,
  name: 'cheques',
  up: (db) => db.exec(SCHEMA),
};

/**
 * The cheque number is not unique, so two cheques may carry the same one. Only party_name is
 * required of the party, as customer_id and supplier_id may both be empty. A reversal has its own
 * column beside journal_entry_id, so the original entry stays on record. The payment_id has no
 * foreign key because it can mean either of two kinds of payment.
 */
const SCHEMA = `
CREATE TABLE bank_accounts (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL,
  bank_name TEXT,
  account_last4 TEXT, -- the last four digits of the account number only, never the whole number
  ledger_code TEXT NOT NULL DEFAULT '1010',
  is_active INTEGER NOT NULL DEFAULT 1,
  ${SYNC}
);

CREATE TABLE cheques (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  cheque_no TEXT NOT NULL,
  direction TEXT NOT NULL, -- received or issued
  bank_account_id INTEGER REFERENCES bank_accounts(id),
  drawer_bank TEXT,
  party_name TEXT NOT NULL,
  customer_id INTEGER REFERENCES customers(id),
  supplier_id INTEGER REFERENCES suppliers(id),
  purpose TEXT NOT NULL DEFAULT 'account', -- account settles the party's account, other posts to counter_account
  counter_account TEXT,
  amount INTEGER NOT NULL,
  cheque_date TEXT NOT NULL,
  due_date TEXT NOT NULL,
  status TEXT NOT NULL DEFAULT 'pending', -- pending, deposited, cleared, bounced, cancelled
  memo TEXT,
  deposited_at TEXT,
  cleared_at TEXT,
  bounced_at TEXT,
  bounce_reason TEXT,
  cancelled_at TEXT,
  cancel_reason TEXT,
  recorded_by INTEGER,
  approved_by INTEGER,
  payment_id INTEGER, -- the customer or supplier payment it became, when it settled an account
  journal_entry_id INTEGER REFERENCES journal_entries(id),
  reversal_entry_id INTEGER REFERENCES journal_entries(id),
  ${SYNC}
);
CREATE INDEX idx_cheques_status ON cheques (status, due_date);
CREATE INDEX idx_cheques_direction ON cheques (direction, status);
CREATE INDEX idx_cheques_customer ON cheques (customer_id);
CREATE INDEX idx_cheques_supplier ON cheques (supplier_id);
`;

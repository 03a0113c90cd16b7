/*
 * Holds the SQL for the accounts, the journal and the expenses. A journal entry is the head, and
 * its lines carry debits and credits against accounts. Deleting an entry takes its lines along,
 * whereas an account that has lines can't be deleted while foreign keys are enforced. Expenses
 * take the SYNC columns, which the journal does without.
 */
import { SYNC } from '../syncColumns.ts';

/**
 * Balance is a rule for the code that writes an entry, since the tables don't compare the sums: a
 * debit of 500 needs credits of 500 in all, say 300 and 200. posted_as keeps what was asked for
 * even where the mapping chose another account, so account_id can't be worked out from it alone.
 */
export const LEDGER = `
-- The chart of accounts.
CREATE TABLE accounts (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  code TEXT NOT NULL UNIQUE,
  name TEXT NOT NULL,
  type TEXT NOT NULL, -- asset, liability, equity, income, expense
  is_system INTEGER NOT NULL DEFAULT 0
);

CREATE TABLE journal_entries (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  entry_no TEXT NOT NULL UNIQUE,
  entry_date TEXT NOT NULL,
  memo TEXT,
  reference_type TEXT,
  reference_id INTEGER,
  user_id INTEGER, -- empty without a signed-in person
  created_at TEXT NOT NULL
);
CREATE INDEX idx_journal_reference ON journal_entries (reference_type, reference_id);
CREATE INDEX idx_journal_date ON journal_entries (entry_date);

CREATE TABLE journal_lines (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  entry_id INTEGER NOT NULL REFERENCES journal_entries(id) ON DELETE CASCADE,
  account_id INTEGER NOT NULL REFERENCES accounts(id),
  posted_as TEXT, -- the posting role or code that was asked for, before the account mapping
  debit INTEGER NOT NULL DEFAULT 0,
  credit INTEGER NOT NULL DEFAULT 0
);
CREATE INDEX idx_journal_lines_account ON journal_lines (account_id);

CREATE TABLE expense_categories (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL UNIQUE,
  is_active INTEGER NOT NULL DEFAULT 1 -- 0: archived
);

CREATE TABLE expenses (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  reference_no TEXT NOT NULL UNIQUE,
  category_id INTEGER REFERENCES expense_categories(id), -- of the largest line, when it has lines
  amount INTEGER NOT NULL,
  expense_date TEXT NOT NULL,
  description TEXT,
  payment_method_id INTEGER REFERENCES payment_methods(id),
  attachment_path TEXT,
  user_id INTEGER,
  shift_id INTEGER REFERENCES cash_shifts(id),
  details_at TEXT,
  ${SYNC}
);
CREATE INDEX idx_expenses_date ON expenses (expense_date);
`;

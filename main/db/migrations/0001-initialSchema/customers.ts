/*
 * Holds the SQL for customers, the log of their points and their payments. The customer row keeps
 * the running balance and points, while the other two tables hold dated rows that point back to
 * it, so code that adds such a row has to keep the running figures in step.
 */
import { SYNC } from '../syncColumns.ts';

/**
 * Neither child table cascades, so a customer with points or payments can't be deleted while
 * foreign keys are enforced. reference_id has no foreign key because reference_type decides what
 * it means, and the index takes both since an id alone is ambiguous. Many customers may have a
 * NULL code, but a given code occurs once.
 */
export const CUSTOMERS = `
CREATE TABLE customers (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  code TEXT UNIQUE, -- customer number; WALKIN for the walk-in customer
  name TEXT NOT NULL,
  phone TEXT,
  email TEXT,
  address TEXT,
  birthday TEXT,
  notes TEXT,
  credit_limit INTEGER NOT NULL DEFAULT 0, -- 0: no limit
  account_balance INTEGER NOT NULL DEFAULT 0, -- what they owe; below 0, what the shop owes
  loyalty_points INTEGER NOT NULL DEFAULT 0,
  lifetime_points INTEGER NOT NULL DEFAULT 0,
  tier TEXT NOT NULL DEFAULT 'standard', -- standard, silver, gold, platinum, or as given
  is_walk_in INTEGER NOT NULL DEFAULT 0,
  is_active INTEGER NOT NULL DEFAULT 1,
  ${SYNC}
);
CREATE INDEX idx_customers_phone ON customers (phone);

-- Every change of points.
CREATE TABLE loyalty_transactions (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  customer_id INTEGER NOT NULL REFERENCES customers(id),
  kind TEXT NOT NULL, -- earn, redeem, adjust
  points INTEGER NOT NULL, -- signed
  reference_type TEXT, -- sale, sale_void
  reference_id INTEGER,
  note TEXT,
  created_at TEXT NOT NULL
);
CREATE INDEX idx_loyalty_customer ON loyalty_transactions (customer_id);
CREATE INDEX idx_loyalty_reference ON loyalty_transactions (reference_type, reference_id);

CREATE TABLE customer_payments (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  customer_id INTEGER NOT NULL REFERENCES customers(id),
  amount INTEGER NOT NULL,
  payment_method_id INTEGER REFERENCES payment_methods(id),
  reference TEXT,
  note TEXT,
  user_id INTEGER,
  shift_id INTEGER REFERENCES cash_shifts(id),
  created_at TEXT NOT NULL
);
`;

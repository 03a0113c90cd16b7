/*
 * Adds the columns for credit sales, customer terms and receipts, and a table that splits a
 * payment over several sales. The script then brings old rows into line: returns get a payout,
 * open sales a due date, and voided sales lose their balance.
 */
import type { Migration } from '../migrate.ts';

/** Due dates, payment terms, and payments on account set against sales. */
export const receivables: Migration = {
  id: 46,
  name: 'receivables',
  up: (db) => db.exec(SCHEMA),
};

/**
 * Old returns count as fully paid out. A sale still owing 500 falls due 30 days after its sale
 * date, while a voided one owing 500 gets no due date and its balance becomes 0. Sales with
 * nothing owing keep an empty due_date.
 */
const SCHEMA = `
ALTER TABLE sales ADD COLUMN due_date TEXT;
ALTER TABLE sales ADD COLUMN credit_used INTEGER NOT NULL DEFAULT 0; -- paid with credit on the customer's account
ALTER TABLE customers ADD COLUMN payment_terms_days INTEGER; -- empty: as the business has it
ALTER TABLE customers ADD COLUMN reminders_opt_out INTEGER NOT NULL DEFAULT 0;
ALTER TABLE customer_payments ADD COLUMN receipt_no TEXT;
ALTER TABLE customer_payments ADD COLUMN branch_id INTEGER;
ALTER TABLE customer_payments ADD COLUMN sale_id INTEGER REFERENCES sales(id);
ALTER TABLE sale_returns ADD COLUMN payout INTEGER; -- money actually paid back
CREATE INDEX idx_sales_owing ON sales (customer_id, balance_due);
CREATE INDEX idx_customer_payments_customer ON customer_payments (customer_id, created_at);
CREATE INDEX idx_customer_payments_created ON customer_payments (created_at);
CREATE INDEX idx_customer_payments_receipt ON customer_payments (receipt_no);

-- The part of a payment on account set against one sale.
CREATE TABLE customer_payment_allocations (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  customer_payment_id INTEGER NOT NULL REFERENCES customer_payments(id) ON DELETE CASCADE,
  sale_id INTEGER NOT NULL REFERENCES sales(id),
  amount INTEGER NOT NULL,
  created_at TEXT NOT NULL
);
CREATE INDEX idx_payment_allocations_payment ON customer_payment_allocations (customer_payment_id);
CREATE INDEX idx_payment_allocations_sale ON customer_payment_allocations (sale_id);

UPDATE sale_returns SET payout = refund_total;
UPDATE sales SET due_date = DATE(sale_date, '+30 days') WHERE balance_due > 0 AND status <> 'voided';
UPDATE sales SET balance_due = 0 WHERE balance_due > 0 AND status = 'voided';
`;

/*
 * Creates invoices and their lines, with the SYNC columns on the invoice only. An invoice starts
 * as a draft and may later point to the sale that came of it. Its lines hold their own name,
 * price, discount and tax, so they can be read without the product's present details.
 */
import type { Migration } from '../migrate.ts';
import { SYNC } from './syncColumns.ts';

/** Quotations and pro-forma invoices. */
export const invoices: Migration = {
  id: 6,
  name: 'invoices',
  up: (db) => db.exec(SCHEMA),
};

/**
 * The unique index on sale_id lets a sale belong to one invoice at most, while invoices without a
 * sale stay out of the index and may be many. Totals are stored on both levels and the database
 * doesn't keep them in step, so a change to a line needs its invoice's totals written too.
 */
const SCHEMA = `
CREATE TABLE invoices (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  invoice_no TEXT NOT NULL UNIQUE,
  status TEXT NOT NULL DEFAULT 'draft',
  customer_id INTEGER NOT NULL REFERENCES customers(id),
  user_id INTEGER NOT NULL,
  issue_date TEXT NOT NULL,
  valid_until TEXT NOT NULL,
  subtotal INTEGER NOT NULL DEFAULT 0,
  discount_total INTEGER NOT NULL DEFAULT 0,
  tax_total INTEGER NOT NULL DEFAULT 0,
  total INTEGER NOT NULL DEFAULT 0,
  order_discount_amount INTEGER NOT NULL DEFAULT 0,
  order_discount_percent REAL NOT NULL DEFAULT 0,
  note TEXT,
  sent_at TEXT,
  sale_id INTEGER REFERENCES sales(id),
  fulfilled_at TEXT,
  cancelled_at TEXT,
  cancel_reason TEXT,
  cancelled_by INTEGER,
  ${SYNC}
);

CREATE TABLE invoice_items (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  invoice_id INTEGER NOT NULL REFERENCES invoices(id) ON DELETE CASCADE,
  product_id INTEGER NOT NULL REFERENCES products(id),
  variant_id INTEGER,
  name TEXT NOT NULL,
  sku TEXT,
  quantity REAL NOT NULL,
  unit_price INTEGER NOT NULL,
  discount_amount INTEGER NOT NULL DEFAULT 0,
  discount_percent REAL NOT NULL DEFAULT 0,
  tax_rate REAL NOT NULL DEFAULT 0,
  tax_inclusive INTEGER NOT NULL DEFAULT 0,
  tax_amount INTEGER NOT NULL DEFAULT 0,
  line_total INTEGER NOT NULL DEFAULT 0,
  note TEXT,
  sort_order INTEGER NOT NULL DEFAULT 0
);

CREATE INDEX idx_invoices_status ON invoices (status);
CREATE INDEX idx_invoices_customer ON invoices (customer_id);
CREATE INDEX idx_invoices_valid_until ON invoices (valid_until);
CREATE UNIQUE INDEX idx_invoices_sale ON invoices (sale_id) WHERE sale_id IS NOT NULL;
CREATE INDEX idx_invoice_items_invoice ON invoice_items (invoice_id);
`;

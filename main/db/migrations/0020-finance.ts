/*
 * Creates the tables for reconciliation, budgets and assets, and extends the journal, goods
 * receipts and supplier payments. Receipts already stored get their total from the journal,
 * through a query that is exported for use elsewhere. That query names goods_receipts.id from the
 * statement around it, so it works only where that table is in use under its own name.
 */
import type { Migration } from '../migrate.ts';
import { SYNC } from './syncColumns.ts';

/** Bank reconciliation, budgets, and fixed assets with their depreciation. */
export const finance: Migration = {
  id: 20,
  name: 'finance',
  up: (db) => db.exec(SCHEMA),
};

/** What a goods receipt has posted: goods, freight and tax. */
export const RECEIPT_POSTED = `(SELECT TOTAL(l.credit) FROM journal_entries e JOIN journal_lines l ON l.entry_id = e.id
  WHERE e.reference_type = 'goods_receipt' AND e.reference_id = goods_receipts.id)`;

/**
 * RECEIPT_POSTED must be declared above, because this string is put together while the module
 * loads. Its TOTAL gives 0 for a receipt without postings, where SUM would give NULL and break the
 * NOT NULL on total. Credits of 1200 and 300 make 1500. Depreciation is unique by asset and month,
 * so a month can't be charged twice.
 */
const SCHEMA = `
CREATE TABLE bank_reconciliations (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  account_code TEXT NOT NULL,
  statement_date TEXT NOT NULL,
  statement_balance INTEGER NOT NULL,
  lines INTEGER NOT NULL DEFAULT 0,
  user_id INTEGER,
  created_at TEXT NOT NULL
);

CREATE TABLE expense_budgets (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  category_id INTEGER NOT NULL REFERENCES expense_categories(id),
  month TEXT NOT NULL,
  amount INTEGER NOT NULL,
  UNIQUE (category_id, month)
);

CREATE TABLE fixed_assets (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL,
  cost INTEGER NOT NULL,
  salvage INTEGER NOT NULL DEFAULT 0,
  purchase_date TEXT NOT NULL,
  life_months INTEGER NOT NULL,
  status TEXT NOT NULL DEFAULT 'active',
  disposed_at TEXT,
  note TEXT,
  on_account INTEGER NOT NULL DEFAULT 0, -- what its supplier was owed for it
  ${SYNC}
);

CREATE TABLE asset_depreciation (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  asset_id INTEGER NOT NULL REFERENCES fixed_assets(id) ON DELETE CASCADE,
  month TEXT NOT NULL,
  amount INTEGER NOT NULL,
  UNIQUE (asset_id, month)
);

ALTER TABLE journal_lines ADD COLUMN reconciled_at TEXT;
ALTER TABLE journal_lines ADD COLUMN reconciliation_id INTEGER;
ALTER TABLE goods_receipts ADD COLUMN extra_costs INTEGER NOT NULL DEFAULT 0;
ALTER TABLE goods_receipts ADD COLUMN total INTEGER NOT NULL DEFAULT 0;
UPDATE goods_receipts SET total = ${RECEIPT_POSTED};
ALTER TABLE supplier_payments ADD COLUMN withholding INTEGER NOT NULL DEFAULT 0;
`;

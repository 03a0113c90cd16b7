/*
 * Holds the SQL text that creates the business, its branches, the settings, document numbering,
 * payment methods, tax rates and printer profiles. Importing it runs nothing: the text takes
 * effect when the first migration hands it to the database. Organizations and branches take the
 * shared columns in SYNC, and the other tables here go without them.
 */
import { SYNC } from '../syncColumns.ts';

/**
 * SYNC stands last with no comma after it, so a new column belongs above it and ends in a comma.
 * SQLite lets NULL into a primary key that is not an integer one, hence the NOT NULL on the text
 * keys. Year 0 serves a like purpose: NULLs count as distinct, so two sale rows without a year
 * could stand side by side, whereas a second (sale, 0) is refused.
 */
export const BUSINESS = `
-- The business itself. The row with the lowest id counts.
CREATE TABLE organizations (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL,
  business_type TEXT,
  address TEXT,
  phone TEXT,
  email TEXT,
  country TEXT,
  currency TEXT,
  tax_id TEXT,
  logo_path TEXT,
  settings_json TEXT, -- left empty at set-up
  ${SYNC}
);

CREATE TABLE branches (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  organization_id INTEGER NOT NULL REFERENCES organizations(id),
  code TEXT NOT NULL, -- upper case; repeats are allowed
  name TEXT NOT NULL,
  address TEXT,
  phone TEXT,
  is_default INTEGER NOT NULL DEFAULT 0,
  is_active INTEGER NOT NULL DEFAULT 1,
  ${SYNC}
);

-- Key and value pairs of this computer, written by upsert on the key.
CREATE TABLE settings (
  key TEXT NOT NULL PRIMARY KEY,
  value TEXT NOT NULL,
  updated_at TEXT NOT NULL
);

-- The next number of each document series.
CREATE TABLE document_sequences (
  key TEXT NOT NULL, -- the series, for example sale
  year INTEGER NOT NULL DEFAULT 0, -- 0 for a series that does not start again yearly
  prefix TEXT NOT NULL DEFAULT '',
  next_value INTEGER NOT NULL DEFAULT 1,
  padding INTEGER NOT NULL DEFAULT 6,
  yearly INTEGER NOT NULL DEFAULT 0,
  PRIMARY KEY (key, year)
);

CREATE TABLE payment_methods (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  code TEXT NOT NULL UNIQUE,
  name TEXT NOT NULL,
  kind TEXT NOT NULL, -- cash, card, bank, mobile, wallet, credit, cheque, gift, voucher, custom, online
  opens_drawer INTEGER NOT NULL DEFAULT 0,
  is_active INTEGER NOT NULL DEFAULT 1,
  sort_order INTEGER NOT NULL DEFAULT 0
);

CREATE TABLE tax_rates (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL,
  rate REAL NOT NULL DEFAULT 0, -- percent
  is_default INTEGER NOT NULL DEFAULT 0,
  is_active INTEGER NOT NULL DEFAULT 1
);

CREATE TABLE printer_profiles (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL,
  kind TEXT NOT NULL DEFAULT 'receipt', -- receipt, kitchen, label, a4
  connection TEXT DEFAULT 'system', -- system, network, usb, preview
  address TEXT,
  paper_width INTEGER NOT NULL DEFAULT 80,
  is_default INTEGER NOT NULL DEFAULT 0,
  is_active INTEGER NOT NULL DEFAULT 1
);
`;

/*
 * Adds the tables for goods in bins, for picking and for dispensing, and gives stock movements a
 * bin. The script alters stock_movements, so that table must exist before it runs, and a second
 * run would fail on tables that are already there. A pick list owns its lines, which are deleted
 * with it.
 */
import type { Migration } from '../migrate.ts';

/** Stock by bin, pick lists and the register of dispensed medicines. */
export const moduleSchema: Migration = {
  id: 2,
  name: 'module_schema',
  // SCHEMA is declared further down, which works because the arrow function reads it only when up
  // is called, after the module has loaded.
  up: (db) => db.exec(SCHEMA),
};

/**
 * A bin's stock goes with the bin, but a pick line that names the bin blocks its deletion where
 * foreign keys are enforced. As in inventory_levels, variant_id is 0 for none in bin stock, while
 * pick lines and dispense records allow NULL. Older movements read NULL in the new bin_id. Bin
 * stock needs its own product index because its primary key starts with bin_id.
 */
const SCHEMA = `
CREATE TABLE warehouse_bin_stock (
  bin_id INTEGER NOT NULL REFERENCES warehouse_bins(id) ON DELETE CASCADE,
  product_id INTEGER NOT NULL REFERENCES products(id) ON DELETE CASCADE,
  variant_id INTEGER NOT NULL DEFAULT 0,
  quantity REAL NOT NULL DEFAULT 0,
  updated_at TEXT NOT NULL,
  PRIMARY KEY (bin_id, product_id, variant_id)
);

CREATE TABLE pick_lists (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  pick_no TEXT NOT NULL UNIQUE,
  warehouse_id INTEGER NOT NULL REFERENCES warehouses(id),
  status TEXT NOT NULL DEFAULT 'open',
  reference TEXT,
  note TEXT,
  user_id INTEGER,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  picked_at TEXT,
  packed_at TEXT,
  dispatched_at TEXT
);

CREATE TABLE pick_list_items (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  pick_list_id INTEGER NOT NULL REFERENCES pick_lists(id) ON DELETE CASCADE,
  product_id INTEGER NOT NULL REFERENCES products(id),
  variant_id INTEGER,
  name TEXT NOT NULL,
  bin_id INTEGER REFERENCES warehouse_bins(id),
  quantity REAL NOT NULL,
  picked_quantity REAL NOT NULL DEFAULT 0,
  sale_id INTEGER,
  sold_elsewhere INTEGER NOT NULL DEFAULT 0,
  serials_json TEXT,
  out_of_count REAL NOT NULL DEFAULT 0,
  leaves_with TEXT -- the number of the document that takes the goods out of stock, such as a transfer
);

CREATE TABLE dispense_records (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  sale_id INTEGER REFERENCES sales(id),
  product_id INTEGER NOT NULL REFERENCES products(id),
  variant_id INTEGER,
  batch_id INTEGER,
  quantity REAL NOT NULL,
  is_restricted INTEGER NOT NULL DEFAULT 0,
  customer_id INTEGER REFERENCES customers(id),
  patient_name TEXT,
  prescriber TEXT,
  prescription_no TEXT,
  user_id INTEGER,
  created_at TEXT NOT NULL
);

ALTER TABLE stock_movements ADD COLUMN bin_id INTEGER;

CREATE INDEX idx_bin_stock_product ON warehouse_bin_stock (product_id);
CREATE INDEX idx_pick_lists_status ON pick_lists (status);
CREATE INDEX idx_pick_items_list ON pick_list_items (pick_list_id);
CREATE INDEX idx_dispense_created ON dispense_records (created_at);
CREATE INDEX idx_dispense_restricted ON dispense_records (is_restricted, created_at);
`;

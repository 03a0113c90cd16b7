/*
 * Builds the SQL that creates the stock tables as one string; importing it runs nothing. Levels
 * keep the present quantity of a product, variant and warehouse, and movements keep the history of
 * changes beside them. Transfers and counts are headers with lines, and the lines are deleted with
 * their header. SYNC is spliced in as the last columns of the tables that use it, so it has to be
 * a list of column definitions without a comma at its end.
 */
import { SYNC } from '../syncColumns.ts';

/**
 * In inventory_levels "no variant" is 0, because SQLite treats NULLs in a key as different from
 * each other: product 7 without a variant in warehouse 2 is (7, 0, 2), and a second such row is
 * refused. Movements, batches and lines use NULL instead, so a join to the levels needs
 * COALESCE(variant_id, 0). In counted_quantity and received_quantity, 0 is a real result and NULL
 * means none yet. Where foreign keys are enforced, deleting a product removes its levels, but a
 * batch, movement or line that names it blocks the deletion. Batches without an expiry_date come
 * first in ascending order, as SQLite sorts NULL lowest.
 */
export const STOCK = `
-- A stock place. branch_id is the branch it belongs to.
CREATE TABLE warehouses (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  code TEXT NOT NULL, -- upper case; repeats are allowed
  name TEXT NOT NULL,
  is_default INTEGER NOT NULL DEFAULT 0,
  is_active INTEGER NOT NULL DEFAULT 1,
  ${SYNC}
);

-- Shelves and bins.
CREATE TABLE warehouse_bins (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  warehouse_id INTEGER NOT NULL REFERENCES warehouses(id),
  zone TEXT,
  code TEXT NOT NULL,
  description TEXT,
  is_active INTEGER NOT NULL DEFAULT 1
);

-- Stock on hand, changed only by stock movements.
CREATE TABLE inventory_levels (
  product_id INTEGER NOT NULL REFERENCES products(id) ON DELETE CASCADE,
  variant_id INTEGER NOT NULL DEFAULT 0, -- 0 for the product itself, never empty
  warehouse_id INTEGER NOT NULL REFERENCES warehouses(id),
  quantity REAL NOT NULL DEFAULT 0,
  reserved REAL NOT NULL DEFAULT 0,
  updated_at TEXT NOT NULL,
  PRIMARY KEY (product_id, variant_id, warehouse_id)
);
CREATE INDEX idx_inventory_levels_warehouse ON inventory_levels (warehouse_id, product_id);

-- A batch of a product, or a roll of fabric.
CREATE TABLE product_batches (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  product_id INTEGER NOT NULL REFERENCES products(id),
  variant_id INTEGER,
  batch_no TEXT NOT NULL,
  expiry_date TEXT,
  cost_price INTEGER NOT NULL DEFAULT 0,
  selling_price INTEGER, -- price of its own, where it has one
  quantity REAL NOT NULL DEFAULT 0,
  warehouse_id INTEGER NOT NULL REFERENCES warehouses(id),
  supplier_id INTEGER REFERENCES suppliers(id),
  ${SYNC}
);
CREATE INDEX idx_product_batches_product ON product_batches (product_id, warehouse_id, expiry_date);

-- Every change of stock.
CREATE TABLE stock_movements (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  product_id INTEGER NOT NULL REFERENCES products(id),
  variant_id INTEGER, -- empty, not 0, for none
  batch_id INTEGER,
  warehouse_id INTEGER NOT NULL, -- may arrive before its warehouse
  movement_type TEXT NOT NULL, -- sale, purchase, adjustment, transfer_in and so on
  quantity REAL NOT NULL, -- signed, in stock units, never 0
  before_quantity REAL NOT NULL DEFAULT 0,
  after_quantity REAL NOT NULL DEFAULT 0,
  unit_cost INTEGER,
  reference_type TEXT,
  reference_id INTEGER,
  moved_at TEXT, -- when it moved, where a count had found it before it was entered
  sent_for TEXT, -- what the pick list is for, which other computers don't have
  note TEXT,
  user_id INTEGER,
  created_at TEXT NOT NULL,
  uuid TEXT NOT NULL UNIQUE,
  sync_status TEXT NOT NULL DEFAULT 'pending',
  branch_id INTEGER
);
CREATE INDEX idx_stock_movements_product ON stock_movements (product_id, created_at);
CREATE INDEX idx_stock_movements_reference ON stock_movements (reference_type, reference_id);

CREATE TABLE stock_transfers (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  transfer_no TEXT NOT NULL UNIQUE,
  from_warehouse_id INTEGER NOT NULL REFERENCES warehouses(id),
  to_warehouse_id INTEGER NOT NULL REFERENCES warehouses(id),
  status TEXT NOT NULL DEFAULT 'draft', -- draft, dispatched, received
  note TEXT,
  user_id INTEGER,
  dispatched_at TEXT,
  received_at TEXT,
  ${SYNC}
);

CREATE TABLE stock_transfer_items (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  transfer_id INTEGER NOT NULL REFERENCES stock_transfers(id) ON DELETE CASCADE,
  product_id INTEGER NOT NULL REFERENCES products(id),
  variant_id INTEGER,
  name TEXT NOT NULL,
  quantity REAL NOT NULL,
  received_quantity REAL, -- empty until received
  serials_json TEXT -- the numbered pieces that go
);
CREATE INDEX idx_transfer_items_transfer ON stock_transfer_items (transfer_id);

CREATE TABLE stock_counts (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  count_no TEXT NOT NULL UNIQUE,
  warehouse_id INTEGER NOT NULL REFERENCES warehouses(id),
  status TEXT NOT NULL DEFAULT 'open', -- open, running, completed
  kind TEXT NOT NULL DEFAULT 'full', -- full, cycle
  is_opening INTEGER NOT NULL DEFAULT 0, -- somebody said that its goods were there before their stock was kept
  note TEXT,
  user_id INTEGER, -- who started it, or last ran it
  completed_at TEXT,
  ${SYNC}
);

CREATE TABLE stock_count_items (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  count_id INTEGER NOT NULL REFERENCES stock_counts(id) ON DELETE CASCADE,
  product_id INTEGER NOT NULL REFERENCES products(id),
  variant_id INTEGER,
  name TEXT NOT NULL,
  expected_quantity REAL NOT NULL DEFAULT 0,
  counted_quantity REAL, -- empty while not counted
  difference REAL
);
CREATE INDEX idx_count_items_product ON stock_count_items (product_id);
`;

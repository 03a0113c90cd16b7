/*
 * Holds the SQL for what is sold and how it is described, from units, brands and categories to
 * modifier questions and promotions. The products table is the hub: it points at its category,
 * brand, unit, tax rate and supplier, while barcodes, variants, bundle rows and modifier links
 * point back at it. Those four go with their product when its row is deleted and foreign keys are
 * enforced. A component is held differently: its reference has no cascade, so a product that is
 * still part of another bundle can't be deleted. Prices are whole numbers, and quantities are REAL
 * so that fractions fit.
 */
import { SYNC } from '../syncColumns.ts';

/**
 * The unit name index covers just the rows whose deleted_at, a SYNC column, is empty: while kg is
 * live KG is refused, and once kg is marked deleted the name is free again. A sku is held more
 * strictly, since its UNIQUE counts deleted rows too; NULL may repeat there, but a second empty
 * text would clash. The barcode indexes speed up lookups without forbidding repeats, so a scan may
 * match more than one row; in product_barcodes the pair of product and barcode is unique.
 * parent_id and variant_id have no foreign key, so the database accepts an id there that matches
 * no row.
 */
export const CATALOGUE = `
-- What products are counted in.
CREATE TABLE units (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL,
  abbreviation TEXT,
  allow_decimal INTEGER NOT NULL DEFAULT 1,
  sort_order INTEGER NOT NULL DEFAULT 0,
  ${SYNC}
);
CREATE UNIQUE INDEX idx_units_name ON units (name COLLATE NOCASE) WHERE deleted_at IS NULL;

CREATE TABLE brands (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL, -- the save refuses repeats among brands not deleted, ignoring case
  sort_order INTEGER NOT NULL DEFAULT 0,
  ${SYNC}
);

CREATE TABLE categories (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL,
  parent_id INTEGER, -- empty at the top
  sort_order INTEGER NOT NULL DEFAULT 0,
  printer_profile_id INTEGER, -- takes no share in routing
  ${SYNC}
);

CREATE TABLE products (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL,
  sku TEXT UNIQUE,
  barcode TEXT,
  description TEXT,
  category_id INTEGER REFERENCES categories(id),
  brand_id INTEGER REFERENCES brands(id),
  unit_id INTEGER REFERENCES units(id),
  product_type TEXT NOT NULL DEFAULT 'standard', -- standard, service, bundle, composite, serialized
  cost_price INTEGER NOT NULL DEFAULT 0,
  selling_price INTEGER NOT NULL DEFAULT 0,
  wholesale_price INTEGER,
  minimum_price INTEGER,
  tax_rate_id INTEGER REFERENCES tax_rates(id),
  tax_inclusive INTEGER NOT NULL DEFAULT 0,
  reorder_level REAL NOT NULL DEFAULT 0, -- 0: no reorder warning
  track_stock INTEGER NOT NULL DEFAULT 1,
  track_batches INTEGER NOT NULL DEFAULT 0,
  track_expiry INTEGER NOT NULL DEFAULT 0,
  is_restricted INTEGER NOT NULL DEFAULT 0,
  generic_name TEXT,
  manufacturer TEXT,
  supplier_id INTEGER REFERENCES suppliers(id),
  image_path TEXT,
  is_active INTEGER NOT NULL DEFAULT 1,
  allow_price_override INTEGER NOT NULL DEFAULT 0,
  loyalty_points INTEGER NOT NULL DEFAULT 0,
  has_variants INTEGER NOT NULL DEFAULT 0,
  search_text TEXT, -- lower-case search words, written by every save
  ${SYNC}
);
CREATE INDEX idx_products_barcode ON products (barcode);
CREATE INDEX idx_products_category ON products (category_id);

-- Extra barcodes. Travel inside their product; a repeat within a product is skipped on insert.
CREATE TABLE product_barcodes (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  product_id INTEGER NOT NULL REFERENCES products(id) ON DELETE CASCADE,
  variant_id INTEGER, -- empty for the product itself
  barcode TEXT NOT NULL,
  pack_quantity REAL NOT NULL DEFAULT 1,
  UNIQUE (product_id, barcode)
);
CREATE INDEX idx_product_barcodes_barcode ON product_barcodes (barcode);

-- Sizes, colours and the like. Switched off, never deleted by the program.
CREATE TABLE product_variants (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  product_id INTEGER NOT NULL REFERENCES products(id) ON DELETE CASCADE,
  name TEXT NOT NULL,
  sku TEXT UNIQUE,
  barcode TEXT,
  attributes_json TEXT, -- JSON object of names and values
  cost_price INTEGER NOT NULL DEFAULT 0,
  selling_price INTEGER NOT NULL DEFAULT 0,
  is_active INTEGER NOT NULL DEFAULT 1,
  ${SYNC}
);
CREATE INDEX idx_product_variants_product ON product_variants (product_id);
CREATE INDEX idx_product_variants_barcode ON product_variants (barcode);

-- The components of a bundle or composite. Travel inside the bundle.
CREATE TABLE product_bundle_items (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  bundle_product_id INTEGER NOT NULL REFERENCES products(id) ON DELETE CASCADE,
  component_product_id INTEGER NOT NULL REFERENCES products(id),
  quantity REAL NOT NULL
);

-- A question asked when a product is ordered, with its options.
CREATE TABLE modifier_groups (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL,
  min_select INTEGER NOT NULL DEFAULT 0,
  max_select INTEGER NOT NULL DEFAULT 1 -- most options to choose; 0: no limit
);

CREATE TABLE modifier_options (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  group_id INTEGER NOT NULL REFERENCES modifier_groups(id) ON DELETE CASCADE,
  name TEXT NOT NULL,
  price INTEGER NOT NULL DEFAULT 0
);

-- Which products ask which question. Travels inside the product.
CREATE TABLE product_modifier_groups (
  product_id INTEGER NOT NULL REFERENCES products(id) ON DELETE CASCADE,
  group_id INTEGER NOT NULL REFERENCES modifier_groups(id) ON DELETE CASCADE,
  PRIMARY KEY (product_id, group_id)
);

CREATE TABLE promotions (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL,
  kind TEXT NOT NULL, -- percentage, fixed, quantity, buy_x_get_y, coupon
  value REAL NOT NULL DEFAULT 0, -- percent, or minor units for fixed
  min_quantity REAL,
  free_quantity REAL,
  product_id INTEGER REFERENCES products(id),
  category_id INTEGER REFERENCES categories(id),
  customer_tier TEXT,
  coupon_code TEXT,
  starts_at TEXT,
  ends_at TEXT,
  is_active INTEGER NOT NULL DEFAULT 1, -- 0: paused
  ${SYNC}
);
`;

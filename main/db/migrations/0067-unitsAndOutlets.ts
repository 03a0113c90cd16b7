/*
 * Ties products to the units they are handled in and the outlets they belong to, and gives
 * document lines a unit of their own. The whole change is one SQL script that up hands to the
 * database. Lines that exist already get a factor of 1, so their quantities count unchanged as
 * stock units. The last statement copies each bundle component's uuid from products, as the new
 * column starts out empty.
 */
import type { Migration } from '../migrate.ts';

/** Products are bought, issued and moved in other units, and may be sold at some outlets only. */
export const unitsAndOutlets: Migration = {
  id: 67,
  name: 'units_and_outlets',
  // SCHEMA is declared further down, which works because the arrow reads it when it is called and
  // not while the module loads.
  up: (db) => db.exec(SCHEMA),
};

/**
 * With a unit_factor of 12, a line of 3 stands for 36 stock units; the CHECK refuses a factor of 0
 * or less in product_units, but the line tables have no such check. The unique indexes allow a
 * product each unit and each warehouse once, yet SQLite treats NULLs as distinct, so rows without
 * a unit_id or warehouse_id are not held apart.
 */
const SCHEMA = `
CREATE TABLE product_units (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  product_id INTEGER NOT NULL REFERENCES products(id) ON DELETE CASCADE,
  unit_id INTEGER REFERENCES units(id),
  unit_uuid TEXT, -- the unit's uuid, written beside unit_id
  factor REAL NOT NULL CHECK (factor > 0),
  is_purchase_default INTEGER NOT NULL DEFAULT 0, -- 1 on the unit purchase lines start in
  is_issue_default INTEGER NOT NULL DEFAULT 0 -- 1 on the unit stock issues start in
);
CREATE UNIQUE INDEX idx_product_units ON product_units (product_id, unit_id);

CREATE TABLE product_outlets (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  product_id INTEGER NOT NULL REFERENCES products(id) ON DELETE CASCADE,
  warehouse_id INTEGER REFERENCES warehouses(id),
  warehouse_uuid TEXT -- the warehouse's uuid, written beside warehouse_id
);
CREATE UNIQUE INDEX idx_product_outlets ON product_outlets (product_id, warehouse_id);
CREATE INDEX idx_product_outlets_warehouse ON product_outlets (warehouse_id);

-- A line's quantity is in its unit; times unit_factor it is in stock units.
ALTER TABLE purchase_order_items ADD COLUMN unit_id INTEGER;
ALTER TABLE purchase_order_items ADD COLUMN unit_uuid TEXT;
ALTER TABLE purchase_order_items ADD COLUMN unit_factor REAL NOT NULL DEFAULT 1;
ALTER TABLE goods_receipt_items ADD COLUMN unit_id INTEGER;
ALTER TABLE goods_receipt_items ADD COLUMN unit_uuid TEXT;
ALTER TABLE goods_receipt_items ADD COLUMN unit_factor REAL NOT NULL DEFAULT 1;
ALTER TABLE stock_issue_items ADD COLUMN unit_id INTEGER;
ALTER TABLE stock_issue_items ADD COLUMN unit_uuid TEXT;
ALTER TABLE stock_issue_items ADD COLUMN unit_factor REAL NOT NULL DEFAULT 1;
ALTER TABLE stock_transfer_items ADD COLUMN unit_id INTEGER;
ALTER TABLE stock_transfer_items ADD COLUMN unit_uuid TEXT;
ALTER TABLE stock_transfer_items ADD COLUMN unit_factor REAL NOT NULL DEFAULT 1;
ALTER TABLE product_bundle_items ADD COLUMN unit_id INTEGER;
ALTER TABLE product_bundle_items ADD COLUMN unit_uuid TEXT;
ALTER TABLE product_bundle_items ADD COLUMN unit_factor REAL NOT NULL DEFAULT 1;
ALTER TABLE product_bundle_items ADD COLUMN component_product_uuid TEXT;
ALTER TABLE modifier_options ADD COLUMN ingredient_unit_id INTEGER;
ALTER TABLE modifier_options ADD COLUMN ingredient_unit_uuid TEXT;
ALTER TABLE modifier_options ADD COLUMN ingredient_unit_factor REAL NOT NULL DEFAULT 1;

UPDATE product_bundle_items
SET component_product_uuid = (SELECT uuid FROM products WHERE id = product_bundle_items.component_product_id);
`;

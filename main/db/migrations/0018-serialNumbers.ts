/*
 * Creates one row for each numbered piece, which follows it from receipt to sale, and adds the
 * product settings for serials and warranty.
 */
import type { Migration } from '../migrate.ts';
import { SYNC } from './syncColumns.ts';

/** Serial numbers and warranties. */
export const serialNumbers: Migration = {
  id: 18,
  name: 'serial_numbers',
  up: (db) => db.exec(SCHEMA),
};

/**
 * A serial is unique within its product, not overall: A1 may exist under products 3 and 5, but not
 * twice under 3, even for different variants. That key starts with product_id, so a search by
 * serial alone needs its own index. The UNIQUE clause must follow SYNC, as SQLite wants all
 * columns before table constraints.
 */
const SCHEMA = `
CREATE TABLE product_serials (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  product_id INTEGER NOT NULL REFERENCES products(id),
  variant_id INTEGER,
  serial TEXT NOT NULL,
  status TEXT NOT NULL DEFAULT 'in_stock',
  warehouse_id INTEGER REFERENCES warehouses(id),
  goods_receipt_id INTEGER REFERENCES goods_receipts(id),
  supplier_id INTEGER REFERENCES suppliers(id),
  sale_id INTEGER REFERENCES sales(id),
  sale_item_id INTEGER, -- the line that it was sold on
  customer_id INTEGER REFERENCES customers(id),
  sold_at TEXT,
  warranty_until TEXT,
  note TEXT,
  ${SYNC},
  UNIQUE (product_id, serial)
);

ALTER TABLE products ADD COLUMN track_serials INTEGER NOT NULL DEFAULT 0;
ALTER TABLE products ADD COLUMN warranty_days INTEGER NOT NULL DEFAULT 0;

CREATE INDEX idx_serials_serial ON product_serials (serial);
CREATE INDEX idx_serials_product_status ON product_serials (product_id, status);
CREATE INDEX idx_serials_sale ON product_serials (sale_id);
`;

/*
 * Creates returns to suppliers and their lines, which are deleted with the return. A return can
 * name the purchase order it came from, and a line the item on that order, but neither has to.
 */
import type { Migration } from '../migrate.ts';
import { SYNC } from './syncColumns.ts';

/** Goods sent back to suppliers. */
export const supplierReturns: Migration = {
  id: 17,
  name: 'supplier_returns',
  up: (db) => db.exec(SCHEMA),
};

/**
 * purchase_order_item_id isn't unique, so one ordered item can go back in several returns: lines
 * of 4 and 3 mean 7 returned, a sum that has to be taken over the lines. batch_id has no foreign
 * key, so a batch's absence doesn't block a line.
 */
const SCHEMA = `
CREATE TABLE supplier_returns (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  return_no TEXT NOT NULL UNIQUE,
  supplier_id INTEGER NOT NULL REFERENCES suppliers(id),
  purchase_order_id INTEGER REFERENCES purchase_orders(id),
  warehouse_id INTEGER NOT NULL REFERENCES warehouses(id),
  reason TEXT NOT NULL,
  subtotal INTEGER NOT NULL DEFAULT 0,
  tax_total INTEGER NOT NULL DEFAULT 0,
  total INTEGER NOT NULL DEFAULT 0,
  user_id INTEGER NOT NULL,
  ${SYNC}
);

CREATE TABLE supplier_return_items (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  return_id INTEGER NOT NULL REFERENCES supplier_returns(id) ON DELETE CASCADE,
  product_id INTEGER NOT NULL REFERENCES products(id),
  variant_id INTEGER,
  batch_id INTEGER,
  purchase_order_item_id INTEGER REFERENCES purchase_order_items(id),
  name TEXT NOT NULL,
  quantity REAL NOT NULL,
  unit_cost INTEGER NOT NULL,
  tax_rate REAL NOT NULL DEFAULT 0,
  line_total INTEGER NOT NULL
);

CREATE INDEX idx_supplier_returns_supplier ON supplier_returns (supplier_id);
CREATE INDEX idx_supplier_returns_po ON supplier_returns (purchase_order_id);
CREATE INDEX idx_supplier_return_items_return ON supplier_return_items (return_id);
`;

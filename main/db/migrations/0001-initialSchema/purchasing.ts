/*
 * Holds the SQL for suppliers, purchase orders, goods receipts and supplier payments. An order has
 * lines, and one order may have several receipts with lines of their own, which is why an order
 * line counts received_quantity beside quantity: 10 ordered and 4 received leaves 6 to come. Lines
 * go with their head when it is deleted. Receipts and payments don't, so they block the deletion
 * of their order while foreign keys are enforced.
 */
import { SYNC } from '../syncColumns.ts';

/**
 * On a receipt line, unit_cost times quantity need not give line_total. For 10 pieces at 100 with
 * 50 of extra costs, unit_cost is 105, while line_total is 1000 plus the tax. The tax_rate there
 * has no default, so NULL, which means that the order's line decides, stays apart from a true rate
 * of 0. A payment may leave purchase_order_id empty and then belongs to the supplier alone. The
 * index on payments ends in created_at, so one supplier's payments can be read in order of time.
 */
export const PURCHASING = `
CREATE TABLE suppliers (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  code TEXT UNIQUE,
  name TEXT NOT NULL,
  contact_person TEXT,
  phone TEXT,
  email TEXT,
  address TEXT,
  tax_id TEXT,
  credit_days INTEGER NOT NULL DEFAULT 0,
  balance INTEGER NOT NULL DEFAULT 0, -- what the business owes; may fall below 0
  is_active INTEGER NOT NULL DEFAULT 1,
  ${SYNC}
);

CREATE TABLE purchase_orders (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  po_number TEXT NOT NULL UNIQUE,
  supplier_id INTEGER NOT NULL REFERENCES suppliers(id),
  warehouse_id INTEGER NOT NULL REFERENCES warehouses(id),
  order_date TEXT NOT NULL,
  expected_date TEXT,
  note TEXT,
  status TEXT NOT NULL DEFAULT 'draft', -- draft, approved, ordered, partially_received, received, cancelled
  subtotal INTEGER NOT NULL DEFAULT 0,
  tax_total INTEGER NOT NULL DEFAULT 0,
  total INTEGER NOT NULL DEFAULT 0,
  paid_total INTEGER NOT NULL DEFAULT 0,
  user_id INTEGER,
  approved_by INTEGER,
  ${SYNC}
);
CREATE INDEX idx_purchase_orders_supplier ON purchase_orders (supplier_id);

CREATE TABLE purchase_order_items (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  purchase_order_id INTEGER NOT NULL REFERENCES purchase_orders(id) ON DELETE CASCADE,
  product_id INTEGER NOT NULL REFERENCES products(id),
  variant_id INTEGER,
  name TEXT NOT NULL,
  quantity REAL NOT NULL,
  received_quantity REAL NOT NULL DEFAULT 0,
  unit_cost INTEGER NOT NULL DEFAULT 0,
  tax_rate REAL NOT NULL DEFAULT 0,
  line_total INTEGER NOT NULL DEFAULT 0
);
CREATE INDEX idx_po_items_order ON purchase_order_items (purchase_order_id);
CREATE INDEX idx_po_items_product ON purchase_order_items (product_id);

CREATE TABLE goods_receipts (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  grn_number TEXT NOT NULL UNIQUE,
  purchase_order_id INTEGER NOT NULL REFERENCES purchase_orders(id),
  user_id INTEGER,
  note TEXT,
  supplier_invoice_no TEXT,
  ${SYNC}
);
CREATE INDEX idx_goods_receipts_order ON goods_receipts (purchase_order_id);

CREATE TABLE goods_receipt_items (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  goods_receipt_id INTEGER NOT NULL REFERENCES goods_receipts(id) ON DELETE CASCADE,
  purchase_order_item_id INTEGER,
  product_id INTEGER NOT NULL REFERENCES products(id),
  variant_id INTEGER,
  quantity REAL NOT NULL,
  unit_cost INTEGER NOT NULL DEFAULT 0, -- per stock unit, extra costs included
  line_total INTEGER NOT NULL DEFAULT 0, -- with its tax, extra costs left out
  tax_amount INTEGER NOT NULL DEFAULT 0,
  tax_rate REAL, -- that of the order's line where it is left out
  batch_no TEXT,
  expiry_date TEXT,
  batch_id INTEGER,
  serials_json TEXT -- the numbered pieces that came for the first time
);
CREATE INDEX idx_grn_items_receipt ON goods_receipt_items (goods_receipt_id);

CREATE TABLE supplier_payments (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  supplier_id INTEGER NOT NULL REFERENCES suppliers(id),
  purchase_order_id INTEGER REFERENCES purchase_orders(id),
  amount INTEGER NOT NULL, -- above 0, tax withheld included
  payment_method_id INTEGER REFERENCES payment_methods(id),
  reference TEXT,
  note TEXT,
  user_id INTEGER,
  created_at TEXT NOT NULL
);
CREATE INDEX idx_supplier_payments_supplier ON supplier_payments (supplier_id, created_at);
`;

/*
 * Holds the SQL for making styles in batches: what a style consumes and costs, the batches that
 * make it, and work done again. A style_boms row belongs to a product and owns its material items
 * and labour rates. A production batch may name such a row, and has its own outputs by size and
 * its own materials. The fashionDesign migration runs this after the bespoke orders, which
 * rework_log can point to.
 */
import { SYNC } from '../syncColumns.ts';

/**
 * Deleting a bill removes its items and labour, but with foreign keys enforced a batch that names
 * the bill blocks this. overhead_percent and target_margin_percent may be NULL, so a rate that was
 * not set differs from a rate of 0. An output needs a size even when it has no variant. Batch
 * costs and quantities are stored totals that no trigger derives from outputs or materials, so the
 * writing code must keep them in step. Rework can name an order, a batch or neither, since both
 * are nullable.
 */
export const PRODUCTION = `
CREATE TABLE style_boms (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  product_id INTEGER NOT NULL REFERENCES products(id),
  name TEXT NOT NULL,
  is_composite INTEGER NOT NULL DEFAULT 0,
  embellishment_cost INTEGER NOT NULL DEFAULT 0,
  packaging_cost INTEGER NOT NULL DEFAULT 0,
  overhead_percent REAL,
  overhead_per_unit INTEGER NOT NULL DEFAULT 0,
  target_margin_percent REAL,
  notes TEXT,
  ${SYNC}
);
CREATE INDEX idx_style_boms_product ON style_boms (product_id);

CREATE TABLE bom_items (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  bom_id INTEGER NOT NULL REFERENCES style_boms(id) ON DELETE CASCADE,
  component_product_id INTEGER NOT NULL REFERENCES products(id),
  component_variant_id INTEGER,
  quantity REAL NOT NULL,
  size_factors TEXT,
  wastage_percent REAL NOT NULL DEFAULT 0,
  kind TEXT
);

CREATE TABLE bom_labour (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  bom_id INTEGER NOT NULL REFERENCES style_boms(id) ON DELETE CASCADE,
  stage TEXT NOT NULL,
  rate INTEGER NOT NULL
);

CREATE TABLE production_batches (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  batch_no TEXT NOT NULL UNIQUE,
  product_id INTEGER NOT NULL REFERENCES products(id),
  bom_id INTEGER REFERENCES style_boms(id),
  planned_qty INTEGER NOT NULL DEFAULT 0,
  produced_qty INTEGER NOT NULL DEFAULT 0,
  rejected_qty INTEGER NOT NULL DEFAULT 0,
  status TEXT NOT NULL DEFAULT 'planned',
  start_date TEXT,
  due_date TEXT,
  cut_at TEXT,
  completed_at TEXT,
  material_cost INTEGER NOT NULL DEFAULT 0,
  labour_cost INTEGER NOT NULL DEFAULT 0,
  overhead_cost INTEGER NOT NULL DEFAULT 0,
  estimated_cost INTEGER NOT NULL DEFAULT 0,
  unit_cost INTEGER NOT NULL DEFAULT 0,
  notes TEXT,
  ${SYNC}
);
CREATE INDEX idx_production_batches_status ON production_batches (status);

CREATE TABLE batch_outputs (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  batch_id INTEGER NOT NULL REFERENCES production_batches(id) ON DELETE CASCADE,
  variant_id INTEGER,
  size TEXT NOT NULL,
  planned INTEGER NOT NULL DEFAULT 0,
  produced INTEGER NOT NULL DEFAULT 0,
  rejected INTEGER NOT NULL DEFAULT 0
);

CREATE TABLE batch_materials (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  batch_id INTEGER NOT NULL REFERENCES production_batches(id) ON DELETE CASCADE,
  product_id INTEGER NOT NULL REFERENCES products(id),
  variant_id INTEGER,
  planned_qty REAL NOT NULL DEFAULT 0,
  issued_qty REAL NOT NULL DEFAULT 0,
  returned_qty REAL NOT NULL DEFAULT 0,
  wasted_qty REAL NOT NULL DEFAULT 0,
  unit_cost INTEGER NOT NULL DEFAULT 0,
  worker_id INTEGER
);

CREATE TABLE rework_log (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  order_id INTEGER REFERENCES atelier_orders(id),
  line_id INTEGER,
  batch_id INTEGER REFERENCES production_batches(id),
  stage TEXT,
  reason TEXT NOT NULL,
  cost INTEGER NOT NULL DEFAULT 0,
  quantity INTEGER NOT NULL DEFAULT 1,
  user_id INTEGER,
  responsible_user_id INTEGER,
  status TEXT NOT NULL DEFAULT 'open',
  resolved_at TEXT,
  ${SYNC}
);
`;

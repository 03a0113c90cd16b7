/*
 * Holds the SQL for made-to-measure work: orders with their garment lines, groups of customers
 * ordering together, and the stage moves, payments, materials and fittings that hang off an order.
 * The script is a plain string that the fashionDesign migration runs second, after the client
 * records that create measurement_versions. An order is the root of its records: lines, history,
 * payments, materials and fittings reference it with ON DELETE CASCADE, so deleting the order row
 * takes them along when foreign keys are enforced. Groups link both ways, through group_id on the
 * order and order_id on the member.
 */
import { SYNC } from '../syncColumns.ts';

/**
 * Totals, paid and balance_due are stored values with no trigger behind them, so code that adds a
 * payment must update the order too. A customer can join a group once, but can be in several
 * groups. track_token is unique yet optional, since SQLite lets many rows hold NULL there. Order
 * and line each have a stage, both starting at 'received', and lines can move separately. The
 * (status, stage) index serves searches that fix status first; lines are indexed on stage alone.
 * Columns such as line_id, designer_id and movement_id have no foreign key, so the database does
 * not check them.
 */
export const BESPOKE_ORDERS = `
CREATE TABLE atelier_groups (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  group_no TEXT NOT NULL UNIQUE,
  name TEXT NOT NULL,
  leader_customer_id INTEGER NOT NULL REFERENCES customers(id),
  occasion TEXT,
  event_date TEXT,
  fabric_product_id INTEGER REFERENCES products(id),
  fabric_variant_id INTEGER,
  fabric_per_member REAL NOT NULL DEFAULT 0,
  price_per_member INTEGER NOT NULL DEFAULT 0,
  status TEXT NOT NULL DEFAULT 'open',
  notes TEXT,
  ${SYNC}
);

CREATE TABLE atelier_group_members (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  group_id INTEGER NOT NULL REFERENCES atelier_groups(id) ON DELETE CASCADE,
  customer_id INTEGER NOT NULL REFERENCES customers(id),
  order_id INTEGER, -- the member's atelier order, once made
  fabric_allocated REAL NOT NULL DEFAULT 0,
  notes TEXT,
  UNIQUE (group_id, customer_id)
);

CREATE TABLE atelier_orders (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  order_no TEXT NOT NULL UNIQUE,
  customer_id INTEGER NOT NULL REFERENCES customers(id),
  measurement_version_id INTEGER REFERENCES measurement_versions(id),
  order_type TEXT NOT NULL DEFAULT 'bespoke',
  occasion TEXT,
  event_date TEXT,
  priority TEXT NOT NULL DEFAULT 'normal',
  surcharge INTEGER NOT NULL DEFAULT 0,
  sales_rep_id INTEGER,
  designer_id INTEGER,
  stage TEXT NOT NULL DEFAULT 'received',
  status TEXT NOT NULL DEFAULT 'open',
  order_date TEXT NOT NULL,
  measurement_date TEXT,
  fabric_ready_date TEXT,
  expected_at TEXT,
  delivered_at TEXT,
  subtotal INTEGER NOT NULL DEFAULT 0,
  discount INTEGER NOT NULL DEFAULT 0,
  total INTEGER NOT NULL DEFAULT 0,
  paid INTEGER NOT NULL DEFAULT 0,
  balance_due INTEGER NOT NULL DEFAULT 0,
  deposit_required INTEGER NOT NULL DEFAULT 0,
  group_id INTEGER REFERENCES atelier_groups(id),
  parent_order_id INTEGER REFERENCES atelier_orders(id),
  warranty_until TEXT,
  estimated_cost INTEGER NOT NULL DEFAULT 0,
  actual_cost INTEGER NOT NULL DEFAULT 0,
  storage_fee INTEGER NOT NULL DEFAULT 0,
  notes TEXT,
  terms_signature TEXT,
  pickup_signature TEXT,
  delivery_proof TEXT,
  track_token TEXT UNIQUE,
  sale_id INTEGER REFERENCES sales(id),
  override_by INTEGER,
  cancelled_at TEXT,
  cancel_reason TEXT,
  refund_amount INTEGER NOT NULL DEFAULT 0,
  store_credit INTEGER NOT NULL DEFAULT 0,
  gift_card_id INTEGER REFERENCES gift_cards(id), -- holds the store credit
  ${SYNC}
);
CREATE INDEX idx_atelier_orders_stage ON atelier_orders (status, stage);
CREATE INDEX idx_atelier_orders_customer ON atelier_orders (customer_id);
CREATE INDEX idx_atelier_orders_expected ON atelier_orders (status, expected_at);

-- One garment of an order, moving through the workshop stages on its own.
CREATE TABLE atelier_order_lines (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  order_id INTEGER NOT NULL REFERENCES atelier_orders(id) ON DELETE CASCADE,
  garment_type TEXT NOT NULL,
  style_description TEXT,
  sketch_path TEXT,
  fabric_source TEXT NOT NULL DEFAULT 'in_house', -- whose fabric it is: in_house or customer
  fabric_product_id INTEGER REFERENCES products(id),
  fabric_variant_id INTEGER,
  fabric_qty REAL NOT NULL DEFAULT 0,
  customer_fabric_desc TEXT, -- the client's own fabric, described
  customer_fabric_qty REAL,
  customer_fabric_colour TEXT,
  customer_fabric_photo TEXT,
  lining TEXT,
  interlining TEXT,
  trims TEXT,
  embellishments TEXT,
  quantity INTEGER NOT NULL DEFAULT 1,
  unit_price INTEGER NOT NULL DEFAULT 0,
  line_total INTEGER NOT NULL DEFAULT 0,
  stage TEXT NOT NULL DEFAULT 'received',
  work_order_code TEXT NOT NULL UNIQUE,
  measurement_version_id INTEGER REFERENCES measurement_versions(id),
  product_id INTEGER REFERENCES products(id),
  variant_id INTEGER,
  member_customer_id INTEGER REFERENCES customers(id),
  estimated_cost INTEGER NOT NULL DEFAULT 0,
  material_cost INTEGER NOT NULL DEFAULT 0,
  labour_cost INTEGER NOT NULL DEFAULT 0,
  sort_order INTEGER NOT NULL DEFAULT 0
);
CREATE INDEX idx_atelier_lines_order ON atelier_order_lines (order_id);
CREATE INDEX idx_atelier_lines_stage ON atelier_order_lines (stage);

-- One stage move of an order or of one of its lines.
CREATE TABLE order_status_history (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  order_id INTEGER NOT NULL REFERENCES atelier_orders(id) ON DELETE CASCADE,
  line_id INTEGER, -- the line moved; empty for the whole order
  from_stage TEXT,
  to_stage TEXT NOT NULL,
  user_id INTEGER,
  note TEXT,
  photo_path TEXT,
  created_at TEXT NOT NULL
);
CREATE INDEX idx_order_status_history_order ON order_status_history (order_id, id);

-- Money taken or returned on an order.
CREATE TABLE atelier_payments (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  order_id INTEGER NOT NULL REFERENCES atelier_orders(id) ON DELETE CASCADE,
  kind TEXT NOT NULL,
  amount INTEGER NOT NULL,
  payment_method_id INTEGER REFERENCES payment_methods(id),
  reference TEXT,
  user_id INTEGER,
  shift_id INTEGER,
  created_at TEXT NOT NULL
);
CREATE INDEX idx_atelier_payments_order ON atelier_payments (order_id);
CREATE INDEX idx_atelier_payments_date ON atelier_payments (created_at);

-- Material issued to, or returned from, an order.
CREATE TABLE atelier_order_materials (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  order_id INTEGER NOT NULL REFERENCES atelier_orders(id) ON DELETE CASCADE,
  line_id INTEGER,
  product_id INTEGER REFERENCES products(id),
  variant_id INTEGER,
  description TEXT,
  quantity REAL NOT NULL,
  unit_cost INTEGER NOT NULL DEFAULT 0,
  kind TEXT NOT NULL DEFAULT 'issue',
  movement_id INTEGER,
  created_at TEXT NOT NULL
);

CREATE TABLE atelier_fittings (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  order_id INTEGER NOT NULL REFERENCES atelier_orders(id) ON DELETE CASCADE,
  appointment_id INTEGER,
  fitting_no INTEGER NOT NULL, -- 1, 2, ... within the order
  scheduled_at TEXT NOT NULL,
  status TEXT NOT NULL DEFAULT 'booked',
  notes TEXT,
  adjustments TEXT,
  signed_off INTEGER NOT NULL DEFAULT 0, -- the client approved the fit
  signature_path TEXT,
  user_id INTEGER,
  created_at TEXT NOT NULL
);
`;

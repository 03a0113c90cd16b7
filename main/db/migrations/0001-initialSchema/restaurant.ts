/*
 * Holds the SQL for the dining floor, its orders and the kitchen tickets. An order belongs to a
 * table or is a takeaway, its items are put on kitchen tickets, and sale_id ties it to a sale.
 * Table, order, item and ticket each have a status of their own and nothing in the schema links
 * them, so code that moves one has to move the others where they should follow.
 */
import { SYNC } from '../syncColumns.ts';

/**
 * Tables and orders reference each other, so with foreign keys enforced the order row must exist
 * before current_order_id can name it. Deleting a ticket empties kitchen_ticket_id and keeps the
 * item. Deleting an order would take its items along, but a ticket blocks that, as its order_id
 * has no cascade. An item holds its own name and unit_price, so a later change to the product
 * leaves it as it was ordered.
 */
export const RESTAURANT = `
-- Areas of the dining floor.
CREATE TABLE restaurant_sections (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL,
  sort_order INTEGER NOT NULL DEFAULT 0
);

CREATE TABLE restaurant_tables (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  section_id INTEGER,
  name TEXT NOT NULL,
  seats INTEGER NOT NULL DEFAULT 4,
  pos_x INTEGER NOT NULL DEFAULT 0, -- left edge on the floor plan, pixels
  pos_y INTEGER NOT NULL DEFAULT 0, -- top edge on the floor plan, pixels
  status TEXT NOT NULL DEFAULT 'available', -- available, occupied, ordered, preparing, served, billing
  current_order_id INTEGER REFERENCES restaurant_orders(id),
  ${SYNC}
);

CREATE TABLE restaurant_orders (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  order_no TEXT NOT NULL UNIQUE,
  table_id INTEGER REFERENCES restaurant_tables(id), -- empty for a takeaway
  order_type TEXT NOT NULL DEFAULT 'dine_in', -- dine_in, takeaway
  status TEXT NOT NULL DEFAULT 'open', -- open, sent, preparing, ready, served, billing, closed, cancelled, merged
  waiter_id INTEGER,
  guest_count INTEGER NOT NULL DEFAULT 1,
  customer_id INTEGER REFERENCES customers(id),
  subtotal INTEGER NOT NULL DEFAULT 0,
  tip INTEGER NOT NULL DEFAULT 0,
  note TEXT,
  opened_at TEXT NOT NULL,
  closed_at TEXT, -- when paid, cancelled or merged
  sale_id INTEGER REFERENCES sales(id),
  ${SYNC}
);
CREATE INDEX idx_rorders_sale ON restaurant_orders (sale_id);

CREATE TABLE restaurant_order_items (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  order_id INTEGER NOT NULL REFERENCES restaurant_orders(id) ON DELETE CASCADE,
  product_id INTEGER NOT NULL REFERENCES products(id),
  variant_id INTEGER,
  name TEXT NOT NULL,
  quantity REAL NOT NULL,
  unit_price INTEGER NOT NULL DEFAULT 0,
  modifiers_json TEXT, -- the chosen options, a JSON array
  course INTEGER NOT NULL DEFAULT 1,
  status TEXT NOT NULL DEFAULT 'new', -- new, sent, preparing, ready, served, cancelled
  note TEXT,
  seat INTEGER,
  kitchen_ticket_id INTEGER REFERENCES kitchen_tickets(id) ON DELETE SET NULL,
  ordered_at TEXT,
  offers TEXT -- the uuids of the promotions that ran then, as JSON
);
CREATE INDEX idx_rorder_items_order ON restaurant_order_items (order_id);
CREATE INDEX idx_rorder_items_ticket ON restaurant_order_items (kitchen_ticket_id);
CREATE INDEX idx_rorder_items_product ON restaurant_order_items (product_id);

-- One per station and send.
CREATE TABLE kitchen_tickets (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  ticket_no TEXT NOT NULL UNIQUE,
  order_id INTEGER NOT NULL REFERENCES restaurant_orders(id),
  station TEXT,
  status TEXT NOT NULL DEFAULT 'new', -- new, preparing, ready, completed
  created_at TEXT NOT NULL,
  started_at TEXT,
  ready_at TEXT,
  completed_at TEXT
);
CREATE INDEX idx_kt_order ON kitchen_tickets (order_id);
`;

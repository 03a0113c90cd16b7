/*
 * Holds the SQL for two trades, laundry and repairs, built on one plan: a head row for the ticket
 * or job, child rows for the garments or parts, and a history of status changes. The head holds
 * the present status and the history holds the steps, so a change has to write both for them to
 * agree. Children and history are deleted with their head. Both heads require a customer, while
 * sale_id may be empty, so work can be booked before there is a sale.
 */
import { SYNC } from '../syncColumns.ts';

/**
 * Deleting a laundry service or garment type empties the link on past lines, which still read well
 * because garment_name and service_name are required copies. A tag_no on ticket L7 for its third
 * place reads L7-3. list_price is kept beside unit_price so that a lower charge can be seen later,
 * say 450 against 500; the approver stands on the whole ticket in laundry but on the single part
 * in repairs. stock_movement_id may be empty, and where it is set it blocks the deletion of that
 * movement while foreign keys are enforced. technician_id and user_id have no foreign key, so the
 * database doesn't check them against users.
 */
export const SERVICES = `
CREATE TABLE laundry_services (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL,
  price INTEGER NOT NULL DEFAULT 0,
  unit TEXT, -- what one unit is; kg for work by weight
  turnaround_hours INTEGER NOT NULL DEFAULT 48,
  is_active INTEGER NOT NULL DEFAULT 1
);

CREATE TABLE garment_types (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL UNIQUE,
  is_active INTEGER NOT NULL DEFAULT 1
);

CREATE TABLE laundry_tickets (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  ticket_no TEXT NOT NULL UNIQUE,
  customer_id INTEGER NOT NULL REFERENCES customers(id),
  status TEXT NOT NULL DEFAULT 'received', -- a step of the laundry route, or cancelled
  received_at TEXT NOT NULL,
  expected_at TEXT,
  subtotal INTEGER NOT NULL DEFAULT 0,
  discount INTEGER NOT NULL DEFAULT 0,
  total INTEGER NOT NULL DEFAULT 0,
  deposit INTEGER NOT NULL DEFAULT 0,
  balance_due INTEGER NOT NULL DEFAULT 0,
  special_instructions TEXT,
  user_id INTEGER,
  approved_by INTEGER, -- who let it go below the price list
  collected_at TEXT,
  sale_id INTEGER REFERENCES sales(id),
  ${SYNC}
);

-- Services and garment types differ from till to till, so both links may be empty.
CREATE TABLE laundry_ticket_items (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  ticket_id INTEGER NOT NULL REFERENCES laundry_tickets(id) ON DELETE CASCADE,
  garment_type_id INTEGER REFERENCES garment_types(id) ON DELETE SET NULL,
  garment_name TEXT NOT NULL,
  service_id INTEGER REFERENCES laundry_services(id) ON DELETE SET NULL,
  service_name TEXT NOT NULL,
  quantity REAL NOT NULL,
  unit_price INTEGER NOT NULL DEFAULT 0,
  line_total INTEGER NOT NULL DEFAULT 0,
  list_price INTEGER, -- what the price list asked for one then
  stain_notes TEXT,
  color TEXT,
  tag_no TEXT -- ticket number, hyphen, place on the ticket
);
CREATE INDEX idx_laundry_items_ticket ON laundry_ticket_items (ticket_id);

CREATE TABLE laundry_status_history (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  ticket_id INTEGER NOT NULL REFERENCES laundry_tickets(id) ON DELETE CASCADE,
  from_status TEXT, -- empty when the ticket is made
  to_status TEXT NOT NULL,
  user_id INTEGER,
  note TEXT,
  created_at TEXT NOT NULL
);
CREATE INDEX idx_laundry_history_ticket ON laundry_status_history (ticket_id);

CREATE TABLE repair_jobs (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  job_no TEXT NOT NULL UNIQUE,
  customer_id INTEGER NOT NULL REFERENCES customers(id),
  device_type TEXT NOT NULL,
  brand TEXT,
  model TEXT,
  serial_no TEXT,
  imei TEXT,
  accessories TEXT,
  complaint TEXT NOT NULL,
  diagnosis TEXT,
  technician_id INTEGER,
  status TEXT NOT NULL DEFAULT 'received', -- received, diagnosis, awaiting_approval, approved, repairing, testing, ready, collected, cancelled
  estimate INTEGER NOT NULL DEFAULT 0,
  labour_charge INTEGER NOT NULL DEFAULT 0,
  parts_total INTEGER NOT NULL DEFAULT 0,
  total INTEGER NOT NULL DEFAULT 0,
  deposit INTEGER NOT NULL DEFAULT 0,
  balance_due INTEGER NOT NULL DEFAULT 0,
  received_at TEXT NOT NULL,
  promised_at TEXT,
  approved_at TEXT,
  collected_at TEXT,
  sale_id INTEGER REFERENCES sales(id),
  user_id INTEGER,
  ${SYNC}
);

CREATE TABLE repair_job_parts (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  job_id INTEGER NOT NULL REFERENCES repair_jobs(id) ON DELETE CASCADE,
  product_id INTEGER REFERENCES products(id),
  name TEXT NOT NULL,
  quantity REAL NOT NULL,
  unit_price INTEGER NOT NULL DEFAULT 0,
  unit_cost INTEGER NOT NULL DEFAULT 0,
  line_total INTEGER NOT NULL DEFAULT 0,
  stock_movement_id INTEGER REFERENCES stock_movements(id),
  serials_json TEXT, -- the numbered pieces that were fitted
  list_price INTEGER, -- what anybody paid for one then
  approved_by INTEGER -- who let it go below that
);
CREATE INDEX idx_repair_parts_job ON repair_job_parts (job_id);

CREATE TABLE repair_status_history (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  job_id INTEGER NOT NULL REFERENCES repair_jobs(id) ON DELETE CASCADE,
  from_status TEXT, -- empty for the booking
  to_status TEXT NOT NULL,
  note TEXT,
  user_id INTEGER,
  created_at TEXT NOT NULL
);
CREATE INDEX idx_repair_history_job ON repair_status_history (job_id);
`;

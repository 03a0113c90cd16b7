/*
 * Creates two independent tables, one for deliveries and one for appointments. Either can do
 * without a customer record, since the name to ask for is required on the row itself.
 */
import type { Migration } from '../migrate.ts';
import { SYNC } from './syncColumns.ts';

/** Deliveries and appointments. */
export const deliveriesAppointments: Migration = {
  id: 23,
  name: 'deliveries_appointments',
  up: (db) => db.exec(SCHEMA),
};

/**
 * A delivery may have no sale, and an empty goods_json means that it takes the whole sale. An
 * appointment has no end column: it ends duration_minutes after starts_at, so 10:00 with the
 * default runs to 10:30, and a search for overlaps has to work that out.
 */
const SCHEMA = `
CREATE TABLE deliveries (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  delivery_no TEXT NOT NULL UNIQUE,
  sale_id INTEGER REFERENCES sales(id),
  customer_id INTEGER REFERENCES customers(id),
  contact_name TEXT NOT NULL,
  phone TEXT,
  address TEXT NOT NULL,
  rider TEXT,
  status TEXT NOT NULL DEFAULT 'pending',
  scheduled_for TEXT,
  dispatched_at TEXT,
  delivered_at TEXT,
  note TEXT,
  user_id INTEGER,
  goods_json TEXT, -- what of its sale it takes, where that isn't everything
  ${SYNC}
);

CREATE TABLE appointments (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  appointment_no TEXT NOT NULL UNIQUE,
  customer_id INTEGER REFERENCES customers(id),
  customer_name TEXT NOT NULL,
  phone TEXT,
  service TEXT NOT NULL,
  staff_user_id INTEGER,
  starts_at TEXT NOT NULL,
  duration_minutes INTEGER NOT NULL DEFAULT 30,
  status TEXT NOT NULL DEFAULT 'booked',
  note TEXT,
  list_price INTEGER, -- what anybody paid for the service then
  approved_by INTEGER, -- who let it go below that
  ${SYNC}
);

CREATE INDEX idx_deliveries_status ON deliveries (status, id DESC);
CREATE INDEX idx_appointments_start ON appointments (starts_at);
`;

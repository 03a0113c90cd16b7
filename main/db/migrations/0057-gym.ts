/*
 * Creates the tables for plans, memberships sold to customers, check-ins, classes and class
 * bookings. A membership can point to a plan and a sale, and a check-in to a membership.
 * Memberships, check-ins and bookings are deleted with the customer row, and bookings also with
 * their class.
 */
import type { Migration } from '../migrate.ts';
import { SYNC } from './syncColumns.ts';

/** Memberships, visits and classes. */
export const gym: Migration = {
  id: 57,
  name: 'gym',
  up: (db) => db.exec(SCHEMA),
};

/**
 * A membership has its own plan_name, visit_limit and price_paid, so changing the plan later does
 * not alter what was already sold. A check-in may have no membership_id, which leaves room to
 * record a visit by someone without one. Bookings are unique per class and customer whatever their
 * status: a cancelled booking still holds the pair, so booking the same class again means updating
 * that row, not inserting a second.
 */
const SCHEMA = `
CREATE TABLE gym_plans (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL,
  description TEXT,
  duration_days INTEGER NOT NULL,
  visit_limit INTEGER, -- empty: unlimited visits
  price INTEGER NOT NULL DEFAULT 0,
  product_id INTEGER REFERENCES products(id),
  is_active INTEGER NOT NULL DEFAULT 1,
  sort_order INTEGER NOT NULL DEFAULT 0,
  ${SYNC}
);

CREATE TABLE gym_memberships (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  membership_no TEXT NOT NULL UNIQUE,
  customer_id INTEGER NOT NULL REFERENCES customers(id) ON DELETE CASCADE,
  plan_id INTEGER REFERENCES gym_plans(id),
  plan_name TEXT NOT NULL,
  visit_limit INTEGER,
  starts_on TEXT NOT NULL,
  ends_on TEXT NOT NULL,
  status TEXT NOT NULL DEFAULT 'active',
  visits_used INTEGER NOT NULL DEFAULT 0,
  price_paid INTEGER NOT NULL DEFAULT 0,
  sale_id INTEGER REFERENCES sales(id),
  frozen_on TEXT,
  auto_renew INTEGER NOT NULL DEFAULT 0,
  cancelled_reason TEXT,
  ${SYNC}
);
CREATE INDEX idx_gym_memberships_customer ON gym_memberships (customer_id, ends_on);
CREATE INDEX idx_gym_memberships_ends ON gym_memberships (ends_on, status);

CREATE TABLE gym_checkins (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  customer_id INTEGER NOT NULL REFERENCES customers(id) ON DELETE CASCADE,
  membership_id INTEGER REFERENCES gym_memberships(id),
  checked_in_at TEXT NOT NULL,
  user_id INTEGER,
  outcome TEXT NOT NULL, -- ok, warned, override, refused
  standing TEXT NOT NULL,
  reason TEXT,
  ${SYNC}
);
CREATE INDEX idx_gym_checkins_at ON gym_checkins (checked_in_at);
CREATE INDEX idx_gym_checkins_customer ON gym_checkins (customer_id, checked_in_at);

CREATE TABLE gym_classes (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL,
  trainer_id INTEGER,
  starts_at TEXT NOT NULL,
  duration_minutes INTEGER NOT NULL DEFAULT 60,
  capacity INTEGER NOT NULL DEFAULT 20,
  location TEXT,
  status TEXT NOT NULL DEFAULT 'scheduled', -- scheduled or cancelled
  notes TEXT,
  ${SYNC}
);
CREATE INDEX idx_gym_classes_starts ON gym_classes (starts_at);

CREATE TABLE gym_class_bookings (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  class_id INTEGER NOT NULL REFERENCES gym_classes(id) ON DELETE CASCADE,
  customer_id INTEGER NOT NULL REFERENCES customers(id) ON DELETE CASCADE,
  status TEXT NOT NULL DEFAULT 'booked', -- booked, attended, no_show, cancelled
  booked_at TEXT NOT NULL,
  UNIQUE (class_id, customer_id)
);
CREATE INDEX idx_gym_class_bookings_class ON gym_class_bookings (class_id);
`;

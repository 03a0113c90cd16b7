/*
 * Creates the tables behind the waiter floor: profiles, planned shifts, table assignments,
 * presence, alerts and a log. It also gives restaurant orders times for sent, ready and served,
 * and works out the first and last from existing kitchen tickets. Most of these tables refer to
 * users and lose their rows with the user; the log has no foreign keys, so its entries can outlive
 * the people, tables and orders they name.
 */
import type { Migration } from '../migrate.ts';
import { addPermissions, grantToHolders } from './permissions.ts';

/** Waiters: profiles, shifts, tables, presence, alerts, and how long an order took. */
export const waiters: Migration = {
  id: 48,
  name: 'waiters',
  up(db) {
    db.exec(SCHEMA);
    addPermissions(db, 'Restaurant', {
      'waiter.floor': 'Use the waiter floor screen: own tables, orders and alerts',
      'waiter.manage': 'Manage waiters, table assignments and shifts',
    });
    // Whoever could use the restaurant gets the floor screen, while managing waiters goes only
    // with restaurant.manage.
    grantToHolders(db, ['restaurant.use'], 'waiter.floor');
    grantToHolders(db, ['restaurant.manage'], 'waiter.manage');
  },
};

/**
 * The partial unique index stops a waiter from holding the same table twice at once, yet keeps any
 * number of ended assignments, and two waiters may share a table. An alert's dedupe_key is unique
 * per person, even after acknowledgement; alerts without a key are not limited. For old orders,
 * tickets created at 12:01 and 12:10 and completed at 12:20 and 12:31 give sent_at 12:01 and, if
 * the order was served, billing or closed, served_at 12:31. Orders without tickets keep NULL, and
 * ready_at is not filled in.
 */
const SCHEMA = `
CREATE TABLE waiter_profiles (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL UNIQUE REFERENCES users(id) ON DELETE CASCADE,
  code TEXT NOT NULL UNIQUE COLLATE NOCASE,
  phone TEXT,
  email TEXT,
  employment_status TEXT NOT NULL DEFAULT 'active',
  hired_on TEXT,
  colour TEXT,
  note TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);

CREATE TABLE waiter_shifts (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL REFERENCES users(id) ON DELETE CASCADE,
  starts_at TEXT NOT NULL,
  ends_at TEXT NOT NULL,
  section_id INTEGER REFERENCES restaurant_sections(id) ON DELETE SET NULL,
  note TEXT,
  created_by INTEGER,
  created_at TEXT NOT NULL
);
CREATE INDEX idx_waiter_shifts_user ON waiter_shifts (user_id, starts_at);
CREATE INDEX idx_waiter_shifts_time ON waiter_shifts (starts_at, ends_at);

-- A waiter's hold on a table.
CREATE TABLE waiter_assignments (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL REFERENCES users(id) ON DELETE CASCADE,
  table_id INTEGER NOT NULL REFERENCES restaurant_tables(id) ON DELETE CASCADE,
  role TEXT NOT NULL DEFAULT 'primary',
  assigned_by INTEGER,
  assigned_at TEXT NOT NULL,
  ended_at TEXT, -- empty while the assignment lasts
  ended_by INTEGER,
  note TEXT
);
CREATE INDEX idx_waiter_assignments_live ON waiter_assignments (table_id, ended_at);
CREATE INDEX idx_waiter_assignments_user ON waiter_assignments (user_id, ended_at);
CREATE UNIQUE INDEX idx_waiter_assignments_once ON waiter_assignments (user_id, table_id) WHERE ended_at IS NULL;

-- Whether a waiter is on the floor.
CREATE TABLE waiter_presence (
  user_id INTEGER PRIMARY KEY REFERENCES users(id) ON DELETE CASCADE,
  status TEXT NOT NULL DEFAULT 'off',
  signed_in_at TEXT,
  signed_out_at TEXT,
  last_seen_at TEXT,
  device TEXT -- where the waiter signed in
);

CREATE TABLE waiter_alerts (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL REFERENCES users(id) ON DELETE CASCADE,
  kind TEXT NOT NULL,
  priority TEXT NOT NULL DEFAULT 'normal',
  table_id INTEGER,
  order_id INTEGER,
  title TEXT NOT NULL,
  body TEXT,
  dedupe_key TEXT,
  created_at TEXT NOT NULL,
  seen_at TEXT,
  acknowledged_at TEXT
);
CREATE INDEX idx_waiter_alerts_user ON waiter_alerts (user_id, acknowledged_at, created_at);
CREATE UNIQUE INDEX idx_waiter_alerts_dedupe ON waiter_alerts (user_id, dedupe_key) WHERE dedupe_key IS NOT NULL;

CREATE TABLE waiter_log (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  level TEXT NOT NULL DEFAULT 'info',
  event TEXT NOT NULL,
  user_id INTEGER,
  table_id INTEGER,
  order_id INTEGER,
  detail TEXT,
  created_at TEXT NOT NULL
);
CREATE INDEX idx_waiter_log_time ON waiter_log (created_at);
CREATE INDEX idx_waiter_log_level ON waiter_log (level, created_at);

ALTER TABLE restaurant_orders ADD COLUMN sent_at TEXT;
ALTER TABLE restaurant_orders ADD COLUMN ready_at TEXT;
ALTER TABLE restaurant_orders ADD COLUMN served_at TEXT;
UPDATE restaurant_orders
SET sent_at = (SELECT MIN(created_at) FROM kitchen_tickets WHERE order_id = restaurant_orders.id);
UPDATE restaurant_orders
SET served_at = (SELECT MAX(completed_at) FROM kitchen_tickets WHERE order_id = restaurant_orders.id)
WHERE status IN ('served', 'billing', 'closed');
CREATE INDEX IF NOT EXISTS idx_rorders_waiter ON restaurant_orders (waiter_id, opened_at);
`;

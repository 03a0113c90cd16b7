/*
 * Holds the SQL for looking after fixed assets (service schedules and their log, repairs,
 * assignments, incidents and fuel) and for the wording of reminders. The fashionDesign migration
 * runs it last; its asset tables hang on fixed_assets, which the client records script has already
 * widened with condition and run hours. Costs sit on the row of the event, next to an optional
 * expense_id that the database does not check.
 */
import { SYNC } from '../syncColumns.ts';

/**
 * A schedule may have a day interval, an hour interval or both, as each is nullable. Deleting a
 * schedule deletes its log, while repairs, assignments and incidents block the deletion of their
 * asset when foreign keys are enforced. Reminder texts are unique per key and channel; audience is
 * not part of that rule, so one key on one channel cannot have separate texts for clients and
 * staff.
 */
export const EQUIPMENT = `
-- A service schedule of an asset, due every so many days or run hours.
CREATE TABLE asset_maintenance (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  asset_id INTEGER NOT NULL REFERENCES fixed_assets(id),
  task TEXT NOT NULL,
  interval_days INTEGER,
  interval_hours REAL,
  last_done_at TEXT,
  last_hours REAL,
  next_due_at TEXT,
  is_active INTEGER NOT NULL DEFAULT 1,
  ${SYNC}
);

CREATE TABLE asset_maintenance_log (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  maintenance_id INTEGER NOT NULL REFERENCES asset_maintenance(id) ON DELETE CASCADE,
  done_at TEXT NOT NULL,
  hours REAL,
  cost INTEGER NOT NULL DEFAULT 0,
  note TEXT,
  user_id INTEGER,
  expense_id INTEGER
);

CREATE TABLE asset_repairs (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  repair_no TEXT NOT NULL UNIQUE,
  asset_id INTEGER NOT NULL REFERENCES fixed_assets(id),
  fault TEXT NOT NULL,
  reported_by INTEGER,
  reported_at TEXT NOT NULL,
  technician TEXT,
  vendor TEXT,
  parts TEXT,
  cost INTEGER NOT NULL DEFAULT 0,
  downtime_hours REAL NOT NULL DEFAULT 0,
  status TEXT NOT NULL DEFAULT 'reported',
  resolved_at TEXT,
  expense_id INTEGER,
  ${SYNC}
);
CREATE INDEX idx_asset_repairs_asset ON asset_repairs (asset_id, status);

CREATE TABLE asset_assignments (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  asset_id INTEGER NOT NULL REFERENCES fixed_assets(id),
  user_id INTEGER,
  assigned_at TEXT NOT NULL,
  returned_at TEXT,
  note TEXT,
  ${SYNC}
);

CREATE TABLE asset_incidents (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  asset_id INTEGER NOT NULL REFERENCES fixed_assets(id),
  kind TEXT NOT NULL,
  incident_date TEXT NOT NULL,
  note TEXT,
  cost INTEGER NOT NULL DEFAULT 0,
  user_id INTEGER,
  ${SYNC}
);

-- Fuel bought for an asset such as a generator.
CREATE TABLE fuel_logs (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  asset_id INTEGER REFERENCES fixed_assets(id),
  log_date TEXT NOT NULL,
  litres REAL NOT NULL DEFAULT 0,
  cost INTEGER NOT NULL DEFAULT 0,
  hours_run REAL NOT NULL DEFAULT 0,
  note TEXT,
  expense_id INTEGER,
  user_id INTEGER,
  ${SYNC}
);

-- The wording of one reminder on one channel, to clients, staff or the owner.
CREATE TABLE reminder_templates (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  key TEXT NOT NULL,
  channel TEXT NOT NULL,
  audience TEXT NOT NULL DEFAULT 'client',
  enabled INTEGER NOT NULL DEFAULT 1,
  offset_minutes INTEGER NOT NULL DEFAULT 0,
  subject TEXT,
  body TEXT NOT NULL,
  ${SYNC},
  UNIQUE (key, channel)
);
`;

/*
 * Creates the tables for staff clock times and checklist runs, and gives users a commission rate,
 * in one SQL script that runs when the migration's up is called.
 */
import type { Migration } from '../migrate.ts';
import { SYNC } from './syncColumns.ts';

/** Time clock, commission and checklists. */
export const staff: Migration = {
  id: 24,
  name: 'staff',
  // SCHEMA is a const declared further down; that works because the arrow reads it when called,
  // after the module has loaded.
  up: (db) => db.exec(SCHEMA),
};

/**
 * An entry without clock_out is still open. SQLite accepts a new NOT NULL column only with a
 * non-null default, so existing users get a commission_rate of 0.
 */
const SCHEMA = `
CREATE TABLE time_clock (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL,
  clock_in TEXT NOT NULL,
  clock_out TEXT,
  note TEXT,
  edited_by INTEGER,
  ${SYNC}
);

CREATE TABLE checklist_runs (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  shift_id INTEGER REFERENCES cash_shifts(id),
  kind TEXT NOT NULL,
  items_json TEXT NOT NULL,
  user_id INTEGER NOT NULL REFERENCES users(id),
  created_at TEXT NOT NULL
);

ALTER TABLE users ADD COLUMN commission_rate REAL NOT NULL DEFAULT 0;

CREATE INDEX idx_time_clock_user ON time_clock (user_id, clock_in);
`;

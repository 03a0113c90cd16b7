/*
 * Creates the routes from a job type and station to a printer, and a log of print jobs with one
 * row for each printer aimed at. A job and its targets have separate statuses, so one printer can
 * fail while another succeeds.
 */
import type { Migration } from '../migrate.ts';

/** Which printer prints what, and every document that was sent to one. */
export const printRouting: Migration = {
  id: 4,
  name: 'print_routing',
  up: (db) => db.exec(SCHEMA),
};

/**
 * Deleting a printer profile removes its routes but not its history: a target has no foreign key
 * to the profile and keeps the printer's name itself. The unique index folds a NULL station into a
 * plain value, since SQLite would otherwise let NULLs repeat. Two routes for one job type, no
 * station and profile 3 therefore collide. An upsert has to name the same COALESCE expression as
 * its conflict target.
 */
const SCHEMA = `
CREATE TABLE print_routes (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  job_type TEXT NOT NULL,
  station TEXT,
  printer_profile_id INTEGER NOT NULL REFERENCES printer_profiles(id) ON DELETE CASCADE,
  copies INTEGER NOT NULL DEFAULT 1,
  is_active INTEGER NOT NULL DEFAULT 1,
  sort_order INTEGER NOT NULL DEFAULT 0,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);

CREATE TABLE print_jobs (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  job_type TEXT NOT NULL,
  station TEXT,
  reference TEXT,
  title TEXT NOT NULL,
  source TEXT,
  source_id INTEGER,
  status TEXT NOT NULL DEFAULT 'pending',
  document_html TEXT,
  user_id INTEGER,
  user_name TEXT,
  created_at TEXT NOT NULL,
  finished_at TEXT
);

CREATE TABLE print_job_targets (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  print_job_id INTEGER NOT NULL REFERENCES print_jobs(id) ON DELETE CASCADE,
  printer_profile_id INTEGER,
  printer_name TEXT NOT NULL,
  copies INTEGER NOT NULL DEFAULT 1,
  status TEXT NOT NULL DEFAULT 'pending',
  attempts INTEGER NOT NULL DEFAULT 0,
  sent_at TEXT,
  error_code TEXT,
  error_message TEXT
);

CREATE UNIQUE INDEX idx_print_routes_unique ON print_routes (job_type, COALESCE(station, ''), printer_profile_id);
CREATE INDEX idx_print_routes_lookup ON print_routes (job_type, is_active);
CREATE INDEX idx_print_jobs_created ON print_jobs (created_at DESC);
CREATE INDEX idx_print_jobs_status ON print_jobs (status, created_at DESC);
CREATE INDEX idx_print_job_targets_job ON print_job_targets (print_job_id);
`;

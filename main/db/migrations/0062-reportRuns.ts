/*
 * Creates a log of report runs and adds an html column to the notification outbox, empty for
 * messages already there.
 */
import type { Migration } from '../migrate.ts';

/** What each scheduled report did, and e-mails with a layout. */
export const reportRuns: Migration = {
  id: 62,
  name: 'report_runs',
  up: (db) => db.exec(SCHEMA),
};

/**
 * A run keeps its own report_key, name and period, and schedule_id is optional without a foreign
 * key, so the row can outlive its schedule.
 */
const SCHEMA = `
-- One run of a report schedule, or a test run.
CREATE TABLE report_runs (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  schedule_id INTEGER,
  report_key TEXT NOT NULL,
  name TEXT NOT NULL,
  period_from TEXT NOT NULL,
  period_to TEXT NOT NULL,
  status TEXT NOT NULL,
  is_test INTEGER NOT NULL DEFAULT 0,
  checks_json TEXT NOT NULL DEFAULT '[]',
  summary_json TEXT,
  error TEXT,
  queued INTEGER NOT NULL DEFAULT 0,
  created_at TEXT NOT NULL
);
CREATE INDEX idx_report_runs_schedule ON report_runs (schedule_id, created_at);
CREATE INDEX idx_report_runs_created ON report_runs (created_at);

ALTER TABLE notification_outbox ADD COLUMN html TEXT;
`;

/*
 * Creates three tables: the notices themselves, what each user did with them, and the actions to
 * report back.
 */
import type { Migration } from '../migrate.ts';

/** Notices from the cloud service, and who saw, dismissed or acknowledged them. */
export const platformNotices: Migration = {
  id: 63,
  name: 'platform_notices',
  up: (db) => db.exec(SCHEMA),
};

/**
 * The views table is keyed by notice and user without the version, so a person has one row per
 * notice and a newer version has to overwrite it. Receipts have no such key, so one person can
 * have several for the same notice, such as seen and then dismissed.
 */
const SCHEMA = `
-- A notice as last fetched.
CREATE TABLE platform_notices (
  id INTEGER PRIMARY KEY,
  version TEXT NOT NULL,
  severity TEXT NOT NULL DEFAULT 'info', -- critical and warning come before info
  display TEXT NOT NULL DEFAULT 'once', -- how often it shows: once, until_acknowledged, every_sign_in or daily
  staff TEXT NOT NULL DEFAULT 'everyone', -- everyone or managers
  starts_at TEXT,
  ends_at TEXT,
  link_url TEXT,
  content_json TEXT NOT NULL,
  fetched_at TEXT NOT NULL
);

-- What one person did with one version of a notice.
CREATE TABLE platform_notice_views (
  notice_id INTEGER NOT NULL,
  user_id INTEGER NOT NULL REFERENCES users(id),
  version TEXT NOT NULL,
  last_shown_at TEXT,
  dismissed_at TEXT,
  acknowledged_at TEXT,
  PRIMARY KEY (notice_id, user_id)
);

-- An action to report back to the cloud service.
CREATE TABLE platform_notice_receipts (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  notice_id INTEGER NOT NULL,
  user_id INTEGER NOT NULL,
  action TEXT NOT NULL CHECK (action IN ('seen', 'dismissed', 'acknowledged')),
  at TEXT NOT NULL
);
`;

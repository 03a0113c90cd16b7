/*
 * Creates the table of label layouts, each with its settings as JSON.
 */
import type { Migration } from '../migrate.ts';
import { SYNC } from './syncColumns.ts';

/** Saved label layouts. */
export const labelTemplates: Migration = {
  id: 10,
  name: 'label_templates',
  up: (db) => db.exec(SCHEMA),
};

/**
 * No constraint limits is_default, so setting it on one layout means clearing it on the others.
 */
const SCHEMA = `
CREATE TABLE label_templates (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL,
  is_default INTEGER NOT NULL DEFAULT 0, -- at most one layout
  config_json TEXT NOT NULL DEFAULT '{}',
  details_at TEXT,
  ${SYNC}
);
`;

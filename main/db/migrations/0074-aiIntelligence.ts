/*
 * Creates the table of daily briefs and four permissions for the assistant, then hands these out
 * by role. Administrators and owners get all four. The schema and the permissions come before the
 * grants that name them.
 */
import type { Migration } from '../migrate.ts';
import { addPermissions, grantToRole } from './permissions.ts';

/** The assistant's daily brief. */
export const aiIntelligence: Migration = {
  id: 74,
  name: 'ai_intelligence',
  up(db) {
    db.exec(SCHEMA);
    addPermissions(db, 'AI assistant', {
      'ai.proposals.approve': 'Approve or discard drafts the AI assistant prepared, run as this person',
      'ai.insights.view':
        'See what the assistant noticed on its own: findings, alerts and the data health check',
      'ai.insights.staff':
        'See findings about individual staff members (voids, discounts, drawer differences)',
      'ai.brief.manage': 'Set up the daily brief: when it goes, how, and to whom',
    });
    for (const role of ['administrator', 'owner']) {
      grantToRole(
        db,
        role,
        'ai.proposals.approve',
        'ai.insights.view',
        'ai.insights.staff',
        'ai.brief.manage',
      );
    }
    // Managers may decide on drafts and see findings, but are not granted the ones about
    // individual staff or the setup of the brief.
    grantToRole(db, 'manager', 'ai.proposals.approve', 'ai.insights.view');
    grantToRole(db, 'accountant', 'ai.insights.view');
  },
};

/**
 * The UNIQUE brief_date allows one brief a day, so making it again for the same date has to update
 * the row.
 */
const SCHEMA = `
CREATE TABLE ai_briefs (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  brief_date TEXT NOT NULL UNIQUE,
  title TEXT NOT NULL DEFAULT '',
  body TEXT NOT NULL DEFAULT '',
  summary TEXT,
  payload_json TEXT NOT NULL DEFAULT '{}',
  sent_channels TEXT NOT NULL DEFAULT '[]', -- JSON array of the channels it went out on
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
`;

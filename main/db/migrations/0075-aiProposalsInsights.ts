/*
 * Creates the tables for the assistant's drafts, its findings and the weight of each kind of
 * finding. A proposal begins as a draft with a required expiry and ends up in one of the other
 * states, and may point to the finding it answers. Findings and tuning rows meet through code, not
 * through a foreign key.
 */
import type { Migration } from '../migrate.ts';

/** Drafts that wait for a person to approve them, and what the assistant noticed by itself. */
export const aiProposalsInsights: Migration = {
  id: 75,
  name: 'ai_proposals_insights',
  up: (db) => db.exec(SCHEMA),
};

/**
 * Deleting a conversation clears conversation_id and keeps the proposal, while message_id and
 * insight_id have no foreign key and may outlive their rows. The CHECKs refuse a status or
 * severity outside their lists, so a new value needs a change to the table. Severity is text and
 * sorts as high, low, medium, so ordering by it does not rank findings.
 */
const SCHEMA = `
CREATE TABLE ai_proposals (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  branch_id INTEGER,
  conversation_id INTEGER REFERENCES ai_conversations(id) ON DELETE SET NULL,
  message_id INTEGER,
  insight_id INTEGER, -- the finding it answers, when it came from one
  kind TEXT NOT NULL,
  title TEXT NOT NULL DEFAULT '',
  payload_json TEXT NOT NULL DEFAULT '{}',
  rationale TEXT NOT NULL DEFAULT '',
  evidence_json TEXT NOT NULL DEFAULT '{}',
  status TEXT NOT NULL DEFAULT 'draft' CHECK (status IN ('draft', 'approved', 'discarded', 'expired', 'failed')),
  created_by_user_id INTEGER REFERENCES users(id),
  decided_by_user_id INTEGER REFERENCES users(id),
  decided_at TEXT,
  result_ref TEXT,
  error TEXT,
  expires_at TEXT NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX idx_ai_proposals_status ON ai_proposals (status, expires_at);
CREATE INDEX idx_ai_proposals_conversation ON ai_proposals (conversation_id, message_id);

CREATE TABLE ai_insights (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE,
  branch_id INTEGER,
  code TEXT NOT NULL,
  severity TEXT NOT NULL DEFAULT 'low' CHECK (severity IN ('low', 'medium', 'high')),
  fingerprint TEXT NOT NULL UNIQUE, -- one row per distinct finding: a finding seen again updates its row
  about_staff INTEGER NOT NULL DEFAULT 0, -- 1 when it is about an individual staff member
  payload_json TEXT NOT NULL DEFAULT '{}',
  explanation TEXT,
  status TEXT NOT NULL DEFAULT 'new' CHECK (status IN ('new', 'seen', 'dismissed', 'snoozed', 'useful', 'not_useful')),
  snooze_until TEXT,
  last_seen_at TEXT NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX idx_ai_insights_status ON ai_insights (status, severity, last_seen_at);

CREATE TABLE ai_insight_tuning (
  code TEXT NOT NULL PRIMARY KEY,
  useful INTEGER NOT NULL DEFAULT 0,
  not_useful INTEGER NOT NULL DEFAULT 0,
  multiplier REAL NOT NULL DEFAULT 1, -- the weight the detector's findings get
  updated_at TEXT NOT NULL
);
`;

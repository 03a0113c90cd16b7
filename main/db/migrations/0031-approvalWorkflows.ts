/*
 * Stores documents that need approval level by level, with a request row for the state of the
 * whole and a step row for each decision taken.
 */
import type { Migration } from '../migrate.ts';
import { SYNC } from './syncColumns.ts';

/** Documents that several people approve in turn. */
export const approvalWorkflows: Migration = {
  id: 31,
  name: 'approval_workflows',
  // Reads SCHEMA at call time, so its declaration below is already set.
  up: (db) => db.exec(SCHEMA),
};

/**
 * The partial unique index allows one pending request per area and entity_id; decided ones stay as
 * history, and a new request can follow them. A request starts at level 1 and carries its own
 * levels_json and total_levels. The status index uses created_at, which is not listed here and so
 * has to come from SYNC. Steps are deleted with their request.
 */
const SCHEMA = `
-- One document waiting for, or decided by, the approval levels of its area.
CREATE TABLE approval_requests (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  area TEXT NOT NULL,
  entity_id INTEGER NOT NULL,
  reference TEXT NOT NULL,
  summary TEXT,
  amount INTEGER NOT NULL DEFAULT 0,
  status TEXT NOT NULL DEFAULT 'pending',
  current_level INTEGER NOT NULL DEFAULT 1,
  total_levels INTEGER NOT NULL,
  levels_json TEXT NOT NULL,
  distinct_approvers INTEGER NOT NULL DEFAULT 1, -- a person who approved one level may not approve another
  requested_by INTEGER NOT NULL,
  decided_at TEXT,
  ${SYNC}
);
CREATE INDEX idx_approval_requests_entity ON approval_requests (area, entity_id, status);
CREATE INDEX idx_approval_requests_status ON approval_requests (status, created_at);
CREATE UNIQUE INDEX idx_approval_requests_pending ON approval_requests (area, entity_id) WHERE status = 'pending';

CREATE TABLE approval_steps (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  request_id INTEGER NOT NULL REFERENCES approval_requests(id) ON DELETE CASCADE,
  level_no INTEGER NOT NULL,
  level_name TEXT NOT NULL,
  decision TEXT NOT NULL,
  user_id INTEGER NOT NULL,
  note TEXT,
  created_at TEXT NOT NULL
);
CREATE INDEX idx_approval_steps_request ON approval_steps (request_id, level_no);
`;

/*
 * Adds marketing consent to customers and creates tables for leads, activities, segments and
 * campaigns, each with the shared SYNC columns. Leads and activities belong to a customer and are
 * deleted with the customer row. An activity points to its lead, and a campaign to its segment, by
 * uuid.
 */
import type { Migration } from '../migrate.ts';
import { SYNC } from './syncColumns.ts';

/** Marketing consent, leads, activities, segments and campaigns. */
export const crm: Migration = {
  id: 56,
  name: 'crm',
  up: (db) => db.exec(SCHEMA),
};

/**
 * SQLite accepts a new NOT NULL column only with a default that is not NULL, and the default of 0
 * means existing customers start without consent and with no consent time. The uuid references are
 * plain text without foreign keys, so the database neither checks them nor stops a segment or lead
 * from being deleted while something still names it.
 */
const SCHEMA = `
ALTER TABLE customers ADD COLUMN marketing_consent INTEGER NOT NULL DEFAULT 0;
ALTER TABLE customers ADD COLUMN marketing_consent_at TEXT;

CREATE TABLE crm_leads (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  lead_no TEXT NOT NULL UNIQUE,
  customer_id INTEGER NOT NULL REFERENCES customers(id) ON DELETE CASCADE,
  title TEXT NOT NULL,
  stage TEXT NOT NULL DEFAULT 'new', -- new, contacted, qualified, proposal, won, lost
  value INTEGER NOT NULL DEFAULT 0,
  source TEXT, -- where it came from: walk_in, referral, website, social, phone or other
  owner_id INTEGER,
  expected_close_on TEXT,
  closed_at TEXT,
  lost_reason TEXT,
  notes TEXT,
  ${SYNC}
);
CREATE INDEX idx_crm_leads_stage ON crm_leads (stage);
CREATE INDEX idx_crm_leads_customer ON crm_leads (customer_id);
CREATE INDEX idx_crm_leads_owner ON crm_leads (owner_id);

CREATE TABLE crm_activities (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  customer_id INTEGER NOT NULL REFERENCES customers(id) ON DELETE CASCADE,
  lead_uuid TEXT, -- the lead it concerns, by uuid
  kind TEXT NOT NULL, -- call, email, whatsapp, meeting, visit, note
  summary TEXT NOT NULL,
  user_id INTEGER,
  due_at TEXT,
  done_at TEXT,
  ${SYNC}
);
CREATE INDEX idx_crm_activities_customer ON crm_activities (customer_id);
CREATE INDEX idx_crm_activities_due ON crm_activities (due_at, done_at);

CREATE TABLE crm_segments (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL,
  rules_json TEXT NOT NULL DEFAULT '{}', -- the segment's filter as JSON
  ${SYNC}
);

CREATE TABLE crm_campaigns (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL,
  segment_uuid TEXT NOT NULL, -- the segment, by uuid
  channel TEXT NOT NULL, -- email, whatsapp or sms
  subject TEXT,
  body TEXT NOT NULL,
  status TEXT NOT NULL DEFAULT 'draft', -- draft or sent
  sent_at TEXT,
  sent_by INTEGER,
  recipients INTEGER NOT NULL DEFAULT 0,
  skipped INTEGER NOT NULL DEFAULT 0,
  ${SYNC}
);
`;

/*
 * Tracks finished food from the moment it is ready until somebody collects it. A pickup row holds
 * the current state of a ticket, with its count of nudges, and a nudge row records each single
 * call; alerts gain the ticket, station and nudge number they belong to.
 */
import type { Migration } from '../migrate.ts';

/** Ready food at the pass, and the calls to collect it. */
export const waiterNudges: Migration = {
  id: 49,
  name: 'waiter_nudges',
  up: (db) => db.exec(SCHEMA),
};

/**
 * The ticket is the primary key of a pickup, so it can have only one. Deleting a ticket removes
 * its pickup, but the nudges have no foreign key and remain.
 */
const SCHEMA = `
-- Food ready at the pass, one row per kitchen ticket.
CREATE TABLE waiter_pickups (
  ticket_id INTEGER PRIMARY KEY REFERENCES kitchen_tickets(id) ON DELETE CASCADE,
  order_id INTEGER NOT NULL,
  table_id INTEGER,
  station TEXT,
  ready_at TEXT NOT NULL,
  nudges INTEGER NOT NULL DEFAULT 0,
  last_nudge_at TEXT,
  last_nudge_by INTEGER,
  escalated_at TEXT,
  picked_up_at TEXT,
  picked_up_by INTEGER
);
CREATE INDEX idx_waiter_pickups_waiting ON waiter_pickups (picked_up_at, escalated_at);
CREATE INDEX idx_waiter_pickups_order ON waiter_pickups (order_id);

-- One call to collect a ready ticket.
CREATE TABLE waiter_nudges (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  ticket_id INTEGER NOT NULL,
  order_id INTEGER NOT NULL,
  table_id INTEGER,
  nudge_no INTEGER NOT NULL, -- 1, 2, ... for the ticket
  mode TEXT NOT NULL, -- manual, auto or escalation
  by_user_id INTEGER,
  delivered_to INTEGER NOT NULL DEFAULT 0,
  created_at TEXT NOT NULL
);
CREATE INDEX idx_waiter_nudges_ticket ON waiter_nudges (ticket_id);
CREATE INDEX idx_waiter_nudges_time ON waiter_nudges (created_at);

ALTER TABLE waiter_alerts ADD COLUMN ticket_id INTEGER;
ALTER TABLE waiter_alerts ADD COLUMN nudge_no INTEGER NOT NULL DEFAULT 0;
ALTER TABLE waiter_alerts ADD COLUMN station TEXT;
CREATE INDEX idx_waiter_alerts_ticket ON waiter_alerts (ticket_id);
`;

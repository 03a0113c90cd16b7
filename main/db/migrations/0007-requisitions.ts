/*
 * Creates requisitions and their lines, which are deleted with them. A requisition records who
 * asked, who decided and, through expense_id, the expense that came of it.
 */
import type { Migration } from '../migrate.ts';
import { SYNC } from './syncColumns.ts';

/** Requests to spend money. */
export const requisitions: Migration = {
  id: 7,
  name: 'requisitions',
  up: (db) => db.exec(SCHEMA),
};

/**
 * An expense can belong to one requisition at most, and any number may have none yet. The header's
 * category may be empty, but a line must have one. In the index on status and needed_by,
 * requisitions without a date come before the dated ones, because NULL sorts lowest.
 */
const SCHEMA = `
CREATE TABLE expense_requisitions (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  reference_no TEXT NOT NULL UNIQUE,
  status TEXT NOT NULL DEFAULT 'draft',
  title TEXT NOT NULL,
  reason TEXT,
  needed_by TEXT,
  amount INTEGER NOT NULL DEFAULT 0,
  category_id INTEGER REFERENCES expense_categories(id),
  requested_by INTEGER NOT NULL,
  decided_by INTEGER,
  decided_at TEXT,
  decision_note TEXT,
  expense_id INTEGER REFERENCES expenses(id),
  ${SYNC}
);

CREATE TABLE expense_requisition_items (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  requisition_id INTEGER NOT NULL REFERENCES expense_requisitions(id) ON DELETE CASCADE,
  category_id INTEGER NOT NULL REFERENCES expense_categories(id),
  description TEXT,
  quantity REAL NOT NULL DEFAULT 1,
  unit_amount INTEGER NOT NULL,
  amount INTEGER NOT NULL,
  sort_order INTEGER NOT NULL DEFAULT 0
);

CREATE INDEX idx_requisitions_status ON expense_requisitions (status, needed_by);
CREATE INDEX idx_requisitions_requester ON expense_requisitions (requested_by);
CREATE UNIQUE INDEX idx_requisitions_expense ON expense_requisitions (expense_id) WHERE expense_id IS NOT NULL;
CREATE INDEX idx_requisition_items_requisition ON expense_requisition_items (requisition_id);
`;

/*
 * Adds the lines of an expense, which belong to it and are deleted with it.
 */
import type { Migration } from '../migrate.ts';

/** One expense may be split over several categories. */
export const expenseItems: Migration = {
  id: 5,
  name: 'expense_items',
  up: (db) => db.exec(SCHEMA),
};

/**
 * amount is stored, not worked out by the database: 1.5 at a unit_amount of 333 makes 499.5, and
 * SQLite would keep that fraction even in an INTEGER column.
 */
const SCHEMA = `
CREATE TABLE expense_items (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  expense_id INTEGER NOT NULL REFERENCES expenses(id) ON DELETE CASCADE,
  category_id INTEGER NOT NULL REFERENCES expense_categories(id),
  description TEXT,
  quantity REAL NOT NULL DEFAULT 1,
  unit_amount INTEGER NOT NULL,
  amount INTEGER NOT NULL,
  sort_order INTEGER NOT NULL DEFAULT 0
);

CREATE INDEX idx_expense_items_expense ON expense_items (expense_id);
`;

import type { Migration } from '../migrate.ts';

/** A stock count is applied line by line in the background. */
export const countRuns: Migration = {
  id: 13,
  name: 'count_runs',
  up: (db) => db.exec(SCHEMA),
};

const SCHEMA = `
ALTER TABLE stock_count_items ADD COLUMN applied_at TEXT;
ALTER TABLE stock_count_items ADD COLUMN applied_difference REAL;
ALTER TABLE stock_counts ADD COLUMN run_error TEXT;
ALTER TABLE stock_counts ADD COLUMN run_started_at TEXT;

CREATE INDEX idx_count_items_pending ON stock_count_items (count_id, applied_at);
`;

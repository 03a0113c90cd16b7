/*
 * Extends the existing sales tables and adds indexes, without creating a table or rewriting old
 * amounts.
 */
import type { Migration } from '../migrate.ts';

/** Who gave a discount and why, and indexes for the busiest reads. */
export const attribution: Migration = {
  id: 8,
  name: 'attribution',
  up: (db) => db.exec(SCHEMA),
};

/**
 * is_comp must be added before the partial index that tests it. It needs its default because
 * SQLite refuses a new NOT NULL column without one, and older lines read 0. A line with no
 * discount but is_comp 1 is in that index, a line with 0 in both isn't, and a query can use the
 * index only if its own condition implies the same test.
 */
const SCHEMA = `
ALTER TABLE sale_items ADD COLUMN discount_reason TEXT;
ALTER TABLE sale_items ADD COLUMN is_comp INTEGER NOT NULL DEFAULT 0;
ALTER TABLE sale_items ADD COLUMN approved_by INTEGER;
ALTER TABLE sales ADD COLUMN discount_reason TEXT;
ALTER TABLE sales ADD COLUMN discount_approved_by INTEGER;

CREATE INDEX idx_bundle_items_bundle ON product_bundle_items (bundle_product_id);
CREATE INDEX idx_bundle_items_component ON product_bundle_items (component_product_id);
CREATE INDEX idx_sale_items_given_away ON sale_items (sale_id) WHERE discount_amount > 0 OR is_comp = 1;
CREATE INDEX idx_sales_shift_status ON sales (shift_id, status);
CREATE INDEX idx_sales_date_status ON sales (sale_date, status);
CREATE INDEX idx_sale_payments_method ON sale_payments (payment_method_id);
CREATE INDEX idx_journal_lines_entry ON journal_lines (entry_id);
CREATE INDEX idx_returns_sale ON sale_returns (sale_id);
CREATE INDEX idx_returns_user ON sale_returns (user_id, created_at);
CREATE INDEX idx_return_items_return ON sale_return_items (return_id);
CREATE INDEX idx_expenses_shift ON expenses (shift_id);
`;

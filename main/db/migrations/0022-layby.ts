/*
 * Creates the payments on lay-bys, marks held sales as lay-bys and adds the payment method that
 * settles them.
 */
import type { Migration } from '../migrate.ts';

/** Lay-by: a held sale that is paid bit by bit. */
export const layby: Migration = {
  id: 22,
  name: 'layby',
  up: (db) => db.exec(SCHEMA),
};

/**
 * held_sale_id has no foreign key, so payments can outlast the held sale they were made on. The
 * payment method is inserted only if no method has the code layby, and one that is already there
 * keeps its settings.
 */
const SCHEMA = `
CREATE TABLE layby_payments (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  held_sale_id INTEGER NOT NULL,
  amount INTEGER NOT NULL,
  payment_method_id INTEGER NOT NULL REFERENCES payment_methods(id),
  user_id INTEGER NOT NULL REFERENCES users(id),
  applied_sale_id INTEGER REFERENCES sales(id),
  refunded_at TEXT,
  created_at TEXT NOT NULL,
  branch_id INTEGER, -- that took it
  shift_uuid TEXT -- in which it was taken, also by a colleague
);

ALTER TABLE held_sales ADD COLUMN layby INTEGER NOT NULL DEFAULT 0;
ALTER TABLE held_sales ADD COLUMN due_date TEXT;
ALTER TABLE held_sales ADD COLUMN quote_uuid TEXT;

CREATE INDEX idx_layby_payments_held ON layby_payments (held_sale_id);

-- Settles what was paid on a lay-by once it becomes a sale. Inactive, so that the till never offers it.
INSERT INTO payment_methods (code, name, kind, opens_drawer, is_active, sort_order)
SELECT 'layby', 'Paid on lay-by', 'custom', 0, 0, 99
WHERE NOT EXISTS (SELECT 1 FROM payment_methods WHERE code = 'layby');
`;

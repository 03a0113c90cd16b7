/*
 * Creates the groups and their product prices, then links customers, promotions and gift cards to
 * a group, and sale lines to a promotion.
 */
import type { Migration } from '../migrate.ts';
import { SYNC } from './syncColumns.ts';

/** Customer groups with prices of their own. */
export const customerGroups: Migration = {
  id: 16,
  name: 'customer_groups',
  up: (db) => db.exec(SCHEMA),
};

/**
 * A group has one price at most for a product, and variants have none of their own. Deleting a
 * group removes its prices, but a customer, promotion or gift card in it blocks that where foreign
 * keys are enforced. The added references stay nullable, as SQLite requires when foreign keys are
 * on.
 */
const SCHEMA = `
CREATE TABLE customer_groups (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL,
  description TEXT,
  color TEXT,
  sort_order INTEGER NOT NULL DEFAULT 0,
  ${SYNC}
);

CREATE TABLE customer_group_prices (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  group_id INTEGER NOT NULL REFERENCES customer_groups(id) ON DELETE CASCADE,
  product_id INTEGER NOT NULL REFERENCES products(id) ON DELETE CASCADE,
  price INTEGER NOT NULL,
  UNIQUE (group_id, product_id)
);

ALTER TABLE customers ADD COLUMN customer_group_id INTEGER REFERENCES customer_groups(id);
ALTER TABLE promotions ADD COLUMN customer_group_id INTEGER REFERENCES customer_groups(id);
ALTER TABLE gift_cards ADD COLUMN customer_group_id INTEGER REFERENCES customer_groups(id);
ALTER TABLE sale_items ADD COLUMN promotion_id INTEGER REFERENCES promotions(id);

CREATE INDEX idx_group_prices_product ON customer_group_prices (product_id);
CREATE INDEX idx_customers_group ON customers (customer_group_id);
`;

/*
 * Extends modifier groups, their options and the links between products and groups, then fills the
 * new sort orders from existing ids. All of it is one SQL script, whose updates rely on the
 * columns added above them.
 */
import type { Migration } from '../migrate.ts';

/** Options get an order, a default, free choices and an ingredient; existing menus keep the order they had. */
export const productModifiers: Migration = {
  id: 37,
  name: 'product_modifiers',
  up: (db) => db.exec(SCHEMA),
};

/**
 * Each sort_order starts at 0 for existing rows, which would leave their order undefined, so the
 * ids are copied in: groups 3 and 7 get 3 and 7. Links take group_id.
 */
const SCHEMA = `
ALTER TABLE modifier_groups ADD COLUMN sort_order INTEGER NOT NULL DEFAULT 0;
ALTER TABLE modifier_groups ADD COLUMN free_quantity INTEGER NOT NULL DEFAULT 0; -- how many options cost nothing, the cheapest first
ALTER TABLE modifier_options ADD COLUMN ingredient_product_id INTEGER REFERENCES products(id) ON DELETE SET NULL;
ALTER TABLE modifier_options ADD COLUMN ingredient_quantity REAL NOT NULL DEFAULT 0;
ALTER TABLE modifier_options ADD COLUMN is_default INTEGER NOT NULL DEFAULT 0;
ALTER TABLE modifier_options ADD COLUMN is_active INTEGER NOT NULL DEFAULT 1;
ALTER TABLE modifier_options ADD COLUMN sort_order INTEGER NOT NULL DEFAULT 0;
ALTER TABLE product_modifier_groups ADD COLUMN sort_order INTEGER NOT NULL DEFAULT 0;

UPDATE modifier_groups SET sort_order = id;
UPDATE modifier_options SET sort_order = id;
UPDATE product_modifier_groups SET sort_order = group_id;

CREATE INDEX IF NOT EXISTS idx_modifier_options_group ON modifier_options (group_id, sort_order);
CREATE INDEX IF NOT EXISTS idx_product_modifier_groups_group ON product_modifier_groups (group_id);
`;

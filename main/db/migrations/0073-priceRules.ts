import type { Migration } from '../migrate.ts';
import { addMissingColumns } from './syncColumns.ts';

/** A product may be priced from its cost: a markup or a margin, by percent or flat. */
export const priceRules: Migration = {
  id: 73,
  name: 'price_rules',
  up(db) {
    for (const table of ['products', 'purchase_order_items']) {
      addMissingColumns(db, table, {
        price_basis: 'TEXT',
        price_rule_kind: 'TEXT',
        price_rule_value: 'REAL',
      });
    }
  },
};

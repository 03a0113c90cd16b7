import type { Migration } from '../migrate.ts';

/**
 * A bundle or a dish with a recipe sells its components and has no stock of its own. One that stands in another set
 * keeps its flag: the till refuses that set, and would otherwise sell it without taking anything from stock.
 */
export const setsWithoutStock: Migration = {
  id: 86,
  name: 'sets_without_stock',
  up(db) {
    db.exec(`UPDATE products SET track_stock = 0 WHERE product_type IN ('bundle', 'composite')
      AND id NOT IN (SELECT component_product_id FROM product_bundle_items)`);
  },
};

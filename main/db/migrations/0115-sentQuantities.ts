import type { Migration } from '../migrate.ts';

/** Another computer may divide a dish before it hears that the kitchen has it. Its parts are then at the kitchen too. */
export const sentQuantities: Migration = {
  id: 115,
  name: 'sent_quantities',
  up: (db) =>
    db.exec(`ALTER TABLE restaurant_order_items
ADD COLUMN sent_quantity REAL; -- how much the kitchen was told of, which is more than \`quantity\` once the line is divided`),
};

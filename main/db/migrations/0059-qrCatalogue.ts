import type { Migration } from '../migrate.ts';

/** Guests order ahead and collect at the counter. */
export const qrCatalogue: Migration = {
  id: 59,
  name: 'qr_catalogue',
  up: (db) => db.exec(SCHEMA),
};

const SCHEMA = `
ALTER TABLE qr_orders ADD COLUMN channel TEXT NOT NULL DEFAULT 'table'; -- table or counter
ALTER TABLE qr_orders ADD COLUMN held_sale_id INTEGER; -- what an accepted counter order became; gone once it is sold
`;

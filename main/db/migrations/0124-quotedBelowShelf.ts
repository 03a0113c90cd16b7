import type { Migration } from '../migrate.ts';

/** A quote that is honoured after the price went up gives nothing away. */
export const quotedBelowShelf: Migration = {
  id: 124,
  name: 'quoted_below_shelf',
  up: (db) =>
    db.exec(`ALTER TABLE invoice_items
ADD COLUMN list_price INTEGER; -- what the goods cost anybody when they were quoted`),
};

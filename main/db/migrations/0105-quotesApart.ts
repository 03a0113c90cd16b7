import type { Migration } from '../migrate.ts';

/** When somebody last changed what a quote offers or sent it, so that it stays as it was sold on another computer. */
export const quotesApart: Migration = {
  id: 105,
  name: 'quotes_apart',
  up(db) {
    db.exec('ALTER TABLE invoices ADD COLUMN ordered_at TEXT');
  },
};

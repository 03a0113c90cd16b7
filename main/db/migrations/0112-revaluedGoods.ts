import type { Migration } from '../migrate.ts';

/** Other computers compare what the stock of each product has been posted at with what it is worth. */
export const revaluedGoods: Migration = {
  id: 112,
  name: 'revalued_goods',
  up: (db) =>
    db.exec(
      `ALTER TABLE journal_entries ADD COLUMN revalued TEXT; -- JSON: what it added to the value of which products' stock, beyond their movements`,
    ),
};

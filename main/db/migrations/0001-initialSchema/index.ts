/*
 * Joins the family texts into the migration with id 1, which hands them to the database one after
 * another. A database that has recorded id 1 skips it, so an edit to a family text reaches new
 * databases alone.
 */
import type { Migration } from '../../migrate.ts';
import { BUSINESS } from './business.ts';
import { CATALOGUE } from './catalogue.ts';
import { CUSTOMERS } from './customers.ts';
import { HOUSEKEEPING } from './housekeeping.ts';
import { LEDGER } from './ledger.ts';
import { PEOPLE } from './people.ts';
import { PURCHASING } from './purchasing.ts';
import { RESTAURANT } from './restaurant.ts';
import { SALES } from './sales.ts';
import { SERVICES } from './services.ts';
import { STOCK } from './stock.ts';

/** The tables that the program began with, by family. */
export const initialSchema: Migration = {
  id: 1,
  name: 'initial_schema',
  up(db) {
    // A family may reference a table made later in this list, as products does with suppliers,
    // because SQLite checks references when rows are written and not when a table is created.
    for (const family of [
      PEOPLE,
      BUSINESS,
      CATALOGUE,
      STOCK,
      CUSTOMERS,
      SALES,
      LEDGER,
      PURCHASING,
      RESTAURANT,
      SERVICES,
      HOUSEKEEPING,
    ])
      db.exec(family);
  },
};

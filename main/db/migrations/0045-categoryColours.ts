import type { Migration } from '../migrate.ts';
import { addMissingColumns } from './syncColumns.ts';

/** Colours of categories, written one way: # and six small hexadecimal digits. */
export const categoryColours: Migration = {
  id: 45,
  name: 'category_colours',
  up(db) {
    addMissingColumns(db, 'categories', { color: 'TEXT' });
    db.exec(`
      UPDATE categories SET color = NULL WHERE TRIM(color) NOT GLOB '#[0-9A-Fa-f][0-9A-Fa-f][0-9A-Fa-f][0-9A-Fa-f][0-9A-Fa-f][0-9A-Fa-f]';
      UPDATE categories SET color = LOWER(TRIM(color)) WHERE color <> LOWER(TRIM(color));
    `);
  },
};

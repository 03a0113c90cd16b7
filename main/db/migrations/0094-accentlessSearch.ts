import { searchWords } from '../../../shared/fold.ts';
import type { Migration } from '../migrate.ts';

/** Lets the products that are there be found without their accents. Each computer does it for itself. */
export const accentlessSearch: Migration = {
  id: 94,
  name: 'accentless_search',
  up(db) {
    const update = db.prepare('UPDATE products SET search_text = ? WHERE id = ?');
    const accented = db
      .prepare<{ id: number; search_text: string }>(
        `SELECT id, search_text FROM products WHERE search_text GLOB '*[^ -~]*'`,
      )
      .all();
    for (const { id, search_text } of accented) update.run(searchWords(search_text), id);
  },
};

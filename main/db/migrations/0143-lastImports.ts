import type { Migration } from '../migrate.ts';

/** A file that is corrected and brought again repeats what it said before, which is older than what was changed here since. */
export const lastImports: Migration = {
  id: 143,
  name: 'last_imports',
  up: (db) =>
    db.exec(`
CREATE TABLE last_imports (
  product_id INTEGER PRIMARY KEY REFERENCES products(id) ON DELETE CASCADE,
  listed_as TEXT, -- the codes and the name that the file gave the product, as JSON
  cells TEXT NOT NULL -- what it said in each column, as JSON
);
CREATE INDEX idx_last_imports_listed_as ON last_imports (listed_as);
`),
};

import type { Migration } from '../migrate.ts';

/** Keeps what exports said apart from lists, and by time: somebody may edit an older one, and leave out columns. */
export const filesApart: Migration = {
  id: 146,
  name: 'files_apart',
  up: (db) =>
    db.exec(`
DROP INDEX idx_last_imports_listed_as;
UPDATE last_imports SET listed_as = listed_as ->> 2, cells = json_object(
  'lists', json((SELECT json_group_object(key, value) FROM json_each(last_imports.cells) WHERE key NOT LIKE 'export,%')),
  'exports', json_object('1', json((
    SELECT json_group_object(substr(key, 8, instr(substr(key, 8), ',') - 1), value)
    FROM json_each(last_imports.cells) WHERE key LIKE 'export,%'))))
WHERE json_valid(cells);
`),
};

import type { Migration } from '../migrate.ts';

/**
 * What several files said of a product is kept apart by time, and no longer by who wrote them: an export stays the same file when
 * somebody leaves out columns of it. The lists are taken for older than the exports.
 */
export const earlierFiles: Migration = {
  id: 145,
  name: 'earlier_files',
  up: (db) => {
    const cellsOf = (isExport: boolean) => `(
      SELECT json_group_object(part ->> 1, value || iif(part ->> 1 = 'opening_stock' AND value <> ',', ',' || (part ->> 2), ''))
      FROM (SELECT value, json_array(
          substr(key, 1, instr(key, ',') - 1),
          substr(key, instr(key, ',') + 1, instr(substr(key, instr(key, ',') + 1), ',') - 1),
          substr(key, instr(key, ',') + 1 + instr(substr(key, instr(key, ',') + 1), ','))) AS part
        FROM (SELECT key, value FROM json_each(last_imports.cells)
          ${isExport ? `UNION ALL SELECT 'export,is_exported,', 'yes' WHERE cells LIKE '%"export,%'` : ''}))
      WHERE (part ->> 0 = 'export') = ${Number(isExport)})`;
    db.exec(`UPDATE last_imports SET listed_as = listed_as ->> 2,
      cells = json_object('1', json(${cellsOf(false)}), '2', json(${cellsOf(true)}))
      WHERE json_valid(cells)`);
  },
};

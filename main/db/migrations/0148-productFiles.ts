/*
 * Turns what last_imports held for each product into whole zipped files in product_files: at most
 * one list of prices, one of products, and one export for each of the latest times. The old rows
 * are read into memory first, because the table is dropped before the files are written.
 */
import { gzipSync } from 'node:zlib';
import type { Migration } from '../migrate.ts';

type Cells = Record<string, string>;
type Said = { id: number; lists: Cells; exports: Record<string, Cells> };

/** As many exports are kept. */
const EXPORTS = 10;

/** Keeps lists and exports as whole files: what they say of single goods doesn't tell which of them comes back. */
export const productFiles: Migration = {
  id: 148,
  name: 'product_files',
  up(db) {
    const goods = db
      .prepare<{ product_id: number; cells: string }>(
        'SELECT product_id, cells FROM last_imports WHERE json_valid(cells) ORDER BY product_id',
      )
      .all()
      .map(({ product_id, cells }): Said => ({ id: product_id, ...JSON.parse(cells) }));
    db.exec(`
CREATE TABLE product_files (
  id INTEGER PRIMARY KEY,
  headings TEXT NOT NULL,
  is_export INTEGER NOT NULL,
  content BLOB NOT NULL, -- zipped, each row as JSON: the product and what the file said of it
  kept_at TEXT,
  export_id INTEGER -- of an edited export: the one that came back so
);
DROP TABLE last_imports;
`);
    const insert = db.prepare("INSERT INTO product_files (headings, is_export, content) VALUES ('', ?, ?)");
    const keep = (is_export: number, cellsOf: (said: Said) => Cells) => {
      // The id has to stay the first key: migration 154 looks for it at the start of each line.
      const rows = goods.map((said) => ({ id: said.id, cells: cellsOf(said) }));
      const lines = rows
        .filter(({ cells }) => Object.keys(cells).length > 0)
        .map((row) => JSON.stringify(row));
      if (lines.length > 0) insert.run(is_export, gzipSync(lines.join('\n')));
    };
    for (const kind of ['prices', 'products'])
      keep(0, ({ lists }) => {
        const said = Object.entries(lists).map(([key, cell]) => ({ key: key.split(','), cell }));
        // A key reads tab,column,heading, and the heading may hold commas itself, so its parts are
        // joined again. A cell of 5 under products,opening_stock,Qty becomes "5,Qty,".
        const cells = said
          .filter(({ key: [tab, column = ''] }) => tab === kind && !['above', 'below'].includes(column))
          .map(({ key: [, column, ...heading], cell }) => [
            column,
            column === 'opening_stock' ? `${cell},${heading.join()},` : cell,
          ]);
        return Object.fromEntries(cells);
      });
    const times = [...new Set(goods.flatMap(({ exports }) => Object.keys(exports)))].sort().slice(-EXPORTS);
    for (const time of times)
      keep(1, ({ exports }) => {
        // An export may leave out columns, so each file starts from the earlier ones. If '1' says
        // price 5 and name A, and '2' only price 6, the file for '2' has price 6 and name A.
        const said = Object.entries(exports).filter(([at]) => at <= time);
        const { above, below, ...cells }: Cells = Object.assign({}, ...said.map(([, cells]) => cells));
        return cells.opening_stock ? { ...cells, opening_stock: `${cells.opening_stock},stock,` } : cells;
      });
  },
};

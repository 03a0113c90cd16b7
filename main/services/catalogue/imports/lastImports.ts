import type { ServiceContext } from '../../../context.ts';
import type { Tables } from '../../../db/tables.ts';
import { foldCase } from '../../../platform/importRows.ts';
import type { SheetLayout } from './layout.ts';
import type { RenamedGoods } from './records.ts';
import { isTaxedIn, parseAmount, type SheetNotation, type SheetRow } from './sheet.ts';

type Cells = Readonly<Record<string, string>>;
type Stored = Tables['last_imports'];
type Listed = Pick<Tables['products'], 'id' | 'name' | 'barcode'> & { cells: Cells };

/**
 * What the last file said of each product, by its headings: a supplier's "RRP" is not the "Price" of the shop's own list. Somebody
 * who corrects a list, or gets the next one, has the rest of it as before, and what was changed here since is newer than that.
 */
export function lastImports(
  { db }: ServiceContext,
  { reading, notation }: SheetLayout,
  kind: 'products' | 'prices',
) {
  const stored = db.prepare<Stored>('SELECT * FROM last_imports WHERE product_id = ?');
  const listed = db.prepare<Pick<Stored, 'product_id'>>(
    `SELECT i.product_id FROM last_imports i JOIN products p ON p.id = i.product_id
     WHERE i.listed_as = ? AND p.deleted_at IS NULL ORDER BY i.product_id`,
  );
  const insert = db.prepare(
    `INSERT INTO last_imports (product_id, listed_as, cells) VALUES (?, ?, ?)
     ON CONFLICT (product_id) DO UPDATE SET listed_as = IFNULL(excluded.listed_as, listed_as),
       cells = json_patch(cells, excluded.cells)`,
  );
  const keyOf = (column: string, of = kind) => [of, column, reading.columns[column]].join();
  let all: Listed[] | undefined;
  const readAll = () =>
    db
      .prepare<Omit<Listed, 'cells'> & { cells: string }>(
        `SELECT p.id, p.name, p.barcode, i.cells FROM last_imports i JOIN products p ON p.id = i.product_id
         WHERE p.deleted_at IS NULL ORDER BY p.id`,
      )
      .all()
      .map((product) => ({ ...product, cells: JSON.parse(product.cells) as Cells }));

  return {
    /** The product that the last file called so, though it may have another name or code here by now. */
    findListed: (row: SheetRow) => listed.get(listedAs(row))?.product_id,

    /** The columns in which a row says of a product what the last file did. */
    repeatedIn(id: number | undefined, row: SheetRow): ReadonlySet<string> {
      const earlier: Cells = JSON.parse((id && stored.get(id)?.cells) || '{}');
      // The first list of a supplier brings the goods, and the next ones their prices.
      const said = (column: string) =>
        earlier[keyOf(column)] ?? earlier[keyOf(column, kind === 'prices' ? 'products' : 'prices')];
      const columns = [...row.keys()];
      return new Set(columns.filter((column) => said(column) === meaningOf(row, column, notation)));
    },

    /**
     * The goods that these new rows may mean by another name or barcode: all else in the row is as it was, and no row has the former
     * one any more.
     */
    findRenamed(rows: readonly SheetRow[], isInFile: (id: number) => boolean): RenamedGoods[] {
      const columns = [...(rows[0]?.keys() ?? [])].filter((column) => !['name', 'barcode'].includes(column));
      if (columns.length === 0) return [];
      all ??= readAll();
      const gone = Map.groupBy(
        all.filter(({ id }) => !isInFile(id)),
        ({ cells }) => JSON.stringify(columns.map((column) => cells[keyOf(column)])),
      );
      return rows.flatMap((row) => {
        const rest = JSON.stringify(columns.map((column) => meaningOf(row, column, notation)));
        const alike = gone.get(rest) ?? [];
        const isMeant = ({ cells }: Listed) =>
          ['name', 'barcode'].some((column) => cells[keyOf(column)] === row.get(column));
        const at = alike.findIndex(isMeant);
        const [former] = at < 0 ? [] : alike.splice(at, 1);
        return former ? [{ id: former.id, former: calledIn(row, former), now: calledIn(row) }] : [];
      });
    },

    /** Where a file says otherwise but wasn't heeded, the earlier one goes on counting. */
    note(id: number, row: SheetRow, unheeded: readonly string[] = []): void {
      const heeded = [...row.keys()].filter((column) => !unheeded.includes(column));
      const cells = heeded.map((column) => [keyOf(column), meaningOf(row, column, notation)]);
      insert.run(id, row.get('name') ? listedAs(row) : null, JSON.stringify(Object.fromEntries(cells)));
    },
  };
}

/** The name that a person knows goods by, with the barcode where the file has them. */
export const calledIn = (row: SheetRow, { name, barcode }: Partial<Listed> = Object.fromEntries(row)) =>
  [name, row.get('barcode') && barcode].filter(Boolean).join(' ');

const listedAs = (row: SheetRow) =>
  JSON.stringify(['sku', 'barcode', 'name'].map((column) => foldCase(row.get(column) ?? '')));

/** What a cell says. The same price means another one with the tax in it, or for a whole pack. */
function meaningOf(row: SheetRow, column: string, notation: SheetNotation): string {
  const text = row.get(column)!;
  // As an amount of money, the tax tells its rate only beside the price.
  const taxInMoney = notation.taxes ? [row.get('tax_rate'), row.get('selling_price')] : [];
  switch (column) {
    case 'cost_price':
    case 'selling_price': {
      const pack = notation.ofPacks?.[column] && row.get('pack_size');
      const further = column === 'selling_price' ? taxInMoney : [];
      return text && [parseAmount(text, notation), isTaxedIn(row, column, notation), pack, ...further].join();
    }
    case 'tax_rate':
      return [text, ...taxInMoney].join();
    case 'opening_stock':
      return [text, row.get('location')].join();
    default:
      return text;
  }
}

import type { ServiceContext } from '../../../context.ts';
import type { Tables } from '../../../db/tables.ts';
import { foldCase } from '../../../platform/importRows.ts';
import { deletedProductWithSku } from '../codes.ts';
import type { ImportRequest } from './importer.ts';
import type { ColumnReading, RenamedGoods } from './records.ts';
import { isTaxedIn, parseAmount, type SheetNotation, type SheetRow } from './sheet.ts';

type Cells = Readonly<Record<string, string>>;
type Stored = Tables['last_imports'];
type Named = Pick<Tables['products'], 'id' | 'name' | 'barcode'>;
/** A row and its product, unless that is new. */
type ListedRow = { id: number | undefined; row: SheetRow };
/** The goods in the rows next to it. */
type Side = 'above' | 'below';

/** Whose list it is. The first one of a supplier brings the goods, and the next ones their prices. */
type Source = 'products' | 'prices' | 'export';
const OTHER_SOURCE = { products: 'prices', prices: 'products', export: 'export' } as const;

/** The shop's own list may have the headings of an export, which is newer. The templates have a column that exports lack. */
export function sourceOf({ rows, sample = rows }: ImportRequest, kind: 'products' | 'prices'): Source {
  const [first = {}] = sample;
  const isExport = ['sku', 'wholesale_price', 'minimum_price'].every((heading) => heading in first);
  return isExport && !('location' in first || 'change' in first) ? 'export' : kind;
}

/**
 * What the last file said of each product, by its headings: a supplier's "RRP" is not the "Price" of the shop's own list. Somebody
 * who corrects a list, gets the next one or edits an export has the rest of it as before, and what was changed here since is newer
 * than that.
 */
export function lastImports(
  ctx: ServiceContext,
  { reading, notation }: { reading: Pick<ColumnReading, 'columns'>; notation: SheetNotation },
  source: Source,
) {
  const { db } = ctx;
  const stored = db.prepare<Stored>('SELECT * FROM last_imports WHERE product_id = ?');
  const listed = db.prepare<Pick<Stored, 'product_id'> & Pick<Tables['products'], 'deleted_at'>>(
    `SELECT i.product_id, p.deleted_at FROM last_imports i JOIN products p ON p.id = i.product_id
     WHERE i.listed_as = ? ORDER BY p.deleted_at IS NOT NULL, p.deleted_at DESC, i.product_id`,
  );
  const named = db.prepare<Named>(
    'SELECT id, name, barcode FROM products WHERE id = ? AND deleted_at IS NULL',
  );
  const insert = db.prepare(
    `INSERT INTO last_imports (product_id, listed_as, cells) VALUES (?, ?, ?)
     ON CONFLICT (product_id) DO UPDATE SET listed_as = IFNULL(excluded.listed_as, listed_as),
       cells = json_patch(cells, excluded.cells)`,
  );
  const keyOf = (column: string, of = source) => [of, column, reading.columns[column]].join();

  /** The columns in which a row says of a product what the last file did. */
  function repeatedIn(id: number | undefined, row: SheetRow): ReadonlySet<string> {
    const earlier: Cells = JSON.parse((id && stored.get(id)?.cells) || '{}');
    const said = (column: string) => earlier[keyOf(column)] ?? earlier[keyOf(column, OTHER_SOURCE[source])];
    const columns = [...row.keys()];
    return new Set(columns.filter((column) => said(column) === meaningOf(row, column, notation)));
  }

  return {
    isExport: source === 'export',
    repeatedIn,

    /** The product that the last file called so, though it may have another name or code here by now. */
    findListed(row: SheetRow): number | undefined {
      const found = listed.get(listedAs(row));
      return found?.deleted_at ? undefined : found?.product_id;
    },

    /** Whether a row says nothing else than the last file did of goods that were deleted here since. */
    isOfDeleted(row: SheetRow): boolean {
      const sku = row.get('sku');
      const id = listed.get(listedAs(row))?.product_id ?? (sku && deletedProductWithSku(ctx, sku)?.id);
      if (!id) return false;
      const repeated = repeatedIn(id, row);
      return [...row].every(([column, cell]) => !cell || repeated.has(column));
    },

    /**
     * The goods that new rows may mean by another name or barcode: they stood beside the same ones, and no row has them any more. A
     * row with a code means what has that code.
     */
    findRenamed(rows: readonly ListedRow[]): RenamedGoods[] {
      const listed = new Set(rows.map(({ id }) => id));
      const beside = (id: number | undefined, side: Side) =>
        id && Number(JSON.parse(stored.get(id)?.cells ?? '{}')[keyOf(side)]);
      let above: number | undefined;
      return rows.flatMap(({ id, row }, at) => {
        const isOpen = !id && !row.get('sku');
        const sides = isOpen ? [beside(above, 'below'), beside(rows[at + 1]?.id, 'above')] : [];
        const former = sides.flatMap((other) => (other && !listed.has(other) && named.get(other)) || [])[0];
        above = id ?? former?.id;
        if (!former) return [];
        listed.add(former.id);
        return { id: former.id, former: calledIn(row, former), now: calledIn(row) };
      });
    },

    /** Where a file says otherwise but wasn't heeded, the earlier one goes on counting. */
    note(
      id: number,
      row: SheetRow,
      { unheeded = [], ...beside }: { unheeded?: readonly string[] } & Partial<Record<Side, number>> = {},
    ): void {
      const heeded = [...row.keys()].filter((column) => !unheeded.includes(column));
      const cells = [
        ...heeded.map((column) => [keyOf(column), meaningOf(row, column, notation)]),
        ...Object.entries(beside).map(([side, other]) => [keyOf(side), String(other ?? '')]),
      ];
      // Goods in an export have their codes, whatever the shop's own list calls them.
      const listed_as = row.get('name') && source !== 'export' ? listedAs(row) : null;
      insert.run(id, listed_as, JSON.stringify(Object.fromEntries(cells)));
    },
  };
}

/** The name that a person knows goods by, with the barcode where the file has them. */
export const calledIn = (row: SheetRow, { name, barcode }: Partial<Named> = Object.fromEntries(row)) =>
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
    case 'wholesale_price':
    case 'minimum_price':
      return text && String(parseAmount(text, notation));
    case 'tax_rate':
      return [text, ...taxInMoney].join();
    case 'opening_stock':
      return [text, row.get('location')].join();
    default:
      return text;
  }
}

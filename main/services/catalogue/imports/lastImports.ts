import { setImmediate } from 'node:timers/promises';
import type { ServiceContext } from '../../../context.ts';
import type { Tables } from '../../../db/tables.ts';
import { changeTime } from '../../../db/time.ts';
import { AppError } from '../../../errors.ts';
import { foldCase } from '../../../platform/importRows.ts';
import { deletedProductWithSku } from '../codes.ts';
import { findMatchingProductIds } from './findProduct.ts';
import type { ColumnReading, RenamedGoods } from './records.ts';
import { isTaxedIn, parseAmount, type SheetNotation, type SheetRow } from './sheet.ts';

type Cells = Readonly<Record<string, string>>;
/** What files said of a product, by the time at which they came or went. Each has only what the one before said otherwise. */
type Said = Readonly<Record<string, Cells>>;
type Stored = Tables['last_imports'];
type Named = Pick<Tables['products'], 'id' | 'name' | 'barcode'>;
type Layout = { reading: Pick<ColumnReading, 'columns'>; notation: SheetNotation };
/** A row and its product, unless that is new. */
type ListedRow = { id: number | undefined; row: SheetRow };
/** The goods in the rows next to it. */
type Side = 'above' | 'below';

/** Of older files only the sum is kept. */
const MOST_FILES = 50;
/** Yields to the event loop after this long. */
const SLICE_MS = 10;
/** The heading of the stock in an export. */
const STOCK = 'stock';

const CODES = ['sku', 'barcode'] as const;

/**
 * Tells what somebody has changed in a file: whatever it says otherwise than the last time, when it was exported or imported. The
 * rest is older than what was changed here since.
 */
export type EarlierFile = ReturnType<typeof earlierFile>;

/**
 * The file that these rows go on from is the one that says most of the same, whatever became of its columns and headings: there may
 * be a newer export, or a list of a supplier.
 */
export async function findEarlierFile(
  ctx: ServiceContext,
  layout: Layout,
  rows: Iterable<SheetRow>,
): Promise<EarlierFile> {
  const stored = storedOf(ctx);
  /** By how many cells the rows are more like each file than like the one before. */
  const gains = new Map<string, number>();
  let began = performance.now();
  for (const row of rows) {
    const cells = [...row.keys()].filter((column) => row.get(column));
    let [cellsThen, alike]: [Cells, number] = [{}, 0];
    for (const [at, said] of Object.entries(saidIn(stored.get(idOf(ctx, row) ?? 0)))) {
      cellsThen = { ...cellsThen, ...said };
      const then = cellsThen;
      const same = cells.filter((column) => then[column] === meaningOf(row, column, layout)).length;
      gains.set(at, (gains.get(at) ?? 0) + same - alike);
      alike = same;
    }
    if (performance.now() - began < SLICE_MS) continue;
    await setImmediate();
    began = performance.now();
  }
  let [alike, most]: [number, number] = [0, 0];
  let next: string | undefined;
  for (const [at, gain] of [...gains].sort(([a], [b]) => (a < b ? -1 : 1))) {
    alike += gain;
    if (alike >= most) [most, next] = [alike, undefined];
    else next ??= at;
  }
  return earlierFile(ctx, layout, { next });
}

/** A row that can't be read tells nothing here. Its own check says what is wrong. */
function idOf(ctx: ServiceContext, row: SheetRow): number | undefined {
  try {
    return findMatchingProductIds(ctx, row)[0];
  } catch (error) {
    if (error instanceof AppError) return undefined;
    throw error;
  }
}

const storedOf = ({ db }: ServiceContext) =>
  db.prepare<Stored>('SELECT * FROM last_imports WHERE product_id = ?');

const saidIn = (stored: Pick<Stored, 'cells'> | undefined): Said => JSON.parse(stored?.cells ?? '{}');

/** What was said before the `next` file came or went. */
const saidBefore = (said: Said, next = '~'): Cells =>
  Object.assign({}, ...Object.keys(said).flatMap((at) => (at < next ? said[at] : [])));

export function earlierFile(
  ctx: ServiceContext,
  layout: Layout,
  { next, isExport = false }: { next?: string; isExport?: boolean },
) {
  const { db } = ctx;
  const stored = storedOf(ctx);
  const saidOf = (id: number | undefined) => saidBefore(saidIn(stored.get(id ?? 0)), next);
  const listed = db.prepare<Stored & Pick<Tables['products'], 'deleted_at'>>(
    `SELECT i.*, p.deleted_at FROM last_imports i JOIN products p ON p.id = i.product_id
     WHERE i.listed_as = ? ORDER BY p.deleted_at IS NOT NULL, p.deleted_at DESC, i.product_id`,
  );
  const named = db.prepare<Named>(
    'SELECT id, name, barcode FROM products WHERE id = ? AND deleted_at IS NULL',
  );
  const write = db.prepare(
    'INSERT OR REPLACE INTO last_imports (product_id, listed_as, cells) VALUES (?, ?, ?)',
  );
  let noted: string | undefined;

  /** The goods that a file called so, with the codes of the row, where it has any. */
  const findCalled = (row: SheetRow) =>
    listed.all(foldCase(row.get('name') ?? '')).find(({ product_id }) => {
      const said = saidOf(product_id);
      return CODES.every((code) => !row.get(code) || foldCase(said[code] ?? '') === foldCase(row.get(code)!));
    });

  /** The columns in which a row says of a product what the earlier file did. */
  function repeatedIn(id: number | undefined, row: SheetRow): ReadonlySet<string> {
    const said = saidOf(id);
    return new Set([...row.keys()].filter((column) => said[column] === meaningOf(row, column, layout)));
  }

  /** Whether the stock in the file is that of the day on which it was exported, unless somebody has changed it. */
  const hasExportedStock = (id: number | undefined) =>
    layout.reading.columns.opening_stock === STOCK && Boolean(saidOf(id).is_exported);

  return {
    repeatedIn,
    hasExportedStock,

    /** The product that the file called so, though it may have another name or code here by now. */
    findListed(row: SheetRow): number | undefined {
      const found = findCalled(row);
      return found?.deleted_at ? undefined : found?.product_id;
    },

    /** Whether a row says nothing else than the earlier file did of goods that were deleted here since. */
    isOfDeleted(row: SheetRow): boolean {
      const sku = row.get('sku');
      const id = findCalled(row)?.product_id ?? (sku && deletedProductWithSku(ctx, sku)?.id);
      if (!id) return false;
      const repeated = repeatedIn(id, row);
      return [...row].every(([column, cell]) => !cell || repeated.has(column));
    },

    /**
     * The goods that new rows may mean by another name or barcode: they stood beside the same ones, and no row has them any more. A
     * row with a code means what has that code.
     */
    findRenamed(rows: readonly ListedRow[]): RenamedGoods[] {
      const met = new Set(rows.map(({ id }) => id));
      const beside = (id: number | undefined, side: Side) => id && Number(saidOf(id)[side]);
      let above: number | undefined;
      return rows.flatMap(({ id, row }, at) => {
        const isOpen = !id && !row.get('sku');
        const sides = isOpen ? [beside(above, 'below'), beside(rows[at + 1]?.id, 'above')] : [];
        const former = sides.flatMap((other) => (other && !met.has(other) && named.get(other)) || [])[0];
        above = id ?? former?.id;
        if (!former) return [];
        met.add(former.id);
        return { id: former.id, former: calledIn(row, former), now: calledIn(row) };
      });
    },

    /** Where a file says otherwise but wasn't heeded, the earlier one goes on counting. */
    note(
      id: number,
      row: SheetRow,
      { unheeded = [], ...beside }: { unheeded?: readonly string[] } & Partial<Record<Side, number>> = {},
    ): void {
      const held = stored.get(id);
      const said = saidIn(held);
      const earlier = saidBefore(said, next);
      const latest = saidBefore(said);
      const cells: Record<string, string | undefined> = Object.fromEntries([
        ...[...row.keys()].map((column) => [
          column,
          unheeded.includes(column) ? earlier[column] : meaningOf(row, column, layout),
        ]),
        ...Object.entries(beside).map(([side, other]) => [side, String(other ?? '')]),
      ]);
      if (row.has('opening_stock') && !unheeded.includes('opening_stock'))
        cells.is_exported = isExport || hasExportedStock(id) ? 'yes' : '';
      const news = Object.entries(cells).filter(
        ([column, cell]) => cell !== undefined && cell !== latest[column],
      );
      const name = foldCase(row.get('name') ?? '') || null;
      // The shop's own list may go on calling goods otherwise than the shop does.
      const names = isExport ? [held?.listed_as, name] : [name, held?.listed_as];
      const listed_as = names[0] ?? names[1] ?? null;
      if (news.length === 0 && listed_as === held?.listed_as) return;
      noted ??= changeTime(Object.keys(said).at(-1));
      const files = Object.entries({ ...said, [noted]: { ...said[noted], ...Object.fromEntries(news) } });
      while (files.length > MOST_FILES) {
        const [[, oldest], [at, second]] = files.splice(0, 2) as [[string, Cells], [string, Cells]];
        files.unshift([at, { ...oldest, ...second }]);
      }
      write.run(id, listed_as, JSON.stringify(Object.fromEntries(files)));
    },
  };
}

/** The name that a person knows goods by, with the barcode where the file has them. */
export const calledIn = (row: SheetRow, { name, barcode }: Partial<Named> = Object.fromEntries(row)) =>
  [name, row.get('barcode') && barcode].filter(Boolean).join(' ');

/** What a cell says. The same price means another one with the tax in it, or for a whole pack. */
function meaningOf(row: SheetRow, column: string, { reading, notation }: Layout): string {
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
      // "Counted" beside the "Stock" of an export is another one.
      return text && [text, row.get('location'), reading.columns[column]].join();
    default:
      return text;
  }
}

import { setImmediate } from 'node:timers/promises';
import { kept } from '../../../../shared/i18n/kept.ts';
import type { ServiceContext } from '../../../context.ts';
import type { Tables } from '../../../db/tables.ts';
import { changeTime } from '../../../db/time.ts';
import { AppError } from '../../../errors.ts';
import { foldCase, isLeftOf } from '../../../platform/importRows.ts';
import { deletedProductWithSku } from '../codes.ts';
import { findMatchingProductIds } from './findProduct.ts';
import type { ColumnReading, RenamedGoods } from './records.ts';
import { isTaxedIn, parseAmount, type SheetNotation, type SheetRow } from './sheet.ts';

type Cells = Readonly<Record<string, string>>;
/**
 * What files said of a product: lists by their headings, as a supplier's "RRP" is not the "Price" of the shop's own, and exports by
 * the time at which they were written or came back. Of these each has only what the one before said otherwise.
 */
type Said = { lists: Cells; exports: Readonly<Record<string, Cells>> };
type Stored = Tables['last_imports'];
type Named = Pick<Tables['products'], 'id' | 'name' | 'barcode'>;
type Layout = { reading: Pick<ColumnReading, 'columns'>; notation: SheetNotation };
/** Whose list it is. The first one of a supplier brings the goods, and the next ones their prices. */
type Kind = 'products' | 'prices';
/** A list, or an export from before the `next` one that says less of the same. */
type Source = Kind | { next?: string };
/** A row and its product, unless that is new. */
type ListedRow = { id: number | undefined; row: SheetRow };
/** The goods in the rows next to it. */
type Side = 'above' | 'below';

/** Of older ones only the sum is kept. */
const MOST_EXPORTS = 50;
/** Yields to the event loop after this long. */
const SLICE_MS = 10;
/** The heading of the stock in an export. */
const STOCK = 'stock';

const CODES = ['sku', 'barcode'];

/** Whether a cell says what it did then, though a spreadsheet may have cut its code. */
const saysSame = (column: string, then: string | undefined, now: string) =>
  then === now || (CODES.includes(column) && isLeftOf(then, now));

/**
 * Tells what somebody has changed in a file: whatever it says otherwise than the last time, when it was exported or imported. The
 * rest is older than what was changed here since.
 */
export type EarlierFile = ReturnType<typeof earlierFile>;

/**
 * The file that these rows go on from is the one that says most of the same, whatever became of its columns and headings. There may be
 * newer exports, and the shop's own list.
 */
export async function findEarlierFile(
  ctx: ServiceContext,
  layout: Layout,
  { rows, kind }: { rows: Iterable<SheetRow>; kind: Kind },
): Promise<EarlierFile> {
  const stored = storedOf(ctx);
  const called = calledSo(ctx);
  let inLists = 0;
  /** By how many cells the rows are more like each export than like the one before. */
  const gains = new Map<string, number>();
  let began = performance.now();
  for (const row of rows) {
    const said = saidIn(stored.get(idOf(ctx, row) ?? called(row)[0] ?? 0));
    const alike = (source: Source) => {
      const says = reader(said, layout, source);
      return [...row.keys()].filter(
        (column) => row.get(column) && saysSame(column, says(column), meaningOf(row, column, layout)),
      ).length;
    };
    inLists += alike(kind);
    let before = 0;
    const times = Object.keys(said.exports);
    for (const [place, time] of times.entries()) {
      const now = alike({ next: times[place + 1] });
      gains.set(time, (gains.get(time) ?? 0) + now - before);
      before = now;
    }
    if (performance.now() - began < SLICE_MS) continue;
    await setImmediate();
    began = performance.now();
  }
  let [alike, most]: [number, number] = [0, 0];
  let next: string | undefined;
  for (const [time, gain] of [...gains].sort(([a], [b]) => (a < b ? -1 : 1))) {
    alike += gain;
    if (alike >= most) [most, next] = [alike, undefined];
    else next ??= time;
  }
  return earlierFile(ctx, layout, most > inLists ? { next } : kind, called);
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

const saidIn = (stored: Pick<Stored, 'cells'> | undefined): Said =>
  stored ? JSON.parse(stored.cells) : { lists: {}, exports: {} };

const namesIn = (stored: Pick<Stored, 'listed_as'> | undefined) => stored?.listed_as?.split('\n') ?? [];

const keyOf = (column: string, { reading }: Layout, kind: Kind) =>
  [kind, column, reading.columns[column]].join();

const exportedBefore = (exports: Said['exports'], next = '~'): Cells =>
  Object.assign({}, ...Object.entries(exports).map(([time, cells]) => (time < next ? cells : {})));

/** What the file said in a column. */
function reader({ lists, exports }: Said, layout: Layout, source: Source) {
  if (typeof source === 'string') {
    const other = source === 'products' ? 'prices' : 'products';
    return (column: string) => lists[keyOf(column, layout, source)] ?? lists[keyOf(column, layout, other)];
  }
  const cells = exportedBefore(exports, source.next);
  // Somebody's own "Counted" is no stock of an export.
  const { opening_stock = STOCK } = layout.reading.columns;
  return (column: string) =>
    column === 'opening_stock' && opening_stock !== STOCK ? undefined : cells[column];
}

/** Finds the goods that any file has ever called as a row does, those that are still there first. */
function calledSo({ db }: ServiceContext) {
  const listed = db.prepare<Pick<Stored, 'product_id' | 'listed_as'>>(
    `SELECT i.product_id, i.listed_as FROM last_imports i JOIN products p ON p.id = i.product_id
     ORDER BY p.deleted_at IS NOT NULL, p.deleted_at DESC, i.product_id`,
  );
  let goods: Map<string, number[]> | undefined;
  return (row: SheetRow): readonly number[] => {
    if (!goods) {
      goods = new Map();
      for (const stored of listed.all())
        for (const name of namesIn(stored)) kept(goods, name, () => []).push(stored.product_id);
    }
    return goods.get(foldCase(row.get('name') ?? '')) ?? [];
  };
}

export function earlierFile(ctx: ServiceContext, layout: Layout, source: Source, called = calledSo(ctx)) {
  const { db } = ctx;
  const stored = storedOf(ctx);
  const saidOf = (id: number | undefined) => reader(saidIn(stored.get(id ?? 0)), layout, source);
  const named = db.prepare<Named>(
    'SELECT id, name, barcode FROM products WHERE id = ? AND deleted_at IS NULL',
  );
  const write = db.prepare(
    'INSERT OR REPLACE INTO last_imports (product_id, listed_as, cells) VALUES (?, ?, ?)',
  );
  const neighbours = new Map<string, Partial<Record<Side, number>>>();
  let noted: string | undefined;

  /** What stood in the rows next to a product. */
  const besideOf = (id = 0): Partial<Record<Side, number>> =>
    kept(neighbours, String(id), () => {
      const said = saidOf(id);
      return { above: Number(said('above')) || undefined, below: Number(said('below')) || undefined };
    });

  /** The goods that the earlier file called so, with the codes of the row, where it has any. */
  function findCalled(row: SheetRow): number | undefined {
    const given = ['name', ...CODES].filter((column) => row.get(column));
    if (given.length === 0) return undefined;
    return called(row).find((id) => {
      const said = saidOf(id);
      return given.every((column) => {
        const [then = '', now] = [said(column), row.get(column)!];
        return saysSame(column, then, now) || foldCase(then) === foldCase(now);
      });
    });
  }

  /** The columns in which a row says of a product what the earlier file did. */
  function repeatedIn(id: number | undefined, row: SheetRow): ReadonlySet<string> {
    const said = saidOf(id);
    return new Set(
      [...row.keys()].filter((column) => saysSame(column, said(column), meaningOf(row, column, layout))),
    );
  }

  return {
    repeatedIn,
    isExport: typeof source !== 'string',

    /** The product that the file called so, though it may have another name or code here by now. */
    findListed(row: SheetRow): number | undefined {
      return named.get(findCalled(row) ?? 0)?.id;
    },

    /** Whether a row says nothing else than the earlier file did of goods that were deleted here since. */
    isOfDeleted(row: SheetRow): boolean {
      const sku = row.get('sku');
      const id = findCalled(row) ?? (sku && deletedProductWithSku(ctx, sku)?.id);
      if (!id) return false;
      const repeated = repeatedIn(id, row);
      return [...row].every(([column, cell]) => !cell || repeated.has(column));
    },

    /**
     * The goods that new rows may mean by another name or barcode: the file had them beside others, and no row has them any more. The
     * new row says the rest of them, or stands where they did. A row with a code means what has that code.
     */
    findRenamed(rows: readonly ListedRow[]): RenamedGoods[] {
      const isOpen = ({ id, row }: ListedRow) => !id && !row.get('sku');
      if (!rows.some(isOpen)) return [];
      const met = new Set(rows.map(({ id }) => id));
      const rest = [...rows[0]!.row.keys()].filter((column) => !['name', ...CODES].includes(column));
      const gone = Map.groupBy(
        new Set(rows.flatMap(({ id }) => Object.values(besideOf(id)).filter(Boolean))).difference(met),
        (id) => rest.map((column) => saidOf(id)(column) ?? '').join('\n'),
      );
      let above: number | undefined;
      return rows.flatMap((listed, at) => {
        const { id, row } = listed;
        const said = rest.map((column) => meaningOf(row, column, layout)).join('\n');
        const near = [besideOf(above).below, besideOf(rows[at + 1]?.id).above];
        const same = (said.trim() && gone.get(said)) || [];
        const others = [...same.filter((other) => near.includes(other)), ...same, ...near];
        const isMeant = (other: number) =>
          // It would have kept its code.
          !met.has(other) && CODES.every((code) => row.get(code) || !row.has(code) || !saidOf(other)(code));
        const former = isOpen(listed)
          ? others.flatMap((other) => (other && isMeant(other) && named.get(other)) || [])[0]
          : undefined;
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
      const cells = [
        ...[...row.keys()].flatMap((column) =>
          unheeded.includes(column) ? [] : [[column, meaningOf(row, column, layout)] as const],
        ),
        ...Object.entries(beside).map(([side, other]) => [side, String(other ?? '')] as const),
      ];
      const names = new Set(namesIn(held)).add(foldCase(row.get('name') ?? ''));
      const store = (now: Said) => write.run(id, [...names].join('\n').trim(), JSON.stringify(now));
      if (typeof source === 'string') {
        const news = cells.map(([column, cell]) => [keyOf(column, layout, source), cell]);
        store({ ...said, lists: { ...said.lists, ...Object.fromEntries(news) } });
        return;
      }
      const latest = exportedBefore(said.exports);
      // The file still has the columns that weren't read this time.
      const whole = { ...exportedBefore(said.exports, source.next), ...Object.fromEntries(cells) };
      const news = Object.entries(whole).filter(([column, cell]) => !saysSame(column, latest[column], cell));
      if (news.length === 0) return;
      noted ??= changeTime(Object.keys(said.exports).at(-1));
      const exports = Object.entries({
        ...said.exports,
        [noted]: { ...said.exports[noted], ...Object.fromEntries(news) },
      });
      while (exports.length > MOST_EXPORTS) {
        const [[, oldest], [time, second]] = exports.splice(0, 2) as [[string, Cells], [string, Cells]];
        exports.unshift([time, { ...oldest, ...second }]);
      }
      store({ ...said, exports: Object.fromEntries(exports) });
    },
  };
}

/** The name that a person knows goods by, with the barcode where the file has them. */
export const calledIn = (row: SheetRow, { name, barcode }: Partial<Named> = Object.fromEntries(row)) =>
  [name, row.get('barcode') && barcode].filter(Boolean).join(' ');

/** What a cell says. The same price means another one with the tax in it, or for a whole pack. */
function meaningOf(row: SheetRow, column: string, { notation }: Layout): string {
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

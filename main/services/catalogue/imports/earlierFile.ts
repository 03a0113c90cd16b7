import { setImmediate } from 'node:timers/promises';
import { promisify } from 'node:util';
import { constants, gunzip, gzip, gzipSync } from 'node:zlib';
import { PRODUCT_COLUMNS } from '../../../../shared/catalogue/importColumns.ts';
import { kept } from '../../../../shared/i18n/kept.ts';
import { headingName } from '../../../../shared/i18n/labelFinder.ts';
import type { ServiceContext } from '../../../context.ts';
import type { Tables } from '../../../db/tables.ts';
import { foldCase, isLeftOf, tidyName, withoutZeros } from '../../../platform/importRows.ts';
import { deletedProductWithSku } from '../codes.ts';
import type { SheetLayout } from './layout.ts';
import type { ColumnReading, RenamedGoods } from './records.ts';
import {
  isTaxedIn,
  type PricesOfPacks,
  parseAmount,
  parsePercent,
  readQuantity,
  type SheetRow,
} from './sheet.ts';

type Stored = Tables['product_files'];
type Layout = Pick<SheetLayout, 'notation'> & { reading: Pick<ColumnReading, 'columns'> };
/** What the cells of a row mean, by column. */
type Cells = Record<string, string>;
/** A row of an earlier file, and the product that it was about. */
type SaidRow = { id: number; cells: Cells };
type Named = Pick<Tables['products'], 'id' | 'name' | 'sku' | 'barcode'>;
/** A row and its product, unless that is new. Where cells weren't heeded, what the earlier file said there goes on counting. */
type ListedRow = { id: number | undefined; row: SheetRow; unheeded?: readonly string[] };
type KeptFile = Awaited<ReturnType<typeof readFile>>;
type StoredFile = Omit<Stored, 'content'>;
/** A kept file, with how many cells say the same there and how many headings it shares. */
type Candidate = { file: StoredFile; alike: number; shared: number };

/** Of lists, and of exports. */
const MOST_KEPT = 10;
/** Yields to the event loop after this long. */
const SLICE_MS = 10;
const FAST = { level: constants.Z_BEST_SPEED };

const CODES = ['sku', 'barcode'];
const KEYS = [...CODES, 'name'];

/** Whether a cell says what it did then. A spreadsheet saves the code 0123 as 123, "2.50" as 2.5 and "12.5%" as "12.50%". */
const saysSame = (column: string, then: string | undefined, now: string) =>
  then === now ||
  (CODES.includes(column) ? isLeftOf(then, now) : parsePercent(then ?? '') === parsePercent(now));

/**
 * Tells what somebody has changed in a file: whatever it says otherwise than the earlier one from which it goes on, a list that was
 * imported or an export. The rest is older than what was changed here since.
 */
export type EarlierFile = ReturnType<typeof earlierFile>;

/** How much more a file is like one kept file than another. Its headings tell where both say as much of the same. */
const leadOf = (one: Candidate, other?: Candidate) =>
  one.alike - (other?.alike ?? 0) || one.shared - (other?.shared ?? 0);

/**
 * Lists and exports may come back without columns and with other headings. So of the files that have most of the goods, the one
 * counts that says most of the same. What lists said is also kept together, since they may come in parts.
 */
export async function findEarlierFile(
  ctx: ServiceContext,
  layout: SheetLayout,
  rows: Iterable<SheetRow>,
): Promise<EarlierFile> {
  const pause = pacer();
  const now: Cells[] = [];
  for (const row of rows) {
    const cells = cellsIn(row, layout);
    // Lists have titles and empty rows too.
    if (KEYS.some((column) => cells[column])) now.push(cells);
    await pause();
  }
  const files = ctx.db
    .prepare<StoredFile>('SELECT id, headings, is_export FROM product_files ORDER BY id DESC')
    .all();
  const compare = await comparing(now);
  const headings = new Set(headingsOf(layout));
  let found: Candidate | undefined;
  let list: Candidate | undefined;
  for (const file of files) {
    const { met, alike, size } = await compare(await linesOf(ctx, file));
    const shared = headings.intersection(new Set(file.headings.split(','))).size;
    const candidate = { file, alike, shared };
    if (met * 2 > Math.min(now.length, size) && leadOf(candidate, found) > 0) found = candidate;
    const isWhole = met * 2 > size;
    if (!file.is_export && (!list || (isWhole && leadOf(candidate, list) > 0))) list = candidate;
  }
  // The own list may come in parts, with the new goods alone, or with most of its names corrected.
  const last = (list && leadOf(list, found) >= 0 ? list : found)?.file;
  const earlier = found?.file ?? (list?.alike ? list.file : undefined);
  const read = async (file?: StoredFile) => file && readFile(ctx, file);
  const said = await read(earlier);
  return earlierFile(ctx, layout, said, last === earlier ? said : await read(last));
}

/** Tells how many rows a kept file shares with these, and how many cells say the same there. */
async function comparing(now: readonly Cells[]) {
  const pause = pacer();
  const byKey = new Map<string, Cells[]>();
  for (const cells of now) {
    for (const key of keysOf(cells)) kept(byKey, key, () => []).push(cells);
    await pause();
  }
  // Most files call the goods as the others do.
  const byNames = new Map<string, Cells[]>();
  const findSame = (then: Cells) =>
    kept(byNames, [...KEYS, 'location'].map((column) => then[column]).join('\n'), () =>
      [...new Set(keysOf(then).flatMap((key) => byKey.get(key) ?? []))].filter((cells) =>
        areSame(then, cells),
      ),
    );
  return async (lines: readonly string[]) => {
    // Of two rows of the same goods, the first is the newer one.
    const met = new Map<Cells, number>();
    for (const line of lines) {
      const then: Cells = JSON.parse(line).cells;
      for (const cells of findSame(then)) {
        if (met.has(cells)) continue;
        let alike = 0;
        // Somebody may have added the pack sizes to both of two exports.
        for (const column in cells)
          if (cells[column] && PRODUCT_COLUMNS.has(column) && saysSame(column, then[column], cells[column]))
            alike += 1;
        met.set(cells, alike);
      }
      await pause();
    }
    const alike = met.values().reduce((sum, cells) => sum + cells, 0);
    return { met: met.size, alike, size: lines.length };
  };
}

/** Answers a function that yields to the event loop whenever much was done since the last time. */
function pacer(): () => Promise<void> {
  let began = performance.now();
  return async () => {
    if (performance.now() - began < SLICE_MS) return;
    await setImmediate();
    began = performance.now();
  };
}

async function linesOf({ db }: ServiceContext, { id }: StoredFile): Promise<string[]> {
  const stored = db.prepare<Stored>('SELECT * FROM product_files WHERE id = ?').get(id);
  const text = stored ? String(await promisify(gunzip)(stored.content)) : '';
  return text ? text.split('\n') : [];
}

async function readFile(ctx: ServiceContext, file: StoredFile) {
  const pause = pacer();
  const said = saidRows();
  for (const line of await linesOf(ctx, file)) {
    said.add(JSON.parse(line));
    await pause();
  }
  return { ...file, headings: file.headings.split(','), ...said };
}

const keysOf = (cells: Cells) =>
  KEYS.flatMap((column) => (cells[column] ? `${column} ${foldCase(withoutZeros(cells[column]))}` : []));

function saidRows() {
  const rows: SaidRow[] = [];
  const byKey = new Map<string, SaidRow[]>();
  const byProduct = new Map<number, number>();
  const findAll = (now: Cells) =>
    rows.length > 0
      ? keysOf(now).flatMap((key) => (byKey.get(key) ?? []).filter(({ cells }) => areSame(cells, now)))
      : [];
  return {
    rows,
    add(row: SaidRow) {
      byProduct.set(row.id, rows.push(row) - 1);
      for (const key of keysOf(row.cells)) kept(byKey, key, () => []).push(row);
    },
    findAll,
    /** What it said in such a row, or else of the product. */
    find(now: Cells, id = 0): SaidRow | undefined {
      const found = findAll(now);
      return found.find((row) => row.id === id) ?? found[0] ?? rows[byProduct.get(id) ?? -1];
    },
    /** The goods in the rows above and below that of a product. */
    besideOf(id = 0): (number | undefined)[] {
      const at = byProduct.get(id);
      return at === undefined ? [] : [rows[at - 1]?.id, rows[at + 1]?.id];
    },
  };
}

/** Whether a row calls its goods as another did, where both have this column. */
function agree(then: Cells, now: Cells, column: string): boolean {
  const [was, is] = [then[column], now[column]];
  return !was || !is || saysSame(column, was, is) || foldCase(was) === foldCase(is);
}

/** Whether two rows are of the same goods. Somebody may have added codes since, or corrected the name beside one. */
const areSame = (then: Cells, now: Cells) =>
  agree(then, now, 'location') &&
  ((then.sku && then.sku === now.sku) || KEYS.every((column) => agree(then, now, column)));

const NONE: KeptFile = { id: 0, headings: [], is_export: 0, ...saidRows() };

function earlierFile(ctx: ServiceContext, layout: SheetLayout, earlier = NONE, last = earlier) {
  const read = new WeakMap<SheetRow, Cells>();
  const cellsOf = (row: SheetRow) => {
    const cells = read.get(row) ?? cellsIn(row, layout);
    read.set(row, cells);
    return cells;
  };
  const named = ctx.db.prepare<Named>(
    'SELECT id, name, sku, barcode FROM products WHERE id = ? AND deleted_at IS NULL',
  );

  /** The goods that the earlier file called so, with all codes of the row. */
  const findCalled = (row: SheetRow) =>
    earlier
      .findAll(cellsOf(row))
      .find(({ cells }) =>
        KEYS.every((column) => !row.get(column) || (cells[column] && agree(cells, cellsOf(row), column))),
      )?.id;

  /** The columns in which a row says of a product what the earlier file did. */
  function repeatedIn(id: number | undefined, row: SheetRow): ReadonlySet<string> {
    const now = cellsOf(row);
    const said = earlier.find(now, id)?.cells;
    return new Set(Object.keys(now).filter((column) => saysSame(column, said?.[column], now[column]!)));
  }

  return {
    id: earlier.id,
    isExport: earlier.is_export === 1,
    repeatedIn,

    /** The row with the codes that the earlier file had, where a spreadsheet has cut them. The goods may have others by now. */
    withWholeCodes(row: SheetRow): SheetRow {
      const said = earlier.findAll(cellsOf(row))[0]?.cells ?? {};
      const isCut = (then = '', now = '') => then !== now && isLeftOf(then, now);
      const cut = CODES.filter((code) => isCut(said[code], row.get(code)));
      return cut.length > 0 ? new Map([...row, ...cut.map((code) => [code, said[code]!] as const)]) : row;
    },

    /**
     * The product that the file called so, though it may have another name or code here by now. It is sure where one of these is left:
     * others may have got its barcode since.
     */
    findListed(row: SheetRow): { id: number; isSure: boolean } | undefined {
      const listed = named.get(findCalled(row));
      const isNamedSo = foldCase(listed?.name ?? '') === foldCase(row.get('name') ?? '');
      const hasCode = CODES.some((code) => row.get(code));
      return listed && { id: listed.id, isSure: hasCode && (isNamedSo || listed.sku === row.get('sku')) };
    },

    /** Whether new goods are some of the earlier file that were deleted here since. New stock of them brings them back. */
    isOfDeleted(row: SheetRow): boolean {
      const sku = row.get('sku');
      const id = findCalled(row) ?? (sku ? deletedProductWithSku(ctx, sku)?.id : undefined);
      const isStocked = row.get('opening_stock') && !repeatedIn(id, row).has('opening_stock');
      return Boolean(id && earlier.find(cellsOf(row), id) && !isStocked);
    },

    /**
     * The goods that new rows may mean by another name or barcode: the file had them beside others, and no row has them any more. The
     * new row says the rest of them, or stands where they did. A row with a code means what has that code.
     */
    findRenamed(rows: readonly ListedRow[]): RenamedGoods[] {
      const isOpen = ({ id, row }: ListedRow) => !id && !row.get('sku');
      if (!rows.some(isOpen)) return [];
      const met = new Set(rows.map(({ id }) => id));
      const rest = [...rows[0]!.row.keys()].filter((column) => !KEYS.includes(column));
      const restOf = (cells: Cells = {}) => rest.map((column) => cells[column] ?? '').join('\n');
      const saidOf = (id: number) => earlier.find({}, id)?.cells;
      const gone = Map.groupBy(
        new Set(
          rows.flatMap(({ id }) => earlier.besideOf(id).filter((other) => other !== undefined)),
        ).difference(met),
        (id) => restOf(saidOf(id)),
      );
      let above: number | undefined;
      return rows.flatMap((listed, at) => {
        const { id, row } = listed;
        const said = restOf(cellsOf(row));
        const near = [earlier.besideOf(above)[1], earlier.besideOf(rows[at + 1]?.id)[0]];
        const same = (said.trim() && gone.get(said)) || [];
        const others = [...same.filter((other) => near.includes(other)), ...same, ...near];
        const isMeant = (other: number) =>
          // It would have kept its code.
          !met.has(other) && CODES.every((code) => row.get(code) || !row.has(code) || !saidOf(other)?.[code]);
        const former = isOpen(listed)
          ? others.flatMap((other) => (other && isMeant(other) && named.get(other)) || [])[0]
          : undefined;
        above = id ?? former?.id;
        if (!former) return [];
        met.add(former.id);
        return { id: former.id, former: calledIn(row, former), now: calledIn(row) };
      });
    },

    /** Keeps the file. What was left out this time or not heeded stays as it was. */
    keep(rows: readonly (ListedRow & { id: number })[]): void {
      const others = new Set(last.rows);
      const lines = rows.map(({ id, row, unheeded = [] }) => {
        const now = cellsOf(row);
        const said = last.findAll(now).find((said) => said.id === id);
        if (said) others.delete(said);
        const news = { ...now };
        for (const column of unheeded) delete news[column];
        return lineOf({ id, cells: { ...(said ?? earlier.find(now, id))?.cells, ...news } });
      });
      const content = gzipSync([...lines, ...[...others].map(lineOf)].join('\n'), FAST);
      store(ctx, { headings: [...last.headings, ...headingsOf(layout)], is_export: last.is_export, content });
    },
  };
}

const lineOf = (row: SaidRow) => JSON.stringify(row);

/** What an export says of a product, to be kept with the rest of it. */
export const exportedLine = (id: number, row: SheetRow, layout: Layout) =>
  lineOf({ id, cells: cellsIn(row, layout) });

export async function keepExport(
  ctx: ServiceContext,
  headings: readonly string[],
  lines: readonly string[],
): Promise<void> {
  store(ctx, { headings, is_export: 1, content: await promisify(gzip)(lines.join('\n'), FAST) });
}

const headingsOf = ({ columns, ignored }: SheetLayout) =>
  [...columns.keys(), ...ignored].map((heading) => headingName(heading));

type ToStore = Omit<Stored, 'id' | 'headings'> & { headings: readonly string[] };

function store({ db }: ServiceContext, { headings, is_export, content }: ToStore): void {
  db.transaction(() => {
    db.prepare(
      `DELETE FROM product_files WHERE is_export = ?1 AND (content = ?2
       OR id NOT IN (SELECT id FROM product_files WHERE is_export = ?1 ORDER BY id DESC LIMIT ?3))`,
    ).run(is_export, content, MOST_KEPT - 1);
    db.prepare('INSERT INTO product_files (headings, is_export, content) VALUES (?, ?, ?)').run(
      ...[[...new Set(headings)].join(), is_export, content],
    );
  });
}

/** The name that a person knows goods by, with the barcode where the file has them. */
export const calledIn = (row: SheetRow, { name, barcode }: Partial<Named> = Object.fromEntries(row)) =>
  [name, row.get('barcode') && barcode].filter(Boolean).join(' ');

const cellsIn = (row: SheetRow, layout: Layout): Cells =>
  Object.fromEntries([...row.keys()].map((column) => [column, meaningOf(row, column, layout)]));

/** What a cell says. The same price means another one with the tax in it, or for a whole pack. */
function meaningOf(row: SheetRow, column: string, { notation, reading }: Layout): string {
  const text = row.get(column);
  if (!text) return '';
  const packOf = (kind: keyof PricesOfPacks) => (notation.ofPacks?.[kind] && row.get('pack_size')) || '';
  // As an amount of money, the tax tells its rate only beside the price.
  const taxInMoney = notation.taxes ? [row.get('tax_rate'), row.get('selling_price')] : [];
  switch (column) {
    case 'cost_price':
    case 'selling_price': {
      const further = column === 'selling_price' ? taxInMoney : [];
      return [
        parseAmount(text, notation),
        isTaxedIn(row, column, notation),
        packOf(column),
        ...further,
      ].join();
    }
    case 'wholesale_price':
    case 'minimum_price':
      return [parseAmount(text, notation), packOf('selling_price')].join();
    case 'tax_rate':
      return [text, ...taxInMoney].join();
    case 'reorder_level':
      return String(readQuantity(text, notation) ?? text);
    case 'opening_stock': {
      const quantity = readQuantity(text, notation) ?? text;
      // What somebody has counted beside the stock of an export is news, also where it is the same.
      return [quantity, row.get('location'), reading.columns[column], packOf(column)].join();
    }
    default:
      return tidyName(text);
  }
}

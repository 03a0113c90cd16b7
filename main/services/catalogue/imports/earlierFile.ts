import { kept } from '../../../../shared/i18n/kept.ts';
import type { ServiceContext } from '../../../context.ts';
import type { Tables } from '../../../db/tables.ts';
import { foldCase, isLeftOf } from '../../../platform/importRows.ts';
import { longRead } from '../../../platform/longReads/longRead.ts';
import { deletedProductWithSku } from '../codes.ts';
import type { FoundFile } from './findKeptFile.ts';
import {
  agree,
  areSame,
  type Cells,
  CODES,
  cellsIn,
  KEYS,
  keepFile,
  keyOf,
  keysOf,
  lineOf,
  linesIn,
  type SaidRow,
  saysSame,
} from './keptFiles.ts';
import type { SheetLayout } from './layout.ts';
import { pacer } from './pacer.ts';
import type { RenamedGoods } from './records.ts';
import { RULE_COLUMNS, type SheetRow } from './sheet.ts';

type Named = Pick<Tables['products'], 'id' | 'name' | 'sku' | 'barcode'>;
/**
 * A row and its product, unless that is new. Where cells weren't heeded, what the earlier file said there goes on counting. Those that
 * weren't used are news to the next import that does.
 */
type ListedRow = {
  id: number | undefined;
  row: SheetRow;
  unheeded?: readonly string[];
  unused?: readonly string[];
};
type ReadFile = {
  layout: SheetLayout;
  headings: readonly string[];
  ofSupplier: boolean | null | undefined;
  setBack: boolean | null | undefined;
};
type KeptFile = FoundFile & ReturnType<typeof saidRows>;

/**
 * Tells what somebody has changed in a file: whatever it says otherwise than the earlier one from which it goes on, a list that was
 * imported or an export. The rest is older than what was changed here since.
 */
export type EarlierFile = ReturnType<typeof earlierFile>;

export async function findEarlierFile(
  ctx: ServiceContext,
  file: ReadFile,
  rows: Iterable<SheetRow>,
): Promise<EarlierFile> {
  const pause = pacer();
  // As bytes, they are handed over at once, where a long text would hold up the till.
  const lines: Buffer[] = [];
  for (const row of rows) {
    const cells = cellsIn(row, file.layout);
    // Lists have titles and empty rows too.
    if (KEYS.some((column) => cells[column])) lines.push(Buffer.from(`${lineOf(cells)}\n`));
    await pause();
  }
  const bytes = Buffer.concat(lines);
  await pause();
  const found = await longRead(ctx, 'products.keptFile', bytes, file.headings, file.setBack);
  if (!found) return earlierFile(ctx, file);
  const said = saidRows();
  for (const line of linesIn(found.text)) {
    said.add(JSON.parse(line));
    await pause();
  }
  return earlierFile(ctx, file, { ...found, ...said });
}

function saidRows() {
  const rows: SaidRow[] = [];
  const byKey = new Map<string, SaidRow[]>();
  const byProduct = new Map<number, number>();
  // Each row is asked about several times in turn.
  let last: { now?: Cells; found: SaidRow[] } = { found: [] };
  const findAll = (now: Cells) => {
    if (last.now !== now && rows.length > 0) {
      const isSame = ({ cells }: SaidRow) => areSame(cells, now);
      last = { now, found: keysOf(now).flatMap((key) => (byKey.get(key) ?? []).filter(isSame)) };
    }
    return last.found;
  };
  return {
    rows,
    add(row: SaidRow) {
      // What the file lacked is older than what it said of the same goods.
      if (!row.is_left || !byProduct.has(row.id)) byProduct.set(row.id, rows.length);
      rows.push(row);
      for (const key of keysOf(row.cells)) kept(byKey, key, () => []).push(row);
    },
    findAll,
    /** What it said in such a row, or else of the product. */
    find(now: Cells, id = 0): SaidRow | undefined {
      const found = findAll(now);
      return found.find((row) => row.id === id) ?? found[0] ?? rows[byProduct.get(id) ?? -1];
    },
    /** The only row of whose code a spreadsheet has left so much, whatever its goods were called: somebody may have corrected that too. */
    findCut({ sku = '', ...now }: Cells): SaidRow | undefined {
      const [found, another] = sku ? (byKey.get(keyOf('sku', sku)) ?? []) : [];
      return found && !another && agree(found.cells, now, 'barcode') ? found : undefined;
    },
    /** The goods in the rows above and below that of a product. What the file lacked follows after its own rows, and is of other lists. */
    besideOf(id = 0): (number | undefined)[] {
      const at = byProduct.get(id);
      if (at === undefined) return [];
      const isOwn = !rows[at]!.is_left;
      return [rows[at - 1], rows[at + 1]].map((row) => (!row?.is_left === isOwn ? row?.id : undefined));
    },
  };
}

const NONE: KeptFile = {
  text: '',
  is_export: 0,
  export_uuid: null,
  created_at: '',
  isEdited: false,
  isVersion: false,
  hasHeadings: false,
  ...saidRows(),
};

function earlierFile(ctx: ServiceContext, { layout, headings, ofSupplier }: ReadFile, earlier = NONE) {
  const isExport = earlier.is_export === 1;
  const isEditedExport = isExport && earlier.isVersion;
  // Each row is asked about several times in turn. Keeping them all makes the memory's clean-up hold up the till.
  let last: { row?: SheetRow; cells: Cells } = { cells: {} };
  const cellsOf = (row: SheetRow) => {
    if (last.row !== row) last = { row, cells: cellsIn(row, layout) };
    return last.cells;
  };
  const named = ctx.db.prepare<Named>(
    'SELECT id, name, sku, barcode FROM products WHERE id = ? AND deleted_at IS NULL',
  );

  /** Whether a supplier's list found these goods only by a code, which isn't the shop's as it turns out. */
  function isByCodeAlone({ id, cells }: SaidRow, row: SheetRow): boolean {
    if (!ofSupplier || !cells.sku || row.get('sku')) return false;
    const held = named.get(id);
    if (held?.sku !== cells.sku || held.barcode === row.get('barcode')) return false;
    return foldCase(held.name) !== foldCase(cells.name ?? '');
  }

  /** The goods that the earlier file called so, with all codes of the row. */
  const findCalled = (row: SheetRow) =>
    earlier
      .findAll(cellsOf(row))
      .find(
        (said) =>
          KEYS.every(
            (column) => !row.get(column) || (said.cells[column] && agree(said.cells, cellsOf(row), column)),
          ) && !isByCodeAlone(said, row),
      )?.id;

  /** The columns in which a row says of a product what the earlier file did. */
  function repeatedIn(id: number | undefined, row: SheetRow): ReadonlySet<string> {
    const now = cellsOf(row);
    const { cells, unused = [] } = earlier.find(now, id) ?? {};
    const isSaid = (column: string) =>
      saysSame(column, cells?.[column], now[column]!) && !unused.includes(column);
    const said = new Set(Object.keys(now).filter(isSaid));
    // A margin that only tells what is earned follows the cost, and is no news beside the same price.
    const isTold = layout.notation.areGainsTold && !isExport && said.has('selling_price');
    return isTold && now.selling_price && now.cost_price ? said.union(new Set(RULE_COLUMNS)) : said;
  }

  return {
    text: earlier.text,
    isExport,
    isEditedExport,
    hasItsHeadings: earlier.hasHeadings,
    isSetBack: earlier.isSetBack,
    repeatedIn,

    /** When the stock of a product was exported; undefined for one that somebody has added to the file. */
    whenExported(id: number, row: SheetRow): string | undefined {
      const isExported = isEditedExport && earlier.find(cellsOf(row), id)?.cells.opening_stock;
      return isExported ? earlier.created_at : undefined;
    },

    /** The row with the codes that the earlier file had, where a spreadsheet has cut them. The goods may have others by now. */
    withWholeCodes(row: SheetRow): SheetRow {
      const now = cellsOf(row);
      const found = earlier.findAll(now)[0] ?? (earlier.isEdited ? earlier.findCut(now) : undefined);
      const said = found?.cells ?? {};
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
     * The goods that new rows may mean by another name or barcode: an earlier version of the file had them beside others, and no row has
     * them any more. The new row says the rest of them, or stands where they did. A row with a code means what has that code, and in a
     * supplier's list one with a barcode too: other articles take the place of those that are no longer made.
     */
    findRenamed(rows: readonly ListedRow[]): RenamedGoods[] {
      const isOpen = ({ id, row }: ListedRow) =>
        !id && !row.get('sku') && !(ofSupplier && row.get('barcode'));
      if (!earlier.isVersion || !rows.some(isOpen)) return [];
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
      const others = new Set(earlier.rows);
      const said = rows.map(({ id, row, unheeded = [], unused = [] }) => {
        const now = cellsOf(row);
        const same = earlier.findAll(now).find((said) => said.id === id);
        if (same) others.delete(same);
        const heeded = Object.entries(now).filter(([column, cell]) => cell && !unheeded.includes(column));
        const repeated = repeatedIn(id, row);
        const then = same ?? earlier.find(now, id);
        const news = heeded.flatMap(([column]) => (repeated.has(column) ? [] : column));
        const open = (then?.unused ?? []).filter((column) => !now[column]);
        const cells = { ...then?.cells, ...Object.fromEntries(heeded) };
        const used = news.filter((column) => !unused.includes(column));
        const left = news.filter((column) => unused.includes(column));
        // Most rows of a first list are new as a whole.
        const isAllNew = used.length === Object.keys(cells).length;
        return { id, cells, ...(!isAllNew && { news: used, unused: [...open, ...left] }) };
      });
      const left = [...others].map((row) => ({ ...row, news: [], is_left: true }));
      keepFile(ctx, headings, [...said, ...left], earlier.isEdited ? earlier : null);
    },
  };
}

/** The name that a person knows goods by, with the barcode where the file has them. */
export const calledIn = (row: SheetRow, { name, barcode }: Partial<Named> = Object.fromEntries(row)) =>
  [name, row.get('barcode') && barcode].filter(Boolean).join(' ');

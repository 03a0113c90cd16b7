import {
  areAlike,
  columnOf,
  fallbackOf,
  isAnyPrice,
  isCostOfPack,
  isPreferred,
  isRecommended,
  mayNameGoods,
} from '../../../../shared/catalogue/importColumns.ts';
import type { OwnCurrency } from '../../../../shared/catalogue/ownCurrency.ts';
import { tellingRows } from '../../../../shared/catalogue/tellingRows.ts';
import { headingName } from '../../../../shared/i18n/labelFinder.ts';
import { contentsIn, packSizeIn } from './packs.ts';
import { type RawRow, readAnswer } from './sheet.ts';

export const MONEY = ['cost_price', 'selling_price', 'wholesale_price', 'minimum_price'];

/** Of a heading that is passed over, though it may be meant for another column. */
export const OTHER = 'other';

/** Some earlier exports say in it when they were written. That is nothing to import. */
const EXPORTED_AT = 'exported_at';

/** One word with a digit. */
const CODE = /^\S*\d\S*$/;

export function headingsOf(rows: readonly RawRow[]): string[] {
  const headings = new Set<string>();
  for (const row of rows) for (const heading in row) headings.add(heading);
  return [...headings].filter((heading) => headingName(heading) !== EXPORTED_AT);
}

/** By these a list is known again: two suppliers' lists in one template fill other columns of it. */
export const filledHeadings = (rows: readonly RawRow[]): string[] =>
  headingsOf(rows)
    .filter((heading) => rows.some((row) => String(row[heading] ?? '').trim()))
    .map(headingName);

/** The headings of a file, and which column each of them stands for so far. */
export type SheetColumns = ReturnType<typeof columnsIn>;

export function columnsIn(
  rows: readonly RawRow[],
  known: ReadonlySet<string>,
  { chosen, currency }: { chosen: Readonly<Record<string, string>>; currency: OwnCurrency | undefined },
) {
  const sample = tellingRows(rows);
  const headings = headingsOf(rows);
  const plain = (heading: string) => currency?.withoutIt(heading) ?? heading;
  const columns = new Map(headings.map((heading) => [heading, columnOf(plain(heading))]));
  const having = (...wanted: string[]) =>
    headings.filter((heading) => wanted.includes(columns.get(heading)!));
  const settled = new Set(
    Object.entries(chosen).flatMap(([column, heading]) => [heading, ...having(column)]),
  );
  /** Passes over the heading without a column. What the person has said stays. */
  const give = (heading: string, column = '') => settled.has(heading) || columns.set(heading, column);
  for (const heading of settled) columns.set(heading, OTHER);
  for (const [column, heading] of Object.entries(chosen)) if (heading) columns.set(heading, column);

  const cellsOf = (heading: string) => sample.map((row) => String(row[heading] ?? '').trim()).filter(Boolean);
  const isMostly = (heading: string, isSo: (cell: string) => boolean) => {
    const cells = cellsOf(heading);
    return cells.filter(isSo).length * 2 > cells.length;
  };
  const areMostly = (heading: string, shape: RegExp) => isMostly(heading, (cell) => shape.test(cell));
  const countDifferent = (heading: string) => new Set(cellsOf(heading)).size;
  const isRead = (heading: string) => known.has(columns.get(heading)!);
  /** The columns of which only the person knows which one it is. */
  const unclear = new Set<string>();
  return {
    ...{ sample, headings, plain, known, chosen, settled, columns, unclear },
    ...{ having, give, cellsOf, isMostly, areMostly, countDifferent, isRead },
  };
}

/** Finds the columns that other programs call otherwise, and passes over those that say something else. */
export function findColumns(sheet: SheetColumns): void {
  const { headings, plain, known, chosen, settled, columns, unclear } = sheet;
  const { having, give, cellsOf, isMostly, areMostly, countDifferent } = sheet;
  const isNumbering = (heading: string) => areMostly(heading, /^[\d\s.)#-]+$/);
  /** A PLU is what cashiers type, and "0001" is a code too. */
  const areLineNumbers = (heading: string) => {
    const cells = cellsOf(heading).slice(0, 3);
    const isLine = (cell: string, at: number) =>
      !cell.startsWith('0') && Number.parseInt(cell, 10) === at + 1;
    return headingName(heading) !== 'plu' && cells.length > 1 && cells.every(isLine);
  };
  /** Beside "Blue shirt", "ST-1001" is no name. */
  const areCodes = (heading: string) => areMostly(heading, CODE);

  // A column that nobody has filled in says nothing, and another one may hold what is missing there.
  for (const heading of headings) if (cellsOf(heading).length === 0) give(heading);

  // "In stock", "Low stock" and "Price includes VAT" may be questions, and "£/unit" is a price.
  const figures = [...MONEY, 'opening_stock', 'reorder_level'];
  const areWords = (heading: string) => areMostly(heading, /^\p{L}+$/u);
  for (const heading of having(...figures)) if (areWords(heading)) give(heading);
  for (const heading of having('unit')) if (areMostly(heading, /^\P{L}*\d\P{L}*$/u)) give(heading, OTHER);
  // In a list of prices, "25kg" is how much is in a sack. New goods may be sold by the sack, and have it as their unit.
  if (having('pack_size').length === 0 && !known.has('opening_stock'))
    for (const heading of having('unit'))
      if (isMostly(heading, (cell) => contentsIn(cell) !== '')) give(heading, 'pack_size');

  const preferredFirst = headings.toSorted((a, b) => Number(isPreferred(b)) - Number(isPreferred(a)));
  for (const heading of preferredFirst) {
    const column = cellsOf(heading).length > 0 ? fallbackOf(plain(heading)) : undefined;
    // "Slim" is no name beside "Blue shirt" either, though "Lasagne" is one beside "With salad".
    const isNoName = having('description').some(
      (described) => areCodes(heading) || countDifferent(heading) < countDifferent(described),
    );
    // Where none of several prices has the usual name, only the person knows which one is meant.
    const isRival = (other: string) =>
      !areAlike(other, heading) && (!MONEY.includes(column!) || columnOf(plain(other)) === column);
    if (!column || column in chosen || having(column).some(isRival)) continue;
    if (figures.includes(column) && areWords(heading)) continue;
    // Nor are the counts of "Items" in each category.
    const isMeant =
      column === 'name' ? !isNoName && !isNumbering(heading) : column !== 'sku' || !areLineNumbers(heading);
    if (isMeant) give(heading, column);
  }
  /** "X1" and "X2" beside "Screw" and "Hammer", but not "1984" and "Dune" beside what these are. */
  const areNamedBeside = (heading: string) =>
    headingName(heading) !== 'name' &&
    cellsOf(heading).every((cell) => CODE.test(cell)) &&
    having('description').some((other) => countDifferent(other) === cellsOf(heading).length);
  // "Item" may be the number of the line or the supplier's, and the goods be named beside it.
  for (const heading of having('name')) {
    const isCode = having('name').length > 1 ? areCodes(heading) : areNamedBeside(heading);
    const isBeside = having('name', 'description').length > 1;
    if (isCode || (isNumbering(heading) && (isBeside || areLineNumbers(heading)))) give(heading);
  }
  // Some lists call their goods by a description.
  if (having('name').length === 0) for (const heading of having('description')) give(heading, 'name');
  // "Part" beside "Model" or "Treatment" beside "Description" may name them too, and only the person knows.
  const [named] = having('name');
  const isOtherName = (heading: string) =>
    mayNameGoods(heading) &&
    !settled.has(heading) &&
    !areCodes(heading) &&
    !isNumbering(heading) &&
    countDifferent(heading) >= countDifferent(named!);
  if (named && !settled.has(named) && columnOf(plain(named)) !== 'name' && headings.some(isOtherName))
    unclear.add('name');

  // What was there before says nothing beside a count, also where that has a dash for 0.
  for (const heading of headings.filter(isPreferred))
    if (columns.get(heading) === 'opening_stock')
      for (const other of having('opening_stock')) if (!isPreferred(other)) give(other);

  const saysPieces = having('pack_size').some((heading) => isMostly(heading, (cell) => packSizeIn(cell) > 0));
  // "Unit price" beside "Case price" may be what the shop pays too.
  const mayBePaid = having('selling_price').some((heading) => isAnyPrice(plain(heading)));
  if (saysPieces && !mayBePaid && having('cost_price').length === 0 && !('cost_price' in chosen))
    for (const heading of headings)
      if (isCostOfPack(plain(heading), headings.some(isRecommended))) give(heading, 'cost_price');

  const ofPacks = ['cost_price', 'selling_price', 'opening_stock'].filter((column) => known.has(column));
  for (const heading of having('pack_size'))
    if (having(...ofPacks).length === 0 || !cellsOf(heading).some((cell) => /\d/.test(cell))) give(heading);

  // "In stock" and "Out of stock" say something else.
  for (const heading of having('active'))
    if (cellsOf(heading).every((cell) => readAnswer(cell) === undefined)) give(heading);
}

/** The headings that may be meant for a column which the file has under no usual name. */
export function mayHold(
  { known, chosen, columns, headings, having, isRead, plain }: SheetColumns,
  column: string,
  isMeant: (heading: string) => boolean,
): string[] {
  if (!known.has(column) || column in chosen || having(column).length > 0) return [];
  return headings.filter(
    (heading) => !isRead(heading) && columns.get(heading) !== '' && isMeant(plain(heading)),
  );
}

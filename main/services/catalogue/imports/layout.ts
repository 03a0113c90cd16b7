import {
  columnOf,
  fallbackOf,
  isAnyPrice,
  isMaximum,
  isMinimum,
  isMinimumStock,
  isPreferred,
  isRecommended,
} from '../../../../shared/catalogue/importColumns.ts';
import { headingName } from '../../../../shared/i18n/labelFinder.ts';
import type { AmountNotation } from '../../../../shared/typedNumbers.ts';
import { marksIn, parseAmount, type RawRow, readAnswer, type SheetNotation } from './sheet.ts';

/** What the columns of a file hold. It is decided once for the whole file, since a single row can look like anything. */
export type SheetLayout = {
  /**
   * The column that each heading stands for, those first that count before others. A heading that the import passes over has
   * none.
   */
  columns: ReadonlyMap<string, string>;
  /** The headings that mean nothing to the import. */
  ignored: readonly string[];
  notation: SheetNotation;
  /** The file has no names of its own, and calls the goods by their descriptions. */
  isDescribed: boolean;
};

const SAMPLE = 500;
const MONEY = ['cost_price', 'selling_price', 'wholesale_price', 'minimum_price'];

export function headingsOf(rows: readonly RawRow[]): string[] {
  const headings = new Set<string>();
  for (const row of rows) for (const heading in row) headings.add(heading);
  return [...headings];
}

export function layoutOf(
  rows: readonly RawRow[],
  known: ReadonlySet<string>,
  business: AmountNotation,
): SheetLayout {
  const sample = rows.slice(0, SAMPLE);
  const headings = headingsOf(rows);
  const columns = new Map(headings.map((heading) => [heading, columnOf(heading)]));
  const having = (...wanted: string[]) =>
    headings.filter((heading) => wanted.includes(columns.get(heading)!));
  const cellsOf = (heading: string) => sample.map((row) => String(row[heading] ?? '').trim()).filter(Boolean);
  const areMostly = (heading: string, shape: RegExp) => {
    const cells = cellsOf(heading);
    return cells.filter((cell) => shape.test(cell)).length * 2 > cells.length;
  };
  const isNumbering = (heading: string) => areMostly(heading, /^[\d\s.)#-]+$/);
  const countDifferent = (heading: string) => new Set(cellsOf(heading)).size;
  /** Beside "Blue shirt", "ST-1001" is no name. */
  const areCodes = (heading: string) => areMostly(heading, /^\S*\d\S*$/);

  for (const heading of headings) {
    const column = fallbackOf(heading);
    // "Slim" is no name beside "Blue shirt" either, though "Lasagne" is one beside "With salad".
    const isNoName = having('description').some(
      (described) => areCodes(heading) || countDifferent(heading) < countDifferent(described),
    );
    if (!column || (column === 'name' && isNoName)) continue;
    if (having(column).length === 0) columns.set(heading, column);
  }
  // Where no other column has the costs, the "Price" beside a recommended one may be what the shop pays.
  if (having('selling_price').some(isAnyPrice) && having('cost_price').length === 0)
    for (const heading of headings.filter(isRecommended)) columns.set(heading, 'selling_price');
  // "Item" may be the number of the line or the supplier's, and the goods be named beside it.
  for (const heading of having('name')) {
    const isCode = having('name').length > 1 && areCodes(heading);
    if (isCode || (having('name', 'description').length > 1 && isNumbering(heading))) columns.delete(heading);
  }
  const isDescribed = having('name').length === 0;
  if (isDescribed) for (const heading of having('description')) columns.set(heading, 'name');

  // A column that nobody has filled in yet says nothing. Else a dash in it may be a stock of 0, but no new price.
  for (const heading of headings.filter(isPreferred)) {
    const column = columns.get(heading)!;
    if (cellsOf(heading).length === 0) columns.delete(heading);
    else if (column === 'opening_stock')
      for (const other of having(column)) if (!isPreferred(other)) columns.delete(other);
  }

  for (const heading of having('pack_size'))
    if (
      having('cost_price', 'selling_price').length === 0 ||
      !cellsOf(heading).some((cell) => /\d/.test(cell))
    )
      columns.delete(heading);

  // "In stock" and "Out of stock" say something else.
  for (const heading of having('active'))
    if (cellsOf(heading).every((cell) => readAnswer(cell) === undefined)) columns.delete(heading);

  // Beside the stock and a maximum, "Minimum" is no price.
  const isOfStock = headings.some(isMaximum) && having('opening_stock').length > 0;
  const least = headings.filter((heading) => isMinimumStock(heading) || (isOfStock && isMinimum(heading)));
  const isGiven = having('reorder_level').length > 0;
  for (const heading of least) columns.set(heading, isGiven ? '' : 'reorder_level');

  const marks = marksIn(sample.flatMap((row) => having(...MONEY).map((heading) => row[heading])));
  const notation = { ...business, marks };
  const [cost, price] = [having('cost_price')[0], having('selling_price')[0]];
  for (const heading of cost && price ? having('markup', 'margin') : []) {
    const figures = sample
      .map((row) =>
        [cost!, price!, heading].map(
          (column) => parseAmount(String(row[column] ?? ''), notation) ?? Number.NaN,
        ),
      )
      .filter((amounts) => !amounts.some(Number.isNaN));
    const inMoney = figures.filter(([bought, sold, gain]) => sold! - bought! === gain);
    if (inMoney.length * 2 > figures.length) columns.set(heading, `${columns.get(heading)}_amount`);
  }

  const preferredFirst = [...columns].sort(([a], [b]) => Number(isPreferred(b)) - Number(isPreferred(a)));
  const read = new Map(preferredFirst.filter(([, column]) => known.has(column)));
  const ignored = headings
    .filter((heading) => !read.has(heading))
    .map(headingName)
    .filter(Boolean);
  return { columns: read, ignored, notation, isDescribed };
}

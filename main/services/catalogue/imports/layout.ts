import {
  areAlike,
  columnOf,
  fallbackOf,
  isAnyPrice,
  isFormerPrice,
  isGrossOrNet,
  isMaximum,
  isMinimum,
  isOtherPrice,
  isOtherStock,
  isOtherTax,
  isPreferred,
  isRecommended,
  notesTaxed,
  saysTaxed,
  withoutTax,
} from '../../../../shared/catalogue/importColumns.ts';
import type { OwnCurrency } from '../../../../shared/catalogue/ownCurrency.ts';
import { type PriceRule, priceFromCost } from '../../../../shared/catalogue/priceRules.ts';
import { headingName } from '../../../../shared/i18n/labelFinder.ts';
import type { AmountNotation } from '../../../../shared/typedNumbers.ts';
import type { ColumnReading } from './records.ts';
import {
  clashesIn,
  marksIn,
  parseAmount,
  parsePercent,
  type RawRow,
  RULE_COLUMNS,
  rateOfTax,
  readAnswer,
  type SheetNotation,
  saysIfTaxed,
  saysRate,
} from './sheet.ts';

/** What the columns of a file hold. It is decided once for the whole file, since a single row can look like anything. */
export type SheetLayout = {
  /**
   * The column that each heading stands for, those first that count before others. A heading that the import passes over has
   * none.
   */
  columns: ReadonlyMap<string, string>;
  /** The headings that mean nothing to the import. */
  ignored: readonly string[];
  reading: ColumnReading;
  notation: SheetNotation;
  /** The file has no names of its own, and calls the goods by their descriptions. */
  isDescribed: boolean;
};

const SAMPLE = 500;
const FEW = 50;
export const MONEY = ['cost_price', 'selling_price', 'wholesale_price', 'minimum_price'];

/** Of a heading that is passed over, though it may be meant for another column. */
const OTHER = 'other';

export function headingsOf(rows: readonly RawRow[]): string[] {
  const headings = new Set<string>();
  for (const row of rows) for (const heading in row) headings.add(heading);
  return [...headings];
}

export type SaidOfFile = {
  /** Which heading each column has, where the person has said so; an empty one for a column that the file lacks. */
  columns?: Readonly<Record<string, string>>;
  /** Whether the selling prices have the tax in them, where the person has said so. */
  with_tax?: boolean;
  /** What stands above and between the rows. */
  notes?: readonly string[];
};

/**
 * Whether a markup or margin that doesn't give the price was worked out from it: it is rounded, or one taken for the other, a
 * factor, or that of the price without its tax. Undefined where it gives the price, as with all goods without a tax.
 */
function isOnlyTold(
  cells: readonly string[],
  { column, taxRates, notation }: { column: string; taxRates: readonly number[]; notation: SheetNotation },
): boolean | undefined {
  const [cost = 0, price = 0, gain = 0] = cells.map((cell) => parseAmount(cell, notation) ?? Number.NaN);
  const percent = parsePercent(cells[2]!);
  const basis = column.startsWith('margin') ? 'margin' : 'markup';
  const rule: PriceRule = column.endsWith('_amount')
    ? { basis, kind: 'flat', value: gain }
    : { basis, kind: 'percent', value: percent };
  if (priceFromCost(cost, rule) === price) return undefined;
  return [0, ...taxRates].some((rate) => {
    const untaxed = (amount: number) => (amount * 100) / (100 + rate);
    const paid = notation.isCostTaxed ? untaxed(cost) : cost;
    return [price, untaxed(price)].some((net) => {
      const shares = [net, paid].map((whole) => ((net - paid) * 100) / whole);
      // A markup of 1.5 makes 15 of 10.
      const isFactor = Math.abs(net / paid - percent) < 0.051;
      const isShare = shares.some((share) => Math.abs(share - percent) < 0.51);
      return Math.abs(net - paid - gain) <= 1 || isFactor || isShare;
    });
  });
}

export function layoutOf(
  rows: readonly RawRow[],
  known: ReadonlySet<string>,
  {
    isTaxed,
    taxRates = [],
    currency,
    ...business
  }: AmountNotation & { isTaxed?: boolean; taxRates?: readonly number[]; currency?: OwnCurrency },
  { columns: chosen = {}, with_tax, notes = [] }: SaidOfFile = {},
): SheetLayout {
  const sample = rows.slice(0, SAMPLE);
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
  const isNumbering = (heading: string) => areMostly(heading, /^[\d\s.)#-]+$/);
  const areLineNumbers = (heading: string) => {
    const cells = cellsOf(heading).slice(0, 3);
    return cells.length > 1 && cells.every((cell, at) => Number.parseInt(cell, 10) === at + 1);
  };
  const countDifferent = (heading: string) => new Set(cellsOf(heading)).size;
  /** Beside "Blue shirt", "ST-1001" is no name. */
  const areCodes = (heading: string) => areMostly(heading, /^\S*\d\S*$/);

  for (const heading of headings) {
    const column = fallbackOf(plain(heading));
    // "Slim" is no name beside "Blue shirt" either, though "Lasagne" is one beside "With salad".
    const isNoName = having('description').some(
      (described) => areCodes(heading) || countDifferent(heading) < countDifferent(described),
    );
    // Where none of several prices has the usual name, only the person knows which one is meant.
    const isRival = (other: string) =>
      !areAlike(other, heading) && (!MONEY.includes(column!) || columnOf(plain(other)) === column);
    if (!column || column in chosen || having(column).some(isRival)) continue;
    // Nor are the counts of "Items" in each category.
    const isMeant =
      column === 'name' ? !isNoName && !isNumbering(heading) : column !== 'sku' || !areLineNumbers(heading);
    if (isMeant) give(heading, column);
  }
  // "Item" may be the number of the line or the supplier's, and the goods be named beside it.
  for (const heading of having('name')) {
    const isCode = having('name').length > 1 && areCodes(heading);
    if (isCode || (having('name', 'description').length > 1 && isNumbering(heading))) give(heading);
  }
  const isDescribed = having('name').length === 0;
  if (isDescribed) for (const heading of having('description')) give(heading, 'name');

  // A column that nobody has filled in yet says nothing. Else a dash in it may be a stock of 0, but no new price.
  for (const heading of headings.filter(isPreferred)) {
    const column = columns.get(heading)!;
    if (cellsOf(heading).length === 0) give(heading);
    else if (column === 'opening_stock')
      for (const other of having(column)) if (!isPreferred(other)) give(other);
  }

  const ofPacks = ['cost_price', 'selling_price', 'opening_stock'].filter((column) => known.has(column));
  for (const heading of having('pack_size'))
    if (having(...ofPacks).length === 0 || !cellsOf(heading).some((cell) => /\d/.test(cell))) give(heading);

  // "In stock" and "Low stock" may be questions.
  for (const heading of having('opening_stock', 'reorder_level'))
    if (areMostly(heading, /^\p{L}+$/u)) give(heading);

  // "In stock" and "Out of stock" say something else.
  for (const heading of having('active'))
    if (cellsOf(heading).every((cell) => readAnswer(cell) === undefined)) give(heading);

  const unclear = new Set<string>();
  const mayHold = (column: string, isMeant: (heading: string) => boolean) =>
    known.has(column) && !(column in chosen) && having(column).length === 0
      ? headings.filter(
          (heading) =>
            !known.has(columns.get(heading)!) && columns.get(heading) !== '' && isMeant(plain(heading)),
        )
      : [];
  // Goods of which nothing is read get the shop's usual tax, though "VAT code" may say another.
  const taxes = taxRates.some((rate) => rate > 0) ? mayHold('tax_rate', isOtherTax) : [];
  const rates = taxes.filter((heading) => isMostly(heading, (cell) => saysRate(cell, taxRates)));
  const answers = taxes.filter((heading) => isMostly(heading, (cell) => saysIfTaxed(cell) !== undefined));
  for (const heading of rates.length > 0 ? rates : answers) give(heading, 'tax_rate');
  // Beside "taxable", "reduced-rate" says more.
  const isMore = (heading: string) =>
    !answers.includes(heading) && countDifferent(heading) > (answers.length > 0 ? 0 : 1);
  if (rates.length === 0 && taxes.some(isMore)) unclear.add('tax_rate');
  // And they would come in without their stock.
  const isCounted = (heading: string) => areMostly(heading, /^-?\d+([.,]\d+)?$/);
  if (mayHold('opening_stock', isOtherStock).some(isCounted)) unclear.add('opening_stock');

  // Of prices with and without the tax, those count that the shop keeps. The costs are kept without.
  for (const column of MONEY) {
    const isKeptSo = (heading: string) => saysTaxed(heading) === (column === 'cost_price' ? false : isTaxed);
    const written = having(column);
    // A recommended price differs from that of the shop by more than the tax, so the person says which one it is.
    if (written.length > 1 && written.some(isRecommended)) continue;
    const others = written.filter((heading) =>
      written.some(isKeptSo) ? !isKeptSo(heading) && !isPreferred(heading) : saysTaxed(heading) !== undefined,
    );
    if (others.length > 0 && others.length === written.length && !settled.has(written[0]!))
      unclear.add(column);
    // "Price" and "Price inc. VAT" are one price, but "Unit price" beside "Retail price inc. VAT" may be the cost.
    const names = written.filter(isKeptSo).map((heading) => withoutTax(headingName(heading)));
    const isSame = (heading: string) =>
      saysTaxed(heading) !== undefined || names.includes(headingName(heading));
    for (const heading of others) give(heading, isSame(heading) ? '' : OTHER);
  }

  // A brand's "Wholesale price" is what the shop pays, and its own one what some customers do.
  if (having('wholesale_price').length > 0 && having('cost_price').length === 0 && !('cost_price' in chosen))
    unclear.add('cost_price');

  // Beside the stock, "Minimum" is hardly a price: surely not beside a maximum, and surely where it has cents.
  for (const heading of having('opening_stock').length > 0 ? headings.filter(isMinimum) : []) {
    const isPrice = marksIn(cellsOf(heading)).size > 0;
    if (headings.some(isMaximum)) give(heading, 'min_stock');
    else if (chosen.minimum_price === '' && !chosen.reorder_level) columns.set(heading, 'reorder_level');
    else if (!isPrice && !settled.has(heading) && chosen.reorder_level !== '') {
      give(heading);
      unclear.add('minimum_price').add('reorder_level');
    }
  }
  const isGiven = having('reorder_level').length > 0;
  for (const heading of having('min_stock', 'minimum_stock')) give(heading, isGiven ? '' : 'reorder_level');

  const marks = marksIn(sample.flatMap((row) => having(...MONEY).map((heading) => row[heading])));
  const [cost, price] = [having('cost_price')[0], having('selling_price')[0]];
  const notation = { ...business, marks, isCostTaxed: saysTaxed(cost ?? '') };
  const isPriceTaxed = with_tax ?? saysTaxed(price ?? '') ?? notesTaxed(notes);
  const gains = cost && price ? having(...RULE_COLUMNS) : [];
  const worked = gains.flatMap((heading) =>
    sample
      .map((row) => [cost!, price!, heading].map((column) => String(row[column] ?? '')))
      .filter((cells) => cells.every((cell) => /[1-9]/.test(cell)))
      .flatMap((cells) => isOnlyTold(cells, { column: columns.get(heading)!, taxRates, notation }) ?? []),
  );

  // "7.50" is no rate where all are amounts that one rate makes of the prices, or several where not all are rates.
  const [tax] = having('tax_rate');
  const taxed = (tax && price ? sample : [])
    .map((row) => [tax!, price!].map((heading) => String(row[heading] ?? '')))
    .filter((cells) => cells.every((cell) => parseAmount(cell, notation)));
  const taxesOf = (rates: readonly number[]) => ({ rates, isTaxed: isPriceTaxed ?? isTaxed });
  const areMadeBy = (rates: readonly number[]) =>
    taxed.every(
      ([part, whole]) => rateOfTax(part!, whole!, { ...notation, taxes: taxesOf(rates) }) !== undefined,
    );
  const isNoRate = taxed.some(([part]) => !taxRates.includes(parsePercent(part!)));
  const isTaxInMoney =
    (isNoRate && areMadeBy(taxRates)) ||
    (new Set(taxed.map(([part]) => part)).size > 1 && taxRates.some((rate) => areMadeBy([rate])));

  const isRead = (heading: string) => known.has(columns.get(heading)!);
  // Without the costs, "Price" may be what the shop pays, and one beside it what it charges.
  const isPriced = price
    ? !isRecommended(price) &&
      (cost ||
        'cost_price' in chosen ||
        !having('selling_price').every((heading) => isAnyPrice(plain(heading))))
    : having('change').length > 0;
  // Neither a margin, which was worked out from the prices, nor a recommended one counts before what the file may have as its
  // own, whatever it calls it.
  const hasOnlyHint = price ? isRecommended(price) : having(...RULE_COLUMNS).length > 0;
  const mayBePrice = (heading: string) =>
    (hasOnlyHint && marksIn(cellsOf(heading)).size > 0) ||
    (!isPriced && (isFormerPrice(plain(heading)) || (!price && isGrossOrNet(heading))));
  const otherPrices = headings.filter(
    (heading) =>
      !isRead(heading) &&
      columns.get(heading) !== '' &&
      (isOtherPrice(heading) || mayBePrice(heading)) &&
      cellsOf(heading).some((cell) => (parseAmount(cell, notation) ?? 0) > 0),
  );
  if (otherPrices.length > 0 && !isPriced && !('selling_price' in chosen)) unclear.add('selling_price');

  // "Total" beside "Price" may be what customers pay, and the tax be missing in the price, or "Net" show that it is in there.
  const hasTaxApart = (heading: string) => {
    const pairs = sample
      .slice(0, FEW)
      .map((row) => [price!, heading].map((column) => parseAmount(String(row[column] ?? ''), notation) || 0))
      .filter(([own, other]) => own && other && own !== other);
    const made = pairs.filter((amounts) => {
      const [net, whole] = isTaxed ? amounts : amounts.toReversed();
      return taxRates.some((rate) => rate > 0 && Math.abs((net! * (100 + rate)) / 100 - whole!) <= 1);
    });
    return made.length * 2 > pairs.length;
  };
  const isOpen = price && !('selling_price' in chosen) && isPriceTaxed === undefined;
  if (isOpen && headings.some((heading) => !isRead(heading) && hasTaxApart(heading)))
    unclear.add('selling_price');

  const preferredFirst = [...columns].sort(([a], [b]) => Number(isPreferred(b)) - Number(isPreferred(a)));
  const every = new Map(preferredFirst.filter(([heading]) => isRead(heading)));
  for (const row of sample) for (const column of clashesIn(row, every)) unclear.add(column);
  const read = new Map([...every].filter(([, column]) => !unclear.has(column)));
  const ignored = headings
    .filter((heading) => !read.has(heading))
    .map(headingName)
    .filter(Boolean);
  const reading = {
    columns: Object.fromEntries([...read].reverse().map(([heading, column]) => [column, heading])),
    unclear: [...unclear].filter((column) => known.has(column)),
    other_prices: otherPrices,
    with_tax: isPriceTaxed ?? Boolean(isTaxed),
  };
  return {
    ...{ columns: read, ignored, reading, isDescribed },
    notation: {
      ...notation,
      isTaxed: isPriceTaxed,
      areGainsTold: !cost || 'selling_price' in chosen || worked.filter(Boolean).length * 2 > worked.length,
      mayBeFactors: having('markup').some(
        (heading) =>
          !/%|percent|pct/.test(heading) && cellsOf(heading).every((cell) => /^[1-9]([.,]\d+)?$/.test(cell)),
      ),
      ...(isTaxInMoney && { taxes: taxesOf(taxRates) }),
    },
  };
}

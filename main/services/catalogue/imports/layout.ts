import {
  isAnyPrice,
  isPreferred,
  isRecommended,
  listsCategories,
  mayBeRecommended,
  notesTaxed,
  RECOMMENDED_PRICE,
  saysTaxed,
} from '../../../../shared/catalogue/importColumns.ts';
import type { OwnCurrency } from '../../../../shared/catalogue/ownCurrency.ts';
import { headingName } from '../../../../shared/i18n/labelFinder.ts';
import type { AmountNotation } from '../../../../shared/typedNumbers.ts';
import type { ColumnReading } from './records.ts';
import { clashesIn, marksIn, type RawRow, type SheetNotation } from './sheet.ts';
import { columnsIn, findColumns, MONEY } from './sheetColumns.ts';
import { areGainsTold, findMinimum, findOtherPrices, findPrices, mayBeFactors } from './sheetPrices.ts';
import { findIfTaxed, findTaxes, hasTaxApart, isTaxInMoney, isTaxTicked } from './sheetTaxes.ts';
import { findByValues } from './sheetValues.ts';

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
  isOfSupplier?: boolean;
  /** Whether its codes are a supplier's own, and find other goods here only by chance. */
  hasOtherCodes?: boolean;
};

export type SaidOfFile = {
  /** Which heading each column has, where the person has said so; an empty one for a column that the file lacks. */
  columns?: Readonly<Record<string, string>>;
  /** Whether it is a supplier's list, where the person has said so. */
  of_supplier?: boolean;
  /** Whether the selling prices have the tax in them, where the person has said so. */
  with_tax?: boolean;
  /** What stands above and between the rows. */
  notes?: readonly string[];
};

/**
 * The prices that mean something else in a supplier's list, unless the person has said so: what it recommends may not be what the shop
 * charges, and a lone "Price" may be what the shop pays.
 */
export function pricesOfSupplier(
  { reading: { columns } }: SheetLayout,
  said: Readonly<Record<string, string>>,
): string[] {
  if (!columns.selling_price || 'selling_price' in said) return [];
  const isLone = !columns.cost_price && !('cost_price' in said) && isAnyPrice(columns.selling_price);
  return isLone ? ['selling_price', 'cost_price'] : ['selling_price'];
}

/** The layout in which the person has to say which headings these columns have. */
export function withoutColumns(layout: SheetLayout, asked: readonly string[]): SheetLayout {
  const { columns, reading } = layout;
  const isKept = (column: string) => !asked.includes(column);
  return {
    ...layout,
    columns: new Map([...columns].filter(([, column]) => isKept(column))),
    reading: {
      ...reading,
      columns: Object.fromEntries(Object.entries(reading.columns).filter(([column]) => isKept(column))),
      unclear: [...new Set([...reading.unclear, ...asked])],
    },
  };
}

export function layoutOf(
  rows: readonly RawRow[],
  known: ReadonlySet<string>,
  {
    isTaxed,
    taxRates = [],
    usualRate = 0,
    currency,
    isStocked = false,
    ...business
  }: AmountNotation & {
    isTaxed?: boolean;
    taxRates?: readonly number[];
    usualRate?: number;
    currency?: OwnCurrency;
    isStocked?: boolean;
  },
  { columns: chosen = {}, of_supplier = false, with_tax, notes = [] }: SaidOfFile = {},
): SheetLayout {
  const sheet = columnsIn(rows, known, { chosen, currency });
  const { sample, headings, columns, unclear, having, isRead } = sheet;
  findColumns(sheet);
  findTaxes(sheet, taxRates);
  findPrices(sheet, { isTaxed, isOfSupplier: of_supplier });
  findMinimum(sheet);

  const marks = marksIn(sample.flatMap((row) => having(...MONEY).map((heading) => row[heading])));
  const [cost, price] = [having('cost_price')[0], having('selling_price')[0]];
  const recommended = headings.filter((heading) => !isRead(heading) && mayBeRecommended(heading));
  const priceOfNew =
    chosen.selling_price === ''
      ? (recommended.find((heading) => saysTaxed(heading) === isTaxed) ?? recommended[0])
      : undefined;
  const charged = price ?? priceOfNew ?? '';
  const isCostTaxed = saysTaxed(cost ?? '') ?? findIfTaxed(sheet, 'cost_price');
  const notation = { ...business, marks, isCostTaxed };
  const isNoted = notesTaxed(notes);
  // "All prices exclude VAT" is about what the shop pays, and not about the price recommended beside it.
  const isNotedOfPrice = isNoted || !(priceOfNew || isRecommended(charged)) ? isNoted : undefined;
  const isPriceTaxed =
    with_tax ?? saysTaxed(charged) ?? findIfTaxed(sheet, 'selling_price') ?? isNotedOfPrice;
  const found = { cost, price };
  const taxes = { rates: taxRates, isTaxed: isPriceTaxed ?? isTaxed };
  const other_prices = findOtherPrices(sheet, found, notation).filter((heading) => heading !== priceOfNew);
  findByValues(sheet, found, { taxRates, usualRate, isStocked }, notation);
  const isOpen = price && !('selling_price' in chosen) && isPriceTaxed === undefined;
  if (isOpen && hasTaxApart(sheet, price, taxes, notation)) unclear.add('selling_price');
  if (priceOfNew) columns.set(priceOfNew, RECOMMENDED_PRICE);

  const preferredFirst = [...columns].sort(([a], [b]) => Number(isPreferred(b)) - Number(isPreferred(a)));
  const every = new Map(preferredFirst.filter(([heading]) => isRead(heading)));
  for (const row of sample) for (const column of clashesIn(row, every)) unclear.add(column);
  const read = new Map([...every].filter(([, column]) => !unclear.has(column)));
  const ignored = headings
    .filter((heading) => !read.has(heading) && sheet.cellsOf(heading).length > 0)
    .map(headingName)
    .filter(Boolean);
  const reading = {
    columns: Object.fromEntries([...read].reverse().map(([heading, column]) => [column, heading])),
    unclear: [...unclear].filter((column) => known.has(column)),
    other_prices,
    with_tax: isPriceTaxed ?? Boolean(isTaxed),
  };
  return {
    ...{ columns: read, ignored, reading },
    notation: {
      ...notation,
      isTaxed: isPriceTaxed,
      areGainsTold: areGainsTold(sheet, found, taxRates, notation),
      mayBeFactors: mayBeFactors(sheet),
      listsCategories: having('category').some(listsCategories),
      isTaxTicked: isTaxTicked(sheet),
      ...(isTaxInMoney(sheet, price, taxes, notation) && { taxes }),
    },
  };
}

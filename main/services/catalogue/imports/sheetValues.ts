import { isTradeBarcode, scannedBarcode } from '../../../../shared/catalogue/barcodes.ts';
import {
  columnOf,
  isAnyPrice,
  isFormerPrice,
  isOtherPrice,
  isOtherStock,
  isRecommended,
  PRODUCT_COLUMNS,
  saysTaxed,
} from '../../../../shared/catalogue/importColumns.ts';
import { codeIn } from '../../../platform/importRows.ts';
import { packSizeIn } from './packs.ts';
import { marksIn, parseAmount, type RawRow, type SheetNotation, saysIfTaxed, saysRate } from './sheet.ts';
import { mayHold, type SheetColumns } from './sheetColumns.ts';
import type { Found } from './sheetPrices.ts';

const NUMBER = /^-?\d+([.,]\d+)?$/;
/** Years and codes have more digits than most stock. */
const COUNT = /^\d{1,3}$/;
const MANY = 100;

/**
 * Finds barcodes, prices, costs, taxes and stock in columns of any name by their values. Only the person knows what these are, and goods
 * without them would be sold, taxed or counted otherwise than the file says.
 */
export function findByValues(
  sheet: SheetColumns,
  { cost, price }: Found,
  { taxRates, usualRate, isStocked }: { taxRates: readonly number[]; usualRate: number; isStocked: boolean },
  notation: SheetNotation,
): void {
  const { sample, headings, plain, columns, chosen, settled, having, unclear } = sheet;
  const { cellsOf, isMostly, areMostly, countDifferent } = sheet;
  const amountOf = (cell: unknown) => parseAmount(String(cell ?? ''), notation) || 0;
  const hasMarks = (heading: string) => marksIn(cellsOf(heading)).size > 0;
  const isAllWhole = !headings.some(hasMarks);
  /** Whether nearly all of these amounts are some part of those, as costs are of prices. */
  const areParts = (less: string, more: string, piecesIn = (_: RawRow) => 1) => {
    const pairs = sample
      .map((row) => [amountOf(row[less]) / piecesIn(row), amountOf(row[more])])
      .filter(([part, whole]) => part && whole);
    const parts = pairs.filter(([part, whole]) => part! < whole! && part! * 10 > whole!);
    return parts.length * 5 > pairs.length * 4;
  };
  const areTaxes = (heading: string) => {
    const cells = cellsOf(heading);
    const areRates = cells.every((cell) => saysRate(cell, [0, ...taxRates]));
    const areAnswers = cells.every((cell) => saysIfTaxed(cell) !== undefined);
    // All goods may have the same one, but a column of zeros may hold anything.
    const isOtherRate = areRates && cells.some((cell) => /[1-9%]/.test(cell) && !saysRate(cell, [usualRate]));
    const areTold = countDifferent(heading) > 1 ? areRates || areAnswers : isOtherRate;
    return areTold && saysTaxed(heading) === undefined;
  };
  const areCounts = (heading: string) => {
    if (isOtherStock(heading)) return areMostly(heading, NUMBER);
    // A haircut has minutes and a dish calories, but no stock.
    const areGoods = isStocked || having('cost_price', 'barcode').length > 0;
    // Rows from further down may follow the first ones.
    const isNumbering = cellsOf(heading)
      .slice(0, MANY)
      .every((cell, at, cells) => Number(cell) === Number(cells[0]) + at);
    return areGoods && areMostly(heading, COUNT) && !isNumbering && !isOtherPrice(heading);
  };
  const [packSize = ''] = having('pack_size');
  const piecesIn = (row: RawRow) => packSizeIn(String(row[packSize] ?? '')) || 1;
  const areCosts = (heading: string) =>
    (hasMarks(heading) || (isStocked && !hasMarks(price!))) &&
    // What a wholesaler recommends is the price of a piece, also beside that of a case.
    (areParts(heading, price!) || (isRecommended(price!) && areParts(heading, price!, piecesIn))) &&
    !isFormerPrice(heading);
  /** "A3" and "B1" tell the shelf. Amounts have one currency. */
  const areMarks = (heading: string) =>
    new Set(cellsOf(heading).map((cell) => cell.replace(/\P{L}/gu, ''))).difference(new Set([''])).size > 1;
  const arePrices = (heading: string) =>
    !areMarks(heading) &&
    // "Price" may be the cost where somebody says that it isn't the selling price.
    (!settled.has(heading) || columnOf(plain(heading)) === 'selling_price') &&
    isMostly(heading, (cell) => amountOf(cell) > 0) &&
    (isAllWhole || hasMarks(heading) || (cost !== undefined && areParts(cost, heading)));
  const areAbovePrice = (heading: string) => hasMarks(heading) && areParts(price!, heading);

  /** What isn't the tax may still be the stock, but each heading raises one question at a time. */
  const asked = new Set<string>();
  const ask = (column: string, isSo: (heading: string) => boolean, missing = column) => {
    for (const heading of mayHold(sheet, missing, () => true)) {
      // A price list may have quantities, which only new goods take.
      const isKnown = PRODUCT_COLUMNS.has(columns.get(heading)!);
      if (isKnown || asked.has(heading) || !isSo(heading)) continue;
      asked.add(heading);
      unclear.add(column);
    }
  };
  // Wholesalers call them "Unit EAN" and "Case EAN", and without them every row would be a new product.
  ask('barcode', (heading) => isMostly(heading, (cell) => isTradeBarcode(scannedBarcode(codeIn(cell)))));
  const areNames = (heading: string) =>
    areMostly(heading, /\p{L}{2}/u) && countDifferent(heading) === cellsOf(heading).length;
  // A file that has codes may only change what is here already.
  if (having('sku', 'barcode').length === 0) ask('name', areNames);
  if (taxRates.some((rate) => rate > 0)) ask('tax_rate', areTaxes);
  ask('opening_stock', areCounts);
  if (price || 'selling_price' in chosen) ask('cost_price', price ? areCosts : arePrices);
  if (having('change').length === 0) ask('selling_price', arePrices);
  // Without the costs, "Price" may be what the shop pays, and a column beside it what it charges.
  if (price && isAnyPrice(plain(price)) && !('selling_price' in chosen))
    ask('selling_price', areAbovePrice, 'cost_price');
}

import { isFormerPrice, isOtherPrice, isOtherStock } from '../../../../shared/catalogue/importColumns.ts';
import { marksIn, parseAmount, type SheetNotation, saysIfTaxed, saysRate } from './sheet.ts';
import { mayHold, type SheetColumns } from './sheetColumns.ts';

const NUMBER = /^-?\d+([.,]\d+)?$/;
/** Years and codes have more digits than most stock. */
const COUNT = /^\d{1,3}$/;

/**
 * Finds prices, costs, taxes and stock in columns of any name by their values. Only the person knows what these are, and goods
 * without them would be sold, taxed or counted otherwise than the file says.
 */
export function findByValues(
  sheet: SheetColumns,
  price: string | undefined,
  { taxRates, isStocked }: { taxRates: readonly number[]; isStocked: boolean },
  notation: SheetNotation,
): void {
  const { sample, headings, settled, cellsOf, isMostly, areMostly, countDifferent, having, unclear } = sheet;
  const amountOf = (cell: unknown) => parseAmount(String(cell ?? ''), notation) || 0;
  const hasMarks = (heading: string) => marksIn(cellsOf(heading)).size > 0;
  const isAllWhole = !headings.some(hasMarks);
  const isNumbering = (heading: string) =>
    cellsOf(heading).every((cell, at, cells) => Number(cell) === Number(cells[0]) + at);

  const arePrices = (heading: string) =>
    !settled.has(heading) &&
    isMostly(heading, (cell) => amountOf(cell) > 0) &&
    (isAllWhole || hasMarks(heading));
  /** Written like the prices, and some part of them. */
  const areCosts = (heading: string) => {
    const pairs = sample
      .map((row) => [heading, price!].map((column) => amountOf(row[column])))
      .filter(([cost, sold]) => cost && sold);
    const parts = pairs.filter(([cost, sold]) => cost! < sold! && cost! * 10 > sold!);
    const isMoney = hasMarks(heading) || !hasMarks(price!);
    return isMoney && !isFormerPrice(heading) && parts.length * 2 > pairs.length;
  };
  const areTaxes = (heading: string) => {
    const cells = cellsOf(heading);
    const areRates = cells.every((cell) => Number(cell) === 0 || saysRate(cell, taxRates));
    return (
      countDifferent(heading) > 1 && (areRates || cells.every((cell) => saysIfTaxed(cell) !== undefined))
    );
  };
  const areCounts = (heading: string) => {
    if (isOtherStock(heading)) return areMostly(heading, NUMBER);
    // A haircut has minutes and a dish calories, but no stock.
    const areGoods = isStocked || having('cost_price', 'barcode').length > 0;
    const isOther = isNumbering(heading) || isOtherPrice(heading);
    return (
      areGoods && areMostly(heading, COUNT) && !isOther && !(unclear.has('tax_rate') && areTaxes(heading))
    );
  };

  const shapes = {
    selling_price: having('change').length === 0 && arePrices,
    cost_price: price !== undefined && areCosts,
    tax_rate: taxRates.some((rate) => rate > 0) && areTaxes,
    opening_stock: areCounts,
  };
  for (const [column, isSo] of Object.entries(shapes))
    if (isSo && mayHold(sheet, column, () => true).some(isSo)) unclear.add(column);
}

import {
  isAnyPrice,
  isCostOfPack,
  isFormerPrice,
  isGrossOrNet,
  isMaximum,
  isMinimum,
  isOtherPrice,
  isPreferred,
  isRecommended,
  mayBeRecommended,
  PRODUCT_COLUMNS,
  saysTaxed,
  withoutTax,
} from '../../../../shared/catalogue/importColumns.ts';
import { type PriceRule, priceFromCost } from '../../../../shared/catalogue/priceRules.ts';
import { headingName } from '../../../../shared/i18n/labelFinder.ts';
import { packSizeIn } from './packs.ts';
import { marksIn, parseAmount, parsePercent, RULE_COLUMNS, type SheetNotation } from './sheet.ts';
import { MONEY, OTHER, type SheetColumns } from './sheetColumns.ts';

/** Of prices with and without the tax, those count that the shop keeps. The costs are kept without. */
export function findPrices(
  { headings, chosen, settled, having, give, unclear }: SheetColumns,
  { isTaxed, isOfSupplier }: { isTaxed: boolean | undefined; isOfSupplier: boolean },
): void {
  for (const column of MONEY) {
    const isKeptSo = (heading: string) => saysTaxed(heading) === (column === 'cost_price' ? false : isTaxed);
    const written = having(column);
    // A recommended price differs from that of the shop by more than the tax, so the person says which one it is.
    if (written.some(isRecommended) && !written.every(isRecommended)) continue;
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

  // Where the shop doesn't charge what is recommended, the margin and the change beside it are none of its prices.
  const isOfOthers = isOfSupplier
    ? !chosen.selling_price
    : chosen.selling_price === '' && headings.some(mayBeRecommended);
  for (const heading of isOfOthers ? having(...RULE_COLUMNS, 'change') : []) give(heading);

  // A brand's "Wholesale price" is what the shop pays, and its own one what some customers do.
  if (having('cost_price').length === 0 && !('cost_price' in chosen))
    for (const heading of having('wholesale_price'))
      if (isOfSupplier) give(heading, 'cost_price');
      else unclear.add('cost_price');
}

/** Beside the stock, "Minimum" is hardly a price: surely not beside a maximum, and surely where it has cents. */
export function findMinimum(sheet: SheetColumns): void {
  const { headings, chosen, settled, columns, having, give, cellsOf, unclear } = sheet;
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
}

/** The headings of the selling price and of the cost, where the file has them. */
export type Found = { cost: string | undefined; price: string | undefined };

/** Whether the markups or margins of a file tell how its prices came out, and set none. */
export function areGainsTold(
  { sample, chosen, columns, having }: SheetColumns,
  { cost, price }: Found,
  taxRates: readonly number[],
  notation: SheetNotation,
): boolean {
  const gains = cost && price ? having(...RULE_COLUMNS, 'change') : [];
  const [packSize = ''] = having('pack_size');
  const worked = gains.flatMap((heading) =>
    sample
      .map((row) => [cost!, price!, heading, packSize].map((column) => String(row[column] ?? '')))
      .filter((cells) => cells.slice(0, 3).every((cell) => /[1-9]/.test(cell)))
      .flatMap((cells) => {
        // The cost may be that of a whole pack.
        const ways = [1, packSizeIn(cells[3]!) || 1].map((pieces) =>
          isOnlyTold(cells, { column: columns.get(heading)!, taxRates, notation, pieces }),
        );
        return ways.includes(true) || (ways.includes(undefined) ? [] : false);
      }),
  );
  return (
    !cost ||
    isRecommended(price ?? '') ||
    'selling_price' in chosen ||
    worked.filter(Boolean).length * 2 > worked.length
  );
}

/**
 * Whether a markup or margin that doesn't give the price was worked out from it: it is rounded, or one taken for the other, a
 * factor, or that of the price without its tax. Undefined where it gives the price, as with all goods without a tax.
 */
function isOnlyTold(
  cells: readonly string[],
  {
    column,
    taxRates,
    notation,
    pieces,
  }: { column: string; taxRates: readonly number[]; notation: SheetNotation; pieces: number },
): boolean | undefined {
  const [whole = 0, price = 0, gain = 0] = cells.map((cell) => parseAmount(cell, notation) ?? Number.NaN);
  const cost = whole / pieces;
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

/** Whether the markups may be what the costs are multiplied by: 2.5 in place of 150%. */
export function mayBeFactors({ having, cellsOf }: SheetColumns): boolean {
  return having('markup').some(
    (heading) =>
      !/%|percent|pct/.test(heading) && cellsOf(heading).every((cell) => /^[1-9]([.,]\d+)?$/.test(cell)),
  );
}

/** The headings of prices that are not read. Where none may be the shop's own for sure, the person says which one is. */
export function findOtherPrices(
  sheet: SheetColumns,
  { cost, price }: Found,
  notation: SheetNotation,
): string[] {
  const { headings, plain, chosen, columns, having, cellsOf, isRead, unclear } = sheet;
  // Without the costs, "Price" may be what the shop pays, and one beside it what it charges.
  const isPriced = price
    ? !isRecommended(price) &&
      (cost ||
        'cost_price' in chosen ||
        !having('selling_price').every((heading) => isAnyPrice(plain(heading))))
    : having('change').length > 0;
  // A recommended price doesn't count before what the file may have as its own, whatever it calls it.
  const hasOnlyHint = price && isRecommended(price) && !('selling_price' in chosen);
  const mayBePrice = (heading: string) =>
    (hasOnlyHint &&
      !heading.includes('%') &&
      !PRODUCT_COLUMNS.has(columns.get(heading)!) &&
      marksIn(cellsOf(heading)).size > 0) ||
    (!isPriced && (isFormerPrice(plain(heading)) || (!price && isGrossOrNet(heading))));
  const otherPrices = headings.filter(
    (heading) =>
      !isRead(heading) &&
      columns.get(heading) !== '' &&
      (isOtherPrice(heading) || mayBePrice(heading)) &&
      cellsOf(heading).some((cell) => (parseAmount(cell, notation) ?? 0) > 0),
  );
  const isCharged = (heading: string) => !hasOnlyHint || !isCostOfPack(plain(heading), true);
  if (otherPrices.some(isCharged) && !isPriced && !('selling_price' in chosen)) unclear.add('selling_price');
  return otherPrices;
}

import {
  asksIfTaxed,
  columnOf,
  fallbackOf,
  IF_TAXED,
  isOtherTax,
  isTaxName,
  saysTaxed,
} from '../../../../shared/catalogue/importColumns.ts';
import {
  parseAmount,
  parsePercent,
  rateOfTax,
  readAnswer,
  type SheetNotation,
  saysIfTaxed,
  saysRate,
  type Taxes,
  taxText,
} from './sheet.ts';
import { mayHold, type SheetColumns } from './sheetColumns.ts';

const FEW = 50;

/** Goods of which nothing is read get the shop's usual tax, though "VAT code" may say another. */
export function findTaxes(sheet: SheetColumns, taxRates: readonly number[]): void {
  const { headings, chosen, having, isRead, give, isMostly, countDifferent, unclear } = sheet;
  const taxes = taxRates.some((rate) => rate > 0) ? mayHold(sheet, 'tax_rate', isOtherTax) : [];
  const rates = taxes.filter((heading) => isMostly(heading, (cell) => saysRate(cell, taxRates)));
  const answers = taxes.filter((heading) => isMostly(heading, (cell) => saysIfTaxed(cell) !== undefined));
  for (const heading of rates.length > 0 ? rates : answers) give(heading, 'tax_rate');
  // Beside "taxable", "reduced-rate" says more.
  const isMore = (heading: string) =>
    !answers.includes(heading) && countDifferent(heading) > (answers.length > 0 ? 0 : 1);
  if (rates.length === 0 && taxes.some(isMore)) unclear.add('tax_rate');
  // Where "GST" only says yes or no, "PST" may say the other.
  const isAnswered = (heading: string) =>
    isTaxName(heading) && isMostly(heading, (cell) => /^\D+$/.test(cell) && readAnswer(cell) !== undefined);
  if (!('tax_rate' in chosen) && having('tax_rate').some(isAnswered))
    for (const heading of headings) if (!isRead(heading) && isAnswered(heading)) give(heading, 'tax_rate');
}

/** Whether a column such as "VAT" has nothing but ticks, beside the goods that are taxed. */
export function isTaxTicked({ having, cellsOf }: SheetColumns): boolean {
  const [tax = ''] = having('tax_rate');
  const cells = cellsOf(tax);
  return cells.length > 0 && cells.every((cell) => readAnswer(taxText(tax, cell)));
}

/**
 * Finds the column such as "Tax inclusive?" that answers for each row whether the tax is in its price or its cost, and says so of
 * the rows without an answer: the same as of all others, or the opposite where these are ticked. "Cost includes VAT" is asked of the
 * costs alone.
 */
export function findIfTaxed(
  { sample, headings, having, isRead, cellsOf, give }: SheetColumns,
  of: 'selling_price' | 'cost_price',
): boolean | undefined {
  const isAsked = (heading: string) =>
    !isRead(heading) &&
    asksIfTaxed(heading) &&
    [columnOf(heading), fallbackOf(heading)].includes('cost_price') === (of === 'cost_price');
  for (const heading of headings.filter(isAsked)) {
    const answers = new Set(cellsOf(heading).map(readAnswer));
    if (answers.size === 0 || answers.has(undefined)) continue;
    give(heading, IF_TAXED[of]);
    const isTicked =
      answers.has(true) && sample.some((row) => !row[heading] && having(of).some((price) => row[price]));
    return answers.size > 1 ? undefined : answers.has(saysTaxed(heading)) !== isTicked;
  }
  return undefined;
}

/**
 * Whether the column of the tax holds amounts: "7.50" is no rate where all are amounts that one rate makes of the prices, or several
 * where not all are rates.
 */
export function isTaxInMoney(
  { sample, having }: SheetColumns,
  price: string | undefined,
  { rates: taxRates, isTaxed }: Taxes,
  notation: SheetNotation,
): boolean {
  const [tax] = having('tax_rate');
  const taxed = (tax && price ? sample : [])
    .map((row) => [tax!, price!].map((heading) => String(row[heading] ?? '')))
    .filter((cells) => cells.every((cell) => parseAmount(cell, notation)));
  const areMadeBy = (rates: readonly number[]) =>
    taxed.every(
      ([part, whole]) => rateOfTax(part!, whole!, { ...notation, taxes: { rates, isTaxed } }) !== undefined,
    );
  const isNoRate = taxed.some(([part]) => !taxRates.includes(parsePercent(part!)));
  return (
    (isNoRate && areMadeBy(taxRates)) ||
    (new Set(taxed.map(([part]) => part)).size > 1 && taxRates.some((rate) => areMadeBy([rate])))
  );
}

/**
 * Whether another column has the price with the tax, or without it: "Total" beside "Price" may be what customers pay, and the tax be
 * missing in the price, or "Net" show that it is in there.
 */
export function hasTaxApart(
  { sample, headings, isRead }: SheetColumns,
  price: string,
  { rates, isTaxed }: Taxes,
  notation: SheetNotation,
): boolean {
  const isApart = (heading: string) => {
    const pairs = sample
      .slice(0, FEW)
      .map((row) => [price, heading].map((column) => parseAmount(String(row[column] ?? ''), notation) || 0))
      .filter(([own, other]) => own && other && own !== other);
    const made = pairs.filter((amounts) => {
      const [net, whole] = isTaxed ? amounts : amounts.toReversed();
      return rates.some((rate) => rate > 0 && Math.abs((net! * (100 + rate)) / 100 - whole!) <= 1);
    });
    return made.length * 2 > pairs.length;
  };
  return headings.some((heading) => !isRead(heading) && isApart(heading));
}

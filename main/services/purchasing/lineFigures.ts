import { roundHalfUp, roundTo } from '../../../shared/rounding.ts';

/** The figures in a row of a supplier's sheet. Amounts are in minor units, and what is missing or can't be read is 0. */
export type WrittenFigures = {
  quantity: number;
  /** The row's further numbers, such as the pieces in a case or those that were delivered. */
  otherCounts: readonly number[];
  /** All of the row's prices, those of a piece first. */
  prices: readonly number[];
  discount: Share;
  tax: Share;
  /** What the whole line costs, perhaps both without and with its tax, in each way to read it. */
  totals: readonly (readonly number[])[];
};

/** A figure that may be a percentage or an amount of money, read as both. */
type Share = { percent: number; amount: number; isPercent: boolean; isAmount: boolean };

type SheetReading = { isTaxAmount: boolean; isTotalTaxed: boolean };

/** Those that come first count where a sheet fits several. */
const READINGS: readonly SheetReading[] = [
  { isTaxAmount: false, isTotalTaxed: false },
  { isTaxAmount: true, isTotalTaxed: true },
  { isTaxAmount: false, isTotalTaxed: true },
];

const isPartOf = (whole: number, part: number) => (rate: number) => isNear((whole * rate) / 100, part, 1);

/** The line with its prices less the tax in them: as it is written beside them, or else that of the goods. */
export function withoutTaxInPrices(
  line: WrittenFigures,
  taxRates: readonly number[],
  rateOfGoods: number,
): WrittenFigures {
  const { prices, quantity, tax } = line;
  const [price = 0] = prices;
  const isIn = (whole: number) => (rate: number) => isPartOf(whole, tax.amount)((100 * rate) / (100 + rate));
  const isRate = tax.isPercent || (tax.percent > 0 && taxRates.includes(tax.percent));
  const written = isRate
    ? tax.percent
    : taxRates.find((rate) => tax.amount > 0 && [price, price * quantity].some((whole) => isIn(whole)(rate)));
  const rate = written ?? rateOfGoods;
  return {
    ...line,
    prices: prices.map((price) => roundHalfUp((price * 100) / (100 + rate))),
    tax: written === undefined ? { percent: rate, amount: 0, isPercent: true, isAmount: false } : tax,
  };
}

/** The lines with the tax of all their pieces, where the sheet has that of a single one. */
export function withTaxOfLines(
  lines: readonly WrittenFigures[],
  taxRates: readonly number[],
): readonly WrittenFigures[] {
  const taxed = lines.filter(({ tax }) => tax.amount > 0 && !tax.isPercent);
  const rateIn = (whole: number, { tax }: WrittenFigures) => taxRates.find(isPartOf(whole, tax.amount));
  const isOfPiece =
    taxed.some(({ tax }) => !taxRates.includes(tax.percent)) &&
    taxed.some((line) => rateIn(priceOf(line) * line.quantity, line) === undefined) &&
    taxed.every((line) => rateIn(priceOf(line), line) !== undefined);
  if (!isOfPiece) return lines;
  return lines.map((line) => {
    const amount = (priceOf(line) * line.quantity * (rateIn(priceOf(line), line) ?? 0)) / 100;
    return { ...line, tax: { ...line.tax, amount: roundHalfUp(amount) } };
  });
}

/**
 * Answers how to read the cost of a piece and the tax rate of each line. Suppliers write the tax as a percentage or an amount,
 * and a line's total with or without it. That is decided once for the whole sheet, by what its lines add up to.
 */
export function figuresReader(
  lines: readonly WrittenFigures[],
  { taxRates, isTotalMoney }: { taxRates: readonly number[]; isTotalMoney: boolean },
) {
  const fitting = READINGS.map((reading) => lines.filter((line) => addsUp(line, reading)).length);
  const most = Math.max(...fitting);
  const reading = READINGS[fitting.indexOf(most)]!;
  // Whole numbers that no line adds up to may count pieces.
  const hasTotals = most > 0 || isTotalMoney;

  const isDecidedByTotal = (line: WrittenFigures) => hasTotals && totalOf(line) > 0 && line.quantity > 0;

  /**
   * The quantity that the total is worked out from, if it stands in another column: that of the pieces in all cases, or of those
   * delivered.
   */
  function countedIn(line: WrittenFigures): number | undefined {
    const [price, paid] = [priceOf(line), untaxed(line, reading)];
    const count = Math.round(paid / price);
    const isWritten = line.otherCounts.some((other) => other === count || other * line.quantity === count);
    return count > 0 && isWritten && isNear(count * price, paid, tolerance(count)) ? count : undefined;
  }
  const isOff = (line: WrittenFigures) =>
    isDecidedByTotal(line) && priceOf(line) > 0 && !addsUp(line, reading);
  const isCountedElsewhere = lines.filter(isOff).every((line) => !line.discount.percent && countedIn(line));
  const quantity = (line: WrittenFigures) =>
    (isCountedElsewhere && isOff(line) && countedIn(line)) || line.quantity;

  function unitCost(line: WrittenFigures): number {
    const { discount, prices } = line;
    const price = priceOf(line);
    const pieces = quantity(line);
    if (isDecidedByTotal(line)) {
      // A total above the price may have a deposit or the freight in it.
      const paid = untaxed(line, reading);
      return paid < price * pieces - tolerance(pieces) ? roundHalfUp(paid / pieces) : price;
    }
    const reduced = (full: number) => roundHalfUp(full * (1 - discount.percent / 100));
    const isReduced = prices.some((other) => other !== price && isNear(reduced(other), price, 1));
    return discount.isPercent && !isReduced ? reduced(price) : price;
  }

  /** Whether nothing in the sheet tells what is meant by a discount of "10". */
  const hasUnclearDiscount = (line: WrittenFigures) =>
    line.discount.amount > 0 && !line.discount.isPercent && !isDecidedByTotal(line);

  const taxed = lines
    .filter(({ tax }) => tax.amount > 0 && !tax.isPercent)
    .map((line) => ({ whole: unitCost(line) * quantity(line), part: line.tax.amount, line }))
    .filter(({ whole }) => whole > 0);
  const sum = (key: 'whole' | 'part') => taxed.reduce((total, line) => total + line[key], 0);
  const share = roundTo((sum('part') / sum('whole')) * 100, 2);
  const isOneShare =
    new Set(taxed.map(({ part }) => part)).size > 1 &&
    taxed.every(({ whole, part }) => isPartOf(whole, part)(share));
  const areOwnRates =
    taxed.some(({ line }) => !taxRates.includes(line.tax.percent)) &&
    taxed.every(({ whole, part }) => taxRates.some(isPartOf(whole, part)));
  const isBetweenTotals =
    taxed.length > 0 &&
    taxed.every(({ line, part }) => {
      const totals = line.totals.map((ways) => totalOf(line, [...ways]));
      return totals.some((net) => net > 0 && totals.some((gross) => isNear(gross - net, part, 1)));
    });
  const areRatesOfLines = taxed.every(({ whole, part }) =>
    nearestRates((part / whole) * 100).some(isPartOf(whole, part)),
  );
  // Nobody levies 20.03 %.
  const isNoRate = taxed.some(
    ({ line: { tax } }) =>
      tax.percent > 100 || (areRatesOfLines && !nearestRates(tax.percent).includes(tax.percent)),
  );
  const isTaxAmount = reading.isTaxAmount || isOneShare || areOwnRates || isBetweenTotals || isNoRate;

  /** Null where the tax is written as a percentage. */
  function taxRate(line: WrittenFigures): number | null {
    const { tax } = line;
    const whole = unitCost(line) * quantity(line);
    if (!(isTaxAmount || tax.isAmount) || tax.isPercent || !(tax.amount > 0 && whole > 0)) return null;
    const exact = (tax.amount / whole) * 100;
    const rates = [...taxRates, share, roundTo(exact, 0), roundTo(exact, 1)];
    return rates.find(isPartOf(whole, tax.amount)) ?? roundTo(exact, 2);
  }

  return { quantity, unitCost, hasUnclearDiscount, taxRate };
}

/** The price of a piece: an invoice may have that of the whole line beside it. */
function priceOf({ prices: [written = 0, ...others], quantity }: WrittenFigures): number {
  const isOfPiece = (price: number) =>
    price > 0 && price < written && isNear(price * quantity, written, quantity);
  return others.find(isOfPiece) ?? written;
}

/** What the whole line costs, read so that it comes nearest to the written price. */
function totalOf(line: WrittenFigures, [total = 0, other = total] = line.totals[0] ?? []): number {
  const whole = priceOf(line) * line.quantity;
  return Math.abs(other - whole) < Math.abs(total - whole) ? other : total;
}

function untaxed(line: WrittenFigures, { isTaxAmount, isTotalTaxed }: SheetReading): number {
  const { tax } = line;
  const total = totalOf(line);
  if (!isTotalTaxed) return total;
  return isTaxAmount ? total - tax.amount : total / (1 + tax.percent / 100);
}

/** Whether the total is what the quantity costs at the written price, less the discount. */
function addsUp(line: WrittenFigures, reading: SheetReading): boolean {
  const { quantity, discount, tax } = line;
  const price = priceOf(line);
  if (!(price > 0 && quantity > 0 && totalOf(line) > 0) || (reading.isTaxAmount && tax.isPercent))
    return false;
  const whole = price * quantity;
  const ways = [whole, whole * (1 - discount.percent / 100), whole - discount.amount];
  return [...ways, whole - discount.amount * quantity].some((net) =>
    isNear(net, untaxed(line, reading), tolerance(quantity)),
  );
}

/** Tax rates are whole percentages, or have tenths or eighths. */
const nearestRates = (percent: number) => [roundTo(percent, 1), Math.round(percent * 8) / 8];

/** Each price is rounded. */
const tolerance = (quantity: number) => quantity / 2 + 1;

const isNear = (one: number, other: number, most: number) => Math.abs(one - other) <= most;

import { kept } from './i18n/kept.ts';
import { usableLocale } from './i18n/usableLocale.ts';
import { roundHalfUp } from './rounding.ts';

/** Money is a whole number of minor units; percentages are plain numbers of per cent (7.5 is 7.5 %). */

/**
 * No price or payment is larger, and sums of many stay exact. Most of what is beyond it was never typed: a barcode
 * was scanned into the field.
 */
export const LARGEST_AMOUNT = 1e14;

/** To a whole number, halves away from zero: the rounding of every cart, tax and percentage. */
export function roundMoney(value: number): number {
  return value < 0 ? 0 - roundHalfUp(-value) : roundHalfUp(value);
}

export function fromMinor(amount: number, decimals = 2): number {
  return amount / 10 ** decimals;
}

/** An amount without symbol or grouping, as files and messages write it: -1250 is "-12.50". */
export function decimalText(amount: number, decimals = 2): string {
  return fromMinor(amount, decimals).toFixed(decimals);
}

export function percentOf(amount: number, percent: number): number {
  return roundMoney((amount * percent) / 100);
}

/** The tax to add to a net amount. */
export function taxOnExclusive(net: number, rate: number): number {
  return percentOf(net, rate);
}

export type Taxed = { tax_rate?: number | null; tax_inclusive?: boolean | number | null };

/** What a customer pays for a catalogue price, which may leave out its tax. */
export function priceWithTax(price: number, { tax_rate, tax_inclusive }: Taxed): number {
  return tax_inclusive ? price : price + taxOnExclusive(price, tax_rate ?? 0);
}

/** The tax contained in a gross amount. */
export function taxInInclusive(gross: number, rate: number): number {
  // Equal to gross − gross ÷ (1 + rate ÷ 100), without the digits that the subtraction would lose.
  return rate > 0 ? roundMoney((gross * rate) / (100 + rate)) : 0;
}

export function computeChange(total: number, payments: readonly { amount: number }[]) {
  const paid = payments.reduce((sum, payment) => sum + payment.amount, 0);
  return { paid, change: Math.max(paid - total, 0), balance: Math.max(total - paid, 0) };
}

export type MoneyFormat = {
  decimals?: number;
  /** A three-letter currency code. */
  currency?: string | null;
  /** Written before the figure, in place of the currency style. */
  symbol?: string | null;
  locale?: string;
};

export function formatMoney(amount: number | null | undefined, options: MoneyFormat = {}): string {
  const { decimals = 2, currency, symbol, locale = 'en' } = options;
  const figure = fromMinor(amount || 0, decimals);
  const styled = currency && !symbol ? figureFormat(locale, decimals, currency) : null;
  if (styled) return styled.format(figure);
  const plain = figureFormat(locale, decimals);
  return `${beforeFigure(symbol || currency || '')}${plain ? plain.format(figure) : figure}`;
}

/** Arabic letters need a blank after them: the last one of "د.إ" looks like a 1, and 10.50 read as 10.501. */
export function beforeFigure(symbol: string): string {
  return /\p{Script=Arabic}$/u.test(symbol) ? `${symbol}\u00a0` : symbol;
}

const formats = new Map<string, Intl.NumberFormat | null>();

/** The locale's formatter, or null when the locale services refuse the currency code. */
function figureFormat(locale: string, decimals: number, currency?: string): Intl.NumberFormat | null {
  return kept(formats, `${locale}|${decimals}|${currency ?? ''}`, () => {
    const digits = { minimumFractionDigits: decimals, maximumFractionDigits: decimals };
    try {
      return new Intl.NumberFormat(
        usableLocale(locale),
        currency ? { style: 'currency', currency, ...digits } : digits,
      );
    } catch {
      return null;
    }
  });
}

/** Two round amounts of cash, in minor units, that a customer may hand over for a total. */
export function quickCashFor(total: number, decimals: number): number[] {
  if (total <= 0) return [];
  const unit = 10 ** decimals;
  const major = total / unit;
  const digits = String(Math.floor(Math.max(1, major))).length;
  const step = Math.max(1, 10 ** (digits - 2));
  const upTo = (value: number, multiple: number) => Math.ceil(value / multiple) * multiple;

  let first = upTo(major, step);
  if (first <= major) first += step;
  let second = upTo(major, 5 * step);
  if (second <= first) second = upTo(first + step, 5 * step);
  return [Math.round(first * unit), Math.round(second * unit)];
}

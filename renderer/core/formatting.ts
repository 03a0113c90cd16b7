import { isDayAlone, knownZone, localDate } from '../../shared/days.ts';
import { writesDecimalComma } from '../../shared/i18n/amountNotation.ts';
import { kept } from '../../shared/i18n/kept.ts';
import { dateTimeFormat } from '../../shared/i18n/localeFormats.ts';
import { usableLocale } from '../../shared/i18n/usableLocale.ts';
import { decimalText, formatMoney } from '../../shared/money.ts';
import { roundHalfUp } from '../../shared/rounding.ts';
import { type AmountNotation, latinDigits, readMajorUnits } from '../../shared/typedNumbers.ts';
import { currentLanguage, currentT } from './language.ts';

/** Formats amounts, numbers, dates and times by the business's settings, not the computer's. */

type FormattingSettings = {
  currency_symbol?: string | null;
  decimal_places?: number | null;
  locale?: string | null;
  timezone?: string | null;
};

let symbol = '$';
let places = 2;
let locale = 'en';
let timeZone: string | undefined;

export function configureFormatting(settings: FormattingSettings): void {
  symbol = settings.currency_symbol || '$';
  places = settings.decimal_places ?? 2;
  locale = usableLocale(settings.locale);
  timeZone = knownZone(settings.timezone);
}

export const decimals = (): number => places;
export const businessZone = (): string | undefined => timeZone;
export const currencySymbol = (): string => symbol;

const numberFormats = new Map<string, Intl.NumberFormat>();
const dateFormats = new Map<string, Intl.DateTimeFormat>();
const durationFormats = new Map<string, Intl.DurationFormat>();

/** "−$1,234.56": the sign, the symbol, the digits, in every locale. The amount is in minor units. */
export function money(
  amount: number | null | undefined,
  options: { sign?: boolean; symbol?: boolean } = {},
): string {
  const value = amount ?? 0;
  const sign = value < 0 ? '−' : options.sign && value > 0 ? '+' : '';
  const shown = options.symbol === false ? null : symbol;
  const text = sign + formatMoney(Math.abs(value), { decimals: places, symbol: shown, locale });
  return leftToRight(text);
}

/** Unicode isolates stop surrounding right-to-left text from moving a sign or a unit to the other end. */
function leftToRight(text: string): string {
  return currentT().dir === 'rtl' ? `\u2066${text}\u2069` : text;
}

/** Parses a typed amount to minor units; 0 if it can't be read. */
export function parseMoney(input: number | string): number {
  const value = typeof input === 'number' ? input : readMajorUnits(figureIn(input), amountNotation());
  return Number.isFinite(value) ? roundHalfUp(Number(value) * 10 ** places) : 0;
}

/** The point of "Rs. 500" belongs to the currency and is no decimal point. */
function figureIn(text: string): string {
  return latinDigits(text)
    .replace(latinDigits(symbol), '')
    .replace(/[^\d.,\s-]/g, '');
}

/** The text of an amount field, without groups: "1234.56", or "1234,56" where the business writes it so. */
export function moneyInput(amount: number | null | undefined): string {
  return swapMarks(decimalText(amount ?? 0, places));
}

export const amountNotation = (): AmountNotation => ({
  decimals: places,
  decimalComma: usesDecimalComma(),
});

/** From the plain notation, "1234.5", to the business's own, and back. */
export function swapMarks(text: string): string {
  return usesDecimalComma() ? text.replace(/[.,]/g, (mark) => (mark === '.' ? ',' : '.')) : text;
}

export function number(value: number | null | undefined, most = 3): string {
  const make = () => new Intl.NumberFormat(locale, { maximumFractionDigits: most });
  return kept(numberFormats, `${locale} ${most}`, make).format(value ?? 0);
}

/** Whether the business writes a half as "0,5". */
export function usesDecimalComma(): boolean {
  return writesDecimalComma(locale);
}

/** What a key for decimals shows. */
export const decimalMark = (): string => (usesDecimalComma() ? ',' : '.');

export function percent(value: number | null | undefined): string {
  return `${number(value, 1)}%`;
}

const DAY = { day: '2-digit', month: 'short', year: 'numeric' } as const;
const CLOCK = { hour: '2-digit', minute: '2-digit' } as const;
const NOTHING = '—';

type Moment = string | number | Date | null | undefined;

/** The business's locale if the screen is in English or in that locale's language, otherwise the screen's. */
export function dateLocale(): string {
  const subtag = (tag: string) => tag.trim().toLowerCase().split(/[-_]/)[0];
  const language = subtag(currentLanguage());
  return language === 'en' || language === subtag(locale) ? locale : `${currentT().locale}-u-nu-latn`;
}

function formatDate(at: Date, options: Intl.DateTimeFormatOptions): string {
  // One bad date in a record must not take its page down.
  if (Number.isNaN(at.getTime())) return NOTHING;
  const tag = dateLocale();
  const format = kept(dateFormats, tag + JSON.stringify(options), () => dateTimeFormat(tag, options));
  const text = format.format(at);
  // Otherwise the day moves to the other side of a Latin name that stands before it: "Amina · 27 ديسمبر".
  return currentT().dir === 'rtl' ? isolated(text) : text;
}

export function date(value: Moment): string {
  if (!value) return NOTHING;
  // A date without a time is not shifted by the time zone.
  if (typeof value === 'string' && value.length === 10) return formatDate(new Date(`${value}T00:00:00`), DAY);
  return formatDate(new Date(value), { ...DAY, timeZone });
}

export function dateTime(value: Moment): string {
  return value ? formatDate(new Date(value), { ...DAY, ...CLOCK, timeZone }) : NOTHING;
}

export function time(value: Moment): string {
  return value ? formatDate(new Date(value), { ...CLOCK, timeZone }) : NOTHING;
}

/** Whether it is known at what time somebody paid. */
export const hasTimeOfPayment = (paidAt: string): boolean => !isDayAlone(paidAt, timeZone);

export function paymentMoment(paidAt: string): string {
  return hasTimeOfPayment(paidAt) ? dateTime(paidAt) : date(paidAt);
}

export function clockTime(at: Date = new Date(), seconds = false): string {
  return formatDate(at, { ...CLOCK, ...(seconds && { second: '2-digit' }), timeZone });
}

export function longDate(at: Date = new Date()): string {
  return formatDate(at, { weekday: 'long', day: 'numeric', month: 'long', year: 'numeric', timeZone });
}

/** How long ago, in words, up to a month. */
export function relative(value: Moment): string {
  if (!value) return NOTHING;
  const { t } = currentT();
  const minutes = Math.floor((Date.now() - new Date(value).getTime()) / 60_000);
  if (minutes < 1) return t('common.time.just_now');
  if (minutes < 60) return t('common.time.minutes_ago', { count: minutes });
  const hours = Math.floor(minutes / 60);
  if (hours < 24) return t('common.time.hours_ago', { count: hours });
  const days = Math.floor(hours / 24);
  return days < 30 ? t('common.time.days_ago', { count: days }) : date(value);
}

/** "2h 5m" since a moment, or "45m". */
export function elapsed(since: string | number | Date): string {
  const minutes = Math.max(0, Math.floor((Date.now() - new Date(since).getTime()) / 60_000));
  const tag = dateLocale();
  const format = kept(
    durationFormats,
    tag,
    () => new Intl.DurationFormat(tag, { style: 'narrow', minutesDisplay: 'always' }),
  );
  return format.format({ hours: Math.floor(minutes / 60), minutes: minutes % 60 });
}

export function titleCase(text: string | null | undefined): string {
  return (text ?? '').replaceAll('_', ' ').replace(/(^|\s)\p{L}/gu, (start) => start.toUpperCase());
}

/** The calendar date in the business's time zone, as "YYYY-MM-DD". */
export function todayInZone(at: Date = new Date()): string {
  return localDate(at, timeZone);
}

export function megabytes(bytes: number): string {
  return leftToRight(`${number(bytes / 2 ** 20, 1)} MB`);
}

/** Keeps a name or an address inside a text of the other direction from reordering what stands beside it. */
export function isolated(text: string): string {
  return `\u2068${text}\u2069`;
}

/** What was paid with: "Cash · EUR 10.00" where it was in another currency. */
export function paidWith(
  method: string,
  { currency, foreign_amount }: { currency?: string | null; foreign_amount?: number | null },
): string {
  return dotted(method, currency && `${currency} ${moneyInput(foreign_amount)}`);
}

/** "Soup → Stew", in the direction of reading: no font turns an arrow round. */
export function fromTo(from: string, to: string): string {
  return currentT().dir === 'rtl' ? `${isolated(from)} ← ${isolated(to)}` : `${from} → ${to}`;
}

/** The parts that are there, as one line: "LD-00012 · Amina". */
export function dotted(...parts: (string | number | false | null | undefined)[]): string {
  const there = parts.filter(Boolean).map(String);
  return (currentT().dir === 'rtl' ? there.map(isolated) : there).join(' · ');
}

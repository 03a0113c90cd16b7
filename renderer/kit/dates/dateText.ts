import { addDays } from '../../../shared/days.ts';
import { kept } from '../../../shared/i18n/kept.ts';
import { dateTimeFormat } from '../../../shared/i18n/localeFormats.ts';
import { latinDigits } from '../../../shared/typedNumbers.ts';

/** Days ("YYYY-MM-DD"), months ("YYYY-MM") and times ("HH:MM") as a locale writes them and as people type them. */

export type DatePart = 'day' | 'month' | 'year';

const formats = new Map<string, Intl.DateTimeFormat>();

export function calendarFormat(locale: string, options: Intl.DateTimeFormatOptions): Intl.DateTimeFormat {
  const make = () => dateTimeFormat(locale, { ...options, timeZone: 'UTC', calendar: 'gregory' });
  return kept(formats, locale + JSON.stringify(options), make);
}

export const startOf = (day: string) => new Date(`${day}T00:00:00Z`);
const twoDigits = (value: number) => String(value).padStart(2, '0');
const isDatePart = (type: string): type is DatePart => type === 'day' || type === 'month' || type === 'year';

const NUMERIC = { day: '2-digit', month: '2-digit', year: 'numeric' } as const;
/** With the month's name, so that nobody takes 3 April for 4 March. */
const NAMED = { day: '2-digit', month: 'short', year: 'numeric' } as const;

export function isDay(text: string): boolean {
  return /^[1-9]\d{3}-\d\d-\d\d$/.test(text) && addDays(text, 0) === text;
}

export function writeDay(day: string, locale: string): string {
  return isDay(day) ? calendarFormat(locale, NAMED).format(startOf(day)) : day;
}

export function writeMonth(month: string, locale: string): string {
  const first = `${month}-01`;
  return isDay(first)
    ? calendarFormat(locale, { month: 'long', year: 'numeric' }).format(startOf(first))
    : month;
}

/** The order in which a locale writes the figures of a date. */
export function dateOrder(locale: string): DatePart[] {
  const parts = calendarFormat(locale, NUMERIC).formatToParts(0);
  return parts.map(({ type }) => type).filter(isDatePart);
}

const wordsOf = (text: string): string[] => text.toLowerCase().match(/[\p{L}\p{M}]+/gu) ?? [];

/** The month that a text names in words, from 1; the first three letters are enough where they fit only one. */
function namedMonth(text: string, locale: string): number | undefined {
  const typed = wordsOf(text);
  if (typed.length === 0) return undefined;
  const names = Array.from({ length: 12 }, (_, month) =>
    [NAMED, { month: 'long' } as const].map((options) => {
      const parts = calendarFormat(locale, options).formatToParts(Date.UTC(2001, month, 15));
      return wordsOf(latinDigits(parts.find(({ type }) => type === 'month')?.value ?? '')).join(' ');
    }),
  );
  const only = (fits: (name: string) => boolean) => {
    const months = names.flatMap((forms, place) =>
      forms.some((name) => name && fits(name)) ? place + 1 : [],
    );
    return months.length === 1 ? months[0] : undefined;
  };
  return (
    only((name) => ` ${typed.join(' ')} `.includes(` ${name} `)) ??
    only((name) => typed.some((word) => word.length >= 3 && name.startsWith(word)))
  );
}

export type DayLimits = {
  min?: string;
  max?: string;
  /** The latest year, counted from this one, that two typed digits can mean. For a day of birth 0: “48” is 1948. */
  yearsAhead?: number;
  /** For when something happened: a day without a year is the latest one up to next month. */
  happened?: boolean;
  /**
   * For a period to look back on: a day without a year is the latest one up to this month, but not before this day, on
   * which the period begins. Empty for that first day.
   */
  since?: string;
};

/** As far as expiry dates go. */
const YEARS_AHEAD = 30;

/**
 * Two digits mean the nearest such year up to `yearsAhead` years from now. None mean the next such month, as for leave or
 * an expiry date, unless it was one of the last two: in January, 30/12 was last month.
 */
function fullYear(
  digits: string | undefined,
  month: number,
  today: string,
  { yearsAhead = YEARS_AHEAD, happened, since }: DayLimits = {},
): string {
  const [thisYear, thisMonth] = [Number(today.slice(0, 4)), Number(today.slice(5, 7))];
  if (!digits) {
    if (since !== undefined) return String(month > thisMonth ? thisYear - 1 : thisYear);
    const ahead = month - thisMonth;
    if (happened) return String(thisYear + Number(ahead === -11) - Number(ahead > 1));
    return String(thisYear + Number(ahead < -2) - Number(ahead > 9));
  }
  if (digits.length !== 2) return digits;
  const latest = thisYear + yearsAhead;
  return String(latest - ((latest - Number(digits)) % 100));
}

/** "030426" has no separators, which the number keyboard of a phone lacks. */
function splitRun(digits: string, order: readonly DatePart[]): string[] {
  if (![4, 6, 8].includes(digits.length)) return [];
  if (digits.length < 8) return digits.match(/../g) ?? [];
  return (order[0] === 'year' ? /(....)(..)(..)/ : /(..)(..)(....)/).exec(digits)?.slice(1) ?? [];
}

/**
 * The day that a typed text means, or null. Figures follow the locale's order unless they begin with a whole year, which
 * may be left out: a day that the limits leave out is then meant a year earlier or later. Only a payment of tomorrow is a slip.
 */
export function readDay(typed: string, locale: string, today: string, limits: DayLimits = {}): string | null {
  const text = latinDigits(typed);
  const named = namedMonth(text, locale);
  let order = dateOrder(locale);
  let figures: string[] = text.match(/\d+/g) ?? [];
  if (!named && figures.length === 1) figures = splitRun(figures[0]!, order);
  // Words that name no month are only the "年" or "г." of a date that is whole without them.
  if (!named && figures.length < 3 && wordsOf(text).length > 0) return null;

  if (figures[0]?.length === 4) order = ['year', 'month', 'day'];
  else if (figures.at(-1)?.length === 4) order = [...order.filter((part) => part !== 'year'), 'year'];
  if (named) order = order.filter((part) => part !== 'month');
  if (figures.length < order.length) order = order.filter((part) => part !== 'year');
  if (figures.length !== order.length) return null;

  const figure = (part: DatePart) => figures[order.indexOf(part)];
  const month = named ?? Number(figure('month'));
  const year = fullYear(figure('year'), month, today, limits);
  const inYear = (shift: number) =>
    `${Number(year) + shift}-${twoDigits(month)}-${twoDigits(Number(figure('day')))}`;
  let day = inYear(0);
  if (!figure('year')) {
    if (limits.max && day > limits.max && !limits.happened) day = inYear(-1);
    for (let later = 1; day < (limits.since || limits.min || ''); later++) day = inYear(later);
  }
  return isDay(day) ? day : null;
}

/** The month that "4/2026", "2026-04" or "April" means, or null. */
export function readMonth(typed: string, locale: string, today: string, limits?: DayLimits): string | null {
  const text = latinDigits(typed);
  const figures: string[] = text.match(/\d+/g) ?? [];
  if (figures[0]?.length === 4) figures.reverse();
  const month = namedMonth(text, locale) ?? Number(figures.shift());
  if (figures.length > 1) return null;
  const year = fullYear(figures[0], month, today, limits);
  return isDay(`${year}-${twoDigits(month)}-01`) ? `${year}-${twoDigits(month)}` : null;
}

const CLOCK = { hour: '2-digit', minute: '2-digit' } as const;

export function writeTime(time: string, locale: string): string {
  if (!/^([01]\d|2[0-3]):[0-5]\d$/.test(time)) return time;
  return calendarFormat(locale, CLOCK).format(new Date(`2001-01-01T${time}:00Z`));
}

const MIDDLE_OF_THE_DAY = '13:00';

/**
 * The time that "1430", "14.30", "2:30 pm" or "9" means, or null. Where clocks count to 12, a time without its half of
 * the day is the one nearer to `around`, the time that it takes the place of: there, "5:30" for closing is no early hour.
 */
export function readTime(typed: string, locale: string, around = MIDDLE_OF_THE_DAY): string | null {
  const text = latinDigits(typed);
  const found = /^\D*(\d{1,2})(?:[:.,h ]*(\d\d))?(?::\d\d)?\D*$/.exec(text);
  if (!found) return null;
  let hour = Number(found[1]);
  const minute = Number(found[2] ?? 0);
  const letters = wordsOf(text).join('');
  if (letters && letters !== 'h') {
    const afternoon = isAfternoon(letters, locale);
    if (afternoon === null || (hour > 12 && !afternoon)) return null;
    if (hour <= 12) hour = (hour % 12) + (afternoon ? 12 : 0);
  } else if (!letters && /^[1-9]/.test(found[1]!) && hour <= 12 && countsToTwelve(locale)) {
    const [aroundHour, aroundMinute] = around.split(':').map(Number);
    const distance = (half: number) => {
      const apart = Math.abs(((hour % 12) + half) * 60 + minute - aroundHour! * 60 - aroundMinute!);
      return Math.min(apart, 24 * 60 - apart);
    };
    hour = (hour % 12) + (distance(12) < distance(0) ? 12 : 0);
  }
  return hour < 24 && minute < 60 ? `${twoDigits(hour)}:${twoDigits(minute)}` : null;
}

const countsToTwelve = (locale: string) => calendarFormat(locale, CLOCK).resolvedOptions().hour12 === true;

function isAfternoon(letters: string, locale: string): boolean | null {
  const nameAt = (hour: number) => {
    const parts = calendarFormat(locale, { ...CLOCK, hour12: true }).formatToParts(
      Date.UTC(2001, 0, 1, hour),
    );
    return wordsOf(latinDigits(parts.find(({ type }) => type === 'dayPeriod')?.value ?? '')).join('');
  };
  if ([nameAt(15), 'pm', 'p'].includes(letters)) return true;
  return [nameAt(9), 'am', 'a'].includes(letters) ? false : null;
}

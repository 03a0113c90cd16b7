import { knownZone, type TimeZone } from '../../../shared/days.ts';
import { type Html, html } from '../../../shared/html.ts';
import { fontStackFor } from '../../../shared/i18n/fonts.ts';
import { kept } from '../../../shared/i18n/kept.ts';
import type { MessageArguments, MessageKey } from '../../../shared/i18n/keys.ts';
import { languageInfo, primaryTag, safeLocale } from '../../../shared/i18n/languages.ts';
import { dateTimeFormat } from '../../../shared/i18n/localeFormats.ts';
import { createTranslator, type Translator } from '../../../shared/i18n/translator.ts';
import { usableLocale } from '../../../shared/i18n/usableLocale.ts';
import { type DocumentCurrency, fmt, qty } from './format.ts';

/** A stored moment or day. */
type Moment = string | Date;
type DateWriter = (value: Moment) => string;
/** The business's locale, which only English documents follow, and its time zone. */
export type DocumentDates = { locale?: string; timeZone?: TimeZone };

export type DocWords = {
  t: Translator;
  rtl: boolean;
  /** A message as markup. */
  L<Key extends MessageKey>(key: Key, ...params: MessageArguments<Key>): Html;
  /** A message as plain text. Inside `html` it comes out the same as `L`. */
  T: Translator['t'];
  /** Keeps money, numbers and codes reading left to right in a right-to-left document. */
  ltr(text: string): string;
  /** Keeps a typed name in its place in a right-to-left sentence. */
  isolated(text: string): string;
  qty(quantity: number): string;
  /** Points onwards in the direction of reading: no font turns an arrow round. */
  arrow: '→' | '←';
  /** For the `html` element. */
  htmlAttrs: Html;
  /** The font stack with the fonts that the language's script needs. */
  font(stack: string): string;
  date: DateWriter;
  dateTime: DateWriter;
  time: DateWriter;
};

const DATE = { year: 'numeric', month: 'numeric', day: 'numeric' } as const;
const TIME = { hour: 'numeric', minute: 'numeric', second: 'numeric' } as const;

/** The wording kit of a document. Pass `dates` wherever days or moments are shown. */
export function docWords(translator?: Translator | null, dates: DocumentDates = {}): DocWords {
  const t = translator ?? createTranslator({ lang: 'en' });
  const rtl = t.dir === 'rtl';
  const writer =
    (style: Intl.DateTimeFormatOptions): DateWriter =>
    (value) =>
      formatMoment(value, dateLocale(t, dates.locale), style, dates.timeZone);
  return {
    t,
    rtl,
    L: (key, ...params) => html`${t.t(key, ...params)}`,
    T: t.t,
    ltr: (text) => (rtl ? `\u2066${text}\u2069` : text),
    isolated: (text) => (rtl ? `\u2068${text}\u2069` : text),
    qty: (quantity) => qty(quantity, dates.locale),
    arrow: rtl ? '←' : '→',
    htmlAttrs: html`lang="${t.locale}" dir="${t.dir}"`,
    font: (stack) => fontStackFor(stack, languageInfo(t.lang).script),
    date: writer(DATE),
    dateTime: writer({ ...DATE, ...TIME }),
    time: writer(TIME),
  };
}

type WordingContext = { t?: Translator | null; currency: DocumentCurrency };

export type Wording = DocWords & {
  money(amount: number): string;
  /** "−$1.50" for 150. */
  deduction(amount: number): string;
};

/** The kit of a document's context, with the business's dates and currency. */
export function wording({ t, currency }: WordingContext): Wording {
  const words = docWords(t, currency);
  return {
    ...words,
    money: (amount) => words.ltr(fmt(amount, currency)),
    deduction: (amount) => words.ltr(`−${fmt(amount, currency)}`),
  };
}

/** The moment on a receipt, which follows the business's locale in every document language. */
export function receiptMoment(value: Moment, { locale, timeZone }: DocumentCurrency): string {
  return formatMoment(value, locale ? usableLocale(locale) : undefined, { ...DATE, ...TIME }, timeZone);
}

/** A due date as a day of the calendar, which no time zone moves. */
export function dueDay(ctx: WordingContext, day: string): string {
  return wording(ctx).date(day.slice(0, 10));
}

/** English documents write dates the business's way; the others in their own language, with the digits 0-9. */
export function dateLocale(t: Translator, businessLocale: string | null | undefined): string | undefined {
  if (primaryTag(t.lang) !== 'en') return safeLocale(`${t.locale}-u-nu-latn`);
  return businessLocale ? usableLocale(businessLocale) : undefined;
}

const formats = new Map<string, Intl.DateTimeFormat>();

/** A value that is no date is written as it stands: a document never fails over one. */
export function formatMoment(
  value: Moment,
  locale: string | undefined,
  style: Intl.DateTimeFormatOptions,
  zone: TimeZone,
): string {
  const moment = new Date(typeof value === 'string' ? value.replace(' ', 'T') : value);
  if (Number.isNaN(moment.getTime())) return String(value);
  // A day without a time is read as midnight UTC, and has to be shown there to stay the same day.
  const options = { ...style, timeZone: /^\d{4}-\d\d-\d\d$/.test(String(value)) ? 'UTC' : knownZone(zone) };
  return kept(formats, JSON.stringify([locale, options]), () => dateTimeFormat(locale, options)).format(
    moment,
  );
}

/** The screens ask for "REPRINT" in every language. */
export function copyLabelText(translator: Translator, label: string | null | undefined): string | null {
  return label === 'REPRINT' ? translator.t('printing.receipt.reprint') : label || null;
}

export function workKindLabel(t: Translator, kind: string): string {
  return t.tk(`printing.work.kind.${kind}`, {}, 'Work');
}

function workPartLabel(t: Translator, part: string): string {
  return t.tk(`printing.work.part.${part}`, {}, part);
}

/** "Ticket LND-000012 · deposit" */
export function workHeading(
  { t, ltr }: Pick<DocWords, 't' | 'ltr'>,
  { kind, ref, part }: { kind: string; ref: string; part: string },
): string {
  return `${workKindLabel(t, kind)} ${ltr(ref)} · ${workPartLabel(t, part)}`;
}

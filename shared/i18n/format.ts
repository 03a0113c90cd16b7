import type { MessageParams, MessageValue } from './descriptor.ts';
import { kept } from './kept.ts';
import { primaryTag } from './languages.ts';
import { dateTimeFormat } from './localeFormats.ts';
import type { MessageNode } from './syntax.ts';

/** One piece of a formatted message: a text, or a tag around pieces. Two texts never stand side by side. */
export type MessagePart = string | { tag: string; children: MessagePart[] };

export type FormatContext = {
  /** Dates, times, plural rules and lists. */
  locale: string;
  /** Numbers: the locale with the digits 0-9, unless its own digits were asked for. */
  numberLocale: string;
  /** None for the computer's own zone. */
  timeZone?: string;
  /** For a screen that reads from right to left: a name or an amount keeps its own order inside a message. */
  isolates?: boolean;
};

type PluralNode = Extract<MessageNode, { type: 'plural' }>;

const pluralCache = new Map<string, Intl.PluralRules>();
const numberCache = new Map<string, Intl.NumberFormat>();
const dateCache = new Map<string, Intl.DateTimeFormat | null>();

/** What `make` gives for the locale, or for English when the locale services refuse it. */
function orEnglish<Value>(locale: string, make: (locale: string) => Value): Value {
  try {
    return make(locale);
  } catch {
    return make('en');
  }
}

/** The shipped Portuguese writes "0 artigos", as in Portugal; the plain "pt" stands for Brazil's "0 artigo". */
function pluralRules(locale: string, ordinal: boolean): Intl.PluralRules {
  const counting = primaryTag(locale) === 'pt' ? 'pt-PT' : locale;
  return kept(pluralCache, `${counting}|${ordinal}`, () =>
    orEnglish(counting, (tag) => new Intl.PluralRules(tag, { type: ordinal ? 'ordinal' : 'cardinal' })),
  );
}

function numberFormat(locale: string, style?: string): Intl.NumberFormat {
  return kept(numberCache, `${locale}|${style ?? ''}`, () =>
    orEnglish(locale, (tag) => new Intl.NumberFormat(tag, numberOptions(style))),
  );
}

function numberOptions(style: string | undefined): Intl.NumberFormatOptions {
  if (style === 'percent') return { style: 'percent', maximumFractionDigits: 1 };
  return { maximumFractionDigits: style === 'integer' ? 0 : 3 };
}

/** The formatter of a date or time style, or null when the locale services refuse the style or the zone. */
function dateFormat(format: string, style: string | undefined, context: FormatContext, timeZone?: string) {
  return kept(dateCache, `${context.locale}|${format}|${style ?? ''}|${timeZone ?? ''}`, () => {
    const options: Record<string, string | undefined> =
      format === 'time'
        ? { timeStyle: style === 'long' ? 'medium' : 'short' }
        : { dateStyle: style ?? 'medium' };
    try {
      return dateTimeFormat(context.locale, { ...options, timeZone });
    } catch {
      return null;
    }
  });
}

const ISO_DATE = /^\d{4}-\d{2}(-\d{2})?$/;
const ISO_MOMENT = /^[+-]?\d{4,6}-\d{2}/;

function formatMoment(
  value: MessageValue,
  format: string,
  style: string | undefined,
  context: FormatContext,
): string {
  const text = String(value);
  const moment = value instanceof Date ? value : new Date(ISO_MOMENT.test(text) ? text : Number.NaN);
  if (Number.isNaN(moment.getTime())) return text;
  // A date without a time is a day of the calendar: another zone must not move it to the day before.
  const timeZone = ISO_DATE.test(text) ? 'UTC' : context.timeZone;
  return dateFormat(format, style, context, timeZone)?.format(moment) ?? moment.toISOString();
}

function formatValue(
  value: MessageValue,
  format: 'number' | 'date' | 'time' | undefined,
  style: string | undefined,
  context: FormatContext,
): string {
  if (value === null || value === undefined) return '';
  if (typeof value === 'string' && (format === undefined || format === 'number')) return value;
  if (format === 'date' || format === 'time') return formatMoment(value, format, style, context);
  if (typeof value === 'number') return numberFormat(context.numberLocale, style).format(value);
  if (value instanceof Date && format === undefined) return formatMoment(value, 'date', undefined, context);
  return String(value);
}

/** A parameter read as a number: an empty one counts as 0, an absent one as none. */
function countOf(value: MessageValue): number {
  return value instanceof Date ? value.getTime() : Number(value);
}

function choosePlural(node: PluralNode, value: MessageValue, context: FormatContext): MessageNode[] {
  const other = node.options.get('other') ?? [];
  const count = countOf(value);
  if (!Number.isFinite(count)) return other;
  const exact = node.options.get(`=${count}`);
  if (exact) return exact;
  const category = pluralRules(context.locale, node.ordinal).select(count - node.offset);
  return node.options.get(category) ?? other;
}

/** Formats parsed pieces; `pound` is the number that "#" stands for. */
export function formatNodes(
  nodes: readonly MessageNode[],
  params: MessageParams,
  context: FormatContext,
  pound?: number,
): MessagePart[] {
  const parts: MessagePart[] = [];
  appendNodes(parts, nodes, params, context, pound);
  return parts;
}

/** Right-to-left words, plain numbers and what carries a direction mark already stand as they are. */
const KEEPS_ORDER = /^(?:[\p{Script=Arabic}\p{Script=Hebrew}\s]*|[\d.,]+|[\u200E\u2066-\u2068].*)$/su;

/** Without it "−$5", "+20 100 123" and "Eggs (30)" are turned round by the words before them. */
function isolated(text: string): string {
  return KEEPS_ORDER.test(text) ? text : `\u2068${text}\u2069`;
}

function appendText(parts: MessagePart[], text: string): void {
  if (text === '') return;
  const last = parts.length - 1;
  const before = parts[last];
  if (typeof before === 'string') parts[last] = before + text;
  else parts.push(text);
}

function appendNodes(
  parts: MessagePart[],
  nodes: readonly MessageNode[],
  params: MessageParams,
  context: FormatContext,
  pound: number | undefined,
): void {
  for (const node of nodes) {
    if (typeof node === 'string') appendText(parts, node);
    else if (node.type === 'arg') {
      const text = Object.hasOwn(params, node.name)
        ? formatValue(params[node.name], node.format, node.style, context)
        : `{${node.name}}`;
      appendText(parts, context.isolates ? isolated(text) : text);
    } else if (node.type === 'pound') {
      appendText(parts, pound === undefined ? '#' : numberFormat(context.numberLocale).format(pound));
    } else if (node.type === 'tag') {
      parts.push({ tag: node.name, children: formatNodes(node.children, params, context, pound) });
    } else {
      const value = Object.hasOwn(params, node.name) ? params[node.name] : undefined;
      if (node.type === 'plural') {
        const count = countOf(value) - node.offset;
        const branch = choosePlural(node, value, context);
        appendNodes(parts, branch, params, context, Number.isFinite(count) ? count : undefined);
      } else {
        const branch = node.options.get(String(value ?? 'other')) ?? node.options.get('other') ?? [];
        appendNodes(parts, branch, params, context, pound);
      }
    }
  }
}

/** The plain text of formatted parts: tags disappear, their contents stay. */
export function partsToText(parts: readonly MessagePart[]): string {
  let text = '';
  for (const part of parts) text += typeof part === 'string' ? part : partsToText(part.children);
  return text;
}

import { kept } from '../../../shared/i18n/kept.ts';
import { currentT } from '../../core/language.ts';

/** What a table cell is sorted by: its text read as a number, a date or words. */
export type SortKey = number | string | null;

/** Numbers stand before words, and both before blanks, in either direction. */
export function compareKeys(a: SortKey, b: SortKey): number {
  if (typeof a === 'number' && typeof b === 'number') return a - b;
  if (typeof a === 'string' && typeof b === 'string') return collator().compare(a, b);
  return rank(a) - rank(b);
}

/** Blanks stay last in either direction, and equal rows keep their order. */
export function sortedBy<Row>(rows: readonly Row[], by: (row: Row) => SortKey, reversed: boolean): Row[] {
  const keyed = rows.map((row) => ({ row, key: by(row) }));
  keyed.sort((a, b) => {
    const compared = compareKeys(a.key, b.key);
    return reversed && a.key !== null && b.key !== null ? -compared : compared;
  });
  return keyed.map(({ row }) => row);
}

const collators = new Map<string, Intl.Collator>();

/** Words are in the order of the screen's language, not the computer's. */
function collator(): Intl.Collator {
  const { locale } = currentT();
  return kept(collators, locale, () => new Intl.Collator(locale, { numeric: true, sensitivity: 'base' }));
}

function rank(key: SortKey): number {
  return key === null ? 2 : typeof key === 'string' ? 1 : 0;
}

/** `own` is the value that the page gave the cell, where it gave one. */
export function sortKeyOf(text: string, own?: string | null): SortKey {
  const read = (own ?? text).trim();
  if (read === '' || read === '—') return null;
  if (own && Number.isFinite(Number(own))) return Number(own);
  return readDate(read) ?? readNumber(read) ?? read;
}

export type SortCell = { text: string; own?: string | null };

/**
 * The keys of a whole column. "Tea 5 kg" alone reads like an amount behind its currency; only a
 * column whose cells all begin with the same word is one.
 */
export function sortKeysOf(cells: readonly SortCell[]): SortKey[] {
  const keys = cells.map(({ text, own }) => sortKeyOf(text, own));
  const firstWords = new Set(cells.map(({ text }) => /^\s*(\p{L}+)/u.exec(text)?.[1]));
  firstWords.delete(undefined);
  if (firstWords.size < 2) return keys;
  return cells.map(({ text, own }, place) => {
    const named = typeof keys[place] === 'number' && !own && /^\s*\p{L}/u.test(text);
    return named ? (readDate(text) ?? text.trim()) : keys[place]!;
  });
}

function readDate(text: string): number | undefined {
  if (!/\b\d{4}\b/.test(text)) return undefined;
  if (!/\p{L}{3}/u.test(text) && !/\d{4}-\d{2}-\d{2}/.test(text)) return undefined;
  const moment = Date.parse(text.replace(/,(?=\s*\d{1,2}:\d{2})/, ''));
  return Number.isNaN(moment) ? undefined : moment;
}

const numberForm = /^[^\d+-]{0,4}?\s*([+-]?)\s*[^\d+-]{0,4}?\s*(\d[\d\s.,']*)\s*(?:%|[^\d\s]{0,4})$/;

/** An amount as any language prints it, with its currency or unit; codes and ranges are no numbers. */
export function readNumber(text: string): number | undefined {
  const plain = text
    .replace(/[−‒–]/g, '-')
    // Over a long gap, as in a name that was padded, the pattern takes up to a second.
    .replace(/\s+/g, ' ')
    .trim();
  if (/[\p{L}\d]-\d/u.test(plain)) return undefined;
  const [, sign, printed] = numberForm.exec(plain) ?? [];
  if (!printed) return undefined;
  const value = Number(withPoint(printed.replace(/[\s']/g, '')));
  if (!Number.isFinite(value)) return undefined;
  return sign === '-' ? -value : value;
}

/** The digits with "." as their only mark. A lone point is decimal; a lone comma before three digits is not. */
function withPoint(digits: string): string {
  const comma = digits.lastIndexOf(',');
  const point = digits.lastIndexOf('.');
  if (comma >= 0 && point >= 0) {
    const [decimal, other] = comma > point ? [',', '.'] : ['.', ','];
    return digits.replaceAll(other, '').replace(decimal, '.');
  }
  if (comma >= 0) {
    return digits.length - comma - 1 === 3 ? digits.replaceAll(',', '') : digits.replace(',', '.');
  }
  return digits.indexOf('.') === point ? digits : digits.replaceAll('.', '');
}

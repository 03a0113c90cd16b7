import { withoutNumberFormat } from '../../shared/catalogue/barcodes.ts';
import { fold } from '../../shared/fold.ts';
import { msg } from '../../shared/i18n/descriptor.ts';
import { kept } from '../../shared/i18n/kept.ts';
import { BUILTIN_CODES } from '../../shared/i18n/languages.ts';
import type { ServiceContext } from '../context.ts';
import { AppError, invalid } from '../errors.ts';
import { yieldToTill } from './checkpoints.ts';
import type { RowImport } from './records.ts';

const ROWS_PER_COMMIT = 50;

/**
 * Saves each row of a sheet, or notes why it was refused. `save` has a transaction of its own, so a refused row leaves
 * nothing behind. The till goes on selling between two slices.
 */
export async function importRows<Row>(
  ctx: ServiceContext,
  rows: readonly Row[],
  save: (row: Row) => void,
): Promise<RowImport> {
  const result: RowImport = { imported: 0, errors: [] };
  for (let start = 0; start < rows.length; start += ROWS_PER_COMMIT) {
    if (start > 0) await yieldToTill(ctx);
    ctx.db.transaction(() => {
      for (const [index, row] of rows.slice(start, start + ROWS_PER_COMMIT).entries()) {
        try {
          save(row);
          result.imported += 1;
        } catch (error) {
          if (!(error instanceof AppError)) throw error;
          const { message, key, params } = error;
          result.errors.push({ row: start + index + 2, message, key, params });
        }
      }
    });
  }
  return result;
}

/** Refuses a row with a text that is longer than its field allows, or that a spreadsheet has spoilt. */
export function assertCellTexts<Field extends string>(
  row: NoInfer<{ [F in Field]?: string | null }>,
  longest: Record<Field, number>,
): void {
  for (const field in longest) {
    const text = row[field]?.trim() ?? '';
    if (text.length > longest[field]) {
      throw invalid(msg('errors.customers.import_value_too_long', { field, max: longest[field] }));
    }
    assertNotSpoilt(field, text);
  }
}

const SHORTENED = /^\d([.,]\d+)?E\+\d+$/i;

/** A question mark in the place of letters, but not in a web address. */
const LOST_LETTERS = /(?<!\S)\?{2,}(?!\S)|(?<![/.][^\s?]*)\?\p{L}/u;

const FORMULA_ERROR = /^(#(n\/[ad]|nv|[\p{L}/0¡¿]+[!?])|err\p{L}*\s*:\s*\d{3})$/iu;

/** Whether a formula has failed: "#N/A" and "#DIV/0!", in German "#NV" and "#BEZUG!", and "Err:502" in LibreOffice. */
export function isFormulaError(cell: string): boolean {
  return FORMULA_ERROR.test(cell.trim());
}

/** Spreadsheets keep 15 digits of a number, and write zeros for those after them. */
const ROUNDED = /^[1-9]\d{14}0{2,}$/;

/**
 * Refuses what a spreadsheet has spoilt. It saves a long barcode, phone or account number as "4.00638E+12", and most of
 * its digits are lost; and with them all letters that its plain CSV files don't know, so that "चाय" is "???".
 */
export function assertNotSpoilt(column: string, value: string): void {
  if (isFormulaError(value)) throw invalid(msg('errors.import.formula_error', { column, value }));
  if (SHORTENED.test(value)) throw invalid(msg('errors.import.shortened_number', { column, value }));
  if (ROUNDED.test(value)) throw invalid(msg('errors.import.lost_digits', { column, value }));
  if (LOST_LETTERS.test(value)) throw invalid(msg('errors.import.lost_letters', { column, value }));
}

/**
 * The languages of spreadsheets: the program's own, and those that write dates with points, where a price with a decimal
 * point becomes one.
 */
const SPREADSHEET_LANGUAGES = [...BUILTIN_CODES, 'de', 'pl', 'tr', 'ru', 'uk', 'nb', 'ro', 'hu', 'sk'];

/** The months as they are shortened there, in three letters or a few more, and which ones they are. */
function monthsIn(languages: readonly string[]): ReadonlyMap<string, number> {
  const names = languages.flatMap((language) => {
    const month = new Intl.DateTimeFormat(language, { month: 'short', timeZone: 'UTC' });
    return Array.from({ length: 12 }, (_, at) => {
      const name = fold(month.format(Date.UTC(2026, at))).replace(/[.॰]$/, '');
      return [name, at + 1] as const;
    });
  });
  const cut = names.map(([name, month]) => [name.slice(0, 3), month] as const);
  // Those that come last hold: a whole name, and English before the others.
  return new Map([['mrz', 3], ...cut.reverse(), ...names.reverse()]);
}

const months = new Map<string, ReadonlyMap<string, number>>();
const monthsOf = (languages: readonly string[]) => kept(months, languages.join(), () => monthsIn(languages));

const NAMED_DATE = /^(\d{1,2})[ ./-]+(\p{L}[\p{L}\p{M}]+)[.॰]?[ ./-]+(\d{2}|\d{4})$/u;

/** "01-Mar-24", which spreadsheets make of a date that somebody types, as 2024-03-01. As they do, it takes 30 for 1930. */
export function dateWithNamedMonth(text: string): string | undefined {
  const [, day = '', word = '', written = ''] = NAMED_DATE.exec(text.trim()) ?? [];
  const month = monthsOf(SPREADSHEET_LANGUAGES).get(fold(word));
  if (!month) return undefined;
  const year = written.length === 4 ? written : `${Number(written) < 30 ? 20 : 19}${written}`;
  return [year, String(month).padStart(2, '0'), day.padStart(2, '0')].join('-');
}

const DATE = /^(?:\d{1,2}(?:[./-]|\. ))?(\p{L}[\p{L}\p{M}]+)[.॰]?(?:([ ./-])\d{2})?$/u;
const CHINESE_DATE = /^\d{1,2}月(\d{1,2}日)?$/;

/**
 * Spreadsheets save the code 10-12 as "12-Oct" or "10月12日" and, where dates have points, the price 12.50 as "Dez 50". Only
 * German ones put a blank before the year: "Mars 50" and "Set 12" are goods.
 */
export function isSavedAsDate(cell: string): boolean {
  const text = cell.trim();
  const [, word, mark] = DATE.exec(text) ?? [];
  if (word === undefined || !/\d/.test(text)) return CHINESE_DATE.test(text);
  const languages = mark === ' ' ? ['de'] : SPREADSHEET_LANGUAGES;
  return monthsOf(languages).has(fold(word));
}

/** Refuses what was a code, the name 7-11 or the category 3-6. Goods would be there twice, or be called "11-Jul". */
export function assertNoDate(column: string, value: string): void {
  if (isSavedAsDate(value)) throw invalid(msg('errors.import.code_as_date', { column, value }));
}

/** Whether a spreadsheet that saved a file with this code has left so much of it: "0123" and "+123" become 123, and "12E3" 12000. */
export function isLeftOf(written: string | null | undefined, left: string): boolean {
  const value = withoutNumberFormat(left);
  const code = written && /^\d+e\d{1,2}$/i.test(written) ? String(Number(written)) : written;
  if (!code || !/^\+?\d+$/.test(code)) return false;
  if (SHORTENED.test(value)) {
    const figure = (text: string) => Number(text.replace(',', '.')).toExponential(5);
    return figure(value) === figure(code);
  }
  const whole = code.replace(/^[+0]+/, '');
  return whole === value || (whole.length === value.length && value.length > 11 && isRounded(whole, value));
}

/** Whether a spreadsheet makes this of a long number: of 4006381333931 4006380000000, by way of 4.00638E+12. */
function isRounded(number: string, left: string): boolean {
  const short = Number(Number(number).toPrecision(6));
  return short === Number(left) || number.slice(0, 15).padEnd(number.length, '0') === left;
}

/** What a cell says. A dash says nothing; in the accounting format of spreadsheets, "$ -" is also a zero. */
export function cellText(value: unknown): string {
  const text = String(value ?? '').trim();
  return /^\p{Sc}?\s*[-–—]\s*\p{Sc}?$/u.test(text) ? '' : text;
}

const NO_CODE = /^(n\/a|null|nil|0+|[^\p{L}\p{N}]+)$/iu;

/** The code in a cell, but nothing for "#N/A" or "-": taken for a code, it would make all such rows the same record. */
export function codeIn(cell: string): string {
  // Copied from a web page or a message, it may bring marks that nobody sees and no scanner reads.
  const code = cell
    .replace(/\p{Cf}/gu, '')
    .trim()
    // In a spreadsheet it makes a text of the number, and other programs write it down.
    .replace(/^['’](?=\d)/, '');
  return NO_CODE.test(code) || isFormulaError(code) ? '' : code;
}

const TOTALS = new Set(
  `total|totals|grand total|sub total|subtotal|sum|الإجمالي|المجموع|إجمالي|مجموع|المجموع الكلي|total general|subtotal|
  total général|sous total|somme|jimla|jimilla|jimlar duka|कुल|कुल योग|योग|total geral|jumla|jumla kuu|合计|总计|小计|
  gesamt|gesamtsumme|summe|totale|totaal`.split(/\|\s*/),
);

const wordsIn = (text: string) => foldCase(text.replace(/[^\p{L}\p{M}]+/gu, ' '));

/** Whether a cell says nothing but "Total". */
export const isCalledTotal = (cell: string): boolean => TOTALS.has(wordsIn(cell));

/**
 * Answers for each row of a list whether it is a total: "Total" would come into stock with all pieces of the shop, or be paid
 * everybody's salary. "Total Drinks" may be goods, unless its figure is the sum of the rows above, and so may a row without a
 * name.
 */
export function totalFinder(): (name: string, figure: number) => boolean {
  let [rows, sum, sumOfSection] = [0, 0, 0];
  return (name, figure) => {
    const words = wordsIn(name).split(' ');
    const isNamedSo = !name || [words[0]!, words.at(-1)!].some((word) => TOTALS.has(word));
    const isSum = [sum, sumOfSection].some((whole) => whole > 0 && Math.abs(figure - whole) < 1e-6);
    const isTotal = isCalledTotal(name) || (isNamedSo && rows > 1 && isSum);
    if (!isTotal) [rows, sum] = [rows + 1, sum + figure];
    sumOfSection = isTotal ? 0 : sumOfSection + figure;
    return isTotal;
  };
}

/** A code as a spreadsheet saves it: it leaves out the zeros that a number begins with. */
export function withoutZeros(code: string): string {
  return /^\d+$/.test(code) ? code.replace(/^0+/, '') : code;
}

/** The name without the odd blanks and composed letters that come from web pages and other systems. */
export function tidyName(name: string): string {
  return name.normalize('NFC').replace(/\s+/g, ' ').trim();
}

/** For comparing names: "CAFÉ" is "Café". */
export function foldCase(name: string): string {
  return tidyName(name).toLowerCase();
}

export function wordsOf(name: string): Set<string> {
  return new Set(foldCase(name).match(/\p{Script=Han}|[\p{L}\p{M}\p{N}]+/gu));
}

/**
 * Whether a file calls goods something quite different. Then the code that found them may be the supplier's own for others.
 * "Eggs" are "Egg (30)", but "Soap 1kg" is no "Tea 1kg".
 */
export function hasOtherName(name: string, listed: string): boolean {
  if (!listed || foldCase(name) === foldCase(listed)) return false;
  const [own, given] = [name, listed].map((text) => [...wordsOf(text)].filter((word) => !/^\d/.test(word)));
  return !given!.some((word) => own!.some((other) => other.startsWith(word) || word.startsWith(other)));
}

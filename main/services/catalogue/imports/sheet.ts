import {
  asksIfNoLongerSold,
  IF_TAXED,
  isPreferred,
  isTaxName,
  saysTaxed,
} from '../../../../shared/catalogue/importColumns.ts';
import {
  LARGEST_RULE_VALUE,
  type PriceRule,
  priceRuleProblem,
  sameRule,
} from '../../../../shared/catalogue/priceRules.ts';
import { fold } from '../../../../shared/fold.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { headingName, labelFinder } from '../../../../shared/i18n/labelFinder.ts';
import { BUILTIN_CODES } from '../../../../shared/i18n/languages.ts';
import { decimalText, fromMinor, LARGEST_AMOUNT } from '../../../../shared/money.ts';
import { LARGEST_QUANTITY, tidyQuantity } from '../../../../shared/quantity.ts';
import { roundHalfUp, roundTo } from '../../../../shared/rounding.ts';
import {
  type AmountNotation,
  latinDigits,
  readMajorUnits,
  readNumber,
} from '../../../../shared/typedNumbers.ts';
import { AppError, invalid } from '../../../errors.ts';
import {
  codeIn,
  foldCase,
  isFormulaError,
  isSavedAsDate,
  cellText as textOf,
  tidyName,
} from '../../../platform/importRows.ts';
import { loadShippedTexts } from '../../i18n/shippedTexts.ts';
import { isOtherUnit, packPriced } from './packs.ts';
import type { RowProblem } from './records.ts';

/** Reads spreadsheets the way shops write them: with their own column names, currency signs and commas. */

/** A row as it was sent: the cells by heading. */
export type RawRow = Readonly<Record<string, unknown>>;
/** A row by normalised column name, trimmed. A blank cell is an empty string. */
export type SheetRow = ReadonlyMap<string, string>;

const CODES = ['sku', 'barcode'];
const ANSWERS: readonly string[] = Object.values(IF_TAXED);

/** A row whose headings map to columns. Several may map to one, where the filled cell counts. */
export function normaliseRow(raw: RawRow, columns: ReadonlyMap<string, string>): SheetRow {
  const { row, clashes } = readCells(raw, columns);
  const [clash] = clashes;
  if (clash) throw invalid(msg('errors.import.two_columns', clash));
  return row;
}

/**
 * The columns for which two headings of a row have something else. Only the author knows which is meant, unless two lists stand
 * side by side, of which neither is the whole.
 */
export function clashesIn(raw: RawRow, columns: ReadonlyMap<string, string>): string[] {
  const { clashes } = readCells(raw, columns);
  const areTwoLists = clashes.some(({ column, isRepeated }) => column === 'name' && isRepeated);
  return areTwoLists ? [] : clashes.map(({ column }) => column);
}

function readCells(raw: RawRow, columns: ReadonlyMap<string, string>) {
  const row = new Map<string, string>();
  const headings = new Map<string, string>();
  const clashes: { column: string; first: string; second: string; isRepeated: boolean }[] = [];
  for (const [heading, column] of columns) {
    if (!(heading in raw)) continue;
    const text = readCell(heading, column, raw[heading]);
    const held = row.get(column);
    const answered = column === 'tax_rate' ? answeredTax(heading, text) : undefined;
    if (answered !== undefined) {
      row.set(column, `${answered + (taxIn(held ?? '') || 0)}%`);
      headings.set(column, heading);
      continue;
    }
    if (!held) {
      row.set(column, text);
      headings.set(column, heading);
      continue;
    }
    // Goods may have the "GST" and no "PST", which is a rate of its own.
    const answers = [headings.get(column)!, heading].every(isTaxName) ? [held, text].map(readAnswer) : [];
    if (answers.includes(true) && answers.includes(false)) {
      row.set(column, headingName(answers[0] ? headings.get(column)! : heading));
      continue;
    }
    const isLess = isPreferred(headings.get(column)!) && !isPreferred(heading);
    if (!text || isLess || foldCase(held) === foldCase(text) || Number(held) === Number(text)) continue;
    const [first, second] = [headings.get(column)!, heading].map(headingName);
    const cells = { first: `${first}: ${held}`, second: `${second}: ${text}` };
    clashes.push({ column, ...cells, isRepeated: first === second });
  }
  return { row, clashes };
}

function readCell(heading: string, column: string, value: unknown): string {
  if (column === 'tax_rate') return taxText(heading, value);
  if (ANSWERS.includes(column)) return taxedText(heading, value);
  const text = cellText(column, value);
  const isGone = column === 'active' && asksIfNoLongerSold(heading) ? readAnswer(text) : undefined;
  return isGone === undefined ? text : isGone ? 'no' : 'yes';
}

export function cellText(column: string, value: unknown): string {
  // There a dash removes the price rule.
  if (RULE_COLUMNS.includes(column)) return String(value ?? '').trim();
  const text = textOf(value);
  return CODES.includes(column) ? codeIn(text) : text;
}

/** Something between two digits that groups no thousands: "2 for 5" is neither 25 nor 2. */
const TWO_FIGURES = /\d\D*[^\d.,\s'’]\D*\d/;

/** Whether a spreadsheet has made a date of it: 5.10 is "05. Okt" and 12.50 "Dez 50". "12 set" is a price for a set. */
function isFigureAsDate(text: string): boolean {
  return isSavedAsDate(text) && !/^\d+[ /-]/.test(text);
}

/** A thousand of it or more: "25k", "2 lakh" and "3万" are neither 25 nor 2 nor 3. Nor is "1O" with a letter in place of the zero 1. */
const IN_THOUSANDS =
  /\d([ko]|\s*(hundred|thousand|million|mille|lakhs?|lacs?|crores?|mil|万|千|亿|ألف|हज़ार|हजार|लाख))(?![\p{L}\p{M}])/iu;

/** "99p" and "50¢" are less than one, and "1.5M" are millions. */
const IN_CENTS_OR_MILLIONS = /\d(\s*¢|[pcM](?![\p{L}\p{M}]))/u;

/** How India and Switzerland end a whole amount: "500/-" and "5.--". */
const NO_CENTS = /(?<=\d)(\/-|[.,]\s*[-–—]+)(?=\D*$)/;

/** An amount in minor units, read as if somebody typed it; null for a blank cell, NaN for anything else. */
export function parseAmount(text: string, notation: AmountNotation): number | null {
  if (!text.trim()) return null;
  // Accountants write what is less than nothing in brackets.
  const typed = latinDigits(text)
    .replace(NO_CENTS, '')
    .replace(/^\s*\((.*)\)\s*$/, '-$1');
  const isOther = [TWO_FIGURES, IN_THOUSANDS, IN_CENTS_OR_MILLIONS, /%/].some((shape) => shape.test(typed));
  if (isOther || isFigureAsDate(typed) || isFormulaError(typed)) return Number.NaN;
  // In "Rs. 500" and "S/. 500" the dot belongs to the currency and is no decimal point.
  const figure = typed
    .replace(/\p{L}+\/?\./gu, '')
    .replace(/[^\d.,\s-]/g, '')
    .replace(/^\s*-\s+/, '-');
  const amount = roundHalfUp((readMajorUnits(figure, notation) ?? Number.NaN) * 10 ** notation.decimals);
  return Math.abs(amount) <= LARGEST_AMOUNT ? amount : Number.NaN;
}

/** How a file writes its amounts: also with the decimal marks that it shows elsewhere. */
export type SheetNotation = AmountNotation & {
  marks?: ReadonlySet<string>;
  /** Undefined where it has no pack sizes. */
  ofPacks?: PricesOfPacks;
  /** Whether the selling prices have the tax in them, where their heading says so. */
  isTaxed?: boolean;
  /** The same of the costs. */
  isCostTaxed?: boolean;
  /** Whether the markups or margins tell how the prices of the file came out, and set none. */
  areGainsTold?: boolean;
  /** Whether a markup of 2.5 may be what the cost is multiplied by, and not a percentage. */
  mayBeFactors?: boolean;
  /** Whether a cell may name several categories. */
  listsCategories?: boolean;
  /** Whether the goods with a tax are only ticked, and the others have none. */
  isTaxTicked?: boolean;
  /** Given where the tax is written as an amount of money in place of its rate. */
  taxes?: Taxes;
};

/** The tax rates of the business, and whether its prices have the tax in them. */
export type Taxes = { rates: readonly number[]; isTaxed?: boolean };

/**
 * Whether the costs and the other prices of a file are those of whole packs, and its quantities count these. Undefined where it has
 * none. Null until the person says: nothing tells of quantities, and of costs only the prices beside them or those of known goods.
 */
export type PricesOfPacks = {
  cost_price?: boolean | null;
  selling_price?: boolean;
  opening_stock?: boolean | null;
};

/** The mark in "12.50", "0.875" and "1.2345", which groups no thousands. */
const DECIMAL_MARK = /(?<=\d)[.,](?=(\d{1,2}|\d{4,})\D*$)|(?<=\b0)[.,](?=\d)/;

/** The decimal marks that these amounts show. */
export function marksIn(cells: readonly unknown[]): Set<string> {
  return new Set(cells.flatMap((cell) => DECIMAL_MARK.exec(latinDigits(String(cell ?? '')))?.[0] ?? []));
}

/**
 * Beside "12,50", "1.250" is a thousand and more, whatever the business writes itself, and beside "12.50" hardly. Where nothing
 * tells, it may well be, since few prices have three decimals. Answers both ways to write it clearly.
 */
export function unclearAmount(text: string, { marks, ...notation }: SheetNotation) {
  const { decimals, decimalComma } = notation;
  const ways = [decimalComma, !decimalComma].map((comma) =>
    parseAmount(text, { decimals, decimalComma: comma }),
  );
  const [less = 0, more = 0] = ways.map((amount) => amount || 0).sort((a, b) => Math.abs(a) - Math.abs(b));
  const isForeign = marks?.has(decimalComma ? '.' : ',');
  const isUntold = marks?.size === 0 && decimals < 3 && parseAmount(text, notation) === less;
  if (less === more || !(isForeign || isUntold)) return null;
  const decimal = decimalText(less, decimals);
  return {
    whole: String(fromMinor(more, decimals)),
    decimal: decimalComma ? decimal.replace('.', ',') : decimal,
  };
}

/** The amount in a cell. Throws if the cell holds something else. */
function amountIn(row: SheetRow, column: string, notation: SheetNotation): number | null {
  const text = row.get(column) ?? '';
  const amount = parseAmount(text, notation);
  if (Number.isNaN(amount)) throw notANumber(column, text);
  const unclear = unclearAmount(text, notation);
  if (unclear) throw invalid(msg('common.number.ambiguous', unclear));
  return amount;
}

/** The price of a single piece, in a row about packs of so many. */
export function priceIn(
  row: SheetRow,
  column: string,
  notation: SheetNotation,
  pieces: number,
): number | null {
  const price = amountIn(row, column, notation);
  if (price !== null && price < 0) throw invalid(msg('errors.catalog.prices_cannot_negative'));
  const isOfPack = notation.ofPacks?.[column === 'cost_price' ? column : 'selling_price'];
  const unit = isOfPack ? '' : packPriced(row.get(column) ?? '');
  if (unit && isOtherUnit(unit, row.get('name') ?? '', [row.get('unit') ?? null]))
    throw invalid(msg('errors.import.unknown_pack', { unit }));
  return price && isOfPack ? roundHalfUp(price / pieces) : price;
}

/**
 * A quantity, which may have its unit, in a row about packs of so many pieces; null if it can't be read. "1,5" is one and a half,
 * and "1.234" has decimals, as our own exports write it.
 */
export function readQuantity(
  text: string,
  { decimalComma, ofPacks }: SheetNotation,
  pieces = 1,
): number | null {
  if (isFigureAsDate(text.trim()) || IN_THOUSANDS.test(text)) return null;
  const figure = text.replace(/\s*\p{L}[\p{L}\p{M}.²³]*\s*$/u, '');
  const written = readNumber(figure, decimalComma ? 'decimal' : 'thousands');
  const quantity = written && ofPacks?.opening_stock ? tidyQuantity(written * pieces) : written;
  return quantity !== null && Math.abs(quantity) <= LARGEST_QUANTITY ? quantity : null;
}

/**
 * Where the business writes decimal commas, its spreadsheets write a thousand and more as "1.234", and other programs
 * one and a quarter so. In a file whose prices have the other decimal mark, either mark may do either. Answers both ways to
 * write it clearly.
 */
export function unclearQuantity(text: string, { decimalComma, marks }: SheetNotation) {
  const [, thousands, mark, rest] = /^-?([1-9]\d{0,2})([.,])(\d{3})(?![\d.,])/.exec(text) ?? [];
  const isForeign = marks?.size === 1 && marks.has(decimalComma ? '.' : ',');
  if (!thousands || !rest || !(isForeign || (decimalComma && mark === '.'))) return null;
  const decimal = `${thousands}${decimalComma ? ',' : '.'}${rest}`;
  return { whole: thousands + rest, decimal: isForeign ? `${decimal}0` : decimal };
}

export function quantityIn(
  row: SheetRow,
  column: string,
  notation: SheetNotation,
  pieces = 1,
): number | null {
  const text = row.get(column) ?? '';
  if (!text) return null;
  const unclear = unclearQuantity(text, notation);
  if (unclear) throw invalid(msg('common.number.ambiguous', unclear));
  const quantity = readQuantity(text, notation, pieces);
  if (quantity === null) throw notANumber(column, text);
  return quantity;
}

/** The categories of a row, of which the goods get the first. */
export function categoriesIn(row: SheetRow, { listsCategories }: SheetNotation): string[] {
  const text = row.get('category') ?? '';
  return (listsCategories ? text.split(/[,;|\n]/) : [text]).map((name) => name.trim()).filter(Boolean);
}

const YES = ['1', 'yes', 'y', 'x', '✓', '✔', 'true', 'on', 'active'];
const NO = ['0', 'no', 'n', 'false', 'off', 'inactive', 'discontinued', 'archived', 'draft'];
const answerIn = labelFinder({
  yes: ['common.yes', 'products.form.is_active'],
  no: ['common.no', 'products.table.inactive'],
});

export function flagIn(row: SheetRow, column: string): boolean | null {
  const value = row.get(column) ?? '';
  if (!value) return null;
  const answer = readAnswer(value);
  if (answer === undefined) throw invalid(msg('errors.import.not_yes_no', { column, value }));
  return answer;
}

export function readAnswer(value: string): boolean | undefined {
  const answer = value.toLowerCase();
  if (YES.includes(answer)) return true;
  if (NO.includes(answer)) return false;
  // "20%" is no word of any language, and it takes long to load them all.
  if (!/\p{L}/u.test(value)) return undefined;
  BUILTIN_CODES.forEach(loadShippedTexts);
  const translated = answerIn(value);
  return translated && translated === 'yes';
}

export const RULE_COLUMNS = ['markup', 'margin', 'markup_amount', 'margin_amount'];

/** The product's price rule after this row. A price without a rule removes the rule. */
export function priceRuleAfter(
  row: SheetRow,
  { cost_price, price_rule: own = null }: { cost_price: number; price_rule?: PriceRule | null },
  notation: SheetNotation,
  pieces: number,
): PriceRule | null {
  const isPriced = Boolean(row.get('selling_price'));
  const isTold = isPriced && notation.areGainsTold;
  if (isTold && !own) return null;
  const asked = priceRuleIn(row, notation, pieces);
  if (asked === undefined) return isPriced ? null : own;
  if (isTold && row.get('cost_price') && !sameRule(asked, own)) return null;
  // A percentage of no cost would make the price 0.
  const givesNothing = asked?.kind === 'percent' && !cost_price && !sameRule(asked, own);
  return isPriced && givesNothing ? null : asked;
}

/** Null removes the rule; undefined means that the row doesn't mention it. */
function priceRuleIn(row: SheetRow, notation: SheetNotation, pieces: number): PriceRule | null | undefined {
  const columns = RULE_COLUMNS.filter((column) => row.get(column));
  const [column] = columns;
  if (!column) return undefined;
  if (columns.length > 1) {
    throw invalid(msg('errors.import.price_rule_twice', { columns: columns.join(', ') }));
  }
  const text = row.get(column)!;
  if (/^(none|off|no|-)$/i.test(text)) return null;
  const rule: PriceRule = {
    basis: column.startsWith('margin') ? 'margin' : 'markup',
    ...(column.endsWith('_amount')
      ? { kind: 'flat', value: priceIn(row, column, notation, pieces)! }
      : { kind: 'percent', value: percentIn(row, column, notation) }),
  };
  if (rule.value > LARGEST_RULE_VALUE) throw notANumber(column, text);
  const problem = priceRuleProblem(rule);
  if (problem === 'margin_too_high') throw invalid(msg('errors.catalog.margin_too_high'));
  if (problem) throw invalid(msg('errors.catalog.prices_cannot_negative'));
  return rule;
}

/** Here a comma is a decimal point: "12,5%" is 12.5. */
function percentIn(row: SheetRow, column: string, { mayBeFactors }: SheetNotation): number {
  const text = row.get(column)!;
  const percent = parsePercent(text);
  if (Number.isNaN(percent)) throw notANumber(column, text);
  const isFactor = mayBeFactors && column === 'markup' && !text.includes('%');
  const unclear = isFactor
    ? { whole: `${roundTo((percent - 1) * 100, 2)}%`, decimal: `${percent}%` }
    : unclearPercent(text);
  if (unclear) throw invalid(msg('common.number.ambiguous', unclear));
  return percent;
}

/** To a spreadsheet 25% is 0.25, and so it saves what a formula gives. Answers both ways to write it clearly. */
export function unclearPercent(text: string) {
  const percent = latinDigits(text).includes('%') ? 0 : parsePercent(text);
  if (!percent || Math.abs(percent) >= 1) return null;
  return { whole: `${roundTo(percent * 100, 2)}%`, decimal: `${percent}%` };
}

/** The percentage in "20%" or "VAT 20%". */
export function taxIn(text: string): number {
  return parsePercent(/[\d.,]+\s*%/.exec(latinDigits(text))?.[0] ?? text);
}

/**
 * Other tills have a column "Tax - VAT (20%)" for each of their taxes, in which "Y" means that the goods have it. Undefined for
 * any other cell.
 */
function answeredTax(heading: string, text: string): number | undefined {
  const [, rate] = /([\d.,]+)[\s_]*%\W*$/.exec(heading) ?? [];
  const answer = rate ? readAnswer(text) : undefined;
  return answer === undefined ? undefined : answer ? parsePercent(rate!) : 0;
}

/** Whether a cell says which of these tax rates the goods have. */
export function saysRate(text: string, rates: readonly number[]): boolean {
  return waysToReadRate(text).some((rate) => rates.includes(rate));
}

/** On invoices, "S" is the standard rate and "Z" the zero rate. */
const AS_USUAL = /^(tax|taxed|taxable|default|standard|s)$/i;
const NO_TAX =
  'none|nil|zero|free|exempt|exent|isent|exoner|non?[ _-]?tax|(no|non|not)[ _-]|免税|معفى|कर.?मुक्त';
const UNTAXED = new RegExp(`^(z$|${NO_TAX})`, 'i');
const ASKS_IF_UNTAXED = new RegExp(`(?<!\\p{Script=Latin})(${NO_TAX})`, 'u');

/** What a heading says of its cells, as in "VAT rate (0 = exempt)". */
const EXPLANATION = /\([^)]*[=\d\s_][^)]*\)/g;

/** "No" in a column "GST free" says that the goods are taxed, and so does a blank where the others are ticked. */
export function taxText(heading: string, value: unknown): string {
  const text = textOf(value);
  const name = headingName(heading.replace(EXPLANATION, ''));
  const isFree = ASKS_IF_UNTAXED.test(name) ? text !== '' && readAnswer(text) : undefined;
  return isFree === undefined ? text : isFree ? 'exempt' : 'taxable';
}

/** "No" in a column "Price excludes VAT" says that the tax is in the price. */
function taxedText(heading: string, value: unknown): string {
  const answer = readAnswer(textOf(value));
  return answer === undefined ? '' : answer === saysTaxed(heading) ? 'yes' : 'no';
}

/** Whether the tax is in the price or the cost of this row. Its own column counts before what the file says of all. */
export function isTaxedIn(
  row: SheetRow,
  column: 'selling_price' | 'cost_price',
  { isTaxed, isCostTaxed }: SheetNotation,
): boolean | undefined {
  const answer = row.get(IF_TAXED[column]);
  return answer ? answer === 'yes' : column === 'cost_price' ? isCostTaxed : isTaxed;
}

/** Whether goods have the usual tax or none, where a list says no more. */
export function saysIfTaxed(text: string): boolean | undefined {
  if (AS_USUAL.test(text)) return true;
  return UNTAXED.test(fold(text)) ? false : readAnswer(text);
}

/** A spreadsheet saves 20% as 0.2. */
export function waysToReadRate(text: string): number[] {
  const rate = taxIn(text);
  return latinDigits(text).includes('%') ? [rate] : [rate, roundTo(rate * 100, 4)];
}

/** The rate that makes this tax in a price or on top of it. Undefined where the tax isn't written as money. */
export function rateOfTax(tax: string, price: string, notation: SheetNotation): number | undefined {
  const { rates, isTaxed } = notation.taxes ?? { rates: [] };
  const [part, whole] = [tax, price].map((cell) => parseAmount(cell, notation) ?? Number.NaN);
  return rates.find((rate) => Math.abs((whole! * rate) / (isTaxed ? 100 + rate : 100) - part!) < 0.501);
}

/** The percent sign is optional. NaN for anything but a percentage. */
export function parsePercent(text: string): number {
  return parseDecimal(latinDigits(text).replace(/%\s*$/, '').replaceAll(',', '.').trim());
}

/** Digits with a point and a sign, and nothing else; NaN for any other text. */
function parseDecimal(text: string): number {
  const number = /^[+-]?(\d+\.?\d*|\.\d+)$/.test(text.trim()) ? Number(text) : Number.NaN;
  return Number.isFinite(number) ? number : Number.NaN;
}

/** The ways to write a name that SQLite's NOCASE tells apart, since it folds A to Z only. */
export function spellings(name: string): string[] {
  const tidy = tidyName(name);
  const small = tidy.toLowerCase();
  const capital = (letter: string) => letter.toUpperCase();
  const ways = [
    tidy,
    small,
    tidy.toUpperCase(),
    small.replace(/^./u, capital),
    small.replace(/(?<!\S)./gu, capital),
  ];
  return [...new Set([name, ...ways, ...ways.map((way) => way.normalize('NFD'))])];
}

function notANumber(column: string, value: string): AppError {
  return invalid(msg('errors.import.not_a_number', { column, value }));
}

export function problemOf(failure: unknown): RowProblem {
  if (!(failure instanceof AppError)) {
    return { message: failure instanceof Error ? failure.message : String(failure) };
  }
  const { message, key, params } = failure;
  return { message, ...(key && { key }), ...(params && { params }) };
}

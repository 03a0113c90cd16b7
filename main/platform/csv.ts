import { BYTE_ORDER_MARK, cellSeparator, csvField, type TextContent } from '../../shared/csvField.ts';
import { escapeFormula } from '../../shared/csvFormulas.ts';
import { decimalText } from '../../shared/money.ts';

/** A text gets an apostrophe where a spreadsheet would run it as a formula. Numbers and `verbatim` cells never do. */
export type CsvCell = string | number | null | undefined | { verbatim: string } | { amount: string };

/** Amounts and percentages that are already formatted: "-12.50", "-5%". */
const NEGATIVE_NUMBER = /^-\d+(\.\d+)?%?$/;

/** Keeps the leading "+" of a phone number. Anything else typed into that field is a text like any other. */
export function phoneCell(phone: string | null | undefined): CsvCell {
  return phone && /^[\d\s()+./-]+$/.test(phone) ? { verbatim: phone } : phone;
}

/** An amount of money in major units, with the decimal mark of the business. */
export const amountCell = (minor: number, decimals: number): CsvCell => ({
  amount: decimalText(minor, decimals),
});

export function textCell(text: string | null | undefined, holds: TextContent | undefined): CsvCell {
  if (holds === 'phones') return phoneCell(text);
  return holds === 'figures' && text ? { amount: text } : text;
}

/**
 * Rows of cells as CSV text, headings first, without a trailing newline. It is written as the spreadsheets of the business read it,
 * which is also how people send it back.
 */
export function csvText(lines: readonly (readonly CsvCell[])[], decimalComma: boolean): string {
  const separator = cellSeparator(decimalComma);
  const field = (cell: CsvCell) => csvField(cellText(cell, decimalComma), separator);
  return BYTE_ORDER_MARK + lines.map((cells) => cells.map(field).join(separator)).join('\n');
}

function cellText(value: CsvCell, decimalComma: boolean): string {
  if (typeof value === 'string') return NEGATIVE_NUMBER.test(value) ? value : escapeFormula(value);
  if (value && typeof value === 'object' && 'verbatim' in value) return value.verbatim;
  const figure = String((typeof value === 'object' ? value?.amount : value) ?? '');
  return decimalComma ? figure.replace('.', ',') : figure;
}

export type CsvFile = { csv: string; rows: number };

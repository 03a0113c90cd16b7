import { BYTE_ORDER_MARK, csvField } from '../../shared/csvField.ts';
import { escapeFormula } from '../../shared/csvFormulas.ts';

/** A text gets an apostrophe where a spreadsheet would run it as a formula. Numbers and `verbatim` cells never do. */
export type CsvCell = string | number | null | undefined | { verbatim: string };

/** Amounts and percentages that are already formatted: "-12.50", "-5%". */
const NEGATIVE_NUMBER = /^-\d+(\.\d+)?%?$/;

/** Keeps the leading "+" of a phone number. Anything else typed into that field is a text like any other. */
export function phoneCell(phone: string | null | undefined): CsvCell {
  return phone && /^[\d\s()+./-]+$/.test(phone) ? { verbatim: phone } : phone;
}

/** Rows of cells as CSV text, headings first, without a trailing newline. */
export function csvText(lines: readonly (readonly CsvCell[])[]): string {
  return BYTE_ORDER_MARK + lines.map((cells) => cells.map(csvCell).join(',')).join('\n');
}

function cellText(value: CsvCell): string {
  if (typeof value === 'string') return NEGATIVE_NUMBER.test(value) ? value : escapeFormula(value);
  return value && typeof value === 'object' ? value.verbatim : String(value ?? '');
}

function csvCell(value: CsvCell): string {
  return csvField(cellText(value));
}

export type CsvFile = { csv: string; rows: number };

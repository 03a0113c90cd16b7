import { msg } from '../../shared/i18n/descriptor.ts';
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

/** Refuses a row with a text that is longer than its field allows, or that a spreadsheet has shortened. */
export function assertCellTexts<Field extends string>(
  row: NoInfer<{ [F in Field]?: string | null }>,
  longest: Record<Field, number>,
): void {
  for (const field in longest) {
    const text = row[field]?.trim() ?? '';
    if (text.length > longest[field]) {
      throw invalid(msg('errors.customers.import_value_too_long', { field, max: longest[field] }));
    }
    assertNotShortened(field, text);
  }
}

const SHORTENED = /^\d([.,]\d+)?E\+\d+$/i;

/** Spreadsheets save a long barcode, phone or account number as "4.00638E+12", and most of its digits are lost. */
export function assertNotShortened(column: string, value: string): void {
  if (SHORTENED.test(value)) throw invalid(msg('errors.import.shortened_number', { column, value }));
}

/** Whether a spreadsheet that opened and saved a file with this code has left so much of it: it saves "0123" as 123. */
export function isLeftOf(code: string | null | undefined, value: string): boolean {
  if (!code || !/^\d+$/.test(code)) return false;
  if (SHORTENED.test(value)) {
    const figure = (text: string) => Number(text.replace(',', '.')).toExponential(5);
    return figure(value) === figure(code);
  }
  return /^\d+$/.test(value) && code.replace(/^0+/, '') === value;
}

const NO_CODE = /^(n\/a|null|nil|0+|[^\p{L}\p{N}]+)$/iu;

/** The code in a cell, but nothing for "N/A" or "-": taken for a code, it would make all such rows the same record. */
export function codeIn(cell: string): string {
  return NO_CODE.test(cell) ? '' : cell;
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

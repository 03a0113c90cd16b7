/** Tells spreadsheet programs that the file is UTF-8. */
export const BYTE_ORDER_MARK = '\uFEFF';

/** What spreadsheets expect between the cells of a line. Where they write a half as "0,5", they would open a comma's lines as one cell each. */
export const cellSeparator = (decimalComma: boolean): string => (decimalComma ? ';' : ',');

/** A text as one field of a CSV line, in quotes where it needs them. */
export function csvField(text: string, separator = ','): string {
  return text.includes(separator) || /["\n\r]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
}

/**
 * What texts are where they are no plain words. In a file, phone numbers keep their "+", and figures, which are written with a
 * point, get the decimal mark of the business.
 */
export type TextContent = 'phones' | 'figures';

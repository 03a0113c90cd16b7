import { gs1CheckDigit } from '../printing/barcodes/encode.ts';
import { latinDigits } from '../typedNumbers.ts';

/** Barcodes of the trade, which no two products have, even without the zeros that they begin with. */
export const PRINTED = /^(\d{8}|\d{12,14})$/;
export const SHORTEST_PRINTED = 7;

/** The code 1001, also where some program took it for a number and wrote "1001.0", "1,001.00" or "1.001,00". */
export function withoutNumberFormat(code: string): string {
  const [, withPoint, withComma] =
    /^(?:(\d+|\d{1,3}(?:,\d{3})+)(?:\.0+)?|(\d+|\d{1,3}(?:[.\s]\d{3})+),0+)$/.exec(code) ?? [];
  return (withPoint ?? withComma)?.replace(/\D/g, '') ?? code;
}

/** Whether these are the digits of a barcode of the trade, of which the last one is reckoned from the others. */
export const isTradeBarcode = (digits: string): boolean =>
  /^\d{12,14}$/.test(digits) && digits.endsWith(String(gs1CheckDigit(digits.slice(0, -1))));

/** Whether its last digits are gone: a spreadsheet that opens 4.00638E+12 again makes 4006380000000 of it. */
export function isRoundedBarcode(code: string): boolean {
  return /^(?=\d{12,14}$)[1-9]\d{0,5}0+$/.test(code) && !isTradeBarcode(code);
}

/** The barcode as a scanner reads it. Book lists write an ISBN as 978-3-16-148410-0, and people type the gaps under the bars. */
export function scannedBarcode(written: string): string {
  const code = withoutNumberFormat(latinDigits(written).trim());
  const digits = code.replace(/[\s.-]/g, '');
  return isTradeBarcode(digits) ? digits : code;
}

/**
 * The other ways to write a barcode of the trade. A spreadsheet takes it for a number and saves it without the zeros that
 * it begins with, and one scanner reads 12 digits where another one puts a zero before them.
 */
export function sameBarcodes(written: string): string[] {
  const code = scannedBarcode(written);
  const bare = code.replace(/^0+/, '');
  if (!PRINTED.test(code) || bare.length < SHORTEST_PRINTED) return [];
  return [...new Set([0, 8, 12, 13, 14].map((length) => bare.padStart(length, '0')))].filter(
    (other) => other !== written,
  );
}

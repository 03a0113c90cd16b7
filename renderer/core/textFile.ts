import { splitCsv } from '../../shared/parseCsv.ts';
import { useApp } from './app.ts';
import { currentT } from './language.ts';

/** The encodings in which Windows programs save text, by the language of the business. Others use Western European. */
const WINDOWS_ENCODINGS: Record<string, string> = { ar: 'windows-1256', zh: 'gb18030' };

const WESTERN = 'windows-1252';

/**
 * What that makes of another alphabet, and of the accents in spreadsheets' "CSV (Macintosh)" and "CSV (MS-DOS)": letters
 * with accents in a row, those of Iceland, and signs within words, as in "ÔÇí" for "شاي", "Yoðurt" for "Yoğurt" and "CafŽ" for "Café".
 */
const NOT_WESTERN =
  /[À-ÿ]{3}|[ÐðÞþ]|[\x80-\x9f]|\p{L}[‚ƒ„†‡ˆ‰‹]|\p{Ll}[ŠŒŽŸ]|\p{L}[¡-©±-³¶¸¹»-¿“”•–—™›…]\p{Ll}/u;

/** French spreadsheets write 1 250 with a narrow blank, which the encoding of Windows lacks: "1?250". */
const LOST_BLANK = /(?<=\b\d{1,3}(\?\d{3})*)\?(?=\d{3}\b)/g;

/** How the workbooks of Excel and its like begin: zipped, and those of before 2007. */
const WORKBOOKS = ['80,75,3,4', '208,207,17,224'];

/** The text of a chosen file. Many spreadsheets save a CSV file in the encoding of Windows rather than in UTF-8. */
export async function readTextFile(file: Blob, language = useApp.getState().settings?.language ?? 'en') {
  const bytes = await file.arrayBuffer();
  const start = new Uint8Array(bytes.slice(0, 4)).join();
  if (WORKBOOKS.includes(start)) throw new Error(currentT().t('errors.import.workbook'));
  return decode(bytes, language).replace(LOST_BLANK, ' ');
}

function decode(bytes: ArrayBuffer, language: string): string {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    const [first, second] = new Uint8Array(bytes);
    // Some programs mark a text as UTF-16, which they call Unicode.
    if (first === 0xff && second === 0xfe) return new TextDecoder('utf-16le').decode(bytes);
    const encoding = WINDOWS_ENCODINGS[language.split('-')[0]!] ?? WESTERN;
    const text = new TextDecoder(encoding).decode(bytes);
    if (encoding === WESTERN && NOT_WESTERN.test(text))
      throw new Error(currentT().t('errors.import.unsure_letters'));
    return text;
  }
}

/** The text of a chosen CSV file whose rows fit the headings: "12,50" without quotes would be a price of 12. */
export async function readCsvFile(file: Blob, isHeadings: (line: readonly string[]) => boolean) {
  const text = await readTextFile(file);
  const [headings = [], ...rows] = splitCsv(text, isHeadings);
  const long = rows.findIndex((row) => row.slice(headings.length).some((cell) => cell.trim()));
  if (long >= 0) throw new Error(currentT().t('errors.import.too_many_cells', { row: long + 2 }));
  return text;
}

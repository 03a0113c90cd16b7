import { useApp } from './app.ts';
import { currentT } from './language.ts';

/** The encodings in which Windows programs save text, by the language of the business. Others use Western European. */
const WINDOWS_ENCODINGS: Record<string, string> = { ar: 'windows-1256', zh: 'gb18030' };

/** How the workbooks of Excel and its like begin: zipped, and those of before 2007. */
const WORKBOOKS = ['80,75,3,4', '208,207,17,224'];

/** The text of a chosen file. Many spreadsheets save a CSV file in the encoding of Windows rather than in UTF-8. */
export async function readTextFile(file: Blob, language = useApp.getState().settings?.language ?? 'en') {
  const bytes = await file.arrayBuffer();
  const start = new Uint8Array(bytes.slice(0, 4)).join();
  if (WORKBOOKS.includes(start)) throw new Error(currentT().t('errors.import.workbook'));
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    const [first, second] = new Uint8Array(bytes);
    // Some programs mark a text as UTF-16, which they call Unicode.
    if (first === 0xff && second === 0xfe) return new TextDecoder('utf-16le').decode(bytes);
    const encoding = WINDOWS_ENCODINGS[language.split('-')[0]!] ?? 'windows-1252';
    return new TextDecoder(encoding).decode(bytes);
  }
}

import { useApp } from './app.ts';

/** The encodings in which Windows programs save text, by the language of the business. Others use Western European. */
const WINDOWS_ENCODINGS: Record<string, string> = { ar: 'windows-1256', zh: 'gb18030' };

/** The text of a chosen file. Many spreadsheets save a CSV file in the encoding of Windows rather than in UTF-8. */
export async function readTextFile(file: Blob, language = useApp.getState().settings?.language ?? 'en') {
  const bytes = await file.arrayBuffer();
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

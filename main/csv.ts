import { now } from './db/time.ts';
import { platform } from './host/platform.ts';
import type { SavedCsv } from './host/records.ts';

type Cell = string | number | null | undefined;

/** The byte-order mark tells spreadsheet programs that letters beyond A to Z follow. */
const BYTE_ORDER_MARK = '\uFEFF';

/** Lines of cells as text, the headings first. There is no line feed behind the last line. */
export function csvText(lines: readonly (readonly Cell[])[]): string {
  return BYTE_ORDER_MARK + lines.map((cells) => cells.map(csvCell).join(',')).join('\n');
}

function csvCell(value: Cell): string {
  const text = String(value ?? '');
  return /[",\n\r]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
}

export type CsvFile = { csv: string; rows: number };

/** Asks where to keep a file, suggesting a name with today's date. */
export async function saveCsv(title: string, name: string, { csv, rows }: CsvFile): Promise<SavedCsv> {
  const saved = await platform().saveFile({
    title,
    suggestedName: `${name}-${now().slice(0, 10)}.csv`,
    contents: csv,
    mimeType: 'text/csv',
  });
  return { ...saved, rows };
}

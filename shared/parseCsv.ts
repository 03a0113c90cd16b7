import { unescapeFormula } from './csvFormulas.ts';

type IsHeadings = (line: readonly string[]) => boolean;

/**
 * The rows of a CSV file by the names of its columns, in lower case with "_" for blanks: "CostPrice" is "cost_price". With
 * `blankRows`, those between others are kept, so that the place of a row tells its number in the spreadsheet. With either option,
 * columns without a heading are called by their letter there.
 */
export function parseCsv(
  text: string,
  { blankRows = false, isHeadings }: { blankRows?: boolean; isHeadings?: IsHeadings } = {},
): Record<string, string>[] {
  const [header = [], ...rows] = splitCsv(text, isHeadings);
  const written = header.map((name) =>
    name
      .replaceAll('\uFEFF', '')
      .trim()
      // "MwSt" is one word.
      .replace(/(?<=\p{Ll})(?<!\bMw)(?=\p{Lu})|\s+/gu, '_')
      .toLowerCase(),
  );
  const isFilled = (row: string[]) => row.some((field) => field.trim() !== '');
  // The names of a menu may have none above them. A cell alone in its row is the heading of a section.
  const isColumn = (at: number) =>
    rows.some((row) => row[at]?.trim() && isFilled(row.filter((_, other) => other !== at)));
  if (blankRows || isHeadings)
    for (const [at, name] of written.entries()) if (!name && isColumn(at)) written[at] = letterOf(at);
  // Two lists side by side repeat their headings, and each column has a name of its own. Readers pass over the marks.
  const names = written.map(
    (name, at) => name && name + '_'.repeat(written.slice(0, at).filter((other) => other === name).length),
  );
  return (blankRows ? rows.slice(0, rows.findLastIndex(isFilled) + 1) : rows.filter(isFilled)).map((row) =>
    Object.fromEntries(names.map((name, column) => [name, unescapeFormula(row[column] ?? '').trim()])),
  );
}

/** "a" for the first column, and "aa" for the one after "z". */
const letterOf = (at: number): string =>
  (at < 26 ? '' : letterOf(Math.floor(at / 26) - 1)) + String.fromCharCode(97 + (at % 26));

/** The cells of each line. With `isHeadings`, the headings come first even if a title stands above them. */
export function splitCsv(file: string, isHeadings?: IsHeadings): string[][] {
  // Spreadsheets take a first line such as "sep=;" for themselves, and don't show it.
  const [start = '', named] = /^\uFEFF?sep=(.)\r?\n/.exec(file) ?? [];
  const text = file.slice(start.length);
  const separator = named ?? separatorOf(text, isHeadings);
  const rows: string[][] = [];
  let row: string[] = [];
  let field = '';
  let quoted = false;
  let started = false;
  for (let at = 0; at < text.length; at += 1) {
    const letter = text[at]!;
    started = true;
    if (quoted) {
      if (letter !== '"') field += letter;
      else if (text[at + 1] === '"') {
        field += '"';
        at += 1;
      } else quoted = false;
      // Elsewhere it is an inch: not every program quotes «Pipe 1/2"».
    } else if (letter === '"' && field.trim() === '' && isClosed(text, at, separator)) quoted = true;
    else if (letter === separator) {
      row.push(field);
      field = '';
      // The "CSV (Macintosh)" of spreadsheets ends its lines with carriage returns alone.
    } else if (letter === '\n' || (letter === '\r' && !/[\r\n]/.test(text[at + 1] ?? ''))) {
      rows.push([...row, field]);
      row = [];
      field = '';
      started = false;
    } else if (letter !== '\r') field += letter;
  }
  if (started) rows.push([...row, field]);
  let title = headingsAmong(rows.slice(0, LONGEST_TITLE), isHeadings);
  if (isHeadings && areGoods(rows[title] ?? [], isHeadings)) {
    const unnamed = rows[title]!.map(() => '');
    if (title > 0) rows[--title] = unnamed;
    else rows.unshift(unnamed);
  }
  // Blank lines take the place of the title, so that every row keeps its number.
  if (title > 0) rows.unshift(...rows.splice(title, 1), ...rows.splice(0, title).map(() => []));
  // A printed list repeats its headings on every page.
  const isRepeated = (line: string[]) => line.length > 1 && line.join('\n') === rows[0]!.join('\n');
  return rows.map((line, at) => (at > 0 && isRepeated(line) ? [] : line));
}

/**
 * Whether the quote at `start` encloses a cell. Some programs write «"Golden» as it is, and that would swallow every row up to the next
 * quote, or to the end of the file.
 */
function isClosed(text: string, start: number, separator: string): boolean {
  let end = text.indexOf('"', start + 1);
  while (end >= 0 && text[end + 1] === '"') end = text.indexOf('"', end + 2);
  if (end < 0) return false;
  if (!/[\r\n]/.test(text.slice(start, end))) return true;
  do end += 1;
  while (text[end] === ' ');
  return [separator, '\r', '\n', undefined].includes(text[end]);
}

/** In lines. */
export const LONGEST_TITLE = 20;

/** Where no line names columns that are known, the headings are the first one that fills more than a few of its cells. */
function headingsAmong(lines: readonly string[][], isHeadings: IsHeadings | undefined): number {
  if (!isHeadings) return 0;
  const filled = lines.map((line) => line.filter((cell) => cell.trim()).length);
  /** "Prices" and "Stock" may stand above the headings "Cost", "Retail" and "Minimum". */
  const isAbove = (at: number) => filled[at + 1]! > filled[at]! && isHeadings(lines[at + 1]!);
  const named = lines.findIndex((line, at) => isHeadings(line) && !isAbove(at));
  const most = Math.max(...filled);
  return Math.max(0, named >= 0 ? named : filled.findIndex((count) => count * 3 > most));
}

/** Whether a list begins without headings: "Fanta" and "0.80" name no columns, and would be lost as their names. */
const areGoods = (line: readonly string[], isHeadings: IsHeadings) =>
  line.some((cell) => /^[^\p{L}]*\d[^\p{L}]*$/u.test(cell)) && !line.some((cell) => isHeadings([cell, cell]));

/** Spreadsheets separate the cells with semicolons where the comma is a decimal mark. A title above may have none. */
function separatorOf(text: string, isHeadings?: IsHeadings): string {
  const lines = text.split(/\r\n?|\n/, LONGEST_TITLE);
  const cells = lines.map((line) => line.split(/[,;\t]/));
  const headings = lines[headingsAmong(cells, isHeadings)]!.replace(/"[^"]*"/g, '');
  const count = (mark: string) => headings.split(mark).length;
  // "Tea;2,20" has as many commas, which are decimal marks. So do the headings "Name,Price; EUR", but not what is under them.
  const isInAll = (mark: string) => lines.every((line) => !line.trim() || line.includes(mark));
  const isMeant = (mark: string) => count(mark) > count(',') || (count(mark) === count(',') && isInAll(mark));
  return [';', '\t'].find(isMeant) ?? ',';
}

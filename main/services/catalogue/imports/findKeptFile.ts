import { PRODUCT_COLUMNS } from '../../../../shared/catalogue/importColumns.ts';
import { kept } from '../../../../shared/i18n/kept.ts';
import type { ServiceContext } from '../../../context.ts';
import type { Tables } from '../../../db/tables.ts';
import {
  areSame,
  type Cells,
  isNews,
  keysOf,
  lineOf,
  linesIn,
  linesOfFile,
  type SaidRow,
  saysSame,
} from './keptFiles.ts';

type StoredFile = Omit<Tables['product_files'], 'content'>;
/**
 * A kept file, with how many more cells say the same there than something else. Where two are as much alike, the headings tell.
 * `isOfSame` is one that had most of the rows itself.
 */
type Candidate = { file: StoredFile; alike: number; hasHeadings: boolean; isOfSame: boolean };
/** For a row of the incoming file, the last file in which each of its cells was news, and the product. */
type LastNews = { id: number; files: Map<string, number> };

const isMoreLike = (one: Candidate, other?: Candidate) =>
  !other || one.alike > other.alike || (one.alike === other.alike && one.hasHeadings && !other.hasHeadings);

/**
 * Whether a list was saved over since. After an offer, the next one says the same as the version before, which nobody has any more.
 * Exports lie side by side, and two suppliers whose lists have the same headings hardly share most goods and their costs.
 */
const isSavedOver = ({ file, alike }: Candidate, later: Candidate) =>
  later.isOfSame &&
  !file.is_export &&
  !later.file.is_export &&
  file.headings === later.file.headings &&
  later.alike >= alike * 0.8;

/**
 * Finds the kept file from which another one goes on. It may come back without columns and with other headings, so of those that
 * have most of the goods, the one counts that says most of the same and least else, and of the versions of a list the last one. A list
 * of new goods alone goes on from the last list.
 */
export function findKeptFile(
  ctx: ServiceContext,
  text: string,
  headings: readonly string[],
): { is_export: number; text: string } | undefined {
  const now = linesIn(text).map((line): Cells => JSON.parse(line));
  const comparison = comparing(now);
  const files = ctx.db
    .prepare<StoredFile>('SELECT id, headings, is_export FROM product_files ORDER BY id DESC')
    .all();
  const later: Candidate[] = [];
  let found: Candidate | undefined;
  let part: StoredFile | undefined;
  for (const file of files) {
    const { met, own, alike, size } = comparison.compare(linesOfFile(ctx, file.id), file.id);
    const hasHeadings = new Set(headings).isSubsetOf(new Set(file.headings.split(',')));
    const candidate = { file, alike, hasHeadings, isOfSame: own * 2 > now.length };
    const isFound = met * 2 > Math.min(now.length, size) && isMoreLike(candidate, found);
    if (isFound && !later.some((other) => isSavedOver(candidate, other))) found = candidate;
    later.push(candidate);
    if (!file.is_export) part ??= file;
  }
  const file = found?.file ?? part;
  if (!file) return undefined;
  const rows = linesOfFile(ctx, file.id).map((line): SaidRow => JSON.parse(line));
  addLaterNews(ctx, rows, files, comparison);
  return { is_export: file.is_export, text: rows.map(lineOf).join('\n') };
}

/** Compares kept files with the rows of another one, the newest first. */
function comparing(now: readonly Cells[]) {
  const byKey = new Map<string, Cells[]>();
  for (const cells of now) for (const key of keysOf(cells)) kept(byKey, key, () => []).push(cells);
  const lastNews = new Map<Cells, LastNews>();
  // Most files say of most goods what the one before did.
  const compared = new Map<string, (readonly [Cells, number, boolean])[]>();
  const compareLine = (line: string, file: number) => {
    const then: SaidRow = JSON.parse(line);
    const same = new Set(keysOf(then.cells).flatMap((key) => byKey.get(key) ?? []));
    return [...same]
      .filter((cells) => areSame(then.cells, cells))
      .map((cells) => {
        const told = Object.keys(cells).filter((column) => cells[column] && then.cells[column]);
        const same = told.filter((column) => saysSame(column, then.cells[column], cells[column]!));
        const news = lastNews.get(cells) ?? { id: then.id, files: new Map() };
        lastNews.set(cells, news);
        for (const column of same)
          if (isNews(then, column) && !news.files.has(column)) news.files.set(column, file);
        // Somebody may have added the pack sizes to both of two exports.
        const count = (columns: string[]) => columns.filter((column) => PRODUCT_COLUMNS.has(column)).length;
        return [cells, 2 * count(same) - count(told), !then.is_left] as const;
      });
  };
  return {
    lastNews,
    /** The rows that are of the same goods as a line of a kept file, and how much they are alike. */
    rowsLike: (line: string, file: number) => kept(compared, line, () => compareLine(line, file)),
    /** Tells how many rows a kept file shares with these, how many of them it had itself, and how much they are alike. */
    compare(lines: readonly string[], file: number) {
      // Of two rows of the same goods, the first is the newer one.
      const met = new Set<Cells>();
      let own = 0;
      let alike = 0;
      for (const line of lines) {
        for (const [cells, count, isOwn] of this.rowsLike(line, file)) {
          if (met.has(cells)) continue;
          met.add(cells);
          if (isOwn) own += 1;
          alike += count;
        }
      }
      return { met: met.size, own, alike, size: lines.length };
    },
  };
}

/**
 * Adds to the rows of the earlier file what others have brought in since. A cell that says the same as one of these is no news any
 * more, unless what the earlier file says there was news later still.
 */
function addLaterNews(
  ctx: ServiceContext,
  rows: SaidRow[],
  files: readonly StoredFile[],
  { lastNews, rowsLike }: ReturnType<typeof comparing>,
): void {
  const said = new Map<Cells, SaidRow>();
  for (const row of rows.toReversed()) for (const [cells] of rowsLike(lineOf(row), 0)) said.set(cells, row);
  const open = new Map<Cells, LastNews>();
  for (const [cells, { id, files }] of lastNews) {
    const then = said.get(cells)?.cells ?? {};
    const others = [...files].filter(([column]) => !saysSame(column, then[column], cells[column]!));
    if (others.length > 0) open.set(cells, { id, files: new Map(others) });
  }
  const first = Math.min(...open.values().flatMap(({ files }) => files.values()));
  for (const file of files) {
    if (file.id <= first) break;
    for (const line of linesOfFile(ctx, file.id))
      for (const [cells] of rowsLike(line, file.id)) {
        const [news, was] = [open.get(cells)?.files, said.get(cells)?.cells];
        if (!news?.size || !was) continue;
        const then: SaidRow = JSON.parse(line);
        for (const [column, since] of news) {
          const isLater = file.id > since && isNews(then, column);
          if (isLater && was[column] && saysSame(column, was[column], then.cells[column] ?? ''))
            news.delete(column);
        }
      }
  }
  for (const [cells, { id, files }] of open) {
    const news = Object.fromEntries(files.keys().map((column) => [column, cells[column]!]));
    const row = said.get(cells);
    if (row) Object.assign(row.cells, news);
    else if (files.size > 0) rows.push({ id, cells: news });
  }
}

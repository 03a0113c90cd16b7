import { PRODUCT_COLUMNS } from '../../../../shared/catalogue/importColumns.ts';
import { kept } from '../../../../shared/i18n/kept.ts';
import type { ServiceContext } from '../../../context.ts';
import { localId } from '../../../db/links.ts';
import type { Tables } from '../../../db/tables.ts';
import { pick } from '../../../pick.ts';
import { isLeftOf } from '../../../platform/importRows.ts';
import {
  areSame,
  type Cells,
  isNews,
  KEYS,
  type KeptRow,
  keysOf,
  lineOf,
  linesIn,
  linesOfFile,
  type SaidRow,
  saysSame,
} from './keptFiles.ts';

/**
 * `isEdited` tells that most is still the same: the first list of a supplier says other things of the goods than an export. In a later
 * version of a list all prices may be new. `hasHeadings` tells that it has no other headings. `isSetBack` is null where the person has to say
 * whether they have set back in an export what they had changed in it before, or bring an older copy: both say the same.
 */
export type FoundFile = Pick<StoredFile, 'is_export' | 'export_uuid' | 'created_at'> & {
  text: string;
  isEdited: boolean;
  isVersion: boolean;
  hasHeadings: boolean;
  isSetBack?: boolean | null;
};
/** `nth` is higher for the later ones, whichever computer kept them. */
type StoredFile = Pick<
  Tables['product_files'],
  'id' | 'uuid' | 'headings' | 'is_export' | 'export_uuid' | 'created_at'
> & { nth: number };
/**
 * A kept file that has most of the goods, with the number of rows that it had itself, how many cells both have, how many more of these
 * say the same than something else, and how many of those that somebody had changed in it don't.
 */
type Candidate = { file: StoredFile; own: number; told: number; alike: number; undone: number };
/** For a row of the incoming file, the last file in which each of its cells was news, and the product. */
type LastNews = { uuid: string | null; files: Map<string, number> };

/**
 * Finds the kept file from which another one goes on. It may come back without columns and with other headings, so of those that
 * have most of the goods, the one counts that says most of the same and least else, and of the versions of a list the last one. A list
 * of new goods alone goes on from the last list, if possible with its headings.
 */
export function findKeptFile(
  ctx: ServiceContext,
  lines: Uint8Array,
  headings: readonly string[],
  setBack?: boolean | null,
): FoundFile | undefined {
  const now = linesIn(Buffer.from(lines).toString().trimEnd()).map((line): Cells => JSON.parse(line));
  const comparison = comparing(now);
  const files = ctx.db
    .prepare<StoredFile>(
      `SELECT id, uuid, headings, is_export, export_uuid, created_at, ROW_NUMBER() OVER (ORDER BY kept_at, id) AS nth
       FROM product_files ORDER BY nth DESC`,
    )
    .all();
  const candidates = files
    .map((file) => ({ file, ...comparison.compare(linesOfFile(ctx, file.id), file.nth) }))
    .filter(({ met, size }) => met * 2 > Math.min(now.length, size));
  const like = mostLike(candidates, now.length, headings);
  const origin = like && hasHeadingsOf(like.file, headings) && exportOf(like.file);
  const changed = candidates.find(
    ({ file, undone }) => origin && file.export_uuid === origin && file.nth > like.file.nth && undone > 0,
  );
  const isSetBack = changed && setBack;
  const found = isSetBack ? changed : like;
  const lists = files.filter((file) => !file.is_export);
  const said = new Set(headings);
  // The own list may have come without some of its columns.
  const part = lists.find((list) => isPartOf(said, new Set(list.headings.split(',')))) ?? lists[0];
  const file = found?.file ?? part;
  if (!file) return undefined;
  const rows = linesOfFile(ctx, file.id).map((line): KeptRow => JSON.parse(line));
  addLaterNews(ctx, { file, rows }, files, comparison);
  const isEdited = found !== undefined && found.alike * 2 > found.told;
  const isVersion = isEdited || file.headings === headings.join();
  const hasHeadings = hasHeadingsOf(file, headings);
  const known = { isEdited, isVersion, hasHeadings, isSetBack };
  const export_uuid = exportOf(file);
  const text = rows
    .flatMap((row) => withOwnId(ctx, row) ?? [])
    .map(lineOf)
    .join('\n');
  return { ...pick(file, ['is_export', 'created_at']), export_uuid, ...known, text };
}

/** The export as it was written, whose edited versions came back. */
const exportOf = ({ uuid, is_export, export_uuid }: StoredFile) => (is_export ? (export_uuid ?? uuid) : null);

/** Nothing where the product isn't here. */
function withOwnId({ db }: ServiceContext, row: KeptRow): SaidRow | undefined {
  const id = row.uuid && localId(db, { target: 'products', uuid: row.uuid });
  return id ? { id, ...row } : undefined;
}

const hasHeadingsOf = (file: StoredFile, headings: readonly string[]) =>
  new Set(headings).isSubsetOf(new Set(file.headings.split(',')));

const isPartOf = (one: Set<string>, other: Set<string>) => one.isSubsetOf(other) || other.isSubsetOf(one);

/**
 * Of the newest first, the one that says most of the same, unless the file is a later version of a list: after an offer, that says the
 * same as the version before, or an export of those days, but it was the last one that somebody has saved over. Exports lie side by
 * side, and two suppliers whose lists have the same headings hardly share most goods and their costs.
 *
 * An older export with new goods copied into it says the same as the newest one in which somebody has put back older prices. Newer goods
 * count for the newest, since prices are put back after each sale.
 */
function mostLike(
  candidates: readonly Candidate[],
  rows: number,
  headings: readonly string[],
): Candidate | undefined {
  const isList = ({ file }: Candidate) => !file.is_export && file.headings === headings.join();
  const rank = (other: Candidate) => Number(isList(other)) + Number(hasHeadingsOf(other.file, headings));
  const [like] = candidates.toSorted((a, b) => b.alike - a.alike || rank(b) - rank(a));
  if (!like) return undefined;
  // An export that has other headings is no file that somebody has edited, though it knows newer goods than their list did.
  const isOtherExport = like.file.is_export && !hasHeadingsOf(like.file, headings);
  const savedOver = candidates
    .slice(0, isOtherExport ? undefined : candidates.indexOf(like))
    .find((other) => isList(other) && other.own * 2 > rows && other.alike >= like.alike * 0.6);
  return savedOver ?? like;
}

/** Somebody may have left in a file only what they have renamed, where a spreadsheet has cut the codes. */
const meanSame = (then: Cells, now: Cells) => areSame(then, now) || isLeftOf(then.sku, now.sku ?? '');

/** Compares kept files with the rows of another one, the newest first. */
function comparing(now: readonly Cells[]) {
  const byKey = new Map<string, Cells[]>();
  for (const cells of now) for (const key of keysOf(cells)) kept(byKey, key, () => []).push(cells);
  const lastNews = new Map<Cells, LastNews>();
  // Most files say of most goods what the one before did.
  const compared = new Map<string, (readonly [Cells, number, number, boolean, number])[]>();
  const compareLine = (line: string, file: number) => {
    const then: KeptRow = JSON.parse(line);
    const same = new Set(keysOf(then.cells).flatMap((key) => byKey.get(key) ?? []));
    return [...same]
      .filter((cells) => meanSame(then.cells, cells))
      .map((cells) => {
        const told = Object.keys(cells).filter((column) => cells[column] && then.cells[column]);
        const same = told.filter((column) => saysSame(column, then.cells[column], cells[column]!));
        const news = lastNews.get(cells) ?? { uuid: then.uuid, files: new Map() };
        lastNews.set(cells, news);
        for (const column of same)
          if (isNews(then, column) && !news.files.has(column)) news.files.set(column, file);
        // Somebody may have added the pack sizes to both of two exports.
        const count = (columns: string[]) => columns.filter((column) => PRODUCT_COLUMNS.has(column)).length;
        const undone = then.news
          ? told.filter((column) => isNews(then, column) && !same.includes(column))
          : [];
        return [cells, count(same), count(told), !then.is_left, undone.length] as const;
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
      let [own, told, alike, undone] = [0, 0, 0, 0];
      for (const line of lines) {
        for (const [cells, same, all, isOwn, changed] of this.rowsLike(line, file)) {
          if (met.has(cells)) continue;
          met.add(cells);
          if (isOwn) own += 1;
          told += all;
          alike += 2 * same - all;
          undone += changed;
        }
      }
      return { met: met.size, own, told, alike, undone, size: lines.length };
    },
  };
}

/**
 * Adds to the rows of the earlier file what others have brought in since. A cell that says the same as one of these is no news any
 * more, unless what the earlier file says there was news later still.
 */
function addLaterNews(
  ctx: ServiceContext,
  { file: earlier, rows }: { file: StoredFile; rows: KeptRow[] },
  files: readonly StoredFile[],
  { lastNews, rowsLike }: ReturnType<typeof comparing>,
): void {
  const said = new Map<Cells, KeptRow>();
  // Of several goods with one name, some may have a code where the others have a barcode.
  const countShared = (row: KeptRow | undefined, cells: Cells) =>
    KEYS.filter((column) => row?.cells[column] && cells[column]).length;
  for (const row of rows)
    for (const [cells] of rowsLike(lineOf(row), 0))
      if (countShared(row, cells) > countShared(said.get(cells), cells)) said.set(cells, row);
  const open = new Map<Cells, LastNews>();
  for (const [cells, { uuid, files }] of lastNews) {
    const then = said.get(cells)?.cells ?? {};
    // Prices that were exported have the changes from before in them, and "+10%" beside them is another one.
    const others = [...files].filter(
      ([column, since]) =>
        !saysSame(column, then[column], cells[column]!) && (column !== 'change' || since > earlier.nth),
    );
    if (others.length > 0) open.set(cells, { uuid, files: new Map(others) });
  }
  const first = Math.min(...open.values().flatMap(({ files }) => files.values()));
  for (const file of files) {
    if (file.nth <= first) break;
    for (const line of linesOfFile(ctx, file.id))
      for (const [cells] of rowsLike(line, file.nth)) {
        const [news, was] = [open.get(cells)?.files, said.get(cells)?.cells];
        if (!news?.size || !was) continue;
        const then: KeptRow = JSON.parse(line);
        for (const [column, since] of news) {
          const isLater = file.nth > since && isNews(then, column);
          if (isLater && was[column] && saysSame(column, was[column], then.cells[column] ?? ''))
            news.delete(column);
        }
      }
  }
  for (const [cells, { uuid, files }] of open) {
    const news = Object.fromEntries(files.keys().map((column) => [column, cells[column]!]));
    const row = said.get(cells);
    if (row) Object.assign(row.cells, news);
    else if (files.size > 0) rows.push({ uuid, cells: news });
  }
}

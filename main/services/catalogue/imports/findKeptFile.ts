import { PRODUCT_COLUMNS } from '../../../../shared/catalogue/importColumns.ts';
import { kept } from '../../../../shared/i18n/kept.ts';
import type { ServiceContext } from '../../../context.ts';
import type { Tables } from '../../../db/tables.ts';
import { areSame, type Cells, keysOf, linesIn, linesOfFile, saysSame } from './keptFiles.ts';

type StoredFile = Omit<Tables['product_files'], 'content'>;
/** A kept file, with how many cells say the same there. Where two say as much of the same, the headings tell. */
type Candidate = { file: StoredFile; alike: number; hasHeadings: boolean };

const isMoreLike = (one: Candidate, other?: Candidate) =>
  one.alike > (other?.alike ?? 0) || (one.alike === other?.alike && one.hasHeadings && !other.hasHeadings);

/**
 * Finds the kept file from which another one goes on. It may come back without columns and with other headings, so of those that
 * have most of the goods, the one counts that says most of the same. A list of new goods alone goes on from the last list.
 */
export function findKeptFile(
  ctx: ServiceContext,
  text: string,
  headings: readonly string[],
): { id: number; is_export: number; text: string } | undefined {
  const now = linesIn(text).map((line): Cells => JSON.parse(line));
  const compare = comparing(now);
  const files = ctx.db
    .prepare<StoredFile>('SELECT id, headings, is_export FROM product_files ORDER BY id DESC')
    .all();
  let found: Candidate | undefined;
  let part: StoredFile | undefined;
  for (const file of files) {
    const { met, alike, size } = compare(linesOfFile(ctx, file.id));
    const hasHeadings = new Set(headings).isSubsetOf(new Set(file.headings.split(',')));
    const candidate = { file, alike, hasHeadings };
    if (met * 2 > Math.min(now.length, size) && isMoreLike(candidate, found)) found = candidate;
    if (!file.is_export) part ??= file;
  }
  const file = found?.file ?? part;
  return file && { id: file.id, is_export: file.is_export, text: linesOfFile(ctx, file.id).join('\n') };
}

/** Tells how many rows a kept file shares with these, and how many cells say the same there. */
function comparing(now: readonly Cells[]) {
  const byKey = new Map<string, Cells[]>();
  for (const cells of now) for (const key of keysOf(cells)) kept(byKey, key, () => []).push(cells);
  const countAlike = (then: Cells, cells: Cells) =>
    // Somebody may have added the pack sizes to both of two exports.
    Object.keys(cells).filter(
      (column) =>
        cells[column] && PRODUCT_COLUMNS.has(column) && saysSame(column, then[column], cells[column]),
    ).length;
  // Most files say of most goods what the one before did.
  const compared = new Map<string, (readonly [Cells, number])[]>();
  const compareLine = (line: string) => {
    const then: Cells = JSON.parse(line).cells;
    const same = new Set(keysOf(then).flatMap((key) => byKey.get(key) ?? []));
    return [...same]
      .filter((cells) => areSame(then, cells))
      .map((cells) => [cells, countAlike(then, cells)] as const);
  };
  return (lines: readonly string[]) => {
    // Of two rows of the same goods, the first is the newer one.
    const met = new Set<Cells>();
    let alike = 0;
    for (const line of lines) {
      for (const [cells, count] of kept(compared, line, () => compareLine(line))) {
        if (met.has(cells)) continue;
        met.add(cells);
        alike += count;
      }
    }
    return { met: met.size, alike, size: lines.length };
  };
}

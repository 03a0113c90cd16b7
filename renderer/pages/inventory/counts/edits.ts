import type { CountLine } from '../../../../main/services/inventory/counts/records.ts';
import { type Figure, readCounted, readFigures } from './figures.ts';

/** A figure that is typed and still to be saved. Moments are ISO texts, and '' stands for the one at which it was typed. */
export type Edit = {
  /** As it was when the typing began: a later count is hidden behind what was typed. */
  line: CountLine;
  text: string;
  typedAt: number;
  /** When the list on paper was filled in that was being typed, where that is sure. */
  list: string;
  /** When it was counted, if somebody has said so. */
  counted: string | undefined;
  /** The figures that stood there before. */
  earlier: readonly Figure[];
  /** How many pieces the scanned code stands for. */
  pack: number;
  scanned: boolean;
};
/** By the ids of their lines. */
export type Edits = ReadonlyMap<number, Edit>;

/** All figures that were typed over one another, in their order. */
export function figuresOf({
  earlier,
  text,
  pack,
}: Pick<Edit, 'earlier' | 'text' | 'pack'>): readonly Figure[] {
  const quantity = readCounted(text);
  return typeof quantity === 'number' ? [...earlier, { quantity, pack }] : [];
}

export const storedFigures = ({
  counted_quantity,
}: Pick<CountLine, 'counted_quantity'>): readonly Figure[] =>
  counted_quantity === null ? [] : [{ quantity: counted_quantity, pack: 1 }];

/** What the figures of a line most likely come to, where so many were expected. */
export const likeliestTotal = (edit: Edit, expected: number) =>
  readFigures(figuresOf(edit), expected, { mayBePacks: true }).total;

/** Those whose goods another count has had on its list in the last days, and this one not yet. */
const countedLately = (edits: Edits) =>
  [...edits].flatMap(([lineId, { line, text }]) => {
    const [counted, found] = [readCounted(text), line.found_lately];
    return line.counted_quantity !== null || typeof counted !== 'number' || typeof found !== 'number'
      ? []
      : { lineId, counted, found, inStock: line.in_stock };
  });

/**
 * The lines whose figures are likely those of a second place, as they fit what another list lacked better than they fit the stock.
 * All of both lists tell that together: most goods of one that was counted again are as many as before.
 */
export function fromSecondPlace(edits: Edits): ReadonlySet<number> {
  const lines = countedLately(edits);
  const sum = (distance: (line: (typeof lines)[number]) => number) =>
    lines.reduce((total, line) => total + distance(line), 0);
  const asRest = sum(({ counted, found }) => Math.abs(counted + found));
  const asAll = sum(({ counted, found, inStock }) =>
    Math.min(Math.abs(counted - inStock), Math.abs(counted - inStock + found)),
  );
  const isRest = lines.some(({ counted, found }) => found < 0 && counted > 0) && asRest <= asAll;
  return new Set(isRest ? lines.map(({ lineId }) => lineId) : []);
}

/** What there was of the goods of a line while a list was filled in, each with a moment at which it was so. */
const levelsWhileListed = ({ levels_while_listed = '[]' }: CountLine) =>
  (JSON.parse(levels_while_listed) as [number, string][]).map(([level, at]) => ({ level, at }));

/**
 * Whether a figure is of a moment with one level rather than of one with another. It need not be the same: some may be missing, and
 * no scale shows a weight twice. But where it is far from both, that tells nothing.
 */
const fits = (counted: number, level: number, other: number) =>
  Math.abs(counted - level) < Math.abs(counted - other) / 2;

/**
 * When a figure was counted that is on a list with this time. Whoever fills one in walks along the shelves while the till
 * sells: a figure that fits what there was a little later was counted then, and what was sold before is not missing.
 */
export function whenListed({ line, text }: Pick<Edit, 'line' | 'text'>, listedAt: string): string {
  const counted = readCounted(text);
  if (!listedAt || listedAt === line.counted_at || typeof counted !== 'number') return listedAt;
  const expected = expectedAt(line, listedAt);
  const [later] = levelsWhileListed(line)
    .filter(({ level, at }) => at > listedAt && fits(counted, level, expected))
    .sort((a, b) => Math.abs(counted - a.level) - Math.abs(counted - b.level));
  return later?.at ?? listedAt;
}

/** What there should be of the goods of a line, or should have been at an earlier moment at which they may have been counted. */
export function expectedAt(line: CountLine, moment: string): number {
  const {
    in_stock,
    expected_quantity,
    expected_then = expected_quantity,
    expected_on_list = in_stock,
  } = line;
  if (moment === '') return in_stock;
  if (moment === line.counted_at) return expected_then;
  return levelsWhileListed(line).find(({ at }) => at === moment)?.level ?? expected_on_list;
}

/** The same of a figure that is typed at the shelf: what has come or gone since then is no part of it. */
export function expectedWhenTyped({ line, typedAt }: Pick<Edit, 'line' | 'typedAt'>): number {
  const levels: [string, number][] = JSON.parse(line.levels_lately ?? '[]');
  return levels.find(([at]) => Date.parse(at) > typedAt)?.[1] ?? line.in_stock;
}

/**
 * When the stored figure was counted that this one replaces, if it says what there should have been then, and not now: such a
 * figure was only mistyped.
 */
export function whenMistyped({ line, text }: Edit, { in_stock }: CountLine): string {
  const { counted_quantity, counted_at, expected_then } = line;
  const isCorrected = readCounted(text) === expected_then && expected_then !== in_stock;
  return (counted_quantity !== null && isCorrected && counted_at) || '';
}

/** The levels that its goods have had since the moment of a list. */
function levelsSince({ line }: Edit): number[] {
  const levels: number[] = JSON.parse(line.levels_since_list ?? '[]');
  return [line.in_stock, ...levels];
}

const countedOf = ({ line, text }: Edit) => readCounted(text) ?? line.in_stock;

/** Whether there were as many of its goods as a figure says at some time since the moment of a list. */
export const wasRightSince = (edit: Edit) => levelsSince(edit).includes(countedOf(edit));

/**
 * Whether a figure may be older than the typing. `lately` is compared with an earlier moment, and `sinceTyping` with the one at
 * which the typing began. Few shelves hold more than they should, but each list does whose goods were sold since, also the
 * first one of a shop, which nothing on record fits. What lacks about as much as was delivered was counted before that, though
 * some may be missing too.
 */
export function mayBeEarlier(lately: Edit, sinceTyping: Edit): boolean {
  const newer = levelsSince(sinceTyping);
  const earlier = levelsSince(lately).filter((level) => !newer.includes(level));
  const counted = countedOf(lately);
  const [least, most] = [Math.min(...newer), Math.max(...newer)];
  const isBeforeDelivery = counted < least && earlier.some((level) => fits(counted, level, least));
  const isBeforeSale = counted > most && earlier.some((level) => level > most && !fits(counted, most, level));
  return earlier.includes(counted) || isBeforeDelivery || isBeforeSale;
}

/**
 * When the stored figure was counted that this one replaces, if something has come or gone since: then it matters whether that
 * was mistyped, or the goods were counted again.
 */
export function replacedSince({ line }: Edit): string {
  const { counted_quantity, counted_at } = line;
  const matters = counted_quantity !== null && counted_at && expectedAt(line, counted_at) !== line.in_stock;
  return matters ? counted_at : '';
}

import type { CountLine } from '../../../../main/services/inventory/counts/records.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import { type Figure, type FigurePart, readCounted, readFigures } from './figures.ts';

/** A figure that is typed and still to be saved. */
export type Edit = {
  /** As it was when the typing began: a later count is hidden behind what was typed. */
  line: CountLine;
  text: string;
  typedAt: number;
  /** The time of the list on paper that was entered by then, if any. */
  list: string;
  /** Whether somebody had said that they count at the shelves. */
  atShelves: boolean;
  /** Whether it replaces another figure, and somebody may have gone to the shelves since the last one of that list. */
  apart: boolean;
  /** The figures that stood there before. */
  earlier: readonly Figure[];
  /** How many pieces the scanned code stands for. */
  pack: number;
  scanned: boolean;
};
/** By the ids of their lines. */
export type Edits = ReadonlyMap<number, Edit>;

/** When somebody began to fill in the list on paper that is being typed, or '' where they count at the shelves, and how long that takes at most. */
export type PaperList = { at: string; minutes: number };

/** What a typed figure may stand for. */
export type Reading = {
  kind: 'now' | 'listed' | 'mistyped' | 'packs' | 'places' | 'secondPlace' | 'kept' | 'sold';
  /** So many were there at that moment. */
  total: number;
  counted: string;
  /** How many are then too many, or missing below 0. */
  difference: number;
  /** What the stock gains or loses. */
  change: number;
  parts?: readonly FigurePart[];
  /** How many are kept elsewhere, or sold. */
  offTheShelf?: number;
};

export const iso = (at: number) => new Date(at).toISOString();

/** What there was of the goods of a line at some moment since which its moves were read. */
export const levelAt = ({ in_stock, moves = [] }: CountLine, moment: string): number =>
  tidyQuantity(moves.reduce((level, [at, quantity]) => (at > moment ? level - quantity : level), in_stock));

/** All figures that were typed over one another, in their order. */
export function figuresOf({ earlier, text, pack, list, typedAt }: Edit): readonly Figure[] {
  const quantity = readCounted(text);
  return typeof quantity === 'number' ? [...earlier, { quantity, pack, counted: list || iso(typedAt) }] : [];
}

export const storedFigures = ({
  counted_quantity,
  counted_at,
}: Pick<CountLine, 'counted_quantity' | 'counted_at'>): readonly Figure[] =>
  counted_quantity === null ? [] : [{ quantity: counted_quantity, pack: 1, counted: counted_at }];

/** Some may be missing, and no scale shows a weight twice. But where a figure is far from both, that tells nothing. */
const fitsBetter = (difference: number, other: number) => Math.abs(difference) < Math.abs(other) / 2;

const byDistance = (a: Reading, b: Reading) => Math.abs(a.difference) - Math.abs(b.difference);

/**
 * The moments at which a figure of a list may have been counted, likeliest first. Whoever fills one in walks along the shelves
 * while the till sells, so it may fit what there was a little later.
 */
function momentsOnList(
  { line, typedAt }: Edit,
  counted: number,
  { at: begun, minutes }: PaperList,
): string[] {
  // It was counted before it was typed.
  if (Date.parse(begun) > typedAt) return [];
  const distance = (moment: string) => counted - levelAt(line, moment);
  const end = iso(Math.min(Date.parse(begun) + minutes * 60_000, typedAt));
  const moves = (line.moves ?? []).filter(([at]) => at > begun && at < end);
  /** Those that arrived by then may have been there all the time, and were only entered since. */
  const arrived = (moment: string) =>
    moves.reduce((sum, [at, quantity]) => (at <= moment ? sum + Math.max(0, quantity) : sum), 0);
  const later = moves
    // One sale may take goods of several batches, one after the other.
    .map(([at]) => iso(Date.parse(at) + 1000))
    .filter(
      (moment) =>
        fitsBetter(distance(moment), distance(begun)) &&
        Math.abs(distance(moment)) <= Math.abs(distance(begun) - arrived(moment)),
    )
    .sort((a, b) => Math.abs(distance(a)) - Math.abs(distance(b)));
  return [...later.slice(0, 1), begun];
}

/**
 * What the figure of a line may stand for, each with a change of the stock of its own. The first is the plain one: counted when its
 * list was filled in or, without one, when it was typed.
 */
export function readingsOf(edit: Edit, list: PaperList, isSecondPlace = false): Reading[] {
  const { line, typedAt, atShelves, scanned } = edit;
  const typed = readCounted(edit.text);
  if (typeof typed !== 'number') return [];
  const reading = (kind: Reading['kind'], counted: string, expected = levelAt(line, counted)): Reading => {
    const difference = tidyQuantity(typed - expected);
    return { kind, counted, total: typed, difference, change: difference };
  };
  // Whoever scans goods stands in front of them.
  const lists = scanned ? [] : [...new Set([edit.list, list.at])].filter(Boolean);
  const now = reading('now', iso(typedAt));
  const listed = lists
    .flatMap((at) => momentsOnList(edit, typed, { ...list, at }))
    .map((moment) => reading('listed', moment))
    // Whoever has changed the time of a list has corrected it, or gone on with another one.
    .sort(byDistance);
  const readings = atShelves
    ? // So has whoever had said that they count at the shelves.
      [now, ...listed.filter((one) => byDistance(one, now) <= 0)]
    : [...listed, now];
  const first = readings[0]!;
  const { counted_quantity, counted_at, expected_then, found_lately } = line;
  if (!scanned && counted_quantity !== null && counted_at)
    readings.push(reading('mistyped', counted_at, expected_then));

  const expected = levelAt(line, first.counted);
  const sum = (
    kind: Reading['kind'],
    total: number,
    more: Partial<Reading>,
    counted = first.counted,
  ): Reading => {
    const difference = tidyQuantity(total - levelAt(line, counted));
    return { ...first, kind, counted, total, difference, change: difference, ...more };
  };
  const { total, parts } = readFigures(figuresOf(edit), expected, { mayBePacks: true });
  if (total !== typed) {
    const kind = parts.length > 1 ? 'places' : 'packs';
    const all = [sum(kind, total, { parts })];
    // What was sold from the first place before somebody counted the next one is still in its figure.
    const begun = parts[0]!.counted;
    if (begun && begun < first.counted) all.push(sum(kind, total, { parts }, begun));
    readings.push(all.sort(byDistance)[0]!);
  } else if (edit.pack > 1 && !fitsBetter(first.difference, typed)) {
    // The stock says nothing of goods that are counted for the first time.
    const packs = { quantity: typed, pack: edit.pack, size: edit.pack };
    readings.push(sum('packs', tidyQuantity(typed * edit.pack), { parts: [packs] }));
  }
  const missing = expected - total;
  const offTheShelf = tidyQuantity(
    missing > 0 ? Math.min(missing, line.kept) : Math.max(missing, -line.sold),
  );
  if (offTheShelf !== 0)
    readings.push(
      sum(offTheShelf > 0 ? 'kept' : 'sold', tidyQuantity(total + offTheShelf), {
        offTheShelf: Math.abs(offTheShelf),
      }),
    );
  if (isSecondPlace) {
    const elsewhere = tidyQuantity(typed - now.difference);
    readings.push({
      ...{ ...now, kind: 'secondPlace', total: tidyQuantity(elsewhere + typed) },
      ...{ difference: tidyQuantity(typed + (found_lately ?? 0)), change: typed },
      parts: [elsewhere, typed].map((quantity) => ({ quantity, pack: 1, size: 1 })),
    });
  }
  return readings.filter(
    ({ change }, index) => readings.findIndex((other) => other.change === change) === index,
  );
}

/**
 * The lines whose figures may be those of a second place, as they fit what another list lacked at least as well as they fit the stock.
 * All of both lists tell that together: most goods of one that was counted again are as many as before.
 */
function inSecondPlace(edits: Edits): { lineIds: ReadonlySet<number>; isLikely: boolean } {
  const lines = [...edits].flatMap(([lineId, edit]) => {
    const { line, text } = edit;
    const counted = readCounted(text);
    const { counted_quantity, found_lately: found, in_stock: inStock } = line;
    if (counted_quantity !== null || typeof counted !== 'number' || typeof found !== 'number') return [];
    const { total } = readFigures(figuresOf(edit), inStock, { mayBePacks: true });
    return { lineId, counted, total, found, inStock };
  });
  const sum = (distance: (line: (typeof lines)[number]) => number) =>
    lines.reduce((total, line) => total + distance(line), 0);
  const asRest = sum(({ counted, found }) => Math.abs(counted + found));
  const asAll = sum(({ counted, total, found, inStock }) =>
    Math.min(...[counted, total, counted + found].map((quantity) => Math.abs(quantity - inStock))),
  );
  const isRest = lines.some(({ counted, found }) => found < 0 && counted > 0) && asRest <= asAll;
  return { lineIds: new Set(isRest ? lines.map(({ lineId }) => lineId) : []), isLikely: asRest < asAll };
}

/** The till books the lines of one sale one after the other. */
const ONE_SALE_MS = 1000;

/**
 * Whether the figures of a list fit the stock of a later moment much better: whoever types the next one may have left the time of the
 * one before. Some goods are always missing, but these fit together elsewhere.
 */
function areOfLaterList(read: readonly { edit: Edit; reading: Reading }[]): boolean {
  const misfit = (difference: number) => Math.log1p(Math.abs(difference));
  const lines = read.map(({ edit: { line, typedAt }, reading }) => {
    const typed = iso(typedAt);
    const moves = (line.moves ?? []).filter(([at]) => at <= typed && at > reading.counted);
    const found = line.found_lately ?? 0;
    return { ...reading, moves, distance: reading.total - levelAt(line, typed), arrived: 0, found };
  });
  /**
   * Deliveries are often entered when their goods have been on the shelf for a while. And what a count has missed lately may be found
   * again.
   */
  const misfitOf = ({ distance, arrived, found }: (typeof lines)[number]) =>
    Math.min(misfit(distance), misfit(distance + arrived), misfit(distance + found));
  const asRead = lines.reduce(
    (sum, { difference, found }) => sum + Math.min(misfit(difference), misfit(difference + found)),
    0,
  );
  let fit = lines.reduce((sum, line) => sum + misfitOf(line), 0);
  let best = fit;
  const moves = lines
    .flatMap((line) => line.moves.map(([at, quantity]) => ({ line, at: Date.parse(at), quantity })))
    .sort((a, b) => b.at - a.at);
  for (const [index, { line, at, quantity }] of moves.entries()) {
    fit -= misfitOf(line);
    line[quantity > 0 ? 'arrived' : 'distance'] += quantity;
    fit += misfitOf(line);
    const before = moves[index + 1]?.at ?? 0;
    if (at - before > ONE_SALE_MS) best = Math.min(best, fit);
  }
  return best < asRead / 2 && asRead - best > NOT_LISTED;
}

/** So much better do figures fit that are not from a list: one that is two off, or two that are one off. */
const NOT_LISTED = 1;

export type ReadLine = {
  edit: Edit;
  readings: readonly Reading[];
  /** Undefined for a line that was emptied. */
  likeliest: Reading | undefined;
  /** Whether only the person can say which of them is right, and it changes the stock. */
  isDoubtful: boolean;
};

/** The plain one, unless another fits clearly better. On a list, what fits only the shelf of now is missing nonetheless. */
function likeliestOf(readings: readonly Reading[], mayBeNow = false): Reading | undefined {
  const [first, ...others] = readings;
  const better = others.filter(
    ({ kind, difference }) => (mayBeNow || kind !== 'now') && fitsBetter(difference, first!.difference),
  );
  return better.sort(byDistance)[0] ?? first;
}

/** Reads all typed figures together. */
export function readEdits(edits: Edits, list: PaperList): Map<number, ReadLine> {
  const second = inSecondPlace(edits);
  const lines = [...edits].map(([lineId, edit]) => {
    const readings = readingsOf(edit, list, second.lineIds.has(lineId));
    const elsewhere = readings.find(({ kind }) => kind === 'secondPlace');
    const likeliest = (second.isLikely && elsewhere) || likeliestOf(readings);
    return { lineId, edit, readings, likeliest, isDoubtful: elsewhere !== undefined };
  });
  const isAnotherList = areOfLaterList(
    lines.flatMap(({ edit, readings: [first], likeliest }) =>
      first?.kind === 'listed' && likeliest?.total === first.total && likeliest.difference <= 0
        ? { edit, reading: { ...likeliest, counted: first.counted } }
        : [],
    ),
  );
  return new Map(
    lines.map(({ lineId, ...line }) => {
      const { edit, readings, likeliest } = line;
      const [first, ...others] = readings;
      if (!first || first.difference === 0 || line.isDoubtful) return [lineId, line];
      // What a list has too many of was perhaps entered since, which is asked about when the count is applied.
      const isNewer = (now: Reading) =>
        edit.apart || isAnotherList || (first.difference < 0 && fitsBetter(now.difference, first.difference));
      const isDoubtful = others.some((other) => other.kind !== 'now' || isNewer(other));
      return [
        lineId,
        { edit, readings, likeliest: isAnotherList ? likeliestOf(readings, true) : likeliest, isDoubtful },
      ];
    }),
  );
}

/** What there should have been of the goods of a figure, as it is most likely meant. */
export function expectedOf(edit: Edit, list: PaperList): number {
  const typed = readCounted(edit.text);
  const plain = likeliestOf(readingsOf(edit, list).filter(({ total }) => total === typed));
  if (plain) return tidyQuantity(plain.total - plain.difference);
  return list.at ? levelAt(edit.line, list.at) : edit.line.in_stock;
}

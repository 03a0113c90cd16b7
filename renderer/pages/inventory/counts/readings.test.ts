/*
 * Checks how `readEdits` reads typed figures, such as counted now, at the time of a list, in packs
 * or in several places, and when it leaves more than one reading open. Each case is a short
 * description that `edit` turns into a full edit; `read` passes all of them on in one call and
 * turns the results into short texts. The table tests one figure at a time, and the tests after it
 * give several together, as figures can change how others are read. All moments are fixed, so
 * nothing depends on the clock.
 */
import { expect, test } from 'vitest';
import type { CountLine } from '../../../../main/services/inventory/counts/records.ts';
import { type Edit, iso, type PaperList, type Reading, readEdits } from './readings.ts';

/** Figures are typed at 18:00. */
const at = (time: string, day = 2) => iso(Date.parse(`2026-03-0${day}T${time}:00Z`));
/**
 * A move at 18:05 comes after this: with 6 in stock and 2 sold then, there were still 8 when the
 * figure was typed.
 */
const TYPED = at('18:00');

/**
 * What a case says about an edit. `figure` and `stock` become the text and the line's `in_stock`;
 * the other fields of an edit may be given to override the defaults in `edit`.
 */
type Typed = Partial<Omit<Edit, 'line'>> & {
  figure: number;
  /**
   * What there is after all `moves`, so earlier levels follow by undoing them: 8 in stock and -2
   * at 12:00 mean 10 before that.
   */
  stock: number;
  /**
   * Oldest first in the cases; sales are negative and deliveries positive.
   */
  moves?: [at: string, quantity: number][];
  line?: Partial<CountLine>;
};

/**
 * The line is merged apart from the rest, as a case gives only some of its fields. The cast hides
 * from the type check that the fields not set here are undefined.
 */
const edit = ({ figure, stock, moves = [], line, ...more }: Typed): Edit => ({
  ...{
    text: String(figure),
    typedAt: Date.parse(TYPED),
    list: '',
    atShelves: false,
    apart: false,
    earlier: [],
    pack: 1,
    scanned: false,
  },
  ...more,
  line: {
    ...({ counted_quantity: null, counted_at: null, kept: 0, sold: 0, found_lately: null } as CountLine),
    ...{ in_stock: stock, moves },
    ...line,
  },
});

const SOLD = at('12:00');
/**
 * An hour before the sale, so a list of this time should show what was sold at 12:00 as still
 * there.
 */
const LIST = at('11:00');

/** Another figure was saved at 11:30, when there were so many. */
const stored = (counted_quantity: number, expected_then: number) => ({
  ...{ counted_quantity, expected_then, counted_at: at('11:30') },
});

/** As "now -2", the likeliest first; only those that somebody is asked about, or the one that is saved unasked. */
function read(typed: readonly Typed[], list = ''): string[][] {
  const paper: PaperList = { at: list, minutes: 15 };
  // The index serves as the line's id. The tests pick results by position, so they rely on
  // `readEdits` keeping the order of this map.
  const lines = readEdits(new Map(typed.map((one, index) => [index, edit(one)])), paper);
  // A list is named by its time, as one figure may fit two of them, such as "11:00 -1" and "13:00
  // 1".
  const name = ({ kind, counted, difference }: Reading) =>
    `${kind === 'listed' ? counted.slice(11, 16) : kind} ${difference}`;
  // A line that isn't doubtful gives only its likeliest reading, even if it has others. So a case
  // with one text also checks that nobody would be asked.
  return [...lines.values()].map(({ readings, likeliest, isDoubtful }) => [
    name(likeliest!),
    ...(isDoubtful ? readings.filter((one) => one !== likeliest).map(name) : []),
  ]);
}

// Each difference is the figure less what there should have been at that moment. With 20 in stock,
// 28 sold at 15:00 and 2 at 12:00, there were 48 after noon and 50 at 11:50, so 47 gives -1, -3
// and, as counted now, 27. Packs multiply first: 2 packs of 10 fit a stock of 20. Places add up,
// less what was sold from a place after it was counted: 10 at 11:30 and 14 later make 24, and the
// 3 sold at 12:00 bring that to the 21 in stock.
test.each<[string, Typed, string, string[]]>([
  ['fits', { figure: 8, stock: 8, moves: [[SOLD, -2]] }, '', ['now 0']],
  ['lacks some that nothing explains', { figure: 6, stock: 8, moves: [[SOLD, -2]] }, '', ['now -2']],
  [
    'was counted before the till sold some more',
    { figure: 8, stock: 6, moves: [[at('18:05'), -2]] },
    '',
    ['now 0'],
  ],
  [
    'has two too many, though the till has sold two',
    { figure: 10, stock: 8, moves: [[SOLD, -2]] },
    '',
    ['now 2'],
  ],

  ['is right on its list', { figure: 10, stock: 8, moves: [[SOLD, -2]] }, LIST, ['11:00 0']],
  ['lacks one on its list', { figure: 9, stock: 8, moves: [[SOLD, -2]] }, LIST, ['11:00 -1']],
  [
    'lacks as many on its list as were sold since',
    { figure: 8, stock: 8, moves: [[SOLD, -2]] },
    LIST,
    ['now 0', '11:00 -2'],
  ],
  [
    'was counted after a sale while the list was filled in',
    {
      figure: 48,
      stock: 20,
      moves: [
        [SOLD, -2],
        [at('15:00'), -28],
      ],
    },
    at('11:50'),
    ['12:00 0'],
  ],
  [
    'lacks one after such a sale',
    {
      figure: 47,
      stock: 20,
      moves: [
        [SOLD, -2],
        [at('15:00'), -28],
      ],
    },
    at('11:50'),
    ['12:00 -1', '11:50 -3', 'now 27'],
  ],
  [
    'counts a delivery that was entered while the list was filled in, after a sale',
    {
      figure: 34,
      stock: 32,
      moves: [
        [SOLD, -2],
        [at('12:02'), 24],
      ],
    },
    at('11:50'),
    ['11:50 24'],
  ],
  [
    'lacks so many that such a sale tells nothing',
    {
      figure: 30,
      stock: 20,
      moves: [
        [SOLD, -2],
        [at('15:00'), -28],
      ],
    },
    at('11:50'),
    ['11:50 -20'],
  ],
  [
    'stood there, though some were sold before the list',
    { figure: 10, stock: 8, moves: [[at('10:55'), -2]] },
    LIST,
    ['11:00 2'],
  ],
  [
    'counts what was entered only since its list',
    { figure: 4, stock: 4, moves: [[SOLD, 4]] },
    LIST,
    ['11:00 4'],
  ],
  [
    'is the first one of its goods, after a walk to the shelves',
    { figure: 30, stock: -2, moves: [[SOLD, -2]], apart: true },
    LIST,
    ['11:00 30', 'now 32'],
  ],
  ['is scanned beside a list', { figure: 7, stock: 8, moves: [[SOLD, -2]], scanned: true }, LIST, ['now -1']],
  [
    'was typed under the time of another list',
    { figure: 10, stock: 8, moves: [[SOLD, -2]], list: LIST },
    at('13:00'),
    ['11:00 0'],
  ],
  [
    'was counted at the shelves before the time of a list',
    { figure: 8, stock: 7, moves: [[at('18:05'), -1]], atShelves: true },
    at('18:10'),
    ['now 0'],
  ],
  [
    'lacks one at the shelves, beside a list',
    { figure: 7, stock: 8, moves: [[SOLD, -2]], atShelves: true },
    LIST,
    ['now -1'],
  ],
  [
    'is from a list, but was typed as if counted at the shelves',
    { figure: 9, stock: 8, moves: [[SOLD, -2]], atShelves: true },
    LIST,
    ['now 1', '11:00 -1'],
  ],
  [
    'may be from either list',
    { figure: 9, stock: 8, moves: [[SOLD, -2]], list: LIST },
    at('13:00'),
    ['11:00 -1', '13:00 1'],
  ],

  [
    'replaces a mistyped one after a sale',
    { figure: 10, stock: 8, moves: [[SOLD, -2]], line: stored(100, 10) },
    '',
    ['mistyped 0', 'now 2'],
  ],
  [
    'replaces another one after a sale',
    { figure: 7, stock: 8, moves: [[SOLD, -2]], line: stored(70, 10) },
    '',
    ['now -1', 'mistyped -3'],
  ],
  [
    'was counted again after a sale',
    { figure: 8, stock: 8, moves: [[SOLD, -2]], line: stored(10, 10) },
    '',
    ['now 0'],
  ],
  ['replaces one, and nothing has moved', { figure: 7, stock: 8, line: stored(70, 8) }, '', ['now -1']],

  [
    'counts packs or pieces of goods that were never counted',
    { figure: 4, stock: 0, pack: 10, scanned: true },
    '',
    ['now 4', 'packs 40'],
  ],
  ['counts packs', { figure: 2, stock: 20, pack: 10 }, '', ['packs 0', 'now -18']],
  ['counts pieces, though a pack was scanned', { figure: 19, stock: 20, pack: 10 }, '', ['now -1']],
  [
    'is that of a second place',
    { figure: 6, stock: 24, earlier: [{ quantity: 18, pack: 1 }] },
    '',
    ['places 0', 'now -18'],
  ],
  [
    'is an open pack beside full ones',
    { figure: 4, stock: 24, earlier: [{ quantity: 2, pack: 10 }] },
    '',
    ['places 0', 'now -20'],
  ],
  [
    'is that of a second place, counted after some of the first were sold',
    {
      figure: 14,
      stock: 21,
      moves: [[SOLD, -3]],
      earlier: [{ quantity: 10, pack: 1, counted: at('11:30') }],
    },
    '',
    ['places 0', 'now -7'],
  ],
  [
    'is that of the place that sells, counted after another one',
    { figure: 7, stock: 21, moves: [[SOLD, -3]], earlier: [{ quantity: 14, pack: 1, counted: at('11:30') }] },
    '',
    ['places 0', 'now -14'],
  ],
  ['is counted again', { figure: 9, stock: 10, earlier: [{ quantity: 12, pack: 1 }] }, '', ['now -1']],
  ['lacks what is kept for customers', { figure: 2, stock: 5, line: { kept: 2 } }, '', ['kept -1', 'now -3']],
  ['has what is sold already', { figure: 7, stock: 5, line: { sold: 2 } }, '', ['sold 0', 'now 2']],
  [
    'is what the list of another place lacked',
    { figure: 4, stock: 6, line: { found_lately: -4 } },
    '',
    ['secondPlace 0', 'now -2'],
  ],
  [
    'is counted again a day after one was found, and others sold since',
    { figure: 10, stock: 9, moves: [[SOLD, -2]], line: { found_lately: 1 } },
    '',
    ['now 1'],
  ],
  [
    'is counted again a day after some were missed, and others sold since',
    { figure: 22, stock: 16, moves: [[SOLD, -2]], line: { found_lately: -6 } },
    '',
    ['now 6'],
  ],
  [
    'is half of what lies in two places',
    { figure: 6, stock: 6, line: { found_lately: -6 } },
    '',
    ['now 0', 'secondPlace 0'],
  ],
  ['is counted once more after a count', { figure: 6, stock: 6, line: { found_lately: -4 } }, '', ['now 0']],
])('a figure that %s', (_case, typed, list, readings) => {
  // The order is compared too, so the likeliest reading must come first.
  expect(read([typed], list)[0]).toEqual(readings);
});

test('whole packs of goods that were counted lately don’t lie in a second place', () => {
  const honey: Typed = { figure: 11, stock: 11, line: { found_lately: -3 } };
  // As 2 pieces, salt would be 18 away from its stock but only 2 from the nothing that the other
  // list lacked, and together with honey that would speak for a second place (10 against 18). As 2
  // packs of 10 it fits its stock exactly.
  const salt: Typed = { figure: 2, stock: 20, pack: 10, scanned: true, line: { found_lately: 0 } };
  expect(read([honey, salt])).toEqual([['now 0'], ['packs 0', 'now -18']]);
});

/** Ten others with the same figure, of which two each were sold today. */
const others = (figure: number): Typed[] =>
  Array.from({ length: 10 }, () => ({ figure, stock: 8, moves: [[SOLD, -2]] }));
/**
 * Keeps the lines with more than one text, which are those that somebody would be asked about.
 */
const doubtful = (lines: string[][]) => lines.filter(({ length }) => length > 1);

test('figures tell together when they were counted', () => {
  // Whoever types the next list under the time of the one before has many that lack what was sold since.
  expect(read(others(8), LIST)).toEqual(others(8).map(() => ['now 0', '11:00 -2']));
  // Nobody but them knows whether that holds for what has been delivered since, too.
  const box: Typed = {
    figure: 34,
    stock: 32,
    moves: [
      [at('13:00'), 24],
      [at('17:00'), -2],
    ],
  };
  // The box line comes last, hence `at(-1)`. Undoing its moves gives 32 + 2 - 24 = 10 at 11:00, so
  // 34 is 24 too many there, but only 2 too many now.
  expect(read([...others(8), box], LIST).at(-1)).toEqual(['now 2', '11:00 24']);
  // Of these, most lie in a second place.
  const front: Typed[] = [19, 31, 27, 31].map((stock, index) => ({
    ...{ figure: [9, 30, 27, 12][index]!, stock, moves: [[SOLD, [-2, -3, -1, -1][index]!]] },
  }));
  // At 11:00 there were 21, 34, 28 and 32. The third figure, 27, equals its present stock and is
  // still expected to be read at the time of the list. Only the likeliest readings are compared
  // here, not whether they are in doubt.
  expect(read(front, LIST).map(([likeliest]) => likeliest)).toEqual([
    '11:00 -12',
    '11:00 -4',
    '11:00 -1',
    '11:00 -20',
  ]);
  // Alone, this figure is read as "now 0" first. Beside ten lines that are exactly right at 11:00
  // the order turns round, and it is the only one left in doubt.
  const missing: Typed = { figure: 8, stock: 8, moves: [[SOLD, -2]] };
  expect(doubtful(read([...others(10), missing], LIST))).toEqual([['11:00 -2', 'now 0']]);
});

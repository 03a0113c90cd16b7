import { typedPhone } from '../../shared/customers/contact.ts';
import { fold, foldName } from '../../shared/fold.ts';

/** A LIKE pattern that matches the text anywhere. Use it with ESCAPE '\'. */
export function likeAnywhere(text: string): string {
  return `%${text.replace(/[\\%_]/g, '\\$&')}%`;
}

/**
 * What a name must have, in any order: "silva maria" finds María da Silva. A text with figures counts as it stands, or
 * "paint 5" would find each paint with a 5 in its barcode.
 */
export function searchedWords(text: string): string[] {
  return /\d/.test(text) ? [text] : text.trim().split(/\s+/);
}

export type SearchedColumns = {
  /** In which neither case nor accents count: "maria" finds María. */
  names?: readonly string[];
  /** In which only the digits count where a number is looked for, not the blanks, dashes and brackets between them. */
  phones?: readonly string[];
  /** Numbers, codes and notes. Only the case of plain Latin letters doesn't count, which is much quicker. */
  others?: readonly string[];
};

/** The condition, followed by its values, for rows in which one of the columns contains the text. */
export function contains(
  text: string,
  { names = [], phones = [], others = [] }: SearchedColumns,
): [condition: string, ...values: string[]] {
  const like = (column: string) => `${column} LIKE ? ESCAPE '\\'`;
  const words = searchedWords(text);
  const each = (test: string) => words.map(() => test).join(' AND ');
  const phone = typedPhone(text);
  const tests: [sql: string, ...values: string[]][] = [
    ...names.flatMap((column): typeof tests => [
      [each(like(column)), ...words.map((word) => likeAnywhere(foldName(word)))],
      [
        `octet_length(${column}) > length(${column}) AND ${each(`${column} GLOB ?`)}`,
        ...words.map(namePattern),
      ],
    ]),
    ...phones.map((column): (typeof tests)[number] =>
      phone
        ? // The first test is quick, and leaves few numbers to the second.
          [`${like(column)} AND ${like(digitsOf(column))}`, `%${[...phone].join('%')}%`, likeAnywhere(phone)]
        : [like(column), likeAnywhere(text)],
    ),
    ...others.map((column): (typeof tests)[number] => [like(column), likeAnywhere(text)]),
  ];
  return [`(${tests.map(([sql]) => sql).join(' OR ')})`, ...tests.flatMap(([, ...values]) => values)];
}

function digitsOf(column: string): string {
  return [...' -()./'].reduce((sql, sign) => `replace(${sql}, '${sign}', '')`, column);
}

/**
 * A GLOB pattern in which each letter stands for all that fold to it, for the names with other than plain letters. It
 * takes five times as long as LIKE, and a function that folds every name forty times.
 */
function namePattern(text: string): string {
  return `*${[...foldName(text)].map((sign) => lettersLike.get(sign) ?? (/[*?[]/.test(sign) ? `[${sign}]` : sign)).join('')}*`;
}

/** The Latin letters, among them those of Yoruba and Vietnamese, and the Greek and Cyrillic ones. */
const LETTERS: readonly (readonly [first: number, last: number])[] = [
  [0x41, 0x5a],
  [0x61, 0x7a],
  [0xc0, 0x24f],
  [0x370, 0x52f],
  [0x1e00, 0x1eff],
];

const lettersLike = letterSets();

function letterSets(): ReadonlyMap<string, string> {
  const sets = new Map<string, number[]>();
  for (const [first, last] of LETTERS) {
    for (let code = first; code <= last; code += 1) {
      const plain = fold(String.fromCharCode(code));
      if (/^\p{L}$/u.test(plain)) sets.set(plain, [...(sets.get(plain) ?? []), code]);
    }
  }
  return new Map([...sets].map(([plain, codes]) => [plain, `[${inRanges(codes)}]`])).set("'", "['‘’ʼ]");
}

/** "ÀÁÂÃ" as "À-Ã": SQLite reads the whole set for each letter that it compares. */
function inRanges(codes: readonly number[]): string {
  let text = '';
  for (let from = 0, to = 0; from < codes.length; from = to + 1) {
    to = from;
    while (codes[to + 1] === codes[to]! + 1) to += 1;
    const [first, last] = [codes[from]!, codes[to]!].map((code) => String.fromCharCode(code));
    text += from === to ? first : `${first}${to > from + 1 ? '-' : ''}${last}`;
  }
  return text;
}

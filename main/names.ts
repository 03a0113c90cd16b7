/** Finding people's names in free text. */

/** Scripts that put no space between words have no word boundary to ask for. */
const WORD_LETTER = String.raw`[[\p{L}\p{N}\p{M}]--[\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}\p{sc=Thai}]]`;

/** Matches any of the names as a whole word, whatever its case and spacing. A longer name wins over one inside it. */
export function namePattern(names: readonly string[]): RegExp {
  const alternatives = names
    .toSorted((a, b) => b.length - a.length)
    .map((name) => name.split(/\s+/).map(RegExp.escape).join(String.raw`\s+`));
  return new RegExp(`(?<!${WORD_LETTER})(?:${alternatives.join('|')})(?!${WORD_LETTER})`, 'giv');
}

/** The same text for every spelling that `namePattern` takes for one name. */
export function foldName(text: string): string {
  return text.toLowerCase().toUpperCase().replace(/\s+/g, ' ');
}

const WORD_STARTS = new RegExp(`(?<!${WORD_LETTER})(?=(\\S..))`, 'gsv');

/**
 * The first three letters wherever a name may begin in the text, in every spelling that NOCASE tells apart: a few names
 * begin like one of them, and only those can be in the text.
 */
export function nameBeginnings(text: string): string[] {
  const spellings = (letter: string) =>
    letter < '\u0080' ? [letter] : [...new Set([letter, letter.toLowerCase(), letter.toUpperCase()])];
  const starts = new Set([...text.replace(/\s+/g, ' ').matchAll(WORD_STARTS)].map(([, letters]) => letters!));
  return [...starts].flatMap((letters) =>
    [...letters].reduce(
      (begun, letter) => begun.flatMap((start) => spellings(letter).map((next) => start + next)),
      [''],
    ),
  );
}

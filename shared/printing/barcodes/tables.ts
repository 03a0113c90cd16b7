/** The element tables of the published standards. Patterns begin with a bar; "n" is narrow and "w" wide. */

const list = (text: string): readonly string[] => text.trim().split(/\s+/);

function byCharacter(characters: string, patterns: string): Readonly<Record<string, string>> {
  return Object.fromEntries(list(patterns).map((pattern, i) => [characters[i], pattern]));
}

/** ISO/IEC 15417: the element widths of each symbol value. */
export const CODE128_PATTERNS = list(`
  212222 222122 222221 121223 121322 131222 122213 122312 132212 221213
  221312 231212 112232 122132 122231 113222 123122 123221 223211 221132
  221231 213212 223112 312131 311222 321122 321221 312212 322112 322211
  212123 212321 232121 111323 131123 131321 112313 132113 132311 211313
  231113 231311 112133 112331 132131 113123 113321 133121 313121 211331
  231131 213113 213311 213131 311123 311321 331121 312113 312311 332111
  314111 221411 431111 111224 111422 121124 121421 141122 141221 112214
  112412 122114 122411 142112 142211 241211 221114 413111 241112 134111
  111242 121142 121241 114212 124112 124211 411212 421112 421211 212141
  214121 412121 111143 111341 131141 114113 114311 411113 411311 113141
  114131 311141 411131 211412 211214 211232 2331112`);

export const CODE128 = {
  START_A: 103,
  START_B: 104,
  START_C: 105,
  CODE_A: 101,
  CODE_B: 100,
  CODE_C: 99,
  STOP: 106,
} as const;

/** ISO/IEC 15420: the widths of each digit in the L set, which begins with a space. */
export const EAN_WIDTHS = list('3211 2221 2122 1411 1132 1231 1114 1312 1213 3112');

/** The sets of the left half, by the leading digit. */
export const EAN13_PARITY = list('LLLLLL LLGLGG LLGGLG LLGGGL LGLLGG LGGLLG LGGGLL LGLGLG LGLGGL LGGLGL');

/** Number system 0, by the check digit: O is the L set and E the G set. */
export const UPCE_PARITY = list('EEEOOO EEOEOO EEOOEO EEOOOE EOEEOO EOOEEO EOOOEE EOEOEO EOEOOE EOOEOE');

export const GUARD_NORMAL = '101';
export const GUARD_CENTRE = '01010';
export const GUARD_UPCE_END = '010101';

/** ISO/IEC 16388. "*" starts and stops a symbol. */
export const CODE39 = byCharacter(
  '0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ-. $/+%*',
  `nnnwwnwnn wnnwnnnnw nnwwnnnnw wnwwnnnnn nnnwwnnnw wnnwwnnnn nnwwwnnnn nnnwnnwnw wnnwnnwnn nnwwnnwnn
   wnnnnwnnw nnwnnwnnw wnwnnwnnn nnnnwwnnw wnnnwwnnn nnwnwwnnn nnnnnwwnw wnnnnwwnn nnwnnwwnn nnnnwwwnn
   wnnnnnnww nnwnnnnww wnwnnnnwn nnnnwnnww wnnnwnnwn nnwnwnnwn nnnnnnwww wnnnnnwwn nnwnnnwwn nnnnwnwwn
   wwnnnnnnw nwwnnnnnw wwwnnnnnn nwnnwnnnw wwnnwnnnn nwwnwnnnn nwnnnnwnw wwnnnnwnn nwwnnnwnn nwnwnwnnn
   nwnwnnnwn nwnnnwnwn nnnwnwnwn nwnnwnwnn`,
);

/** ISO/IEC 16390, by digit. */
export const ITF = list('nnwwn wnnnw nwnnw wwnnn nnwnw wnwnn nwwnn nnnww wnnwn nwnwn');

/** EN 798. A to D start and stop a symbol. */
export const CODABAR = byCharacter(
  '0123456789-$:/.+ABCD',
  `nnnnnww nnnnwwn nnnwnnw wwnnnnn nnwnnwn wnnnnwn nwnnnnw nwnnwnn nwwnnnn wnnwnnn
   nnnwwnn nnwwnnn wnnnwnw wnwnnnw wnwnwnn nnwnwnw nnwwnwn nwnwnnw nnnwnww nnnwwwn`,
);

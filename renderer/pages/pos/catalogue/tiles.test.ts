/*
 * Checks the column arithmetic of the tiles at chosen widths, and the contrast of text on every
 * swatch's tint.
 */
import { expect, test } from 'vitest';
import { CATEGORY_SWATCHES } from '../../../kit/swatches.ts';
import { contrast } from '../../../theme/colours.ts';
import { categoryTileTint, defaultInks } from './colours.ts';
import { tileColumns, tileIsNarrow } from './tiles.ts';

// For 794 px, 806 / 130 allows six columns but the target is five, each (794 - 48) / 5 = 149.2 px
// wide, just under the 150 that counts as narrow.
test.each([
  [794, 'medium', 5, true],
  [894, 'medium', 5, false],
  [494, 'medium', 3, false],
  [1594, 'medium', 6, false],
  [294, 'small', 2, true],
  [294, 'large', 1, false],
  [0, 'medium', 1, true],
] as const)('%i px of %s tiles make %i columns', (width, size, columns, narrow) => {
  expect([tileColumns(width, size), tileIsNarrow(width, columns)]).toEqual([columns, narrow]);
});

test.each(['light', 'dark'] as const)(
  'every text stays readable on a tinted tile in the %s theme',
  (theme) => {
    const inks = defaultInks(theme);
    for (const { colour } of CATEGORY_SWATCHES) {
      const { background } = categoryTileTint(colour, inks)!;
      const weakest = Math.min(
        ...[inks.ink, inks.ink3, inks.warn, inks.bad].map((ink) => contrast(ink, background)),
      );
      expect(weakest, colour).toBeGreaterThanOrEqual(4.5);
    }
    // A three-digit colour gets no tint, so callers must handle null.
    expect(categoryTileTint('#abc', inks)).toBeNull();
  },
);

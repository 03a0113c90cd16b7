/*
 * Checks the designer's pure functions on plain settings, without rendering: the switches of
 * parts, the change of paper, and the limits of the movable lines. Each case starts from the
 * default settings.
 */
import { expect, it } from 'vitest';

import { withPaper } from '../../../../shared/printing/receiptLayoutRules.ts';
import { DEFAULT_RECEIPT_SETTINGS as USUAL } from '../../../../shared/settings/receipt.ts';
import { setShown, withLayout } from './layoutEdits.ts';
import { handlesOf, moveHandle } from './paperHandles.ts';

const edges = (mm: number) => ({ top: mm, right: mm, bottom: mm, left: mm });

it('keeps a part’s older switch in step with the layout', () => {
  const shown = setShown({ ...USUAL, show_cashier: false, show_logo: false }, 'cashier', true);
  // The logo was off only by its older switch, yet the first stored layout lists it as hidden too.
  expect(shown).toMatchObject({ show_cashier: true, show_logo: false, layout: { hidden: ['logo'] } });
  expect(setShown(shown, 'tax_id', false)).toMatchObject({
    show_tax_id: false,
    layout: { hidden: ['logo', 'tax_id'] },
  });
});

it('lets an untuned layout follow the paper, and keeps a tuned one within its limits', () => {
  expect(withPaper(USUAL, 58)).toMatchObject({ characters_per_line: 32, layout: undefined });
  const sheet = withPaper(withLayout(USUAL, { dpi: 300 }), 'a4');
  expect(sheet).toMatchObject({
    characters_per_line: 48,
    layout: { font: 'sans', dpi: 300, margins: edges(14) },
  });
  expect(withPaper(withLayout(sheet, { margins: edges(20) }), 58).layout).toMatchObject({
    font: 'sans',
    margins: edges(10),
  });
});

it('stops the lines on the paper where 30 mm are left, at values that can be saved', () => {
  const narrow = withLayout(withPaper(USUAL, 58), { margins: edges(9) });
  // A printable width of 48 less 30 leaves 18 for both sides, so 9 on one allows 9 on the other.
  // The width itself can't go below 9 + 9 + 30 = 48.
  expect(handlesOf(narrow).map(({ min, max }) => [min, max])).toEqual([
    [0, 9],
    [0, 9],
    [0, 10],
    [0, 10],
    [48, 58],
  ]);
  // 25 is cut to 9, the present value, so the very same object must return.
  expect(moveHandle(narrow, 'left', 25)).toBe(narrow);
  // Room is 40.3 - 30 - 3.1 = 7.2. Limiting comes after rounding, so the end may lie off the
  // half-millimetre grid.
  const odd = withLayout(narrow, { printable_mm: 40.3, margins: { ...edges(0), right: 3.1 } });
  expect([3.3333, Infinity].map((mm) => moveHandle(odd, 'left', mm).layout?.margins?.left)).toEqual([
    3.5, 7.2,
  ]);
});

/*
 * Checks that the markers written into a page's style sheet can be read back, and that a roll
 * document lands where the printer prints. Cases build a bare page with `pageOn` or a bare page
 * rule, then compare paper, margin and zoom with figures worked out by hand.
 */
import { expect, it } from 'vitest';
import { pageCss, pageRule } from './pageCss.ts';
import { paperForPrinter, paperOfHtml, paperSpec, placedPaperOfHtml, printableOfHtml } from './paper.ts';
import { alignmentRulerHtml, placeOnRoll } from './rollPlacement.ts';

const pageOn = (paper: number | string) =>
  `<head><style>${pageCss(paperSpec(paper))}</style></head><body></body>`;

it('reads a printer’s paper from its width and kind', () => {
  // The widths sit on both sides of each limit. 219 is A4 again because US Letter covers only 214
  // to 218.
  const widths = [0, 60, 61, '80', 139, 140, 199, 200, 213, 214, 218, 219];
  expect(widths.map((paper_width) => paperForPrinter({ paper_width }))).toEqual([
    null,
    58,
    80,
    80,
    80,
    'a5',
    'a5',
    'a4',
    'a4',
    'letter',
    'letter',
    'a4',
  ]);
  // The kind `a4` overrules a roll's width, but not the US Letter range, which is tested first.
  expect([80, 216].map((paper_width) => paperForPrinter({ kind: 'a4', paper_width }))).toEqual([
    'a4',
    'letter',
  ]);
});

// Asking for 72 on an 80 mm roll writes no `printable` marker, as that is its usual width. A sheet
// ignores the asked width.
it.each([
  [80, 72, 72, '72mm 297mm'],
  [80, 70, 70, '70mm 297mm'],
  [58, null, 48, '48mm 297mm'],
  ['a4', 70, null, 'A4'],
])('writes markers that the print path reads back: %s at %s mm', (paper, asked, printable, size) => {
  const rule = pageRule(paperSpec(paper), undefined, asked);
  expect([paperOfHtml(rule)?.size, printableOfHtml(rule)]).toEqual([paper, printable]);
  expect(rule).toContain(`size:${size};`);
});

// First row: zoom is 76 / 72 = 1.0556, and the margin is 3 / 1.0556 = 2.84. In the fourth, 15
// shrinks to 80 - 72 = 8; in the fifth, a width of 20 is raised to 30.
it.each([
  [80, 3, 76, '2.84mm', '1.0556'],
  [58, null, 50, '3.84mm', '1.0417'],
  [80, 0, null, '0mm', '1.0000'],
  [80, 15, 72, '8mm', '1.0000'],
  [80, 0, 20, '0mm', '0.4167'],
  [80, 5, 90, '0mm', '1.1111'],
])('places a %i mm roll at %s mm, %s mm wide, once', (paper, print_left_mm, print_width_mm, margin, zoom) => {
  const placed = placeOnRoll(pageOn(paper), { print_left_mm, print_width_mm });
  expect(placed).toContain(`margin:0 0 0 ${margin} !important;zoom:${zoom}}</style></head>`);
  expect(placedPaperOfHtml(placed)).toBe(paper);
  expect(placeOnRoll(placed, { print_left_mm, print_width_mm })).toBe(placed);
});

it('fits a document for a wide roll on a printer with a narrow one', () => {
  // The narrow roll prints 48 of its 58 mm, so zoom is 48 / 72 and the centred 5 mm becomes 7.5
  // before zooming.
  const placed = placeOnRoll(pageOn(80), { paper_width: 58 });
  expect(placed).toContain('margin:0 0 0 7.5mm !important;zoom:0.6667}');
  expect(placedPaperOfHtml(placed)).toBe(58);
  expect(placeOnRoll(pageOn(58), { paper_width: 80 })).toBe(pageOn(58));
});

it('leaves sheets, unmarked pages and the ruler where they are', () => {
  const ruler = alignmentRulerHtml(58, 'Bar <1>');
  for (const page of [pageOn('a5'), '<p>Hi</p>', ruler])
    expect(placeOnRoll(page, { print_left_mm: 3 })).toBe(page);
  expect(placeOnRoll(pageOn(80), {})).toBe(pageOn(80));
  // Ticks run from 0 to 58 inclusive, and the ruler is printed twice.
  expect(ruler.match(/class="tick"/g)).toHaveLength(2 * 59);
  expect(ruler).toContain('Bar &lt;1&gt;');
});

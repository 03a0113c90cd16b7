/*
 * Checks label layout with numbers that can be worked out by hand: where labels lie on the paper,
 * which warnings a layout brings, and how lines shrink, get boxes and fill them. Most cases lay a
 * small patch over `FILLED_IN`, a 40 × 30 roll label without placement, so each case shows just
 * what matters to it.
 */
import { expect, test } from 'vitest';

import { defaultBoxes, fitStack, fitTextToBox, scaleBoxes } from './fitting.ts';
import { labelGeometry } from './geometry.ts';
import { LABEL_STOCKS } from './stocks.ts';
import { DEFAULT_LABEL_TEMPLATE, FILLED_IN, type LabelTemplate, PLAIN_SHEET_LAYOUT } from './template.ts';
import { labelLayoutWarnings } from './warnings.ts';

type Patch = Partial<LabelTemplate>;
const sheet: Patch = { ...PLAIN_SHEET_LAYOUT, page: 'a4', width: 50 };
/**
 * Without either margin the gap of 3 goes both ways and gapY is ignored: (285 + 3) / 33 gives 8
 * rows. Once marginTop is set, gapY 9 counts: (285 + 9) / 39 gives 7.
 */
const older: Patch = { page: 'a4', columns: 0, gap: 3, gapY: 9 };
const warningsOf = (patch: Patch) => labelLayoutWarnings({ ...FILLED_IN, ...patch }).map(({ code }) => code);

test.each<[string, Patch, object]>([
  ['a plain sheet', sheet, { columns: 3, rows: 8, perPage: 24, paper: 'A4', dpi: 600 }],
  ['an exact fit', { ...sheet, marginTop: 0, gapY: 0, height: 19.8 }, { rows: 15 }],
  ['a label wider than the paper', { ...sheet, width: 250 }, { columns: 1 }],
  [
    'a roll of three',
    { width: 32, columns: 3, gap: 2, marginSide: 1.5 },
    { pageWidth: 103, perPage: 3, dpi: 203 },
  ],
  ['a template without margins', older, { gapY: 3, rows: 8, marginTop: 6, marginSide: 6 }],
  ['the same with a margin', { ...older, marginTop: 6 }, { gapY: 9, rows: 7 }],
])('places the labels of %s', (_, patch, geometry) => {
  expect(labelGeometry({ ...FILLED_IN, ...patch })).toMatchObject(geometry);
});

test('every sheet that can be bought fits its paper', () => {
  // A stock calls the gap between columns gapX, a template calls it gap, hence the renaming.
  for (const { gapX, ...stock } of LABEL_STOCKS.filter(({ kind }) => kind === 'sheet')) {
    expect(warningsOf({ ...stock, page: 'a4', gap: gapX })).toEqual(stock.edgeToEdge ? ['edge_to_edge'] : []);
  }
});

const tightBarcode = { ...FILLED_IN.barcode, quietZone: 5 };

test.each<[Patch, string[]]>([
  [{ ...sheet, columns: 4, rows: 10 }, ['sheet_too_wide', 'sheet_too_tall']],
  [{ width: 25, padding: 1 }, ['padding_small', 'small_label_dpi']],
  [{ width: 25, dpi: 300 }, []],
  [{ barcode: tightBarcode }, ['quiet_zone_raised']],
  [{ barcode: tightBarcode, blocks: [] }, []],
])('warns of %o', (patch, codes) => expect(warningsOf(patch)).toEqual(codes));

test('lines shrink together until they fit, but not below a readable size', () => {
  const shown = FILLED_IN.blocks.filter((block) => block.show);
  // Matched by position to the shown blocks: name, price, barcode, code. The bars are measured
  // without a text.
  const texts = ['Product name', '00,000.00', null, '5901234123457'];
  const fit = (patch: Patch) => fitStack({ ...FILLED_IN, ...patch }, shown, texts);
  expect(fit({})).toMatchObject({ scale: 1, overflow: false, lines: [1, 1, 0, 1] });
  // At 0.58 the code line would be 3.77 pt, but is held at 4.
  expect(fit({ width: 25, height: 15 })).toMatchObject({ scale: 0.58, overflow: false });
  // Even at 0.2, three lines of 4 pt and bars of 3 mm need about 7.7 mm, and there are 7.
  expect(fit({ height: 10 })).toMatchObject({ scale: 0.2, overflow: true });
});

test('boxes start where the stacked layout has the lines, and follow a change of size', () => {
  const blocks = defaultBoxes(DEFAULT_LABEL_TEMPLATE);
  // The hidden first block starts at the padding, like the first shown one. The four shown lines
  // share the spare 6.3 mm as three gaps of 2.1.
  expect(blocks.map(({ box }) => box.y)).toEqual([1.5, 1.5, 6.6, 13.8, 25.9]);
  expect(blocks.map(({ box }) => box.h)).toEqual([2.4, 3, 5.1, 10, 2.6]);
  const scaled = scaleBoxes(blocks, FILLED_IN, { width: 50, height: 25 });
  expect(scaled[3]!.box).toEqual({ x: 1.9, y: 11.5, w: 46.3, h: 8.3 });
});

test.each([
  [12, { size: 7.75, lines: 1, overflow: false }],
  [29, { size: 5, lines: 2, overflow: false }],
  [60, { size: 4, lines: 2, overflow: true }],
])('fits %i characters into a box', (length, fit) => {
  // 29 characters need two lines, and two lines fit into 4 mm only from 5 pt down.
  expect(fitTextToBox('x'.repeat(length), 10, 700, { x: 0, y: 0, w: 20, h: 4 })).toEqual(fit);
});

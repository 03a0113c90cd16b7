/*
 * Tests the label designer's pure functions: dragging boxes, editing templates and keeping the
 * list of lines. Most cases start from the default template and derive others from it with the
 * same functions that are being tested. One test also runs the results through the schema of the
 * main process, so the two sides can't drift apart unnoticed.
 */
import { expect, test } from 'vitest';

import { labelSchemas } from '../../../main/ipc/schemas/labels.ts';
import type { PrintTarget } from '../../../main/services/printing/records.ts';
import { LABEL_STOCKS } from '../../../shared/labels/stocks.ts';
import {
  FILLED_IN,
  type LabelTemplate,
  DEFAULT_LABEL_TEMPLATE as standard,
} from '../../../shared/labels/template.ts';
import { dragBox, stepBox } from './boxes.ts';
import { addLine, handedOverIds, lineOf, splitIntoVariants } from './labelLines.ts';
import {
  addBlock,
  applyLabelStock,
  arrangeFreely,
  onPrinter,
  withBlock,
  withOwnSize,
  withPaper,
} from './templateEdits.ts';

/**
 * On the standard label of 40 by 30 mm, this leaves 36 mm to the right of x and 25 mm below y.
 */
const box = { x: 4, y: 5, w: 10, h: 4 };

// The first case lands on the grid: 4.3 becomes 4.5 and 5.2 becomes 5. In the last one only 1 mm
// is left beside x 39, less than the smallest width, so the box becomes 2 wide and moves back to
// 38.
test.each([
  [box, 'move', 0.3, 0.2, { x: 4.5, y: 5 }],
  [box, 'move', 99, -99, { x: 30, y: 0 }],
  [box, 'resize', 99, 99, { w: 36, h: 25 }],
  [box, 'resize', -99, -99, { w: 2, h: 1 }],
  [{ ...box, x: 39 }, 'resize', 5, 0, { x: 38, w: 2 }],
] as const)('a dragged box snaps and stays on the label: %o %s %d %d', (start, mode, dx, dy, changed) => {
  expect(dragBox(start, mode, dx, dy, standard)).toEqual({ ...start, ...changed });
});

test('an arrow key does not snap', () => {
  // Snapping would have given 2 instead of 1.87.
  expect(stepBox({ ...box, x: 1.37 }, 'move', 0.5, 0, standard).x).toBe(1.87);
});

test('a change between roll and sheet resets the layout; one between sheets keeps it', () => {
  expect(withPaper(standard, 'a4')).toMatchObject({ columns: 0, marginTop: 6, gap: 2, stock: undefined });
  const sheet = applyLabelStock(FILLED_IN, LABEL_STOCKS[0]!);
  expect(sheet).toMatchObject({ page: 'a4', stock: 'a4_65', gap: 2.5, gapY: 0, dpi: 600 });
  // Other paper no longer matches the named stock, so that name goes while the measures stay.
  expect(withPaper(sheet, 'letter')).toEqual({ ...sheet, page: 'letter', stock: undefined });
  expect(withPaper(sheet, 'roll')).toMatchObject({ columns: 1, marginSide: 0, gapY: 2 });
});

test('on a roll, the bars fit the dots of the network printer that the labels go to', () => {
  const printer = (dpi: number | null, available = true) => ({ dpi, available }) as PrintTarget;
  const dpiOn = (template: LabelTemplate, ...targets: PrintTarget[]) =>
    onPrinter(template, { targets, problems: [] }).dpi;
  // The unavailable printer is passed over although it comes first.
  expect(dpiOn(standard, printer(203, false), printer(300))).toBe(300);
  // A printer of unknown resolution leaves the template's own value, and so does any printer when
  // the template is for a sheet.
  expect(dpiOn(standard, printer(null))).toBe(203);
  expect(dpiOn(withPaper(standard, 'a4'), printer(300))).toBe(203);
});

test('moved boxes outlast switching the free layout off and on, and a new line gets one', () => {
  const moved = withBlock(arrangeFreely(standard, true), 1, { box });
  expect(arrangeFreely(arrangeFreely(moved, false), true)).toEqual(moved);
  expect(addBlock(moved, 'sku').blocks.at(-1)?.box).toEqual({ x: 1.5, y: 13.4, w: 37, h: 3.2 });
});

test('no change of size or margin leaves a box that the main process refuses', () => {
  // Boxes laid out for 300 mm lie far outside a label of 10 mm, so they have to be refitted when
  // the size changes.
  const large = withBlock(arrangeFreely({ ...standard, width: 300, height: 300 }, true), 1, { box });
  for (const template of [
    withOwnSize(large, { width: 10, height: 10 }),
    arrangeFreely({ ...standard, padding: 30 }, true),
  ]) {
    expect(labelSchemas['labels.render']().safeParse({ items: [], template }).error).toBeUndefined();
  }
});

test('each size replaces the line in its place and joins a size that is already listed', () => {
  const [shirt, hat] = [
    { id: 1, name: 'Shirt' },
    { id: 2, name: 'Hat' },
  ];
  const [large, small] = [
    { id: 7, name: 'L' },
    { id: 8, name: 'S' },
  ];
  // The hat is already at the limit of 500, so adding it once more changes nothing.
  const lines = [lineOf(shirt, null, 4), lineOf(hat, null, 500), lineOf(shirt, small)];
  expect(addLine(lines, lineOf(hat))).toEqual(lines);
  expect(splitIntoVariants(lines, '2', [])).toEqual(lines);
  // Both sizes take over the shirt's 4 copies. Small was already listed with 1, so it ends up with
  // 5 in the shirt's place and its old line goes.
  const split = splitIntoVariants(lines, '1', [large, small]);
  expect(split.map(({ name, copies }) => `${copies} ${name}`)).toEqual([
    '4 Shirt · L',
    '5 Shirt · S',
    '500 Hat',
  ]);
});

test('a link hands over each product once, and 500 at most', () => {
  // The second 3 is a duplicate; x, 0 and 1.5 are not positive whole numbers.
  expect(handedOverIds('3,3,x,0,5,1.5')).toEqual([3, 5]);
  expect(handedOverIds(Array.from({ length: 600 }, (_, index) => index + 1).join())).toHaveLength(500);
});

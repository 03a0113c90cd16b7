/*
 * Checks the finished markup and the warnings of a label sheet without a shop or database. Each
 * test changes a few settings of `FILLED_IN` and a few fields of one sample item through `layout`,
 * then reads the resulting HTML as text. The parsers for paper and label size are the shared ones,
 * so the markers in the CSS are tested along with the boxes.
 */
import { expect, test } from 'vitest';

import {
  FILLED_IN,
  HANG_TAG_TEMPLATE,
  type LabelTemplate,
  PLAIN_SHEET_LAYOUT,
} from '../../../../shared/labels/template.ts';
import { labelPageOfHtml, paperOfHtml } from '../../../../shared/printing/paper.ts';
import type { LabelItem } from './records.ts';
import { layoutLabelSheet, type SheetOptions } from './sheet.ts';

type Patch = Partial<LabelTemplate>;
/**
 * The price is in minor units and prints as ₦1,234.50.
 */
const rice: LabelItem = { name: 'Rice', sku: 'RICE', barcode: '5901234123457', selling_price: 123_450 };
const a4: Patch = { ...PLAIN_SHEET_LAYOUT, page: 'a4', width: 50 };

/**
 * The default list holds one empty patch, which gives a single plain rice label; an empty list
 * gives none.
 */
function layout(patch: Patch, items: Partial<LabelItem>[] = [{}], options?: SheetOptions) {
  const filled = items.map((item) => ({ ...rice, ...item }));
  return layoutLabelSheet(filled, { ...FILLED_IN, ...patch }, { symbol: '₦', decimals: 2 }, {}, options);
}

const bars = (patch: object): Patch => ({ barcode: { ...FILLED_IN.barcode, ...patch } });
/**
 * Gives the left and top of each label in millimetres, in the order of the markup, running on
 * across pages.
 */
const positions = (html: string) =>
  [...html.matchAll(/class="lbl[^"]*" style="left:(.+?)mm;top:(.+?)mm/g)].map(([, x, y]) => `${x},${y}`);

test.each<[string, Patch, string, object]>([
  [
    'narrowed at 203 dpi',
    {},
    '5901234123457',
    { barcode_reduced: { from: 0.33, to: 0.25 }, barcode_undersized: { percent: 76, symbology: 'ean13' } },
  ],
  ['left alone at 300 dpi', { dpi: 300 }, '5901234123457', {}],
  [
    'no EAN-13 where that would add a digit',
    bars({ symbology: 'ean13' }),
    '590123412345',
    { barcode_reduced: { from: 0.33, to: 0.25 } },
  ],
  ['too wide', {}, 'ABCDEFGHIJ', { barcode_too_wide: { code: 'ABCDEFGHIJ', needed: 41.29, width: 40 } }],
  ['too fine', bars({ module: 0.15 }), 'ABC', { module_unreadable: { module: 0.125 } }],
  [
    'too large',
    { ...bars({ module: 0.8 }), width: 100 },
    '5901234123457',
    { barcode_oversized: { percent: 227, symbology: 'ean13' } },
  ],
])('a barcode is %s', (_, patch, barcode, expected) => {
  const { warnings } = layout(patch, [{ barcode }]);
  // Keyed by code, so the order does not matter here, but an extra or missing warning fails.
  expect(Object.fromEntries(warnings.map(({ code, values }) => [code, values]))).toEqual(expected);
});

// Two more characters are enough to turn the barcode upright. In both directions it must fit
// without a warning.
test.each([
  ['SKU-000002-M', 'Wrap dress', 'across'],
  ['SKU-000002-XXL', 'Wrap dress', 'upright'],
  ['SKU-000002-XXL', 'Long wrap dress of indigo adire', 'upright'],
])('a hang tag has room for the barcode of %s, %s: %s', (sku, name, place) => {
  const item = { name, sku, barcode: null, variant: 'M', collection: 'Harmattan', style_code: 'ST-02' };
  const { warnings, html } = layout(HANG_TAG_TEMPLATE, [item]);
  expect([warnings, html.includes('class="b up"')]).toEqual([[], place === 'upright']);
});

test.each([
  [{}, 'XL · Wrap dress'],
  [HANG_TAG_TEMPLATE, 'Wrap dress'],
])('the labels of a product’s sizes can be told apart', (template, name) => {
  const { html } = layout(template, [{ name: 'Wrap dress', variant: 'XL' }]);
  // The brackets around the name make it match the whole text of an element: the plain label puts
  // the size before the name, while the hang tag shows it elsewhere.
  expect([html.includes(`>${name}<`), html.includes('XL')]).toEqual([true, true]);
});

test('goods without a price of their own, such as shirts that have it by size, are not labelled as free', () => {
  expect(layout({}, [{ selling_price: 0 }]).html).not.toContain('0.00');
});

test('warns once of each kind and of each bad code, problems first, and still prints those labels', () => {
  const items = [{ barcode: 'A' }, { barcode: 'A' }, { name: 'Beans', barcode: 'B' }];
  // The second A adds nothing, as a warning is kept once for each pair of kind and barcode.
  // `content_fitted` names no barcode, so it appears once, with the first item it met.
  const { warnings, html } = layout({ ...bars({ symbology: 'ean13' }), height: 20 }, items);
  expect(warnings).toMatchObject([
    { code: 'bad_code', values: { code: 'A', name: 'Rice' } },
    { code: 'bad_code', values: { code: 'B', name: 'Beans' } },
    { code: 'content_fitted', values: { name: 'Rice' } },
  ]);
  expect(html).toContain('<div class="bad">B</div>');
  expect(html).toContain('>₦1,234.50<');
});

// On A4 the labels are 50 by 30 mm with gaps of 2 and margins of 6, in 3 columns and 8 rows.
// Skipping 5 starts in the third column of the second row: 6 + 2 × 52 = 110 and 6 + 32 = 38.
// Skipping 30 is held to 23, so one label still fits on the first sheet.
test.each<[string, Patch, SheetOptions, string[], number]>([
  ['after the used ones', a4, { skip: 5 }, ['110,38', '6,70', '58,70'], 1],
  ['onto the next sheet', a4, { skip: 30 }, ['110,230', '6,6', '58,6'], 2],
  ['nudged', { ...a4, offsetX: 1.5, offsetY: -1 }, {}, ['7.5,5', '59.5,5', '111.5,5'], 1],
  ['across a roll, which skips none', { columns: 2, gap: 2 }, { skip: 1 }, ['0,0', '42,0', '0,0'], 2],
])('places three labels %s', (_, patch, options, expected, pages) => {
  const sheet = layout(patch, [{ copies: 3 }], options);
  expect(positions(sheet.html)).toEqual(expected);
  expect(sheet).toMatchObject({ labels: 3, pages });
});

test('labels on a sheet name its paper, which keeps them off rolls', () => {
  expect([layout(a4), layout({})].map(({ html }) => paperOfHtml(html)?.size)).toEqual(['a4', undefined]);
});

test('an alignment page numbers every position, and no items give one empty page', () => {
  // The skip of 5 is ignored, or the 24 outlines would spill onto a second page. The dashed guides
  // give way to the solid outlines as well.
  const { html, ...counts } = layout({ ...a4, border: true }, [{}], { alignment: true, skip: 5 });
  expect(counts).toMatchObject({ labels: 24, pages: 1 });
  expect(html).toContain('>24</span>');
  expect(html).not.toMatch(/Rice|dashed/);
  expect(layout(a4, [])).toMatchObject({ labels: 0, pages: 1 });
});

test.each([false, true])('what people typed is only text (free layout: %s)', (freeform) => {
  // Tries to open a tag, to end a CSS comment and to pass for a paper marker. The same text is
  // used as template name, product name and barcode, as each reaches the document by its own way.
  const typed = '<img src=x>/*zorvaline-paper:80*/é';
  const { html } = layout({ name: typed, freeform }, [{ name: typed, barcode: typed }]);
  expect(html).not.toContain('<img');
  expect(paperOfHtml(html)).toBeNull();
  expect(labelPageOfHtml(html)).toEqual({ width: 40, height: 30, gap: 2 });
});

test('refuses more labels than one document can hold', () => {
  // 500 items of 500 copies. The copies are added up before anything is drawn, so the refusal is
  // quick.
  expect(() => layout({}, new Array(500).fill({ copies: 500 }))).toThrow('250,000 labels');
});

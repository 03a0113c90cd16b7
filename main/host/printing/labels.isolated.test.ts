// Isolated, because the ZPL decoder installs globals.

import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeEach, expect, it } from 'vitest';

import {
  DEFAULT_LABEL_TEMPLATE,
  HANG_TAG_TEMPLATE,
  type LabelTemplate,
  PLAIN_SHEET_LAYOUT,
} from '../../../shared/labels/template.ts';
import { insertRow } from '../../db/rows.ts';
import { openPrintBackend, startPrinter, type TestPrinter } from '../../testing/printer.ts';
import { scanCodes } from '../../testing/printerOutput.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { zplLabels, zplToPng } from '../../testing/zpl.ts';
import { renderPdf } from './pageSize.ts';

const folder = mkdtempSync(join(tmpdir(), 'zorvaline-labels-'));
/**
 * One renderer serves all tests of the file, with a log that discards everything; shop and printer
 * are new for each test.
 */
const { backend, offscreen, close } = openPrintBackend(folder, { info() {}, warn() {}, error() {} });
afterAll(async () => {
  await close();
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
});

let shop: Shop;
let printer: TestPrinter;
beforeEach(async () => {
  shop = openShop({ modules: ['labels'] });
  // Puts the real printing methods on the shop's platform, so a submitted job runs all the way to
  // the test printer.
  Object.assign(shop.platform, backend);
  printer = await startPrinter();
});
afterEach(async () => {
  await printer.switchOff();
  shop.close();
});

/**
 * Adds one product per code and returns the HTML of their labels. The barcodes are new products
 * each time, inserted in a single transaction.
 */
async function render(codes: readonly string[], template: LabelTemplate, copies = 1): Promise<string> {
  const items = shop.db.transaction(() =>
    codes.map((barcode) => ({
      product_id: insertRow(shop.ctx(), 'products', { name: 'Wild honey', barcode, selling_price: 1250 }),
      copies,
    })),
  );
  return (await shop.call('labels.render', { items, template })).html;
}

/**
 * Goes the way of a real job: saves a ZPL printer at the template's resolution, renders, submits,
 * then splits what the printer received into labels. The status is checked first, so a failed job
 * is not mistaken for missing labels.
 */
async function printAsZpl(codes: readonly string[], template: LabelTemplate): Promise<string[]> {
  const network = { connection: 'network', address: printer.address, label_language: 'zpl' } as const;
  await shop.call('settings.savePrinter', { ...network, name: 'Labels', kind: 'label', dpi: template.dpi });
  const html = await render(codes, template);
  const { job } = await shop.call('printing.submit', { job_type: 'label', title: 'Labels', html });
  expect(job.status).toBe('sent');
  return zplLabels(printer.received);
}

/** The widths in dots of the bars and spaces of a label's barcode, whose row of dots (upright: column) is the one repeated most. */
function barWidths(label: string, upright: boolean): number[] {
  const [, bytesPerRow, hex] = /\^GFA,\d+,\d+,(\d+),(\w+)/.exec(label)!;
  // Two hex digits make a byte, so a row is twice its byte count long. The 1 put in front keeps
  // leading zeros, which BigInt would drop, and is sliced off again: 0F becomes 100001111 and then
  // 00001111.
  const rows = hex!
    .match(new RegExp(`.{${Number(bytesPerRow) * 2}}`, 'g'))!
    .map((row) => BigInt(`0x1${row}`).toString(2).slice(1));
  const columns = Array.from(rows[0]!, (_, x) => rows.map((row) => row[x]).join(''));
  // What stands beyond the quiet zones is text.
  const longest = (line: string) => line.split(/0{17,}/).sort((a, b) => b.length - a.length)[0]!;
  // A gap of 17 or more white dots splits a line. The widest space inside a code is 4 modules of 4
  // dots, 16 in all, so a barcode stays in one piece.
  const inked = (upright ? columns : rows).map(longest).filter((line) => line.includes('1'));
  const [lines] = [...Map.groupBy(inked, (line) => line).values()].sort((a, b) => b.length - a.length);
  const dots = lines![0]!.replace(/^0+|0+$/g, '');
  // Sorted by number, because the default sort compares text and would put 12 before 4.
  return [...new Set(dots.match(/0+|1+/g)!.map((run) => run.length))].sort((a, b) => a - b);
}

const standard = DEFAULT_LABEL_TEMPLATE;

// The sizes follow from millimetres and resolution: 40 mm at 203 dpi is 319.7, so 320 dots, and at
// 300 dpi 472. The last value is the width of the narrowest bar in dots.
it.each<[string, LabelTemplate, string, string, number]>([
  ['the standard label', standard, '5901234123457', '^PW320\n^LL240', 2],
  ['the same at 300 dpi', { ...standard, dpi: 300 }, '5901234123457', '^PW472\n^LL354', 4],
  ['a free layout, nudged', { ...standard, freeform: true, offsetX: 0.3 }, 'SKU-0042', '^PW320\n^LL240', 2],
  ['a jewellery label', { ...standard, width: 25, height: 15 }, '96385074', '^PW200\n^LL120', 2],
  ['a hang tag', HANG_TAG_TEMPLATE, 'DRESS-M-01', '^PW360\n^LL719', 2],
  ['a hang tag with a long code', HANG_TAG_TEMPLATE, 'SKU-000002-XXL', '^PW360\n^LL719', 2],
])('prints %s with bars of whole dots that scan', async (_, template, code, size, module) => {
  const [label, ...more] = await printAsZpl([code], template);
  expect(more).toEqual([]);
  expect(label).toContain(size);
  expect(await scanCodes(await zplToPng(label!))).toEqual([code]);
  // Bars and spaces are 1 to 4 modules wide, so a module of 2 dots must give 2, 4, 6 and 8 and
  // nothing between. The long code stands upright on its tag and is read by columns.
  expect(barWidths(label!, code.endsWith('-XXL'))).toEqual([1, 2, 3, 4].map((modules) => modules * module));
});

it.each([
  ['a price that fills the line', 'Honey', 123_450_000],
  ['a Chinese name', '特级初榨冷压橄榄油玻璃瓶装七百五十毫升', 100],
])('does not cut off %s', async (_, name, selling_price) => {
  const product_id = insertRow(shop.ctx(), 'products', { name, selling_price });
  const { html } = await shop.call('labels.render', { items: [{ product_id }], template: standard });
  // Measures in the laid-out page how many lines of each text overflow its box. Rounding to whole
  // lines lets differences of a few pixels pass.
  const hiddenLines = await offscreen.withPage(html, { width: 400, height: 400 }, (page) =>
    page.evaluate(`[...document.querySelectorAll('.t')].map((text) =>
      Math.round((text.scrollHeight - text.clientHeight) / parseFloat(getComputedStyle(text).lineHeight)))`),
  );
  expect(hiddenLines).toEqual([0, 0]);
});

it('prints a roll of three across one row at a time', async () => {
  // Four codes on three columns must give one full row and one row with a single label. The scans
  // of a row are sorted, so the order in which the scanner finds them doesn't matter.
  const threeAcross = { ...standard, width: 32, height: 25, columns: 3, gap: 2, marginSide: 1.5 };
  const rows = await printAsZpl(['A-1', 'A-2', 'A-3', 'A-4'], threeAcross);
  const scanned = [];
  for (const row of rows) scanned.push((await scanCodes(await zplToPng(row))).sort());
  expect(scanned).toEqual([['A-1', 'A-2', 'A-3'], ['A-4']]);
});

it('prints 500 labels as one job, each once and in order', async () => {
  const codes = Array.from({ length: 500 }, (_, index) => `P-${1000 + index}`);
  const labels = await printAsZpl(codes, standard);
  expect((await shop.call('printing.jobs', {})).total).toBe(1);
  // As many different labels as labels means that none was printed twice.
  expect([labels.length, new Set(labels).size]).toEqual([500, 500]);
  // 50 labels are captured at a time.
  for (const index of [0, 49, 50, 499]) {
    // Positions 49 and 50 lie on either side of the first border between captures, where a shifted
    // or repeated label would show.
    expect(await scanCodes(await zplToPng(labels[index]!))).toEqual([codes[index]]);
  }
});

// Page sizes are in thousandths of a millimetre for rolls and names for sheets. A roll has a page
// per label, while 30 labels fill two sheets.
it.each<[string, Partial<LabelTemplate>, unknown, number]>([
  ['a roll', {}, { width: 40_000, height: 30_000 }, 30],
  ['a roll of odd size', { width: 38.1, height: 21.2 }, { width: 38_100, height: 21_200 }, 30],
  ['A4', { ...PLAIN_SHEET_LAYOUT, page: 'a4', width: 50 }, 'A4', 2],
  ['Letter', { ...PLAIN_SHEET_LAYOUT, page: 'letter', width: 50 }, 'Letter', 2],
])('hands a system printer 30 labels on %s without blank pages', async (_, patch, size, pages) => {
  const { bytes, pageSize } = await renderPdf(
    offscreen,
    await render(['4001'], { ...standard, ...patch }, 30),
  );
  expect(pageSize).toEqual(size);
  // Latin-1 maps each byte to one character, so the binary parts do no harm. The word boundary
  // keeps the /Pages node of the PDF out of the count.
  expect(
    Buffer.from(bytes)
      .toString('latin1')
      .match(/\/Type \/Page\b/g),
  ).toHaveLength(pages);
});

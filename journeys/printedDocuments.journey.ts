/*
 * Renders receipts, slips, cards and e-mails, and checks them as a reader or scanner would meet
 * them. Codes are sent through the raster path to a test printer, and the received dots are turned
 * back into a picture and decoded. Layouts are opened in an offscreen page, where elements past
 * the edge are looked for, or turned into a PDF whose page sizes are measured. All tests share one
 * print backend, which works in a temporary folder and is closed before that folder is removed.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { renderPdf } from '../main/host/printing/pageSize.ts';
import { printRasterToNetwork } from '../main/host/printing/roll.ts';
import type { HostPrinter } from '../main/platform/platform.ts';
import { renderBarcode } from '../main/services/documents/barcode.ts';
import { docWords } from '../main/services/documents/docWords.ts';
import { renderInvoiceEmail } from '../main/services/documents/email/quote.ts';
import { renderReceiptEmail } from '../main/services/documents/email/receipt.ts';
import { renderStatementEmail } from '../main/services/documents/email/statement.ts';
import { renderReceiptHtml } from '../main/services/documents/receipt/renderReceiptHtml.ts';
import { base } from '../main/services/documents/slips/base.ts';
import { renderTableCards } from '../main/services/documents/tableCards.ts';
import { openPrintBackend, startPrinter } from '../main/testing/printer.ts';
import { decodeEscPos, scanCodes, toPng } from '../main/testing/printerOutput.ts';
import { receiptWith, withLines } from '../main/testing/sampleDocuments.ts';
import { samplePapers } from '../main/testing/samplePapers.ts';
import { html, rawHtml } from '../shared/html.ts';
import { gs1CheckDigit } from '../shared/printing/barcodes/encode.ts';
import type { SymbologyKey } from '../shared/printing/barcodes/symbologies.ts';
import { paperOfHtml, paperSpec } from '../shared/printing/paper.ts';
import {
  DEFAULT_RECEIPT_CODE,
  RECEIPT_CODE_SIZES,
  RECEIPT_DESIGNS,
} from '../shared/printing/receiptLayout.ts';
import { PAPER_SIZES } from '../shared/settings/receipt.ts';

const folder = mkdtempSync(join(tmpdir(), 'zorvaline-documents-'));
const { offscreen, close } = openPrintBackend(folder, { info() {}, warn() {}, error() {} });
afterAll(async () => {
  await close();
  // Retries cover files that stay locked for a moment after the backend has closed, as can happen
  // on Windows.
  rmSync(folder, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 });
});

/** What an independent decoder reads from the dots that a network printer gets for a roll document. */
async function scanPrinted(source: string): Promise<string[]> {
  const printer = await startPrinter();
  // Each call starts its own printer, and the finally block switches it off even when printing or
  // decoding throws.
  try {
    const document = { html: source, spec: paperOfHtml(source)!, dpi: null };
    await printRasterToNetwork(offscreen, document, { address: printer.address } as HostPrinter, 1);
    // The chunks are joined before decoding, since a command may be split between two of them.
    // Just the first picture is scanned, so the codes must all be in it.
    return await scanCodes(toPng(decodeEscPos(Buffer.concat(printer.received)).pictures[0]!));
  } finally {
    await printer.switchOff();
  }
}

/**
 * Used to make one EAN-13 value per digit. The leading digit has no bars of its own but sets the
 * parity pattern of the left half, so all ten are needed to cover the patterns.
 */
const DIGITS = [...'0123456789'];
/**
 * Cuts text into pieces of at most size characters, the last one shorter: 94 characters by 16 give
 * five pieces of 16 and one of 14. An empty text would give null, which the assertion does not
 * guard against.
 */
const chunks = (text: string, size: number) => text.match(new RegExp(`.{1,${size}}`, 'g'))!;
/**
 * Appends the check digit that a scanner reports: 9638507 would become 96385074.
 */
const checked = (digits: string) => digits + gs1CheckDigit(digits);
const same = (values: string[]) => values.map((value) => [value, value] as const);
/**
 * Character codes 33 to 126, from the exclamation mark to the tilde, without the space.
 */
const PRINTABLE_ASCII = String.fromCharCode(...Array.from({ length: 94 }, (_, i) => 33 + i));
/**
 * The pairs 00 to 99 in a row, 200 digits. Cutting them by 34, an even number, keeps each pair
 * whole.
 */
const ALL_PAIRS = Array.from({ length: 100 }, (_, i) => String(i).padStart(2, '0')).join('');

/** Values that between them use every pattern of each table, and what a scanner makes of them. */
const SYMBOLS: Record<SymbologyKey, (readonly [value: string, scanned: string])[]> = {
  code128: same([...chunks(PRINTABLE_ASCII, 16), ...chunks(ALL_PAIRS, 34), 'a b\tc 12345x']),
  ean13: DIGITS.map((digit) => [`${digit}0123456789${digit}`, checked(`${digit}0123456789${digit}`)]),
  ean8: [['9638507', '96385074']],
  upca: [['03600029145', '0036000291452']],
  upce: [
    ...DIGITS.map((digit) => [`1234${digit}6`, checked(`001234${digit}00006`)] as const),
    ['123451', checked('001210000345')],
    ['123453', checked('001230000045')],
    ['123454', checked('001234000005')],
    ['1123456', checked('011234500006')],
  ],
  code39: same(chunks('0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ', 12).concat('-. $/+%1')),
  itf: same(['01234567899876543210']),
  itf14: [['1001234567890', '10012345678902']],
  codabar: [
    ['0123456789', 'A0123456789B'],
    ['C-$:/.+D', 'C-$:/.+D'],
  ],
};

test.each(Object.entries(SYMBOLS))('a scanner reads %s from the printed dots', async (symbology, symbols) => {
  const drawn = symbols.map(
    ([value]) => renderBarcode(value, { symbology: symbology as SymbologyKey, module: 0.25 }).svg,
  );
  // All symbols of one kind share a roll. The SVG goes in raw, because escaped it would print as
  // text.
  const page = base(
    docWords(),
    symbology,
    80,
    drawn.map((svg) => html`<p class="centre">${rawHtml(svg)}</p>`),
  );
  // Both sides are sorted, so the order in which the decoder finds the codes does not matter, but
  // a lost or doubled one still fails.
  expect((await scanPrinted(page)).sort()).toEqual(symbols.map(([, scanned]) => scanned).sort());
});

test.each([58, 80] as const)(
  'a scanner reads the code of a %i mm receipt in every size',
  async (paper_width) => {
    for (const size of RECEIPT_CODE_SIZES) {
      // The given fields are spread last, so they override the default code. The size is also
      // passed to expect, to name the failing one.
      const scan = (code: object) =>
        scanPrinted(
          renderReceiptHtml(receiptWith({ paper_width, code: { ...DEFAULT_RECEIPT_CODE, size, ...code } })),
        );
      expect(await scan({ kind: 'barcode' }), size).toEqual(['SAMPLE-000001']);
      // The placeholder has to be filled in and the Chinese character has to survive the encoding
      // of the QR code.
      expect(
        await scan({ kind: 'qr', content: 'custom', text: 'https://example.com/店/{receipt_no}' }),
        size,
      ).toEqual(['https://example.com/店/SAMPLE-000001']);
    }
  },
);

test.each([58, 80] as const)(
  'a scanner reads a gift card that was printed on a %i mm roll',
  async (paper) => {
    expect(await scanPrinted(samplePapers({ paper }).render.giftCard())).toEqual(['GC-PYCU427AXYX3']);
  },
);

test('a scanner reads the codes of the atelier’s papers', async () => {
  const { render } = samplePapers({ paper: 80 });
  expect(await scanPrinted(render.measurementCard())).toEqual(['CUS-00001']);
  expect(await scanPrinted(render.orderSlip())).toEqual(['https://example.com/track/ORD-000001']);
  // The work order carries the same code three times.
  expect(await scanPrinted(render.workOrder())).toEqual(Array(3).fill('ORD-000001-1'));
});

/** Of each page of the document's PDF, in millimetres. */
async function pageWidths(source: string): Promise<number[]> {
  // Latin-1 maps each byte to one character, so the binary file can be searched as text.
  const pdf = Buffer.from((await renderPdf(offscreen, source)).bytes).toString('latin1');
  // A point is 1/72 inch: 297.64 points are 105 mm.
  return [...pdf.matchAll(/MediaBox \[0 0 ([\d.]+)/g)].map(([, points]) => (Number(points) * 25.4) / 72);
}

/**
 * Runs inside the page and lists the text of elements that reach more than one pixel past the body
 * on either side. The pixel allows for rounding, elements without width are skipped, and 40
 * characters are enough to recognise the culprit in a failure.
 */
const OVERHANGING = `[...document.body.querySelectorAll('*')].filter((element) => {
  const [box, page] = [element.getBoundingClientRect(), document.body.getBoundingClientRect()];
  return box.width > 0 && (box.left < page.left - 1 || box.right > page.right + 1);
}).map((element) => element.textContent.slice(0, 40))`;

test.each(PAPER_SIZES)(
  'nothing of a receipt is cut off on %s, and its PDF has that size',
  async (paper_width) => {
    const spec = paperSpec(paper_width);
    // CSS counts 96 pixels to the inch, so 80 mm becomes 302 pixels. The height has no bearing on
    // what sticks out sideways.
    const view = { width: Math.round((spec.widthMm * 96) / 25.4), height: 100 };
    for (const design of RECEIPT_DESIGNS) {
      // Rolls get enlarged type and side margins, which leave the least room for a line.
      const layout = spec.thermal ? { font_scale: 140, margins: { left: 5, right: 5 } } : undefined;
      const receipt = withLines(
        receiptWith({
          paper_width,
          design,
          layout,
          characters_per_line: spec.charsPerLine,
          code: { ...DEFAULT_RECEIPT_CODE, kind: 'barcode' },
        }),
        200,
      );
      // A large total makes the widest figure on the receipt. The copies leave the other fields as
      // they were.
      const source = renderReceiptHtml({ ...receipt, sale: { ...receipt.sale, total: 123_456_789 } });
      await offscreen.withPage(source, view, async (page) => {
        // A scrollbar would take width from the page and shift the measurement.
        await page.addStyle('html{scrollbar-width:none}');
        expect(await page.evaluate(OVERHANGING), design).toEqual([]);
      });
      // The PDF is measured for one design per paper size.
      if (design !== 'classic') continue;
      const widths = await pageWidths(source);
      // With precision 0 the width may differ by less than half a millimetre. A roll's page is as
      // wide as its printable area, a sheet's as the whole paper.
      expect(widths[0]).toBeCloseTo(spec.thermal ? spec.printableMm : spec.widthMm, 0);
      // The 200 lines run over several sheets, while a roll stays one long page.
      expect(widths.length === 1).toBe(spec.thermal);
    }
  },
);

// Sixty W's in a row offer no place to break, so they test how each paper handles a long word.
test.each(PAPER_SIZES)('nothing of the business papers is cut off on %s', async (paper) => {
  const { render } = samplePapers({
    paper,
    settings: { design: 'detailed' },
    suffix: ` ${'W'.repeat(60)}`,
    scale: 10_000,
  });
  for (const [name, renderPaper] of Object.entries(render)) {
    const source = renderPaper();
    const view = { width: Math.round((paperOfHtml(source)!.widthMm * 96) / 25.4), height: 100 };
    await offscreen.withPage(source, view, async (page) => {
      await page.addStyle('html{scrollbar-width:none}');
      // A soft expectation lets the loop go on, so one run names every paper that overflows.
      expect.soft(await page.evaluate(OVERHANGING), name).toEqual([]);
    });
  }
});

test('each table card fills one A6 page and can be scanned, however long its texts', async () => {
  const name = 'The Federal Cooperative Society’s Kitchen and Grill';
  const cards = ['Table 4', name].map((name) => ({
    name,
    section: name,
    url: `https://example.com/${'t'.repeat(90)}`,
  }));
  const source = renderTableCards(cards, { name });
  // A6 is 105 mm wide. Two widths mean two pages, so neither card has spilled onto another.
  expect((await pageWidths(source)).map(Math.round)).toEqual([105, 105]);
  // Two A6 cards one above the other are about 397 × 1119 pixels, which fits this view.
  const view = { width: 400, height: 1200 };
  const picture = await offscreen.withPage(source, view, (page) => page.capture(view));
  // Both cards have the same address, so this shows that two codes can be read.
  expect(await scanCodes(picture)).toEqual(cards.map(({ url }) => url));
});

test('an e-mail is no wider than a phone', async () => {
  const currency = { symbol: '₦', decimals: 2, locale: 'en-NG', timeZone: 'Africa/Lagos' };
  const sample = withLines(receiptWith({}, { currency }), 2, 'Hähnchengeschnetzeltes');
  // Large prices widen the figures, as the long German product name widens the text.
  const items = sample.items.map((item) => ({ ...item, unit_price: 1_250_000, line_total: 2_500_000 }));
  const { quote, statement } = samplePapers();
  const emails = [
    renderReceiptEmail({ ...sample, items }),
    renderInvoiceEmail(quote),
    renderStatementEmail(statement, ''),
  ];
  for (const email of emails) {
    const width = await offscreen.withPage(email.html, { width: 360, height: 100 }, async (page) => {
      await page.addStyle('html{scrollbar-width:none}');
      // The scroll width cannot be less than the view, so it is 360 unless something sticks out.
      return page.evaluate('document.documentElement.scrollWidth');
    });
    expect.soft(width).toBe(360);
  }
});

test('Chinese, Hindi and Arabic are printed in letters', async () => {
  const view = { width: 400, height: 100 };
  const pictureOf = (name: string) => {
    // The font named first may lack these letters, so the system's other fonts have to supply
    // them.
    const source = `<html><head><style>body { font-family: 'Courier New', monospace }</style></head><body>${name}</body></html>`;
    return offscreen.withPage(source, view, async (page) =>
      Buffer.from(await page.capture(view)).toString('hex'),
    );
  };
  // The box that stands for a missing letter looks the same for all.
  for (const [one, other] of [
    ['橄', '榄'],
    ['ज', 'त'],
    ['ص', 'ط'],
  ] as const) {
    // Comparing to a boolean keeps two long hex strings out of the failure message.
    expect((await pictureOf(one)) === (await pictureOf(other)), one).toBe(false);
  }
});

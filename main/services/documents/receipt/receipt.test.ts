/*
 * Checks receipts by what a reader would see: each test builds a sample receipt, changes settings
 * or sale figures, renders it and compares lines of text. Roll, sheet and plain message are
 * covered, along with codes, printer markers, typed text, deposits and currencies. Expected
 * amounts follow from one sample sale, so a change to that sample moves figures in many tests at
 * once.
 */
import { describe, expect, it } from 'vitest';

import { createTranslator } from '../../../../shared/i18n/translator.ts';
import {
  dpiOfHtml,
  paperOfHtml,
  placedPaperOfHtml,
  printableOfHtml,
} from '../../../../shared/printing/paper.ts';
import {
  DEFAULT_RECEIPT_CODE,
  RECEIPT_DESIGNS,
  type ReceiptCode,
} from '../../../../shared/printing/receiptLayout.ts';
import type { ReceiptSettings } from '../../../../shared/settings/receipt.ts';
import { linesOf, receiptWith } from '../../../testing/sampleDocuments.ts';
import type { ReceiptContext } from '../../sales/records.ts';
import { receiptCodeFor } from './code.ts';
import { renderReceiptHtml } from './renderReceiptHtml.ts';
import { renderReceiptText } from './text.ts';

/**
 * In these lines " | " parts the cells of a row, " / " marks a break inside a cell, "---" is a
 * rule between sections and "[code]" stands for a drawn code.
 */
const printed = (receipt: ReceiptContext) => linesOf(renderReceiptHtml(receipt));
const code = (change: Partial<ReceiptCode>) => ({ code: { ...DEFAULT_RECEIPT_CODE, ...change } });

/**
 * Replaces only the fields given and recalculates nothing, so a test that changes one amount has
 * to supply the others that should agree with it.
 */
function withSale(receipt: ReceiptContext, sale: Partial<ReceiptContext['sale']>): ReceiptContext {
  return { ...receipt, sale: { ...receipt.sale, ...sale } };
}

describe('on a roll', () => {
  it('prints the sale from head to foot, on the clock of the shop', () => {
    // The first line is 2 × 15.00 − 1.50 = 28.50, plus 7.5% tax of 2.14, which makes 30.64. The
    // service is 25.00 plus 5%, or 26.25. The foot follows as 59.00 − 1.50 + 3.39 = 60.89, and
    // 70.00 in cash leaves 9.11 change.
    expect(printed(receiptWith())).toEqual([
      'Corner Shop',
      '12 Market Road',
      '0800 123',
      'Main',
      'Tax ID: TX-9',
      'Thank you for shopping with us',
      '---',
      'Receipt | SAMPLE-000001',
      'Date | 02/03/2026, 00:30:00',
      'Served by | Sample Cashier',
      'Customer | Sample Customer',
      '---',
      'Item | Qty | Price | Total',
      'Sample item, large | 2 | $15.00 | $30.64',
      'Discount −$1.50',
      'Sample item, small | 1 | $4.00 | $4.00',
      'Sample service | 1 | $25.00 | $26.25',
      '---',
      'Subtotal | $59.00',
      'Discount | −$1.50',
      'Tax | $3.39',
      'TOTAL | $60.89',
      '---',
      'Cash | $70.00',
      'Change | $9.11',
      '---',
      'Loyalty points: 120',
      '---',
      'Goods sold are not returnable without a receipt',
      'SAMPLE-000001',
    ]);
  });

  // The form for a line too narrow for four columns: the name stands above quantity and price.
  // Less paper, wider margins and larger text each lead to it. Scales 120 and 125 lie on either
  // side of the switch; a roll of 48 characters would hold 40 at the one and 38.4 at the other.
  const NARROW = 'Sample item, large / 2 × $15.00 | $30.64';
  it.each<[Partial<ReceiptSettings>, string]>([
    [{ paper_width: 58, characters_per_line: 32 }, NARROW],
    [{ layout: { margins: { left: 10, right: 10 } } }, NARROW],
    [{ layout: { font_scale: 125 } }, NARROW],
    [{ layout: { font_scale: 120 } }, 'Sample item, large | 2 | $15.00 | $30.64'],
    [{ print_tax_inclusive: true }, 'Sample item, large | 2 | $16.07 | $30.64'],
    [{ design: 'compact' }, 'Sample item, large / 2 × $15.00 −$1.50 | $30.64'],
    [{ design: 'compact', layout: { hidden: ['item_prices'] } }, '2 × Sample item, large'],
    [{ design: 'detailed' }, 'Sample item, large / SAMPLE-1 · Tax 7.5% $2.14 | 2 | $15.00 | $30.64'],
    [{ design: 'detailed', layout: { hidden: ['item_prices'] } }, 'Sample item, large / SAMPLE-1 | 2'],
  ])('writes a line for %j', (settings, row) => {
    expect(printed(receiptWith(settings))).toContain(row);
  });

  it('keeps the badges, the debt and the tax note when their blocks are hidden', () => {
    // The customer block is not in this list, so its row is expected below. Contact, payments and
    // footer are in it, yet layoutOf still renders them for the lines that must survive.
    const hidden = [
      'business',
      'contact',
      'branch',
      'tax_id',
      'promo',
      'details',
      'items',
      'totals',
      'payments',
      'loyalty',
      'footer',
    ] as const;
    const receipt = receiptWith({ layout: { hidden }, print_tax_inclusive: true }, { copyLabel: 'REPRINT' });
    expect(
      printed(withSale(receipt, { status: 'voided', balance_due: 2000, due_date: '2026-04-01' })),
    ).toEqual([
      'VOIDED',
      'REPRINT',
      'Customer | Sample Customer',
      '---',
      'Balance due | $20.00',
      'Due by 01/04/2026',
      '---',
      'Prices include tax',
    ]);
  });

  it('ends with a code that stands last, and gives it no rule', () => {
    // SECTION gives the code no section, so no "---" comes between footer and code. In the
    // caption, {total} becomes a bare number and {date} year first, while {table}, which has no
    // value, stays as typed.
    expect(
      printed(
        receiptWith(code({ kind: 'qr', position: 'bottom', caption: '{total} on {date} {table}' })),
      ).slice(-3),
    ).toEqual(['Goods sold are not returnable without a receipt', '[code]', '60.89 on 2026-03-02 {table}']);
  });
});

it('sets a sheet like an invoice, with the head where its first block stands', () => {
  const settings = { paper_width: 'a4', design: 'detailed', tax_display: 'breakdown' } as const;
  // The order names the logo last and leaves out business, contact and tax_id. The head is still
  // expected whole, straight after the promo line, and not split up or moved to the end.
  const lines = printed(
    receiptWith(
      {
        ...settings,
        layout: { order: ['promo', 'details', 'customer', 'items', 'totals', 'payments', 'footer', 'logo'] },
      },
      { customer: null },
    ),
  );
  // The e-mail address appears because this is a sheet; identityBlocks leaves it out on a roll.
  expect(lines.slice(0, 5)).toEqual([
    'Thank you for shopping with us',
    'Corner Shop',
    '12 Market Road',
    '0800 123',
    'shop@example.com',
  ]);
  expect(lines.join('\n')).toContain('Sold to\nWalk-in customer');
  // This item has neither discount nor tax, and the dashes fill those two columns.
  expect(lines).toContain('Sample item, small / SAMPLE-2 | 1 | $4.00 | — | — | $4.00');
  // The rates add up to the single tax figure of the roll: 1.25 + 2.14 = 3.39.
  expect(lines.join('\n')).toContain('Tax 5% | $1.25\nTax 7.5% | $2.14\nTOTAL | $60.89');
});

it('tells the printer its paper, and its sharpness only with a saved layout', () => {
  const markers = (settings: Partial<ReceiptSettings>) => {
    const html = renderReceiptHtml(receiptWith(settings));
    return [paperOfHtml(html)?.size, printableOfHtml(html), dpiOfHtml(html), placedPaperOfHtml(html)];
  };
  // A layout's own printable width replaces that of the paper, and its dpi is announced. The sheet
  // below has no printable width, and without a saved layout there is no dpi either.
  expect(markers({ paper_width: 58, layout: { dpi: 300, printable_mm: 46 } })).toEqual([58, 46, 300, null]);
  expect(markers({ paper_width: 'a5' })).toEqual(['a5', null, null, null]);
  // A footer that merely looks like printer markers must stay text: no dpi and no placed paper are
  // read from it, and the paper is still the default roll.
  expect(markers({ footer: '/*zorvaline-dpi:600*/ /*zorvaline-placed:58*/' })).toEqual([80, 72, null, null]);
});

it.each(RECEIPT_DESIGNS)('prints whatever was typed as text in the %s design', (design) => {
  // Each piece could upset a different step: the quote and bracket would end an attribute and its
  // tag, {constructor} looks like a placeholder but names a property that every plain object
  // inherits, and $& is a pattern that String.replace expands.
  const text = `"><script>{constructor} $& '`;
  // Roll and sheet are set differently, so each design is tried on both.
  for (const paper_width of [80, 'a4'] as const) {
    const plain = receiptWith({
      design,
      paper_width,
      header: text,
      footer: text,
      address: text,
      tax_id: text,
      logo_path: text,
      extra_lines: [text],
      ...code({ kind: 'barcode', content: 'custom', text: '<script>', caption: text }),
    });
    const html = renderReceiptHtml({
      ...withSale(plain, { receipt_no: text }),
      items: plain.items.map((item) => ({
        ...item,
        name: text,
        sku: text,
        note: text,
        unit: text,
        serials: [text],
      })),
      payments: plain.payments.map((payment) => ({ ...payment, method_name: text })),
      customer: { name: text, phone: text, loyalty_points: 1 },
      cashier: text,
      branch: text,
      copyLabel: text,
    });
    expect(html).not.toContain('<script');
    // Finding the text again as one exact line shows that it was neither dropped nor altered on
    // the way.
    expect(linesOf(html)).toContain(text);
  }
});

it('shows deposits that were paid earlier under the total, apart from any discount', () => {
  const receipt = receiptWith({ design: 'detailed' });
  const item = {
    ...receipt.items[0]!,
    ...{ source_kind: 'repair_job', source_id: 4, source_part: 'balance' },
    ...{ name: 'Screen', sku: null, quantity: 1, unit_price: 5000 },
    ...{ own_discount: 0, discount_amount: 1000, tax_amount: 0, line_total: 4000 },
  };
  const sale = { subtotal: 5000, discount_total: 1000, tax_total: 0, total: 4000 };
  // Kind and id match the item's source, which is how the heading finds "JOB-4" instead of the
  // bare id 4.
  const work = { kind: 'repair_job', id: 4, part: 'balance', ref: 'JOB-4', deposits_paid: 2000 } as const;
  const paid: ReceiptContext = { ...withSale(receipt, sale), items: [item], work: [work] };
  const lines = printed(paid).join('\n');
  expect(lines).toContain('Job JOB-4 · balance\nScreen | 1 | $50.00 | $50.00');
  expect(lines).toContain(
    'Subtotal | $50.00\nDiscount | −$10.00\nTOTAL | $40.00\nDeposits paid | −$20.00\nStill owing | $0.00',
  );
  expect(lines).toContain('You saved $10.00');
  // The message writes a plain hyphen before an amount where the printed receipt has a true minus
  // sign.
  expect(renderReceiptText(paid)).toContain('TOTAL: $40.00\nDeposits paid: -$20.00');
});

// The QR limit counts bytes, not characters: 1200 Latin letters fit, while 800 Chinese characters
// of three bytes each make 2400 and do not. For the barcode the roll's width decides, between 21
// and 22 characters.
it.each<[Partial<ReceiptCode>, string | null]>([
  [{ kind: 'barcode' }, null],
  [{ kind: 'qr', text: 'x'.repeat(1200) }, null],
  [{ kind: 'qr', text: 'x'.repeat(1201) }, 'That is too much for a QR code a phone can read'],
  [{ kind: 'qr', text: '店'.repeat(800) }, 'That is too much for a QR code a phone can read'],
  [{ kind: 'barcode', text: 'café' }, 'Code 128 cannot carry "é". A QR code can carry it.'],
  [{ kind: 'barcode', text: 'x'.repeat(21) }, null],
  [
    { kind: 'barcode', text: 'x'.repeat(22) },
    'That is too long for a barcode on 80 mm roll paper. Encode less, or use a QR code.',
  ],
])('draws a code, or prints its text and says why (%#)', (change, problem) => {
  const receipt = receiptWith(code({ content: change.text ? 'custom' : 'receipt_no', ...change }));
  expect(receiptCodeFor(receipt).problem).toBe(problem);
  // When the code cannot be drawn, its text has to be printed in its place, so the customer still
  // gets the content.
  expect(printed(receipt)).toContain(problem ? change.text : '[code]');
});

it('keeps amounts left to right in Arabic', () => {
  const html = renderReceiptHtml(receiptWith({}, { t: createTranslator({ lang: 'ar' }) }));
  expect(html).toContain('dir="rtl"');
  // The two characters around the amount are Unicode's left-to-right isolate and its end. Without
  // them, right-to-left text could move the minus sign to the other side of the figure.
  expect(html).toContain('\u2066−$1.50\u2069');
});

it('writes the receipt as a message', () => {
  const receipt = receiptWith(
    code({ kind: 'qr', content: 'feedback', text: 'https://x.test/{receipt_no}', caption: 'Rate us' }),
  );
  const card = {
    ...receipt.payments[0]!,
    method_name: 'Card',
    reference: '4111222233',
    amount: 4089,
    currency: 'EUR',
    foreign_amount: 2000,
  };
  // The figures settle the total: 40.89 by card, 5.00 returned and 15.00 on account make 60.89.
  // Only one item is listed, but the totals are still those of the full sample.
  const text = renderReceiptText({
    ...withSale(receipt, { change_due: 0, balance_due: 1500, due_date: '2026-04-01' }),
    items: receipt.items.slice(0, 1),
    payments: [card],
    returns: [{ return_no: 'RET-000001', refund_total: 500 }],
  });
  // The unit price here is what was really paid, 30.64 / 2 = 15.32, with the saving noted beneath;
  // the printed receipt shows 15.00 and the discount.
  expect(text).toBe(`Corner Shop
12 Market Road
0800 123

Receipt SAMPLE-000001
02/03/2026, 00:30:00
Customer: Sample Customer

Sample item, large
  2 × $15.32 = $30.64
  saved $1.50

Subtotal: $59.00
Discount: -$1.50
Tax: $3.39
TOTAL: $60.89
Paid (Card ••••2233 EUR 20.00): $40.89
Returns: -$5.00
On account: $15.00
Due by 01/04/2026

Goods sold are not returnable without a receipt
Rate us: https://x.test/SAMPLE-000001
Served by Sample Cashier`);
});

it('writes weights after the same mark as prices', () => {
  const receipt = receiptWith({}, { currency: { symbol: '€', decimals: 2, locale: 'de-DE' } });
  // The weight has three decimals, so "1,234" is a little over one, not a thousand: 1.234 × 10.00
  // = 12.34.
  const cheese = { ...receipt.items[0]!, quantity: 1.234, unit_price: 1000, line_total: 1234 };
  const weighed = { ...receipt, items: [cheese] };
  expect(renderReceiptText(weighed)).toContain('1,234 × €10,00 = €12,34');
  expect(printed(weighed)).toContain('Sample item, large | 1,234 | €10,00 | €12,34');
});

// Amounts are whole numbers of the currency's smallest unit. With three decimals 60_888 means
// 60.888, and 70.000 paid leaves 9.112; with none, the total is 60 and nothing is left as change.
it.each([
  [0, 60, 0],
  [3, 60_888, 9112],
])('makes a sample that adds up with %i decimals', (decimals, total, change_due) => {
  expect(receiptWith({}, { currency: { symbol: '$', decimals, locale: 'en' } }).sale).toMatchObject({
    total,
    change_due,
  });
});

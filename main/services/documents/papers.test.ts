/*
 * Renders sample papers and checks what a reader would see: `linesOf` turns the HTML into lines of
 * text, with a bar between the cells of a table row. The raw HTML is searched for what text can't
 * show, such as page breaks, stamps and style sheets. Cases copy a sample and change a few fields,
 * so figures that a case doesn't name come from `samplePapers`, and no case depends on another's
 * changes. Two checks go over every paper in `render`, and the rest take one kind of document and
 * follow its sums.
 */
import { describe, expect, it } from 'vitest';

import { CUSTOM_RULES } from '../../../shared/hr/payroll/rules.ts';
import { createTranslator } from '../../../shared/i18n/translator.ts';
import { linesOf } from '../../testing/sampleDocuments.ts';
import { type PaperOptions, samplePapers } from '../../testing/samplePapers.ts';
import { renderStatementHtml, renderStatementText } from './account/statement.ts';
import { renderOrderSlip } from './atelier/orderSlip.ts';
import { renderWorkOrders } from './atelier/workOrders.ts';
import { type PayslipInput, renderPayslips } from './payslips.ts';
import { renderInvoiceHtml } from './quote/document.ts';
import { renderStockIssueVoucher, type StockIssueVoucherInput } from './stockIssueVoucher.ts';
import { renderTableCards } from './tableCards.ts';

const { quote, statement, voucher, workOrder, orderSlip, payslip, render } = samplePapers();
/**
 * Keeps table rows by their bar, so headings and notes outside tables don't count.
 */
const rowsOf = (html: string) => linesOf(html).filter((line) => line.includes('|'));
/**
 * `pages` marks each sheet but the last as cut, so n sheets give n − 1.
 */
const pageBreaks = (html: string) => html.split('class="cut"').length - 1;

it.each(Object.keys(render) as (keyof typeof render)[])('nothing typed becomes markup in the %s', (name) => {
  // Holds a tag, a quote, the `$&` that a replacement string would expand, and a placeholder whose
  // name every plain object inherits.
  const suffix = '<script>"$&{constructor}';
  const html = samplePapers({ suffix }).render[name]();
  expect(html).not.toMatch(/<script|undefined|null|NaN/);
  // With the suffix taken out again, the lines must equal those of the plain sample. That catches
  // text that was dropped, expanded or escaped twice, which the check for markup alone would let
  // through.
  expect(linesOf(html).join('\n').replaceAll(suffix, '')).toBe(linesOf(render[name]()).join('\n'));
});

it('writes every date as the business does', () => {
  const lines = Object.values(render).flatMap((draw) => linesOf(draw()));
  // Looks for the stored form, such as 2026-03-02. Comparing with an empty list makes a failure
  // show the offending lines.
  expect(lines.filter((line) => /\d{4}-\d\d-\d\d/.test(line))).toEqual([]);
});

describe('the quote', () => {
  it('starts from prices with tax where they include it, as a customer adds them up', () => {
    // The price of 3800 includes 23% tax: 3800 − 380 = 3420, of which 640 is tax (3420 × 23 /
    // 123). The stored subtotal of 3089 is 3800 / 1.23, so it must not be printed beside a
    // discount of 380. The paper starts from $38.00 instead.
    const figures = { discount_amount: 380, tax_amount: 640, line_total: 3420 };
    const html = renderInvoiceHtml({
      ...quote,
      invoice: { ...quote.invoice, subtotal: 3089, discount_total: 380, tax_total: 640, total: 3420 },
      items: [{ ...quote.items[0]!, quantity: 1, unit_price: 3800, tax_rate: 23, ...figures }],
    });
    expect(rowsOf(html).slice(-4)).toEqual([
      'Subtotal | $38.00',
      'Discount | −$3.80',
      'Total | $34.20',
      'includes tax | $6.40',
    ]);
  });

  it.each([
    [{ effective_status: 'draft', valid_until: '' }, null, 'It holds until —.'],
    [{ effective_status: 'expired' }, 'Expired', 'ran out on 15/03/2026'],
    [{ effective_status: 'cancelled', cancel_reason: 'Too dear' }, 'Cancelled', 'Cancelled: Too dear. These'],
    [{ effective_status: 'fulfilled' }, 'Invoiced', 'has been taken up.'],
  ] as const)('says what it is worth when %o', (change, stamp, note) => {
    const html = renderInvoiceHtml({ ...quote, invoice: { ...quote.invoice, ...change } });
    // A draft has no stamp, so the failed match becomes null to compare with the case.
    expect(/class="stamp">(\w+)/.exec(html)?.[1] ?? null).toBe(stamp);
    expect(html).toContain(note);
  });

  it.each([
    ['none', []],
    ['summary', ['Tax | $4.00']],
    ['breakdown', ['Tax 7.5% | $1.00', 'Tax 16% | $3.00']],
  ] as const)('shows its tax as the receipts do: %s', (tax_display, expected) => {
    // The rates are out of order, 16 comes twice and 0 carries no tax. The breakdown therefore has
    // to sort them as numbers (7.5 before 16), add 100 + 200 for 16%, and leave out 0%. The
    // summary is 400.
    const taxes = [
      [16, 100],
      [7.5, 100],
      [0, 0],
      [16, 200],
    ] as const;
    const items = taxes.map(([tax_rate, tax_amount]) => ({ ...quote.items[0]!, tax_rate, tax_amount }));
    const paidUp = { paid: 2900, balance: 0, returned: 0, due_date: null };
    const html = renderInvoiceHtml({
      ...quote,
      items,
      payment: paidUp,
      settings: { ...quote.settings, tax_display },
    });
    // Skips the heading row and the four items. The total holds in each mode, 30.00 − 5.00 + 4.00
    // = 29.00, even where the tax isn't shown.
    expect(rowsOf(html).slice(5)).toEqual([
      'Subtotal | $30.00',
      'Discount | −$5.00',
      ...expected,
      'Total | $29.00',
    ]);
  });

  it('takes its design and its letterhead from the receipt settings', () => {
    const lines = (settings: PaperOptions['settings']) => linesOf(samplePapers({ settings }).render.quote());
    // The blank address must fall back to the organization's, while the phone given here wins.
    // Without the tax number, the branch follows directly after the email.
    const detailed = lines({ design: 'detailed', address: '  ', phone: '555', show_tax_id: false });
    // The line adds up across: 2 × 15.00 − 5.00 + 4.00 = 29.00.
    expect(detailed).toContain('Kettle / KET-1 / Blue | 2 | $15.00 | −$5.00 | $4.00 / 16% | $29.00');
    expect(detailed.slice(0, 5)).toEqual([
      'Corner Shop',
      '12 Market Road',
      '555',
      'shop@example.com',
      'Main',
    ]);
  });
});

describe('the statement', () => {
  it('lists the account, with days that no time zone moves and payments on the shop’s clock', () => {
    // What is left of the receipt, 10.00 − 4.00 = 6.00, is also what the first age column holds.
    expect(rowsOf(render.statement())).toEqual([
      'Receipt | Date | Due | Status | Total | Paid | Balance',
      'SALE-000001 / INV-2026-000001 | 01/03/2026 | 31/03/2026 | Part-paid | $10.00 | $4.00 | $6.00',
      '0–30 days | 31–60 days | 61–90 days | Over 90 days',
      '$6.00 | $0.00 | $0.00 | $0.00',
      'Receipt | Date | Method | Amount',
      'RCV-000001 | 02/03/2026 | Cash | $4.00',
    ]);
    expect(
      pageBreaks(renderStatementHtml({ ...statement, customers: Array(3).fill(statement.customers[0]) })),
    ).toBe(2);
  });

  it('holds the logo once for many customers, where it can’t end the style sheet', () => {
    // Written as it is, this path would close the quoted address, the rule and the style element
    // in turn.
    const settings = {
      ...statement.settings,
      show_logo: true,
      logo_path: 'data:image/png;base64,LOGO")}</style>',
    };
    const html = renderStatementHtml({
      ...statement,
      settings,
      customers: Array(3).fill(statement.customers[0]),
    });
    // One logo and one closing style tag, but an img element for each of the three customers: the
    // picture's data isn't repeated in every letterhead.
    expect([
      html.match(/LOGO/g)?.length,
      html.match(/<\/style>/g)?.length,
      html.match(/<img/g)?.length,
    ]).toEqual([1, 1, 3]);
  });

  it('keeps figures left to right in Arabic, except in a text message', () => {
    const arabic = { ...statement, t: createTranslator({ lang: 'ar' }) };
    // U+2066 and U+2069 open and close a left-to-right isolate. The `s` flag lets the pattern run
    // across lines.
    expect(renderStatementHtml(arabic)).toMatch(
      /\u2066CUS-00001\u2069.*\u2066\$6\.00\u2069.*\u2066SALE-000001\u2069/s,
    );
    expect(renderStatementText(arabic)).not.toContain('\u2066');
    expect(renderStatementText(arabic, 1)).toBe('');
  });
});

describe('the stock issue voucher', () => {
  const item = voucher.items[0]!;
  // Nothing issued, received or returned, and no code or batch, so those parts must vanish from
  // the row.
  const untouched = {
    ...item,
    sku: null,
    batch_no: null,
    quantity_issued: 0,
    quantity_received: 0,
    quantity_returned: 0,
  };
  // Half a minor unit each: every row rounds up to $0.01, but the total is 1.5 rounded once, $0.02
  // and not $0.03.
  const half = { ...untouched, unit: null, quantity_requested: 1, unit_cost: 0.5 };
  // In the first case 30 are issued at 12.5 minor units, which makes 375, though the unit cost
  // prints as $0.13. The untouched item counts as 0 there, because something else on the voucher
  // was issued. In the last case, 30 issued and none received isn't short, as `received_at` is
  // still null.
  const cases: [string, Partial<StockIssueVoucherInput>, string[]][] = [
    [
      'values what was issued, and marks what arrived short',
      { items: [item, untouched] },
      [
        'Item | Asked | Issued | Received | Returned | Unit cost | Value',
        'Flour / FLO-1 · Batch B7 | 40 cup | 30 | 27.5 short | 0.333 | $0.13 | $3.75',
        'Flour | 40 cup | 0 | 0 |  | $0.13 | $0.00',
        'Total at cost | $3.75',
      ],
    ],
    [
      'values what was asked until something is issued, and rounds the total once',
      { items: [half, half, half], consumed: true },
      [
        'Item | Asked | Issued | Unit cost | Value',
        ...Array(3).fill('Flour | 1 |  | $0.01 | $0.01'),
        'Total at cost | $0.02',
      ],
    ],
    [
      'shows no cost to those who may not see it, and nothing as short on its way',
      {
        show_cost: false,
        issue: { ...voucher.issue, received_at: null },
        items: [{ ...untouched, quantity_issued: 30 }],
      },
      ['Item | Asked | Issued | Received', 'Flour | 40 cup | 30 |'],
    ],
  ];
  it.each(cases)('%s', (_, change, rows) => {
    expect(rowsOf(renderStockIssueVoucher({ ...voucher, ...change }))).toEqual(rows);
  });
});

describe('tickets', () => {
  it('the figures of a laundry ticket add up, its fees included', () => {
    // 16.00 + 8.00 − 1.00 = 23.00, and the deposit of 5.00 leaves 18.00.
    expect(rowsOf(render.laundryTicket()).slice(4)).toEqual([
      '2 × Shirt / Wash · White · Ink / Tag T-1 | $16.00',
      'Subtotal | $16.00',
      'Express | $8.00',
      'Discount | −$1.00',
      'Total | $23.00',
      'Deposit | $5.00',
      'Balance | $18.00',
    ]);
  });

  it('a job card names the device and what is owed, on the clock of the shop', () => {
    expect(linesOf(render.jobCard())).toEqual(
      expect.arrayContaining([
        'AWAITING APPROVAL',
        'Device | Phone Acme X1',
        'Received | 02/03/2026, 00:30:00',
        'Promised | 02/03/2026',
        'Parts | $20.00',
        'Labour | $10.00',
        'Deposit | $0.00',
        'Balance | $30.00',
      ]),
    );
  });

  it('a table card has the usual instruction only when the shop has saved none', () => {
    const cards = [{ name: 'Fish & <Chips>', url: 'https://example.com/t/1' }];
    const lines = (instruction?: string) => linesOf(renderTableCards(cards, { name: 'Café', instruction }));
    // An empty instruction is a saved choice and prints nothing. Only a missing one brings the
    // usual text, so the two must not be treated alike.
    expect(lines('')).toEqual(['Café', 'Fish & <Chips>', '[code]', 'https://example.com/t/1']);
    expect(lines()).toContain('Scan to see the menu and order from your table');
  });
});

describe('the atelier', () => {
  it('prints a code that no barcode can hold as text, and the other work orders as usual', () => {
    const accented = { ...workOrder, line: { ...workOrder.line, work_order_code: 'CMDÉ-1-2' } };
    const html = renderWorkOrders([workOrder, accented]);
    // Counts the drawings on each of the two sheets: the accented code loses two of the usual
    // three, and the order beside it keeps its own.
    expect(html.split('</section>', 2).map((sheet) => sheet.split('<svg').length - 1)).toEqual([3, 1]);
    expect(html).toContain('<title>Work orders ORD-000001</title>');
    expect(html).toContain('Priority: <b>RUSH</b> · due');
    expect(pageBreaks(html)).toBe(1);
  });

  // The deposit is 5000, so 4999 is still one minor unit short and 5000 is enough. A collected
  // order is not asked, even with nothing paid.
  it.each([
    [{ paid: 4999 }, true],
    [{ paid: 5000 }, false],
    [{ paid: 0, status: 'collected' }, false],
  ])('asks for the deposit of an order with %o: %s', (change, asked) => {
    const html = renderOrderSlip({ ...orderSlip, order: { ...orderSlip.order, ...change } });
    expect(linesOf(html).includes('Deposit asked: $50.00')).toBe(asked);
  });
});

describe('payslips', () => {
  // Pieces and the year to date have tables of their own, which would mix with the rows compared
  // here.
  const rows = (change: Partial<PayslipInput>) =>
    rowsOf(renderPayslips([{ ...payslip, pieces: [], ytd: null, ...change }]));

  it('the full layout adds up from the basic salary to the net pay', () => {
    // 1,000.00 + 50.00 + 60.00 − 100.00 = 1,010.00 gross, less 180.00 is 830.00 net. The
    // employer's pension stands after the net pay and changes neither.
    expect(rows({})).toEqual([
      'Basic salary | $1,000.00',
      'Transport | $50.00',
      'Piece-rate earnings | $60.00',
      'Unpaid leave | −$100.00',
      'Gross pay | $1,010.00',
      'PAYE | $70.00',
      'Pension (employee) | $80.00',
      'Union dues | $10.00',
      'Advances repaid | $20.00',
      'Total deductions | $180.00',
      'Net pay | $830.00',
      'Pension (employer) | $100.00',
    ]);
  });

  it('a line without statutory figures gets the simple layout, with its net pay even at 0', () => {
    // The salary of 0 has no row, but the net pay of 0 does.
    expect(rows({ components: [], line: { salary: 0, bonus: 500, advances: 500, net: 0 } })).toEqual([
      'Bonus | $5.00',
      'Advances repaid | −$5.00',
      'Net pay | $0.00',
    ]);
  });

  it('names the tax in the language of the payslip, and the rules only if somebody named them', () => {
    // These stand for rules that nobody has named, so neither may reach the paper as it is.
    const { label: rules_label, tax_name } = CUSTOM_RULES;
    const overrides = { fr: { 'printing.payslip.tax': 'Impôt sur le revenu' } };
    const html = renderPayslips(
      [{ ...payslip, tax_name, run: { ...payslip.run, rules_label } }],
      createTranslator({ lang: 'fr', overrides }),
    );
    expect(rowsOf(html).join('\n')).toContain('Impôt sur le revenu');
    expect(html).not.toContain(rules_label);
  });
});

/*
 * Renders whole receipt, quote and statement e-mails and checks the wording a customer reads,
 * mostly in the text part. The samples are built once and shared; each test spreads them into a
 * changed copy and leaves the originals alone, so the tests don't depend on their order.
 */
import { expect, it } from 'vitest';

import { receiptWith } from '../../../testing/sampleDocuments.ts';
import { samplePapers } from '../../../testing/samplePapers.ts';
import { renderInvoiceEmail } from './quote.ts';
import { renderReceiptEmail } from './receipt.ts';
import { renderStatementEmail } from './statement.ts';

const { quote, statement } = samplePapers({ lines: 9 });
const receipt = receiptWith();

it('a receipt on credit names what was paid and what is due, and shows only the end of a gift card', () => {
  const tender = receipt.payments[0]!;
  const { subject, text } = renderReceiptEmail({
    ...receipt,
    sale: { ...receipt.sale, change_due: 0, credit_used: 1000, balance_due: 2089, due_date: '2026-03-31' },
    customer: { name: 'Amina Yusuf', phone: null, loyalty_points: 0 },
    payments: [
      { ...tender, method_name: 'GIFT card', reference: 'GC12345678', amount: 1000 },
      { ...tender, method_name: 'Card', reference: '4111222233334444', amount: 2000 },
    ],
  });
  expect(subject).toBe('Your receipt SAMPLE-000001 from Corner Shop');
  // The greeting takes the first name only.
  expect(text).toContain('Thank you, Amina\n');
  expect(text).toContain('Total: $60.89\n2 Mar 2026, 00:30 · 4 items');
  // The four figures add up to the total: 10.00 + 20.00 + 10.00 + 20.89 = 60.89. The gift card is
  // recognised whatever its capitals, and the reference of the other card is not shown at all.
  expect(text).toContain(
    'PAYMENT\n  GIFT card ••••5678: $10.00\n  Card: $20.00\n  Credit on account: $10.00\n  Balance due: $20.89 · Due by 31 Mar 2026\n\n',
  );
});

it('what is weighed is one item, as at the till', () => {
  const [line] = receipt.items;
  // A fractional quantity counts as one item and a whole one in full: 1 + 6 + 1 = 8.
  const items = [1.234, 6, 0.5].map((quantity) => ({ ...line!, quantity }));
  expect(renderReceiptEmail({ ...receipt, items }).text).toContain(' · 8 items\n');
});

it('a voided receipt says so, and what the receipts hide stays hidden', () => {
  const { text } = renderReceiptEmail(
    receiptWith(
      { tax_display: 'none', show_cashier: false },
      { customer: null, payments: [], sale: { ...receipt.sale, status: 'voided', change_due: 0 } },
    ),
  );
  // The anchor matters: the notice has to be the very first line, above the thanks.
  expect(text).toMatch(/^VOIDED\nThank you for your purchase/);
  expect(text).not.toMatch(/Tax:|Served by|Customer|PAYMENT/);
});

it('a deposit that was paid earlier is no discount', () => {
  // `as const` keeps `kind` and `part` as exact literals, which the type of `work` may require.
  const work = [{ kind: 'repair_job', id: 1, part: 'balance', ref: 'JOB-1', deposits_paid: 100 } as const];
  // A dot matches no line break, so the pattern also fixes the order: the discount, one line, the
  // total, then the deposit. The discount stays at 1.50 and doesn't take in the deposit's 1.00.
  expect(renderReceiptEmail({ ...receipt, work }).text).toMatch(
    /Discount: −\$1\.50\n.*\n.*TOTAL.*\n {2}Deposits paid: −\$1\.00/,
  );
});

it('a quote keeps its usual introduction under a blank message, and warns once it has expired', () => {
  // The message is only spaces, which has to count as no message.
  const { text, html } = renderInvoiceEmail(
    { ...quote, invoice: { ...quote.invoice, effective_status: 'expired' } },
    '  ',
  );
  expect(text).toContain('Dear Amina Yusuf,\n\nPlease find our quotation INV-2026-000001');
  // Two at 15.00 make 30.00, less 5.00 is 25.00, and 16% tax brings it to 29.00.
  expect(text).toContain('Kettle — 2 · $15.00 · $29.00\n    KET-1 · Discount −$5.00 · Tax 16% · Blue');
  expect(text).toContain('This quote ran out on 15 Mar 2026.');
  expect(html).toContain('#b54708');
});

it('a statement lists eight payments at most, and no ages when nothing is owed', () => {
  const owing = renderStatementEmail(statement, 'Hello').text;
  expect(owing).toContain('INV-2026-000001 — 31 Mar 2026 · Part-paid · $6.00\n    1 Mar 2026 · Total $10.00');
  expect(owing).toContain('0–30 days: $6.00');
  // The `g` flag makes `match` return each occurrence, so the length is the number of payments
  // listed.
  expect(owing.match(/Cash: \$4\.00/g)).toHaveLength(8);

  // Clears only what is owed. The payments stay, so their heading must follow "Nothing is owed."
  // directly, with no ages between.
  const owesNothing = { balance: 0, account_balance: 0, cheques: 0, open: [] };
  const customers = [{ ...statement.customers[0]!, ...owesNothing }];
  expect(renderStatementEmail({ ...statement, customers }, 'Hello').text).toContain(
    'Nothing is owed.\n\nRECENT PAYMENTS',
  );
});

/*
 * Checks the printed text of kitchen tickets, move slips, item slips and deposit receipts. Each
 * slip is rendered from small hand-made records, and the HTML is mostly reduced to its visible
 * lines by `linesOf`, so the tests fix wording, order and separators but not markup. The dates
 * share one instant and one time zone, which keeps the results independent of the machine's own
 * clock settings.
 */
import { expect, it } from 'vitest';

import { createTranslator } from '../../../../shared/i18n/translator.ts';
import { linesOf, receiptWith } from '../../../testing/sampleDocuments.ts';
import { loadShippedTexts } from '../../i18n/shippedTexts.ts';
import type { DepositReceipt } from '../../sales/records.ts';
import { renderDepositReceiptHtml, renderDepositReceiptText } from '../receipt/deposit.ts';
import { renderItemSlip, renderKitchenTicket, renderMoveSlip } from './kitchen.ts';

const AT = '2026-03-01T09:05:00.000Z';
/**
 * Lagos is one hour ahead of UTC all year, so 09:05 in `AT` must print as 10:05:00.
 */
const DATES = { locale: 'en-GB', timeZone: 'Africa/Lagos' };
const LOCAL_TIME = '10:05:00';

it('tells the kitchen what to make, on the clock of the shop', () => {
  // The first dish has markup in its name, which must come out as plain text. The second has
  // broken JSON for its modifiers, which must print no modifier instead of failing, and seat 0,
  // which must print no seat. Its share label takes the place of the quantity 0.5.
  const items = [
    {
      name: '<b>Soup',
      quantity: 1.25,
      modifiers_json: '[{"name":"Hot","price":50}]',
      note: 'No nuts',
      seat: 2,
    },
    { name: 'Pizza', quantity: 0.5, share_label: '½ share', modifiers_json: '{', seat: 0 },
  ];
  expect(
    linesOf(renderKitchenTicket({ ticket_no: 'KT-1', order_id: 9, created_at: AT }, items, 58, null, DATES)),
  ).toEqual([
    'KITCHEN',
    'KT-1',
    'Takeaway',
    LOCAL_TIME,
    '---',
    '1.25 × | <b>Soup / + Hot / ! No nuts / Seat 2',
    '| Pizza (½ share)',
    '---',
    'Order 9',
  ]);
});

it('announces a move, and lists a counter’s share of a sale', () => {
  // No `from_table` is given, so the move must start from the counter.
  expect(
    linesOf(
      renderMoveSlip({ order_no: 'O-1', to_table: 'Table 4', waiter_name: 'Sam', at: AT }, 80, null, DATES),
    ),
  ).toEqual(['MOVED', 'Counter → Table 4', 'Order O-1 · Sam', LOCAL_TIME]);
  // In Arabic the arrow points the other way, and each table name stands between the Unicode
  // isolates U+2068 and U+2069, so that its own direction cannot disturb the order of the line.
  loadShippedTexts('ar');
  const arabic = createTranslator({ lang: 'ar' });
  const moved = renderMoveSlip({ order_no: 'O-1', from_table: 'Bar 4', to_table: '9' }, 80, arabic);
  expect(linesOf(moved)[1]).toBe('\u2068Bar 4\u2069 ← \u20689\u2069');
  const sale = { receipt_no: 'S-1', created_at: AT, note: 'No bag' };
  expect(linesOf(renderItemSlip(sale, [{ name: 'Wine', quantity: 1 / 3 }], 'Bar', 80, null, DATES))).toEqual([
    'Bar',
    'S-1',
    LOCAL_TIME,
    '---',
    '0.333 × | Wine',
    '---',
    'No bag',
  ]);
});

it('gives a deposit a receipt that says what is still owed', () => {
  const { t, organization, currency } = receiptWith();
  const deposit = {
    receipt_no: 'DEP-1',
    created_at: AT,
    status: 'voided',
    void_reason: 'Wrong job',
    total: 3000,
    change_due: 0,
    cashier_name: null,
    customer_name: 'Ada',
    lines: [{ source_kind: 'repair_job', ref: 'JOB-4', title: 'JOB-4', amount: 3000, owing_after: 9000 }],
    payments: [{ method_name: 'Card', reference: '1234567890', amount: 3000 }],
  } as DepositReceipt;
  const context = {
    t,
    organization,
    currency,
    deposit,
    paper: 58,
    header: null,
    footer: null,
    logo: null,
    customer: null,
    copyLabel: 'REPRINT',
  } as const;
  // The first three lines are skipped. Amounts are in minor units, so 3000 prints as $30.00; the
  // missing cashier becomes a dash, the card reference keeps its last four digits, and change of 0
  // gets no row.
  expect(linesOf(renderDepositReceiptHtml(context)).slice(3)).toEqual([
    'Deposit receipt',
    'VOIDED',
    'REPRINT',
    '---',
    'Deposit no. | DEP-1',
    'Date | 01/03/2026, 10:05:00',
    'Served by | —',
    'Customer | Ada',
    '---',
    'Job JOB-4',
    'Deposit | $30.00',
    'Still owing | $90.00',
    '---',
    'Deposit taken | $30.00',
    'Card ••••7890 | $30.00',
    '---',
    expect.stringContaining('Keep this receipt'),
    'Voided: Wrong job',
    'DEP-1',
  ]);
  expect(renderDepositReceiptText(context)).toContain(
    'Customer: Ada\n\nJob JOB-4\n  Deposit: $30.00\n  Still owing: $90.00\n\nDeposit taken: $30.00\nPaid (Card ••••7890): $30.00\n\nKeep',
  );
});

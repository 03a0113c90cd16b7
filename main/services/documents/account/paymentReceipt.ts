/*
 * Renders the receipt for money a customer paid on account, including how it was spread over open
 * sales. The payment's allocations become a table, and the part that they don't cover is worked
 * out here and named in a line below it. Two framed boxes show the amount paid and the balance
 * left afterwards, and accountPage puts everything on the shop's receipt paper.
 */
import { isDayAlone } from '../../../../shared/days.ts';
import type { PaymentDetail } from '../../receivables/records.ts';
import { columnTable } from '../columns.ts';
import { copyLabelText, wording } from '../docWords.ts';
import { letterHead } from '../letter.ts';
import type { Letterhead } from '../letterhead.ts';
import { copyMark, line, row, table, typed } from '../page.ts';
import { accountPage, dueBox } from './page.ts';

export type PaymentReceiptContext = Letterhead & { payment: PaymentDetail; copyLabel?: string | null };

/** The receipt for a payment on account, on the paper of the shop's receipts. */
export function renderPaymentReceiptHtml(ctx: PaymentReceiptContext): string {
  const { payment, settings } = ctx;
  const words = wording(ctx);
  const { T, ltr, money } = words;
  // Picks the formatter, not the text: a timestamp that stands for a day alone in the shop's time
  // zone is printed without a time of day. It is applied in the letterhead below.
  const when = isDayAlone(payment.created_at, ctx.currency.timeZone) ? words.date : words.dateTime;

  const allocations = columnTable('lines', payment.allocations, [
    { heading: T('printing.statement.col.receipt'), cell: (sale) => ltr(sale.receipt_no) },
    { heading: T('printing.statement.col.paid'), amount: true, cell: (sale) => money(sale.amount) },
    { heading: T('printing.statement.col.balance'), amount: true, cell: (sale) => money(sale.balance_after) },
  ]);

  // The start value of 0 keeps this valid for a payment without allocations. For a payment of
  // 10000 with allocations of 6000 and 1500, towardsSales is 7500 and other is 2500, which is
  // printed as going to other debts.
  const towardsSales = payment.allocations.reduce((sum, { amount }) => sum + amount, 0);
  const other = payment.amount - towardsSales;

  // The whole allocation block, including the line for other debts, is left out when nothing was
  // allocated. In that case other equals the full payment and would only repeat the amount in the
  // first box.
  return accountPage(words, payment.receipt_no, settings.paper_width, [
    letterHead(ctx, words, T('printing.payment.title'), [
      line('strong', ltr(payment.receipt_no)),
      line('muted', typed(when(payment.created_at))),
      line('strong', payment.is_voided ? T('printing.receipt.voided') : null),
      copyMark(copyLabelText(words.t, ctx.copyLabel)),
    ]),
    line('label', T('printing.payment.received_from')),
    line('strong', typed(payment.customer_name)),
    dueBox(T('printing.payment.amount'), money(payment.amount)),
    table('facts', [
      row(T('printing.payment.method'), typed(payment.method || '—')),
      payment.reference && row(T('printing.payment.reference'), ltr(payment.reference)),
      payment.cashier_name && row(T('printing.payment.taken_by'), typed(payment.cashier_name)),
    ]),
    payment.allocations.length > 0 && [
      line('label', T('printing.payment.applied_to')),
      allocations,
      line('muted', other > 0 && T('printing.statement.other_debts', { amount: money(other) })),
    ],
    dueBox(T('printing.payment.still_owing'), money(payment.balance_after)),
    line('foot muted', settings.footer && typed(settings.footer)),
  ]);
}

/*
 * Renders the order slip: house and customer details, garments, price breakdown, payments and what
 * is left to pay. Totals, paid amount and balance are printed as they come in, not recalculated
 * here, so the caller has to supply figures that agree with each other. Optional parts become
 * false or empty values that drop out of the layout. The finished body goes to the atelier page
 * function together with the chosen paper.
 */
import { html } from '../../../../shared/html.ts';
import type { Translator } from '../../../../shared/i18n/translator.ts';
import type { PaperSize } from '../../../../shared/settings/receipt.ts';
import { wording } from '../docWords.ts';
import type { DocumentCurrency } from '../format.ts';
import { dotted, line, row, table, typed } from '../page.ts';
import { head, heading, page, priorityLabel, qrCode } from './page.ts';

type Text = string | null;

export type OrderSlipInput = {
  house: { name: string; phone?: Text; address?: Text; branch_line?: Text };
  order: {
    order_no: string;
    order_date: string;
    expected_at?: Text;
    priority: string;
    status: string;
    subtotal: number;
    surcharge: number;
    discount: number;
    total: number;
    paid: number;
    balance_due: number;
    deposit_required: number;
    store_credit?: number;
  };
  /** What the handover charged beside the total and took off it, and what came back since. */
  handover?: { storage: number; delivery: number; discount: number; returned: number };
  customer: { name: string; phone?: Text };
  lines: readonly {
    garment_type: string;
    style_description?: Text;
    quantity: number;
    line_total: number;
    fabric?: Text;
  }[];
  /** Oldest first. */
  payments: readonly { created_at: string; kind: string; method_name?: Text; amount: number }[];
  /** Where the client can follow the order. */
  track_url?: Text;
  currency: DocumentCurrency;
};

/** The slip that the client takes home. */
export function renderOrderSlip(
  { house, order, handover, customer, lines, payments, track_url, currency }: OrderSlipInput,
  paper?: PaperSize | null,
  t?: Translator | null,
): string {
  const words = wording({ t, currency });
  const { T, ltr, money, date, dateTime } = words;
  // The order date is shown as a day, but the expected date with its time. Normal priority goes
  // unmentioned, so only a deviation from it stands out.
  const timing = dotted(
    T('printing.fashion.taken', { date: date(order.order_date) }),
    order.expected_at && T('printing.fashion.ready', { date: dateTime(order.expected_at) }),
    order.priority !== 'normal' && priorityLabel(words, order.priority),
  );
  const headLines = [
    line('muted', house.phone && ltr(house.phone)),
    line('muted', house.address && typed(house.address)),
    line('muted', house.branch_line && typed(house.branch_line)),
    heading(T('printing.fashion.order', { order_no: ltr(order.order_no) })),
    line('muted', dotted(typed(customer.name), customer.phone && ltr(customer.phone))),
    line('muted', timing),
    line('box', order.status === 'cancelled' && T('printing.invoice.state.cancelled')),
  ];
  // Without a tracking address there is neither a code nor the line that invites the client to
  // scan it.
  const tracking = track_url && [qrCode(track_url, 84), line('muted', T('printing.fashion.scan_to_follow'))];

  // Style and fabric share one muted line inside the garment's cell, so each garment stays a
  // single table row. The money column holds line_total, the figure for the whole line, next to
  // the quantity.
  const garments = lines.map(({ quantity, garment_type, style_description, fabric, line_total }) => {
    const details = dotted(style_description && typed(style_description), fabric && typed(fabric));
    return row(html`${quantity} × ${typed(garment_type)}${line('muted', details)}`, money(line_total));
  });
  const paymentRows = payments.map(({ created_at, kind, method_name, amount }) => {
    // The raw kind is handed over as the fallback label for kinds that have no translation.
    const kindLabel = words.t.tk(`printing.fashion.payment_kind.${kind}`, {}, kind);
    return row(dotted(typed(date(created_at)), kindLabel, method_name && typed(method_name)), money(amount));
  });
  // Makes a row only for an amount other than zero. The default of 0 covers an order without a
  // handover, where the optional chaining gives undefined. Deductions are negated by the caller
  // and need their own ?? 0 first, because negating undefined gives NaN, which differs from 0 and
  // would print a row. Negating 0 gives -0, which still equals 0 and is skipped.
  const added = (label: string, amount = 0) => amount !== 0 && row(label, money(amount));
  // The deposit is asked for only while the order is open and payments fall short of it. With
  // 20000 required and 5000 paid, the box appears and names the full 20000, not the remaining
  // 15000; once 20000 is paid it disappears.
  const depositDue = order.status === 'open' && order.paid < order.deposit_required;

  // The sums come in two tables with the payments between them: first how the total is made up,
  // then what handover, returns and store credit changed and what remains. Subtotal, total, paid
  // so far and balance are printed even at zero, while the other rows need an amount. Discounts,
  // returns and store credit are stored as positive figures and negated for print, so a discount
  // of 500 shows as minus 500.
  const body = [
    head(house, headLines, tracking),
    table('apart', garments),
    table('sums', [
      row(T('printing.fashion.subtotal'), money(order.subtotal)),
      order.surcharge !== 0 && row(T('printing.fashion.surcharge'), money(order.surcharge)),
      order.discount !== 0 && row(T('printing.fashion.discount'), money(-order.discount)),
      row(T('printing.fashion.total'), money(order.total), 'strong'),
    ]),
    payments.length > 0 && [heading(T('printing.fashion.paid')), table('payments', paymentRows)],
    table('sums', [
      added(T('pos.work_line.storage'), handover?.storage),
      added(T('pos.work_line.delivery_fee'), handover?.delivery),
      added(T('printing.fashion.discount'), -(handover?.discount ?? 0)),
      added(T('sales.list.refund.col_already_returned'), -(handover?.returned ?? 0)),
      added(T('fashion.atelier.store_credit'), -(order.store_credit ?? 0)),
      row(T('printing.fashion.paid_so_far'), money(order.paid)),
      row(T('printing.fashion.balance_to_pay'), money(order.balance_due), 'strong'),
    ]),
    line('box', depositDue && T('printing.fashion.deposit_asked', { amount: money(order.deposit_required) })),
  ];
  return page(words, T('printing.fashion.order', { order_no: order.order_no }), body, paper);
}

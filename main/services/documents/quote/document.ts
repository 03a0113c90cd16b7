/*
 * Renders a quote as a printable page. `renderInvoiceHtml` makes one set of words from the context
 * and hands it to the helpers, so that texts, dates and money are worded alike throughout; the
 * head, the parties, the item table, the totals and the closing then go to `documentPage` in
 * printing order. The quote's effective status decides the stamp and the closing sentence, and the
 * shop's receipt settings decide the design, the tax column and how tax is listed. Optional parts
 * are passed on as false, null or an empty value in the place where they would have stood.
 */
import { type HtmlContent, html } from '../../../../shared/html.ts';
import { paperSpec } from '../../../../shared/printing/paper.ts';
import { subtotalOf } from '../../../../shared/sales/subtotal.ts';
import { columnTable } from '../columns.ts';
import { type DocWords, type Wording, wording } from '../docWords.ts';
import { taxByRate } from '../format.ts';
import { contactLines, day, letterHead } from '../letter.ts';
import { documentPage, line, row, table, typed } from '../page.ts';
import type { DocumentContext } from '../quoteContext.ts';
import { receiptDesign } from '../receipt/parts.ts';
import { quoteCss } from './style.ts';

/** The quote as a pro-forma invoice, in the design of the shop's receipts. */
export function renderInvoiceHtml(ctx: DocumentContext): string {
  const { invoice, customer, settings } = ctx;
  const words = wording(ctx);
  const { T, ltr } = words;
  const { label, note } = statusNote(words, invoice);
  // A draft or sent quote is still open and gets no stamp. Its label from `statusNote` is the
  // document's own title, which the head prints already.
  const closed = invoice.effective_status !== 'draft' && invoice.effective_status !== 'sent';

  const head = letterHead(ctx, words, T('printing.invoice.title'), [
    line('strong', ltr(invoice.invoice_no)),
    line('muted', T('printing.invoice.issued', { date: day(words, invoice.issue_date) })),
    line('muted', T('printing.invoice.valid_until', { date: day(words, invoice.valid_until) })),
    line('stamp', closed && label),
  ]);
  // A missing or empty `preparedBy` prints as a dash, so the label never stands alone.
  const parties = line('parties', [
    line('party', [
      line('label', T('printing.invoice.quoted_to')),
      line('strong', typed(customer.name)),
      contactLines(customer, words),
    ]),
    line('party', [
      line('label', T('printing.invoice.prepared_by')),
      line('name', typed(ctx.preparedBy || '—')),
    ]),
  ]);
  // Lines that are null, empty or only spaces are dropped: extra lines of `' '` and `'Thanks'`
  // with no footer leave just `'Thanks'`.
  const shopLines = [...settings.extra_lines, settings.footer].filter((text) => text?.trim());
  // The note on the quote's state, the shop's lines and the signatures share one block, because
  // the style sheet forbids a page break inside `closing`. Moved out of it, the signatures could
  // land alone on the next page.
  const closing = line('closing', [
    line('muted standing', note),
    shopLines.map((text) => line('muted', typed(text))),
    line('signatures', [
      line('muted', T('printing.invoice.accepted_by')),
      line('muted', T('printing.invoice.date')),
    ]),
  ]);

  return documentPage(words, {
    title: invoice.invoice_no,
    css: quoteCss(words, paperSpec(ctx.paper), receiptDesign(settings)),
    body: [
      head,
      parties,
      itemTable(ctx, words),
      table('totals', totalRows(ctx, words)),
      line('note', invoice.note && typed(invoice.note)),
      closing,
    ],
  });
}

/** The stamp of a quote's state, and the sentence that says what the quote is worth in it. */
export function statusNote(
  words: DocWords,
  { effective_status, valid_until, receipt_no, cancel_reason }: DocumentContext['invoice'],
): { label: string; note: string } {
  // The sentence has to hold on its own, since an open quote shows it without a stamp. A reason or
  // receipt number may be missing, and those states then fall back to a sentence that doesn't
  // mention it.
  const { T, ltr } = words;
  const date = day(words, valid_until);
  switch (effective_status) {
    case 'fulfilled':
      return {
        label: T('printing.invoice.state.invoiced'),
        note: receipt_no
          ? T('printing.invoice.note.fulfilled_on', { receipt_no: ltr(receipt_no) })
          : T('printing.invoice.note.fulfilled'),
      };
    case 'cancelled':
      return {
        label: T('printing.invoice.state.cancelled'),
        note: cancel_reason
          ? T('printing.invoice.note.cancelled_because', { reason: cancel_reason })
          : T('printing.invoice.note.cancelled'),
      };
    case 'expired':
      return {
        label: T('printing.invoice.state.expired'),
        note: T('printing.invoice.note.expired', { date }),
      };
    // Draft, sent and any status not named above end here and are described as open until
    // `valid_until`. A new closed status needs its own case, or it would be stamped with the
    // document's title.
    default:
      return { label: T('printing.invoice.title'), note: T('printing.invoice.note.open', { date }) };
  }
}

function itemTable(
  { items, settings }: DocumentContext,
  { T, ltr, money, qty, deduction }: Wording,
): HtmlContent {
  // The columns are the same on every paper; `quoteCss` adapts them to a roll. A column that is
  // switched off is passed as false.
  return columnTable('lines', items, [
    {
      heading: T('printing.invoice.col.item'),
      cell: ({ name, sku, note }) => [
        typed(name),
        line('muted', sku && ltr(sku)),
        line('muted', note && typed(note)),
      ],
    },
    { heading: T('printing.invoice.col.qty'), amount: true, cell: (item) => qty(item.quantity) },
    { heading: T('printing.invoice.col.unit'), amount: true, cell: (item) => money(item.unit_price) },
    {
      heading: T('printing.invoice.col.discount'),
      amount: true,
      // Zero prints as a dash, so that a line without a discount doesn't look like a deduction of
      // nothing.
      cell: ({ discount_amount }) => (discount_amount ? deduction(discount_amount) : '—'),
    },
    receiptDesign(settings) === 'detailed' && {
      heading: T('printing.invoice.col.tax'),
      amount: true,
      // The rate stands under the amount, as in 1.50 over 10%. A line without tax shows a dash and
      // leaves its rate out, even if one is set.
      cell: ({ tax_amount, tax_rate }) =>
        tax_amount ? [money(tax_amount), line('muted', ltr(`${tax_rate}%`))] : '—',
    },
    { heading: T('printing.invoice.col.amount'), amount: true, cell: (item) => money(item.line_total) },
  ]);
}

function totalRows(ctx: DocumentContext, words: Wording): HtmlContent {
  const { invoice, items, payment } = ctx;
  const { T, money, deduction } = words;
  // `taxIncluded` decides where tax goes. Tax added on top stands above the total, so that the
  // column adds up: 10.00, tax 1.00, total 11.00. Tax already in the prices follows the total as a
  // remark, because above it a customer would add it a second time.
  const { subtotal, taxIncluded } = subtotalOf(invoice, items);
  const dueBy = payment?.due_date && T('printing.invoice.due_by', { date: day(words, payment.due_date) });
  // The last group appears only while the sale made from the quote has a balance. With 30.00 paid
  // and 50.00 open it prints both, and the second `grand` row is then what is still to pay. The
  // due date sits in the same group, so a settled sale shows none.
  return [
    row(T('printing.invoice.subtotal'), money(subtotal)),
    invoice.discount_total !== 0 && row(T('printing.invoice.discount'), deduction(invoice.discount_total)),
    !taxIncluded && taxRows(ctx, words, ['printing.invoice.tax', 'printing.invoice.tax_rate']),
    row(T('printing.invoice.total'), money(invoice.total), 'grand'),
    taxIncluded &&
      taxRows(ctx, words, ['printing.receipt.includes_tax', 'printing.receipt.includes_tax_rate']),
    payment &&
      payment.balance > 0 && [
        payment.returned > 0 && row(T('sales.list.detail.returns'), deduction(payment.returned)),
        row(T('printing.invoice.paid'), money(payment.paid)),
        row(T('printing.invoice.balance_due'), money(payment.balance), 'grand'),
        dueBy && html`<tr><td class="muted" colspan="2">${dueBy}</td></tr>`,
      ],
  ];
}

/**
 * The two texts come as a fixed pair, the first for the whole tax and the second for a single
 * rate, so that wording for added and for included tax can't be mixed.
 */
function taxRows(
  { invoice, items, settings }: DocumentContext,
  { T, money }: Wording,
  [all, each]:
    | ['printing.invoice.tax', 'printing.invoice.tax_rate']
    | ['printing.receipt.includes_tax', 'printing.receipt.includes_tax_rate'],
): HtmlContent {
  if (settings.tax_display === 'none' || invoice.tax_total === 0) return null;
  // An empty list stands for every display but `breakdown`, and also for a breakdown in which no
  // rate was found. Both then print `tax_total` in one row, so tax that was charged is not left
  // out. With rates of 5 and 10 there are two rows instead.
  const rates = settings.tax_display === 'breakdown' ? taxByRate(items) : [];
  if (rates.length === 0) return row(T(all), money(invoice.tax_total));
  return rates.map(({ rate, amount }) => row(T(each, { rate }), money(amount)));
}

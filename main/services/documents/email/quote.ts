import { subtotalOf } from '../../../../shared/sales/subtotal.ts';
import { type DocWords, docWords } from '../docWords.ts';
import { fmt } from '../format.ts';
import type { DocumentContext } from '../quoteContext.ts';
import type { EmailBlock, EmailFact, EmailTable, EmailTotal } from './content.ts';
import { dates, emailBrand, present } from './parts.ts';
import { type RenderedEmail, renderEmail } from './renderEmail.ts';

type Writing = Pick<DocWords, 'T' | 'qty'> & {
  money(amount: number): string;
  day(value: string | null): string;
};

/** `message` is the sender's own, in place of the usual introduction. */
export function renderInvoiceEmail(
  ctx: DocumentContext,
  message?: string | null,
): RenderedEmail & { subject: string } {
  const { invoice, organization, settings, currency, customer, payment, preparedBy, branch } = ctx;
  const { t, T, ltr, qty } = docWords(ctx.t, currency);
  const { day } = dates(t, currency.locale);
  const money = (amount: number) => fmt(amount, currency);
  const writing = { T, money, qty, day };
  const brand = emailBrand(organization, settings);
  const { invoice_no, effective_status } = invoice;
  const values = { invoice_no, business: organization.name, date: day(invoice.valid_until) };
  const total = money(invoice.total);

  const { name, address, email, phone } = customer;
  const quotedTo = present(
    [name, address, email, phone?.trim() && ltr(phone.trim())].map((detail) => detail?.trim()),
  ).join('\n');
  const facts = present<EmailFact>([
    [T('notifications.email.invoice.number'), invoice_no],
    [T('notifications.email.issue_date'), day(invoice.issue_date)],
    [T('notifications.email.valid_until'), values.date],
    quotedTo && [T('printing.invoice.quoted_to'), quotedTo],
    preparedBy && [T('printing.invoice.prepared_by'), preparedBy],
    branch && [T('notifications.email.outlet'), organization.branch_line || branch],
  ]);
  const notes = present([invoice.note?.trim(), standingNote(ctx, writing)]);

  const rendered = renderEmail({
    brand,
    t,
    tone: effective_status === 'cancelled' || effective_status === 'expired' ? 'warning' : 'info',
    eyebrow: T('printing.invoice.title'),
    preheader: T('notifications.email.invoice.preheader', { invoice_no, amount: total }),
    headline: T('notifications.email.invoice.headline', values),
    intro: present([
      name && T('notifications.email.dear', { name }),
      message?.trim() || T('notifications.email.invoice.intro', values),
    ]),
    summary: payment
      ? {
          label: T('printing.invoice.balance_due'),
          value: money(payment.balance),
          caption: `${T('printing.invoice.total')} ${total}`,
        }
      : {
          label: T('printing.invoice.total'),
          value: total,
          caption: T('printing.invoice.valid_until', values),
        },
    blocks: [
      { facts },
      { title: T('printing.receipt.items'), table: itemTable(ctx, writing), totals: totals(ctx, writing) },
      ...notes.map((note): EmailBlock => ({ paragraphs: [note] })),
    ],
    closing: [
      brand.phone
        ? T('notifications.email.invoice.next_phone', { phone: ltr(brand.phone) })
        : T('notifications.email.invoice.next'),
      T('notifications.email.attached'),
    ],
  });
  return { ...rendered, subject: T('notifications.email.invoice.subject', values) };
}

function itemTable({ items }: DocumentContext, { T, money, qty }: Writing): EmailTable {
  return {
    columns: [
      { label: T('printing.invoice.col.item') },
      { label: T('printing.invoice.col.qty'), align: 'center' },
      { label: T('printing.invoice.col.unit'), align: 'end' },
      { label: T('printing.invoice.col.amount'), align: 'end' },
    ],
    rows: items.map((item) => ({
      cells: [item.name, qty(item.quantity), money(item.unit_price), money(item.line_total)],
      note: present([
        item.sku,
        item.discount_amount !== 0 && `${T('printing.invoice.col.discount')} −${money(item.discount_amount)}`,
        item.tax_rate !== 0 && T('printing.invoice.tax_rate', { rate: item.tax_rate }),
        item.note,
      ]).join(' · '),
    })),
  };
}

function totals({ invoice, items, payment }: DocumentContext, { T, money }: Writing): EmailTotal[] {
  const { subtotal, taxIncluded } = subtotalOf(invoice, items);
  const tax = invoice.tax_total !== 0 && {
    label: T(taxIncluded ? 'printing.receipt.includes_tax' : 'printing.invoice.tax'),
    value: money(invoice.tax_total),
  };
  return present<EmailTotal>([
    { label: T('printing.invoice.subtotal'), value: money(subtotal) },
    invoice.discount_total !== 0 && {
      label: T('printing.invoice.discount'),
      value: `−${money(invoice.discount_total)}`,
    },
    !taxIncluded && tax,
    { label: T('printing.invoice.total'), value: money(invoice.total), strong: true },
    taxIncluded && tax,
    payment && { label: T('printing.invoice.paid'), value: money(payment.paid) },
    payment && { label: T('printing.invoice.balance_due'), value: money(payment.balance), strong: true },
  ]);
}

function standingNote({ invoice, payment }: DocumentContext, { T, day }: Writing): string | null {
  const date = day(invoice.valid_until);
  if (invoice.effective_status === 'cancelled') return T('printing.invoice.note.cancelled');
  if (invoice.effective_status === 'expired') return T('printing.invoice.note.expired', { date });
  if (!payment) return T('printing.invoice.note.open', { date });
  return payment.due_date && T('printing.invoice.due_by', { date: day(payment.due_date) });
}

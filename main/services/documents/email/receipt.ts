import type { ReceiptContext, ReceiptPayment } from '../../sales/records.ts';
import { type DocWords, docWords } from '../docWords.ts';
import { fmt, maskReference } from '../format.ts';
import { receiptAmounts } from '../receipt/amounts.ts';
import { depositsPaid, returnedTotal, unitsSold } from '../receipt/parts.ts';
import type { EmailBlock, EmailFact, EmailTotal } from './content.ts';
import { dates, emailBrand, present, saleLinesTable } from './parts.ts';
import { type RenderedEmail, renderEmail } from './renderEmail.ts';

export function renderReceiptEmail(ctx: ReceiptContext): RenderedEmail & { subject: string } {
  const { sale, organization, settings, currency, customer, cashier, branch } = ctx;
  const { t, T } = docWords(ctx.t);
  const { dateTime, day } = dates(t, currency.locale, currency.timeZone);
  const money = (amount: number) => fmt(amount, currency);
  const { receipt_no } = sale;
  const business = organization.name;
  const voided = sale.status === 'voided' || Boolean(sale.voided_at);
  const moment = dateTime(sale.created_at);
  const firstName = customer?.name.trim().split(/\s/)[0];
  const deposits = depositsPaid(ctx);
  const returned = returnedTotal(ctx);
  const { items, subtotal, taxIncluded } = receiptAmounts(sale, ctx.items);
  const tax = sale.tax_total !== 0 &&
    settings.tax_display !== 'none' && {
      label: T(taxIncluded ? 'printing.receipt.includes_tax' : 'printing.receipt.tax'),
      value: money(sale.tax_total),
    };

  const facts = present<EmailFact>([
    [T('notifications.email.receipt_no'), receipt_no],
    [T('printing.receipt.date'), moment],
    branch && [T('notifications.email.outlet'), organization.branch_line || branch],
    settings.show_cashier && cashier && cashier !== '—' && [T('printing.receipt.served_by'), cashier],
    customer && [T('printing.receipt.customer'), customer.name],
  ]);
  const totals = present<EmailTotal>([
    { label: T('printing.receipt.subtotal'), value: money(subtotal) },
    sale.discount_total !== 0 && {
      label: T('printing.receipt.discount'),
      value: `−${money(sale.discount_total)}`,
    },
    sale.points_discount !== 0 && {
      label: T('sales.list.detail.points'),
      value: `−${money(sale.points_discount)}`,
    },
    !taxIncluded && tax,
    { label: T('notifications.email.total'), value: money(sale.total), strong: true },
    taxIncluded && tax,
    deposits !== 0 && { label: T('printing.receipt.deposits_paid'), value: `−${money(deposits)}` },
  ]);
  const dueBy = sale.due_date ? ` · ${T('printing.receipt.due_by', { date: day(sale.due_date) })}` : '';
  const payments = present<EmailFact>([
    ...ctx.payments.map((payment): EmailFact => [paymentLabel(payment, T), money(payment.amount)]),
    sale.change_due > 0 && [T('printing.receipt.change'), money(sale.change_due)],
    sale.credit_used > 0 && [T('printing.receipt.credit_used'), money(sale.credit_used)],
    returned > 0 && [T('sales.list.detail.returns'), `−${money(returned)}`],
    sale.balance_due > 0 && [T('printing.receipt.balance_due'), money(sale.balance_due) + dueBy],
    !!customer?.loyalty_points && [T('notifications.email.loyalty_points'), String(customer.loyalty_points)],
  ]);

  const email = renderEmail({
    brand: emailBrand(organization, settings),
    t,
    tone: voided ? 'error' : 'success',
    eyebrow: voided ? T('printing.receipt.voided') : T('printing.receipt.title'),
    preheader: T('notifications.email.receipt.preheader', { amount: money(sale.total), receipt_no }),
    headline: firstName
      ? T('notifications.email.receipt.headline_name', { name: firstName })
      : T('notifications.email.receipt.headline'),
    intro: [T('notifications.email.receipt.intro', { business })],
    summary: {
      label: T('notifications.email.total'),
      value: money(sale.total),
      caption: `${moment} · ${T('printing.receipt.units', { count: unitsSold(ctx) })}`,
    },
    blocks: present<EmailBlock>([
      { facts },
      {
        title: T('printing.receipt.items'),
        table: saleLinesTable(t, items, money, ctx.currency.locale),
        totals,
      },
      payments.length > 0 && { title: T('printing.receipt.payment'), facts: payments },
    ]),
    closing: present([settings.footer.trim(), T('notifications.email.reply_hint')]),
  });
  return { ...email, subject: T('notifications.email.receipt.subject', { receipt_no, business }) };
}

/** Only a gift card is named by its reference. */
function paymentLabel(
  { method_name, reference }: Pick<ReceiptPayment, 'method_name' | 'reference'>,
  T: DocWords['T'],
): string {
  if (!method_name) return T('printing.receipt.payment');
  return reference && /gift/i.test(method_name) ? `${method_name} ${maskReference(reference)}` : method_name;
}

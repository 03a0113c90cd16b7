import { DEBT_BUCKETS } from '../../../../shared/receivables/credit.ts';
import { besidesSales, type StatementContext, statusLabel } from '../account/statement.ts';
import { docWords } from '../docWords.ts';
import { fmt } from '../format.ts';
import type { EmailBlock, EmailTable } from './content.ts';
import { dates, emailBrand, present } from './parts.ts';
import { type RenderedEmail, renderEmail } from './renderEmail.ts';

const PAYMENTS_SHOWN = 8;

/** The statement of the context's first customer. The caller writes the subject. */
export function renderStatementEmail(ctx: StatementContext, introduction: string): RenderedEmail {
  const { organization, settings, currency } = ctx;
  const { balance, ageing, open, payments } = ctx.customers[0]!;
  const { t, T } = docWords(ctx.t);
  const { day, dayOf } = dates(t, currency.locale, currency.timeZone);
  const money = (amount: number) => fmt(amount, currency);

  const openSales: EmailTable = {
    columns: [
      { label: T('printing.statement.col.receipt') },
      { label: T('printing.statement.col.due') },
      { label: T('printing.statement.col.status') },
      { label: T('printing.statement.col.balance'), align: 'end' },
    ],
    rows: open.map((sale) => ({
      cells: [
        sale.invoice_no || sale.receipt_no,
        day(sale.due_date),
        statusLabel(t, sale.status),
        money(sale.balance_due),
      ],
      note: `${day(sale.sale_date)} · ${T('printing.statement.col.total')} ${money(sale.total)}`,
    })),
  };

  return renderEmail({
    brand: emailBrand(organization, settings),
    t,
    tone: open.some((sale) => sale.status === 'overdue') ? 'warning' : 'info',
    eyebrow: T('printing.statement.title'),
    preheader: T('printing.statement.text_balance', { amount: money(balance) }),
    headline: T('notifications.email.statement.headline', { business: organization.name }),
    intro: present(introduction.split(/\n{2,}/)),
    summary: {
      label: T('printing.statement.balance_due'),
      value: money(balance),
      caption: T('printing.statement.as_of', { date: day(ctx.date) }),
    },
    blocks: present<EmailBlock>([
      {
        title: T('printing.statement.open_sales'),
        ...(open.length > 0 && { table: openSales }),
        paragraphs: besidesSales(ctx.customers[0]!, { T }, money),
      },
      balance > 0 && {
        title: T('printing.statement.ageing'),
        facts: DEBT_BUCKETS.map((bucket) => [T(`printing.statement.age.${bucket}`), money(ageing[bucket])]),
      },
      payments.length > 0 && {
        title: T('printing.statement.recent_payments'),
        facts: payments
          .slice(0, PAYMENTS_SHOWN)
          .map(({ created_at, method, amount }) => [
            present([dayOf(created_at), method]).join(' · '),
            money(amount),
          ]),
      },
    ]),
    closing: [T('printing.statement.footer'), T('notifications.email.attached')],
  });
}

/*
 * Produces customer statements in two forms: printed pages for a list of customers, and a plain
 * text for one of them. Both read the same StatementContext and share besidesSales, which puts
 * into words the part of the account that open sales don't explain. For print, statementOf builds
 * each customer's content, pages combines the results and accountPage adds the frame and styles.
 * The wording is created once per call and handed down, so a run of many customers shares it.
 */
import { type HtmlContent, html } from '../../../../shared/html.ts';
import type { Translator } from '../../../../shared/i18n/translator.ts';
import { DEBT_BUCKETS } from '../../../../shared/receivables/credit.ts';
import type { StatementCustomer } from '../../receivables/records.ts';
import { columnTable } from '../columns.ts';
import { type Wording, wording } from '../docWords.ts';
import { fmt } from '../format.ts';
import { contactLines, day, letterHead } from '../letter.ts';
import { type Letterhead, resolveReceiptLogo } from '../letterhead.ts';
import { line, pages, typed } from '../page.ts';
import { accountPage, dueBox } from './page.ts';

export type StatementContext = Letterhead & { date: string; customers: readonly StatementCustomer[] };

/** Each customer's statement starts on a sheet of its own, always A4. */
export function renderStatementHtml(ctx: StatementContext): string {
  const words = wording(ctx);
  const logo = resolveReceiptLogo(ctx.settings, ctx.branding, ctx.organization.logo_path);
  // Repeating a logo of 2 MiB for 500 customers would make a longer text than can be held, so it goes into the style
  // sheet once, and the letterheads get an empty picture that the style fills.
  const shared = logo && ctx.customers.length > 1;
  // The settings are copied rather than changed, so the caller's context keeps its real logo path.
  // With one customer, or without a logo, the original context is used and the style sheet gets no
  // logo rule.
  const letterhead = shared ? { ...ctx, settings: { ...ctx.settings, logo_path: 'data:,' } } : ctx;
  const statements = ctx.customers.map((customer) => statementOf(customer, letterhead, words));
  const css = shared ? `.logo{content:url("${cssEscaped(logo)}")}` : '';
  return accountPage(words, words.T('printing.statement.title'), 'a4', pages(statements), css);
}

/**
 * Makes an address fit for a quoted CSS url(). Each character outside the listed set becomes a
 * backslash, its hex code point and a space, so a double quote turns into \22 followed by a space
 * and can't end the string early. The space closes the escape; without it, a following digit or
 * letter from a to f would be read as part of the code. The u flag matches characters beyond the
 * basic plane whole, so that codePointAt sees the full value. Base64 data addresses pass through
 * unchanged.
 */
function cssEscaped(address: string): string {
  return address.replace(/[^\w+/=;:,.-]/gu, (character) => `\\${character.codePointAt(0)!.toString(16)} `);
}

/** For a text message, and for the body of the e-mail. */
export function renderStatementText(ctx: StatementContext, position = 0): string {
  // A position outside the list, or an empty list, gives an empty text instead of an error.
  const customer = ctx.customers[position];
  if (!customer) return '';
  const { organization, currency } = ctx;
  const words = wording(ctx);
  const { T } = words;
  // The intro and balance come first, then one line per open sale. With an account balance of 0
  // besidesSales isn't called, so its lines about nothing being open and about cheques appear on
  // the printed statement only.
  return [
    T('printing.statement.text_intro', { name: customer.name, business: organization.name }),
    T('printing.statement.text_balance', { amount: fmt(customer.balance, currency) }),
    ...customer.open.map((sale) =>
      T('printing.statement.text_line', {
        receipt: sale.receipt_no,
        amount: fmt(sale.balance_due, currency),
        due: day(words, sale.due_date),
      }),
    ),
    ...(customer.account_balance !== 0
      ? besidesSales(customer, words, (amount) => fmt(amount, currency))
      : []),
  ].join('\n');
}

/**
 * Says that nothing is owed, or what no sale explains: what the business owes the customer, or the goods that a partner
 * has sold for it. Customers count a cheque as paid when they hand it over.
 */
export function besidesSales(
  { account_balance, open, cheques }: Pick<StatementCustomer, 'account_balance' | 'open' | 'cheques'>,
  { T }: Pick<Wording, 'T'>,
  money: (amount: number) => string,
): string[] {
  // The sign decides the wording. With an account balance of 5000 and open sales of 3500 and 500,
  // other is 1000 and is listed as other debts. With a balance of -2000 and no open sales, other
  // is -2000 and is shown as a credit of 2000, negated so that the customer reads a positive
  // figure.
  const other = account_balance - open.reduce((sum, sale) => sum + sale.balance_due, 0);
  // Conditions that don't hold leave false in the array, and the filter removes exactly those, so
  // the result may be empty. The cheques line is independent of the others and can join any of
  // them.
  return [
    other > 0 && T('printing.statement.other_debts', { amount: money(other) }),
    other < 0 && T('printing.statement.credit', { amount: money(-other) }),
    account_balance === 0 && open.length === 0 && T('printing.statement.nothing_open'),
    cheques > 0 && T('printing.statement.cheques', { amount: money(cheques) }),
  ].filter((text) => text !== false);
}

/**
 * The label for unpaid is passed as the fallback for a status that has no translation of its own.
 */
export function statusLabel({ t, tk }: Translator, status: string): string {
  return tk(`printing.statement.status.${status}`, {}, t('printing.statement.status.unpaid'));
}

function statementOf(customer: StatementCustomer, ctx: StatementContext, words: Wording): HtmlContent {
  const { T, ltr, money } = words;
  const { open, payments, ageing } = customer;
  const dayOf = (value: string | null) => day(words, value);

  const openSales = columnTable('sales', open, [
    {
      heading: T('printing.statement.col.receipt'),
      cell: (sale) => [ltr(sale.receipt_no), line('muted', sale.invoice_no && ltr(sale.invoice_no))],
    },
    { heading: T('printing.statement.col.date'), cell: (sale) => dayOf(sale.sale_date) },
    { heading: T('printing.statement.col.due'), cell: (sale) => dayOf(sale.due_date) },
    { heading: T('printing.statement.col.status'), cell: (sale) => statusLabel(words.t, sale.status) },
    { heading: T('printing.statement.col.total'), amount: true, cell: (sale) => money(sale.total) },
    { heading: T('printing.statement.col.paid'), amount: true, cell: (sale) => money(sale.paid_total) },
    {
      heading: T('printing.statement.col.balance'),
      amount: true,
      cell: (sale) => html`<b>${money(sale.balance_due)}</b>`,
    },
  ]);
  // The table has a single row, the ageing record itself. Headings and cells both come from
  // DEBT_BUCKETS, so each amount stays under its own age, and a new bucket needs a matching
  // translation and a matching key in the record.
  const ages = columnTable(
    'ageing',
    [ageing],
    DEBT_BUCKETS.map((bucket) => ({
      heading: T(`printing.statement.age.${bucket}`),
      cell: () => money(ageing[bucket]),
    })),
  );
  const recentPayments = columnTable('payments', payments, [
    {
      heading: T('printing.statement.col.receipt'),
      cell: ({ receipt_no }) => (receipt_no ? ltr(receipt_no) : '—'),
    },
    { heading: T('printing.statement.col.date'), cell: (payment) => words.date(payment.created_at) },
    { heading: T('printing.statement.col.method'), cell: (payment) => typed(payment.method || '—') },
    { heading: T('printing.statement.col.amount'), amount: true, cell: (payment) => money(payment.amount) },
  ]);

  // The box shows customer.balance, whereas besidesSales works from account_balance; the two
  // fields are not interchangeable here. The open sales label is printed even without open sales,
  // since the lines from besidesSales below it can then say that nothing is open. The payments
  // label goes away together with its table.
  return [
    letterHead(
      ctx,
      words,
      T('printing.statement.title'),
      line('muted', T('printing.statement.as_of', { date: dayOf(ctx.date) })),
    ),
    line('label', T('printing.statement.to')),
    line('name', [
      html`<b>${typed(customer.name)}</b>`,
      customer.code && html` <span class="muted">${ltr(customer.code)}</span>`,
    ]),
    contactLines(customer, words),
    dueBox(T('printing.statement.balance_due'), money(customer.balance)),
    line('label', T('printing.statement.open_sales')),
    open.length > 0 && openSales,
    besidesSales(customer, words, money).map((text) => line('muted', text)),
    line('label', T('printing.statement.ageing')),
    ages,
    payments.length > 0 && [line('label', T('printing.statement.recent_payments')), recentPayments],
    line('foot', [
      line('muted', T('printing.statement.footer')),
      line('muted', ctx.settings.footer && typed(ctx.settings.footer)),
    ]),
  ];
}

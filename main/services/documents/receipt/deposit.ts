/** The receipt for money taken against work that is not handed over yet. */

import { html } from '../../../../shared/html.ts';
import { paperSpec } from '../../../../shared/printing/paper.ts';
import { knowsWhatIsLeft } from '../../../../shared/tradeWork/tradeWork.ts';
import type { DepositLine, DepositReceiptContext } from '../../sales/records.ts';
import { receiptMoment, type Wording, wording, workKindLabel } from '../docWords.ts';
import { maskReference } from '../format.ts';
import { documentPage, dotted, line, plainPageCss, row, table, typed } from '../page.ts';
import { SLIP_CSS } from '../slips/base.ts';
import { badges, tenderLabel } from './parts.ts';
import { textParagraphs } from './text.ts';

/**
 * The width limit keeps the receipt a narrow, centred column on a sheet, while a roll stays below
 * it. A piece of work is not split across pages.
 */
const DEPOSIT_CSS = `main{max-width:130mm;margin:0 auto}
.logo{display:block;max-width:60%;max-height:70px;margin:0 auto 6px}
.kind{margin-top:4px;font-weight:700;letter-spacing:1px;text-transform:uppercase}
.badge{display:inline-block;margin-top:4px;padding:1px 6px;border:1px solid #000;font-size:.8em}
.work{break-inside:avoid}.work+.work{margin-top:4px}
.grand td{padding-top:4px;border-top:1px solid #000;font-size:1.15em;font-weight:700}`;

export function renderDepositReceiptHtml(ctx: DepositReceiptContext): string {
  // The page is put together from four groups, `head`, `facts`, `paid` and `tail`, with the pieces
  // of work between the facts and the payments. Each group is built in printing order, and
  // optional entries hold a false or empty value when there is nothing to show.
  const { deposit, organization, logo, header, footer } = ctx;
  const words = wording(ctx);
  const { T, money, ltr } = words;
  const customer = customerOf(ctx);
  // A voided deposit can still be printed; the status adds a badge to the head and, if a reason
  // was recorded, a sentence at the end.
  const voided = deposit.status === 'voided';

  const head = [
    logo && html`<img class="logo" src="${logo}" alt="">`,
    line('brand', typed(organization.name)),
    line('muted', organization.address && typed(organization.address)),
    line('muted', organization.phone && ltr(organization.phone)),
    line('muted', organization.branch_line && typed(organization.branch_line)),
    line('muted', header && typed(header)),
    line('kind', T('printing.deposit.title')),
    badges(voided, ctx.copyLabel, words),
  ];
  // A cashier without a name prints as a dash, whereas an unknown customer leaves the whole row
  // out.
  const facts = [
    row(T('printing.deposit.number'), html`<b>${ltr(deposit.receipt_no)}</b>`),
    row(T('printing.receipt.date'), typed(receiptMoment(deposit.created_at, ctx.currency))),
    row(T('printing.receipt.served_by'), typed(deposit.cashier_name || '—')),
    customer &&
      row(
        T('printing.receipt.customer'),
        dotted(typed(customer.name), customer.phone && ltr(customer.phone)),
      ),
  ];
  // One deposit can cover several pieces of work, each with its own amount. The title is left out
  // when it only repeats the reference. What is still owed appears only where `knowsWhatIsLeft`
  // says so, since a figure for other work would mislead the customer.
  const work = deposit.lines.map((piece) =>
    line('work', [
      line('strong', workName(piece, words)),
      line('muted', piece.title && piece.title !== piece.ref && typed(piece.title)),
      table('figures', [
        row(T('printing.deposit.deposit'), html`<b>${money(piece.amount)}</b>`),
        knowsWhatIsLeft(piece) && row(T('printing.deposit.still_owing'), money(piece.owing_after)),
      ]),
    ]),
  );
  // The total comes before the ways it was paid, so a deposit of 50.00 may be followed by 20.00 in
  // cash and 30.00 by card. Change gets a row only when there was some.
  const paid = [
    row(T('printing.deposit.total'), money(deposit.total), 'grand'),
    deposit.payments.map((payment) => row(tenderLabel(payment, words), money(payment.amount))),
    deposit.change_due !== 0 && row(T('printing.receipt.change'), money(deposit.change_due)),
  ];
  // The receipt number is repeated at the foot, so both ends of a long roll identify the deposit.
  const tail = [
    T('printing.deposit.keep'),
    voided && deposit.void_reason && T('printing.deposit.voided_because', { reason: deposit.void_reason }),
    footer && typed(footer),
    ltr(deposit.receipt_no),
  ];
  // `DEPOSIT_CSS` has to come last, so that its rules win over those of the plain page and the
  // slips where they are equally specific.
  return documentPage(words, {
    title: deposit.receipt_no,
    css: `${plainPageCss(paperSpec(ctx.paper), words, '12pt')}\n${SLIP_CSS}\n${DEPOSIT_CSS}`,
    body: html`<main>${line('centre', head)}<hr>${table('facts', facts)}<hr>${work}<hr>${table('figures', paid)}<hr>
${tail.map((text) => line('centre muted', text))}</main>`,
  });
}

export function renderDepositReceiptText(ctx: DepositReceiptContext): string {
  // Gives the same deposit as plain text. It shares `customerOf` and `workName` with the HTML
  // version, so a change there shows in both, but its lines are listed separately: a new figure
  // has to be added in each.
  const { deposit, organization, currency } = ctx;
  const words = wording(ctx);
  const { T, money, ltr } = words;
  const customer = customerOf(ctx);
  // Each array is one paragraph: shop, deposit, work, money and closing words. The date falls back
  // to English when the currency has no locale.
  return textParagraphs(
    [organization.name, organization.address, organization.phone, organization.branch_line],
    [
      `${T('printing.deposit.title')} ${ltr(deposit.receipt_no)}`,
      receiptMoment(deposit.created_at, { ...currency, locale: currency.locale || 'en' }),
      customer && T('printing.receipt.customer_name', { name: customer.name }),
    ],
    deposit.lines.flatMap((piece) => [
      workName(piece, words),
      `  ${T('printing.deposit.deposit')}: ${money(piece.amount)}`,
      knowsWhatIsLeft(piece) && `  ${T('printing.deposit.still_owing')}: ${money(piece.owing_after)}`,
    ]),
    [
      `${T('printing.deposit.total')}: ${money(deposit.total)}`,
      ...deposit.payments.map(({ method_name, reference, amount }) => {
        // The reference is masked before it goes into the text. If masking leaves nothing, the
        // filter drops it, and the method's name stands without a trailing space.
        const method = [method_name, maskReference(reference)].filter(Boolean).join(' ');
        return `${T('printing.receipt.paid_with', { method })}: ${money(amount)}`;
      }),
      deposit.change_due > 0 && `${T('printing.receipt.change')}: ${money(deposit.change_due)}`,
    ],
    [
      T('printing.deposit.keep'),
      deposit.cashier_name && T('printing.receipt.served_by_name', { name: deposit.cashier_name }),
    ],
  );
}

function customerOf({ customer, deposit }: DepositReceiptContext): DepositReceiptContext['customer'] {
  // The customer's record comes first, then the name kept on the deposit itself. That name has no
  // phone number, so null is filled in. With neither, the result is null and both versions leave
  // the customer out.
  return customer ?? (deposit.customer_name ? { name: deposit.customer_name, phone: null } : null);
}

function workName({ source_kind, ref }: DepositLine, { t, ltr }: Wording): string {
  // Returns plain text, the kind of work followed by its reference, because the HTML and the text
  // version both use it.
  return `${workKindLabel(t, source_kind)} ${ltr(ref)}`;
}

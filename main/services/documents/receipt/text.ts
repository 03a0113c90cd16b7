/*
 * Writes a sale as plain text in paragraphs: business, sale, items, money and closing lines. Each
 * paragraph is a list in which a line that does not apply is false, null or empty, and one helper
 * filters these out and joins the rest. The wording is made once and handed to the item and money
 * lines, so both format amounts alike. Some figures come from helpers shared with the printed
 * receipt.
 */
import { decimalText } from '../../../../shared/money.ts';
import { roundHalfUp } from '../../../../shared/rounding.ts';
import type { ReceiptContext, ReceiptPayment } from '../../sales/records.ts';
import { dueDay, receiptMoment, type Wording, wording } from '../docWords.ts';
import { fmt, modifierSummary, paymentReference } from '../format.ts';
import { receiptAmounts } from './amounts.ts';
import { receiptCodeCaption, receiptCodeSettings, receiptCodeValue, receiptCodeValues } from './code.ts';
import { depositsPaid, returnedTotal, workHeadings } from './parts.ts';

/**
 * Lets a condition stand directly in a list with `&&`: whatever it yields besides text is dropped
 * later.
 */
type Line = string | false | null | undefined;

/** Paragraphs with an empty line between them. Lines without text are left out. */
export function textParagraphs(...paragraphs: Line[][]): string {
  // Empty strings go too, so a name, a null address, an empty phone and a branch give two lines.
  return paragraphs.map((lines) => lines.filter(Boolean).join('\n')).join('\n\n');
}

/** A sale's receipt for WhatsApp and other text channels. The layout has no say in it. */
export function renderReceiptText(ctx: ReceiptContext): string {
  const { sale, organization, customer, currency, settings, cashier } = ctx;
  const words = wording(ctx);
  const { T } = words;
  return textParagraphs(
    [organization.name, organization.address, organization.phone, organization.branch_line],
    [
      `${T('printing.receipt.title')} ${sale.receipt_no}`,
      sale.status === 'voided' && T('printing.receipt.voided'),
      receiptMoment(sale.created_at, { ...currency, locale: currency.locale || 'en' }),
      customer?.name && T('printing.receipt.customer_name', { name: customer.name }),
    ],
    itemLines(ctx, words),
    moneyLines(ctx, words),
    [settings.footer, codeLine(ctx), T('printing.receipt.served_by_name', { name: cashier })],
  );
}

function itemLines(ctx: ReceiptContext, words: Wording): Line[] {
  const { money, qty } = words;
  const headingOf = workHeadings(ctx, words);
  // An item makes several lines, which are flattened into a single paragraph. The amounts come
  // from `receiptAmounts`, not straight from the context's items.
  return receiptAmounts(ctx.sale, ctx.items).items.flatMap((item) => {
    const modifiers = modifierSummary(item.modifiers_json, money);
    // The price is derived from the line total, so it need not multiply back exactly: 1000 for 3
    // shows 333 each. A quantity of zero takes the line total itself, which avoids a division by
    // zero.
    const each = item.quantity ? roundHalfUp(item.line_total / item.quantity) : item.line_total;
    return [
      headingOf(item),
      item.name,
      modifiers && `  + ${modifiers}`,
      item.serials.length > 0 && `  S/N ${item.serials.join(', ')}`,
      `  ${qty(item.quantity)} × ${money(each)} = ${money(item.line_total)}`,
      item.discount_amount > 0 && `  saved ${money(item.discount_amount)}`,
    ];
  });
}

function moneyLines(ctx: ReceiptContext, { T, money, ltr }: Wording): Line[] {
  const { sale, payments, currency } = ctx;
  const deposits = depositsPaid(ctx);
  const returned = returnedTotal(ctx);
  const { subtotal, taxIncluded } = receiptAmounts(sale, ctx.items);
  // The sign is put inside the left-to-right wrapper, so that it stays in front of the amount in
  // right-to-left text.
  const minus = (amount: number) => ltr(`-${fmt(amount, currency)}`);
  // Names the method, then its reference, then the foreign amount if both its currency and a
  // nonzero amount are known.
  const method = (payment: ReceiptPayment) =>
    [
      payment.method_name || T('printing.receipt.payment').toLowerCase(),
      paymentReference(payment),
      payment.currency &&
        payment.foreign_amount &&
        `${payment.currency} ${decimalText(payment.foreign_amount, currency.decimals)}`,
    ]
      .filter(Boolean)
      .join(' ');
  // The subtotal appears only if it differs from the total. Tax that was added stands above the
  // total as a part of the sum; tax already included stands below it as a remark. What is still
  // owing after deposits never goes under zero, so a balance of −500 shows as 0.
  return [
    subtotal !== sale.total && `${T('printing.receipt.subtotal')}: ${money(subtotal)}`,
    sale.discount_total > 0 && `${T('printing.receipt.discount')}: ${minus(sale.discount_total)}`,
    sale.points_discount > 0 && `${T('sales.list.detail.points')}: ${minus(sale.points_discount)}`,
    sale.tax_total > 0 && !taxIncluded && `${T('printing.receipt.tax')}: ${money(sale.tax_total)}`,
    `${T('printing.receipt.total')}: ${money(sale.total)}`,
    sale.tax_total > 0 && taxIncluded && `${T('printing.receipt.includes_tax')}: ${money(sale.tax_total)}`,
    deposits > 0 && `${T('printing.receipt.deposits_paid')}: ${minus(deposits)}`,
    deposits > 0 && `${T('printing.receipt.still_owing')}: ${money(Math.max(0, sale.balance_due))}`,
    ...payments.map(
      (payment) =>
        `${T('printing.receipt.paid_with', { method: method(payment) })}: ${money(payment.amount)}`,
    ),
    sale.change_due > 0 && `${T('printing.receipt.change')}: ${money(sale.change_due)}`,
    sale.credit_used > 0 && `${T('printing.receipt.credit_used')}: ${money(sale.credit_used)}`,
    returned > 0 && `${T('sales.list.detail.returns')}: ${minus(returned)}`,
    sale.balance_due > 0 && `${T('printing.receipt.on_account')}: ${money(sale.balance_due)}`,
    sale.balance_due > 0 &&
      sale.due_date &&
      T('printing.receipt.due_by', { date: dueDay(ctx, sale.due_date) }),
  ];
}

/** A link or payment details; the receipt number is in the text already. */
function codeLine(ctx: ReceiptContext): Line {
  const code = receiptCodeSettings(ctx.settings.code);
  // Left out here, since the heading of the text has already given this number.
  if (code.content === 'receipt_no') return null;
  const values = receiptCodeValues(ctx);
  const value = receiptCodeValue(code, values);
  const caption = receiptCodeCaption(code, values);
  // Without a value there is no line, even if a caption is set.
  return value && (caption ? `${caption}: ${value}` : value);
}

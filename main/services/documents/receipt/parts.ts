/** What the roll and the sheet receipt have in common. */

import { type Html, type HtmlContent, html } from '../../../../shared/html.ts';
import { usableLocale } from '../../../../shared/i18n/usableLocale.ts';
import { paperSpec } from '../../../../shared/printing/paper.ts';
import { RECEIPT_DESIGNS, type ReceiptDesign } from '../../../../shared/printing/receiptLayout.ts';
import { clamp, roundHalfUp } from '../../../../shared/rounding.ts';
import type { ReceiptSettings } from '../../../../shared/settings/receipt.ts';
import type { ReceiptContext, ReceiptItem, ReceiptPayment } from '../../sales/records.ts';
import { dueDay, receiptMoment, type Wording, wording, workHeading } from '../docWords.ts';
import { fmt, modifierSummary, paymentReference, taxByRate } from '../format.ts';
import { businessContact, resolveReceiptLogo } from '../letterhead.ts';
import { copyMark, dotted, line, row, typed } from '../page.ts';
import { type ReceiptAmounts, receiptAmounts } from './amounts.ts';
import { receiptCodeValues, renderReceiptCodeHtml } from './code.ts';
import { type AppliedLayout, layoutOf, rollWidths } from './layout.ts';

/** A receipt's context with everything that is worked out once for it. */
export type ReceiptParts = ReceiptContext &
  ReceiptAmounts<ReceiptItem> &
  Wording &
  AppliedLayout & {
    /**
     * Has passed through receiptDesign, so a stored value outside RECEIPT_DESIGNS is already
     * 'classic' here.
     */
    design: ReceiptDesign;
    /**
     * Null where there is no logo to print, and identityBlocks then builds no image.
     */
    logo: string | null;
    contact: ReturnType<typeof businessContact>;
    moment: string;
    /** Whether the lines show their prices. */
    prices: boolean;
  };

/**
 * Works out layout, amounts, wording and letterhead once and merges them into one flat object,
 * from which the block functions pick what they need. Where two spreads share a key the later one
 * wins, and the fields named at the end win over all spreads, so a change of order can change what
 * prints.
 */
export function receiptParts(ctx: ReceiptContext): ReceiptParts {
  const { settings, organization } = ctx;
  const applied = layoutOf(settings);
  return {
    ...ctx,
    ...receiptAmounts(ctx.sale, ctx.items),
    ...wording(ctx),
    ...applied,
    design: receiptDesign(settings),
    logo: resolveReceiptLogo(settings, ctx.branding, organization.logo_path),
    contact: businessContact(organization, settings),
    moment: receiptMoment(ctx.sale.created_at, ctx.currency),
    prices: applied.on('item_prices'),
  };
}

export function receiptDesign({ design }: ReceiptSettings): ReceiptDesign {
  return RECEIPT_DESIGNS.includes(design) ? design : 'classic';
}

export function charsPerLine({ characters_per_line, paper_width }: ReceiptSettings): number {
  // A width of 0 or none falls back to the paper's own count. The result is a whole number from 24
  // to 96: 20 becomes 24, 32.4 becomes 32 and 120 becomes 96.
  return clamp(Math.round(characters_per_line || paperSpec(paper_width).charsPerLine), 24, 96);
}

/** What the margins and the text size leave of those on a roll. */
export function charactersAcross(parts: ReceiptParts): number {
  const { printable, column } = rollWidths(parts);
  // The setting counts characters over the whole printable width, so it shrinks with a narrower
  // column and with larger text. 48 characters on 72 mm, with a 52 mm column at scale 100, leave
  // 48 × 52 / 72, about 34.7; at scale 125 about 27.7. The result is not rounded.
  return (charsPerLine(parts.settings) * column * 100) / (printable * parts.layout.font_scale);
}

// Figures

/** With tax, and before the line's discount. */
function grossUnitPrice({ line_total, discount_amount, quantity }: ReceiptItem): number {
  // The discount is added back because line_total is already reduced by it. A line of 3064 with
  // 150 off and quantity 2 gives (3064 + 150) / 2 = 1607. Quantity 0 would divide by zero, so the
  // line total stands in.
  return quantity ? roundHalfUp((line_total + discount_amount) / quantity) : line_total;
}

export function unitPriceShown(item: ReceiptItem, { settings }: ReceiptContext): number {
  return settings.print_tax_inclusive ? grossUnitPrice(item) : item.unit_price;
}

/** As the till counts them: what is weighed or measured is one item. "10.234 items" would read as ten thousand. */
export function unitsSold({ items }: ReceiptContext): number {
  // Quantities 2, 1 and 0.75 count as 2 + 1 + 1 = 4.
  return items.reduce((sum, { quantity }) => sum + (Number.isInteger(quantity) ? quantity : 1), 0);
}

// Lines

/** Gives the heading of a piece of trade work for its first line, and null for every other line. */
export function workHeadings({ work }: ReceiptContext, words: Wording): (item: ReceiptItem) => string | null {
  // The returned function remembers which headings it has given. Call it once per line, in
  // printing order, and make a new one for each rendering, or headings go missing.
  const headed = new Set<string>();
  return ({ source_kind: kind, source_id: id, source_part: part }) => {
    // The part belongs to the key, so two parts of the same job each get a heading of their own.
    const key = `${kind}:${id}:${part}`;
    // The id is compared with null rather than tested for truth, so an id of 0 still counts as a
    // source.
    if (!kind || id === null || !part || headed.has(key)) return null;
    headed.add(key);
    // A line whose piece of work is not in the list is headed by its bare id.
    const ref = work.find((piece) => piece.kind === kind && piece.id === id)?.ref ?? String(id);
    return workHeading(words, { kind, ref, part });
  };
}

/** The rows of all lines, each piece of trade work under its heading. */
export function itemRows(
  parts: ReceiptParts,
  columns: number,
  rowsOf: (item: ReceiptItem) => HtmlContent,
): HtmlContent {
  const headingOf = workHeadings(parts, parts);
  return parts.items.map((item) => {
    const heading = headingOf(item);
    // The heading cell spans the whole table, so columns must match the number of cells that
    // rowsOf puts in a row.
    return [
      heading && html`<tr class="work"><td colspan="${columns}"><b>${heading}</b></td></tr>`,
      rowsOf(item),
    ];
  });
}

export function lineNotes(item: ReceiptItem, { prices, money, qty, ltr, T }: ReceiptParts): HtmlContent {
  // With prices hidden the summary gets no formatter, so that modifiers do not bring amounts back
  // onto the line.
  const modifiers = modifierSummary(item.modifiers_json, prices ? money : undefined);
  return [
    modifiers && ['+ ', typed(modifiers)],
    item.serials.length > 0 && ltr(`S/N ${item.serials.join(', ')}`),
    item.note && typed(item.note),
    item.returned_quantity > 0 && T('printing.receipt.returned', { qty: qty(item.returned_quantity) }),
  ].map((note) => line('note', note));
}

/** Only the detailed design has them. */
export function lineFacts(item: ReceiptItem, { design, prices, money, ltr, T }: ReceiptParts): HtmlContent {
  if (design !== 'detailed') return null;
  // An item with a SKU, no unit and 7.5% tax reads "SAMPLE-1 · Tax 7.5% $2.14". Hidden prices take
  // the tax away and leave "SAMPLE-1".
  const facts = dotted(
    item.sku && ltr(item.sku),
    item.unit && T('printing.receipt.per_unit', { unit: item.unit }),
    prices &&
      item.tax_amount !== 0 &&
      `${T('printing.receipt.tax_rate', { rate: item.tax_rate })} ${money(item.tax_amount)}`,
  );
  return line('note', facts);
}

// Totals and payments

function taxLines({ sale, items, settings, taxIncluded, money, T }: ReceiptParts): Html[] {
  if (settings.tax_display === 'none' || sale.tax_total === 0) return [];
  const rates = settings.tax_display === 'breakdown' ? taxByRate(items) : [];
  const [all, each] = taxIncluded
    ? (['printing.receipt.includes_tax', 'printing.receipt.includes_tax_rate'] as const)
    : (['printing.receipt.tax', 'printing.receipt.tax_rate'] as const);
  // Reached for a plain tax total, and also for a breakdown in which taxByRate finds no rates, so
  // that the tax does not vanish from the receipt.
  if (rates.length === 0) return [row(T(all), money(sale.tax_total))];
  return rates.map(({ rate, amount }) => row(T(each, { rate }), money(amount)));
}

/** What was paid on the sale's work before it was handed over. */
export function depositsPaid({ work }: ReceiptContext): number {
  // Starts from 0, so a sale without trade work has no deposits and totalRows leaves out both
  // deposit rows.
  return work.reduce((sum, piece) => sum + piece.deposits_paid, 0);
}

/** A balance without what came back does not add up. */
export function returnedTotal({ returns }: ReceiptContext): number {
  return returns.reduce((sum, { refund_total }) => sum + refund_total, 0);
}

/**
 * Tax that is added on top stands before the total, as one of its parts. Tax already inside the
 * prices stands after it, as a note on what the total contains; above it, it would look like
 * something still to be added.
 */
export function totalRows(parts: ReceiptParts): HtmlContent {
  const { sale, subtotal, taxIncluded, on, money, deduction, T } = parts;
  // The deposit rows do not ask the layout, so they print wherever this block is rendered. What is
  // still owing is read from balance_due, not subtracted here, and a negative balance shows as 0.
  const deposits = depositsPaid(parts);
  return [
    on('subtotal') && row(T('printing.receipt.subtotal'), money(subtotal)),
    on('discounts') &&
      sale.discount_total !== 0 &&
      row(T('printing.receipt.discount'), deduction(sale.discount_total)),
    on('discounts') &&
      sale.points_discount !== 0 &&
      row(T('sales.list.detail.points'), deduction(sale.points_discount)),
    on('tax') && !taxIncluded && taxLines(parts),
    on('total') && row(T('printing.receipt.total'), money(sale.total), 'grand'),
    on('tax') && taxIncluded && taxLines(parts),
    deposits !== 0 && row(T('printing.receipt.deposits_paid'), deduction(deposits)),
    deposits !== 0 && row(T('printing.receipt.still_owing'), money(Math.max(0, sale.balance_due))),
  ];
}

/** What the customer still owes prints whatever the layout hides. */
export function paymentRows(parts: ReceiptParts): HtmlContent {
  const { sale, payments, on, money, T } = parts;
  // A due date prints only while money is owed. A negative balance still gets its balance row
  // below, but no date.
  const dueBy =
    sale.balance_due > 0 &&
    sale.due_date &&
    T('printing.receipt.due_by', { date: dueDay(parts, sale.due_date) });
  // Only the payments and the change obey the layout. Credit used and balance due do not, which
  // works because layoutOf keeps the payments block in its list even when it is hidden.
  return [
    on('payment_method') &&
      payments.map((payment) =>
        row([tenderLabel(payment, parts), foreignNote(payment, parts)], money(payment.amount)),
      ),
    on('change') && sale.change_due !== 0 && row(T('printing.receipt.change'), money(sale.change_due)),
    sale.credit_used > 0 && row(T('printing.receipt.credit_used'), money(sale.credit_used)),
    sale.balance_due !== 0 && row(T('printing.receipt.balance_due'), money(sale.balance_due), 'strong'),
    dueBy && html`<tr><td colspan="2">${dueBy}</td></tr>`,
  ];
}

/** The payment method, and the end of its reference. */
export function tenderLabel(
  payment: Pick<ReceiptPayment, 'method_name' | 'reference' | 'method_code'>,
  { ltr, T }: Wording,
): HtmlContent {
  const reference = paymentReference(payment);
  return [
    typed(payment.method_name || T('printing.receipt.payment')),
    reference && html` <span class="muted">${ltr(reference)}</span>`,
  ];
}

function foreignNote(payment: ReceiptPayment, { currency, ltr, T }: ReceiptParts): HtmlContent {
  // The note needs currency, amount and rate together; a rate or amount of 0 counts as missing.
  if (!payment.currency || !payment.foreign_amount || !payment.exchange_rate) return null;
  // The symbol is blanked because the text names the foreign currency itself. Decimals and number
  // style remain those of the shop's currency, so 2000 reads 20.00 where that has two decimals.
  const note = T('printing.receipt.foreign_cash', {
    currency: payment.currency,
    amount: ltr(fmt(payment.foreign_amount, { ...currency, symbol: '' })),
    rate: ltr(
      payment.exchange_rate.toLocaleString(usableLocale(currency.locale || 'en'), {
        maximumFractionDigits: 4,
      }),
    ),
  });
  return html` <span class="muted">${note}</span>`;
}

export function savedLine(parts: ReceiptParts): HtmlContent {
  const { sale, items, design, on, money, T } = parts;
  if (design !== 'detailed' || !on('discounts')) return null;
  // The lines' discounts are summed only when the sale carries none of its own. The two are
  // alternatives, so nothing is counted twice.
  const saved = sale.discount_total || items.reduce((sum, item) => sum + item.discount_amount, 0);
  return line('saved', saved !== 0 && T('printing.receipt.you_saved', { amount: money(saved) }));
}

export function returnsLine({ returns, deduction, ltr, T }: ReceiptParts): Html | null {
  // Each return reads like "RET-000001 (−$5.00)". Without returns the joined list is empty, and
  // the line gets no text.
  const list = returns
    .map(({ return_no, refund_total }) => `${ltr(return_no)} (${deduction(refund_total)})`)
    .join(', ');
  return line('muted returns', list && T('printing.receipt.returns', { list }));
}

// The other blocks

/** The blocks that say who the business is. Only a sheet has room for the e-mail address. */
export function identityBlocks({ organization, logo, contact, branch, spec, on, ltr, T }: ReceiptParts) {
  const email = !spec.thermal && organization.email;
  // Contact and branch are checked one by one because the contact block is rendered even when
  // hidden, which lets the branch print alone. The shop's own branch line replaces the branch
  // name, but only on a sale that has a branch.
  return {
    logo: logo && html`<img class="logo" src="${logo}" alt="">`,
    business: line('brand', typed(organization.name)),
    contact: [
      on('contact') && contact.address && typed(contact.address),
      on('contact') && contact.phone && ltr(contact.phone),
      on('contact') && email && ltr(email),
      on('branch') && branch && typed(organization.branch_line || branch),
    ].map((text) => line('muted', text)),
    tax_id: line('muted', contact.tax_id && T('printing.receipt.tax_id', { id: ltr(contact.tax_id) })),
  };
}

export function badges(voided: boolean, copyLabel: string | null, { T }: Wording): HtmlContent {
  // The two marks are independent: a reprint of a voided sale carries both, voided first.
  return [
    line('badges', voided && html`<span class="badge voided">${T('printing.receipt.voided')}</span>`),
    copyMark(copyLabel),
  ];
}

export function loyaltyText({ customer, T }: ReceiptParts): string | null {
  // No customer and a balance of 0 points both give null.
  return customer?.loyalty_points
    ? T('printing.receipt.loyalty_points', { points: customer.loyalty_points })
    : null;
}

export function codeBlock(parts: ReceiptParts): Html | null {
  return renderReceiptCodeHtml(parts.settings.code, receiptCodeValues(parts), parts.spec);
}

export function extraLines({ settings }: ReceiptParts): Html[] {
  // Blank lines are dropped, but the others keep their own leading and trailing spaces.
  return settings.extra_lines.filter((text) => text.trim()).map(typed);
}

/*
 * Builds the HTML page of a receipt on sheet paper. Shared parts are turned into markup per block,
 * then one walk over the layout's order places them. Identity and details merge into a single
 * header, and neighbouring closing blocks are collected into a common frame. The items table is
 * made from a list of columns that grows with the price setting and the design.
 */
import { type HtmlContent, html } from '../../../../shared/html.ts';
import type { ReceiptBlock } from '../../../../shared/printing/receiptLayout.ts';
import type { ReceiptContext, ReceiptItem } from '../../sales/records.ts';
import { documentPage, isEmpty, line, table, typed } from '../page.ts';
import { IDENTITY_BLOCKS, SECTION } from './layout.ts';
import {
  badges,
  codeBlock,
  extraLines,
  identityBlocks,
  itemRows,
  lineFacts,
  lineNotes,
  loyaltyText,
  paymentRows,
  type ReceiptParts,
  receiptParts,
  returnsLine,
  savedLine,
  totalRows,
  unitPriceShown,
} from './parts.ts';
import { sheetCss } from './sheetStyle.ts';

const HEAD_BLOCKS: readonly ReceiptBlock[] = [...IDENTITY_BLOCKS, 'details'];

/** A sale's receipt on A4, A5 or Letter, set like an invoice. */
export function renderSheetReceipt(ctx: ReceiptContext): string {
  const parts = receiptParts(ctx);
  const content = blockContents(parts);
  // The whole head stands where the first of its blocks does, hidden or not.
  const headAt = parts.layout.order.find((block) => HEAD_BLOCKS.includes(block));
  const body: HtmlContent[] = [];
  // Closing blocks wait here until another kind of block or the end of the layout comes.
  let tail: HtmlContent[] = [];
  for (const block of parts.layout.order) {
    const shown = !HEAD_BLOCKS.includes(block) && parts.blocks.includes(block) && content[block];
    // The first head block in the order brings the whole header; the others yield false here and
    // are skipped, so nothing in it prints twice.
    const markup = block === headAt ? head(parts, content) : shown;
    if (isEmpty(markup)) continue;
    if (SECTION[block] === 'tail') {
      tail.push(markup);
    } else {
      // The waiting blocks go out before the new one, which keeps the layout's order. Two closing
      // blocks, the items and one more closing block therefore make two frames.
      body.push(line('tail', tail), markup);
      tail = [];
    }
  }
  // Writes out what is still waiting when the layout ends; without it, closing blocks at the
  // bottom would be lost.
  body.push(line('tail', tail));
  return documentPage(parts, {
    title: ctx.sale.receipt_no,
    css: sheetCss(parts),
    bodyClass: parts.design,
    body,
  });
}

/**
 * Loyalty has its own content only while the customer is switched off, because otherwise it prints
 * under the customer's name.
 */
function blockContents(parts: ReceiptParts): Record<ReceiptBlock, HtmlContent> {
  const { sale, settings, moment, on, ltr, T } = parts;
  return {
    ...identityBlocks(parts),
    promo: line('promo', settings.header && typed(settings.header)),
    details: [
      line('strong', on('receipt_no') && ltr(sale.receipt_no)),
      line('muted', on('timestamp') && typed(moment)),
    ],
    customer: parties(parts),
    items: items(parts),
    totals: table('totals', totalRows(parts)),
    payments: [table('payments', paymentRows(parts)), savedLine(parts), returnsLine(parts)],
    loyalty: line('muted', !on('customer') && loyaltyText(parts)),
    code: on('code') && codeBlock(parts),
    extra_lines: extraLines(parts).map((text) => line('muted', text)),
    footer: [
      line('muted', settings.print_tax_inclusive && T('printing.receipt.prices_include_tax')),
      line('muted', on('footer') && settings.footer && typed(settings.footer)),
    ],
  };
}

/**
 * Title and badges stand beside the identity blocks and print even if those are all hidden.
 * Details are left out of the left side because they belong under the title.
 */
function head(parts: ReceiptParts, content: Record<ReceiptBlock, HtmlContent>): HtmlContent {
  const identity = parts.blocks.filter((block) => block !== 'details' && HEAD_BLOCKS.includes(block));
  return html`<header><div>${identity.map((block) => content[block])}</div><div class="document">
<div class="kind">${parts.T('printing.receipt.title')}</div>${content.details}
${badges(parts.sale.status === 'voided', parts.copyLabel, parts)}</div></header>`;
}

/**
 * Seller and buyer stand side by side. A sale without a customer is shown as a walk-in, as long as
 * the customer is switched on.
 */
function parties(parts: ReceiptParts): HtmlContent {
  const { customer, cashier, on, ltr, T } = parts;
  const soldTo = on('customer') && [
    line('label', T('printing.receipt.sold_to')),
    line('strong', customer ? typed(customer.name) : T('printing.receipt.walk_in')),
    line('muted', on('customer_contact') && customer?.phone && ltr(customer.phone)),
    line('muted', on('loyalty') && loyaltyText(parts)),
  ];
  const servedBy = on('cashier') && [line('label', T('printing.receipt.served_by')), typed(cashier)];
  return line('parties', [line('party', soldTo), line('party', servedBy)]);
}

function items(parts: ReceiptParts): HtmlContent {
  const { design, prices, money, qty, deduction, T } = parts;
  // Title and figure travel as a pair, so headings and cells cannot fall out of step when a column
  // is added.
  type Column = [title: string, figure: (item: ReceiptItem) => string];
  const columns: Column[] = [[T('printing.receipt.qty'), (item) => qty(item.quantity)]];
  if (prices) {
    columns.push(
      [T('printing.receipt.unit'), (item) => money(unitPriceShown(item, parts))],
      [
        T('printing.receipt.discount'),
        (item) => (item.discount_amount ? deduction(item.discount_amount) : '—'),
      ],
    );
    if (design === 'detailed') {
      columns.push([T('printing.receipt.tax'), (item) => (item.tax_amount ? money(item.tax_amount) : '—')]);
    }
    // Added after the optional tax so that the amount stays last. Counting the name, there are 2
    // columns without prices, 5 with them and 6 in the detailed design.
    columns.push([T('printing.receipt.amount'), (item) => money(item.line_total)]);
  }
  const titles = columns.map(([title]) => html`<th class="amount">${title}</th>`);
  const rows = itemRows(parts, 1 + columns.length, (item) => {
    const figures = columns.map(([, figure]) => html`<td class="amount">${figure(item)}</td>`);
    return html`<tr><td>${typed(item.name)}${lineFacts(item, parts)}${lineNotes(item, parts)}</td>${figures}</tr>`;
  });
  return html`<table class="items"><thead><tr><th>${T('printing.receipt.item')}</th>${titles}</tr></thead>
<tbody>${rows}</tbody></table>`;
}

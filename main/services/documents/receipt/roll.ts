/*
 * Builds the HTML page of a sale's receipt for a paper roll. The sale is first turned into shared
 * parts, from which the markup of each block is made; blocks that come out empty are dropped, and
 * the rest are grouped into sections with rules between them. Design, price visibility and the
 * characters that fit across decide how many columns the items table has. The page is then wrapped
 * together with the roll's own style, a repeated receipt number and blank feed lines.
 */
import { type HtmlContent, html } from '../../../../shared/html.ts';
import type { ReceiptBlock } from '../../../../shared/printing/receiptLayout.ts';
import { clamp } from '../../../../shared/rounding.ts';
import type { ReceiptContext, ReceiptItem } from '../../sales/records.ts';
import { documentPage, dotted, isEmpty, line, row, table, typed } from '../page.ts';
import { SECTION, type Section } from './layout.ts';
import {
  badges,
  charactersAcross,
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
  unitsSold,
} from './parts.ts';
import { rollCss } from './rollStyle.ts';

/** With fewer characters across, quantity and price go under the name. */
const FOUR_COLUMN_CHARACTERS = 40;

/**
 * Sections whose leading rule is dropped in the compact design. A section outside this list keeps
 * its rule in every design.
 */
const LIGHTLY_RULED: readonly Section[] = ['items', 'payments', 'loyalty'];

const RULE = html`<hr>`;

/** A sale's receipt for a thermal printer. */
export function renderRollReceipt(ctx: ReceiptContext): string {
  const parts = receiptParts(ctx);
  const { sale, settings, design, layout, on, ltr } = parts;
  const content = blockContents(parts);
  // Empty blocks go before grouping, so that none of them can open a group and draw a rule above
  // nothing.
  const printed = parts.blocks.filter((block) => !isEmpty(content[block]));
  // Positions are compared in the layout's order, not among the printed blocks, so a footer
  // without content still marks the place the code has to come after.
  const endsWithCode =
    printed.includes('code') && layout.order.indexOf('code') > layout.order.indexOf('footer');
  const numberAgain = design !== 'compact' && on('receipt_no') && !endsWithCode;
  // Feed lines are held between 0 and 10: an unset value gives none and 14 gives 10. They come
  // last, below the repeated number.
  return documentPage(parts, {
    title: sale.receipt_no,
    css: rollCss(parts),
    bodyClass: design,
    body: [
      assemble(parts, printed, content),
      line('centre muted number', numberAgain && ltr(sale.receipt_no)),
      Array.from(
        { length: clamp(settings.feed_lines || 0, 0, 10) },
        () => html`<div class="feed">&nbsp;</div>`,
      ),
    ],
  });
}

/** Groups the head blocks, ends the first group with the badges, and puts rules between the sections. */
function assemble(
  parts: ReceiptParts,
  printed: ReceiptBlock[],
  content: Record<ReceiptBlock, HtmlContent>,
): HtmlContent {
  const marks = badges(parts.sale.status === 'voided', parts.copyLabel, parts);
  // Only neighbours share a group. Head, items, head gives three groups, so a layout that splits a
  // section also splits its frame.
  const groups: { section: Section | null; blocks: HtmlContent[] }[] = [];
  for (const block of printed) {
    const last = groups.at(-1);
    if (last?.section === SECTION[block]) last.blocks.push(content[block]);
    else groups.push({ section: SECTION[block], blocks: [content[block]] });
  }
  // The badges join the first head group only, and must be pushed before the groups are turned
  // into markup below. Without a head group they get a head line of their own at the top.
  const firstHead = groups.find(({ section }) => section === 'head');
  firstHead?.blocks.push(marks);

  // The last section that was not null. A group without a section draws no rule and leaves this
  // value alone, so for head, null, items the rule stands directly above the items.
  let previous: Section | null = null;
  const sections = groups.map(({ section, blocks }) => {
    const rule =
      section &&
      previous &&
      section !== previous &&
      (LIGHTLY_RULED.includes(section) ? lightRule(parts) : RULE);
    previous = section ?? previous;
    return [rule, section === 'head' ? line('head', blocks) : blocks];
  });
  return [!firstHead && line('head', marks), sections];
}

/**
 * Gives false instead of a rule in the compact design. Both the section rules and the returns line
 * go through here.
 */
function lightRule({ design }: ReceiptParts): HtmlContent {
  return design !== 'compact' && RULE;
}

function heading({ design }: ReceiptParts, label: string): HtmlContent {
  return design === 'modern' && line('heading', label);
}

/**
 * Makes markup for each block whether or not it will print; the caller picks and orders them. Only
 * the footer text asks the footer switch, while the tax note depends on its own setting.
 */
function blockContents(parts: ReceiptParts): Record<ReceiptBlock, HtmlContent> {
  const { settings, on, T } = parts;
  return {
    ...identityBlocks(parts),
    promo: line('footer', settings.header && typed(settings.header)),
    ...detailsAndCustomer(parts),
    items: items(parts),
    totals: table('totals', totalRows(parts)),
    payments: payments(parts),
    loyalty: line('centre muted', loyaltyText(parts)),
    code: on('code') && codeBlock(parts),
    extra_lines: extraLines(parts).map((text) => line('centre footer', text)),
    footer: [
      line('centre muted', settings.print_tax_inclusive && T('printing.receipt.prices_include_tax')),
      line('centre footer', on('footer') && settings.footer && typed(settings.footer)),
    ],
  };
}

/** A customer who directly follows the details prints as one of them. */
function detailsAndCustomer({ sale, customer, cashier, moment, design, layout, on, ltr, T }: ReceiptParts) {
  // True when the customer comes right after the details, say at places 3 and 4. The customer then
  // prints inside the details, and its own block is left empty so that it does not appear twice.
  const joined = on('details') && layout.order.indexOf('customer') === layout.order.indexOf('details') + 1;
  const who =
    customer &&
    on('customer') &&
    dotted(typed(customer.name), on('customer_contact') && customer.phone && ltr(customer.phone));
  const number = on('receipt_no') && html`<b>${ltr(sale.receipt_no)}</b>`;
  const when = on('timestamp') && typed(moment);

  // Compact has no labelled rows: number and time share one centred line, cashier and joined
  // customer the next.
  if (design === 'compact') {
    const servedBy = on('cashier') && T('printing.receipt.served_by_name', { name: cashier });
    return {
      details: [line('centre', dotted(number, when)), line('centre muted', dotted(servedBy, joined && who))],
      customer: line('centre muted', !joined && who),
    };
  }
  const customerRow = who && row(T('printing.receipt.customer'), who);
  return {
    details: table('facts', [
      number && row(T('printing.receipt.title'), number),
      when && row(T('printing.receipt.date'), when),
      on('cashier') && row(T('printing.receipt.served_by'), typed(cashier)),
      joined && customerRow,
    ]),
    customer: table('facts', !joined && customerRow),
  };
}

function items(parts: ReceiptParts): HtmlContent {
  const { design, prices, T } = parts;
  // Four columns need visible prices, a design other than compact and at least 40 characters
  // across.
  const wide = prices && design !== 'compact' && charactersAcross(parts) >= FOUR_COLUMN_CHARACTERS;
  const figures = [
    (wide || !prices) && T('printing.receipt.qty'),
    wide && T('printing.receipt.price'),
    prices && T('printing.receipt.line_total'),
  ].filter((title) => title !== false);
  // Has to match the cells that each row prints: 4 when wide, 2 when narrow or without prices, and
  // 1 for compact without prices, where the quantity stands before the name.
  const columns = design === 'compact' && !prices ? 1 : 1 + figures.length;
  const titles = html`<thead><tr><th>${T('printing.receipt.item')}</th>${figures.map((title) => html`<th class="amount">${title}</th>`)}</tr></thead>`;
  const rows = itemRows(parts, columns, (item) =>
    design === 'compact' ? compactItem(item, parts) : fullItem(item, parts, wide),
  );
  const counts =
    design === 'detailed' &&
    html`<span>${T('printing.receipt.lines', { count: parts.items.length })}</span>
<span>${T('printing.receipt.units', { count: unitsSold(parts) })}</span>`;
  return [
    heading(parts, T('printing.receipt.items')),
    html`<table class="items">${design !== 'compact' && titles}<tbody>${rows}</tbody></table>`,
    line('counts', counts),
  ];
}

function timesPrice(item: ReceiptItem, parts: ReceiptParts): string {
  return `${parts.qty(item.quantity)} × ${parts.money(unitPriceShown(item, parts))}`;
}

function compactItem(item: ReceiptItem, parts: ReceiptParts): HtmlContent {
  const { prices, money, qty, deduction } = parts;
  const notes = lineNotes(item, parts);
  if (!prices) return html`<tr><td>${qty(item.quantity)} × ${typed(item.name)}${notes}</td></tr>`;
  // The leading space parts the discount from the price, since both stand in the same note.
  const discount = item.discount_amount !== 0 && ` ${deduction(item.discount_amount)}`;
  return row(
    [typed(item.name), line('note', [timesPrice(item, parts), discount]), notes],
    money(item.line_total),
  );
}

function fullItem(item: ReceiptItem, parts: ReceiptParts, wide: boolean): HtmlContent {
  const { design, prices, money, qty, deduction, T } = parts;
  const name = [
    typed(item.name),
    lineFacts(item, parts),
    line('note', prices && !wide && timesPrice(item, parts)),
    lineNotes(item, parts),
  ];
  // Without prices the quantity is the only figure, and the discount is left out with the other
  // amounts.
  if (!prices) return row(name, qty(item.quantity));

  // Same order as the column titles. When narrow, quantity and price have already gone into the
  // name cell.
  const figures = [
    ...(wide ? [qty(item.quantity), money(unitPriceShown(item, parts))] : []),
    money(item.line_total),
  ];
  const label = design === 'detailed' ? 'printing.receipt.you_save' : 'printing.receipt.discount';
  // A discount adds a second row across the full table: a span of 4 when wide, 2 when narrow.
  return [
    html`<tr><td>${name}</td>${figures.map((figure) => html`<td class="amount">${figure}</td>`)}</tr>`,
    item.discount_amount !== 0 &&
      html`<tr><td class="note discount" colspan="${1 + figures.length}">${T(label)} ${deduction(item.discount_amount)}</td></tr>`,
  ];
}

/**
 * The heading appears only with tenders and the light rule only with returns, so neither is left
 * standing alone.
 */
function payments(parts: ReceiptParts): HtmlContent {
  const tenders = table('payments', paymentRows(parts));
  const returns = returnsLine(parts);
  return [
    tenders && [heading(parts, parts.T('printing.receipt.paid')), tenders],
    savedLine(parts),
    returns && [lightRule(parts), returns],
  ];
}

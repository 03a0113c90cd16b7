/*
 * Renders the voucher that goes with stock issued from a warehouse, as a complete HTML page for a
 * sheet or a thermal roll. The input is turned once into words and a paper specification, and the
 * helpers below build the facts, the item table, the signatures and the style sheet from these.
 * The same voucher serves at each stage of an issue: what has not happened yet is left blank, and
 * the costs follow the requested quantities until something has been issued. Nothing is read from
 * or written to the database here.
 */
import { type HtmlContent, html } from '../../../shared/html.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import { roundMoney } from '../../../shared/money.ts';
import { type PaperSpec, paperSpec } from '../../../shared/printing/paper.ts';
import type { PaperSize } from '../../../shared/settings/receipt.ts';
import { columnTable, rollLinesCss, TABLE_CSS } from './columns.ts';
import { type DocWords, type Wording, wording } from './docWords.ts';
import type { DocumentCurrency } from './format.ts';
import { contactLines } from './letter.ts';
import { documentPage, dotted, line, paperCss, typed, WORKSHOP_FONT } from './page.ts';

type Text = string | null;

export type StockIssueVoucherInput = {
  business: { name: string; address?: Text; phone?: Text };
  issue: {
    issue_no: string;
    status_label: string;
    purpose: string;
    from_warehouse_name: Text;
    /** The receiving warehouse, else the department. */
    destination: Text;
    /**
     * Printed beside the destination only where the two differ.
     */
    department?: Text;
    note?: Text;
    needed_by?: Text;
    created_at: string;
    requested_by_name?: Text;
    approved_by_name?: Text;
    approved_at?: Text;
    issued_by_name?: Text;
    issued_at?: Text;
    collector?: Text;
    received_by_name?: Text;
    received_at?: Text;
    discrepancy_note?: Text;
  };
  items: readonly VoucherItem[];
  /** The goods go to a department that uses them up, so they are never received. */
  consumed: boolean;
  /**
   * Governs the unit cost and value columns as well as the total row, so without it no cost
   * appears on the paper.
   */
  show_cost: boolean;
  currency: DocumentCurrency;
  paper?: PaperSize | null;
  t?: Translator | null;
};

/** The quantities and the cost, which may hold parts of a minor unit, count in the line's `unit`. */
export type VoucherItem = {
  name: string;
  sku?: Text;
  batch_no?: Text;
  unit?: Text;
  quantity_requested: number;
  quantity_issued: number;
  quantity_received: number;
  quantity_returned: number;
  /**
   * Kept unrounded, since it is multiplied by a quantity first; rounding waits until an amount is
   * printed.
   */
  unit_cost: number;
};

/**
 * Without a paper size the voucher is laid out for A4.
 */
export function renderStockIssueVoucher(input: StockIssueVoucherInput): string {
  const { business, issue } = input;
  const words = wording(input);
  const { T, ltr } = words;
  const spec = paperSpec(input.paper ?? 'a4');
  // The caption is made together with the text, so a missing or empty note does not leave a
  // caption standing alone.
  const box = (caption: string, text?: Text) => line('box', text && [line('strong', caption), typed(text)]);

  const head = html`<header><div><h1>${typed(business.name)}</h1>
${contactLines({ address: business.address, phone: business.phone }, words)}</div>
<div class="document"><h2>${T('printing.stock_issue.heading')}</h2>
${line('strong', ltr(issue.issue_no))}${line('muted', issue.status_label)}</div></header>`;

  return documentPage(words, {
    title: T('printing.stock_issue.title', { number: issue.issue_no }),
    css: voucherCss(words, spec),
    bodyClass: `paper-${spec.size}`,
    body: [
      head,
      facts(input, words),
      itemTable(input, words),
      box(T('printing.stock_issue.note'), issue.note),
      box(T('printing.stock_issue.short_on_arrival'), issue.discrepancy_note),
      signatures(input, words),
    ],
  });
}

function facts({ issue }: StockIssueVoucherInput, { T, date, dateTime }: DocWords): HtmlContent {
  const { destination, department } = issue;
  // A missing value becomes an empty text, so the label still prints with a blank beside it. Facts
  // that should vanish instead, such as `needed_by`, have to be tested before the call.
  const fact = (label: string, value: Text) =>
    line('fact', html`<span>${label}</span> ${typed(value ?? '')}`);
  // A destination "Store 2" with department "Bakery" reads "Store 2 (Bakery)"; where the
  // destination is the department itself, it is named once. Any purpose other than `sales` is
  // worded as processing.
  return line('facts', [
    fact(T('printing.stock_issue.from'), issue.from_warehouse_name),
    fact(
      T('printing.stock_issue.to'),
      department && department !== destination ? `${destination ?? ''} (${department})` : destination,
    ),
    fact(
      T('printing.stock_issue.for'),
      T(`printing.stock_issue.purpose.${issue.purpose === 'sales' ? 'sales' : 'processing'}`),
    ),
    fact(T('printing.stock_issue.asked_on'), dateTime(issue.created_at)),
    issue.needed_by && fact(T('printing.stock_issue.needed_by'), date(issue.needed_by)),
  ]);
}

function itemTable(
  { issue, items, consumed, show_cost }: StockIssueVoucherInput,
  { T, ltr, money, qty }: Wording,
): HtmlContent {
  // One issued line switches the whole voucher from requested to issued quantities. From then on a
  // line with nothing issued counts as 0, not as what was asked for.
  const issued = items.some((item) => item.quantity_issued > 0);
  // With 10 requested at a cost of 250, the line is worth 2500 before the issue; if 8 are then
  // issued, it is worth 2000.
  const value = (item: VoucherItem) =>
    (issued ? item.quantity_issued : item.quantity_requested) * item.unit_cost;
  // Adds the unrounded values, so the total can differ from the sum of the printed rows. Three
  // lines worth 33.4 each print as 33, but total 100.2 and print as 100.
  const total = items.reduce((sum, item) => sum + value(item), 0);
  // Called only once the issue has a `received_at`; before that, goods still on their way would
  // all look short. With 10 issued and 8 received, the 8 is marked as short.
  const received = ({ quantity_received, quantity_issued }: VoucherItem) => [
    qty(quantity_received),
    quantity_received < quantity_issued && html` <b>${T('printing.stock_issue.short')}</b>`,
  ];
  const figure = (heading: string, cell: (item: VoucherItem) => HtmlContent) => ({
    heading,
    amount: true,
    cell,
  });

  // The conditions decide which columns this voucher has: no received column for goods that are
  // consumed, a returned column only if some line has a return, and the cost columns only with
  // `show_cost`. The issued and received columns keep their place before the event, with empty
  // cells.
  return columnTable(
    'lines',
    items,
    [
      {
        heading: T('printing.stock_issue.col.item'),
        cell: ({ name, sku, batch_no }) => [
          typed(name),
          line(
            'muted',
            dotted(sku && ltr(sku), batch_no && T('printing.stock_issue.batch', { batch: ltr(batch_no) })),
          ),
        ],
      },
      figure(T('printing.stock_issue.col.asked'), (item) => [
        qty(item.quantity_requested),
        item.unit && [' ', typed(item.unit)],
      ]),
      figure(T('printing.stock_issue.col.issued'), (item) => issued && qty(item.quantity_issued)),
      !consumed &&
        figure(T('printing.stock_issue.col.received'), (item) => issue.received_at && received(item)),
      items.some((item) => item.quantity_returned > 0) &&
        figure(
          T('printing.stock_issue.col.returned'),
          (item) => item.quantity_returned > 0 && qty(item.quantity_returned),
        ),
      show_cost &&
        figure(T('printing.stock_issue.col.unit_cost'), (item) => money(roundMoney(item.unit_cost))),
      show_cost && figure(T('printing.stock_issue.col.value'), (item) => money(roundMoney(value(item)))),
    ],
    show_cost && { label: T('printing.stock_issue.total_at_cost'), figure: money(roundMoney(total)) },
  );
}

function signatures({ issue, consumed }: StockIssueVoucherInput, { T, dateTime }: DocWords): HtmlContent {
  // A missing name leaves the signer's line blank, and the date joins the label only when there is
  // one.
  const signature = (label: string, name?: Text, at?: Text) =>
    line('signature', [
      line('signer', typed(name ?? '')),
      line('caption', [
        line('muted', dotted(label, at && typed(dateTime(at)))),
        line('muted', T('printing.stock_issue.signature')),
      ]),
    ]);
  // The collector is optional and shares the issue date, as no separate time of collection is
  // passed in. For consumed goods the received signature stays but its date is withheld, since
  // they are not received as stock.
  return line('signatures', [
    signature(T('printing.stock_issue.requested_by'), issue.requested_by_name, issue.created_at),
    signature(T('printing.stock_issue.approved_by'), issue.approved_by_name, issue.approved_at),
    signature(T('printing.stock_issue.issued_by'), issue.issued_by_name, issue.issued_at),
    issue.collector && signature(T('printing.stock_issue.collected_by'), issue.collector, issue.issued_at),
    signature(
      T('printing.stock_issue.received_by'),
      issue.received_by_name,
      consumed ? null : issue.received_at,
    ),
  ]);
}

function voucherCss({ font }: DocWords, spec: PaperSpec): string {
  const small = spec.size === 'a5';
  // Appended at the end of the style sheet for thermal paper, because rules of equal weight are
  // won by the later one. Moved further up, these sizes and single-column layouts would lose to
  // the general rules.
  const narrow = `body{font-size:7.5pt}
header{display:block}
h1{font-size:12pt}h2{font-size:10pt}
.muted{font-size:7pt}
.document{max-width:none;margin-top:8px;text-align:start}
.facts{grid-template-columns:1fr}
td,th{padding:2px}th{font-size:6.5pt}
.signatures{grid-template-columns:1fr 1fr}
${rollLinesCss(spec.size === 58 ? 2 : 3)}`;
  // Each signature spans two rows of the outer grid and borrows them through `subgrid`, so signing
  // lines and captions stay level across a row even when one caption wraps. On sheets there are
  // four to a row, so a fifth, the collector's, makes the last one wrap.
  return `${paperCss(spec, small ? '8mm' : '12mm')}
body{font-family:${font(WORKSHOP_FONT)};font-size:${small ? 9 : 10}pt;line-height:1.4}
header{display:flex;justify-content:space-between;align-items:flex-start;gap:24px}
h1,h2{margin:0 0 2px;line-height:1.25}h1{font-size:16pt}h2{font-size:12pt}
.document{flex:none;max-width:50%;text-align:end}
.muted{font-size:8.5pt;color:#444}
.facts{display:grid;grid-template-columns:1fr 1fr;gap:3px 24px;margin:16px 0 12px}
.fact{display:flex;gap:8px}.fact span{flex:none;min-width:6em;font-weight:600}
${TABLE_CSS}
td,th{padding:4px 5px;border-bottom:1px solid #ddd}
th{border-color:#111;font-size:8pt;text-transform:uppercase}
${small || spec.thermal ? 'th.amount{white-space:normal}' : '.amount{padding-inline-start:14px}'}
.total td{border-bottom:0}
.box{margin-top:10px;padding:6px 8px;border:1px solid #111;border-radius:6px;break-inside:avoid}
.signatures{display:grid;grid-template-columns:repeat(4,1fr);gap:16px;margin-top:36px;break-inside:avoid}
.signature{display:grid;grid-row:span 2;grid-template-rows:subgrid;row-gap:2px}
.signer{display:flex;align-items:flex-end;min-height:28px;border-bottom:1px solid #111}
.caption bdi{display:inline-block}
${spec.thermal ? narrow : ''}`;
}

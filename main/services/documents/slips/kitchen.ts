/** The slips that tell a kitchen, a bar or a counter what to make. Pass the business's dates. */

import { type Html, type HtmlContent, html } from '../../../../shared/html.ts';
import { sayAgain } from '../../../../shared/i18n/sayAgain.ts';
import type { Translator } from '../../../../shared/i18n/translator.ts';
import { hasCount, lineName } from '../../../../shared/restaurant/tableOrder.ts';
import type { PaperSize } from '../../../../shared/settings/receipt.ts';
import { type DocumentDates, type DocWords, docWords } from '../docWords.ts';
import { modifierSummary } from '../format.ts';
import { dotted, line, table, typed } from '../page.ts';
import { base } from './base.ts';

type Text = string | null;

export type SlipItem = { name: string; quantity: number; modifiers_json?: Text; note?: Text };

/** `share_label` marks a dish that a split bill divided between guests. */
export type KitchenTicketItem = SlipItem & {
  share_label?: Text;
  seat?: number | null;
  moved_to?: Text;
  /** The kitchen may have had it before, and it is not to be made twice. */
  reprint?: boolean;
};

export type KitchenTicketHead = {
  ticket_no: string;
  created_at: string;
  order_id: number;
  order_no?: Text;
  station?: Text;
  table_name?: Text;
  waiter_name?: Text;
  /** For dishes that are not to be made after all: what is left of their ticket, which may be printed only later. */
  still_wanted?: readonly KitchenTicketItem[];
};

export type TableMove = {
  order_no: string;
  from_table?: Text;
  to_table: Text;
  waiter_name?: Text;
  at?: Text;
  /** A ticket can also hold dishes of guests who stay. */
  dishes?: readonly KitchenTicketItem[];
};

export type SlipSale = {
  receipt_no: string;
  created_at: string;
  note?: Text;
  cashier?: Text;
  customer?: Text;
  /** The printer has had these items before, and they are not to be made twice. */
  reprint?: boolean;
};

export function renderKitchenTicket(
  ticket: KitchenTicketHead,
  items: readonly KitchenTicketItem[],
  paper?: PaperSize | null,
  t?: Translator | null,
  dates?: DocumentDates,
): string {
  const words = docWords(t, dates);
  const { T, ltr, time } = words;
  // Said once where it holds for the whole slip.
  const reprint = items.length > 0 && items.every((item) => item.reprint);
  const marked = reprint ? items.map((item) => ({ ...item, reprint: false })) : items;
  const head = [
    line('brand', ticket.still_wanted && T('printing.ticket.cancelled')),
    line('brand', reprint && T('printing.receipt.reprint')),
    line('brand', typed(ticket.station || T('printing.ticket.kitchen'))),
    line('big', ltr(ticket.ticket_no)),
    line(
      'table',
      dotted(
        typed(ticket.table_name || T('printing.ticket.takeaway')),
        ticket.waiter_name && typed(ticket.waiter_name),
      ),
    ),
    line('muted', typed(time(ticket.created_at))),
  ];
  const rows = (dishes: readonly KitchenTicketItem[]) =>
    table(
      'items',
      dishes.map((item) => dishRow(item, words)),
    );
  const left = ticket.still_wanted && rows(ticket.still_wanted);
  const order = T('printing.ticket.order', { order_no: ltr(ticket.order_no || String(ticket.order_id)) });
  return base(
    words,
    ticket.ticket_no,
    paper,
    html`${line('centre', head)}<hr>${rows(marked)}${left && html`<hr>${line('big', T('printing.ticket.still_wanted'))}${left}`}
<hr>${line('centre muted', order)}`,
  );
}

export function renderMoveSlip(
  move: TableMove,
  paper?: PaperSize | null,
  t?: Translator | null,
  dates?: DocumentDates,
): string {
  const words = docWords(t, dates);
  const { T, ltr, isolated, time } = words;
  const counter = T('printing.move.counter');
  const tables = { from: isolated(move.from_table || counter), to: isolated(move.to_table || counter) };
  const head = line('centre', [
    line('brand', T('printing.move.moved')),
    line('big', T('printing.move.from_to', tables)),
    line(
      'order',
      dotted(
        T('printing.ticket.order', { order_no: ltr(move.order_no) }),
        move.waiter_name && typed(move.waiter_name),
      ),
    ),
    line('muted', typed(time(move.at || new Date()))),
  ]);
  const dishes = table(
    'items',
    move.dishes?.map((dish) => dishRow(dish, words)),
  );
  const body = html`${head}${dishes && html`<hr>${dishes}`}`;
  return base(words, T('printing.move.title', { order_no: move.order_no }), paper, body);
}

/** The items of a sale that one printer is for. `heading` is that printer's name. */
export function renderItemSlip(
  sale: SlipSale,
  items: readonly SlipItem[],
  heading: string,
  paper?: PaperSize | null,
  t?: Translator | null,
  dates?: DocumentDates,
): string {
  const words = docWords(t, dates);
  const head = [
    line('brand', sale.reprint && words.T('printing.receipt.reprint')),
    line('brand', typed(heading)),
    line('big', words.ltr(sale.receipt_no)),
    line('customer', sale.customer && typed(sale.customer)),
    line('muted', dotted(typed(words.time(sale.created_at)), sale.cashier && typed(sale.cashier))),
  ];
  const rows = items.map((item) => itemRow(`${words.qty(item.quantity)} ×`, item));
  const note = sale.note && html`<hr><div>${typed(sale.note)}</div>`;
  return base(words, sale.receipt_no, paper, html`${line('centre', head)}<hr>${table('items', rows)}${note}`);
}

function dishRow(item: KitchenTicketItem, words: DocWords): Html {
  return itemRow(
    hasCount(item) ? `${words.qty(item.quantity)} ×` : '',
    { ...item, name: lineName(item, (english) => sayAgain(words.t, english)) },
    item.reprint && html`<b>${words.T('printing.receipt.reprint')}</b>`,
    item.seat ? words.T('printing.ticket.seat', { seat: item.seat }) : null,
    item.moved_to != null &&
      html`<b>${words.arrow} ${typed(item.moved_to || words.T('printing.move.counter'))}</b>`,
  );
}

function itemRow(quantity: string, item: SlipItem, ...places: HtmlContent[]): Html {
  const modifiers = modifierSummary(item.modifiers_json);
  const notes = [modifiers && ['+ ', typed(modifiers)], item.note && ['! ', typed(item.note)], ...places];
  return html`<tr><td class="big quantity">${quantity}</td>
<td class="big">${typed(item.name)}${notes.map((note) => line('muted', note))}</td></tr>`;
}

/*
 * Renders a laundry ticket and its garments as one HTML string for a slip printer or page. A
 * single set of words, made from the translator and the currency, words and formats the rows, and
 * is also handed to the shared ticket helpers, so labels, dates and amounts agree across the slip.
 * The customer's facts, the garments and the charges are built first, then joined between rules
 * and passed to `base` with the paper size. The amounts are read from the ticket as stored;
 * nothing is added up here.
 */
import { html } from '../../../../shared/html.ts';
import type { Translator } from '../../../../shared/i18n/translator.ts';
import type { PaperSize } from '../../../../shared/settings/receipt.ts';
import type { Tables } from '../../../db/tables.ts';
import { wording } from '../docWords.ts';
import type { DocumentCurrency } from '../format.ts';
import { dotted, line, row, table, typed } from '../page.ts';
import { base } from './base.ts';
import {
  customerRows,
  moneyTable,
  type TicketBusiness,
  type TicketCustomer,
  ticketHead,
} from './serviceTicket.ts';

/** They are in the total but not in the subtotal. */
const FEES = ['express_fee', 'pickup_fee', 'delivery_fee'] as const;

type Ticket = Tables['laundry_tickets'];
type Item = Tables['laundry_ticket_items'];

/**
 * The fees, the ready time and the instructions are optional, so a caller may leave them out. A
 * fee that is absent prints like a fee of 0, with no row, and an absent ready time prints as a
 * dash.
 */
export type PrintedLaundryTicket = TicketCustomer &
  Pick<Ticket, 'ticket_no' | 'received_at' | 'subtotal' | 'discount' | 'total' | 'deposit' | 'balance_due'> &
  Partial<Pick<Ticket, 'expected_at' | 'special_instructions' | (typeof FEES)[number]>> & {
    /**
     * Passed on to `moneyTable`, which takes a missing value as 0.
     */
    returned?: number;
    /**
     * When missing, `moneyTable` works it out as the total less what was returned.
     */
    charged?: number;
  };

export type PrintedLaundryItem = Pick<Item, 'quantity' | 'garment_name' | 'service_name' | 'line_total'> &
  Partial<Pick<Item, 'color' | 'brand' | 'stain_notes' | 'damage_notes' | 'tag_no'>>;

export function renderLaundryTicket(
  ticket: PrintedLaundryTicket,
  items: readonly PrintedLaundryItem[],
  organization: TicketBusiness,
  currency: DocumentCurrency,
  paper?: PaperSize | null,
  t?: Translator | null,
): string {
  const words = wording({ t, currency });
  const { T, ltr, money, deduction, dateTime } = words;
  const facts = table('facts', [
    customerRows(ticket, words),
    row(T('printing.ticket.received'), typed(dateTime(ticket.received_at))),
    row(
      T('printing.laundry.ready_by'),
      html`<b>${typed(ticket.expected_at ? dateTime(ticket.expected_at) : '—')}</b>`,
    ),
  ]);
  // `text && typed(text)` lets a missing detail through as it is, so that `typed` is given real
  // text.
  const garments = items.map((item) => {
    const { service_name, color, brand, stain_notes, damage_notes: note } = item;
    const details = [service_name, color, brand, stain_notes].map((text) => text && typed(text));
    const description = [
      html`${item.quantity} × ${typed(item.garment_name)}`,
      line('muted', dotted(...details)),
      line('muted', note && T('trades.laundry.damage_note', { note })),
      line('muted', T('printing.laundry.tag', { tag: ltr(item.tag_no ?? '') })),
    ];
    return row(description, money(item.line_total));
  });
  // Subtotal 2000, express fee 500 and discount 300 give three rows here, and a stored total of
  // 2200 follows from `moneyTable`. A zero discount gives no row.
  const charges = [
    row(T('printing.ticket.subtotal'), money(ticket.subtotal)),
    FEES.map((fee) => (ticket[fee] ? row(T(`printing.laundry.${fee}`), money(ticket[fee])) : null)),
    ticket.discount !== 0 && row(T('printing.ticket.discount'), deduction(ticket.discount)),
  ];
  const body = html`${line('centre', ticketHead(organization, ticket.ticket_no, words))}<hr>${facts}
<hr>${table('items', garments)}<hr>${moneyTable(charges, ticket, words)}
${line('box', ticket.special_instructions && typed(ticket.special_instructions))}
<hr>${line('centre muted', T('printing.laundry.present_ticket'))}`;
  return base(words, ticket.ticket_no, paper, body);
}

/** What the laundry ticket and the repair job card have in common. */

import { type Html, type HtmlContent, html } from '../../../../shared/html.ts';
import type { DocWords, Wording } from '../docWords.ts';
import { line, row, typed } from '../page.ts';

export type TicketBusiness = { name: string; phone?: string | null; branch_line?: string | null };
/**
 * A caller that knows nothing of returns can leave out `returned` and `charged`; the defaults in
 * `moneyTable` then make `charged` equal to `total`.
 */
type Money = { total: number; returned?: number; charged?: number; deposit: number; balance_due: number };
export type TicketCustomer = { customer_name?: string | null; customer_phone?: string | null };

/**
 * Gives a list of lines without a wrapper, so the caller decides how the block is aligned. The
 * phone and the ticket number go through `ltr`, the names through `typed`.
 */
export function ticketHead(
  { name, phone, branch_line }: TicketBusiness,
  number: string,
  { ltr }: DocWords,
): HtmlContent {
  return [
    line('brand', typed(name)),
    line('muted', phone && ltr(phone)),
    line('muted', branch_line && typed(branch_line)),
    line('big', ltr(number)),
  ];
}

export function customerRows(
  { customer_name, customer_phone }: TicketCustomer,
  { T, ltr }: DocWords,
): Html[] {
  return [
    row(T('printing.ticket.customer'), customer_name && typed(customer_name)),
    row(T('printing.ticket.phone'), customer_phone && ltr(customer_phone)),
  ];
}

/** `charges` are the rows that make up the total, before what the till took off it and what was paid back. */
export function moneyTable(
  charges: HtmlContent,
  { total, returned = 0, charged = total - returned, deposit, balance_due }: Money,
  { T, money, deduction }: Wording,
): Html {
  // Whatever part of the total is neither returned nor charged must have come off at the till. A
  // total of 5000 with 1000 returned and 3500 charged leaves 500, printed as a discount above the
  // 3500. Without `charged` the result is 0 and the row is left out.
  const takenOff = total - returned - charged;
  return html`<table class="money">${[
    charges,
    takenOff !== 0 && row(T('printing.ticket.discount'), deduction(takenOff)),
    returned !== 0 && row(T('sales.list.refund.col_already_returned'), deduction(returned)),
    row(T('printing.ticket.total'), money(charged), 'strong'),
    row(T('printing.ticket.deposit'), money(deposit)),
    row(T('printing.ticket.balance'), money(balance_due), 'strong'),
  ]}</table>`;
}

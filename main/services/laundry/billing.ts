/*
 * Connects laundry tickets to the till. A ticket is offered with the parts that can be paid now,
 * billed as cart lines, settled once the sale is made, and put back when that sale is undone. A
 * deposit changes the money on the ticket and leaves its status alone, while the balance closes
 * it. Billing and undoing share one order of lines, garments first and then fees, because returned
 * quantities are matched to the ticket by place.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { depositDue, lineTotal } from '../../../shared/laundry/pricing.ts';
import { FINISHED, HANDED_OVER } from '../../../shared/laundry/stages.ts';
import { roundMoney } from '../../../shared/money.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import { clamp } from '../../../shared/rounding.ts';
import type { CartLine } from '../../../shared/sales/cart.ts';
import type { TradeSource, TradeWorkPart } from '../../../shared/tradeWork/tradeWork.ts';
import type { ServiceContext } from '../../context.ts';
import { updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid } from '../../errors.ts';
import { audit } from '../audit/audit.ts';
import { depositsPaid } from '../sales/deposits.ts';
import { depositBill, ensureServiceProduct, serviceLine, workSearch } from '../tradeWork/billing.ts';
import type { TradeWorkProvider } from '../tradeWork/providers.ts';
import type { TradeWorkItem } from '../tradeWork/records.ts';
import type { LaundryTicket, TicketDetail } from './records.ts';
import { getTicket, OPEN_TICKET, ticketHistory } from './tickets.ts';

const kind = 'laundry_ticket';
const CANCELLED = msg('errors.laundry.ticket_cancelled');

/**
 * The order here is the order of the fee lines on a sale. Returns are matched by place, so
 * changing it would put a refund of an earlier sale on the wrong fee.
 */
const FEES = [
  { key: 'express', name: english('pos.work_line.express'), column: 'express_fee' },
  { key: 'pickup', name: english('pos.work_line.pickup'), column: 'pickup_fee' },
  { key: 'delivery', name: english('pos.work_line.delivery'), column: 'delivery_fee' },
] as const;

export const laundryWork: TradeWorkProvider = {
  kind,
  module: 'laundry',
  saleSource: 'laundry',

  // Tickets still waiting for pickup are listed while money is owed on them; with nothing owed
  // there is nothing to take yet. Ready ones come first, then those due soonest, and those without
  // a due time last.
  open(ctx, { search, limit }) {
    const matching = workSearch(search, {
      names: ['c.name'],
      phones: ['c.phone', 'w.contact_phone'],
      others: ['w.ticket_no'],
    });
    // In SQLite a CROSS JOIN fixes the loop order, so tickets are read first and the customer is
    // looked up for each. The search arguments go before the limit because their placeholders come
    // first.
    return ctx.db
      .prepare<LaundryTicket>(
        `SELECT w.*, c.name AS customer_name, c.phone AS customer_phone
         FROM laundry_tickets w CROSS JOIN customers c ON c.id = w.customer_id
         WHERE ${OPEN_TICKET} AND (w.status <> 'pickup_scheduled' OR w.balance_due > 0) ${matching.sql}
         ORDER BY w.status = 'ready' DESC, w.expected_at NULLS LAST, w.id LIMIT ?`,
      )
      .all(...matching.args, limit)
      .map(workItem);
  },

  // Builds the bill and writes nothing to the ticket; that is left to `settle`. A deposit without
  // an amount falls back to what is still asked for.
  bill(ctx, id, part, { amount }) {
    const ticket = getTicket(ctx, id);
    const { ticket_no: ref, status, customer_id, customer_name, deposit } = ticket;
    if (FINISHED.includes(status)) throw invalid(msg('errors.laundry.ticket_already_collected'));
    if (status === 'cancelled') throw invalid(CANCELLED);
    const product = ensureServiceProduct(ctx, 'Laundry Service', 'LAUNDRY-SVC');
    const work = { ref, customer_id, customer_name };
    const owing = ticket.total - deposit;
    if (part === 'deposit') {
      const title = english('pos.work_line.deposit_on', { number: ref });
      return depositBill({ ...work, kind, id, title }, product, amount ?? depositDue(ticket), owing);
    }
    if (part !== 'balance') throw invalid(msg('errors.trade.part_not_offered'));
    // Stands below the deposit branch on purpose: a deposit may be taken before pickup, the
    // balance may not.
    if (status === 'pickup_scheduled') throw invalid(msg('errors.laundry.not_collected_yet'));
    const source: TradeSource = { kind, id, part };
    // The lines carry full prices, and the discount and deposit are passed beside them. With a
    // total of 800 and a deposit of 500, `due` is 300. When it is 0 the bill is still made, since
    // the ticket needs a sale to close.
    return {
      ...work,
      source,
      title: english('pos.work_line.laundry', { number: ref }),
      lines: balanceLines(ticket, product, source),
      prior_discount: ticket.discount,
      deposit_credit: deposit,
      due: Math.max(0, owing),
      owing_after: 0,
    };
  },

  // Brings the ticket in line with a sale. A deposit of 500 on a balance of 800 leaves 300 owing
  // and the status as it was; a balance of 0 or less stays at 0.
  settle(ctx, id, part, { amount, receipt_no, sale_id }) {
    const { status, deposit, balance_due, return_mode } = getTicket(ctx, id);
    if (part === 'deposit') {
      updateRow(ctx, 'laundry_tickets', id, {
        deposit: deposit + amount,
        balance_due: Math.max(0, balance_due - amount),
      });
      ticketHistory.add(ctx, id, status, status, `deposit:${receipt_no}`);
      audit(ctx, 'laundry.deposit', kind, id, null, { receipt_no, amount });
      return;
    }
    // How the garments go back decides the closing status, not the step the ticket was on.
    // `collected_at` is set either way, `delivered_at` for deliveries alone.
    const closing = return_mode === 'delivery' ? 'delivered' : 'collected';
    const at = now();
    updateRow(ctx, 'laundry_tickets', id, {
      status: closing,
      collected_at: at,
      delivered_at: closing === 'delivered' ? at : null,
      balance_due: 0,
      sale_id,
    });
    ticketHistory.add(ctx, id, status, closing);
    audit(ctx, `laundry.${closing}`, kind, id, null, { sale_id });
  },

  // Undoes what `settle` did. A voided deposit lowers the deposit and works the balance out again
  // from the total. An undone balance sale reopens the ticket as ready, without the parts that had
  // come back earlier.
  reverse(ctx, id, part, { amount, sale_id, by, returned_before }) {
    const ticket = getTicket(ctx, id);
    const { ticket_no: ref, status, total } = ticket;
    if (part === 'deposit') {
      if (FINISHED.includes(status)) throw invalid(msg('errors.trade.deposit_already_used', { ref }));
      if (status === 'cancelled') throw invalid(CANCELLED);
      const deposit = Math.max(0, ticket.deposit - amount);
      updateRow(ctx, 'laundry_tickets', id, { deposit, balance_due: total - deposit });
      ticketHistory.add(ctx, id, status, status, 'deposit voided');
      return;
    }
    // The ticket reopens only for the sale that closed it. Undoing some other sale must not touch
    // it.
    if (!sale_id || ticket.sale_id !== sale_id) return;
    // Read again from the sales, as refunds may have lowered it: a deposit of 2300 is 1534 after
    // 766 went back.
    const deposit = depositsPaid(ctx, { kind, id });
    const charged = leaveOutReturned(ctx, ticket, returned_before, deposit);
    updateRow(ctx, 'laundry_tickets', id, {
      ...charged,
      status: 'ready',
      collected_at: null,
      delivered_at: null,
      deposit,
      balance_due: charged.total - deposit,
      sale_id: null,
    });
    ticketHistory.add(ctx, id, status, 'ready', by === 'void' ? 'sale voided' : 'sale refunded');
    audit(ctx, 'laundry.reopened', kind, id, null, { sale_id, by });
  },
};

/**
 * Fees of 0 get no line. Billing and `leaveOutReturned` both go through this filter, which keeps
 * their places equal.
 */
const feesOf = (ticket: LaundryTicket) => FEES.filter(({ column }) => ticket[column] !== 0);

/** Takes garments and fees that had been refunded alone off the ticket, and returns what it comes to without them. */
function leaveOutReturned(
  ctx: ServiceContext,
  ticket: TicketDetail,
  returned: readonly number[],
  deposit: number,
) {
  const { items, discount, total } = ticket;
  // `returned` holds quantities by line place; a place that is missing counts as nothing returned.
  const left = items.map((item, place) => {
    const quantity = tidyQuantity(item.quantity - (returned[place] ?? 0));
    return { ...item, quantity, line_total: lineTotal({ ...item, quantity }) };
  });
  // Writes the smaller quantities back to the ticket. A garment that came back whole is deleted,
  // and untouched ones are skipped.
  for (const [place, { id: itemId, quantity, line_total }] of left.entries()) {
    if (quantity === items[place]!.quantity) continue;
    if (quantity > 0) updateRow(ctx, 'laundry_ticket_items', itemId, { quantity, line_total }, false);
    else ctx.db.prepare('DELETE FROM laundry_ticket_items WHERE id = ?').run(itemId);
  }
  const fees = Object.fromEntries(
    feesOf(ticket).map(({ column }, place) => {
      // Fee lines follow the garments, so with three garments the first fee is at place 3. A fee
      // is sold as quantity 1, so 1 returned brings it to 0.
      const back = returned[items.length + place] ?? 0;
      return [column, roundMoney(ticket[column] * (1 - back))];
    }),
  );
  const subtotal = left.reduce((sum, item) => sum + item.line_total, 0);
  const gross = subtotal + Object.values(fees).reduce((sum, fee) => sum + fee, 0);
  // Each part that came back had its share of the discount, of which each line's rounding may have left a cent here.
  const share = roundMoney((discount * gross) / (total + discount || 1));
  // Three shirts at 800 less 100, with one returned, leave a gross of 1600 and a discount share of
  // 67, which makes 1533. If the deposits left are 1534, `cents` is 1.
  const cents = clamp(deposit - (gross - share), 0, share);
  // A gap of at most one cent per line is rounding, so the discount gives it up: 67 becomes 66 and
  // the total 1534, no less than the deposit. A larger gap is real money and leaves the share as
  // it is.
  const stillGiven = cents <= returned.length ? share - cents : share;
  const piece_count = tidyQuantity(left.reduce((sum, { quantity }) => sum + quantity, 0));
  return { ...fees, subtotal, piece_count, discount: stillGiven, total: gross - stillGiven };
}

/**
 * `amount_due` follows the first part offered: the deposit asked for if that comes first and isn't
 * 0, otherwise the balance, never below 0.
 */
function workItem(ticket: LaundryTicket): TradeWorkItem {
  const { id, ticket_no: ref, customer_id, customer_name, status } = ticket;
  const parts = offeredParts(ticket);
  return {
    kind,
    id,
    ref,
    title: english('pos.work_line.laundry', { number: ref }),
    customer_id,
    customer_name,
    phone: ticket.contact_phone || ticket.customer_phone,
    status,
    amount_due: (parts[0] === 'deposit' && depositDue(ticket)) || Math.max(0, ticket.balance_due),
    parts,
    at: ticket.expected_at,
  };
}

/**
 * The first part is the one the till suggests, and `workItem` takes its amount from it, so the
 * order matters as much as the content.
 */
function offeredParts(ticket: LaundryTicket): TradeWorkPart[] {
  const { status, balance_due, return_mode } = ticket;
  // Money can be taken before the garments are collected, but the ticket can't be closed.
  if (status === 'pickup_scheduled') return ['deposit'];
  const asked = depositDue(ticket) > 0;
  // The balance would count garments as delivered that still wait for the rider.
  const paysAhead = status === 'ready' && return_mode === 'delivery' && balance_due > 0;
  if (HANDED_OVER.includes(status)) return asked || paysAhead ? ['balance', 'deposit'] : ['balance'];
  // With nothing left to pay a deposit makes no sense, but the balance sale is still needed to
  // close the ticket.
  if (balance_due <= 0) return ['balance'];
  // The balance closes the ticket, so whoever pays on bringing the garments pays a deposit.
  return asked || cameInLately(ticket) ? ['deposit', 'balance'] : ['balance', 'deposit'];
}

/** Garments are often collected some hours before they are due, and not every shop says when they are ready. */
function cameInLately({ picked_up_at, received_at, expected_at }: LaundryTicket): boolean {
  // True while less time has passed since the garments came in than is left until they are due. In
  // 23 hours ago and due in 1 gives false. Without a due time the parse gives NaN, and the
  // comparison is false.
  const at = Date.now();
  return at - Date.parse(picked_up_at ?? received_at) < Date.parse(expected_at ?? '') - at;
}

/**
 * Gives one line per garment, keyed by its id, then one per fee, keyed by the fee. Keep this
 * order: `leaveOutReturned` reads returns by place.
 */
function balanceLines(ticket: TicketDetail, product: number, source: TradeSource): CartLine[] {
  const { approved_by } = ticket;
  const items = ticket.items.map((item) => {
    const { id, garment_name, service_name, quantity, unit_price, list_price, stain_notes: note } = item;
    const name = `${garment_name} — ${service_name}`.slice(0, 200);
    return serviceLine(product, String(id), name, quantity, unit_price, {
      source,
      note,
      list_price,
      approved_by,
    });
  });
  const fees = feesOf(ticket).map(({ key, name, column }) =>
    serviceLine(product, key, name, 1, ticket[column], { source, cost_price: 0, approved_by }),
  );
  return [...items, ...fees];
}

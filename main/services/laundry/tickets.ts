/*
 * Reads one ticket with everything its detail view needs: customer, items, deposit payments,
 * history and route. The route is not stored but computed at each read, and status changes are
 * checked against it. The condition for open tickets and the history are exported for the other
 * laundry code.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { isStarched } from '../../../shared/laundry/pricing.ts';
import { type LaundryStatus, routeFor } from '../../../shared/laundry/stages.ts';
import type { ServiceContext } from '../../context.ts';
import { notFound } from '../../errors.ts';
import { depositPayments } from '../sales/deposits.ts';
import { chargedFor, returnedOf } from '../tradeWork/returned.ts';
import { statusHistory } from '../tradeWork/statusHistory.ts';
import { readSteps } from './priceList.ts';
import type { LaundryTicket, LaundryTicketItem, TicketDetail } from './records.ts';

/** For the alias `w`. Worded as in the index of open tickets, which SQLite uses only then. */
export const OPEN_TICKET = `w.deleted_at IS NULL AND w.status NOT IN ('collected', 'delivered', 'cancelled')`;

export const ticketHistory = statusHistory<LaundryStatus>('laundry_status_history', 'ticket_id');

export function getTicket(ctx: ServiceContext, id: number): TicketDetail {
  // A deleted ticket counts as missing. The user is joined loosely, so a ticket whose user cannot
  // be found is still returned, whereas the customer must exist.
  const ticket = ctx.db
    .prepare<Omit<TicketDetail, 'items' | 'deposit_payments' | 'history' | 'route'>>(
      `SELECT w.*, c.name AS customer_name, c.phone AS customer_phone, c.address AS customer_address,
         u.full_name AS user_name, ${returnedOf('w')} AS returned, ${chargedFor('w')} AS charged
       FROM laundry_tickets w JOIN customers c ON c.id = w.customer_id LEFT JOIN users u ON u.id = w.user_id
       WHERE w.id = ? AND w.deleted_at IS NULL`,
    )
    .get(id);
  if (!ticket) throw notFound(msg('errors.missing.laundry_ticket'));
  const items = ctx.db
    .prepare<LaundryTicketItem>('SELECT * FROM laundry_ticket_items WHERE ticket_id = ? ORDER BY id')
    .all(id);
  // Deposit payments are looked up only where the ticket holds a deposit; otherwise the list is
  // empty.
  return {
    ...ticket,
    items,
    deposit_payments: ticket.deposit > 0 ? depositPayments(ctx, { kind: 'laundry_ticket', id }) : [],
    history: ticketHistory.of(ctx, id),
    route: ticketRoute(ctx, ticket),
  };
}

/** Worked out from the services' present steps, so a change to a service reaches its open tickets. */
function ticketRoute({ db }: ServiceContext, ticket: LaundryTicket): LaundryStatus[] {
  // An item whose service row is gone still counts: its steps are null and its name is the one
  // kept on the item.
  const items = db
    .prepare<{ steps: string | null; name: string; starch: string | null }>(
      `SELECT s.steps, COALESCE(s.name, i.service_name) AS name, i.starch
       FROM laundry_ticket_items i LEFT JOIN laundry_services s ON s.id = i.service_id WHERE i.ticket_id = ?`,
    )
    .all(ticket.id);
  // The steps of all items are joined into one list, which may repeat a step, and a single
  // starched item is enough to mark the ticket as starched.
  return routeFor(
    ticket,
    items.flatMap(({ steps, name }) => readSteps(steps, name)),
    items.some(isStarched),
  );
}

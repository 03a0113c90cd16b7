/*
 * Moves a laundry ticket from one status to another and cancels it. Both paths read the ticket
 * inside a transaction, refuse moves that are not allowed, update the row, then add to the history
 * and the audit, and return the ticket read afresh. An error on the way therefore undoes the whole
 * change. Completing a ticket is refused here, because that goes together with payment.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { FINISHED, type LaundryStatus } from '../../../shared/laundry/stages.ts';
import type { ServiceContext } from '../../context.ts';
import { updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { notify } from '../notifications/notifications.ts';
import { requireRightToCancel } from '../sales/approvals.ts';
import { releaseWholeDeposit } from '../sales/deposits.ts';
import type { TicketDetail } from './records.ts';
import { getTicket, ticketHistory } from './tickets.ts';

const FINISHED_ALREADY = msg('errors.laundry.collected_tickets_cannot_change_status');
const CANCELLED_ALREADY = msg('errors.laundry.ticket_cancelled');

export function setTicketStatus(ctx: ServiceContext, input: ChannelData<'laundry.setStatus'>): TicketDetail {
  const user = requireUser(ctx);
  const { id, status, note } = input;
  // Cancelling has its own approval and deposit handling, so it leaves before the route checks;
  // the note becomes the reason.
  if (status === 'cancelled') return cancelTicket(ctx, { id, reason: note });
  return ctx.db.transaction(() => {
    const ticket = getTicket(ctx, id);
    assertMayMove(ticket, status);
    // A blank rider counts as none and falls back to the one on the ticket. The name is written
    // only when the ticket goes out for delivery.
    const rider = input.rider?.trim() || ticket.rider;
    if (status === 'out_for_delivery' && !rider) throw invalid(msg('errors.laundry.rider_required'));

    // A condition that is false spreads nothing, so the times of other steps stay as they were,
    // even after a step back. The time of receipt is stamped only for tickets that were picked up.
    updateRow(ctx, 'laundry_tickets', id, {
      status,
      ...(status === 'picked_up' && { picked_up_at: now(), picked_up_by: user.id }),
      ...(status === 'received' && ticket.intake === 'pickup' && { received_at: now() }),
      ...(status === 'out_for_delivery' && { out_at: now(), rider }),
    });
    ticketHistory.add(ctx, id, ticket.status, status, note);
    // The ticket was read before the update, so its status is the old one, and saving ready twice
    // announces it once.
    if (status === 'ready' && ticket.status !== 'ready') announceReady(ctx, ticket);
    audit(ctx, 'laundry.status_changed', 'laundry_ticket', id, { status: ticket.status }, { status, note });
    return getTicket(ctx, id);
  });
}

/** Forward by any number of steps, back by one. A ticket whose route changed under it may join it anywhere. */
function assertMayMove({ status: current, route }: TicketDetail, status: LaundryStatus): void {
  if (FINISHED.includes(current)) throw invalid(FINISHED_ALREADY);
  if (FINISHED.includes(status)) throw invalid(msg('errors.laundry.use_collect_action_complete_payment'));
  if (current === 'cancelled') throw invalid(CANCELLED_ALREADY);
  if (!route.includes(status)) throw invalid(msg('errors.laundry.step_not_on_route'));
  // From position 3 on the route, 2 is allowed and 1 is refused, since 1 < 2. A current status
  // that is no longer on the route has position -1, so no position is too low.
  if (route.indexOf(status) < route.indexOf(current) - 1)
    throw invalid(msg('errors.laundry.only_one_step_back'));
}

function announceReady(ctx: ServiceContext, ticket: TicketDetail): void {
  notify(ctx, {
    kind: 'laundry_ready',
    level: 'success',
    title: english(
      ticket.return_mode === 'delivery'
        ? 'notifications.notice.laundry_to_deliver'
        : 'notifications.notice.laundry_ready',
      { number: ticket.ticket_no },
    ),
    body: [ticket.customer_name || english('notifications.notice.customer'), ticket.customer_phone]
      .filter(Boolean)
      .join(' · '),
    entity: 'laundry_ticket',
    entity_id: ticket.id,
    dedupe_key: `laundry_ready:${ticket.id}`,
  });
}

export function cancelTicket(ctx: ServiceContext, input: ChannelData<'laundry.cancel'>): TicketDetail {
  const { id } = input;
  const reason = input.reason?.trim() || null;
  return ctx.db.transaction(() => {
    const { status, deposit, ticket_no } = getTicket(ctx, id);
    if (FINISHED.includes(status)) throw invalid(FINISHED_ALREADY);
    if (status === 'cancelled') throw invalid(CANCELLED_ALREADY);
    // The right to cancel is settled before any deposit is released, and whoever approved goes
    // into the audit entry.
    const approved_by = requireRightToCancel(ctx, 'laundry.manage', input.authorized_by);
    const work = { kind: 'laundry_ticket', id, trade: 'Laundry', ref: ticket_no, deposit } as const;
    const refunded = releaseWholeDeposit(ctx, work, input);
    // The row keeps only whether something was refunded, while the amount goes to the audit.
    // Nothing remains due on a cancelled ticket.
    updateRow(ctx, 'laundry_tickets', id, {
      status: 'cancelled',
      cancelled_reason: reason,
      refunded: refunded > 0,
      balance_due: 0,
    });
    ticketHistory.add(ctx, id, status, 'cancelled', reason);
    audit(ctx, 'laundry.cancelled', 'laundry_ticket', id, { status }, { reason, refunded, approved_by });
    return getTicket(ctx, id);
  });
}

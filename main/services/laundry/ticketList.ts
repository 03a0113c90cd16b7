/*
 * Lists laundry tickets page by page and draws up the pickups and deliveries of a day. Both
 * queries use the alias w for the ticket and share the join that adds the customer's name and
 * phone. The list narrows a filter step by step and leaves searching and paging to the helper for
 * trade work.
 */
import type { PageResult } from '../../../shared/paging.ts';
import type { ServiceContext } from '../../context.ts';
import { filters } from '../../db/filters.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { endOf } from '../settings/clock.ts';
import { ALL_WORK, pageOfWork, type WorkList } from '../tradeWork/workList.ts';
import { onlyOwner } from '../users/visibility.ts';
import type { LaundryTicket, RunSheet, RunStop } from './records.ts';
import { OPEN_TICKET } from './tickets.ts';

/**
 * This ends the column list and begins FROM, so it must come last in a SELECT.
 */
const WITH_CUSTOMER = `c.name AS customer_name, c.phone AS customer_phone
  FROM laundry_tickets w JOIN customers c ON c.id = w.customer_id`;

const TICKETS: WorkList = {
  table: 'laundry_tickets',
  rows: `SELECT w.*, ${WITH_CUSTOMER}`,
  searched: 'w.ticket_no',
  groupSorts: new Map([['piece_count', { by: 'w.piece_count', name: 'found.value' }]]),
};

/** It may run in a worker thread, so the present moment is passed in. */
export function listTickets(
  ctx: ServiceContext,
  query: ChannelData<'laundry.tickets'>,
  at: string,
): PageResult<LaundryTicket> {
  // Overdue implies open: a finished ticket is not late, whatever its expected time.
  const filter = filters(query.active || query.overdue ? OPEN_TICKET : ALL_WORK);
  const owner = onlyOwner(ctx, 'laundry');
  // Null means that the user is not limited to their own tickets.
  if (owner !== null) filter.where('w.user_id = ?', owner);
  if (query.overdue) filter.where('w.expected_at < ?', at);
  return pageOfWork(ctx.db, TICKETS, query, filter);
}

/** Everybody's pickups and deliveries of a day, with those of earlier days that are still to be made. */
export function runs(ctx: ServiceContext, date: string): RunSheet {
  // Stops without a time are included and sorted last among those not yet out. A delivery planned
  // for Wednesday appears on Monday's sheet only if it is already out, and then it comes first.
  const stops = (trip: 'pickup' | 'delivery', where: string) =>
    ctx.db
      .prepare<RunStop>(
        `SELECT w.id, w.ticket_no, w.status, w.${trip}_at AS at, w.${trip}_address AS address, w.contact_phone,
           w.rider, w.piece_count, w.balance_due, ${WITH_CUSTOMER}
         WHERE w.deleted_at IS NULL AND ${where}
           AND (at IS NULL OR at < ? OR w.status = 'out_for_delivery')
         ORDER BY w.status = 'out_for_delivery' DESC, at NULLS LAST, w.id`,
      )
      .all(endOf(ctx, date));
  return {
    date,
    pickups: stops('pickup', `w.status = 'pickup_scheduled'`),
    deliveries: stops('delivery', `w.status IN ('ready', 'out_for_delivery') AND w.return_mode = 'delivery'`),
  };
}

import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { notFound } from '../../../errors.ts';
import { documentDates } from '../../documents/letterhead.ts';
import { renderKitchenTicket, renderMoveSlip } from '../../documents/slips/kitchen.ts';
import { documentTranslator } from '../../i18n/translatorFor.ts';
import { documentPaper } from '../../printing/documentPaper.ts';
import type { KitchenDocument, MovedOrder } from '../records.ts';
import { findDisplayTicket } from './tickets.ts';

export function ticketSlip(ctx: ServiceContext, ticketId: number): KitchenDocument {
  const ticket = findDisplayTicket(ctx, ticketId);
  if (!ticket) throw notFound(msg('errors.modules.kitchen_ticket_no_longer_exists'));
  const { ticket_no, station, station_id, items } = ticket;
  const paper = documentPaper(ctx, 'kitchen', { station, station_id });
  const html = renderKitchenTicket(ticket, items, paper, documentTranslator(ctx.db), documentDates(ctx.db));
  return { ticket_id: ticketId, ticket_no, station, station_id, html };
}

/** Tells the kitchen where the guests went, while it still has food for them. */
export function moveSlips(ctx: ServiceContext, moved: MovedOrder): KitchenDocument[] {
  if (moved.tickets.every((ticket) => ticket.status === 'completed')) return [];
  const paper = documentPaper(ctx, 'kitchen');
  const html = renderMoveSlip(moved, paper, documentTranslator(ctx.db), documentDates(ctx.db));
  return [{ ticket_id: 0, ticket_no: `MOVE-${moved.order_no}`, station: null, station_id: null, html }];
}
